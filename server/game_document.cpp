#include "server/game_document.h"

#include <fmt/format.h>

#include <algorithm>

#include "base/cipher.h"
#include "base/files.h"
#include "base/number_text.h"

namespace {

// A jackpot starts at this many times the bet that plays for it.
constexpr double seedBets = 1000;

}  // namespace

GameDocument::GameDocument(const std::filesystem::path& file) {
    const std::string text = trimmed(readFile(file));
    const bool isPlain = text.starts_with('{');
    const Json document = parseObject(isPlain ? text : Encryption().decryptAndBase64DecodeString(text));
    initialChips_ = readDouble(document, "initialChips", 0);
    connectBonusChips_ =
        readDouble(readObject(document, "slotMachineConstants", Json::object()), "FBConnectBonusChips", 0);
    periodicBonuses_ = readObject(document, "periodicBonusConfiguration", Json::object());
    itemPictures_ = readObject(document, "requiredResourceImageFileNames", Json::object());
    machineRows_ = readObject(document, "gen2SlotMachines", Json::object());
    const Json machines = readObject(document, "slotMachines");
    for (const auto& [key, machine] : machines.items()) machineKeys_.push_back(key);
    readJackpots(document);
    packed_ = isPlain ? Encryption().packDocument(document.dump(-1, ' ', true)) : text;
}

void GameDocument::readJackpots(const Json& document) {
    for (const Json& tier : readList(document, "megaPJDefs", Json::array())) {
        const double minimumBet = readDouble(tier, "min_bet", 0);
        if (const std::string key = readText(tier, "key", ""); !key.empty() && minimumBet > 0) {
            jackpots_.push_back({key, minimumBet * seedBets, minimumBet, ""});
        }
    }
    for (const auto& [machineKey, machine] : document.at("slotMachines").items()) {
        const Json rule = readObject(machine, "progressiveJackpot", Json::object());
        const double bet = readDouble(rule, "lines", 1) * readDouble(rule, "lineBet", 0);
        if (const std::string key = readText(rule, "redisKey", ""); !key.empty() && bet > 0) {
            jackpots_.push_back({"ProgressiveJackpot." + key, bet * seedBets, 0, machineKey});
        }
    }
}

double GameDocument::periodicBonusChips(const std::string& name) const {
    return readDouble(readObject(periodicBonuses_, name, Json::object()), "amount", 0);
}

const JackpotRule* GameDocument::tierForBet(double bet) const {
    const JackpotRule* best = nullptr;
    for (const JackpotRule& rule : jackpots_) {
        const bool isTier = rule.machineKey.empty();
        if (isTier && rule.minimumBet <= bet && (!best || rule.minimumBet > best->minimumBet)) best = &rule;
    }
    return best;
}

const JackpotRule* GameDocument::jackpotOfMachine(std::string_view machineKey) const {
    for (const JackpotRule& rule : jackpots_) {
        if (!machineKey.empty() && rule.machineKey == machineKey) return &rule;
    }
    return nullptr;
}
