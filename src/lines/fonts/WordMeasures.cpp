/*
 * Collects samples of heights, widths and pitch from a word's letters into a font record.
 * usableReading filters the chunks; Font_MeasureWord then sorts each height by the lines the
 * reading reaches, each width by the class of its character, and lets each usable letter vote on
 * pitch. Pitch is settled once for the word, from the grid, its own letters or the lines around
 * it. A fallback with looser demands runs last, and only while no height was found.
 */
#include "lines/fonts/WordMeasures.h"

#include "imaging/rects/BoxSize.h"
#include "lines/fonts/FontStore.h"
#include "text/ActiveChars.h"
#include "text/Ranges.h"
#include "text/SChunk.h"
#include "text/TextLine.h"
#include "text/WordChunk.h"

#include <algorithm>
#include <climits>
#include <cstdlib>
#include <vector>

namespace {

// The order counts: reachOf keeps the stronger of two by std::max.
enum class Part { None, Some, Plain }; // of the letters: some may have it, or it is plain in one

// How far a reading's letters reach above the x line and below the baseline.
struct Reach {
    Part up = Part::None, down = Part::None;
};

Reach reachOf(const Guess& reading) {
    Reach reach;
    for (const uint8_t* code = reading.name; *code; ++code) {
        const uint32_t bottom = Lang_CharShapeClass(*code, Shape::Bottom), top = Lang_CharShapeClass(*code, Shape::Top);
        // A shape with the descender bit alone is plain; one that may also stand on the baseline
        // gives only Some, which never lowers a Plain found earlier in the reading.
        if (bottom == Shape::Descends)
            reach.down = Part::Plain;
        else if (bottom == (Shape::Descends | Shape::OnBase))
            reach.down = std::max(reach.down, Part::Some);
        if (top == Shape::TopCap)
            reach.up = Part::Plain;
        else if (top & Shape::TopCap)
            reach.up = std::max(reach.up, Part::Some);
    }
    return reach;
}

void Font_AddHeightSample(const SChunk& chunk, const Guess& reading, bool takesDoubtful, FontRecord& measured) {
    const Reach reach = reachOf(reading);
    const int height = Box_Height(chunk.box);
    // A letter that also reaches up loses a quarter, to match those that only hang down: 40 rows
    // count as 30.
    if (reach.down == Part::Plain && !(chunk.flags & Chunk::Stacked))
        addSample(measured.descenderHeight, reach.up == Part::None ? height : height - height / 4);
    else if (reach.down == Part::None && reach.up == Part::None)
        addSample(measured.xHeight, height);
    else if ((reach.down == Part::None && reach.up == Part::Plain) || takesDoubtful)
        addSample(measured.capHeight, height);
}

void addWidth(const SChunk& chunk, const Guess& reading, FontRecord& measured) {
    // The first character alone decides the class; one that has none of the three looks adds no
    // sample.
    const int code = reading.name[0], width = Box_Width(chunk.box);
    if (Lang_CharHasAttr(code, Look::Thin))
        addSample(measured.thinWidth, width);
    else if (Lang_CharHasAttr(code, Look::NormalWidth))
        addSample(measured.normalWidth, width);
    else if (Lang_CharHasAttr(code, Look::Wide))
        addSample(measured.wideWidth, width);
}

FontVotes votesFor(int pitch) { return pitch == Pitch::Fixed ? FontVotes{1, 0, 1} : FontVotes{0, 1, 1}; }

// Only a grid shows fixed pitch: in a short line letters stand evenly by chance.
int pitchOf(const TextLine* line) {
    if (!line) return Pitch::Undecided;
    if (line->metrics.grid) return Pitch::Fixed;
    return line->metrics.pitchClass == Pitch::Proportional ? Pitch::Proportional : Pitch::Undecided;
}

// What the word shows by itself: in fixed pitch the middles of its letters lie evenly, and i and l reach nearly as
// far as the others. Either may be so by chance.
int pitchOfWord(const WordChunk& word, Readings which) {
    constexpr int fewestSteps = 3, evenPercent = 3, unevenPercent = 9;
    std::vector<int> middles; // twice
    int thinnest = INT_MAX, widest = 0;
    for (const SChunk& chunk : chunksOf(word)) {
        const Guess* reading = usableReading(chunk, which);
        // Stops rather than skips: a gap in the row of letters would look like one uneven step.
        if (!reading || reading->name[1]) break;
        // Left plus right is twice the middle, which avoids halves. The factor cancels out in the
        // percentage.
        middles.push_back(chunk.box.left + chunk.box.right);
        const int width = Box_Width(chunk.box);
        if (reading->name[0] == 'i' || reading->name[0] == 'l') thinnest = std::min(thinnest, width);
        widest = std::max(widest, width);
    }
    const int steps = int(middles.size()) - 1;
    if (steps < fewestSteps) return Pitch::Undecided;
    const int length = middles.back() - middles.front();
    int unevenness = 0;
    for (int i = 0; i < steps; ++i)
        unevenness += std::abs((middles[size_t(i) + 1] - middles[size_t(i)]) * steps - length);
    // The sum of the steps' departures from the mean step, as a share of the length. Doubled
    // middles 0, 30, 80, 120 have a mean step of 40, departures of 10, 10 and 0, and so 16
    // percent: proportional.
    const int percent = 100 * unevenness / std::max(steps * length, 1);
    if (percent >= unevenPercent) return Pitch::Proportional;
    // Without an i or l, thinnest is still INT_MAX; the first test then fails and keeps the
    // product from overflowing.
    const bool isStretched = thinnest <= widest && 4 * thinnest >= 3 * widest;
    return isStretched && percent <= evenPercent ? Pitch::Fixed : Pitch::Undecided;
}

int pitchOf(const WordChunk& word, Readings which) {
    const TextLine* line = word.line;
    if (!line) return pitchOfWord(word, which);
    if (line->metrics.grid) return Pitch::Fixed;
    // The nearest witness wins: the word, its line, the line before, and last the line after.
    for (const int pitch : {pitchOfWord(word, which), pitchOf(line), pitchOf(line->prev)})
        if (pitch != Pitch::Undecided) return pitch;
    return pitchOf(line->next);
}

bool hasHeight(const FontRecord& measured) {
    return measured.capHeight.count + measured.descenderHeight.count + measured.xHeight.count > 0;
}

void Font_MeasureHeightsFallback(const WordChunk& word, FontRecord& measured) {
    // First readings of any score that are letters or digits on the line, then whatever was read.
    // Doubtful heights are accepted in both rounds, so any reading gives a sample.
    for (const bool onlyClean : {true, false}) {
        if (hasHeight(measured)) return;
        for (const SChunk* chunk = word.schunks; chunk; chunk = chunk->next) {
            const Guess* reading = onlyClean ? usableReading(*chunk, Readings::Any) : chunk->guesses;
            if (reading) Font_AddHeightSample(*chunk, *reading, true, measured);
        }
    }
}

} // namespace

