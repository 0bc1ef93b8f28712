#pragma once
// A machine's screen as the lobby opens it, in a headless window. The game data are the tests' own, see
// sample_game_data.json: what content sets has to be put into `document`. Nobody answers on the other side,
// unless the test does; a kill leaves what was written, and nothing else.
#include <gtest/gtest.h>

#include <memory>

#include "base/json.h"
#include "data/game_configuration.h"
#include "data/player_wallet.h"
#include "engine/names.h"
#include "engine/stage.h"
#include "engine/templates.h"
#include "engine/web.h"
#include "machines/parts/registry_screen.h"
#include "machines/spin/spin.h"

// What content names for a screen of the usual cells.
inline engine::Template machineTemplate(const std::string& builder, int reels, int rows) {
    return {builder,
            {{"reels", reels},
             {"rows", rows},
             {"cellWidth", 190},
             {"cellHeight", 156},
             {"reelGap", 8},
             {"frameMargin", 30}}};
}

Sprite plainPicture(const std::string& name);

class MachineTest : public ::testing::Test {
protected:
    explicit MachineTest(Vec2 window = {1366, 768});
    ~MachineTest() override;

    // One machine of each family.
    static constexpr int diamonds = 41, darada = 49, vodiDore = 42, zuraRuza = 37, vivodo = 40, rarav = 45,
                         rezez = 58, geisha = 48, beer = 43, egypt = 33, wolf = 57, doziviz = 34, wheel = 44,
                         dezeVivor = 31, vedizavuz = 46, dravin = 47, deal = 55, thirdParty = 155;

    RegistryScreen& open(int index);                           // as players get it
    RegistryScreen& open(int index, std::string_view screen);  // on another of the screens
    // Changes a machine's row in the game data, before it is opened.
    void useSheet(int index, std::string_view sheet);
    void useDocument();
    // An outcome of the open machine's sheet that is so.
    ForcedSpin findSpin(const std::function<bool(const SpinResult&)>& wanted, const SpinState& state = {});
    void kill();  // the game starts anew on the same files; no machine is open

    AutoPlayer& player() { return stage->player; }
    PlayerWallet& wallet() { return PlayerWallet::instance(); }
    void play(double seconds) { player().play(seconds); }
    // Until the player may spin again, or the machine has spun on by itself; takes the rewards of levels.
    void waitForButtons(double timeoutSeconds = 60);
    bool isReady() const;
    bool isLit(int reel, int row) const;
    // As those who test the game choose it, in a build that lets them.
    void expectOutcomeToPlay(const std::string& button);

private:
    engine::Setup setup();
    const Vec2 window_;
    std::uint64_t seed_ = 0;

protected:
    std::function<void(const engine::WebCall& call, engine::WebRequest answer)> server;
    Json document, manifest{{"slotBgAsset", "bg.png"}, {"symbolDefs", "symbolDefs.xml"}};
    std::string packagedFiles;  // the folder that counts from the next kill on
    std::unique_ptr<Stage> stage;
    Weak<RegistryScreen> machine;
    std::shared_ptr<bool> isAlive;

private:
    void openGame();
    void dropGame();
};
