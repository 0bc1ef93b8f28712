#pragma once
// A device with a running engine, signed on to a server of its own over real HTTPS.
#include "data/game_data.h"
#include "data/player_data.h"
#include "engine/engine.h"
#include "engine/pending.h"
#include "engine/storage.h"
#include "server/server_fixture.h"

class NetTest : public ServerTest {
protected:
    void TearDown() override { end(); }  // what the game sends at its end reaches a server that is whole

    void end() {
        if (!engine) return;
        if (PlayerData::exists()) PlayerData::Reset();
        GameData::Reset();
        engine.reset();
        std::filesystem::remove_all(folder / "device");
    }

    // The server first, then the device; `web` replaces the real requests.
    void begin(std::unique_ptr<engine::WebTransport> web = nullptr) {
        write("packaged/defaultGameData.txt", Encryption().packDocument(sampleGameData));
        start();
        startDevice(std::move(web));
    }
    void startDevice(std::unique_ptr<engine::WebTransport> web = nullptr) {
        engine::Setup setup;
        setup.dataFolder = (folder / "device").string();
        setup.assetFolder = (folder / "packaged").string();
        setup.headless = setup.virtualClock = true;
        setup.force = force;
        setup.web = std::move(web);
        engine = std::make_unique<engine::Engine>(std::move(setup));
        engine::settings().setText("serverHost", server->host());
        engine::settings().setText("caFile", server->caFile().string());
    }

    // Runs frames until it holds; false after ten seconds of real time.
    bool runUntil(const std::function<bool()>& holds) const {
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(10);
        while (!holds() && std::chrono::steady_clock::now() < end) {
            engine->step(0.01);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return holds();
    }

    template <class T>
    T resultOf(const engine::Pending<T>& pending) const {
        EXPECT_TRUE(runUntil([&] { return pending.isDone(); }));
        return pending.isDone() ? pending.result() : T();
    }

    std::function<void(const std::string& folder)> force;  // how the device's disk is forced
    std::unique_ptr<engine::Engine> engine;
};
