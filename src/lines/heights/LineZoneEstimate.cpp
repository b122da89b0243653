/*
 * Estimates the rows of a word's four lines, those of capitals, small letters, baseline and
 * descenders, and the bands in which letters may meet them. Ln_EstimateZones observes the chunks,
 * settles on which line each edge lies, fills in missing lines and then sets the bands; each step
 * needs the zones the one before left. Ln_EstimateZonesFor takes the lines from a line estimate
 * instead and shares the last two steps. Ln_MarkShifted judges one chunk against finished zones.
 * Rows count downward, so a higher line has the smaller value.
 */
#include "lines/heights/LineZonePass.h"

#include "classify/referencelines/ChunkLines.h"
#include "classify/referencelines/ReferenceLines.h"
#include "engine/Parameters.h"
#include "imaging/rects/BoxSize.h"
#include "lines/heights/ZoneReadings.h"
#include "text/ChunkReadings.h"
#include "text/Ranges.h"
#include "text/Signs.h"

#include <algorithm>
#include <cstdlib>

namespace {

constexpr uint32_t topLines = Shape::TopCap | Shape::TopX, bottomLines = Shape::OnBase | Shape::Descends;

int middle(const LineZone& zone) { return (zone.low + zone.high) / 2; }

void include(LineZone& zone, int row) {
    zone.low = std::min(zone.low, row);
    zone.high = std::max(zone.high, row);
}

// Size keeps the greatest height seen; callers pass 0 where height doesn't matter.
void collect(LineZone& zone, int row, int height) {
    include(zone, row);
    ++zone.count;
    zone.size = std::max(zone.size, height);
}

void setRange(LineZone& zone, int value, int around) {
    zone.value = value;
    zone.low = value - around;
    zone.high = value + around;
}

// The count of 1 makes a derived line pass for a known one in the steps that follow.
void makeLine(LineZone& zone, int value, int around) {
    setRange(zone, value, around);
    zone.count = 1;
}

// Old-style 3, 4, 5, 7 and 9 hang below the line, but aren't small as those below H and O.
bool isOldFigure(const SChunk& chunk, const Guess& guess, const WordChunk& word) {
    // It must have at least seven eighths of the tallest character's height: 28 rows of 32.
    return isOneOf("34579", guess.name[0]) && 8 * topToBottom(chunk.box) >= 7 * tallestCharacter(word);
}

// Letters that stand higher or lower than the line says: superscripts and the like.
void checkShift(SChunk& chunk, Guess& guess, uint32_t shape, const WordChunk& word, const WordMeasure& measure,
                bool afterShifted) {
    // Old marks go first, so that each early return leaves the guess as not shifted.
    guess.marks &= ~(Mark::Raised | Mark::Lowered);
    if (measure.quality == 0 || !startsWith(guess, Char::Shifts)) return;
    const bool digit = startsWith(guess, Char::Digit);
    // A letter is judged only if its bottom lies above the baseline by more than the usual spread;
    // digits are judged wherever they stand.
    if (!digit && (!startsWith(guess, Char::Letter) || measure.baseline - chunk.box.bottom <= measure.spread)) return;
    if (startsWith(guess, Char::Sign) && !afterShifted) return;
    const bool hasTop = shape & topLines && !(shape & Shape::TopBelowX);
    const bool hasBottom = shape & bottomLines && !(shape & Shape::AboveBase);
    if (!hasTop && !hasBottom) return;

    // The mean of the x-height and the chunk's own height. The limit is nine sixteenths of it, so
    // small and large characters are held to a like measure.
    const int size = (measure.baseline - measure.xLine - chunk.box.top + chunk.box.bottom) / 2;
    const int limit = size / 16 + size / 2;
    const int above = shape & bottomLines ? measure.baseline - chunk.box.bottom : 0;
    // Adds the displacements of both edges. With the x line at 70 and the baseline at 100, a digit
    // from 55 to 75 has a size of 25, a limit of 13 and a shift of 25 + 15 = 40: raised. One from
    // 60 to 100 has a shift of 10 against a limit of 19 and stays.
    const int shift = above + (shape & topLines ? measure.xLine - chunk.box.top : 0);
    // A raised character must also start near the top of the word.
    const bool isRaised = shift > limit && chunk.box.top - word.box.top < std::max(measure.fifth, 0);
    const bool isLowered = -shift > limit && (word.box.bottom < chunk.box.bottom || above < measure.fifth);
    if (isOldFigure(chunk, guess, word)) {
        // An old-style figure with a fifth of its height below the baseline is in its normal
        // place, so it isn't marked.
        const bool hangs = isLowered || 5 * (chunk.box.bottom - measure.baseline) >= topToBottom(chunk.box);
        if (hangs) return;
    }
    if (!isRaised && !isLowered) return;
    guess.marks |= isRaised ? Mark::Raised : Mark::Lowered;
    // The mark belongs to the guess, the flag to the whole chunk: one shifted reading is enough to
    // set it.
    chunk.flags |= Chunk::Shifted;
}

struct Observations {
    LineZones& zones;
    // Starts with all bits set and loses those that a measured chunk lacks.
    uint32_t common = Shape::Top | Shape::Bottom; // Shape bits that all measured characters share
    bool allMeasured = true;
    bool tellsLine = false; // not so "»."
};

void measureChunk(const SChunk& chunk, uint32_t shape, Observations& seen) {
    LineZones& zones = seen.zones;
    const Guess& best = *chunk.guesses;
    const int top = Ln_ChunkTop(best, chunk), bottom = chunk.box.bottom, height = bottom - top;
    seen.common &= shape;
    collect(zones.tops, top, height);
    // The shape joins the bits of the readings that count, so it equals one line only where they
    // agree. Ambiguous chunks add to the tops but to neither line.
    if ((shape & Shape::Top) == Shape::TopCap) collect(zones.capLine, top, height);
    if ((shape & Shape::Top) == Shape::TopX) collect(zones.xLine, top, height);
    if (startsWith(best, Char::Letter | Char::Digit)) collect(zones.letterTops, top, height);

    // The bottoms keep the least height where the tops keep the greatest; resolveEdge works with
    // the difference. It is written back after collect, which would keep the larger.
    const int leastHeight = std::min(zones.bottoms.size, height);
    collect(zones.bottoms, bottom, 0);
    zones.bottoms.size = leastHeight;
    if ((shape & Shape::Bottom) == Shape::OnBase) collect(zones.baseline, bottom, 0);
    if ((shape & Shape::Bottom) == Shape::Descends) collect(zones.descender, bottom, height);
}

void observe(WordChunk& word, Observations& seen) {
    const WordMeasure measure = Ln_MeasureWord(word);
    const int letterHeight = metricsOf(word).charHeight, leastHeight = letterHeight - letterHeight / 8 - 1;
    bool afterShifted = false, afterNumber = false;
    for (SChunk* chunk = word.schunks; chunk; chunk = chunk->next) {
        // Flags of an earlier run must go, since Shifted decides below whether the chunk is
        // measured.
        chunk->flags &= ~(Chunk::Shifted | Chunk::ZonesApplied);
        if (!chunk->guesses) continue;
        Guess& best = *chunk->guesses;
        uint32_t shape = shapeOf(best);
        checkShift(*chunk, best, shape, word, measure, afterShifted);
        // In a numeric word a digit is taken at its word, and its other readings don't blur the
        // shape.
        const bool isSureDigit = word.passFlags & Pass::Numeric && startsWith(best, Char::Digit);
        for (Guess* guess = isSureDigit ? nullptr : best.next; guess; guess = guess->next) {
            // A degree sign makes sense only after a number; elsewhere it would add its raised
            // shape to the chunk's.
            if (guess->name[0] == Sign::Degree && !afterNumber) continue;
            shape |= shapeOf(*guess);
            checkShift(*chunk, *guess, shapeOf(*guess), word, measure, afterShifted);
        }
        // A low chunk is left out only if some reading may float between the lines. With a letter
        // height of 32 the least height is 27.
        const bool isTallEnough =
            chunk->box.bottom - chunk->box.top >= leastHeight || !(shape & (Shape::TopBelowX | Shape::AboveBase));
        const bool isMeasured =
            isTallEnough && !(chunk->flags & Chunk::Shifted) && shape & topLines && shape & bottomLines;
        if (isMeasured) measureChunk(*chunk, shape, seen);
        seen.tellsLine |= isMeasured && !hangsFreely(best);
        seen.allMeasured = seen.allMeasured && isMeasured && !(chunk->flags & Chunk::Stacked);
        // Both describe the chunk before the next one. A chunk without guesses leaves them as they
        // were.
        afterShifted = chunk->flags & Chunk::Shifted;
        afterNumber = startsWith(best, Char::FollowsDigit | Char::Numeric);
    }
}

// One edge of the letters, top or bottom: all of it, and the two lines on which it may lie.
struct Edge {
    // `first` is the upper of the two lines: capitals before small letters, baseline before
    // descenders.
    const LineZone& all;
    LineZone &first, &second;
    uint32_t mask, firstShape, secondShape;
    bool isTop;
};

// The chosen line takes over the whole edge, count and size included, in place of what it had
// gathered itself.
void giveBand(const Edge& edge, bool toFirst, bool blocksOther) {
    const LineZone all = edge.all;
    (toFirst ? edge.first : edge.second) = all;
    if (blocksOther) (toFirst ? edge.second : edge.first).blocked = true;
}

// A letter of a known neighbour on the same height tells the line. The Shape bits, or 0.
uint32_t lineOfNeighbours(const WordChunk& word, const Edge& edge) {
    const auto find = [&](const WordChunk& other) -> uint32_t {
        // Only words in the lexicon serve as witnesses, as their letters are more likely to be
        // read rightly.
        if (!(other.passFlags & Pass::InLexicon)) return 0;
        for (const SChunk& chunk : chunksOf(other)) {
            if (!chunk.guesses || !isOneCharacter(*chunk.guesses)) continue;
            const int row = edge.isTop ? Ln_ChunkTop(*chunk.guesses, chunk) : chunk.box.bottom;
            const uint32_t shape = shapeOf(*chunk.guesses) & edge.mask;
            const bool isTelling = shape == edge.firstShape || shape == edge.secondShape;
            // The letter must stand within the rows of this word's edge, and its shape must name
            // just one of the two lines.
            if (isTelling && row >= edge.all.low && row <= edge.all.high) return shape;
        }
        return 0;
    };
    // The nearest word before is asked first; those after the word come only when none before
    // gives an answer.
    for (const WordChunk* other = word.prev; other; other = other->prev) {
        if (const uint32_t shape = find(*other)) return shape;
    }
    for (const WordChunk* other = word.next; other; other = other->next) {
        if (const uint32_t shape = find(*other)) return shape;
    }
    return 0;
}

// Puts an edge whose letters stand at one height on one of its lines. A shape common to all or a
// majority of clear letters decides, then the neighbours. If they are silent too, both lines get
// the band and the answer is false.
bool resolveBand(const WordChunk& word, const Edge& edge, uint32_t common, bool blocksOther, bool isNarrow) {
    const uint32_t shape = common & edge.mask;
    const int lead = edge.first.count - edge.second.count;
    if (shape == edge.firstShape || lead > 0) {
        giveBand(edge, true, blocksOther);
        return true;
    }
    if (shape == edge.secondShape || lead < 0) {
        giveBand(edge, false, blocksOther);
        return true;
    }
    const uint32_t known = isNarrow ? lineOfNeighbours(word, edge) : 0;
    if (known) {
        giveBand(edge, known == edge.firstShape, true);
        return true;
    }
    giveBand(edge, true, false);
    giveBand(edge, false, false);
    return false;
}

// Letters of two heights: their outermost ones stand on the two lines.
void splitBand(const Edge& edge, const LineZones& zones, int tolerance) {
    const LineZone& letters = zones.letterTops;
    // Without letters or digits the outermost rows become the two lines, unless both lines were
    // already seen clearly apart.
    if (letters.count == 0) {
        const bool areApart =
            edge.first.count && edge.second.count && middle(edge.second) - middle(edge.first) > tolerance;
        if (areApart) return;
        edge.first.low = edge.first.high = edge.all.low;
        edge.second.low = edge.second.high = edge.all.high;
        ++edge.first.count;
        ++edge.second.count;
        return;
    }
    const int spread = letters.high - letters.low;
    // Tops must differ by an eighth to a half of the letter size, 5 to 20 rows at 40, to pass for
    // capitals and small letters. Bottoms are not split this way.
    if (!edge.isTop || spread < letters.size / 8 || spread > letters.size / 2) return;
    include(edge.second, letters.high);
    // Small letters are lower than the tallest by the distance of the tops: 40 less 10 gives 30.
    edge.second.size = std::max(edge.second.size, letters.size - spread);
    include(edge.first, letters.low);
    edge.first.count = std::max(edge.first.count, 1);
    edge.second.count = std::max(edge.second.count, 1);
}

bool resolveEdge(const WordChunk& word, const Edge& edge, const Observations& seen, bool resolve) {
    if (edge.all.count == 0) return false;
    const LineZones& zones = seen.zones;
    // An eighth of the greatest height, rounded: 40 rows give a tolerance of 5, and 4 for `less`.
    const int tolerance = (zones.tops.size + 4) / 8, less = tolerance - 1;
    const int spread = edge.all.high - edge.all.low;
    int difference = zones.tops.size - zones.bottoms.size;
    // Letters of like height whose edges lie far apart must be standing on different lines. The
    // raised difference lets the spread decide, so the edge is split.
    if (difference <= less && spread > tolerance) difference = 2 * tolerance;
    const int distance = std::min(spread, difference);
    if (distance <= tolerance) {
        // The other line is ruled out only if the caller wants it, every chunk was measured and
        // the edges lie closely together.
        const bool blocksOther = resolve && seen.allMeasured && distance < less;
        return resolveBand(word, edge, seen.common, blocksOther, spread <= less);
    }
    splitBand(edge, zones, less);
    return edge.first.count || edge.second.count;
}

bool resolveZones(const WordChunk& word, const Observations& seen, bool resolve) {
    LineZones& zones = seen.zones;
    const Edge top{zones.tops, zones.capLine, zones.xLine, Shape::Top, Shape::TopCap, Shape::TopX, true};
    const Edge bottom{zones.bottoms,   zones.baseline, zones.descender, Shape::Bottom, Shape::OnBase,
                      Shape::Descends, false};
    // Both edges are resolved before the results are joined; a short circuit would leave the
    // bottom lines unfilled.
    const bool hasTop = resolveEdge(word, top, seen, resolve), hasBottom = resolveEdge(word, bottom, seen, resolve);
    return hasTop && hasBottom;
}

void widenIfSingle(LineZone& zone, int around) {
    // The middle is rounded, so this also catches a range of two rows: 10 to 11 has the middle 10.
    if (zone.low == zone.value || zone.high == zone.value) setRange(zone, zone.value, around);
}

// Gives every line a value; a missing one is made from its neighbour.
void finishZones(LineZones& zones) {
    LineZone &cap = zones.capLine, &x = zones.xLine, &base = zones.baseline, &descender = zones.descender;
    for (LineZone* zone : {&zones.tops, &cap, &x, &base, &descender, &zones.bottoms, &zones.letterTops}) {
        if (zone->count) zone->value = middle(*zone);
    }
    // Taken before any line is made up, so that both missing lines come from the same height. With
    // x at 70 and base at 100 the quarter is 7, which puts the capitals at 63 and the descenders
    // at 107.
    const int height = (base.count ? base : descender).value - (x.count ? x : cap).value;
    const int around = std::max((height + 8) / 16, 1), quarter = height / 4;
    if (!cap.count && x.count)
        makeLine(cap, x.value - quarter, around);
    else if (!x.count && cap.count)
        makeLine(x, cap.value + std::max(quarter, 4), around);
    if (!base.count && descender.count)
        makeLine(base, descender.value - quarter, around);
    else if (!descender.count && base.count)
        makeLine(descender, base.value + quarter, around);

    // In poor print the ranges stay as they were seen.
    if (readsPoorPrint()) return;
    const int topRange = std::max(1, (x.value - cap.value + 2) / 4);
    widenIfSingle(cap, topRange);
    widenIfSingle(x, topRange);
    const int bottomRange = std::max(1, (descender.value - base.value + 2) / 4);
    widenIfSingle(base, bottomRange);
    // The descender's range is set anew in any case, not only when it is narrow.
    setRange(descender, descender.value, bottomRange);
}

// `baseSpread`: how far apart letters were seen to stand.
void setBands(LineZones& zones, int baseSpread) {
    LineZone &cap = zones.capLine, &x = zones.xLine, &base = zones.baseline, &descender = zones.descender;
    const int size = zones.tops.size, eighth = (size + 4) / 8;
    const int spareRow = size >= 8; // none in tiny print
    // One letter shows no spread, so the slack grows only with two or more on the baseline.
    const int slack = base.count >= 2 ? baseSpread / 2 + 1 : 1;
    for (LineZone* zone : {&cap, &x, &base, &descender}) zone->tolerance = std::max(2, eighth);

    cap.bandTop = 0;
    // Bands meet halfway between lines, but reach at least `slack` beyond the rows seen; so
    // neighbouring bands may overlap.
    cap.bandBottom = std::max((cap.high + x.low) / 2, cap.high + slack);
    x.bandTop = std::min((cap.value + x.value + 1) / 2 - 1, x.low - slack);
    x.bandBottom = std::max(x.value + eighth + spareRow, x.high + slack);
    // A missing x size is taken from the capitals, or else from the tallest chunk, less an eighth:
    // 40 becomes 35. It stays 0 when there is no line of capitals either.
    if (x.size == 0) {
        x.size = cap.size ? cap.size : cap.count > 0 ? size : 0;
        x.size -= (x.size + 4) / 8;
    }
    const int between = (base.value + descender.value + 1) / 2;
    base.bandTop = std::min(base.low - eighth, base.low - slack);
    base.bandBottom = std::max(between, base.high + slack);
    descender.bandTop = std::min(between - 1, descender.low - slack);
    descender.bandBottom = std::max(descender.value + eighth, descender.high + slack);
}

// An empty zone must not take part, as its range would distort the other's. The value is that of
// `a` until finishZones sets it anew.
LineZone joined(const LineZone& a, const LineZone& b) {
    if (!a.count) return b;
    if (!b.count) return a;
    LineZone zone = a;
    zone.count = a.count + b.count;
    zone.low = std::min(a.low, b.low);
    zone.high = std::max(a.high, b.high);
    zone.size = std::max(a.size, b.size);
    return zone;
}

} // namespace

