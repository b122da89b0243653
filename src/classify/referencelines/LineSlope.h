#pragma once

// The slope that all reference lines of an estimate share, learnt from points that lie on one line.

#include "classify/referencelines/Estimate.h"

// Lengths along a line that depend on the page's resolution.
struct SlopeLimits {
    int steepest;   // the fewest pixels over which a line may rise by one
    int sampleSpan; // over so many pixels of samples a slope is well known
    int near;       // pixels over which no slope matters
};
const SlopeLimits& slopeLimits();

// How well the slope is known. Above Guessed, entries of one line may become one.
namespace SlopeLevel {
enum { Unknown = 0, Guessed = 2, Known = 3, Measured = 4 };
}

inline constexpr int flat = 32767; // the divisor of a level line

// The value of a reference line, moved along it.
int Est_RoundedSlope(const Estimate&, int columns, int value);
// Two points of the same line. Such that lie close together say nothing.
void Est_SampleSlope(Estimate&, const EstEntry& a, const EstEntry& b);
// dx / dv, but no steeper than a line of text can be.
int slopeDivisor(int dx, int dv);
// Halves go away from zero.
int roundedQuotient(int dividend, int divisor);
