#pragma once
// What a jackpot machine shows of its pot: the value over the reels, who has won it lately in a strip over
// the last win, and each new winner for a moment.
#include <string>

#include "base/json.h"
#include "engine/graphics.h"
#include "engine/names.h"
#include "engine/routine.h"

class JackpotBoard : public Component {
public:
    static constexpr double winnerSeconds = 6;

    // `frame`: of the reels; `win`: the last one.
    void build(Node& frame, const Text& win, const std::string& jackpotKey);
    void showWinner(const Json& winner);

private:
    void buildStrip(const Text& win);
    void updateWinners();
    Routine runStrip();
    std::string lastWinners() const;

    std::string key_;
    Weak<Node> strip_, notice_;
    Weak<Text> winners_;
};
