#include "lines/segmentation/CandidateReading.h"

#include "fragments/PageLimits.h"
#include "imaging/rects/BoxSize.h"
#include "lines/chunking/TwinMarks.h"
#include "lines/segmentation/Candidates.h"
#include "text/ReadingList.h"
#include "text/TextLine.h"

#include <algorithm>
#include <string_view>

namespace {

constexpr int weak = 200;
constexpr char unread[] = {CharCode::WordFiller, 0};

void addWeakly(SChunk& chunk, const char* name) { Lex_InsertGuess(&chunk, name, nullptr, weak, Evidence::Placement); }

bool isStroke(const Guess* guess) {
    return guess && isOneCharacter(*guess) && Lang_CharHasAttr(guess->name[0], Look::SingleStroke);
}

void addMark(SChunk& chunk) {
    const int height = Box_Height(chunk.box), width = Box_Width(chunk.box);
    if (2 * height > 3 * width)
        addWeakly(chunk, ",");
    else if (2 * height > width)
        addWeakly(chunk, ".");
}

// Small ink at the baseline may be a point or a comma; any other ink as thin as a stroke is perhaps no character.
void Wc_AdjustReadings(const Lattice& lattice, const Candidate& candidate) {
    const LineZone &xLine = lattice.zones.xLine, &baseline = lattice.zones.baseline;
    if (!xLine.count || !baseline.count) return;
    SChunk& chunk = *candidate.chunk;
    const int height = Box_Height(chunk.box), width = Box_Width(chunk.box), xHeight = baseline.value - xLine.value;
    const int stroke = lattice.strokeMean, least = pageLimits().smallestRuleWidth, last = lattice.lastIndex();
    const bool isAtBase =
        chunk.box.top >= baseline.value - 3 * xHeight / 10 && chunk.box.bottom <= baseline.value + 4 * xHeight / 10;
    if (stroke > 1 && width < std::max(least, stroke)) {
        if (candidate.start->index != 0 && 10 * height > 8 * xHeight) return;
        if (candidate.end->index >= last - 1 && isAtBase)
            addMark(chunk);
        else if (bestScore(chunk) < readsWell || !(isStroke(chunk.guesses) || isQuoteStroke(chunk)))
            addWeakly(chunk, unread);
    } else if (width <= 2 * std::max(stroke, least) && candidate.end->index == last && isAtBase) {
        addMark(chunk);
    }
}

// A speck of a few pixels is no apostrophe where strokes are thick.
void Wc_UnreadTinyQuote(const Lattice& lattice, SChunk& chunk) {
    constexpr std::string_view quotes = "'`\x92";
    constexpr int thinStroke = 3, speck = 8;
    const TextLine* line = lattice.word.line;
    if (!line || line->groupStats.strokeWidth <= thinStroke || !chunk.guesses) return;
    const bool isQuote = quotes.find(char(chunk.guesses->name[0])) != quotes.npos;
    if (!isQuote || Box_Width(chunk.box) * Box_Height(chunk.box) >= speck) return;
    Sc_FreeGuesses(&chunk);
    addWeakly(chunk, unread);
}

// The reading is part of a character that goes on beyond a cut: then the wider candidate is to be read.
void Wc_CheckSpecialReadings(Lattice& lattice, const Candidate& candidate) {
    constexpr uint32_t wantsMore = Chunk::WantsRight | Chunk::WantsLeft;
    SChunk& chunk = *candidate.chunk;
    if (!(chunk.flags & wantsMore) || !chunk.guesses) return;
    const LineZone& xLine = lattice.zones.xLine;
    if (xLine.count && chunk.box.top < xLine.bandTop && isStroke(chunk.guesses)) {
        chunk.flags &= ~wantsMore;
        return;
    }
    const CutPosition &start = *candidate.start, &end = *candidate.end;
    const bool isToRight = chunk.flags & Chunk::WantsRight;
    if ((isToRight ? end : start).crossesInk()) {
        Lex_SetGuessScore(chunk.guesses, 0);
        Sc_SortGuesses(&chunk);
    }
    Candidate* wider = nullptr;
    if (isToRight && end.index < lattice.lastIndex()) wider = findCandidate(start, lattice.position(end.index + 1));
    if (!isToRight && start.index > 0) wider = findCandidate(lattice.position(start.index - 1), end);
    if (wider && !wider->isClassified) lattice.agenda.Wc_QueueClassify(wider, urgent);
}

// Two strokes that end at the cut are not the open side of a bracket.
void Wc_DropBracketReadings(const Lattice& lattice, const Candidate& candidate) {
    constexpr std::string_view openLeft = ">)}]", openRight = "<({[C";
    constexpr int severalStrokes = 2;
    if (lattice.mergeClass >= 2) return;
    const bool cutsLeft = candidate.start->crossingRuns >= severalStrokes,
               cutsRight = candidate.end->crossingRuns >= severalStrokes;
    SChunk& chunk = *candidate.chunk;
    for (Guess* guess = nullptr; Sc_NextGuess(&chunk, guess);) {
        const char code = char(guess->name[0]);
        if (!isOneCharacter(*guess)) continue;
        if ((cutsLeft && openLeft.find(code) != openLeft.npos) || (cutsRight && openRight.find(code) != openRight.npos))
            Sc_DeleteGuess(&chunk, guess);
    }
}

// The first ink column of a row, or the raster's width.
int leftEdge(const ByteRaster& raster, int y) {
    const uint8_t* row = raster.row(y);
    return int(std::find_if(row, row + raster.width, [](uint8_t pixel) { return pixel != 0; }) - row);
}

// An A that has lost its right leg to the next letter looks like a P, but what is left of it leans.
void readLeaningP(const Lattice& lattice, SChunk& chunk) {
    if (lattice.isItalic || !(chunk.flags & Chunk::RightCutInInk) || !chunk.raster) return;
    const ByteRaster& raster = *chunk.raster;
    constexpr int fewestRows = 10;
    if (raster.height < fewestRows) return;
    const int upper = leftEdge(raster, raster.height / 5), middle = leftEdge(raster, raster.height / 2),
              lower = leftEdge(raster, 4 * raster.height / 5);
    if (upper <= middle || middle <= lower || 4 * (upper - lower) < raster.width) return;
    if (chunk.guesses && isOneCharacter(*chunk.guesses) && chunk.guesses->name[0] == 'P')
        Lex_SetGuessCode(chunk.guesses, 'A');
}

}

void Wc_CheckCutReadings(Lattice& lattice, const Candidate& candidate) {
    Wc_AdjustReadings(lattice, candidate);
    Wc_UnreadTinyQuote(lattice, *candidate.chunk);
    Wc_CheckSpecialReadings(lattice, candidate);
    readLeaningP(lattice, *candidate.chunk);
    if (bestScore(*candidate.chunk) > 0) Wc_DropBracketReadings(lattice, candidate);
}
