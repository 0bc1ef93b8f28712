#pragma once
// Private to the engine: shares out work that has many equal parts, such as the tiles of a frame.
#include <functional>

namespace engine {

// Calls `part(0)` to `part(count - 1)` on several threads and returns when all are done. The parts must not
// throw and must not touch each other's results. While one call is shared out, others run their parts one
// after the other, also one inside a part. So does little `work`, in pixels to copy: waiting for the other
// threads would take longer than they save, most of all on a busy machine.
void inParallel(int count, double work, const std::function<void(int)>& part);

}  // namespace engine
