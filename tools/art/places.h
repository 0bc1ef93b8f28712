#pragma once
// Where each machine stands: its place, in which light, and the figures beside the reels. The recipes are
// content/art/machine.json.
#include "machines.h"
#include "studio.h"

// Each name is a piece "scene_NAME".
std::string placeOf(const Machine& machine, const Json& recipes);

// The machine's values with those of its place. Free spins are played there `later` that day.
Values valuesInPlace(const Machine& machine, const Json& recipes, bool later);

std::vector<Layer> figuresOf(const Machine& machine, const Json& recipes);

// An error when two machines have the same place that may stand side by side in the lobby.
void checkNeighbours(const std::vector<Machine>& machines, const Json& recipes);
