#include "game/own_process.h"

#include <sys/wait.h>
#include <unistd.h>

#include <cstdlib>
#include <iostream>

bool inOwnProcess(const std::function<int()>& run) {
    std::cout.flush();
    const pid_t child = fork();
    if (child == 0) std::exit(run());  // NOLINT(concurrency-mt-unsafe): this process has one thread left
    int state = -1;
    waitpid(child, &state, 0);
    if (child > 0 && WIFSIGNALED(state))
        std::cerr << "the game ended with signal " << WTERMSIG(state) << '\n';
    return state == 0;
}
