#include "bridge/module/FaultGuard.h"

#include <array>
#include <atomic>
#include <csetjmp>
#include <csignal>
#include <dlfcn.h>
#include <pthread.h>
#include <ucontext.h>

namespace {
std::atomic<bool> isBroken;
}

bool hasFaulted() { return isBroken; }

#ifdef __SANITIZE_ADDRESS__

bool endsWithoutFault(const std::function<void()>& work) {
    work();
    return true;
}

#else

namespace {

constexpr std::array signals = {SIGSEGV, SIGBUS, SIGFPE, SIGILL};
std::array<struct sigaction, signals.size()> hostActions;
std::atomic<bool> isGuarding;
pthread_t guardedThread;
sigjmp_buf wayOut;

const void* moduleOf(const void* address) {
    Dl_info info{};
    return dladdr(address, &info) ? info.dli_fbase : nullptr;
}

const void* faultAddress(const void* context) {
    const auto& registers = static_cast<const ucontext_t*>(context)->uc_mcontext;
#if defined(__x86_64__)
    return reinterpret_cast<const void*>(registers.gregs[REG_RIP]);
#elif defined(__aarch64__)
    return reinterpret_cast<const void*>(registers.pc);
#else
    return nullptr;
#endif
}

// The signal comes again as soon as this handler has returned, and then meets the host's own action.
void passOn(int signal, bool wasSent) {
    for (size_t i = 0; i < signals.size(); ++i)
        if (signals[i] == signal) sigaction(signal, &hostActions[i], nullptr);
    if (wasSent) raise(signal); // a fault repeats by itself
}

void onFault(int signal, siginfo_t* info, void* context) {
    const bool wasSent = info->si_code <= 0;
    const void* here = moduleOf(reinterpret_cast<const void*>(&onFault));
    const bool isOurs =
        !wasSent && pthread_equal(pthread_self(), guardedThread) && moduleOf(faultAddress(context)) == here;
    // An exception would run destructors, which walk and free what the fault may have left broken.
    if (isOurs) siglongjmp(wayOut, 1);
    passOn(signal, wasSent);
}

class FaultHandlers {
public:
    FaultHandlers() {
        struct sigaction ours {};
        ours.sa_sigaction = onFault;
        ours.sa_flags = SA_SIGINFO | SA_ONSTACK;
        for (size_t i = 0; i < signals.size(); ++i) sigaction(signals[i], &ours, &hostActions[i]);
    }
    // The host may have set handlers meanwhile: they stay.
    ~FaultHandlers() {
        for (size_t i = 0; i < signals.size(); ++i) {
            struct sigaction now {};
            sigaction(signals[i], nullptr, &now);
            if (now.sa_flags & SA_SIGINFO && now.sa_sigaction == onFault)
                sigaction(signals[i], &hostActions[i], nullptr);
        }
        isGuarding = false;
    }
    FaultHandlers(const FaultHandlers&) = delete;
    FaultHandlers& operator=(const FaultHandlers&) = delete;
};

}

bool endsWithoutFault(const std::function<void()>& work) {
    if (isGuarding.exchange(true)) { // the host's call-back came back to the module
        work();
        return true;
    }
    guardedThread = pthread_self();
    const FaultHandlers handlers;
    if (sigsetjmp(wayOut, 1)) {
        isBroken = true;
        return false;
    }
    work();
    return true;
}

#endif
