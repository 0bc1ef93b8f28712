#pragma once
#include <ctime>

// Of the processor, by this thread only: other programs must not change what is measured.
inline double secondsWorked() {
    timespec now{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
    return static_cast<double>(now.tv_sec) + static_cast<double>(now.tv_nsec) * 1e-9;
}
