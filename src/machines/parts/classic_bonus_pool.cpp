#include "machines/parts/classic_bonus_pool.h"

#include <cmath>

#include "core/common.h"
#include "core/screen_parts.h"
#include "core/sound_controller.h"
#include "data/player_state.h"
#include "engine/event.h"
#include "engine/tween.h"
#include "scenes/ui_slot_machine_selector.h"

namespace {

constexpr int highestMultiplier = 10;
constexpr Colour waiting{.6f, .55f, .75f, .45f};  // of a symbol that is still to come

std::string timeText(const BonusPool& pool) {
    return Common::stringWithSecondsElapsed(static_cast<int>(std::max(0., pool.secondsLeft())), true, true,
                                            false);
}

}  // namespace

std::array<int, ClassicBonusPoolsScript::wheelLabels> bonusWheelAround(int multiplier) {
    std::array<int, ClassicBonusPoolsScript::wheelLabels> wheel{};
    for (int place = 0; place < ClassicBonusPoolsScript::wheelLabels; ++place) {
        const int beside = multiplier + place - ClassicBonusPoolsScript::wheelLabels / 2;
        wheel[place] = (beside + highestMultiplier - 1) % highestMultiplier + 1;
    }
    return wheel;
}

void ClassicBonusPoolsScript::setUp(int slotMachineIndex, std::vector<Sprite> bonusSprites) {
    slotMachineIndex_ = slotMachineIndex;
    bonusSprites_ = std::move(bonusSprites);
    bonusSprites_.resize(classicReels);
    for (int reel = 0; reel < classicReels; ++reel) {
        IMG_BonusPoolMeterList[reel]->setSprite(bonusSprites_[reel]);
        IMG_BonusPoolStartBonusList[reel]->setSprite(bonusSprites_[reel]);
    }
    for (const auto& button : {Btn_StartBonusPool, BtnCollectBonusWon}) {
        button->clicked.subscribe(*this, [this] {
            playSoundEffect("Sounds/generic_button");
            hideBonusPoolStartOrWonDialog();
        });
    }
}

// ---- Meter

void ClassicBonusPoolsScript::showBonusPoolMeterUI(const BonusPool& pool) {
    updateBonusPoolMeterUI(pool);
    if (!isMeterShown()) {
        panelBonusPoolMeter->setScale(.7f);
        tweenScale(*panelBonusPoolMeter, {1, 1}, {.seconds = .35, .ease = Ease::backOut});
    }
    setActive(panelBonusPoolMeter.get(), true);
    setActive(title.get(), false);
    if (!updateRoutine_.isRunning()) updateRoutine_ = start(*this, updateBonusCountdown());
    publish(UISlotMachineSelector::ShowBonusPoolIcon{slotMachineIndex_});
}

void ClassicBonusPoolsScript::updateBonusPoolMeterUI(const BonusPool& pool) {
    pool_ = pool;
    TF_BonusPoolMeterWin->setText(Common::stringWithChips(std::floor(pool.chips)));
    TF_BonusPoolMeterTimer->setText(timeText(pool));
    for (int reel = 0; reel < classicReels; ++reel)
        IMG_BonusPoolMeterList[reel]->colour = pool.collected[reel] ? Colour() : waiting;
}

void ClassicBonusPoolsScript::hideBonusPoolMeterUI() {
    stop(updateRoutine_);
    setActive(panelBonusPoolMeter.get(), false);
    setActive(title.get(), true);
}

void ClassicBonusPoolsScript::collectFrom(int reel, const Node& cell) {
    constexpr double flightSeconds = .5;
    const Weak<Node> slot = IMG_BonusPoolMeterList[reel]->node();
    Node& flying = Node::create("CollectedBonus", &node(), fixed({150, 124}));
    add<Image>(flying, bonusSprites_[reel]).keepsAspect = true;
    flying.setWorldPosition(cell.worldPosition());
    tweenScale(flying, {.36f, .36f}, {.seconds = flightSeconds, .ease = Ease::quadIn});
    tweenWorldPosition(
        flying, slot->worldPosition(),
        {.seconds = flightSeconds, .ease = Ease::quadInOut, .done = [flying = Weak(flying), slot] {
             destroy(flying);
             if (slot) punchScale(*slot, {.4f, .4f}, .5, 2);
         }});
}

