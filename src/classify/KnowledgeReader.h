// Reads the numbers of a knowledge file: big-endian, and 0 once the file has ended.
#pragma once

#include "engine/control/IoCallbacks.h"

#include <cstdint>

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
    // Something was asked for that the file no longer held. Ask after each group of values, before using them as sizes.
    bool hasEnded() const { return ended; }

private:
    const IoCallbacks& stream;
    bool ended = false;
};
