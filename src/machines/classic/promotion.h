#pragma once
// Live events may open a machine to players below its level.
class SpinFlow;

// True when that is over: the player has been told, and leaves the machine with the answer.
bool tellPromotionEnd(SpinFlow& machine);
