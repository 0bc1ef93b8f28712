#pragma once
// Which move a symbol makes when it wins: content/art/moves.json names one for each emblem, and for each kind
// of symbol that has none.
#include "studio.h"

class Moves {
public:
    explicit Moves(const Json& table);  // an error when an emblem has two

    const std::string& nameFor(const Layer& symbol) const;  // an error when it has none
    Json parametersFor(const std::map<std::string, std::string>& symbolMoves) const;

private:
    const Json& table_;
    std::map<std::string, std::string, std::less<>> names_;  // by emblem
};
