// Reads the numbers of a knowledge file: big-endian, and 0 once the file has ended.
#pragma once

#include "engine/control/IoCallbacks.h"

#include <algorithm>
#include <cstdint>
#include <string>
#include <vector>

// What the readers of shape and language files answer besides 0.
namespace KnowledgeError {
enum { ShortRead = -104, BadFile = -320, OtherCodePage = -1040, AlreadyLoaded = -1090 };
}

class KnowledgeReader {
public:
    explicit KnowledgeReader(const IoCallbacks& stream) : stream(stream) {}

    uint8_t byte() {
        uint8_t value = 0;
        read(&value, 1);
        return value;
    }
    uint16_t word() {
        const uint8_t high = byte();
        return uint16_t(high << 8 | byte());
    }
    uint32_t number() {
        const uint32_t high = word();
        return high << 16 | word();
    }
    // False when the file holds fewer bytes.
    bool read(void* to, size_t length) {
        if (!ended && length && stream.read(to, 1, length, stream.context) != length) ended = true;
        return !ended;
    }
    // Takes memory only as the bytes really come, so a damaged length costs nothing. Empty when the file holds fewer.
    std::vector<uint8_t> bytes(size_t length) {
        constexpr size_t step = 65536;
        std::vector<uint8_t> result;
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
        const std::vector<uint8_t> characters = bytes(byte());
        return std::string(characters.begin(), characters.end());
    }
    // The next byte would be beyond the end.
    bool atEnd() const { return ended || stream.isEnd(stream.context); }
    // Something was asked for that the file no longer held. Ask after each group of values, before using them as sizes.
    bool hasEnded() const { return ended; }

private:
    const IoCallbacks& stream;
    bool ended = false;
};
