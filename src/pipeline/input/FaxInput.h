#pragma once

// The bits of a fax-coded stream. A row can be read again from its start for as long as it is not finished.

#include "engine/IoCallbacks.h"

#include <cstddef>
#include <cstdint>
#include <vector>

class FaxInput {
public:
    FaxInput(int bytesAtOnce, bool lowBitFirst) : bytesAtOnce(bytesAtOnce), lowBitFirst(lowBitFirst) {}

    void open(const IoCallbacks& newStream) { stream = &newStream; }

    // The next bits, up to 24; zeros stand for those that have not come.
    uint32_t peek(int count);
    // Whether they have all come. Of a code that the end of the stream cuts off, the rest counts as zeros.
    bool has(int count);
    void take(int count);
    int takeBit(); // -1: none has come

    void startRow();       // what was taken is forgotten
    void startRowAtByte(); // the same, and the rest of the last byte too
    void returnToRowStart() { position = rowStart; }
    size_t bitsOfRow() const { return position - rowStart; }
    void clear();

private:
    int64_t available() const { return int64_t(bytes.size()) * 8 - int64_t(position); }
    bool fill();

    const IoCallbacks* stream = nullptr;
    std::vector<uint8_t> bytes;
    size_t position = 0, rowStart = 0; // in bits
    int bytesAtOnce;
    bool lowBitFirst;
};
