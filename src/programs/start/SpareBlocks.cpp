// `new` and `delete` for a program with one thread. A page takes some hundred thousand small blocks, each for a moment:
// those that come back are kept by size for the next `new`. All blocks are malloc's, so any of them may go to free.

#include <cstdlib>
#include <new>
#include <utility>

namespace {

struct Spares {
    struct Block {
        Block* next;
    } * first;
    int count;
};

// What malloc would give anyway: it counts in steps of 16 bytes, and keeps 8 of them for itself.
constexpr size_t step = 16, header = 8, sizeClasses = 256;
constexpr size_t classOf(size_t bytes) { return (bytes + header - 1) / step; }
constexpr size_t bytesOf(size_t sizeClass) { return (sizeClass + 1) * step - header; }
constexpr size_t largestSpare = bytesOf(sizeClasses - 1);

constexpr int mostSpares = 64; // of a size; more would keep the heap from closing its gaps
Spares spares[sizeClasses];

void* newBlock(size_t bytes) {
    void* block = std::malloc(bytes);
    return block ? block : throw std::bad_alloc();
}

}

void* operator new(size_t bytes) {
    if (bytes > largestSpare) return newBlock(bytes);
    Spares& kept = spares[classOf(bytes)];
    if (!kept.first) return newBlock(bytesOf(classOf(bytes)));
    --kept.count;
    return std::exchange(kept.first, kept.first->next);
}

void operator delete(void* block) noexcept { std::free(block); }

void operator delete(void* block, size_t bytes) noexcept {
    if (!block || bytes > largestSpare || spares[classOf(bytes)].count == mostSpares) return std::free(block);
    Spares& kept = spares[classOf(bytes)];
    ++kept.count;
    kept.first = new (block) Spares::Block{kept.first};
}
