#include "lines/segmentation/ColumnProfiles.h"

#include "engine/Parameters.h"
#include "lines/segmentation/Lattice.h"

#include <algorithm>
#include <cstdint>

namespace {

using Columns = std::vector<int>;

// Every value becomes the mean of itself and its neighbours.
void Wc_SmoothProfile(Columns& profile, int first, int last) {
    const Columns raw = profile;
    for (int x = first + 1; x <= last - 1; ++x) {
        if (raw[x] < 0) continue;
        int sum = 0, count = 0;
        for (int near = x - 1; near <= x + 1; ++near) {
            if (raw[near] <= 0) continue;
            sum += raw[near];
            ++count;
        }
        profile[x] = count ? (2 * sum + count) / (2 * count) : 0;
    }
}

void Wc_ColumnProfiles(Lattice& lattice, int first, int last) {
    const ByteRaster& ink = lattice.ink;
    ColumnProfiles& profiles = lattice.profiles;
    const size_t width = size_t(ink.width);
    profiles.top.resize(width, -1);
    profiles.bottom.resize(width, -1);
    profiles.ink.resize(width, 0);
    profiles.marks.resize(width, CutMark::Neutral);
    for (Columns* profile : {&profiles.top, &profiles.bottom, &profiles.ink})
        std::fill(profile->begin() + first, profile->begin() + last + 1, -1);
    for (int y = 0; y < ink.height; ++y) {
        const uint8_t* row = ink.row(y);
        for (int x = first; x <= last; ++x) {
            if (!row[x]) continue;
            if (profiles.top[x] < 0) profiles.top[x] = y;
            profiles.bottom[x] = y;
            profiles.ink[x] = std::max(profiles.ink[x], 0) + 1;
        }
    }
    for (Columns* profile : {&profiles.top, &profiles.bottom, &profiles.ink}) Wc_SmoothProfile(*profile, first, last);
}

// Where the profile turns: its second difference at hills and valleys, 0 on slopes.
Columns Wc_ProfileTurns(const Columns& profile, int first, int last) {
    constexpr int reach = 3;
    Columns turns(profile.size());
    for (int x = first + reach; x <= last - reach; ++x) {
        if (std::any_of(profile.begin() + x - reach, profile.begin() + x + reach, [](int value) { return value < 0; }))
            continue;
        const int before = profile[x - 1] - profile[x - reach], after = profile[x + reach] - profile[x + 1];
        if (before * after < 0) turns[x] = profile[x - reach] - 2 * profile[x] + profile[x + reach];
    }
    return turns;
}

struct Turns {
    Columns top, bottom, ink; // above 0 where the ink becomes thinner
};

Turns turnsOf(const ColumnProfiles& profiles, int first, int last) {
    Turns turns{Wc_ProfileTurns(profiles.top, first, last), Wc_ProfileTurns(profiles.bottom, first, last),
                Wc_ProfileTurns(profiles.ink, first, last)};
    for (int& turn : turns.top) turn = -turn;
    return turns;
}

// Of neighbouring marks only the strongest stays.
void thinOut(Columns& marks, int first, int last) {
    for (int x = first; x <= last; ++x) {
        if (marks[x] <= 0) continue;
        const int begin = x;
        while (x <= last && marks[x]) ++x;
        const auto strongest = std::max_element(marks.begin() + begin, marks.begin() + x);
        const int strength = *strongest;
        std::fill(marks.begin() + begin, marks.begin() + x, int(CutMark::Neutral));
        *strongest = strength;
    }
}

// Columns through which a stroke runs. Beside a steep rise the contour turns without being one.
std::vector<bool> insideStrokes(const Lattice& lattice, const Turns& turns, int first, int last, int xHeight) {
    std::vector<bool> inside(turns.top.size());
    for (int x = first; x <= last; ++x) inside[x] = turns.top[x] < 0 || turns.bottom[x] < 0 || turns.ink[x] < 0;

    const int height = lattice.ink.height;
    const int steep = xHeight < 1 ? height / 4 : xHeight / 2, steepAboveX = std::min(height / 6, steep);
    const LineZone& xLine = lattice.zones.xLine;
    const bool knowsX = xLine.count && !readsPoorPrint();
    const Columns& top = lattice.profiles.top;
    for (int x = first + 1; x <= last - 1; ++x) {
        const bool isAboveX = knowsX && lattice.word.box.top + top[x] < xLine.high;
        if (top[x] - top[x - 1] <= steep && !(isAboveX && top[x + 1] - top[x - 1] > steepAboveX)) continue;
        for (int near = x; near >= first && inside[near]; --near) inside[near] = false;
        for (int near = x + 1; near <= last && inside[near]; ++near) inside[near] = false;
    }
    return inside;
}

}

void Wc_ColumnCutMarks(Lattice& lattice, int first, int last, bool isUpright) {
    Wc_ColumnProfiles(lattice, first, last);
    Columns& marks = lattice.profiles.marks;
    const Turns turns = turnsOf(lattice.profiles, first, last);

    const LineZone &xLine = lattice.zones.xLine, &baseline = lattice.zones.baseline;
    const int stroke = lattice.strokeMean;
    const int xHeight = xLine.count && baseline.count ? baseline.value - xLine.value + 1 : -1;
    const bool isNarrowPrint = xHeight > 0 && 2 * xHeight < 7 * stroke;
    if (xHeight > 0 && 2 * xHeight > 3 * (last - first + 1)) {
        std::fill(marks.begin() + first, marks.begin() + last + 1, int(CutMark::Avoid));
        return;
    }
    for (int x = first; x <= last; ++x) {
        if (lattice.profiles.ink[x] <= 0) continue;
        const int top = turns.top[x], bottom = turns.bottom[x], ink = turns.ink[x];
        if (top > 0 && bottom > 0 && ink > 0)
            marks[x] = top + bottom + ink;
        else if (xHeight > 0 && 10 * top > 8 * xHeight && 10 * ink > 2 * xHeight)
            marks[x] = top + ink;
    }
    thinOut(marks, first, last);

    const int margin = std::min((isNarrowPrint ? 3 : 5) * stroke / 2, last - first);
    std::fill(marks.begin() + first, marks.begin() + first + margin + 1, int(CutMark::Neutral));
    std::fill(marks.begin() + last - margin, marks.begin() + last + 1, int(CutMark::Neutral));
    if (isUpright) {
        for (int x = first; x <= last; ++x) marks[x] = std::min(marks[x], int(CutMark::Neutral));
    }
    if (lattice.isItalic) return;
    const std::vector<bool> inside = insideStrokes(lattice, turns, first, last, xHeight);
    for (int x = first; x <= last; ++x)
        if (inside[x]) marks[x] = CutMark::Avoid;
}
