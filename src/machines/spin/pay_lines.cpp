#include "machines/spin/pay_lines.h"

namespace {

bool contains(std::uint32_t symbols, SymbolId symbol) { return symbols >> symbol & 1; }

}  // namespace

double PayTable::payUpTo(SymbolId symbol, int count) const {
    while (count > 0 && !lists(symbol, count)) --count;
    return pay(symbol, count);
}

LineWin matchBestRun(const PayTable& pays, Hand hand, const RunRules& rules) {
    SymbolId run = hand[0];
    LineWin best{0, run, 1};
    bool wildSeen = run == rules.wild;
    for (std::size_t i = 1; i < hand.size() && run != rules.scatter; ++i) {
        const SymbolId cell = hand[i];
        if (run == rules.wild && cell != rules.scatter) run = cell;
        if (cell != run && cell != rules.wild) break;
        wildSeen |= cell == rules.wild;
        const int count = static_cast<int>(i) + 1;
        double pay = pays.pay(run, count);
        if (rules.doubledByWild && wildSeen && run != rules.wild) pay *= 2;
        if (pay > best.pay || (pay == best.pay && rules.longerWinsTie)) best = {pay, run, count};
    }
    return best;
}

LineWin matchAnyBar(const PayTable& pays, Hand hand, const BarRules& rules) {
    int same = 0, bars = 0;
    for (const SymbolId cell : hand) {
        same += cell == hand[0];
        bars += contains(rules.bars, cell);
    }
    const SymbolId symbol = bars == 3 && same != 3 ? rules.any : hand[0];
    const int cells = static_cast<int>(hand.size());
    return {pays.pay(symbol, bars == 3 ? 3 : same), symbol, cells};
}

LineWin matchWeighted(const PayTable& pays, Hand hand, const TwinRules& rules) {
    const SymbolId symbol = rules.single[hand[0]];
    int weight = contains(rules.twins, hand[0]) ? 2 : 1;
    std::size_t cells = 1;
    for (; cells < hand.size() && symbol != rules.scatter; ++cells) {
        const SymbolId cell = hand[cells];
        if (rules.single[cell] == symbol)
            weight += contains(rules.twins, cell) ? 2 : 1;
        else if (cell == rules.wild)
            weight += contains(rules.pictures, symbol) ? 2 : 1;
        else
            break;
    }
    return {pays.pay(symbol, weight), symbol, static_cast<int>(cells)};
}

CellSet lineCells(const PayLine& line, int count) {
    CellSet cells;
    for (int reel = 0; reel < count; ++reel) cells.add(reel, line[reel]);
    return cells;
}
