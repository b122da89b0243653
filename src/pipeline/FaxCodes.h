#pragma once

// The run codes of ITU-T T.4.

#include <cstdint>

inline constexpr int longestFaxCode = 13; // bits
inline constexpr int shortestMakeUpRun = 64;

struct FaxCode {
    int16_t run;    // 64 and more: another code for the same run follows
    uint8_t length; // 0: the bits are no code
};

// The code that the next 13 bits begin with.
const FaxCode& faxCode(bool isBlack, uint32_t bits);
