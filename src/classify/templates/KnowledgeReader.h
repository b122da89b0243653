// Reads the numbers of a knowledge file: big-endian, and 0 once the file has ended.
#pragma once

#include "classify/templates/UnsetVector.h"
#include "engine/IoCallbacks.h"

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <memory>
#include <string>

// What the readers of shape and language files answer besides 0.
namespace KnowledgeError {
enum { ShortRead = -104, BadFile = -320, OtherCodePage = -1040, AlreadyLoaded = -1090 };
}

class KnowledgeReader {
public:
    explicit KnowledgeReader(const IoCallbacks& stream) : stream(stream) {}

    uint8_t byte() {
        const uint8_t* at = take(1);
        return at ? *at : 0;
    }
    uint16_t word() {
        const uint8_t* at = take(2);
        return at ? wordAt(at) : 0;
    }
    uint32_t number() {
        const uint8_t* at = take(4);
        return at ? uint32_t(wordAt(at)) << 16 | wordAt(at + 2) : 0;
    }
    static uint16_t wordAt(const uint8_t* bytes) { return uint16_t(bytes[0] << 8 | bytes[1]); }

    // The next few bytes, at most longestRecord, where they stand until the next call. Null when the file holds fewer.
    static constexpr size_t longestRecord = 256;
    const uint8_t* take(size_t length) {
        if (size_t(end - next) < length && !refill(length)) return nullptr;
        const uint8_t* record = next;
        next += length;
        return record;
    }
    // False when the file holds fewer bytes.
    bool read(void* to, size_t length) {
        const size_t waiting = std::min(length, size_t(end - next)), rest = length - waiting;
        if (waiting) std::memcpy(to, next, waiting);
        next += waiting;
        if (rest && stream.read(static_cast<uint8_t*>(to) + waiting, 1, rest, stream.context) != rest) ended = true;
        return !ended;
    }
    // Takes memory only as the bytes really come, so a damaged length costs little. Empty when the file holds fewer.
    FileBytes bytes(size_t length) {
        constexpr size_t step = 1 << 20;
        FileBytes result;
        while (result.size() < length && !ended) {
            const size_t start = result.size(), part = std::min(step, length - start);
            result.resize(start + part);
            read(result.data() + start, part);
        }
        if (ended) result.clear();
        return result;
    }
    // A length byte and so many characters.
    std::string text() {
        const size_t length = byte();
        const uint8_t* characters = take(length);
        return characters ? std::string(characters, characters + length) : std::string();
    }
    // The next byte would be beyond the end.
    bool atEnd() { return ended || (next == end && !fill()); }
    // Something was asked for that the file no longer held. Ask after each group of values, before using them as sizes.
    bool hasEnded() const { return ended; }

private:
    // Puts more of the file behind the bytes that wait. False: there is no more.
    bool fill() {
        const size_t waiting = size_t(end - next);
        uint8_t* const fresh =
            buffer.get() + longestRecord; // at a fixed place, so that whole blocks of the file are read
        next = static_cast<uint8_t*>(std::memmove(fresh - waiting, next, waiting));
        end = fresh + stream.read(fresh, 1, blockSize, stream.context);
        return end != fresh;
    }
    bool refill(size_t length) {
        while (!ended && size_t(end - next) < length) ended = !fill();
        return !ended;
    }

    const IoCallbacks& stream;
    static constexpr size_t blockSize = 32768;
    std::unique_ptr<uint8_t[]> buffer = std::make_unique_for_overwrite<uint8_t[]>(longestRecord + blockSize);
    const uint8_t *next = buffer.get(), *end = next;
    bool ended = false;
};
