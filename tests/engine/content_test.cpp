#include "engine/content.h"

#include <future>

#include "base/cipher.h"
#include "base/json.h"
#include "engine/curl_transport.h"
#include "engine/picture.h"
#include "outside_fixture.h"

using namespace engine;

namespace {

// A host with a catalogue whose entries the tests add, and files that count what they sent.
class ContentTest : public OutsideTest {
protected:
    ContentTest() : host(folder + "certificates") {}

    void offer(const std::string& key, const std::string& body, Json more = Json::object()) {
        Json row = {
            {"kind", "text"}, {"file", key + ".txt"}, {"size", body.size()}, {"sha256", sha256Hex(body)}};
        row.update(more);
        catalogue["assets"][key] = row;
        if (body.size() < 1000) host.serve("/content/" + key + ".txt", body);
    }
    void publish() { host.serve("/content/catalog.json", compactJson(catalogue)); }

    // As a run of the game begins.
    void open(bool expected = true) {
        start();
        settings().setText("caFile", host.caFile());
        content().setCatalogue(host.address() + "/content", "catalog.json");
        const Pending<bool> before = content().initialise();
        EXPECT_EQ(resultOf(content().initialise()), expected);
        EXPECT_TRUE(before.isDone());
    }
    std::string textOf(const std::string& key) {
        const Asset asset = resultOf(content().load(key, AssetKind::text));
        return asset.text() ? *asset.text() : "failed: " + asset.error;
    }
    DownloadState finished(const Download& download) {
        waitFor([&] { return download.state().done; });
        return download.state();
    }

    HttpsHost host;
    Json catalogue = {{"version", 1}, {"assets", Json::object()}};
};

// Sends at most `piece` bytes of what is asked for, then cuts the connection. Remembers where requests began.
struct CuttingHost {
    std::string body;
    std::size_t piece;
    std::mutex mutex;
    std::vector<std::size_t> begins;

    void operator()(const httplib::Request& request, httplib::Response& response) {
        const std::string range = request.get_header_value("Range");
        const std::size_t from = range.empty() ? 0 : std::stoul(range.substr(range.find('=') + 1));
        {
            const std::lock_guard lock(mutex);
            begins.push_back(from);
        }
        const_cast<httplib::Request&>(request).ranges.clear();
        if (from > 0) {
            response.status = 206;
            response.set_header("Content-Range", "bytes " + std::to_string(from) + "-" +
                                                     std::to_string(body.size() - 1) + "/" +
                                                     std::to_string(body.size()));
        }
        response.set_content_provider(
            body.size() - from, "application/octet-stream",
            [this, from, &request](std::size_t offset, std::size_t length, httplib::DataSink& sink) {
                if (offset >= piece) {
                    HttpsListener::cut(request);
                    return false;
                }
                return sink.write(body.data() + from + offset, std::min(length, piece - offset));
            });
    }
};

std::string manyBytes(std::size_t size) {
    std::string bytes;
    for (std::size_t i = 0; bytes.size() < size; ++i) bytes += std::to_string(i * 7919);
    bytes.resize(size);
    return bytes;
}

}  // namespace

TEST_F(ContentTest, ADownloadGoesOnAfterThreeCutConnections) {
    CuttingHost cutting{.body = manyBytes(400000), .piece = 110000};
    offer("large", cutting.body);
    host.on("/content/large.txt", std::ref(cutting));
    publish();
    open();
    const Download download = content().download({"large"});
    const DownloadState state = finished(download);
    EXPECT_TRUE(state.succeeded) << state.error;
    EXPECT_EQ(state.downloadedBytes, 400000);
    EXPECT_EQ(textOf("large"), cutting.body);
    ASSERT_EQ(cutting.begins.size(), 4u);
    EXPECT_EQ(cutting.begins[0], 0u);
    for (std::size_t i = 1; i < 4; ++i) EXPECT_GT(cutting.begins[i], cutting.begins[i - 1]);
}

