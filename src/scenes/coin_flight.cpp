#include "scenes/coin_flight.h"

#include "core/game_handler.h"
#include "core/screen_parts.h"
#include "engine/graphics.h"
#include "engine/painter.h"
#include "machines/parts/machine_visit.h"
#include "machines/parts/top_hud.h"

namespace {

constexpr double seconds = .65, gap = .035;  // of a coin's way, and between two of them
constexpr float size = 46;

}  // namespace

void CoinFlight::started() {
    coin_ = kitSprite("coin");
    Random chance(5);  // looks only: never the game's own source
    for (int i = 0; i < coins; ++i) {
        const auto draw = [&chance](double reach) {
            return static_cast<float>(chance.randomFloat(-reach, reach));
        };
        bends_.push_back(from + Vec2{draw(210), draw(150) - 40});
    }
}

double CoinFlight::wayOf(int coin) const { return (time_ - coin * gap) / seconds; }

void CoinFlight::update(double elapsed) {
    time_ += elapsed;
    if (balance) to_ = middleOf(*balance, node());  // it moves with the window's edge
    if (wayOf(0) >= 1 && !std::exchange(hasArrived_, true)) {
        if (bar) bar->showWallet((coins - 1) * gap + seconds);
        GameHandler::RefreshOnly();
    }
    if (wayOf(coins - 1) >= 1) destroy(node());
}

void CoinFlight::draw(Painter& painter) {
    const Vec2 middle = node().size() / 2;
    for (int i = 0; i < coins && !bends_.empty(); ++i) {
        const double way = wayOf(i);
        if (way <= 0 || way >= 1) continue;
        const auto part = static_cast<float>(way * way * (3 - 2 * way)), left = 1 - part;
        const Vec2 bend = bends_[static_cast<std::size_t>(i)];
        const Vec2 at = from * (left * left) + bend * (2 * left * part) + to_ * (part * part);
        const float width = size * (1 - .3f * part);
        painter.picture(coin_, {middle + at - Vec2{width, width} / 2, {width, width}});
    }
}

namespace {

TopHud* barInSight() {
    auto* machine = findFirst<MachineScreen>();
    return machine ? getBelow<TopHud>(machine->node().root()) : findFirst<TopHud>();
}

}  // namespace

void flyCoins(const Node& from, const Node* balance) {
    auto* bar = barInSight();
    if (!balance && bar) balance = bar->node().findBelow("Coin");
    if (!balance) return GameHandler::RefreshOnly();
    Node& layer = Node::create("FlyingCoins");
    makeCanvas(layer, CanvasOrder::flyingCoins).takesTaps = false;
    auto& flight = add<CoinFlight>(layer);
    flight.bar = bar;
    flight.from = middleOf(from, layer);
    flight.balance = *balance;
}
