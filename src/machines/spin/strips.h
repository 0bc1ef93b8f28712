#pragma once
// Reel strips, the window cut out of them, and what features do to the window's cells.
#include <span>
#include <vector>

#include "base/random.h"
#include "machines/spin/spin_result.h"

using Strip = std::vector<SymbolId>;
using Strips = std::vector<Strip>;  // a strip for each reel

// Line machines never draw the last position of a strip, ways machines draw every one.
enum class StopRange { WithoutLast, All };
int drawStop(Random& random, int length, StopRange range);

// The strip from `stop` on, wrapping past its end. A stop beyond the end wraps too.
void cutColumn(const Strip& strip, int stop, int rows, std::array<SymbolId, maxRows>& column);
void cutWindow(const Strips& strips, std::span<const int> stops, int rows, Window& window);

CellSet findCells(const Window& window, SymbolId symbol);
void replaceSymbol(Window& window, SymbolId from, SymbolId to);

// Every held cell becomes a wild and every wild joins the held ones, which are returned.
CellSet stickWilds(Window& window, CellSet held, SymbolId wild);
// Each wild one reel to the left; those on the first reel are gone.
CellSet walkLeft(CellSet held);

// Weighted choice: the first entry whose running sum exceeds the draw. The sum must be above 0.
std::size_t pickWeighted(Random& random, std::span<const int> weights);
std::size_t pickWeighted(Random& random, std::span<const double> weights);