// Three hundred pictures of a machine would else keep a loading screen for hours, six at a time.
TEST_F(ContentTest, AHostThatSaysNothingIsGivenUpForAllItsFilesAtOnce) {
    std::atomic<int> asked = 0;
    std::promise<void> end;
    const std::shared_future<void> ended = end.get_future();
    std::vector<std::string> keys;
    for (int i = 0; i < 30; ++i) {
        keys.push_back("file" + std::to_string(i));
        offer(keys.back(), keys.back());
        host.on("/content/" + keys.back() + ".txt", [&asked, ended](auto&, auto&) {
            ++asked;
            ended.wait();
        });
    }
    publish();
    open();
    hasVirtualClock = false;
    Owed owed;
    start(std::make_unique<CurlTransport>(owed, 1));
    content().setCatalogue(host.address() + "/content", "catalog.json");
    EXPECT_TRUE(resultOf(content().initialise()));
    const Download download = content().download(keys);
    waitFor([&] { return download.state().done; }, 600);
    EXPECT_FALSE(download.state().hasAllOffered);
    EXPECT_LE(asked, 6);
    engine.reset();
}

TEST_F(ContentTest, ADownloadGoesOnInTheNextRun) {
    CuttingHost cutting{.body = manyBytes(400000), .piece = 150000};
    offer("large", cutting.body);
    host.on("/content/large.txt", std::ref(cutting));
    publish();
    open();
    const Download download = content().download({"large"});
    waitFor([&] { return download.state().downloadedBytes >= 50000; });
    open();
    EXPECT_EQ(textOf("large"), cutting.body);
    int begunAnew = 0;
    for (const std::size_t from : cutting.begins) begunAnew += from == 0;
    EXPECT_EQ(begunAnew, 1);
}

TEST_F(ContentTest, AFileThatFailsItsHashIsNeverUsed) {
    offer("good", "what was promised");
    offer("same size", "what was promised");
    host.serve("/content/same size.txt", "what was PROMISED");
    catalogue["assets"]["same size"]["sha256"] = sha256Hex("something else...");
    publish();
    open();
    EXPECT_FALSE(finished(content().download({"same size"})).succeeded);
    const Asset asset = resultOf(content().load("same size", AssetKind::text));
    EXPECT_FALSE(asset.ok);
    EXPECT_EQ(asset.text(), nullptr);
    EXPECT_EQ(textOf("good"), "what was promised");
    EXPECT_GT(resultOf(content().missingBytes({"same size"})), 0);
}

TEST_F(ContentTest, AFileDamagedOnTheDiskIsFetchedAnew) {
    offer("text", "first as last");
    publish();
    open();
    EXPECT_EQ(textOf("text"), "first as last");
    for (const auto& file : std::filesystem::directory_iterator(folder + "data/content/files"))
        writeFile(file.path(), "first is lost");
    open();
    EXPECT_EQ(textOf("text"), "first as last");
    EXPECT_EQ(host.requests("/content/text.txt"), 2);
}

TEST_F(ContentTest, WhatWasFetchedServesWithoutANetwork) {
    offer("kept", "here");
    offer("late", "never fetched");
    publish();
    open();
    EXPECT_EQ(textOf("kept"), "here");
    start();
    content().setCatalogue("https://127.0.0.1:1/content", "catalog.json");
    EXPECT_TRUE(resultOf(content().initialise()));
    EXPECT_TRUE(resultOf(content().checkUpdates()).empty());
    EXPECT_EQ(textOf("kept"), "here");
    EXPECT_FALSE(resultOf(content().load("late", AssetKind::text)).ok);
}

TEST_F(ContentTest, ANewCatalogueReplacesTheOldOneAndItsFiles) {
    offer("text", "old");
    publish();
    open();
    EXPECT_EQ(textOf("text"), "old");
    EXPECT_TRUE(resultOf(content().checkUpdates()).empty());
    offer("text", "new one");
    publish();
    open();
    const auto names = resultOf(content().checkUpdates());
    EXPECT_EQ(names, std::vector<std::string>{"catalog.json"});
    EXPECT_TRUE(resultOf(content().update(names)));
    EXPECT_EQ(textOf("text"), "new one");
    const auto files = std::filesystem::directory_iterator(folder + "data/content/files");
    EXPECT_EQ(std::distance(begin(files), end(files)), 1);
}

