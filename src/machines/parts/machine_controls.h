#pragma once
// Builds what the screens of all machines have in common, and fills their `MachineControls`.
#include "machines/parts/spin_flow.h"

// The place between the bars, with the frame and its reels. What else belongs to the frame (a sign, pay
// lines) is put into it, and shrinks with it where a window is low. `parameters`: "reels", "rows",
// "cellWidth", "cellHeight", "reelGap" and "frameMargin", as the frame's picture was drawn for;
// "besideFrame", the width of what the machine puts at the frame's right side.
Node& addReelStage(Node& root, MachineControls& screen, const Json& parameters);

// What the frame covers of the screen, with all that stands at its side; from the screen's middle.
Box placeOfReels(const MachineControls& screen);
void addFigures(Node& scenery, const MachineControls& screen);  // who stands beside the reels there

// Of the frame's middle, from that of the stage; all that belongs to the frame goes with it.
Vec2& framePlace(const MachineControls& screen);

// The machine's sign over the frame's upper edge: painted, or the name on a plate where it has no picture.
Image& addTitle(Node& frame);
void showTitle(Image& title, const MachineVisit& visit);

// The bar at the top, and the one below with the spin button; answers the latter for the machine's own
// buttons.
Node& addBars(Node& root, SpinFlow& machine, MachineControls& screen);
