#include "imaging/LibraryState.h"

#include <new>

namespace {

constexpr IpMemory heap{[](size_t size, void*) { return ::operator new(size); },
                        [](void* block, void*) { ::operator delete(block); }, nullptr};

IpState engineState{heap, nullptr, nullptr};

}

int Ip_InitState(IpState* state, const IpMemory& memory, int (*poll)(void*), void* pollContext) {
    if (!state) return IpResult::NoState;
    *state = {memory.allocate && memory.release ? memory : heap, poll, pollContext};
    return IpResult::Done;
}

IpState& Ip_State() { return engineState; }
