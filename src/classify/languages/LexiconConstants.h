#pragma once

#include <array>
#include <cstdint>

// A language's usual marks and switches, from section q of the language file read last.
struct LexiconConstants {
    std::array<int, 23> values;

    uint8_t groupingMark() const { return uint8_t(values[0]); }
    uint8_t decimalMark() const { return uint8_t(values[1]); }
    uint8_t singleOpen() const { return uint8_t(values[2]); }
    uint8_t singleClose() const { return uint8_t(values[3]); }
    uint8_t doubleOpen() const { return uint8_t(values[4]); }
    uint8_t doubleClose() const { return uint8_t(values[5]); }
};
const LexiconConstants& Lang_LexiconConstants();
