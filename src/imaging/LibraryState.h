#pragma once

// What an operation of the image library is handed first when it needs work memory or may take long: where that memory
// comes from, and whom to ask whether to stop.

#include <cstddef>
#include <cstdint>
#include <cstring>

namespace IpResult {
enum {
    Done = 0,
    BadArgument = 2,
    NotEnoughData = 3,
    BadDepth = 8,
    BadAngle = 9,
    StoppedByCallback = 13,
    Stopped = 14,
    NoState = 121
};
}

// Allocating never gives null: without memory it throws.
struct IpMemory {
    void* (*allocate)(size_t size, void* user);
    void (*release)(void* block, void* user);
    void* user;
};

struct IpState {
    IpMemory memory;
    int (*poll)(void* context); // not 0: stop. May be null
    void* pollContext;
};

// Memory without functions means the C++ heap.
int Ip_InitState(IpState* state, const IpMemory& memory = {}, int (*poll)(void*) = nullptr,
                 void* pollContext = nullptr);

// The engine's one state. Usable from the start, with the C++ heap.
IpState& Ip_State();

inline bool Ip_ShouldStop(const IpState& state) { return state.poll && state.poll(state.pollContext) != 0; }

// A cleared work array of plain values that lasts as long as its owner.
template<class T> class IpBuffer {
public:
    IpBuffer(const IpState& state, size_t count)
        : memory(state.memory), items(static_cast<T*>(memory.allocate(count * sizeof(T), memory.user))), count(count) {
        std::memset(static_cast<void*>(items), 0, count * sizeof(T));
    }
    ~IpBuffer() { memory.release(items, memory.user); }
    IpBuffer(const IpBuffer&) = delete;
    IpBuffer& operator=(const IpBuffer&) = delete;
    T* data() { return items; }
    size_t size() const { return count; }
    T& operator[](size_t i) { return items[i]; }
    T* begin() { return items; }
    T* end() { return items + count; }

private:
    IpMemory memory;
    T* items;
    size_t count;
};
