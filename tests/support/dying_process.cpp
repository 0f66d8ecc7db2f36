/*
 * Runs work in a forked child and kills it midway, so that a test can look at what a sudden death
 * leaves behind. The moment is given either as a number of system call stops or as a time after
 * the child says it is ready.
 */
#include "support/dying_process.h"

#include <signal.h>
#include <sys/ptrace.h>
#include <sys/wait.h>
#include <unistd.h>

#include <stdexcept>
#include <thread>

// False means that the work ended before that step, so a caller can count upwards until then.
bool diesAtStep(int step, const std::function<void()>& work) {
    const pid_t child = fork();
    if (child == 0) {
        ptrace(PTRACE_TRACEME, 0, nullptr, nullptr);
        // Stops before the work starts, so the parent is watching from its beginning.
        raise(SIGSTOP);
        work();
        // Leaves without the exit handlers copied from the parent.
        _exit(0);
    }
    int status = 0;
    if (child < 0 || waitpid(child, &status, 0) != child || !WIFSTOPPED(status)) {
        throw std::runtime_error("The test can't watch its child.");
    }
    // Stops before and after each call.
    for (int stop = 0; stop < step; ++stop) {
        ptrace(PTRACE_SYSCALL, child, nullptr, nullptr);
        waitpid(child, &status, 0);
        if (WIFEXITED(status)) return false;
    }
    kill(child, SIGKILL);
    waitpid(child, &status, 0);
    return true;
}

bool diesAfter(std::chrono::milliseconds time,
               const std::function<void(const std::function<void()>& isReady)>& work) {
    int ends[2];
    if (pipe(ends) != 0) throw std::runtime_error("The test can't hear its child.");
    const pid_t child = fork();
    if (child == 0) {
        close(ends[0]);
        work([&] { close(ends[1]); });
        _exit(0);
    }
    // While the parent held this end open, its read would never end.
    close(ends[1]);
    char nothing;
    // Ends when the child closes the other end, or is gone.
    while (read(ends[0], &nothing, 1) > 0) {
    }
    close(ends[0]);
    std::this_thread::sleep_for(time);
    kill(child, SIGKILL);
    int status = 0;
    if (child < 0 || waitpid(child, &status, 0) != child)
        throw std::runtime_error("The test has lost its child.");
    // False if the child ended by itself before the kill.
    return WIFSIGNALED(status) && WTERMSIG(status) == SIGKILL;
}
