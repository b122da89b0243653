/*
 * Decides whether a word is a mark that stands alone, such as a bullet or dash before an item, or
 * a dot between words. The place relative to the baseline and the letter height comes first and
 * can rule a mark out; then the reading, the page margin, the start of the line or the text around
 * it must speak for it. Accepted marks at the start of a line are remembered in the page lore,
 * where later calls look for a partner in the same column, so the order of calls affects the
 * result.
 */
#include "lines/corrections/ListMarks.h"

#include "engine/PageGeometry.h"
#include "fragments/PageLimits.h"
#include "imaging/rects/BoxSize.h"
#include "lines/PageLore.h"
#include "text/ChunkReadings.h"
#include "text/Ranges.h"

#include <algorithm>
#include <cstdlib>

namespace {

bool isInsidePage(const Box& box) {
    const int margin = pageLimits().smallestTextHeight;
    return box.left > margin && box.top > margin && box.right < Eng_Page().width - margin &&
           box.bottom < Eng_Page().height - margin;
}

bool isDot(const Guess& reading) {
    const uint8_t character = isOneCharacter(reading) ? reading.name[0] : 0;
    return character == '.' || character == Sign::Bullet || character == Sign::MiddleDot;
}

// Above the baseline, doubled. Old-style figures may hang below it, so that their row tells little.
int twiceHeightOf(const WordChunk& mark) {
    int base = mark.line->groupStats.baseRow;
    // The previous word comes last and so wins over the next one; the line's own base row serves
    // where neither will do.
    for (const WordChunk* neighbour : {mark.next, mark.prev})
        if (neighbour && neighbour->baseRow > 0 && !beginsWith(neighbour->schunks, Char::Digit))
            base = neighbour->baseRow;
    // Twice the height of the mark's middle: with the base at 100 and a box from 80 to 90 it is
    // 30, for a middle 15 above.
    return 2 * base - mark.box.top - mark.box.bottom;
}

MarkPlace placeOfDash(const WordChunk& word, int letters) {
    const int width = Box_Width(word.box), twiceAbove = twiceHeightOf(word);
    // For letters 30 high the dash must be at least 8 wide and have its middle above the baseline
    // and below the letters' top.
    return 4 * width > letters && twiceAbove > 0 && twiceAbove < 2 * letters ? MarkPlace::Midway : MarkPlace::Astray;
}

// A letter in a cell of a table stands alone, too.
bool isLikelierLetter(const SChunk& chunk, const Guess& sign) {
    // A sign scoring 600 gives way to a letter scoring 700 (6000 < 6300); one scoring 640 does
    // not.
    return beginsWith(&chunk, Char::Letter) && 10 * sign.score < 9 * bestScore(chunk);
}

bool standsAloneAs(const WordChunk& word, const Guess& reading) {
    constexpr int readable = 171;
    const SChunk* second = word.schunks->next;
    // A second chunk must read the same character, as in a doubled mark. Chunks after it are not
    // looked at here.
    const bool isRepeated =
        !second || (second->guesses && isOneCharacter(*second->guesses) && second->guesses->name[0] == reading.name[0]);
    return startsWith(reading, Char::StandsAlone) && reading.score >= readable &&
           !isLikelierLetter(*word.schunks, reading) && isInsidePage(word.box) &&
           (word.wordFlags & Word::BesideText || !Lang_CharHasAttr(reading.name[0], Look::Flat)) && isRepeated;
}

// The first word behind the mark that is as tall as text, on its height; null: there is none.
const WordChunk* textBehind(const WordChunk& mark) {
    const WordChunk* text = mark.next;
    while (text && topToBottom(text->box) < pageLimits().smallestTextHeight) text = text->next;
    if (!text) return nullptr;
    const int shared = std::min(mark.box.bottom, text->box.bottom) - std::max(mark.box.top, text->box.top);
    // At least half of the lower box must be shared. Boxes that do not overlap give a negative
    // number and fail as well.
    return 2 * shared < std::min(topToBottom(mark.box), topToBottom(text->box)) ? nullptr : text;
}

bool startsWithMark(const TextLine& line) {
    return line.firstWord && Wd_FindFlaggedReading(line.firstWord->schunks, Char::ListMark);
}

// Whether lines above or below start with a mark in the same column.
bool hasPartner(const WordChunk& mark) {
    constexpr int nearLines = 12;
    const auto isAt = [&](int left) { return std::abs(left - mark.box.left) <= mark.line->metrics.charWidth; };
    const auto isAligned = [&](const TextLine& line) { return isAt(line.box.left); };
    const auto& [region, left] = pageLore().lastListMark; // its line may be gone
    // Compares region and column only, which were stored by value, so the mark's line need not
    // exist any more.
    if (region == mark.region && isAt(left)) return true;
    int distance = 1;
    for (const TextLine* line = mark.line->prev; line; line = line->prev, ++distance) {
        if (!isAligned(*line)) continue;
        if (startsWithMark(*line)) return true;
        // Reached only at an aligned line without a mark, so the search upwards may pass the
        // twelfth line while the lines are indented otherwise. Downwards there is no limit.
        if (distance >= nearLines) break;
    }
    for (const TextLine* line = mark.line->next; line; line = line->next)
        if (isAligned(*line) && startsWithMark(*line)) return true;
    return false;
}

MarkPlace placeOfDot(const WordChunk& word, int letters) {
    const int size = Box_Height(word.box), twiceAbove = twiceHeightOf(word);
    // For letters 30 high a dot below 4 is astray, and one from 11 up is a bullet.
    const bool isBullet = 3 * size > letters;
    if (8 * size < letters) return MarkPlace::Astray;
    // The middle of a dot that rests on the baseline is half its size up, so twiceAbove equals its
    // size. A dot 4 high may be off by 2 in these doubled units.
    if (!isBullet && 2 * std::abs(twiceAbove - size) <= size) return MarkPlace::OnBaseline;
    const bool isItem = isBullet || (!word.prev && hasPartner(word));
    // Between figures it stands at half their height, which is not far below the top of small letters.
    const bool isMidway = 2 * twiceAbove > letters && 5 * twiceAbove < (isItem ? 10 : 9) * letters;
    const auto isText = [letters](const WordChunk* beside) { return beside && 2 * Box_Height(beside->box) > letters; };
    // Text must follow in either case; text in front may be missing only for an item.
    return isMidway && isText(word.next) && (isText(word.prev) || isItem) ? MarkPlace::Midway : MarkPlace::Astray;
}

// A small mark in front of the only line, at about the distance that such marks have.
bool looksLikeMark(const WordChunk& mark, const WordChunk& text) {
    const int size = Box_Height(mark.box), letters = Box_Height(text.box), gap = text.box.left - mark.box.right;
    // Before letters 40 high a mark of 12 fits, with a gap from 19 to 35.
    return letters / 4 < size && size < letters / 2 && size + size / 2 < gap && gap < 3 * size;
}

// The region's first line that is left, with text right behind the mark and a line below it.
bool opensList(const WordChunk& mark) {
    const TextLine *line = mark.line, *below = line->next;
    const int reach = 4 * line->metrics.charWidth;
    return !line->prev && below && mark.next && mark.next->box.left - mark.box.right < reach &&
           below->box.left + reach > mark.box.left;
}

bool isLineStartMark(const WordChunk& word) {
    const TextLine& line = *word.line;
    if (word.prev || word.box.left <= pageLimits().smallestTextHeight || word.schunks->next ||
        !Wd_FindFlaggedReading(word.schunks, Char::ListMark) || topToBottom(word.box) > 2 * line.metrics.charHeight)
        return false;
    const WordChunk* text = textBehind(word);
    if (!text) return false;
    // Any one of these is enough: a partner in the column, the opening of a list, the usual
    // proportions in a first line, or a plain bullet.
    return hasPartner(word) || opensList(word) || (!line.prev && looksLikeMark(word, *text)) ||
           firstCharacter(word.schunks) == Sign::Bullet;
}

bool Wd_IsDashInTextLine(const WordChunk& word) {
    if (firstCharacter(word.schunks) != '-') return false;
    for (const WordChunk& other : wordsOf(*word.line))
        for (const SChunk& chunk : chunksOf(other))
            if (beginsWith(&chunk, Char::Letter | Char::Digit)) return true;
    return false;
}

} // namespace

