#pragma once

// The reference lines of a text line, piece by piece over x. The line owns it.

#include "imaging/rects/Box.h"

#include <type_traits>

// How far an EstEntry is to be trusted (`conf`).
namespace EntryTrust {
inline constexpr int Weak = 2, Good = 3, Sure = 4;
}

struct EstEntry {
    EstEntry* next;
    int sum, value, x0, x1, conf, count;
};

struct PieceTally {
    int characters, joined, broken, excessPieces, scoreSum;
};

struct Estimate {
    Box box;
    EstEntry* lines[5];
    PieceTally tally;
    int sumDx, sumDv, divisor = 32767, level, samples;
};

static_assert(std::is_trivially_copyable_v<EstEntry>);
static_assert(std::is_trivially_copyable_v<PieceTally>);
static_assert(std::is_trivially_copyable_v<Estimate>);
