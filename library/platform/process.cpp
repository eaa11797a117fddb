#include "platform/process.h"

#include <pthread.h>
#include <sched.h>
#include <spawn.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>
#include <csignal>

// The C library's clone under its internal name: sanitizers replace `clone` and take every call for a fork.
extern "C" int __clone(int (*function)(void*), void* stack, int flags, void* argument, ...) noexcept;

namespace ZPlatform {

namespace {

struct Request {
    std::vector<char*> arguments;
    const char* workingDirectory;
    bool wait;
    int error = 0;
    int exitCode = 0;
};

int Spawn(const Request& request, pid_t& child) {
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    if (*request.workingDirectory) posix_spawn_file_actions_addchdir_np(&actions, request.workingDirectory);
    posix_spawn_file_actions_addclosefrom_np(&actions, STDERR_FILENO + 1);

    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    sigset_t signals;
    sigemptyset(&signals);
    posix_spawnattr_setsigmask(&attributes, &signals);
    sigfillset(&signals);
    posix_spawnattr_setsigdefault(&attributes, &signals);
    const sched_param ordinary{};
    posix_spawnattr_setschedparam(&attributes, &ordinary);
    posix_spawnattr_setschedpolicy(&attributes, SCHED_OTHER);
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSIGMASK | POSIX_SPAWN_SETSIGDEF |
                                              POSIX_SPAWN_SETSCHEDULER | POSIX_SPAWN_SETSID);

    const int error =
        posix_spawnp(&child, request.arguments[0], &actions, &attributes, request.arguments.data(), environ);
    posix_spawnattr_destroy(&attributes);
    posix_spawn_file_actions_destroy(&actions);
    return error;
}

int GetExitCode(int status) {
    // As in shells: 128 + the signal that has ended the program.
    return WIFEXITED(status) ? WEXITSTATUS(status) : 128 + WTERMSIG(status);
}

// Runs in a process of its own, which becomes the parent of the program. It shares the host's memory, and the
// calling thread is suspended until it ends.
int RunAsParent(void* argument) {
    Request& request = *static_cast<Request*>(argument);
    // Changed in this process only: where the host ignores SIGCHLD, waitpid could not report the exit code.
    std::signal(SIGCHLD, SIG_DFL);

    pid_t child;
    request.error = Spawn(request, child);
    if (request.error || !request.wait) return 0;
    int status = 0;
    while (waitpid(child, &status, 0) < 0 && errno == EINTR) {
    }
    request.exitCode = GetExitCode(status);
    return 0;
}

}  // namespace

std::optional<int> RunProgram(const std::vector<std::string>& arguments, const std::string& workingDirectory,
                              bool wait) {
    Request request{{}, workingDirectory.c_str(), wait};
    for (const std::string& argument : arguments)
        request.arguments.push_back(const_cast<char*>(argument.c_str()));
    request.arguments.push_back(nullptr);

    constexpr size_t stackSize = 256 * 1024;
    void* stack =
        mmap(nullptr, stackSize, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS | MAP_STACK, -1, 0);
    if (stack == MAP_FAILED) return std::nullopt;

    // The new process inherits this mask: no signal handler of the host may run there, on the host's memory.
    sigset_t all, before;
    sigfillset(&all);
    pthread_sigmask(SIG_SETMASK, &all, &before);
    // The flags name no exit signal, so the host's own waits for any child do not see this process.
    const pid_t parent =
        __clone(RunAsParent, static_cast<char*>(stack) + stackSize, CLONE_VM | CLONE_VFORK, &request);
    if (parent < 0) request.error = errno;
    while (parent > 0 && waitpid(parent, nullptr, __WCLONE) < 0 && errno == EINTR) {
    }
    pthread_sigmask(SIG_SETMASK, &before, nullptr);
    munmap(stack, stackSize);

    if (!request.error) return request.exitCode;
    errno = request.error;
    return std::nullopt;
}

}  // namespace ZPlatform
