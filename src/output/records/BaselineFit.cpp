/*
 * Keeps the feet of letters and lays a least-squares line through them; the sums are worked out
 * afresh at each question, so letters may be added in between.
 */
#include "output/records/BaselineFit.h"

#include <algorithm>
#include <cstdlib>

void BaselineFit::add(Point foot) {
    if (count_ == 0) origin_ = foot;
    // Once 199 samples are in, a new one overwrites the last.
    count_ = std::min(count_ + 1, mostSamples);
    samples_[size_t(count_ - 1)] = {foot.x - origin_.x, foot.y - origin_.y};
}

BaselineFit::Sums BaselineFit::sums() const {
    Sums sums{};
    for (int i = 0; i < count_; i++) {
        const Point sample = samples_[size_t(i)];
        sums.x += sample.x;
        sums.y += sample.y;
        sums.xy += int64_t(sample.x) * sample.y;
        sums.xx += int64_t(sample.x) * sample.x;
        sums.count++;
    }
    return sums;
}

std::optional<int> BaselineFit::at(int column) const {
    constexpr int fewestForSlope = 10, flattest = 3810, steepest = 4; // columns to a row
    if (count_ == 0) return std::nullopt;
    const Sums s = sums();
    const int64_t spread = s.count * s.xx - s.x * s.x;
    if (s.count < fewestForSlope || spread == 0) return int(s.y / s.count) + origin_.y;
    const int64_t rise = s.count * s.xy - s.x * s.y;
    // The slope as columns to a row: feet that move 1 row in 100 columns give 100. Level feet have
    // no rise to divide by.
    int64_t divisor = rise ? spread / rise : flattest;
    if (std::abs(divisor) < steepest) divisor = steepest;
    const int64_t intercept = (s.y * s.xx - s.xy * s.x) / spread;
    return int((column - origin_.x) / divisor + intercept) + origin_.y;
}
