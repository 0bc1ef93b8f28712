#pragma once
// Two cards, of which the player takes one: kinds of free spins, or something else in place of them. Covers
// the machine until it is destroyed; what was taken stays taken.
#include <array>
#include <optional>
#include <string>

#include "engine/graphics.h"
#include "engine/names.h"
#include "engine/widgets.h"

class FreeSpinsChoiceDialog : public Component {
public:
    struct Card {
        std::string button;  // the name of its node
        Sprite picture, emblem;
        std::string promise, feature;
    };
    void offer(const std::string& heading, const std::array<Card, 2>& cards);
    std::optional<std::size_t> taken() const { return taken_; }

private:
    Button& addCard(const Card& card, float x);
    void take(std::size_t card);

    std::array<Weak<Button>, 2> buttons_;
    std::optional<std::size_t> taken_;
};
