/*
 * Works out sine and arctangent with integer polynomials, on fractions scaled by 32768. Both first
 * fold their input into a small range, and signs and offsets then restore the rest of the circle.
 */
#include "imaging/scaling/FixedPointTrigonometry.h"

#include "imaging/LibraryState.h"

#include <cstdlib>

namespace {

constexpr int one = 32768, quarterTurn = 8192, halfTurn = 16384;

int product(int a, int b) { return (a * b + one / 2) / one; }

// The arctangent of ratio / 32768 in radians times 2^30. Two polynomials: one around 0, one around 25601 / 32768.
int arctangent(int ratio) {
    if (ratio >= 16696) {
        int t = ratio - 25601;
        int t2 = product(t, t), t3 = product(t2, t), t4 = product(t2, t2);
        return 2174 * t3 + 1483 * t4 + 20348 * t - 9872 * t2 + 0x2A720000;
    }
    // The series r - r^3/3 + r^5/5 - r^7/7, with its divisors turned into factors of 32768.
    int r2 = product(ratio, ratio), r3 = product(r2, ratio), r5 = product(r3, r2), r7 = product(r5, r2);
    return ratio * one - 10923 * r3 + 6554 * r5 - 4681 * r7;
}

// The factor is 32768 / (2 pi), split so that the product fits an int: a ratio of 32768 ends as
// 4096, an eighth of a turn.
int radiansToTurns(int radians) { return ((radians + 8192) / 16384 * 20861 + 0x20000) / 0x40000; }

}

int Ip_FxpSin(int angle, int& sine) {
    if (angle < -32768 || angle > 32768) return IpResult::BadArgument;
    int a = std::abs(angle);
    if (a >= 24577) a -= 32768;
    // u runs from -32768 at a quarter turn through 0 at a half turn to 32768 at three quarters, so
    // an odd polynomial is enough.
    int u = 4 * std::abs(a - quarterTurn) - one;
    int u2 = product(u, u), u3 = product(u2, u), u5 = product(u3, u2), u7 = product(u5, u2);
    int64_t sum = int64_t(142) * u7 + int64_t(21165) * u3 - int64_t(51472) * u - int64_t(2603) * u5 + one / 2;
    int s = int(sum / one);
    sine = angle < 0 ? -s : s;
    return IpResult::Done;
}

int Ip_FxpAtan2(int x, int y, int& angle) {
    int64_t ax = std::llabs(x), ay = std::llabs(y);
    angle = ax >= one || ay >= one ? 32769 : 0;
    if (angle != 0 || (x == 0 && y == 0)) return IpResult::BadArgument;
    bool steep = ay > ax;
    // Dividing the smaller coordinate by the larger keeps the ratio at 32768 or below.
    int a = radiansToTurns(arctangent(int(steep ? ax * one / ay : ay * one / ax)));
    if (x >= 0 && y >= 0)
        angle = steep ? quarterTurn - a : a;
    else if (y >= 0)
        angle = steep ? quarterTurn + a : halfTurn - a;
    else if (x < 0)
        angle = steep ? -quarterTurn - a : a - halfTurn;
    else
        angle = steep ? a - quarterTurn : -a;
    return IpResult::Done;
}