Routine ClassicBonusPoolsScript::updateBonusCountdown() {
    while (true) {
        co_await wait(1);
        checkForUpdateBonusCountdown();
    }
}

// When its time is over the pool is gone, with whatever dialog shows it; the machine then plays on.
void ClassicBonusPoolsScript::checkForUpdateBonusCountdown() {
    TF_BonusPoolMeterTimer->setText(timeText(pool_));
    if (pool_.secondsLeft() > 0) return;
    BonusPool::clearExpired(slotMachineIndex_);
    PlayerState::instance().save();
    hideBonusPoolStartOrWonDialog();
    hideBonusPoolMeterUI();
}

// ---- Dialogs

void ClassicBonusPoolsScript::openDialog(const Node& content, std::string_view background) {
    panelBonusPoolStartOrWonBG->setSprite(kitSprite(background));
    setActive(panelBonusPoolStartBonusMidUI.get(), &content == panelBonusPoolStartBonusMidUI.get());
    setActive(panelBonusPoolWinBonusMidUI.get(), &content == panelBonusPoolWinBonusMidUI.get());
    setActive(panelBonusPoolStartOrWonMainContainer.get(), true);
    Node& panel = panelBonusPoolStartOrWonBG->node();
    panel.setScale(.6f);
    tweenScale(panel, {1, 1}, {.seconds = .35, .ease = Ease::backOut});
}

void ClassicBonusPoolsScript::showBonusPoolStartDialog(const BonusPool& pool) {
    pool_ = pool;
    if (!updateRoutine_.isRunning()) updateRoutine_ = start(*this, updateBonusCountdown());
    TF_BonusPoolStartRules->setText("Collect all 5 Bonus symbols \nin " + timeText(pool) + " hours");
    TF_BonusPoolStartMaxWinXPossible->setText(std::to_string(highestMultiplier) + "x");
    openDialog(*panelBonusPoolStartBonusMidUI, "BonusPoolStartedDialog-Background-ipad");
}

void ClassicBonusPoolsScript::showBonusPoolWonDialog(const BonusPoolStep& step) {
    const auto wheel = bonusWheelAround(step.multiplier);
    for (int place = 0; place < wheelLabels; ++place)
        TF_BonusPoolXWon[place]->setText(std::to_string(wheel[place]) + "x");
    TF_BonusPoolWonCoinsCollected->setText(Common::stringWithChips(std::floor(step.pool.chips)));
    TF_BonusPoolTotalCoinsWon->setText(Common::stringWithChips(std::nearbyint(step.won)));
    stop(updateRoutine_);  // it has been paid: its end changes nothing any more
    openDialog(*panelBonusPoolWinBonusMidUI, "BonusPoolWinDialog-Background-ipad");
    punchScale(TF_BonusPoolXWon[wheelLabels / 2]->node(), {.3f, .3f}, .8, 2);
}

void ClassicBonusPoolsScript::hideBonusPoolStartOrWonDialog() {
    hideWindow(*panelBonusPoolStartOrWonMainContainer);
}

// ---- How it looks

