#pragma once
// Coins that fly from where money was won to the balance. The wallet holds the money already: what they bring
// is told to the screens, so that the balance counts as they arrive.
#include <vector>

#include "base/random.h"
#include "engine/component.h"
#include "engine/names.h"
#include "engine/sprite.h"

class TopHud;

class CoinFlight : public Component {
public:
    static constexpr int coins = 16;
    Vec2 from;  // in the node's rectangle, from its middle
    Weak<const Node> balance;
    Weak<TopHud> bar;

protected:
    void started() override;
    void update(double seconds) override;
    void draw(Painter& painter) override;

private:
    double wayOf(int coin) const;  // 0 to 1; below and above it is not seen
    std::vector<Vec2> bends_;      // of each coin's way
    Vec2 to_;
    Sprite coin_;
    double time_ = 0;
    bool hasArrived_ = false;
};

// To `balance`, or without one to that of the bar at the top.
void flyCoins(const Node& from, const Node* balance = nullptr);
