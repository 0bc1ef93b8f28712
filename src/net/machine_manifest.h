#pragma once
// A machine's manifest: the small document that names its sheets, background and symbol definitions.
#include <functional>

#include "base/json.h"

// Tries the first file name, then the second. `done` gets none when neither can be read. A later request does
// not disturb an earlier one.
void loadMachineManifest(int slotMachineIndex, std::function<void(const Json* manifest)> done);
std::string manifestKey(int slotMachineIndex, std::string_view fileName);  // "42_manifest" for machine 41
