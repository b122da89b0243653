/*
 * Finds staves by looking down every sixteenth column of the page for five evenly spaced runs of
 * ink, and chaining such crossings from left to right. Each chain is a candidate; the longest come
 * first, and one is kept if ink follows all five of its lines and no stave kept before lies in the
 * same place. A Stave holds its crossings ordered by column, which its measuring and painting rely
 * on. Widening adds a crossing at either end, so it belongs after the checks that count them.
 */
#include "pipeline/pictures/Staves.h"

#include "engine/PageGeometry.h"
#include "imaging/PixelWords.h"
#include "imaging/bitmap/BitmapOperations.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <functional>
#include <utility>

namespace {

constexpr int columnStep = 16; // every so many columns are looked at

// The runs of ink that a column came through last, from the latest on
class ColumnRuns {
public:
    void add(int first, int last) {
        // The latest run is at index 0 and lies lowest, since columns are read downwards; the
        // oldest of the seven drops out.
        std::ranges::copy_backward(runs.begin(), runs.end() - 1, runs.end());
        runs[0] = {float(first + last) / 2, last - first + 1};
    }

    // The five before the latest one; without a distance they are no stave.
    StaveCrossing crossing(int x) const {
        // Runs 1 to 5 are the lines, run 0 lies below them and run 6 above. With middles at 180,
        // 160, 140, 120 and 100 the distance is 20: a line may be 13 rows thick, neighbours 16.5
        // to 23.5 apart, and the runs on both sides must be more than 30 away. Until seven runs
        // have come, run 6 is still zero, so the room above is measured from the top of the page.
        const float distance = (runs[1].middle - runs[5].middle) / 4;
        for (size_t i = 1; i <= 5; i++) {
            if (runs[i].length == 0 || 3 * runs[i].length > 2 * distance) return {};
            if (i > 1 && std::abs(toNext(i) - distance) > distance / 8 + 1) return {};
        }
        const bool standsApart = std::min(toNext(1), toNext(6)) > 1.5F * distance; // the dots of a screen don't
        return standsApart ? StaveCrossing{x, runs[3].middle, distance} : StaveCrossing{};
    }

private:
    struct Run {
        float middle;
        int length;
    };
    float toNext(size_t i) const { return runs[i - 1].middle - runs[i].middle; }

    std::array<Run, 7> runs{};
};

std::vector<StaveCrossing> crossingsOf(const Bitmap& page) {
    const float least = std::max(float(Eng_Page().yDpi) / 30, 6.F); // the strokes of capitals are closer
    const float most = float(Eng_Page().yDpi) / 10;                 // ruled tables and lines to write on are wider
    std::vector<ColumnRuns> runs(size_t(page.width + columnStep - 1) / columnStep);
    std::vector<int> starts(runs.size());
    std::vector<StaveCrossing> found;
    // A crossing that was refused has distance 0, which is below the least, so it drops out here
    // as well.
    const auto take = [&](size_t i, int first, int last) {
        runs[i].add(first, last);
        const StaveCrossing crossing = runs[i].crossing(int(i) * columnStep);
        if (crossing.distance >= least && crossing.distance <= most) found.push_back(crossing);
    };
    // The division gives a word with every sixteenth bit set, and the shift makes it
    // 0x8000800080008000. The highest bit of a word is its leftmost pixel, so these are columns 0,
    // 16, 32 and 48 of the word.
    constexpr uint64_t columns = ~uint64_t(0) / ((1 << columnStep) - 1) << (columnStep - 1);
    std::vector<uint64_t> row(size_t(wordsForPixels(page.width))), above = row;
    // Swapping makes each row the one above for the next, and the first is compared with a blank
    // one. Where ink begins, its row is noted; where it ended a row earlier, the run is taken.
    for (int y = 0; y < page.height; y++, row.swap(above)) {
        loadRow(page.row(y), page.width, row.data());
        for (size_t word = 0; word < row.size(); word++)
            for (uint64_t changes = (row[word] ^ above[word]) & columns; changes; changes &= changes - 1) {
                const int bit = std::countr_zero(changes);
                const size_t i = ((word + 1) * pixelsPerWord - 1 - size_t(bit)) / columnStep;
                if (row[word] >> bit & 1)
                    starts[i] = y;
                else
                    take(i, starts[i], y - 1);
            }
    }
    // Five lines are judged when the run below them arrives, so the lowest stave of a column needs
    // one more run to be seen.
    for (size_t i = 0; i < runs.size(); i++) take(i, 2 * page.height, 2 * page.height); // far below the last stave
    std::ranges::stable_sort(found, {}, &StaveCrossing::x);
    return found;
}

bool hasInk(const Bitmap& page, int x, int top, int bottom) {
    for (int y = std::max(top, 0); y <= std::min(bottom, page.height - 1); y++)
        if (Bm_TestPixel(page, x, y)) return true;
    return false;
}

// The last place with ink in these rows that there is within one distance of the one before
int lastInk(const StaveCrossing& from, int step, const Bitmap& page) {
    int last = from.x;
    // Each column with ink moves the point that the next gap is counted from, so the search goes
    // on until a gap of one distance or the side of the page.
    for (int x = last; x >= 0 && x < page.width && float(std::abs(x - last)) < from.distance; x += step)
        if (hasInk(page, x, from.row(-2), from.row(2))) last = x;
    return last;
}

bool isInReach(const StaveCrossing& end, int x) { return float(x - end.x) <= 20 * end.distance; }

bool goesOn(const StaveCrossing& end, const StaveCrossing& next) {
    // Asking for a later column keeps two crossings of one column out of the same chain; inkAlong
    // divides by the step between columns.
    return std::abs(next.middle - end.middle) <= end.distance / 2 && next.x > end.x && isInReach(end, next.x) &&
           std::abs(next.distance - end.distance) <= end.distance / 6 + 1;
}

} // namespace