namespace {

constexpr Vec2 meterSize{640, 66};

void buildMeter(ClassicBonusPoolsScript& pool, Node& frame) {
    Node& meter =
        addPicture(frame, "BonusPoolMeter", "well_square", fixed(meterSize, {0, 0}, {.5f, 1})).node();
    pool.panelBonusPoolMeter = meter;
    addText(meter, "Title", "BONUS POOL", fixed({150, 20}, {92, 16}, {0, .5f}),
            {.font = "plain", .size = 16, .colour = Colour::hex(0xd8b8ff)});
    addPicture(meter, "Coin", "coin", fixed({30, 30}, {32, -11}, {0, .5f}));
    pool.TF_BonusPoolMeterWin = addText(meter, "PoolChips", "0", fixed({116, 32}, {110, -11}, {0, .5f}),
                                        {.font = "number", .size = 28, .fits = true});
    for (int reel = 0; reel < classicReels; ++reel) {
        const float x = static_cast<float>(reel - classicReels / 2) * 54;
        Image& symbol =
            add<Image>(Node::create("Slot " + std::to_string(reel), &meter, fixed({66, 54}, {x, 0})));
        symbol.keepsAspect = true;
        pool.IMG_BonusPoolMeterList[reel] = symbol;
    }
    addText(meter, "TimeTitle", "TIME LEFT", fixed({150, 20}, {-92, 16}, {1, .5f}),
            {.font = "plain", .size = 16, .colour = Colour::hex(0xd8b8ff)});
    pool.TF_BonusPoolMeterTimer =
        addText(meter, "PoolTimer", "00:00:00", fixed({140, 32}, {-92, -11}, {1, .5f}),
                {.font = "text", .size = 26, .fits = true});
    setActive(meter, false);
}

void buildStartDialog(ClassicBonusPoolsScript& pool, Node& panel) {
    Node& middle = Node::create("PoolStarted", &panel, filling());
    pool.panelBonusPoolStartBonusMidUI = middle;
    for (int reel = 0; reel < classicReels; ++reel) {
        const float x = static_cast<float>(reel - classicReels / 2) * 98;
        Image& symbol = add<Image>(Node::create("Symbol", &middle, fixed({116, 96}, {x, 62})));
        symbol.keepsAspect = true;
        pool.IMG_BonusPoolStartBonusList[reel] = symbol;
    }
    pool.TF_BonusPoolStartRules = addText(middle, "Rules", "", fixed({330, 70}, {-82, -28}),
                                          {.font = "text", .size = 25, .wraps = true});
    addText(middle, "WinUpTo", "WIN UP TO", fixed({140, 22}, {170, -6}), {.font = "plain", .size = 18});
    pool.TF_BonusPoolStartMaxWinXPossible = addText(
        middle, "HighestMultiplier", "", fixed({140, 56}, {170, -42}), {.font = "number", .size = 52});
    pool.Btn_StartBonusPool =
        addButton(middle, "StartBonusPool", "green", "START", fixed({240, 74}, {0, -120}), 40);
}

void buildWonDialog(ClassicBonusPoolsScript& pool, Node& panel) {
    Node& middle = Node::create("PoolWon", &panel, filling());
    pool.panelBonusPoolWinBonusMidUI = middle;
    Image& glow = addPicture(middle, "Glow", "rays", fixed({210, 210}, {0, 60}));
    glow.colour = Colour::hex(0xffd95a, .4f);
    for (int place = 0; place < ClassicBonusPoolsScript::wheelLabels; ++place) {
        const int distance = std::abs(place - ClassicBonusPoolsScript::wheelLabels / 2);
        const float x = static_cast<float>(place - ClassicBonusPoolsScript::wheelLabels / 2) * 100;
        Text& label =
            addText(middle, "Multiplier", "", fixed({120, 90}, {x, 58}),
                    {.font = distance ? "text" : "number", .size = distance ? 46 - 8 * distance : 76});
        label.renderAlpha = distance ? .7f / static_cast<float>(distance) : 1;
        pool.TF_BonusPoolXWon[place] = label;
    }
    addText(middle, "PoolTitle", "POOL", fixed({180, 22}, {-130, -4}), {.font = "plain", .size = 18});
    pool.TF_BonusPoolWonCoinsCollected = addText(middle, "Pool", "", fixed({200, 50}, {-130, -38}),
                                                 {.font = "text", .size = 40, .fits = true});
    addText(middle, "WonTitle", "YOU WON", fixed({180, 22}, {110, -4}), {.font = "plain", .size = 18});
    pool.TF_BonusPoolTotalCoinsWon = addText(middle, "PoolWin", "", fixed({270, 56}, {110, -38}),
                                             {.font = "number", .size = 50, .fits = true});
    pool.BtnCollectBonusWon =
        addButton(middle, "CollectBonusPool", "green", "COLLECT", fixed({240, 74}, {0, -120}), 40);
}

}  // namespace

ClassicBonusPoolsScript& addBonusPool(Node& root, Node& frame) {
    Node& layer = Node::create("BonusPool", &root, filling());
    auto& pool = add<ClassicBonusPoolsScript>(layer);
    buildMeter(pool, frame);
    Node& dialog = Node::create("BonusPoolDialog", &layer, filling());
    pool.panelBonusPoolStartOrWonMainContainer = dialog;
    addShade(dialog);
    Image& panel = addPicture(dialog, "Panel", "BonusPoolStartedDialog-Background-ipad", fixed({570, 390}));
    pool.panelBonusPoolStartOrWonBG = panel;
    buildStartDialog(pool, panel.node());
    buildWonDialog(pool, panel.node());
    setActive(dialog, false);
    return pool;
}
