#include "data/data_fixture.h"

#include <algorithm>

#include "base/cipher.h"
#include "data/lone_process.h"
#include "data/player_records.h"
#include "engine/services.h"

Json smallDocument() {
    static const Json document = parseJson(R"({"gameDataVersion":7,"minPlayerLevel":1,
        "playerLevels":[{"requiredXP":0,"maxBetIndex":4,"levelUpReward":0},
            {"requiredXP":1000,"maxBetIndex":5,"levelUpReward":5000},
            {"requiredXP":5000,"maxBetIndex":6,"levelUpReward":9000},
            {"requiredXP":20000,"maxBetIndex":6}],
        "playerBets":[1,2,5,10,25,50],"initialChips":100000,"deltaXPMultiplier":1,"deltaXPCap":0,
        "walletToBetRatio":100,"syncInterval":60,"maxShareDialogShows":{"FIVEKIND":-1,"BIG":2},
        "slotMachineConstants":{"scatterTable":{"3":10,"4":15},"bonusTTL":86400,
            "bonusMultipliers":[[1,1],[2,1],[3,1],[4,1],[5,1],[6,1],[7,1],[8,1]],"bonusWheelSuperInterval":4},
        "bonusWheelWedges":[[2,100],[1,200],[1,300]],"bonusWheelSuperWedges":[[1,1000]],
        "megaPJDefs":[{"min_bet":100,"key":"bronze"},{"min_bet":1000,"key":"silver"},
            {"min_bet":10000,"key":"gold"}],
        "payLines":[[1,1,1]],"parsData":{"classic":{},"gen2machine":{}},"parsChoices":{"normal":{}},
        "superSpinSKU":"super.1","newMobileEconomySKUTable":{"pack.1":[100000,50,150000,4.99,9.99]},
        "newMobileEconomyBuyPageData":{"saleName":"default","skus":["pack.1",5],"android":true},
        "slotMachines":{
          "m.SlotMachine12":{"name":"One","sortOrder":0,"group":0,"mechanic":"classic","requiredPlayerLevel":2,
            "startingBonusPool":1000,"assetPrefix":"kotw","bonusGameAssetPrefix":"bs",
            "requiredResourceChoices":[[1,"Resource.A"]],"requiredResourceChoicesTotalWeight":1,
            "levels":[{"requiredResources":{"Resource.A":3},
                       "upgrades":{"Upgrade.BonusPoolUpgrade":100,"Upgrade.FreeSpinsUpgrade":1}},
                      {"requiredResources":{"Resource.A":5},
                       "upgrades":{"Upgrade.BonusPoolUpgrade":200,"Upgrade.FreeSpinsUpgrade":2,
                                   "Upgrade.JackpotUpgrade":0.3}}]},
          "m.SlotMachine4":{"name":"Two","sortOrder":1,"group":0,"mechanic":"classic","requiredPlayerLevel":3,
            "startingBonusPool":500,"bonusGameAssetPrefix":"bs"},
          "m.SlotMachine41":{"name":"Three","sortOrder":2,"group":1,"mechanic":"gen2machine",
            "requiredPlayerLevel":9,"noCollection":true,"assetPrefix":"gk",
            "gen2data":{"bets":[100,200,400]}}}})");
    return document;
}

std::string enciphered(const Json& document) { return Encryption().packDocument(compactJson(document)); }

namespace {
struct RoutineHost : Component {};
}  // namespace

