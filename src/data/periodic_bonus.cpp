#include "data/periodic_bonus.h"

#include <fmt/format.h>

#include <cmath>
#include <memory>

#include "base/number_text.h"
#include "data/data_links.h"
#include "data/game_settings.h"
#include "data/player_clock.h"
#include "data/player_records.h"
#include "data/player_wallet.h"
#include "data/settings_journal.h"
#include "engine/clock.h"
#include "engine/errors.h"
#include "engine/names.h"
#include "engine/storage.h"

namespace {

constexpr const char* stateKey = "KVT_PeriodicBonusManager";
constexpr const char* gameplayTimestampKey = "KVT_GameplayTimestamp";
constexpr const char* gameplayActiveSessionStartDate = "KVT_ActiveSessionStartDate";
constexpr double awaySeconds = 60;
constexpr std::string_view whileActive = "incrementsWhileAppIsActiveOnly";
constexpr std::string_view whileAway = "incrementsWhileAppIsInBackgroundOnly";

std::unique_ptr<PeriodicBonusManager>& theOne() {
    static std::unique_ptr<PeriodicBonusManager> it;
    return it;
}

double now() { return PlayerClock::instance().currentTimeStamp(); }

void writeState(const Json& state) {
    settings().setText(stateKey, compactJson(state));
    settings().flush();
}
// A clock that was wrong once must not close a bonus for years: the wait begins now at the latest.
void correctFutureTimes(Json& state) {
    bool isCorrected = false;
    for (Json& bonus : state) {
        if (!bonus.is_object() || numberOf(bonus, "lastTimeCollected") <= now()) continue;
        bonus["lastTimeCollected"] = now();
        isCorrected = true;
    }
    if (isCorrected) writeState(state);
}
Json readState() {
    PlayerState::instance();  // first: after a kill its start brings the settings up to date
    Json state = Json::object();
    guarded("periodic bonuses", [&] { state = parseObject(settings().getText(stateKey, "{}")); });
    correctFutureTimes(state);
    return state;
}
Json stateWith(const Json& bonus, const std::string& bonusKey) {
    Json state = readState();
    state[bonusKey] = bonus;
    return state;
}

bool hasRule(const Json& bonus, std::string_view timingRule) {
    return readText(bonus, "timingRule", "") == timingRule;
}

}  // namespace

PeriodicBonusManager& PeriodicBonusManager::instance() {
    if (!theOne()) {
        theOne().reset(new PeriodicBonusManager);
        theOne()->refreshPeriodicBonusConfiguration(GameSettings::instance().periodicBonusConfiguration());
    }
    return *theOne();
}
bool PeriodicBonusManager::exists() { return theOne() != nullptr; }
void PeriodicBonusManager::reset() {
    if (theOne()) theOne()->endTimer();
    theOne().reset();
}
PeriodicBonusManager::PeriodicBonusManager() = default;

// ---- Rules and state

void PeriodicBonusManager::refreshPeriodicBonusConfiguration(const Json* configuration) {
    if (!configuration) return;
    for (const auto& [bonusKey, rule] : configuration->items()) {
        if (rule.is_object()) registerPeriodicBonus(bonusKey, rule);
    }
}

// A new rule takes the old one's place, the progress stays. What an advert promised does not outlive the run.
void PeriodicBonusManager::registerPeriodicBonus(const std::string& bonusKey, Json rule) {
    const Json stored = retrievePeriodicBonusData(bonusKey);
    if (stored.is_object() && !stored.empty()) {
        for (const char* key : {"lastTimeCollected", "spinCount", "predeterminedAwardAmount"}) {
            const bool isAdvertAward = key == std::string_view("predeterminedAwardAmount") &&
                                       bonusKey == KVT_Incentivized_Ad_Chips_Key;
            if (numberOf(stored, key) > 0 && !isAdvertAward) rule[key] = stored[key];
        }
    } else if (hasRule(rule, whileActive)) {
        rule["lastTimeCollected"] = now();
        rule["spinCount"] = 0;
    } else {
        rule["lastTimeCollected"] = 0;
    }
    savePeriodicBonusData(rule, bonusKey);
}

Json PeriodicBonusManager::retrievePeriodicBonusData(const std::string& bonusKey) const {
    const Json state = readState();
    const Json* bonus = findMember(state, bonusKey);
    return bonus && bonus->is_object() ? *bonus : Json();
}
void PeriodicBonusManager::savePeriodicBonusData(const Json& data, const std::string& bonusKey) {
    writeState(stateWith(data, bonusKey));
}

void PeriodicBonusManager::changeAll(std::string_view timingRule, const std::function<void(Json&)>& change) {
    Json state = readState();
    for (Json& bonus : state) {
        if (bonus.is_object() && hasRule(bonus, timingRule)) change(bonus);
    }
    writeState(state);
}
void PeriodicBonusManager::incrementSpinCountForForegroundBonuses() {
    changeAll(whileActive, [](Json& bonus) { addTo(bonus, "spinCount", 1, true); });
}
void PeriodicBonusManager::setPredeterminedAwardAmount(float amount, const std::string& bonusKey) {
    Json bonus = retrievePeriodicBonusData(bonusKey);
    if (bonus.is_null() || !std::isfinite(amount)) return;
    bonus["predeterminedAwardAmount"] = amount;
    savePeriodicBonusData(bonus, bonusKey);
}

// ---- Questions

