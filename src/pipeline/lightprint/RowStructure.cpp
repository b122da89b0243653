/*
 * Measures how clearly components stand in level rows. They are sorted into upright bands, and
 * each band counts them by row and, for comparison, along a diagonal; sharp rises and falls in the
 * row counts speak for lines of print. The bands are then joined step by step, and the width at
 * which rows exceed diagonals the most gives the result.
 */
#include "pipeline/lightprint/ComponentNeighbours.h"

#include <algorithm>
#include <cstdlib>

namespace {

// How many components lie at each hundredth of an inch
using Profile = std::vector<int>;

// Without the top fifth, so that lines that touch stay apart
void addTo(Profile& profile, int first, int last) {
    first = std::max(first, 0);
    last = std::min(last, int(profile.size()) - 1);
    // From 10 to 30 only 14 to 30 is counted. A range that ends before it starts adds nothing.
    for (int i = first + (last - first) / 5; i <= last; i++) profile[i]++;
}

// Counts of 0, 3, 3, 0 give 3 + 0 + 3 = 6, while an even spread gives next to nothing.
int64_t steps(const Profile& profile) {
    int64_t sum = 0;
    for (size_t i = 1; i < profile.size(); i++) sum += std::abs(profile[i] - profile[i - 1]);
    return sum;
}

struct Band {
    Profile rows, diagonals;

    // Both bands must have profiles of the same length, as those made for one part do.
    void add(const Band& other) {
        for (size_t i = 0; i < rows.size(); i++) rows[i] += other.rows[i];
        for (size_t i = 0; i < diagonals.size(); i++) diagonals[i] += other.diagonals[i];
    }
};

struct Steps {
    int64_t rows = 0, diagonals = 0;
    int64_t difference() const { return rows - diagonals; }
};

Steps stepsOf(const std::vector<Band>& bands) {
    Steps sum;
    for (const Band& band : bands) {
        sum.rows += steps(band.rows);
        sum.diagonals += steps(band.diagonals);
    }
    return sum;
}

// Two neighbours become one, of an odd number the last three, and of two or three all.
void joinNeighbours(std::vector<Band>& bands) {
    // Five bands become two, from 0 and 1 and from 2, 3 and 4. The number shrinks each time down
    // to one, which ends the caller's loop.
    const size_t count = bands.size() < 4 ? 1 : bands.size() / 2;
    std::vector<Band> joined(count);
    for (size_t i = 0; i < bands.size(); i++) {
        Band& target = joined[std::min(i / 2, count - 1)];
        // Empty rows mark a target not yet filled, since a real profile has at least one entry.
        if (target.rows.empty())
            target = std::move(bands[i]);
        else
            target.add(bands[i]);
    }
    bands = std::move(joined);
}

} // namespace

std::optional<RowStructure> Ccr_BucketComponents(const ComponentList& components, const Box& part,
                                                 const Resolution& resolution) {
    if (components.empty()) return std::nullopt;
    const auto rowAt = [&](int y) { return int(int64_t(y) * 100 / resolution.y); };
    const auto diagonalAt = [&](int x, int y) {
        // This is 100 divided by the square root of 2, so the diagonal is measured in hundredths
        // of an inch as well.
        constexpr double perInch = 70.7107;
        return int(x * perInch / resolution.x + y * perInch / resolution.y);
    };
    const int width = part.right - part.left + 1, height = part.bottom - part.top + 1;
    // Bands are an inch wide; a part narrower than that gets a single band.
    const int bandWidth = std::min(resolution.x, width + 1), bandCount = width / bandWidth + 1;
    std::vector<Band> bands(bandCount, {Profile(rowAt(height) + 1), Profile(diagonalAt(width, height) + 1)});
    for (const CcrComponent* component : components) {
        const int left = component->left - part.left, right = left + component->width - 1;
        const int top = component->top - part.top, bottom = top + component->height - 1;
        // The middle column decides. Components that reach beyond the part may have it outside,
        // hence the clamp.
        Band& band = bands[std::clamp((left + right) / 2 / bandWidth, 0, bandCount - 1)];
        addTo(band.rows, rowAt(top), rowAt(bottom));
        addTo(band.diagonals, diagonalAt(right, top), diagonalAt(left, bottom));
    }

    // Lines that are tilted, or out of step between columns, show in narrow bands only.
    Steps best = stepsOf(bands);
    while (bands.size() > 1) {
        joinNeighbours(bands);
        const Steps joined = stepsOf(bands);
        if (joined.difference() > best.difference()) best = joined;
    }
    // Ten components side by side in one row step up by 10 and down by 10, and 20 * 50 / 10 makes
    // 100. The difference turns negative where the diagonals have more steps.
    const auto count = int64_t(components.size());
    return RowStructure{best.difference() * 50 / count, best.rows * 50 / count};
}
