#include "reserve/utilities.h"

#include <gtest/gtest.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include "core/ktv_util.h"
#include "engine/clock.h"
#include "engine/stage.h"
#include "reserve/connectivity_tester.h"
#include "reserve/date_utils.h"
#include "reserve/engine_object_utility.h"
#include "reserve/logger.h"
#include "reserve/pools.h"
#include "reserve/serialization_utils.h"

TEST(DateUtils, ReadsAndWritesIsoDates) {
    EXPECT_EQ(DateUtils::IsoDateString(DateUtils::ParseIso("2024-05-01T13:45:10+02:00")),
              "2024-05-01T11:45:10Z");
    for (const char* same : {"2024-05-01T13:45:10.25Z", "1969-12-31T23:59:59.5Z", "2000-02-29T00:00:00Z"}) {
        EXPECT_EQ(DateUtils::IsoDateString(DateUtils::ParseIso(same)), same);
    }
    EXPECT_EQ(DateUtils::ParseIso("1970-01-02T00:00:01"), 86401) << "without a zone it is UTC";
    for (const char* bad :
         {"", "2024-05-01", "2024-13-01T00:00:00Z", "2023-02-29T00:00:00Z", "2024-05-01T24:00:00Z",
          "2024-05-01T00:00:00Zx", "2024-05-01T00:00:00+0200", "x024-05-01T00:00:00Z"}) {
        EXPECT_FALSE(DateUtils::TryParseIso(bad)) << bad;
    }
    const double date = DateUtils::ParseIso("2024-05-01T00:05:09Z");
    EXPECT_EQ(DateUtils::getDateFormat(date) + " " + DateUtils::getTimeFormat(date), "05/01/2024 00:05:09");
    EXPECT_EQ(DateUtils::shortDateAndTime(date), "5/1/2024 12:05:09 AM");
    EXPECT_EQ(DateUtils::shortDateAndTime(date + 46800), "5/1/2024 1:05:09 PM");
}

TEST(DateUtils, DurationsAndWindows) {
    EXPECT_EQ(DateUtils::GetReadableTimeDuration(90000), "25:00:00");
    EXPECT_EQ(DateUtils::GetReadableTimeDuration(3725), "01:02:05");
    EXPECT_EQ(DateUtils::GetReadableTimeDuration(65), "01:05");
    Stage stage;
    const double now = utcNow();
    EXPECT_TRUE(DateUtils::DateFallsWithin(now - 1, now + 1));
    EXPECT_FALSE(DateUtils::DateFallsWithin(now - 2, now - 1));
    EXPECT_TRUE(DateUtils::DateFallsWithin(now - 1, now - 3600)) << "never closes";
    EXPECT_FALSE(DateUtils::DateFallsWithin(now + 1, now - 3600));
}

TEST(Utilities, ChanceSizesAndCrossings) {
    engine::Setup setup;
    setup.random = std::make_unique<ScriptedRandom>(std::vector<double>{0, 2, 3, .5, 4});
    Stage stage(std::move(setup));
    const int whole[] = {0, 3, 1};
    const float parts[] = {1, 3};
    EXPECT_EQ(GetRandomWeight(whole), 1);
    EXPECT_EQ(GetRandomWeight(whole), 1);
    EXPECT_EQ(GetRandomWeight(whole), 2);
    EXPECT_EQ(GetRandomWeight(parts), 0);
    EXPECT_EQ(GetRandomWeight(parts), -1);
    EXPECT_EQ(GetRandomWeight(std::span<const int>()), -1);

    EXPECT_EQ(GetReadableFileSize(1023), "1023 bytes");
    EXPECT_EQ(GetReadableFileSize(1536), "1.5 KB");
    EXPECT_EQ(GetReadableFileSize(std::int64_t{3} << 40), "3072.0 GB");
    EXPECT_EQ(CheckCross({0, 0}, {2, 2}, {0, 2}, {2, 0}), Vec2(1, 1));
    EXPECT_FALSE(CheckCross({0, 0}, {1, 1}, {3, 0}, {3, 9}));
    EXPECT_FALSE(CheckCross({0, 0}, {1, 1}, {0, 1}, {1, 2}));
    EXPECT_EQ(ExtractParams("go?a=1&b=2", "a=", '&'), (std::vector<std::string>{"a=1", "b=2"}));
    EXPECT_TRUE(ExtractParams("go", "a=", '&').empty());
    EXPECT_EQ(Map(5, 0, 10, 100, 200), 150);
}

TEST(Utilities, ShufflingMovesEveryItem) {
    Stage stage;
    std::vector<int> two{1, 2};
    EXPECT_EQ(Shuffle(two), (std::vector<int>{2, 1}));
    for (int turn = 0; turn < 50; ++turn) {
        std::vector<int> list{0, 1, 2, 3, 4};
        Shuffle(list);
        for (int i = 0; i < 5; ++i) EXPECT_NE(list[static_cast<std::size_t>(i)], i);
    }
}