// Under the same names, while the game is played.
TEST_F(ContentTest, WhatTheHostHasRenewedMeanwhileStillLoads) {
    offer("text", "old");
    offer("moved", "old place");
    publish();
    open();
    offer("text", "new one");
    offer("moved", "new place", {{"file", "elsewhere.txt"}});
    host.serve("/content/elsewhere.txt", "new place");
    publish();
    EXPECT_EQ(textOf("text"), "new one");
    EXPECT_EQ(textOf("moved"), "new place");
    host.serve("/content/elsewhere.txt", "something else");
    std::filesystem::remove_all(folder + "data/content/files");
    content().unloadUnused();
    EXPECT_NE(textOf("moved"), "new place");
    EXPECT_EQ(host.requests("/content/catalog.json"), 2) << "once for a while";
}

TEST_F(ContentTest, ACatalogueThatIsNoneIsNotTakenUp) {
    host.serve("/content/catalog.json", "<html>Welcome to our hotel</html>");
    open(false);
    offer("text", "here");
    publish();
    open();
    host.serve("/content/catalog.json", "<html>Welcome to our hotel</html>");
    const auto names = resultOf(content().checkUpdates());
    if (!names.empty()) EXPECT_FALSE(resultOf(content().update(names)));
    EXPECT_EQ(textOf("text"), "here");
}

TEST_F(ContentTest, SizesCountEachMissingFileOnceWithAllThatIsNeeded) {
    offer("a", "12345", {{"labels", {"UI"}}, {"needs", {"shared"}}});
    offer("b", "1234567", {{"labels", {"UI"}}, {"needs", {"shared", "a"}}});
    offer("shared", "123", {{"needs", {"b"}}});  // a circle
    offer("twin", "123");
    publish();
    open();
    EXPECT_EQ(resultOf(content().missingBytes({"UI"})), 15);
    EXPECT_EQ(resultOf(content().missingBytes({"UI", "twin"})), 15);
    EXPECT_EQ(resultOf(content().missingBytes({"UI", "unknown"})), -1);
    EXPECT_EQ(content().locations("UI"), (std::vector<std::string>{"a", "b"}));
    EXPECT_TRUE(content().locations("unknown").empty());
    EXPECT_TRUE(finished(content().download({"UI"})).succeeded);
    EXPECT_EQ(resultOf(content().missingBytes({"UI"})), 0);
    EXPECT_FALSE(finished(content().download({"unknown"})).succeeded);
}

TEST_F(ContentTest, SixtyLoadsAtOnceAllArriveAndEachFileIsFetchedOnce) {
    for (int i = 0; i < 60; ++i) offer("text" + std::to_string(i), "body " + std::to_string(i));
    publish();
    open();
    int right = 0;
    for (int twice = 0; twice < 2; ++twice) {
        for (int i = 0; i < 60; ++i) {
            content().load("text" + std::to_string(i), AssetKind::text).then([&, i](const Asset& asset) {
                right += asset.ok && *asset.text() == "body " + std::to_string(i);
            });
        }
    }
    EXPECT_EQ(right, 0) << "answered inside the call";
    waitFor([&] { return right == 120; });
    for (int i = 0; i < 60; ++i) EXPECT_EQ(host.requests("/content/text" + std::to_string(i) + ".txt"), 1);
}

TEST_F(ContentTest, ATemplateBringsItsParametersToTheBuilder) {
    float width = 0;
    registerTemplate("Wide", [&](Node&, const Json& parameters) { width = readFloat(parameters, "width"); });
    offer("wide", R"({"builder":"Wide","parameters":{"width":217}})", {{"kind", "template"}});
    publish();
    open();
    instantiate(*resultOf(content().load("wide", AssetKind::template_)).template_());
    EXPECT_EQ(width, 217);
}

TEST_F(ContentTest, ALoadThatCannotWorkFailsWithAReason) {
    offer("text", "no picture");
    offer("broken", "no picture", {{"kind", "sprite"}});
    offer("noise", "no sound", {{"kind", "audio"}});
    offer("stranger", R"({"builder":"system","parameters":{}})", {{"kind", "template"}});
    offer("list", "[1]", {{"kind", "template"}});
    publish();
    open();
    const std::pair<const char*, AssetKind> loads[] = {
        {"unknown", AssetKind::text},   {"text", AssetKind::sprite}, {"broken", AssetKind::sprite},
        {"broken", AssetKind::texture}, {"noise", AssetKind::audio}, {"stranger", AssetKind::template_},
        {"list", AssetKind::template_}, {"", AssetKind::text}};
    for (const auto& [key, kind] : loads) {
        const Asset asset = resultOf(content().load(key, kind));
        EXPECT_FALSE(asset.ok) << key;
        EXPECT_NE(asset.error, "") << key;
        EXPECT_EQ(asset.value.index(), 0u) << key;
    }
}