DataTest::DataTest() {
    const std::filesystem::path memory = "/dev/shm";
    std::string pattern =
        ((exists(memory) ? memory : std::filesystem::temp_directory_path()) / "game-data-XXXXXX").string();
    folder = std::string(mkdtemp(pattern.data())) + "/";
    DataLinks& links = dataLinks();
    ServerRequests& requests = links.requests;
    const auto plain = [this](const char* what) {
        return [this, what](const ServerReply& reply) { asked.push_back({.what = what, .reply = reply}); };
    };
    requests.getGameData = plain("gameData");
    requests.updateMobileData = plain("mobileData");
    requests.getLiveOpsData = plain("liveOps");
    requests.getGen2SlotMachinesData = plain("machines");
    requests.getCurrentProgressiveJackpotData = plain("jackpots");
    requests.getSaleData = plain("sale");
    requests.getInboxForPlayerWithToken = [this](const std::string& token, const std::string&,
                                                 const ServerReply& reply) {
        asked.push_back({.what = "inbox", .ident = token, .reply = reply});
    };
    requests.syncDataForPlayerWithToken = [this](const std::string& token, const Json& record,
                                                 const Json& deltas, const ServerReply& reply) {
        asked.push_back({"sync", token, record, deltas, false, false, reply});
    };
    requests.getPlayerAndGameDataForIdent = [this](const std::string& ident, const Json& record,
                                                   const Json& deltas, bool firstSync, bool wantsBonus,
                                                   const ServerReply& reply) {
        asked.push_back({"load", ident, record, deltas, firstSync, wantsBonus, reply});
    };
    links.signedInUser = [this] { return user; };
    links.startRoutine = [this](Routine routine) { return start(*host, std::move(routine)); };
    links.stopRoutine = [](const RoutineHandle& handle) { stop(handle); };
    links.backToLogin = [this] {
        ++returnsToLogin;
        resetGame();
    };
    links.tellStorageFull = [this] { ++storageWarnings; };
    links.continueAsGuest = [this] { user = nullptr; };
    links.purchaseNotification = [this]() -> Event<>& { return purchaseNotification; };
    links.makeStoreManager = [] { return std::shared_ptr<StoreManager>(); };
    links.loadStoreProducts = [] {};
    links.refreshed = [] {};
    links.isSoundEnabled = links.isMusicEnabled = [] { return true; };
    openEngine();
}

DataTest::~DataTest() {
    dropGame();
    platform.reset();
    dataLinks() = DataLinks();
    PlayerFiles::currentDisk() = Disk::device();
    std::filesystem::remove_all(folder);
}

void DataTest::openEngine(std::unique_ptr<Random> random) {
    platform = std::make_unique<Engine>(engine::Setup{.dataFolder = folder,
                                                      .assetFolder = folder + "packaged/",
                                                      .headless = true,
                                                      .virtualClock = true,
                                                      .random = std::move(random)});
    setLogOn(false);
    host = add<RoutineHost>(Node::create("Controller"));
    isAlive = startProcess();
    GameData::instance().useDocument(smallDocument());
}

void DataTest::dropGame() {
    *isAlive = false;
    PeriodicBonusManager::reset();
    PlayerData::Reset();
    GameData::Reset();
    asked.clear();
}
void DataTest::restart() {
    dropGame();
    platform.reset();
    openEngine();
}
DataTest::Files DataTest::storedFiles() const {
    Files files;
    for (const auto& file : std::filesystem::directory_iterator(folder))
        if (file.is_regular_file()) files[file.path().filename()] = readFile(file.path());
    return files;
}
void DataTest::restartWith(const Files& files) {
    dropGame();
    platform.reset();
    for (const auto& [name, text] : storedFiles()) removeFile(folder + name);
    for (const auto& [name, text] : files) writeFile(folder + name, text);
    openEngine();
}
void DataTest::resetGame() {
    PlayerData::Reset();
    GameData::Reset();
    GameData::instance().useDocument(smallDocument());
}

void DataTest::startAsGuest() {
    PlayerData::restoreGuestProgress();
    PlayerData::instance().clearFacebookData();
    user = nullptr;
    Player::instance().signOutOfFacebook();
    Player::instance().playOffline();
}
void DataTest::startAs(const std::string& ident) {
    user = std::make_shared<FacebookUserData>();
    user->id = ident.substr(3);
    user->extID = ident;
    socialService().setToken(SocialToken{"t", user->id, 0});
    Player::instance().onFacebookSignedInWithIdent(ident, "", "", "", "", "", "");
}

Asked DataTest::take(const std::string& what) {
    const auto found =
        std::find_if(asked.begin(), asked.end(), [&](const Asked& one) { return one.what == what; });
    if (found == asked.end()) throw std::runtime_error("nobody asked for " + what);
    Asked request = std::move(*found);
    asked.erase(found);
    return request;
}
int DataTest::waiting(const std::string& what) const {
    return static_cast<int>(
        std::count_if(asked.begin(), asked.end(), [&](const Asked& one) { return one.what == what; }));
}

Json DataTest::recordWith(std::initializer_list<std::pair<const char*, Json>> values) {
    Json record = newPlayerRecord(100000, GameData::instance().slotMachineKeys());
    record["tutorialComplete"] = true;
    for (const auto& [key, value] : values) record[key] = value;
    return record;
}
std::string DataTest::loadReply(const Json& record, double award) {
    return compactJson({{"token", "fb:1"},
                        {"FBConnectBonusChipsAward", award},
                        {"player_data", compactJson(record)},
                        {"game_data", enciphered(smallDocument())}});
}
void DataTest::signIn(const Json& record, const std::string& ident) {
    startAs(ident);
    take("load").reply(loadReply(record));
}
