// Taps whatever can be tapped, at the wrong moment, on and off line. Whatever happens, a few presses of the
// back key lead to a lobby that works, and no chips are lost on the way.
#include <cstdlib>

#include "core/common.h"
#include "dialogs/dialog_box_queue.h"
#include "engine/clock.h"
#include "engine/storage.h"
#include "engine/widgets.h"
#include "paged_lobby/paged_lobby.h"
#include "scenes/lobby_fixture.h"

class LobbyMonkey : public LobbyTest, public testing::WithParamInterface<int> {
protected:
    void collect(Node& node, std::vector<Weak<Node>>& found) {
        if (!node.isActive()) return;
        if (get<Widget>(node)) found.emplace_back(node);
        for (Node* child : node.children()) collect(*child, found);
    }
    void tapAnything() {
        const Vec2 screen = screenSize();
        const Vec2 place{static_cast<float>(chance.randomFloat(0, screen.x)),
                         static_cast<float>(chance.randomFloat(0, screen.y))};
        Node* hit = engine::hitTest(place);
        std::vector<Weak<Node>> widgets;
        if (hit) collect(hit->root(), widgets);  // what lies on top, as a player's eyes do
        if (widgets.empty() || chance.randomInt(0, 4) == 0) return stage.player.tapAt(place);
        const auto& chosen = widgets[static_cast<std::size_t>(chance.randomInt(0, int(widgets.size())))];
        stage.player.tapAt(engine::screenCentre(*chosen));
    }
    void act() {
        switch (chance.randomInt(0, 12)) {
            case 0:
                return stage.player.backKey();
            case 1:
                return setNetworkAttached(chance.randomInt(0, 3) > 0);
            case 2:
                return play(chance.randomFloat(0, 8));
            case 3:
                return stage.setUtc(utcNow() + chance.randomFloat(0, 20000));
            case 4:
                return stage.player.wheel(screenSize() / 2, static_cast<float>(chance.randomInt(-3, 4)));
            default:
                return tapAnything();
        }
    }
    void openLobbyWithMachines() {
        for (int i = 0; i < 8; ++i) {
            document["slotMachines"]["m.SlotMachine" + std::to_string(i)] = {{"name", "M"},
                                                                             {"mechanic", "gen2machine"},
                                                                             {"bonusGameAssetPrefix", "b"},
                                                                             {"noCollection", true}};
        }
        useDocument();
        openLobby();
        stage.player.frameSeconds = 1. / 20;
    }
    void wander() {
        double chips = wallet().chips();
        for (int step = 0; step < 400; ++step) {
            act();
            ASSERT_GE(wallet().chips(), chips) << "step " << step;
            chips = wallet().chips();
        }
    }
    Random chance{static_cast<std::uint64_t>(GetParam())};
};

TEST_P(LobbyMonkey, AlwaysFindsBackToALobbyThatWorks) {
    openLobbyWithMachines();
    ASSERT_NO_FATAL_FAILURE(wander());
    setNetworkAttached(true);
    play(12);  // a wheel may still turn
    for (int press = 0; press < 12 && !stage.player.canTap("InboxButton"); ++press) {
        stage.player.backKey();
        play(1);
    }
    for (const char* tab : {"ClassicTab", "HighRollerTab", "ClassicTab"}) {
        if (!stage.player.canTap(tab)) continue;
        stage.player.tap(tab);
        play(1);
    }
    EXPECT_TRUE(isShown("ClassicRoom"));
    stage.player.tap("InboxButton");
    play(1);
    EXPECT_TRUE(isShown("EmptyText"));
    stage.player.backKey();
}

TEST_P(LobbyMonkey, AlwaysFindsBackToThePagedLobby) {
    openLobbyWithMachines();
    Node& pages = open<PagedLobby>("PagedLobby").node();
    play(1);
    ASSERT_NO_FATAL_FAILURE(wander());
    setNetworkAttached(true);
    play(12);
    const auto isFree = [&] {
        return engine::hitTest(engine::screenCentre(*pages.findBelow("SettingsBtn")));
    };
    for (int press = 0; press < 12 && &isFree()->root() != &pages; ++press) {
        stage.player.canTap("CollectButton") ? stage.player.tap("CollectButton") : stage.player.backKey();
        play(1);
    }
    stage.player.tap(*pages.findBelow("SettingsBtn"));
    play(1);
    EXPECT_TRUE(DialogBoxQueue::instance().dialogBoxVisible());
}

INSTANTIATE_TEST_SUITE_P(Seeds, LobbyMonkey, testing::Range(1, 13));
