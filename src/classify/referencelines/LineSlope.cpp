/*
 * Keeps the slope of a line as a divisor, the pixels along x over which its row changes by one,
 * and learns it from pairs of points. Est_SampleSlope adds up the distances of all pairs it
 * accepts and divides the sums anew each time, so long pairs weigh more than short ones. The
 * limits it uses hold for one page and are set by Est_PageStartLimits.
 */
#include "classify/referencelines/LineSlope.h"

#include "classify/referencelines/ReferenceLines.h"
#include "engine/PageGeometry.h"

#include <algorithm>
#include <cstdlib>

static SlopeLimits limits{4, 1200, 90};
const SlopeLimits& slopeLimits() { return limits; }

void Est_PageStartLimits() {
    const PageGeometry& page = Eng_Page();
    // At 300 dpi both ways this gives 4, 1200 and 90, the same as before the first page.
    limits = {std::max(4 * page.yDpi / std::max(page.xDpi, 1), 1), 4 * page.xDpi, 3 * page.xDpi / 10};
}

int roundedQuotient(int dividend, int divisor) {
    const int half = std::abs(divisor) / 2;
    return (dividend + (dividend < 0 ? -half : half)) / divisor;
}

int Est_RoundedSlope(const Estimate& estimate, int columns, int value) {
    if (estimate.level == SlopeLevel::Unknown || estimate.divisor == 0) return value;
    return value + roundedQuotient(columns, estimate.divisor);
}

int slopeDivisor(int dx, int dv) {
    if (dv == 0) return flat;
    const int divisor = std::clamp(roundedQuotient(dx, dv), -flat, flat);
    if (std::abs(divisor) >= limits.steepest) return divisor;
    // The quotient may have rounded to 0 and lost its sign, so the sign comes from dx and dv: 2 /
    // -9 gives -4 where the limit is 4.
    return (dx < 0) == (dv < 0) ? limits.steepest : -limits.steepest;
}

void Est_SampleSlope(Estimate& estimate, const EstEntry& a, const EstEntry& b) {
    const int sign = a.x0 < b.x0 ? -1 : 1;
    const int dx = sign * (a.x0 - b.x0), dv = sign * (a.value - b.value);
    if (dx <= limits.sampleSpan / 8) return;
    ++estimate.samples;
    estimate.sumDx += dx;
    estimate.sumDv += dv;
    estimate.divisor = slopeDivisor(estimate.sumDx, estimate.sumDv);
    estimate.level = estimate.sumDx >= limits.sampleSpan ? SlopeLevel::Measured : SlopeLevel::Guessed;
}
