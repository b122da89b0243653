#pragma once

// What was measured of one font of the page.

#include <cstdint>
#include <type_traits>

struct FontStat {
    int64_t sum;
    int mean, count;
};

struct FontVotes {
    int yes, no, total;
};

namespace FontFlag {
enum { Upright = 0x2, Italic = 0x4, Bold = 0x8, Serif = 0x10, Sans = 0x20, FixedPitch = 0x200 };
}

struct FontRecord {
    FontStat capHeight, descenderHeight, xHeight, wideWidth, normalWidth, thinWidth, weight;
    FontStat typedPitch; // in 64ths of a pixel
    int size = 10, charWidth, pitch, widthRatio;
    FontVotes fixedPitch, italic, serif;
    char faceName[20];
    uint32_t flags;
    int baseFont = -1;
};

static_assert(std::is_trivially_copyable_v<FontStat>);
static_assert(std::is_trivially_copyable_v<FontVotes>);
static_assert(std::is_trivially_copyable_v<FontRecord>);
