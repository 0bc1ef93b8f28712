#pragma once
// The symbols and pay lines of a classic machine of five reels and three rows.
#include <array>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "machines/spin/classic.h"

struct ClassicCheat {
    std::string_view key, caption;
    bool locked = false;  // shown, cannot be pressed
};

class ClassicFiveReelsSlotMachineData {
public:
    static constexpr int reels = 5;
    static constexpr int maxPayLineColours = 15;
    static constexpr int maxPayLines = 30;

    // The machine's asset prefix, such as "slot-12".
    explicit ClassicFiveReelsSlotMachineData(std::string prefix) : prefix_(std::move(prefix)) {}

    // Base name of the symbol's picture; empty for what is no symbol.
    std::string getSymbolName(int symbol) const;
    // Every picture that the machine loads, without those on the ignore list.
    std::vector<std::string> getAllSymbolNames() const;
    void addToIgnoreSymbolList(std::string name) { ignored_.push_back(std::move(name)); }
    void clearIgnoreSymbolList() { ignored_.clear(); }

    // Any pay line, from 0 on: both tables start again when they end. Red, green, blue from 0 to 255; a
    // line's vertical offset on each reel in pixels.
    static const std::array<int, 3>& payLineColour(int payLine);
    static const std::array<int, reels>& payLineYOffsets(int payLine);
    static std::span<const ClassicCheat> getAllCheats();

private:
    std::string nameForSymbol(std::string_view symbol, int number) const;

    std::string prefix_;
    std::vector<std::string> ignored_;
};
