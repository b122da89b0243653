#include "imaging/LibraryState.h"

#include <new>

namespace {

constexpr IpMemory heap{[](size_t size, void*) { return ::operator new(size); },
                        [](void* block, void*) { ::operator delete(block); }, nullptr};

IpState engineState{heap, nullptr, nullptr, true};

}

int Ip_InitState(IpState* state, const IpMemory& memory, int (*poll)(void*), void* pollContext) {
    if (!state) return IpResult::NoState;
    *state = {memory.allocate && memory.release ? memory : heap, poll, pollContext, true};
    return IpResult::Done;
}

int Ip_SetMmxEnabled(IpState* state, bool enabled) {
    if (!state) return IpResult::NoState;
    state->wideKernels = enabled;
    return IpResult::Done;
}

int Ip_GetProcPathWidth(const IpState* state, int& width) {
    if (!state) return IpResult::NoState;
    width = state->wideKernels ? 8 : 4;
    return IpResult::Done;
}

IpState& Ip_State() { return engineState; }
