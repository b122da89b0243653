/*
 * Scores how well a word fits a line by its position. The line's words are searched for the
 * neighbours on both sides; a word that fits snugly between them is certain, otherwise the
 * neighbour that tells more is chosen. A close neighbour is compared directly, by shared rows and
 * common height, while a distant word is measured against the band of the line, tilted by its
 * estimated slope. Most clear refusals come first, and those tests also ensure that the line has a
 * word.
 */
#include "classify/referencelines/LineSlope.h"
#include "classify/referencelines/ReferenceLines.h"
#include "engine/PageGeometry.h"
#include "imaging/rects/BoxSize.h"
#include "lines/finder/WordPlacement.h"
#include "text/Ranges.h"
#include "text/Words.h"

#include <algorithm>
#include <climits>
#include <cstdlib>

namespace {

constexpr int atLineEnd = 88; // a word with a neighbour on one side only
constexpr int farther = 12, weaker = 25;

// A missing neighbour has the gap INT_MAX; overlapping words have a negative one.
struct Neighbours {
    const WordChunk *left = nullptr, *right = nullptr;
    int leftGap = INT_MAX, rightGap = INT_MAX;
};

// Walks back from the line's end past the words that start at or beyond the word's right edge. For
// a word at 100 to 140 between words starting at 50 and 150, the neighbours are those two.
Neighbours neighboursOf(const WordChunk& word, const TextLine& line) {
    Neighbours found{.left = line.lastWord};
    while (found.left && found.left->box.left >= word.box.right) found.left = found.left->prev;
    found.right = found.left ? found.left->next : line.firstWord;
    if (found.left) found.leftGap = word.box.left - found.left->box.right;
    if (found.right) found.rightGap = found.right->box.left - word.box.right;
    return found;
}

bool liesBetween(const WordChunk& word, const Neighbours& beside, int nearGap) {
    return beside.left && beside.right && beside.leftGap < nearGap && beside.rightGap < nearGap &&
           word.box.bottom < std::max(beside.left->box.bottom, beside.right->box.bottom) &&
           word.box.top > std::min(beside.left->box.top, beside.right->box.top);
}

// The neighbour that tells more of the line's height at the word.
bool rightOneTellsMore(const WordChunk& word, const Neighbours& beside, int charWidth) {
    // With one neighbour that one is taken; the caller makes sure that there is at least one.
    if (!beside.left || !beside.right) return beside.right;
    const int left = sharedRows(word.box, beside.left->box), right = sharedRows(word.box, beside.right->box);
    if (left <= 0 && right <= 0) return beside.rightGap < beside.leftGap;
    return right > left && beside.rightGap < charWidth + charWidth / 8;
}

bool touchesAChunk(const WordChunk& word, const WordChunk& neighbour, int least) {
    return std::ranges::any_of(chunksOf(neighbour), [&](const SChunk& chunk) {
        return sharedRows(chunk.box, word.box) > least && sharedColumns(chunk.box, word.box) > least;
    });
}

int scoreBeside(const WordChunk& word, const WordChunk& neighbour, int gap, int height, int base) {
    const int together = std::max(word.box.bottom, neighbour.box.bottom) - std::min(word.box.top, neighbour.box.top);
    const int shared = sharedRows(word.box, neighbour.box);
    const int lesser = std::min(topToBottom(word.box), topToBottom(neighbour.box)), body = std::min(lesser, height / 2);
    if (together <= height) return base;
    if (together >= 2 * height - height / 4) return shared > lesser / 2 ? 1 : Membership::None;
    if (gap > -4) {
        // With a height of 40 and a lesser height of 24, body is 20: 20 shared rows give base, 11
        // give base less 25, and -4, a small distance, still gives Likely.
        if (shared >= body) return base;
        if (shared > body / 2) return base - weaker;
        if (shared > -(height / 8)) return Membership::Likely;
        return together > height + height / 2 ? Membership::None : Membership::Likely;
    }
    if (gap > -height) {
        // A small mark clear of the neighbour's rows, such as a dot, must lie close to one of its
        // chunks: a body of 3 allows shared values down to -5.
        if (shared < 0 && body < height / 8)
            return touchesAChunk(word, neighbour, -2 * body) ? Membership::Likely : Membership::None;
        if (together <= height + height / 4 + height / 16) return Membership::Likely;
        return shared > 0 ? weaker : Membership::None;
    }
    if (std::max(height, topToBottom(word.box)) >= Eng_Page().yDpi / 4) return Membership::None;
    return together > height + height / 2 || shared <= 0 ? 1 : Membership::Likely;
}

struct Band {
    int top, bottom;
};

// The box of a falling line takes its top from the left end and its bottom from the right end, so
// each edge is shifted by the distance from its own end. For a rising line the ends change places.
Band bandAt(const WordChunk& word, const TextLine& line) {
    if (!line.estimate || line.estimate->level < SlopeLevel::Guessed) return {line.box.top, line.box.bottom};
    const int left = word.box.left - line.box.left, right = word.box.right - line.box.right;
    const bool falls = line.estimate->divisor >= 0;
    return {Est_RoundedSlope(*line.estimate, falls ? left : right, line.box.top),
            Est_RoundedSlope(*line.estimate, falls ? right : left, line.box.bottom)};
}

int scoreFarAway(const WordChunk& word, const TextLine& line, int gap, int nearGap, int height, int base) {
    const bool isSloped = line.estimate && line.estimate->level >= SlopeLevel::Guessed;
    const int distance = std::max(word.box.left - line.box.right, line.box.left - word.box.right);
    if (!isSloped && distance > nearGap) {
        const int shared = sharedRows(word.box, line.box);
        if (shared < -height) return Membership::None;
        // For a height of 40, 40 shared rows give the cap of 25, none give 13 and -40 give 1. A
        // height of 0 is caught because the formula divides by it.
        return height == 0 ? 1 : std::min(1 + (height + 24 * (shared + height)) / (2 * height), weaker);
    }
    const Band band = bandAt(word, line);
    // An empty word box takes over the band's rows and so fits it exactly.
    const auto [top, bottom] = word.box.top <= word.box.bottom ? Band{word.box.top, word.box.bottom} : band;
    if (band.top > bottom) return Membership::LineIsBelow;
    if (band.bottom < top) return Membership::None;
    // For a word at a distance 100 becomes 88, and 88 becomes 76.
    base -= farther;
    const bool holdsWord = band.top <= top && band.bottom >= bottom, isHeld = band.top >= top && band.bottom <= bottom;
    if (holdsWord || isHeld || std::abs(band.bottom - bottom) <= height / 2) return base;
    const int shared = band.top > top ? bottom - band.top : band.bottom - top;
    if (shared > height / 2) return base - farther;
    return shared >= height / 4 || gap >= 4 * nearGap ? weaker : Membership::None;
}

} // namespace