TEST_F(ContentTest, PicturesComeWithTheirLookAndAreDecodedOnce) {
    const std::string picture = pictureFile(40, 20);
    offer("panel", picture, {{"kind", "sprite"}, {"density", 2}, {"border", {1, 2, 3, 4}}});
    publish();
    open();
    const Asset first = resultOf(content().load("panel", AssetKind::sprite));
    const Asset second = resultOf(content().load("panel", AssetKind::texture));
    ASSERT_TRUE(first.sprite() && second.sprite()) << first.error << second.error;
    EXPECT_EQ(first.sprite()->size(), (Vec2{20, 10}));
    EXPECT_EQ(first.sprite()->name(), "panel");
    EXPECT_EQ(first.sprite()->look().borders.top, 4);
    EXPECT_EQ(first.sprite()->picture(), second.sprite()->picture());
    EXPECT_EQ(resultOf(getPicture(host.address() + "/content/panel.txt")).size(), (Vec2{40, 20}));
    EXPECT_FALSE(resultOf(getPicture(host.address() + "/content/catalog.json")));
}

// Else the first frame of a machine that opens again decodes all its symbols.
TEST_F(ContentTest, KeptPicturesWakeBeforeTheyAreGiven) {
    offer("panel", pictureFile(40, 20), {{"kind", "sprite"}});
    publish();
    open();
    const auto picture = resultOf(content().load("panel", AssetKind::sprite)).sprite()->picture();
    waitFor([&] { return picture->isAsleep(); });
    EXPECT_EQ(resultOf(content().load("panel", AssetKind::sprite)).sprite()->picture(), picture);
    EXPECT_FALSE(picture->isAsleep());
}

// As in a real run; on a test's clock the same work is done inside the frame.
TEST_F(ContentTest, ThreadsDecodeWhileFramesGoOn) {
    hasVirtualClock = false;
    for (int i = 0; i < 60; ++i)
        offer("picture" + std::to_string(i), pictureFile(200 + i, 100), {{"kind", "sprite"}});
    publish();
    open();
    int right = 0;
    const auto loadAll = [&] {
        for (int i = 0; i < 60; ++i) {
            const std::string key = "picture" + std::to_string(i);
            content().load(key, AssetKind::sprite).then([&right, i](const Asset& asset) {
                right += asset.ok && asset.sprite()->size().x == static_cast<float>(200 + i);
            });
        }
    };
    loadAll();
    waitFor([&] { return right == 60; });
    content().unloadUnused();
    loadAll();
    frame();
    engine.reset();  // in the middle of it
    EXPECT_LT(right, 120);
}

TEST_F(ContentTest, SoundsArriveReadyToPlay) {
    const std::string wav = wavFile(2);
    offer("bell", wav, {{"kind", "audio"}});
    host.serve("/content/bell.txt", wav);
    publish();
    open();
    const Asset asset = resultOf(content().load("bell", AssetKind::audio));
    ASSERT_TRUE(asset.sound());
    EXPECT_EQ(asset.sound()->seconds(), .5);
}

TEST_F(ContentTest, BadEntriesAreLeftOutAndTheOthersServe) {
    offer("good", "here");
    offer("upwards", "x", {{"file", "../../private.txt"}});
    offer("absolute", "x", {{"file", "/etc/passwd"}});
    offer("short hash", "x", {{"sha256", "abc"}});
    offer("path as hash", "x", {{"sha256", "../" + std::string(61, 'a')}});
    offer("negative", "x", {{"size", -1}});
    offer("endless", "x", {{"size", 1e15}});
    offer("odd kind", "x", {{"kind", "program"}});
    catalogue["assets"]["no row"] = 5;
    publish();
    open();
    EXPECT_EQ(textOf("good"), "here");
    for (const auto& [key, row] : catalogue["assets"].items())
        EXPECT_EQ(content().has(key), key == "good") << key;
}