Readings readingsOf(const WordChunk& word) {
    return word.passFlags & Pass::DropCapital ? Readings::Any : Readings::Scored;
}

const Guess* scoredReading(const SChunk& chunk, Readings which) {
    constexpr int leastScore = 240;
    const Guess* reading = chunk.guesses;
    return reading && (which == Readings::Any || reading->score >= leastScore) ? reading : nullptr;
}

bool isOnTheLine(const Guess& reading) { return !(reading.marks & (Mark::Raised | Mark::Lowered)); }

bool isMeasurable(int code) { return Lang_CharHasFlags(code, Char::Letter | Char::Digit); }

const Guess* usableReading(const SChunk& chunk, Readings which) {
    // Only the first character must be a letter or digit; later ones in the reading are not looked
    // at.
    const Guess* reading = scoredReading(chunk, which);
    return reading && isOnTheLine(*reading) && isMeasurable(reading->name[0]) ? reading : nullptr;
}

void Font_MeasureWord(const WordChunk& word, Readings which, bool insists, FontRecord& measured) {
    const int pitch = pitchOf(word, which);
    // The pitch is kept in 64ths, and sampled once for the word rather than for each letter.
    if (word.line && word.line->metrics.grid)
        addSample(measured.typedPitch, int64_t(64 * word.line->metrics.grid.pitch));
    for (const SChunk* chunk = word.schunks; chunk; chunk = chunk->next) {
        const Guess* reading = usableReading(*chunk, which);
        if (!reading) continue;
        Font_AddHeightSample(*chunk, *reading, which == Readings::Any, measured);
        addWidth(*chunk, *reading, measured);
        // One vote for each usable letter, so long words weigh more.
        if (pitch != Pitch::Undecided) addVotes(measured.fixedPitch, votesFor(pitch));
    }
    if (insists) Font_MeasureHeightsFallback(word, measured);
}