bool Stave::isSound(const Bitmap& page) const {
    // This is also the number of columns that inkAlong looks at. At a distance of 20 it must
    // exceed 240; at a length of 300 each line needs ink in 200 columns.
    const int length = crossings.back().x - crossings.front().x;
    if (size() <= 5 || float(length) <= 12 * crossings.front().distance) return false;
    for (const int line : {-2, -1, 0, 1, 2})
        if (3 * inkAlong(line, page) < 2 * length) return false;
    return true;
}

// In how many columns one of the five lines has ink
int Stave::inkAlong(int line, const Bitmap& page) const {
    int columns = 0;
    for (size_t i = 1; i < size(); i++) {
        const StaveCrossing &from = crossings[i - 1], &to = crossings[i];
        // The line is followed straight from crossing to crossing, so a stave may bend. Ink up to
        // an eighth of the distance off, or one row if that is more, still counts.
        const float slope = float(to.row(line) - from.row(line)) / float(to.x - from.x);
        const int around = std::max(int(from.distance / 8), 1);
        for (int x = from.x; x < to.x; x++) {
            const int y = from.row(line) + int(slope * float(x - from.x));
            columns += hasInk(page, x, y - around, y + around);
        }
    }
    return columns;
}

bool Stave::meets(const Stave& other) const {
    // Only the middle crossing of the other is compared, with the first one here at or behind its
    // column. Five lines are four distances high, so middles closer than that mean that the two
    // overlap.
    const StaveCrossing& crossing = other.crossings[other.size() / 2];
    const auto beside = std::ranges::lower_bound(crossings, crossing.x, {}, &StaveCrossing::x);
    return beside != crossings.end() && crossing.x >= crossings.front().x &&
           std::abs(beside->middle - crossing.middle) < 4 * crossing.distance;
}

// The new ends keep the row and distance of the outermost crossings and differ only in their
// column, so the stave runs on level there.
void Stave::widen(const Bitmap& page) {
    StaveCrossing first = crossings.front(), last = crossings.back();
    first.x = lastInk(first, -1, page);
    last.x = lastInk(last, 1, page);
    crossings.insert(crossings.begin(), first);
    crossings.push_back(last);
}

void Stave::paint(Bitmap& image, float around) const {
    for (size_t i = 1; i < size(); i++) {
        const StaveCrossing &from = crossings[i - 1], &to = crossings[i];
        // Each stretch is an upright rectangle that takes in both its ends, so a sloping one comes
        // out higher than asked.
        const int top = std::max(std::min(from.row(-around), to.row(-around)), 0);
        const int bottom = std::min(std::max(from.row(around), to.row(around)), image.height - 1);
        for (int y = top; y <= bottom; y++) Bm_SetBitRange(image.row(y), from.x, to.x);
    }
}

// Unlike in paint, the rows are not clipped to the page.
Box Stave::box(float around) const {
    Box result{.left = crossings.front().x, .right = crossings.back().x};
    for (const StaveCrossing& crossing : crossings) {
        result.top = std::min(result.top, crossing.row(-around));
        result.bottom = std::max(result.bottom, crossing.row(around));
    }
    return result;
}

// Where words or notes look like a sixth line, only the stave that more columns cross is one.
std::vector<Stave> findStaves(const Bitmap& page) {
    struct End {
        StaveCrossing at;
        size_t candidate;
    };
    std::vector<Stave> candidates, staves;
    std::vector<End> ends; // of those that may go on: a screen of short lines begins many thousands
    int column = -1;
    for (const StaveCrossing& crossing : crossingsOf(page)) {
        // Crossings come by column, so an end out of reach of this one is out of reach of all
        // later ones.
        if (std::exchange(column, crossing.x) != crossing.x)
            std::erase_if(ends, [&](const End& end) { return !isInReach(end.at, crossing.x); });
        const auto end = std::ranges::find_if(ends, [&](const End& one) { return goesOn(one.at, crossing); });
        if (end == ends.end()) {
            // The index stays valid while candidates grows, which a pointer into it would not.
            ends.push_back({crossing, candidates.size()});
            candidates.emplace_back(crossing);
        } else {
            end->at = crossing;
            candidates[end->candidate].add(crossing);
        }
    }
    std::ranges::stable_sort(candidates, std::greater(), &Stave::size);
    for (const Stave& stave : candidates)
        if (stave.isSound(page) && std::ranges::none_of(staves, [&](const Stave& other) { return other.meets(stave); }))
            staves.push_back(stave);
    return staves;
}
