#include "machines/parts/gift_bonus_game.h"

#include <cmath>
#include <utility>

#include "core/common.h"
#include "core/screen_parts.h"
#include "core/sound_controller.h"
#include "engine/engine.h"
#include "engine/templates.h"
#include "engine/tween.h"
#include "machines/parts/coin_shower.h"
#include "machines/spin/whole_game.h"

namespace {

constexpr double doorSeconds = .3;
constexpr float doorEdge = 30;  // beyond its half of the screen

}  // namespace

void CollectItemsBonusGame::started() {
    for (int i = 0; i < gifts; ++i) {
        gift[static_cast<std::size_t>(i)].button->clicked.subscribe(*this,
                                                                    [this, i] { OnSelectionClick(i); });
    }
    onBackKey(*this, [] { return true; });  // it is played to its end
    showRound();
    start(*this, tweenAnimateDoors(0));
}

double CollectItemsBonusGame::drawPrizes() {
    double sum = 0;
    for (SetGiftObjects& round : rounds) {
        std::vector<int>& multipliers = round.possibleWinRatioMultiplier;
        for (int left = static_cast<int>(multipliers.size()); left > 1; --left)
            std::swap(multipliers[static_cast<std::size_t>(left - 1)],
                      multipliers[static_cast<std::size_t>(randomSource().randomInt(0, left))]);
        sum += prizeOf(round, 0);
    }
    return sum;
}

double CollectItemsBonusGame::prizeOf(const SetGiftObjects& round, std::size_t place) const {
    return std::round(CurrentBetAmount * round.possibleWinRatioMultiplier[place] / presentUnit);
}

void CollectItemsBonusGame::showRound() {
    const SetGiftObjects& round = rounds[static_cast<std::size_t>(CurrentIndex_)];
    title->setText(round.title);
    currentWinText->setText(Common::stringWithChips(amountWonSoFar_));
    for (const Gift& each : gift) {
        each.button->setLooks({.normal = kitSprite(round.picture)});
        each.picture->colour = {};
        setActive(each.prize->node(), false);
        each.button->setInteractable(true);
    }
    isPicked_ = false;
}

void CollectItemsBonusGame::OnSelectionClick(int currentButtonIndex) {
    if (std::exchange(isPicked_, true)) return;
    playSoundEffect("Sounds/special_win");
    const SetGiftObjects& round = rounds[static_cast<std::size_t>(CurrentIndex_)];
    const Gift& picked = gift[static_cast<std::size_t>(currentButtonIndex)];
    std::size_t place = 0;
    for (const Gift& each : gift) {
        const bool isPick = &each == &picked;
        each.prize->setText(Common::stringWithChips(prizeOf(round, isPick ? 0 : ++place)));
        setActive(each.prize->node(), true);
        if (!isPick) each.picture->colour = Colour{.45f, .45f, .45f, 1};
    }
    punchScale(picked.button->node(), {.2f, .2f}, .6, 2);
    amountWonSoFar_ += prizeOf(round, 0);
    ++CurrentIndex_;
    start(*this, finishRound());
}

Routine CollectItemsBonusGame::finishRound() {
    const bool isLast = CurrentIndex_ >= static_cast<int>(rounds.size());
    if (!isLast) start(*this, tweenAnimateDoors(.95));
    co_await wait(1.5);
    if (!isLast) {
        showRound();
        co_return;
    }
    currentWinText->setText(Common::stringWithChips(amountWonSoFar_));
    totalAmountWonText->setText(Common::stringWithChips(amountWonSoFar_));
    setActive(*totalPanel, true);
    add<CoinShower>(Node::create("Coins", &node(), filling()));
    co_await wait(3);
    if (onMiniGameComplete) onMiniGameComplete();
    closeWindow(node().root());
}

Routine CollectItemsBonusGame::tweenAnimateDoors(double startDelay) {
    co_await wait(startDelay);
    const float away = node().size().x / 2 + doorEdge;
    leftDoor->setAnchoredPosition({-away, 0});
    rightDoor->setAnchoredPosition({away, 0});
    setActive(*leftDoor, true);
    setActive(*rightDoor, true);
    tweenAnchoredX(*leftDoor, 0, {.seconds = doorSeconds});
    tweenAnchoredX(*rightDoor, 0, {.seconds = doorSeconds});
    co_await wait(doorSeconds);
    tweenAnchoredX(*leftDoor, -away, {.seconds = doorSeconds});
    tweenAnchoredX(*rightDoor, away, {.seconds = doorSeconds});
    co_await wait(doorSeconds);
    for (Node* door : {leftDoor.get(), rightDoor.get()}) setActive(door, false);  // a wider window saw them
}

namespace {

CollectItemsBonusGame::Gift addGift(Node& root, int index) {
    const float x = 210 * static_cast<float>(index - CollectItemsBonusGame::gifts / 2);
    Button& button =
        addPictureButton(root, "Gift " + std::to_string(index), "gift", fixed({170, 170}, {x, -10}));
    Text& prize = addText(button.node(), "Prize", "", fixed({200, 50}, {0, -110}),
                          {.font = "number", .size = 40, .fits = true});
    return {button, button.image, prize};
}

// Half of the screen, from `left` (0 or .5) on.
Node& addDoor(Node& root, const char* name, float left) {
    Node& door =
        addPicture(root, name, "panel", {{left, 0}, {left + .5f, 1}, {1 - 2 * left, .5f}, {}, {doorEdge, 60}})
            .node();
    setActive(door, false);
    return door;
}

void buildGiftGame(Node& root, const Json&) {
    makeCanvas(root, CanvasOrder::giftGame);
    addShade(root, .9f);
    auto& game = add<CollectItemsBonusGame>(root);
    const auto& prizes = presentRounds();
    game.rounds = {{"PICK A PRESENT", "gift", prizes[0]},
                   {"PICK A CHEST", "chest", prizes[1]},
                   {"PICK A BAG", "bag", prizes[2]}};
    Node& ribbon = addRibbon(root, "");
    ribbon.setPlace(fixed(ribbon.size(), {0, 270}));  // it covers the machine's name
    game.title = getBelow<Text>(ribbon);
    for (int i = 0; i < CollectItemsBonusGame::gifts; ++i) game.gift.push_back(addGift(root, i));
    game.currentWinText = addWell(root, "CurrentWin", "0", fixed({360, 70}, {0, -270}), 44);
    game.leftDoor = addDoor(root, "LeftDoor", 0);
    game.rightDoor = addDoor(root, "RightDoor", .5f);
    Node& total = addPicture(root, "Total", "panel", fixed({620, 320})).node();
    addText(total, "YouWon", "YOU WON", fixed({520, 70}, {0, 70}), {.font = "title", .size = 58});
    game.totalAmountWonText = addText(total, "Amount", "", fixed({540, 110}, {0, -40}),
                                      {.font = "number", .size = 84, .fits = true});
    setActive(total, false);
    game.totalPanel = total;
}

}  // namespace

void registerGiftBonusGame() { registerTemplate("Prefabs/Popups/SelectGiftBonusGame", buildGiftGame); }
