#include "tools/FailingMemory.h"

#include <cstdlib>
#include <new>

namespace {

int allocations = 0, failing = 0;
bool allLater = false;

void* allocate(std::size_t size) {
    ++allocations;
    if (allocations == failing || (allLater && allocations > failing)) return nullptr;
    return std::malloc(size ? size : 1);
}

} // namespace

void failAllocation(int number) {
    allocations = 0;
    failing = number;
    allLater = false;
}
void failAllocationsFrom(int number) {
    failAllocation(number);
    allLater = true;
}
int allocationsSince() { return allocations; }

void* operator new(std::size_t size) {
    void* memory = allocate(size);
    if (!memory) throw std::bad_alloc();
    return memory;
}
void* operator new[](std::size_t size) { return operator new(size); }
void* operator new(std::size_t size, const std::nothrow_t&) noexcept { return allocate(size); }
void* operator new[](std::size_t size, const std::nothrow_t&) noexcept { return allocate(size); }
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete[](void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, std::size_t) noexcept { std::free(memory); }
void operator delete[](void* memory, std::size_t) noexcept { std::free(memory); }
void operator delete(void* memory, const std::nothrow_t&) noexcept { std::free(memory); }
void operator delete[](void* memory, const std::nothrow_t&) noexcept { std::free(memory); }
