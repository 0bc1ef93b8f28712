#pragma once
// Shared by the files of GameData only.
#include <map>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "data/game_configuration.h"
#include "data/store_records.h"

// The configuration with everything derived from it. Built aside and swapped in whole, so that a bad document
// never leaves half a game behind.
struct GameConfiguration::Document {
    explicit Document(Json document);

    Json json;
    std::vector<std::string> machineKeys;            // in the document's order
    std::unordered_map<int, std::size_t> positions;  // machine index to position in the table
    std::map<std::string, Json> bonusGameAssetData;  // by prefix: what is unpacked
    std::optional<Sale> sale;

    const Json* rowOf(int index) const;
    void set(const char* key, Json value);  // a new key moves all others, the machine table too

private:
    const Json::object_t* machines_ = nullptr;
};

// In place; none when absent or of another kind.
const Json* objectOrNone(const Json& value);
const Json* listOrNone(const Json& value);
const Json* objectMember(const Json& document, std::string_view key);
const Json* listMember(const Json& document, std::string_view key);
// The same for keys that a document must have.
const Json& neededMember(const Json& document, std::string_view key);

// A caught error that costs one answer, not the game.
void noteError(const std::exception& error);