Guess* Wd_FindFlaggedReading(const SChunk* chunk, uint32_t charFlags) {
    Guess* guess = chunk ? chunk->guesses : nullptr;
    while (guess && !(isOneCharacter(*guess) && startsWith(*guess, charFlags))) guess = guess->next;
    return guess;
}

MarkPlace Wd_PlaceOfMark(const WordChunk& word, const Guess& reading) {
    const int letters = word.line->metrics.charHeight;
    // With several chunks or no known letter height there is nothing to measure by, and Any leaves
    // the decision to the other tests.
    if (word.schunks->next || letters == 0) return MarkPlace::Any;
    if (isDot(reading)) return placeOfDot(word, letters);
    return isOneCharacter(reading) && reading.name[0] == '-' ? placeOfDash(word, letters) : MarkPlace::Any;
}

bool Wd_IsListMark(const WordChunk& word, const Guess& reading) {
    const MarkPlace place = Wd_PlaceOfMark(word, reading);
    // Comes before the tests of reading and line, so that a well-read dot in the wrong place is
    // still refused.
    if (place == MarkPlace::OnBaseline || place == MarkPlace::Astray) return false;
    if (!standsAloneAs(word, reading) && !isLineStartMark(word) && !Wd_IsDashInTextLine(word)) return false;
    // Only a mark that begins its line is stored; hasPartner then accepts others in that region
    // and column.
    if (!word.prev) pageLore().lastListMark = {word.region, word.box.left};
    return true;
}

bool isDotBetweenWords(const WordChunk& word) {
    const WordChunk *before = word.prev, *behind = word.next;
    if (!before || !behind || !word.schunks || !word.schunks->guesses || !isDot(*word.schunks->guesses)) return false;
    const int letters = word.line->metrics.charHeight;
    const auto [small, large] = std::minmax({Box_Width(word.box), Box_Height(word.box)});
    const int white = std::min(word.box.left - before->box.right, behind->box.left - word.box.right);
    // For letters 30 high a dot of 5 by 7 passes (21 <= 30 and 14 <= 16) if more than 7 columns
    // are white on its narrower side.
    return white > large && 3 * large <= letters && 2 * large <= 3 * small + 1 &&
           Wd_PlaceOfMark(word, *word.schunks->guesses) == MarkPlace::Midway;
}