TEST(SerializationUtils, ReadsTables) {
    using Rows = std::vector<CsvRow>;
    const std::vector<std::pair<std::string, Rows>> cases{
        {"a,b\nc,d\n", {{"a", "b"}, {"c", "d"}}},
        {"a,b,\n", {{"a", "b", ""}}},
        {"a,b,", {{"a", "b"}}},
        {"a\n\nb", {{"a"}, {""}, {"b"}}},
        {"", {}},
        {"a,\"b,c\",d", {{"a", "b,c", "d"}}},
        {"\"x\"\"y\"", {{"x\"y"}}},
        {"\"a\nb\",c\r\n", {{"a\nb", "c\r"}}},
        {"ab\"c,d\"e,f", {{"ab\"c,d\"e", "f"}}},
    };
    for (const auto& [text, rows] : cases) EXPECT_EQ(SerializationUtils::ParseCSV(text), rows) << text;
    EXPECT_EQ(SerializationUtils::WriteCSVLine({"a", "b,c", "\"hi\"", ""}), "a,\"b,c\",\"\"\"hi\"\"\",");
    const Rows table{{"x", "1,5", "a\"b"}, {"line\nfeed", "", "end"}};
    EXPECT_EQ(SerializationUtils::ParseCSV(SerializationUtils::WriteCSV(table)), table);
}

TEST(SerializationUtils, ColoursAndPlaces) {
    Stage stage;
    EXPECT_EQ(SerializationUtils::SerializeColour({1, 0, .5f, 1}), "#FF0080FF");
    EXPECT_EQ(SerializationUtils::DeserializeRGBColour("#ff000000"), Colour(1, 0, 0, 0));
    EXPECT_EQ(SerializationUtils::DeserializeRGBColour("red"), Colour(0, 0, 0, 0));
    Node& node = Node::create("Node");
    node.setLocalPosition({3, -4});
    node.setRotation(-90);
    node.setScale({2, .5f});
    const Json document{{"at", SerializationUtils::SerializeTransform(node)}};
    EXPECT_EQ(document["at"]["rot"]["z"], 270);
    Node& other = Node::create("Other");
    SerializationUtils::DeserializeTransform(document, other, "at");
    EXPECT_EQ(other.localPosition(), Vec2(3, -4));
    EXPECT_EQ(other.scale(), Vec2(2, .5f));
}

TEST(KTV_Util, MeasuresUpwards) {
    Stage stage;
    EXPECT_EQ(KTV_Util::KVT_ScaledSize(1024, 768), Vec2(512, 384));
    EXPECT_EQ(KTV_Util::Vector2MakeWithStringRepresentation("12.5,-4"), Vec2(12.5f, -4));
    EXPECT_THROW(KTV_Util::Vector2MakeWithStringRepresentation("12.5"), DocumentError);
    Node& parent = Node::create("Parent", nullptr, fixed({200, 100}));
    Node& child = Node::create("Child", nullptr, fixed({40, 60}));
    KTV_Util::addChildRespectAnchor(child, parent, KVT_CENTER);
    EXPECT_EQ(child.parent(), &parent);
    EXPECT_EQ(child.anchoredPosition(), Vec2(100, 50));
    child.setAnchoredPosition({10, 20});
    EXPECT_EQ(KTV_Util::getRelativePosition(KVT_CENTER_RIGHT, child), Vec2(50, 50));
}

TEST(QWLogger, NumbersItsLinesAndNamesWhoCalled) {
    Stage stage;
    QWLogger::info("hello", "me");
    QWLogger::error("broken ");
    const auto lines = stage.takeLog();
    ASSERT_EQ(lines.size(), 2u);
    const auto numberOf = [&](std::size_t i) {
        return std::stoi(lines[i].substr(lines[i].find_first_of("0123456789")));
    };
    EXPECT_EQ(numberOf(1), numberOf(0) + 1);
    EXPECT_TRUE(lines[0].ends_with(" !{Info} [ me ] hello")) << lines[0];
    EXPECT_TRUE(lines[1].ends_with(" !!!{Error} broken from method TestBody")) << lines[1];
}

// ---- One object of a kind

namespace {

struct Service : Component {
    static constexpr std::string_view serviceID = "Service";
};
struct BetterService : Service {};
struct Unlike : Component {
    static constexpr std::string_view serviceID = "Service";
};
struct Made : Singleton<Made> {
    int inits = 0;
    void Init() override { ++inits; }
};

}  // namespace

TEST(Singletons, AServiceThatIsGoneCanBeBoundAgain) {
    Stage stage;
    Service& first = add<BetterService>(Node::create("First"));
    EXPECT_FALSE(ServiceLocator::Has<Service>());
    ServiceLocator::Bind(&first);
    Service& second = add<Service>(Node::create("Second"));
    ServiceLocator::Bind(&second);
    EXPECT_EQ(ServiceLocator::Get<Service>(), &first);
    EXPECT_EQ(ServiceLocator::Get<Unlike>(), nullptr);
    destroy(first.node());
    EXPECT_FALSE(ServiceLocator::Has<Service>());
    ServiceLocator::Bind(&second);
    EXPECT_EQ(ServiceLocator::Get<Service>(), &second);
}

