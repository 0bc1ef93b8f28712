#pragma once
// Dravin: the cells of winning lines leave, the strips move down into the gaps, and the new window pays too,
// until one pays nothing.
#include "machines/spin/pay_lines.h"
#include "machines/spin/strips.h"

struct DravinSheet : LineSheet {
    Strips normal, free;
    std::array<int, PayTable::maxCount + 1> freeSpins{};  // by bonus symbols in the last window
};

class SheetReader;
DravinSheet readDravin(const SheetReader& from);

struct Play;
void play(const DravinSheet& sheet, Play& spin);
