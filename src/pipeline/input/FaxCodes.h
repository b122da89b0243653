#pragma once

// The codes of ITU-T T.4 and T.6, for reading and for writing.

#include <cstdint>

inline constexpr int longestFaxCode = 13, longestFaxMode = 7; // bits
inline constexpr int shortestMakeUpRun = 64, longestFaxRun = 2560;

struct FaxCode {
    int16_t run;    // 64 and more: another code for the same run follows
    uint8_t length; // 0: the bits are no code
};

// The code that the next 13 bits begin with.
const FaxCode& faxCode(bool isBlack, uint32_t bits);

// How a row follows the one above.
struct FaxMode {
    enum Kind { Invalid, Pass, Horizontal, Vertical } kind;
    int offset = 0; // of a vertical one: columns to the right of the change above
    bool operator==(const FaxMode&) const = default;
};
struct FaxModeCode {
    FaxMode mode;
    int length;
};
FaxModeCode faxMode(uint32_t bits); // the next 7

// A code as it is written, in the lowest bits of the value.
struct FaxBits {
    uint32_t value;
    int length;
};
FaxBits faxBits(bool isBlack, int run); // below 64, or a multiple of 64 up to the longest
FaxBits faxBits(FaxMode);
inline constexpr FaxBits faxLineEnd{1, 12};