void Ln_MarkShifted(SChunk& chunk, const WordChunk& word, const LineZones& zones) {
    const LineZone& baseline = zones.baseline;
    const int xLine = zones.xLine.value, height = baseline.value - xLine, slack = std::max(height / 8, 1);
    // Tall digits on the baseline would pass for raised ones by their tops.
    const bool standsOnLine = std::abs(chunk.box.bottom - baseline.value) <= slack;
    // Quality 0 makes checkShift clear the old marks and stop there.
    const int quality = standsOnLine ? 0 : 2;
    const WordMeasure measure{xLine, baseline.value, baseline.high - baseline.low, height / 5, quality};
    chunk.flags &= ~Chunk::Shifted;
    // Nothing is known here of the chunk before, so signs are not judged as following a shifted
    // one.
    for (Guess& guess : readingsOf(chunk)) checkShift(chunk, guess, shapeOf(guess), word, measure, false);
}

bool Ln_EstimateZones(WordChunk* word, bool resolve, LineZones& zones) {
    zones = LineZones{};
    Observations seen{zones};
    observe(*word, seen);
    const bool settled = resolveZones(*word, seen, resolve);
    // Taken before finishZones, which may widen the range beyond what the letters showed.
    const int baseSpread = zones.baseline.high - zones.baseline.low;
    finishZones(zones);
    setBands(zones, baseSpread);
    // The zones are filled even when the answer is false; it tells only whether both edges were
    // settled by characters that can tell a line.
    return settled && seen.tellsLine;
}