TEST(Singletons, OneIsMadeWhenItIsAskedForButNotAtTheEnd) {
    Stage stage;
    Made* made = Made::Instance();
    EXPECT_EQ(Made::Instance(), made);
    EXPECT_EQ(made->inits, 1);
    destroy(made->node());
    quit();
    stage.player.frames(1);
    EXPECT_EQ(Made::Instance(), nullptr);
}

TEST(Singletons, ALaterOneIsSwitchedOffAndTheFirstTellsItsEnd) {
    struct Kept : SingletonMono<Kept> {};
    Stage stage;
    EXPECT_EQ(Kept::Instance(), nullptr);
    Kept* kept = Kept::SafeInstance();
    EXPECT_FALSE(add<Kept>(Node::create("Later")).isEnabled());
    EXPECT_EQ(Kept::SafeInstance(), kept);
    std::string told;
    kept->OnDestroyListener = [&told] { told += "gone"; };
    Kept::SelfDestroy();
    EXPECT_EQ(Kept::Instance(), nullptr);
    stage.player.frames(1);
    EXPECT_EQ(told, "gone");
}

TEST(ConnectivityTester, TellsWhenTheAnswerChanges) {
    Stage stage;
    auto& tester = add<ConnectivityTester>(Node::create("Tester"));
    std::string told;
    tester.OnConnectivityChange.subscribe(tester,
                                          [&](bool isConnected) { told += isConnected ? "on " : "off "; });
    tester.checkIP = "nowhere";
    stage.player.play(5);
    EXPECT_EQ(told, "");
    const int door = socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in address{.sin_family = AF_INET, .sin_port = 0, .sin_addr = {htonl(INADDR_LOOPBACK)}};
    socklen_t size = sizeof address;
    ASSERT_EQ(bind(door, reinterpret_cast<sockaddr*>(&address), size), 0);
    ASSERT_EQ(listen(door, 100), 0);
    getsockname(door, reinterpret_cast<sockaddr*>(&address), &size);
    tester.checkIP = "127.0.0.1";
    tester.checkPort = ntohs(address.sin_port);
    stage.player.play(5);
    EXPECT_TRUE(tester.InternetReachable());
    close(door);  // refused
    stage.player.play(5);
    EXPECT_EQ(told, "on off ");
}

// ---- Pools

TEST(Pools, AnObjectPoolKeepsSoManyAndCleansWhatComesBack) {
    int made = 0, cleaned = 0;
    ObjectPool<std::shared_ptr<int>> pool([&] { return std::make_shared<int>(++made); },
                                          [&](std::shared_ptr<int>&) { ++cleaned; }, 2, 1);
    EXPECT_EQ(pool.ObjectCount(), 2u);
    const auto first = pool.RequestObject(), second = pool.RequestObject(), third = pool.RequestObject();
    EXPECT_EQ(*first * 100 + *second * 10 + *third, 123);
    EXPECT_FALSE(pool.Release(std::make_shared<int>(1)));
    EXPECT_EQ(cleaned, 0);
    EXPECT_FALSE(pool.Release(first));
    EXPECT_FALSE(pool.AddFreeObject(second));
    EXPECT_TRUE(pool.AddFreeObject(third));
    EXPECT_EQ(cleaned, 3);
    EXPECT_EQ(pool.ObjectCount(), 1u);
}

TEST(Pools, AListThatComesBackTwiceGoesToOneUserOnly) {
    Stage stage;
    auto& first = ListPool<int>::Get();
    auto& second = ListPool<int>::Get();
    first = {1, 2, 3};
    ListPool<int>::Release(first);
    ListPool<int>::Release(second);
    ListPool<int>::Release(first);
    auto& again = ListPool<int>::Get();
    EXPECT_NE(&again, &ListPool<int>::Get());
    EXPECT_TRUE(first.empty());
    EXPECT_EQ(stage.takeLog().size(), 1u);
}

TEST(EngineObjectUtility, HangsAndSpins) {
    Stage stage;
    registerTemplate("Thing", [](Node& root, const Json&) { root.setScale(3); });
    Node& parent = Node::create("Parent");
    parent.setRotation(90);
    EXPECT_EQ(EngineObjectUtility::Instantiate({"Thing"}, nullptr, {.localScale = Vec2{9, 9}}).scale(),
              Vec2(3, 3));
    Node& child = EngineObjectUtility::Instantiate({"Thing"}, &parent);
    EXPECT_EQ(child.scale(), Vec2(1, 1));
    EXPECT_NEAR(child.worldRotation(), 0, 1e-3);
    EXPECT_NEAR(child.rotation(), -90, 1e-3);
    Node& node = Node::create("Spinning");
    auto& spin = add<Rotate2D>(node);
    spin.rotationSpeed = 90;
    stage.player.play(1);
    EXPECT_NEAR(node.rotation(), 90, 2);
    setTimeScale(0);
    stage.player.play(1);
    EXPECT_NEAR(node.rotation(), 90, 2);
    spin.useUnscaledTime = true;
    stage.player.play(1);
    EXPECT_NEAR(node.rotation(), 180, 3);
}
