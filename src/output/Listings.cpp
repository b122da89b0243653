#include "output/Listings.h"

#include "format/FormatRecords.h"
#include "output/PageUnits.h"
#include "pagetext/FontTable.h"
#include "text/Signs.h"

#include <algorithm>
#include <climits>
#include <cmath>
#include <complex>

namespace {

bool isTyped(const PageLine* line) { return Fa_Font(line->formatFont).pitch != variablePitch; }

// Those of its block, or typed ones among others. Where most are typed, a few short ones may not show it.
std::vector<PageLine*> typedLinesFrom(PageLine& first) {
    const PageLine* above = Fa_PrevLine(&first);
    if (above && isTyped(above)) return {};
    std::vector<PageLine*> lines;
    for (PageLine* line = &first; line; line = Fa_NextLine(line)) lines.push_back(line);
    const bool areAll = !above && 4 * std::ranges::count_if(lines, isTyped) >= 3 * std::ssize(lines);
    if (!areAll) lines.erase(std::ranges::find_if_not(lines, isTyped), lines.end());
    return lines;
}

// The ink of an I or a stop is narrower than its place, but stands in the middle of it.
double startOfWord(const LineWord& word, double pitch) {
    return (word.left + word.right - (word.lastChar - word.firstChar + 1) * pitch) / 2;
}

template<class Visit> void forEachWord(const PageLine& line, Visit visit) {
    LineWord word = firstWordOf(line);
    do visit(word);
    while (moveToNextWord(line, word));
}

bool areOfOneSize(const std::vector<PageLine*>& lines) {
    const auto sizeOf = [](const PageLine* line) { return Fa_Font(line->formatFont).pointSize; };
    const auto [smallest, largest] = std::ranges::minmax(lines, {}, sizeOf);
    return 3 * sizeOf(largest) <= 4 * sizeOf(smallest);
}

// "# =====" is a comment.
bool haveLeaders(const std::vector<PageLine*>& lines) {
    return std::ranges::any_of(lines, [](const PageLine* line) {
        const WhiteMarkup* gap = line->markup.first;
        while (gap && (!gap->leader[0] || gap->leader[0] == '=')) gap = gap->next;
        return gap;
    });
}

// Some lines stand below each other by chance, but hardly ever in three columns.
bool areInColumns(const std::vector<PageLine*>& lines) {
    const TabSetArray* tables = lines[0]->block->tabSets;
    if (!tables) return false;
    int inColumns = 0;
    for (const TabSet* table : tables->sets) {
        const int first = std::max(table->firstLine->index, lines.front()->index),
                  last = std::min(table->lastLine->index, lines.back()->index);
        if (first <= last && table->entries.size() > 2) return true;
        inColumns += std::max(last - first + 1, 0);
    }
    return 3 * inColumns >= 2 * int(lines.size());
}

bool areEndedByWriter(const std::vector<PageLine*>& lines) {
    const auto goesOn = [](const PageLine* line) {
        return !(line->formatFlags & (FormatFlag::NotText | FormatFlag::EndsParagraph));
    };
    return 10 * std::ranges::count_if(lines, goesOn) <= std::ssize(lines);
}

// Where the places begin: most words agree, though some letters lean to a side of theirs.
double startOfPlaces(const std::vector<PageLine*>& lines, double pitch) {
    std::complex<double> sum;
    for (const PageLine* line : lines)
        forEachWord(*line,
                    [&](const LineWord& word) { sum += std::polar(1.0, 2 * M_PI * startOfWord(word, pitch) / pitch); });
    return std::arg(sum) * pitch / (2 * M_PI);
}

} // namespace

// Blanks may be narrower than letters, and a line may be set in by half a place: so each word is placed by the one
// before.
std::vector<int> Listing::placesOf(const PageLine& line) const {
    std::vector<int> places;
    double start = left;
    int place = 0;
    forEachWord(line, [&](const LineWord& word) {
        const double next = startOfWord(word, pitch);
        const int length = word.lastChar - word.firstChar + 1;
        place += std::max(int(std::lround((next - start) / pitch)), int(word.gapBefore != nullptr));
        places.push_back(place);
        place += length;
        start = next + length * pitch;
    });
    return places;
}

Listing listingFrom(PageLine& firstLine) {
    constexpr size_t fewest = 5;
    Listing listing{.lines = typedLinesFrom(firstLine)};
    const std::vector<PageLine*>& lines = listing.lines;
    if (lines.size() < fewest || !areOfOneSize(lines) || !areEndedByWriter(lines) || areInColumns(lines) ||
        haveLeaders(lines))
        return {};
    std::vector<int> widths;
    for (const PageLine* line : lines) widths.push_back(Fa_Font(line->formatFont).width);
    listing.pitch = lowerMedian(widths) / 100.0;
    listing.left = startOfPlaces(lines, listing.pitch);
    int first = INT_MAX;
    for (const PageLine* line : lines) first = std::min(first, listing.placesOf(*line)[0]);
    listing.left += first * listing.pitch;
    return listing;
}

void straightenMarks(const Listing& listing) {
    for (const PageLine* line : listing.lines)
        for (int i = line->firstChar; i <= line->lastChar; i++) {
            PageChar& character = line->block->chars[size_t(i)];
            character.code = uint8_t(Sign::straightForm(character.code));
        }
}