bool Ln_EstimateZonesFor(WordChunk* word, LineZones& zones, void (*afterEstimate)(WordChunk*, WordChunk*)) {
    zones = LineZones{};
    Estimate* estimate = nullptr;
    if (!Est_BuildLineEstimate(&estimate, word) || !estimate) return false;
    // Runs after the estimate is built and before its entries are read.
    if (afterEstimate) afterEstimate(word, word);
    const int around = std::max(1, Box_Height(word->box) / 16);
    // The order must match that of estimate->lines, since both are walked by the same index.
    LineZone* const lines[] = {&zones.baseline, &zones.xLine, &zones.capLine, &zones.descender};
    for (int i = 0; i < 4; ++i) {
        const EstEntry* entry = estimate->lines[i];
        // Missing and weak entries leave the line empty, to be made from its neighbour later.
        if (!entry || entry->conf < EntryTrust::Weak) continue;
        setRange(*lines[i], entry->value, around);
        lines[i]->count = entry->count;
    }
    Est_Destroy(estimate);
    // Without a baseline there is nothing to measure sizes from.
    if (!zones.baseline.count) return false;
    if (zones.capLine.count) zones.capLine.size = zones.baseline.high - zones.capLine.low + 1;
    if (zones.xLine.count) zones.xLine.size = zones.baseline.high - zones.xLine.low + 1;
    // An x line below the baseline is impossible, so the estimate is given up.
    if (zones.xLine.count && zones.xLine.size < 1) {
        zones.xLine.count = 0;
        return false;
    }
    // Joined only now, as setBands takes its tolerances from the size of the tops.
    zones.tops = joined(zones.capLine, zones.xLine);
    zones.bottoms = joined(zones.baseline, zones.descender);
    const int baseSpread = zones.baseline.high - zones.baseline.low;
    finishZones(zones);
    setBands(zones, baseSpread);
    return zones.tops.count && zones.bottoms.count;
}
