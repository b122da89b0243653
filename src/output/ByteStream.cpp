/*
 * Passes bytes from a writer to a reader in order, through one area got from the caller's
 * allocate. Unread bytes lie between readPos and writePos. Reading only moves readPos; the space
 * it frees is won back when a write finds too little room at the end and moves the unread bytes to
 * the start or into a larger area.
 */
#include "output/ByteStream.h"

#include <algorithm>
#include <cstring>

namespace {

void moveUnreadToStart(ByteStream& stream) {
    const size_t waiting = stream.unread();
    // Source and target may overlap, which memcpy does not allow.
    std::memmove(stream.base, stream.readPos, waiting);
    stream.readPos = stream.base;
    stream.writePos = stream.base + waiting;
}

bool grow(ByteStream& stream, size_t needed) {
    // Rounded up to whole steps: 150 bytes with a growth of 100 make 200.
    const size_t step = size_t(stream.growth), size = (needed + step - 1) / step * step;
    char* area = static_cast<char*>(stream.allocate(size));
    // The old area is still untouched here, so unread bytes outlive the failure.
    if (!area) {
        stream.status = -2;
        return false;
    }
    const size_t waiting = stream.unread();
    std::memcpy(area, stream.readPos, waiting);
    stream.release(stream.base);
    stream.base = stream.readPos = area;
    stream.writePos = area + waiting;
    stream.capacity = size;
    return true;
}

size_t roomAtEnd(const ByteStream& stream) { return size_t(stream.base + stream.capacity - stream.writePos); }

} // namespace

ByteStream* Stream_Create(int size, int growth, void* (*allocate)(size_t), void (*release)(void*)) {
    if (size < 1 || !allocate || !release) return nullptr;
    void* memory = allocate(sizeof(ByteStream));
    if (!memory) return nullptr;
    char* base = static_cast<char*>(allocate(size_t(size)));
    if (!base) {
        release(memory);
        return nullptr;
    }
    return new (memory) ByteStream{base, base, base, allocate, release, size_t(size), growth, 0};
}

int Stream_Write(ByteStream* stream, const void* data, int itemSize, int count) {
    if (!stream) return -1;
    if (itemSize < 1 || count < 1) return 0;
    size_t bytes = size_t(itemSize) * size_t(count);
    if (roomAtEnd(*stream) < bytes) {
        const size_t needed = stream->unread() + bytes;
        // Moving is enough when everything fits the capacity. A stream that cannot grow moves too,
        // and then takes what it has room for.
        if (needed <= stream->capacity || stream->growth < 1)
            moveUnreadToStart(*stream);
        else if (!grow(*stream, needed))
            return 0;
        // Items are not split: with 10 bytes free and items of 4, 8 bytes go in and the result is
        // 2.
        bytes = std::min(bytes, roomAtEnd(*stream) / size_t(itemSize) * size_t(itemSize));
    }
    std::memcpy(stream->writePos, data, bytes);
    stream->writePos += bytes;
    return int(bytes / size_t(itemSize));
}

int Stream_Read(ByteStream* stream, void* out, int itemSize, int count) {
    if (!stream) return -1;
    if (itemSize < 1) return count;
    const int items = std::clamp(int(stream->unread() / size_t(itemSize)), 0, std::max(count, 0));
    std::memcpy(out, stream->readPos, size_t(items) * size_t(itemSize));
    stream->readPos += size_t(items) * size_t(itemSize);
    return items;
}

int Stream_PutByte(ByteStream* stream, char byte) { return Stream_Write(stream, &byte, 1, 1) == 1 ? 0 : -1; }

void Stream_Destroy(ByteStream* stream) {
    if (!stream) return;
    auto* release = stream->release;
    // The area goes first, because its address is kept in the stream.
    release(stream->base);
    release(stream);
}
