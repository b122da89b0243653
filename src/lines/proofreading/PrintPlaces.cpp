/*
 * Finds bands of print, the stretches of columns in them and the rows of their letters from counts
 * of ink alone. Counts per row or column form a profile, and extentsAbove turns it into runs that
 * exceed a threshold. Most thresholds are fractions of the usual ink of a row, so they follow the
 * width and density of the print.
 */
#include "lines/proofreading/PrintPlaces.h"

#include "imaging/rects/BoxSize.h"

#include <algorithm>
#include <iterator>
#include <span>

namespace {

using Profile = std::vector<int>;

Profile inkOfRows(const ZoneInk& ink, const Box& box) {
    Profile rows;
    for (int y = box.top; y <= box.bottom; ++y) rows.push_back(ink.count(y, box.left, box.right));
    return rows;
}

Profile inkOfColumns(const ZoneInk& ink, const Box& box) {
    Profile columns(size_t(Box_Width(box)));
    std::vector<uint8_t> pixels(columns.size());
    for (int y = box.top; y <= box.bottom; ++y) {
        if (!ink.count(y, box.left, box.right)) continue;
        std::ranges::fill(pixels, 0);
        ink.copy(y, box.left, box.right, pixels.data());
        for (size_t x = 0; x < columns.size(); ++x) columns[x] += pixels[x];
    }
    return columns;
}

struct Extent {
    int first, last;
};

// Of the places that have more than `least`; what lies at most `widestGap` apart is one.
std::vector<Extent> extentsAbove(const Profile& profile, int least, int widestGap) {
    std::vector<Extent> extents;
    for (int i = 0; i < std::ssize(profile); ++i) {
        if (profile[size_t(i)] <= least) continue;
        // With a widest gap of 3, ink at 10 and 14 is one extent, at 10 and 15 two. With 0, a
        // single poor place parts them.
        if (extents.empty() || i - extents.back().last - 1 > widestGap) extents.push_back({i, i});
        extents.back().last = i;
    }
    return extents;
}

// Of a row through the letters' bodies. A line that strikes them out has far more.
int usualInk(Profile rows) {
    std::erase(rows, 0);
    if (rows.empty()) return 0;
    // Seven tenths up the sorted rows that have ink: of 20, the one at index 14. Empty rows are
    // left out first, or white space would pull it down.
    const auto usual = rows.begin() + std::ssize(rows) * 7 / 10;
    std::ranges::nth_element(rows, usual);
    return *usual;
}

// Rulings and dashes above and below the letters, and what stands beside them in all rows. Serifs have as much ink in
// their rows, but no white parts them from their letters.
void leaveOutFrame(Profile& rows) {
    const int usual = usualInk(rows);
    const std::vector<Extent> parts = extentsAbove(rows, usual / 2, 0);
    const auto isRuling = [&](const Extent& part) {
        const auto from = rows.begin() + part.first, to = rows.begin() + part.last + 1;
        // Thinner than an eighth of all rows, yet denser than a usual one.
        return 8 * (to - from) < std::ssize(rows) && *std::max_element(from, to) > usual;
    };
    const auto emptiestBetween = [&](const Extent& above, const Extent& below) {
        return std::min_element(rows.begin() + above.last, rows.begin() + below.first);
    };
    if (parts.size() < 2) return;
    const auto first = isRuling(parts.front()) ? emptiestBetween(parts[0], parts[1]) : rows.begin();
    const auto end = isRuling(parts.back()) ? emptiestBetween(parts.end()[-2], parts.back()) : rows.end();
    if (first == rows.begin() && end == rows.end()) return;
    // Even the emptiest remaining row holds this much, so it's taken for what stands beside the
    // letters and subtracted from all of them.
    const int beside = *std::min_element(first, end);
    std::fill(rows.begin(), first, 0);
    std::fill(end, rows.end(), 0);
    for (int& row : std::span(first, end)) row -= beside;
}

}

std::vector<Box> bandsIn(const ZoneInk& ink, const Box& area) {
    constexpr int widestStreak = 3; // rows
    const Profile rows = inkOfRows(ink, area);
    std::vector<Box> bands;
    for (const auto [first, last] : extentsAbove(rows, usualInk(rows) / 10, widestStreak))
        bands.push_back({.left = area.left, .top = area.top + first, .right = area.right, .bottom = area.top + last});
    return bands;
}

std::vector<Box> stretchesIn(const ZoneInk& ink, const Box& band) {
    const int height = Box_Height(band);
    Profile columns = inkOfColumns(ink, band);
    for (const auto [first, last] : extentsAbove(columns, 0, 0)) // a dash is as thin as a speck, but longer
        if (2 * (last - first) >= height) std::fill(&columns[size_t(first)], &columns[size_t(last)] + 1, height);
    std::vector<Box> stretches;
    for (const auto [first, last] : extentsAbove(columns, height / 12, 2 * height))
        stretches.push_back(
            {.left = band.left + first, .top = band.top, .right = band.left + last, .bottom = band.bottom});
    return stretches;
}

Box letterRowsOf(const ZoneInk& ink, const Box& box) {
    Profile rows = inkOfRows(ink, box);
    leaveOutFrame(rows);
    const int usual = usualInk(rows), all = Box_Height(box);
    // Without usual ink the extents below could be empty, and front() needs one.
    if (!usual) return box;
    // The gap allowed is the whole height, so there is one extent. If 40 is usual, the top row
    // needs more than 2 and the bottom row more than 18, which sparse descenders seldom reach.
    return {.left = box.left,
            .top = box.top + extentsAbove(rows, usual / 16, all).front().first,
            .right = box.right,
            .bottom = box.top + extentsAbove(rows, 9 * usual / 20, all).front().last};
}