int Ln_MembershipScore(const TextLine& line, const WordChunk& word) {
    const int nearGap = 3 * Eng_Page().xDpi / 10, bigWord = Eng_Page().yDpi / 2;
    const int height = line.estimate ? Est_LineHeight(*line.estimate) : Box_Height(line.box);
    // An empty line is refused before its last word is read. From here on neighboursOf finds at
    // least one neighbour.
    if (!line.firstWord || line.lastWord->passFlags & Pass::Fresh) return Membership::None;
    const bool isBig = Box_Height(word.box) > bigWord && Box_Width(word.box) > bigWord;
    if (isBig && 2 * Box_Height(word.box) > 5 * topToBottom(line.box) && Wc_CountSChunks(&word) > 1)
        return Membership::None;
    if (word.box.top - line.box.bottom >= 8 * topToBottom(line.box)) return Membership::None;
    const WordChunk& first = *line.firstWord;
    // The initial's box can reach down over several lines, so the bottom of the word after it
    // decides instead.
    if (first.passFlags & Pass::DropCapital && first.next && word.box.top > first.next->box.bottom)
        return Membership::None;

    const Neighbours beside = neighboursOf(word, line);
    if (liesBetween(word, beside, nearGap)) return Membership::Certain;
    const bool toTheRight = rightOneTellsMore(word, beside, line.metrics.charWidth);
    const WordChunk& neighbour = toTheRight ? *beside.right : *beside.left;
    const int gap = toTheRight ? beside.rightGap : beside.leftGap;
    if (neighbour.passFlags & Pass::InLexicon && sharedRows(word.box, neighbour.box) < 0) return Membership::None;
    const int reach = 2 * Eng_Page().xDpi; // what lies farther away belongs to another column
    if (gap >= reach) return Membership::None;
    // A speck that stands alone is dirt; stops and dots stand close to a letter.
    if (3 * Box_Height(word.box) < height && gap >= line.metrics.charWidth) return Membership::None;
    const int base = beside.left && beside.right ? Membership::Certain : atLineEnd;
    return gap < nearGap ? scoreBeside(word, neighbour, gap, height, base)
                         : scoreFarAway(word, line, gap, nearGap, height, base);
}
