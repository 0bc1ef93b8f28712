/*
 * Gives each test a temporary folder, a game server running on it and HTTPS helpers for talking to
 * that server. The constructor only prepares the options and the sample data, so a test can still
 * change options or files before it calls start(). Every request helper needs a started server,
 * because its client takes the port and the CA file from there. sync() and signIn() build their
 * bodies and go through reply(), which checks what post() brings back. The server's callbacks
 * write to the fixture's log and read its clock.
 */
#pragma once
// A running server in a folder of its own, and a client that trusts it.
#include <gtest/gtest.h>
#include <httplib.h>
#include <unistd.h>

#include <fstream>
#include <memory>

#include "base/cipher.h"
#include "base/json.h"
#include "server/game_server.h"

inline constexpr char sampleGameData[] = R"({"gameDataVersion":7,"initialChips":100000,
 "minPlayerLevel":1,"playerLevels":[{"requiredXP":0,"maxBetIndex":2},{"requiredXP":1000,"maxBetIndex":3}],
 "playerBets":[1,2,5,10],"deltaXPMultiplier":1,"deltaXPCap":0,"bonusWheelWedges":[[1,500]],
 "bonusWheelSuperWedges":[[1,5000]],"payLines":[[1,1,1,1,1]],"newMobileEconomyBuyPageData":{},
 "slotMachineConstants":{"FBConnectBonusChips":2000},
 "periodicBonusConfiguration":{"Daily_Bonus_Chips":{"amount":5000},"Weekly_Bonus_Chips":{"amount":12000}},
 "requiredResourceImageFileNames":{"Resource.A":"a.png"},
 "megaPJDefs":[{"min_bet":100,"key":"mega.bronze"},{"min_bet":1000,"key":"mega.silver"}],
 "gen2SlotMachines":{"151":{"data":"StepperMechanic","codeDirName":"aces","machineData":{}}},
 "slotMachines":{
  "m.SlotMachine41":{"name":"Two","mechanic":"gen2machine","bonusGameAssetPrefix":"b"},
  "m.SlotMachine0":{"name":"One","mechanic":"classicProgressiveJackpot","bonusGameAssetPrefix":"b",
    "progressiveJackpot":{"redisKey":"one","lines":5,"lineBet":20}}}})";

class ServerTest : public testing::Test {
protected:
    // mkdtemp replaces the X characters in place, so the template has to be a writable local array
    // and not a string literal.
    ServerTest() {
        char name[] = "/tmp/game-server-test-XXXXXX";
        folder = mkdtemp(name);
        options.dataFolder = folder / "data";
        options.contentFolder = folder / "host";
        options.gameDataFile = folder / "game_data.json";
        // Appends under the mutex, since the server may log from several threads. The callback
        // holds `this`, so the server must not outlive the fixture.
        options.log = [this](const std::string& line) {
            const std::lock_guard lock(logMutex);
            log += line + "\n";
        };
        options.secondsSinceEpoch = [this] { return time.load(); };
        write("game_data.json", sampleGameData);
    }
    // The server goes first, so that it no longer uses the folder when the folder is deleted.
    ~ServerTest() override {
        server.reset();
        std::filesystem::remove_all(folder);
    }

    void write(const std::string& name, const std::string& text) const {
        std::filesystem::create_directories((folder / name).parent_path());
        std::ofstream(folder / name, std::ios::binary) << text;
    }

    // The old server is destroyed before the new one is built; assignment alone would have both
    // alive on the same folder for a moment. The files stay, so a second call acts as a restart on
    // the data already stored.
    void start() {
        server.reset();
        server = std::make_unique<GameServer>(options);
    }

    std::unique_ptr<httplib::SSLClient> newClient() const {
        auto client = std::make_unique<httplib::SSLClient>("127.0.0.1", server->port());
        client->set_ca_cert_path(server->caFile().string());
        client->enable_server_certificate_verification(true);
        client->set_tcp_nodelay(true);
        client->set_keep_alive(true);
        return client;
    }

    httplib::Result get(const std::string& path, const httplib::Headers& headers = {}) const {
        return newClient()->Get(path, headers);
    }

    // As the game posts: url fields first, then the enciphered body. None leaves "data" out.
    httplib::Result post(const std::string& path, const httplib::Params& fields, const Json& body = nullptr,
                         const std::string& number = "") const {
        httplib::Params form = fields;
        if (!body.is_null()) {
            form.emplace("data", Encryption().encryptAndBase64EncodeString(compactJson(body)));
        }
        return newClient()->Post("/corvel" + path, {{"X-Request-Number", number}}, form);
    }

    // The reply's document; fails the test when there is none.
    Json reply(const std::string& path, const httplib::Params& fields, const Json& body = nullptr,
               const std::string& number = "") const {
        // These checks don't stop the test: on a failure the caller gets a null document. In
        // sync() the following at() then throws, which ends the test there.
        const httplib::Result result = post(path, fields, body, number);
        EXPECT_TRUE(result) << path << ": " << result.error();
        if (!result) return {};
        EXPECT_EQ(result->status, 200) << path << ": " << log;
        return result->status == 200 ? parseObject(result->body) : Json();
    }

    // A device's synchronisation. `state` is its own record, with "tutorialComplete" unless it says
    // otherwise.
    Json sync(const std::string& player, const Json& changes, Json state = Json::object(),
              const std::string& number = "") const {
        // `state` is a copy, so the added default doesn't reach the caller's document.
        if (!state.contains("tutorialComplete")) state["tutorialComplete"] = true;
        return reply("/rest/ios_sync", {{"token", player}},
                     {{"playerData", state}, {"playerDeltas", changes}}, number)
            .at("player_data");
    }

    Json signIn(const std::string& player, const Json& changes = Json::object(),
                const std::string& number = "") const {
        return reply("/rest/ios_content", {{"token", player}},
                     {{"playerData", {{"tutorialComplete", false}}},
                      {"playerDeltas", changes},
                      {"firstSync", true},
                      {"requestFBConnectBonus", true}},
                     number);
    }

    std::filesystem::path folder;
    GameServerOptions options;
    // Atomic because a test may move the clock while the server reads it from another thread.
    std::atomic<double> time = 1.7e9;
    std::mutex logMutex;
    std::string log;
    std::unique_ptr<GameServer> server;
};
