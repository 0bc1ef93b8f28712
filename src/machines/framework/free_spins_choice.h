#pragma once
// Two kinds of free spins, of which the player takes one: with a multiplier for every spin, or with wilds
// that fill their reels. Covers the machine until it is destroyed; what was chosen stays chosen.
#include <array>
#include <optional>
#include <string>

#include "engine/graphics.h"
#include "engine/names.h"
#include "engine/widgets.h"
#include "machines/spin/spin_result.h"

class RevizarFreeSpinsChoiceDialog : public Component {
public:
    struct Card {
        Sprite picture;
        int spins = 0;
        std::string feature;
    };
    Weak<Button> multipliersButton, expandingWildsButton;

    void offer(const std::array<Card, 2>& cards);  // multipliers first
    std::optional<ReelSet> chosen() const { return chosen_; }

private:
    Button& addCard(const std::string& name, const Card& card, float x);
    void choose(ReelSet kind, Button& taken, Button& other);
    std::optional<ReelSet> chosen_;
};
