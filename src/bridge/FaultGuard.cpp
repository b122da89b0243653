#include "bridge/FaultGuard.h"

#include <array>
#include <csignal>
#include <dlfcn.h>
#include <pthread.h>
#include <ucontext.h>

#ifdef __SANITIZE_ADDRESS__

FaultGuard::FaultGuard() = default;
FaultGuard::~FaultGuard() = default;

#else

namespace {

constexpr std::array signals = {SIGSEGV, SIGBUS, SIGFPE, SIGILL};
std::array<struct sigaction, signals.size()> hostHandlers;
pthread_t guardedThread;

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

void passOn(int signal, siginfo_t* info, void* context) {
    for (size_t i = 0; i < signals.size(); ++i) {
        if (signals[i] != signal) continue;
        const struct sigaction& host = hostHandlers[i];
        if (host.sa_flags & SA_SIGINFO)
            host.sa_sigaction(signal, info, context);
        else if (host.sa_handler != SIG_DFL && host.sa_handler != SIG_IGN)
            host.sa_handler(signal);
        else
            sigaction(signal, &host, nullptr); // the fault repeats, and this time the system answers it
    }
}

void onFault(int signal, siginfo_t* info, void* context) {
    const void* here = moduleOf(reinterpret_cast<const void*>(&onFault));
    const bool isOurs = pthread_equal(pthread_self(), guardedThread) && here && moduleOf(faultAddress(context)) == here;
    if (isOurs) throw ProcessorFault{signal};
    passOn(signal, info, context);
}

}

FaultGuard::FaultGuard() {
    guardedThread = pthread_self();
    struct sigaction ours {};
    ours.sa_sigaction = onFault;
    ours.sa_flags = SA_SIGINFO | SA_NODEFER; // the handler is left by an exception: the signal must not stay blocked
    for (size_t i = 0; i < signals.size(); ++i) sigaction(signals[i], &ours, &hostHandlers[i]);
}

FaultGuard::~FaultGuard() {
    for (size_t i = 0; i < signals.size(); ++i) sigaction(signals[i], &hostHandlers[i], nullptr);
}

#endif
