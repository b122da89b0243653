/*
 * Finds the few learnt letters that look most like a chunk. A Search lives for one chunk: it takes
 * its tolerances from the page's resolution, visits the buckets of similar width and compares
 * templates only where height, width and ink roughly agree. Results are kept sorted by distance,
 * one for each set of readings, and once the list is full its worst distance limits further
 * comparisons.
 */
#include "lines/learning/LetterMatches.h"

#include "engine/PageGeometry.h"
#include "imaging/rects/BoxSize.h"
#include "lines/PageLore.h"
#include "lines/learning/LearntLetters.h"
#include "text/Ranges.h"
#include "text/SChunk.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>

namespace {

constexpr size_t mostMatches = 3;
constexpr int usual = 50, exact = 1; // how much letters may differ

// Distances count more on pages whose letters look the same each time.
int allowedDifference() { return pageLore().exactness.wantsExactLetters ? exact : usual; }

// For letters that may differ by so much: squares of a cell's ink become distances of up to about 300.
int distanceScale(int difference) {
    // The division rounds to the nearest and gives at least 1. A cell of 10 by 10 yields 30 for a
    // difference of 1, and 1 for a difference of 50. Cell sizes must not be 0.
    const int64_t cell = int64_t(cellWidth()) * cellHeight(), spread = difference * cell * cell;
    return int(std::max<int64_t>((spread / 2 + 300000) / spread, 1));
}

struct Tolerance {
    int least, most;
    // At 300 dpi the bounds are 2 and 10: a size of 40 may differ by 5, one of 8 by 2 and one of
    // 200 by 10.
    explicit Tolerance(int dpi) : least((dpi + 65) / 130), most((dpi + 15) / 30) {}
    int of(int size) const { return std::clamp(size / 8, least, most); }
};

// Whether both letters were read the same in every way.
bool haveSameReadings(const MpdRecord& a, const MpdRecord& b) {
    // Checked in both directions, since one letter may have all readings of the other and more.
    // Slant plays no part.
    const auto contains = [](const MpdRecord& letter, const AlterEntry& entry) {
        for (const AlterEntry* other = letter.alters; other; other = other->next)
            if (!std::memcmp(other->name, entry.name, sizeof entry.name)) return true;
        return false;
    };
    for (const AlterEntry* entry = a.alters; entry; entry = entry->next)
        if (!contains(b, *entry)) return false;
    for (const AlterEntry* entry = b.alters; entry; entry = entry->next)
        if (!contains(a, *entry)) return false;
    return true;
}

class Search {
public:
    Search(SChunk& chunk, int furthest) : chunk(chunk), limits{distanceScale(allowedDifference()), furthest} {
        const Tolerance forHeight(Eng_Page().yDpi), forWidth(Eng_Page().xDpi);
        heightTolerance = forHeight.of(height);
        widthTolerance = forWidth.of(width);
        // Small letters differ more in ink by chance. At 300 dpi a letter is large from an area of
        // 100 with both sides at least 5. A search beyond 300 widens the tolerance by half, from
        // 45 to 67 or from 80 to 120.
        const bool isLarge = width * height >= forHeight.most * forWidth.most && 2 * height >= forHeight.most &&
                             2 * width >= forWidth.most;
        inkTolerance = isLarge ? 45 : 80;
        if (furthest > 300) inkTolerance += inkTolerance / 2;
    }

    std::vector<LetterMatch> run() {
        const LetterTable& table = letterTable();
        // Nothing can fit a chunk over a quarter larger than the largest letter filed: with a most
        // of 40, 50 is still tried and 51 is not. An empty table ends here too, before a template
        // is made.
        if (4 * height > 5 * table.heights.most || 4 * width > 5 * table.widths.most) return {};
        image = &templateOf(chunk);
        const int middle = bucketOf(width), lowest = bucketOf(std::max(width - widthTolerance, 0)),
                  highest = bucketOf(width + widthTolerance);
        // Goes outwards from the chunk's own bucket, so that likely letters tighten the limit
        // early. For width 40 and tolerance 5 the order is 10, 11, 9, 8.
        for (int step = 0; middle - step >= lowest || middle + step <= highest; ++step) {
            if (middle + step <= highest) compareBucket(table.buckets[size_t(middle + step)]);
            if (step && middle - step >= lowest) compareBucket(table.buckets[size_t(middle - step)]);
        }
        // Gives the list away, so a Search runs only once.
        return std::move(matches);
    }

private:
    SChunk& chunk;
    const MpdTemplate* image = nullptr;
    DistanceLimits limits;
    // Initialised from `chunk`, which therefore has to be declared before them; the constructor's
    // body already uses both.
    int height = Box_Height(chunk.box), width = Box_Width(chunk.box);
    int heightTolerance, widthTolerance, inkTolerance;
    std::vector<LetterMatch> matches;

    void compareBucket(MpdRecord* letter) {
        for (; letter; letter = letter->next) {
            // These cheap tests spare most of the costly template comparisons.
            if (std::abs(letter->height - height) > heightTolerance ||
                std::abs(letter->width - width) > widthTolerance ||
                std::abs(letter->image->inkMeasure - image->inkMeasure) > inkTolerance)
                continue;
            const std::optional<int> distance = templateDistance(*image, *letter->image, limits);
            // A letter that was learnt from this very chunk matches it perfectly and would only
            // confirm itself.
            if (distance && !(*distance == 0 && wasLearntFromThis(*letter))) keep({letter, *distance});
        }
    }

    bool wasLearntFromThis(const MpdRecord& letter) const {
        for (const Guess& reading : readingsOf(chunk))
            if (reading.marks & Mark::Learned && reading.source == &letter) return true;
        return false;
    }

    void keep(LetterMatch match) {
        // Letters with the same readings would fill the list without offering a choice. The nearer
        // one stays; at equal distance, the earlier.
        const auto same = std::ranges::find_if(
            matches, [&](const LetterMatch& other) { return haveSameReadings(*other.letter, *match.letter); });
        if (same != matches.end()) {
            if (same->distance <= match.distance) return;
            matches.erase(same);
        }
        matches.insert(std::ranges::upper_bound(matches, match.distance, {}, &LetterMatch::distance), match);
        if (matches.size() > mostMatches) matches.pop_back();
        // With 40, 90 and 150 kept, the limit is 150. If 60 comes in, 150 drops out and the limit
        // falls to 90.
        if (matches.size() == mostMatches) limits.acceptable = matches.back().distance;
    }
};

} // namespace

std::vector<LetterMatch> Mpd_FindMatches(SChunk& chunk, int furthest) {
    // Without pieces or raster there is nothing to make a template from. Otherwise the search may
    // leave a new template in the chunk, which callers use afterwards.
    if (!chunk.combs && !chunk.raster) return {};
    return Search(chunk, furthest).run();
}
