/*
 * Buffers stream bytes and hands out their bits, highest first. Reading moves only a bit position;
 * bytes are dropped when a new row starts, so going back within a row stays possible.
 */
#include "pipeline/input/FaxInput.h"

#include "pipeline/input/RowReader.h"

#include <algorithm>

uint32_t FaxInput::peek(int count) {
    while (available() < count && fill()) {
    }
    uint32_t window = 0;
    for (size_t i = 0, byte = position / 8; i < 4; i++, byte++)
        window = window << 8 | (byte < bytes.size() ? bytes[byte] : 0);
    // The left shift drops up to 7 bits already taken, which leaves at least 25 of the 32. The
    // count must not be 0.
    return window << position % 8 >> (32 - count);
}

bool FaxInput::has(int count) {
    while (available() < count && fill()) {
    }
    return available() >= count || (available() > 0 && stream->isEnd(stream->context));
}

void FaxInput::take(int count) { position += std::min<int64_t>(count, available()); }

int FaxInput::takeBit() {
    if (available() == 0 && !fill()) return -1;
    const int bit = bytes[position / 8] >> (7 - position % 8) & 1;
    position++;
    return bit;
}

void FaxInput::startRow() {
    // Whole bytes go; the bits already taken from a shared byte remain as the new start.
    bytes.erase(bytes.begin(), bytes.begin() + position / 8);
    position = rowStart = position % 8;
}

void FaxInput::startRowAtByte() {
    position = (position + 7) / 8 * 8;
    startRow();
}

void FaxInput::clear() {
    bytes.clear();
    position = rowStart = 0;
}

bool FaxInput::fill() {
    const size_t before = bytes.size();
    bytes.resize(before + bytesAtOnce);
    const size_t got = stream->read(bytes.data() + before, 1, bytesAtOnce, stream->context);
    bytes.resize(before + got);
    if (lowBitFirst) std::transform(bytes.begin() + before, bytes.end(), bytes.begin() + before, reversedBits);
    return got > 0;
}
