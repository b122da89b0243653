#include "classify/DottedStem.h"

#include "imaging/rects/BoxSize.h"
#include "text/ChunkRuns.h"
#include "text/ReadingList.h"

#include <algorithm>
#include <cstring>
#include <span>
#include <vector>

namespace {

// The ink of a row, from its first column to the one after its last.
struct Row {
    int begin = 32767, end = 0, ink = 0;
    bool isBlank() const { return ink == 0; }
    int width() const { return end - begin; }
    bool isSolid() const { return ink == width(); }
};
using Rows = std::vector<Row>;

Rows rowsOf(const SChunk& chunk) {
    Rows rows(size_t(Box_Height(chunk.box)));
    forEachInkRun(chunk, [&](int y, int first, int last) {
        Row& row = rows[size_t(y - chunk.box.top)];
        row.begin = std::min(row.begin, first);
        row.end = std::max(row.end, last + 1);
        row.ink += last + 1 - first;
    });
    return rows;
}

// Asked for every path through a word, of blots as large as the page, too: one pixel of a row is enough.
bool hasBlankRow(const SChunk& chunk) {
    const ByteRaster* raster = chunk.raster;
    if (!raster) return std::ranges::any_of(rowsOf(chunk), &Row::isBlank);
    for (int y = 0; y < raster->height; ++y)
        if (std::all_of(raster->row(y), raster->row(y) + raster->width, [](uint8_t pixel) { return pixel == 0; }))
            return true;
    return raster->height < Box_Height(chunk.box);
}

struct Extent {
    int begin, end; // of rows, or of columns
    int size() const { return end - begin; }
};

int widthOf(const Rows& rows, Extent part) {
    int begin = 32767, end = 0;
    for (int y = part.begin; y < part.end; ++y) {
        begin = std::min(begin, rows[size_t(y)].begin);
        end = std::max(end, rows[size_t(y)].end);
    }
    return end - begin;
}

// A straight stroke that may lean, with serifs at its ends. A j has its hook on one side only.
bool isStem(const Rows& rows, Extent part) {
    const int margin = part.size() / 5 + 1;
    std::vector<int> widths;
    for (int y = part.begin + margin; y < part.end - margin; ++y) {
        if (!rows[size_t(y)].isSolid()) return false;
        widths.push_back(rows[size_t(y)].width());
    }
    if (widths.empty()) return false;
    const auto [thinnest, thickest] = std::ranges::minmax(widths);
    if (thickest > thinnest + std::max(thinnest / 2, 1) || 2 * thickest > part.size()) return false;

    // Twice the middle of rows, so that half columns count. The hook of a j turns away from the line of its stem.
    const auto middle = [&](int y) { return rows[size_t(y)].begin + rows[size_t(y)].end; };
    const int top = part.begin + margin, centre = (part.begin + part.end) / 2, foot = part.end - 1;
    const int lean = middle(top) - middle(centre);
    if (lean < -2 || 3 * lean > part.size()) return false;
    const int expectedFoot = middle(centre) - lean * (foot - centre) / (centre - top);
    return middle(foot) >= expectedFoot - std::max(thickest / 2, 2);
}

bool isDottedStem(const SChunk& chunk) {
    const Rows rows = rowsOf(chunk);
    const int height = int(rows.size());
    int dotEnd = 0, stemBegin;
    while (dotEnd < height && !rows[size_t(dotEnd)].isBlank()) ++dotEnd;
    for (stemBegin = dotEnd; stemBegin < height && rows[size_t(stemBegin)].isBlank();) ++stemBegin;
    const Extent dot{0, dotEnd}, stem{stemBegin, height};
    constexpr int lowestStem = 6;
    if (stem.size() < lowestStem || 2 * dot.size() > stem.size() || 2 * (stemBegin - dotEnd) > stem.size())
        return false;
    if (!isStem(rows, stem)) return false;

    const int dotWidth = widthOf(rows, dot), stroke = rows[size_t((stemBegin + height) / 2)].width();
    const bool isRound = dotWidth <= 2 * dot.size() && dot.size() <= 2 * dotWidth && dotWidth <= 2 * stroke;
    const int dotMiddle = rows[size_t(dotEnd / 2)].begin + rows[size_t(dotEnd / 2)].end;
    const Row& top = rows[size_t(stemBegin + stem.size() / 4)];
    return isRound && std::abs(dotMiddle - top.begin - top.end) <= 2 * stroke + 2;
}

// Else a lexicon that knows "1" but not "i" would take the 1.
void dropUndotted(SChunk& chunk) {
    for (Guess* guess = nullptr; Sc_NextGuess(&chunk, guess);)
        if (isOneCharacter(*guess) && std::strchr("Il1", guess->name[0])) Sc_DeleteGuess(&chunk, guess);
}

// Pictures of an i whose dot ran into its stem teach that bare strokes are an i, too. As an l they read as well.
void preferUndotted(SChunk& chunk) {
    constexpr int same = 10;
    if (!lacksDot(chunk)) return;
    Guess* dotted = chunk.guesses;
    Guess* bare = Lex_FindGuessByName(&chunk, "l");
    if (!bare || bare->score + same < dotted->score) return;
    Lex_SetGuessScore(bare, dotted->score);
    Lex_SetGuessScore(dotted, dotted->score - 1);
    Sc_SortGuesses(&chunk);
}

}

int Cls_ReadDottedStem(SChunk* chunk) {
    constexpr int sure = 700;
    preferUndotted(*chunk);
    const bool isNarrow = 3 * Box_Width(chunk->box) <= 2 * Box_Height(chunk->box);
    if (!isNarrow || !Lang_CharIsEnabled('i') || !isDottedStem(*chunk)) return bestScore(*chunk);
    dropUndotted(*chunk);
    const Guess* known = Lex_FindGuessByName(chunk, "i");
    if (known && known == chunk->guesses && known->score >= sure) return known->score;
    const int score = std::min(std::max(bestScore(*chunk) + 1, sure), 1000);
    const CodePair pair = known ? known->codePair : CodePair{};
    Lex_InsertGuess(chunk, "i", &pair, score, known ? known->evidence : uint32_t(Evidence::Matcher));
    return bestScore(*chunk);
}

bool lacksDot(const SChunk& chunk) {
    const Guess* best = chunk.guesses;
    if (!best || !Lex_IsSingleChar(best) || (best->name[0] != 'i' && best->name[0] != 'j')) return false;
    return !hasBlankRow(chunk);
}

bool isEvenStroke(const SChunk& chunk) {
    const Rows rows = rowsOf(chunk);
    if (rows.size() < 3 || !std::ranges::all_of(rows, &Row::isSolid)) return false;
    const auto [thinnest, thickest] = std::ranges::minmax(std::span(rows).subspan(1, rows.size() - 2), {}, &Row::width);
    return 5 * thinnest.width() >= 4 * thickest.width();
}