bool PeriodicBonusManager::isPeriodicBonusAvailable(const std::string& bonusKey) const {
    const Json bonus = retrievePeriodicBonusData(bonusKey);
    if (bonus.is_null()) return false;
    if (hasRule(bonus, whileActive) && numberOf(bonus, "spinCount") < numberOf(bonus, "minSpins"))
        return false;
    if (const Json* award = findMember(bonus, "predeterminedAwardAmount")) return numberOf(award) > 0;
    const double cooldown = numberOf(bonus, "cooldown");
    return cooldown != 0 && now() >= numberOf(bonus, "lastTimeCollected") + cooldown;
}
std::string PeriodicBonusManager::getCurrencyTypeForBonus(const std::string& bonusKey) const {
    return readText(retrievePeriodicBonusData(bonusKey), "currencyType", "");
}
std::string PeriodicBonusManager::getBonusTitle(const std::string& bonusKey) const {
    return readText(retrievePeriodicBonusData(bonusKey), "title", "");
}
std::string PeriodicBonusManager::getBonusSubTitle(const std::string& bonusKey) const {
    return readText(retrievePeriodicBonusData(bonusKey), "subtitle", "");
}
double PeriodicBonusManager::getAmountForBonus(const std::string& bonusKey) const {
    const Json bonus = retrievePeriodicBonusData(bonusKey);
    const double award = numberOf(bonus, "predeterminedAwardAmount");
    return award > 0 ? award : numberOf(bonus, "amount");
}
std::string PeriodicBonusManager::getFormattedAmountForBonus(const std::string& bonusKey) const {
    const double amount = getAmountForBonus(bonusKey);
    return amount > 0 ? plainNumber(amount) : "?";
}
double PeriodicBonusManager::getTimeRemainingForBonus(const std::string& bonusKey) const {
    const Json bonus = retrievePeriodicBonusData(bonusKey);
    if (bonus.is_null()) return 0;
    return numberOf(bonus, "cooldown") - (now() - numberOf(bonus, "lastTimeCollected"));
}
double PeriodicBonusManager::getDateForNextBonus(const std::string& bonusKey) const {
    return utcNow() + getTimeRemainingForBonus(bonusKey);
}

// ---- Collecting. That a bonus was taken is stored with what it brought.

bool PeriodicBonusManager::collectBonus(const std::string& bonusKey) {
    if (!isPeriodicBonusAvailable(bonusKey)) return false;
    const double amount = getAmountForBonus(bonusKey);
    Json bonus = retrievePeriodicBonusData(bonusKey);
    bonus["lastTimeCollected"] = now();
    bonus["spinCount"] = 0;
    if (numberOf(bonus, "predeterminedAwardAmount") > 0) {
        if (bonusKey == KVT_Incentivized_Ad_Chips_Key) {
            bonus.erase("predeterminedAwardAmount");
        } else {
            bonus["predeterminedAwardAmount"] = 0;
        }
    }
    SettingsJournal::set(stateKey, compactJson(stateWith(bonus, bonusKey)));

    PlayerWallet& player = PlayerWallet::instance();
    const bool isChips = readText(bonus, "currencyType", "") == "chips";
    isChips ? player.addFreeChips(amount, false)
            : player.grantFreeSpinTokens(static_cast<int>(amount), bonusKey);
    player.save();
    if (isChips) chipsWalletUpdated.raise();
    player.sync();
    return true;
}

// ---- Heartbeat: a gap in it is time away

void PeriodicBonusManager::startTimer() {
    endTimer();
    timer_ = dataLinks().startRoutine(updatePlayTimeStamp());
}
void PeriodicBonusManager::endTimer() {
    dataLinks().stopRoutine(timer_);
    timer_ = {};
}
Routine PeriodicBonusManager::updatePlayTimeStamp() {
    for (;;) {
        heartbeat();
        co_await wait(1);
    }
}
void PeriodicBonusManager::heartbeat() {
    const double before = settings().getDouble(gameplayTimestampKey), away = now() - before;
    if (before > 0 && away > awaySeconds) {
        resetCollectionTimeForForegroundBonuses();
        setRewardAmountsForBackgroundBonuses(away);
        settings().setDouble(gameplayActiveSessionStartDate, now());
    }
    settings().setDouble(gameplayTimestampKey, now());
    settings().flush();
}
void PeriodicBonusManager::resetCollectionTimeForForegroundBonuses() {
    changeAll(whileActive, [](Json& bonus) {
        bonus["lastTimeCollected"] = now();
        bonus["spinCount"] = 0;
    });
}
// Only a bonus that already has an award, be it 0, grows while the player is away.
void PeriodicBonusManager::setRewardAmountsForBackgroundBonuses(double sessionLength) {
    changeAll(whileAway, [=](Json& bonus) {
        const double cooldown = numberOf(bonus, "cooldown");
        double award = sessionLength > cooldown ? cooldown : 0;
        if (findMember(bonus, "accumulationRate") && findMember(bonus, "accumulationPower")) {
            award = static_cast<float>(std::pow(numberOf(bonus, "accumulationRate") * sessionLength,
                                                numberOf(bonus, "accumulationPower")));
        }
        const Json* stored = findMember(bonus, "predeterminedAwardAmount");
        if (stored && std::isfinite(award) && award > std::max(0., numberOf(stored))) {
            bonus["predeterminedAwardAmount"] = award;
        }
    });
}
