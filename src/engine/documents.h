#pragma once
// Documents that are too large for the main thread.
#include <memory>
#include <string>

#include "base/json.h"
#include "engine/pending.h"

namespace engine {

// Reads a document on another thread, where ten megabytes take a tenth of a second, and answers the list in
// it: an empty one when it has none of that name, no pointer when it cannot be read.
Pending<std::shared_ptr<Json>> readListAside(std::string document, std::string key);

}  // namespace engine
