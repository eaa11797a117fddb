#include "platform/thread.h"

#include <pthread.h>
#include <sched.h>
#include <sys/resource.h>
#include <unistd.h>

#include <csignal>
#include <initializer_list>

namespace ZPlatform {

int AdoptThread() {
    const sched_param ordinary{};
    pthread_setschedparam(pthread_self(), SCHED_OTHER, &ordinary);

    sigset_t signals;
    sigfillset(&signals);
    // Signals for a crash of this thread are not blocked, so that the host's crash reporter sees them.
    for (int fault : {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGTRAP, SIGABRT, SIGSYS}) sigdelset(&signals, fault);
    pthread_sigmask(SIG_BLOCK, &signals, nullptr);
    return gettid();
}

void SetThreadNice(int thread, int nice) {
    setpriority(PRIO_PROCESS, static_cast<id_t>(thread), nice);
}

void InheritPriority(std::recursive_mutex& lock) {
    pthread_mutexattr_t attributes;
    pthread_mutexattr_init(&attributes);
    pthread_mutexattr_settype(&attributes, PTHREAD_MUTEX_RECURSIVE);
    pthread_mutexattr_setprotocol(&attributes, PTHREAD_PRIO_INHERIT);
    // When this fails, the lock stays as it was.
    pthread_mutex_init(lock.native_handle(), &attributes);
    pthread_mutexattr_destroy(&attributes);
}

}  // namespace ZPlatform
