#include "moves.h"

#include <fmt/format.h>

Moves::Moves(const Json& table) : table_(table) {
    for (const auto& [name, move] : table.items())
        for (const Json& emblem : move.at("emblems"))
            if (!names_.emplace(emblem, name).second)
                throw TemplateError(fmt::format("emblem \"{}\" has two moves", emblem.get<std::string>()));
}

const std::string& Moves::nameFor(const Layer& symbol) const {
    const auto emblem = symbol.values.find("emblem");
    const bool isPart = symbol.piece == "tall";
    std::string shown = isPart || emblem == symbol.values.end() ? symbol.piece : emblem->second;
    if (shown.starts_with('@')) shown = "@";  // all people
    const auto found = names_.find(shown);
    if (found == names_.end())
        throw TemplateError(fmt::format("content/art/moves.json has no move for \"{}\"", shown));
    return found->second;
}

Json Moves::parametersFor(const std::map<std::string, std::string>& symbolMoves) const {
    Json moves = Json::object();
    for (const auto& [symbol, name] : symbolMoves)
        moves[name] = {{"pivot", table_.at(name).at("pivot")}, {"poses", table_.at(name).at("poses")}};
    return {{"moves", moves}, {"symbolMoves", symbolMoves}};
}
