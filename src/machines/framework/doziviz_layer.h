#pragma once
// Doziviz: whoever wins free spins chooses their kind. Hades draws a multiplier for each of them; with Zeus a
// wild fills its whole reel. Each kind has a scenery and reels of its own.
#include <vector>

#include "machines/framework/game_layer.h"

class RevizarGameLayer : public BaseGameLayer {
protected:
    Window landingWindow() const override;
    Routine turnReels() override;
    void offerFreeSpins(FreeSpinsChoiceDialog& dialog) const override;
    void takeCard(std::size_t card) override;
    void showFreeSpinsScenery() override;
    void hideFreeSpins() override;
    std::size_t kindOfFreeSpins() const override { return fillsReels(); }

private:
    bool fillsReels() const;  // the kind of the free spins that run
    void showFreeSpinsMultipliers();
    void lightBadge(int multiplier);
    Routine updateFreeSpinsMultiplier(int multiplier);

    struct Badge {
        int multiplier;
        Weak<Image> plate;
    };
    Weak<Node> multipliers_;
    std::vector<Badge> badges_;
};
