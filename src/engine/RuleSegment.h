#pragma once

// A ruling among text. The rule lists own it from Ln_AddRule on.

#include <cstdint>
#include <type_traits>

// Bits of RuleSegment::flags, beside the FragFlags of the ink that it was found in.
namespace RuleFlag {
enum { Double = 0x200, Underline = 0x1000, Blank = 0x2000 }; // Blank: no letter stands on it
}

struct RuleSegment {
    RuleSegment* next;
    int x1, y1, x2, y2, region;
    int thickness, gap; // of one stroke, and the white between two or three
    bool vertical;
    uint32_t flags;
};

static_assert(std::is_trivially_copyable_v<RuleSegment>);
