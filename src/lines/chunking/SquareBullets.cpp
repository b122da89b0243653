#include "classify/StrokeEnds.h"
#include "engine/PageGeometry.h"
#include "engine/PageImage.h"
#include "fragments/RunScanner.h"
#include "fragments/ScanFragment.h"
#include "fragments/SpanCell.h"
#include "imaging/bitmap/BitRow.h"
#include "imaging/rects/BoxSize.h"
#include "lines/chunking/ChunkBuilding.h"
#include "lines/chunking/ChunkingSteps.h"
#include "text/ChunkReadings.h"
#include "text/ReadingList.h"
#include "text/SegmentChunk.h"
#include "text/Signs.h"
#include "text/SpanWalk.h"
#include "text/TextLine.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <cstdlib>
#include <optional>
#include <utility>
#include <vector>

namespace {

bool isAsWideAsHigh(const Box& box, int percent) {
    return 100 * Box_Width(box) >= percent * Box_Height(box) && 100 * Box_Height(box) >= percent * Box_Width(box);
}

int64_t percentOfInk(const ScanFragment& fragment) {
    return int64_t(100) * fragment.ink / (int64_t(Box_Width(fragment.box)) * Box_Height(fragment.box));
}

int lengthOf(const SpanCell* run) { return run->last - run->first + 1; }

// A disk fills four fifths of its box, a small one up to nine tenths. But its first and last rows are short.
bool isFullSquare(const ScanFragment& fragment) {
    const int64_t ink = percentOfInk(fragment);
    const int end = std::max(lengthOf(fragment.firstCell), lengthOf(fragment.lastCell));
    return isAsWideAsHigh(fragment.box, 80) && (ink >= 92 || (ink >= 87 && 4 * end >= 3 * Box_Width(fragment.box)));
}

int longestRunOf(const ScanFragment& fragment) {
    int longest = 0;
    forEachSpan(fragment, [&](const SpanCell& run) { longest = std::max(longest, lengthOf(&run)); });
    return longest;
}

using Row = std::vector<const SpanCell*>; // from left to right

std::vector<Row> rowsOf(const ScanFragment& fragment) {
    std::vector<Row> rows;
    for (const SpanCell* cell = fragment.firstCell; cell; cell = cell == fragment.lastCell ? nullptr : cell->next) {
        if (rows.empty() || rows.back().back()->row != cell->row) rows.emplace_back();
        rows.back().push_back(cell);
    }
    return rows;
}

bool isDisk(const ScanFragment& fragment) {
    return isAsWideAsHigh(fragment.box, 90) && percentOfInk(fragment) >= 72 && !isFullSquare(fragment) &&
           std::ranges::all_of(rowsOf(fragment), [](const Row& row) { return row.size() == 1; });
}

// Its hole is in the middle; that of an a or e is further down or up.
bool isRing(const ScanFragment& fragment) {
    const std::vector<Row> rows = rowsOf(fragment);
    const auto isOpen = [](const Row& row) { return row.size() == 2; };
    const auto first = std::ranges::find_if(rows, isOpen), last = std::find_if_not(first, rows.end(), isOpen);
    return isAsWideAsHigh(fragment.box, 80) && fragment.loops == 1 &&
           6 * std::abs((first - rows.begin()) - (rows.end() - last)) <= std::ssize(rows);
}

// The round button of a form is a thin circle; bars and bows of letters are never that even.
bool isThinCircle(const ScanFragment& fragment) {
    if (fragment.loops != 1 || !isAsWideAsHigh(fragment.box, 93) || percentOfInk(fragment) > 35) return false;
    const std::vector<Row> rows = rowsOf(fragment);
    const int height = int(rows.size());
    for (int y = 0; y < height; ++y) {
        const int width = rows[size_t(y)].back()->last - rows[size_t(y)].front()->first + 1,
                  fromMiddle = 2 * y + 1 - height;
        const double expected = std::sqrt(double(height) * height - double(fromMiddle) * fromMiddle);
        if (std::abs(width - expected) > 2 + height / 12.0) return false;
    }
    return true;
}

// It stands apart from the capital behind it and reaches below it, as no O does.
bool isButton(const ScanFragment& fragment, const ScanFragment* label) {
    while (label && Box_Contains(fragment.box, label->box)) label = label->next;
    const int height = Box_Height(fragment.box);
    return label && 3 * Box_Height(label->box) >= 2 * height && 8 * (label->box.left - fragment.box.right) > height &&
           fragment.box.top <= label->box.top && 8 * (fragment.box.bottom - label->box.bottom) > height &&
           isThinCircle(fragment);
}

enum class Frame { None, Empty, Ticked };

// One stroke from side to side at the top and at the bottom, and between them its two sides. A tick may touch these.
// Hardly any letter has such a stroke, so this is asked before its rows are listed.
Frame frameOf(const ScanFragment& fragment) {
    if (!isAsWideAsHigh(fragment.box, 75) || 10 * longestRunOf(fragment) < 9 * Box_Width(fragment.box))
        return Frame::None;
    const std::vector<Row> rows = rowsOf(fragment);
    const int width = Box_Width(fragment.box), height = int(rows.size());
    int longestAbove = 0, longestBelow = 0, between = 0, plain = 0, thinSides = 0, straight = 0;
    int roundAbove = 0, roundBelow = 0; // white in the corners at the right, beyond that at the left
    for (int y = 0; y < height; ++y) {
        const Row& row = rows[size_t(y)];
        const int longest = lengthOf(std::ranges::max(row, {}, lengthOf));
        const int round = fragment.box.right - row.back()->last - (row.front()->first - fragment.box.left);
        if (6 * y < height) {
            longestAbove = std::max(longestAbove, longest);
            roundAbove += round;
        } else if (6 * y >= 5 * height) {
            longestBelow = std::max(longestBelow, longest);
            roundBelow += round;
        } else {
            ++between;
            plain += row.size() == 2 && 4 * longest < width;
            thinSides += 7 * std::max(lengthOf(row.front()), lengthOf(row.back())) < width;
            straight += 10 * (row.back()->last - row.front()->first + 1) >= 9 * width;
        }
    }
    // The two strokes of a numeral II stand further in than their serifs, which may touch each other.
    if (10 * std::min(longestAbove, longestBelow) < 9 * width || straight < between) return Frame::None;
    if (50 * std::min(roundAbove, roundBelow) > width * height) return Frame::None; // a D
    if (plain == between) return Frame::Empty;
    return 2 * thinSides >= between && 2 * plain <= between ? Frame::Ticked : Frame::None;
}

bool isAsLargeAsBoxes(const Box& box, int letterHeight) {
    const int height = Box_Height(box);
    return 3 * height > 2 * letterHeight && height <= 3 * letterHeight;
}

bool isAsLargeAsLetters(const WordChunk& word) {
    const int letters = word.line ? word.line->metrics.charHeight : 0, height = Box_Height(word.box);
    return 3 * height > 2 * letters && height <= 2 * letters;
}

bool isAsLargeAsSmallLetters(const WordChunk& word) {
    const int letters = word.line ? word.line->metrics.charHeight : 0, height = Box_Height(word.box);
    return 3 * height > letters && 4 * height <= 5 * letters;
}

// Much smaller than an o, and further from the text than a word
bool isHollowBullet(const WordChunk& word) {
    const int letters = word.line ? word.line->metrics.charHeight : 0, height = Box_Height(word.box);
    return 4 * height > letters && 5 * height <= 3 * letters &&
           2 * (word.next->box.left - word.box.right) > 3 * height && isRing(*word.fragments);
}

bool standsBeforeText(const WordChunk& word) {
    return !word.prev && word.next && 3 * (word.next->box.left - word.box.right) > Box_Height(word.box);
}

bool isAsLargeAsPunchedHole(const WordChunk& word) { return Box_Height(word.box) > Eng_Page().yDpi / 7; }

// The marks of the bullet that the word is. A tick need not touch its box.
std::optional<uint32_t> bulletMarksOf(const WordChunk& word) {
    const ScanFragment *outer = word.fragments, *inner = outer->next;
    if (inner && Box_Contains(inner->box, outer->box)) std::swap(outer, inner);
    if (inner && (word.fragments->next->next || !Box_Contains(outer->box, inner->box))) return {};
    const bool opensItem = !inner && standsBeforeText(word);
    if (opensItem && isAsLargeAsSmallLetters(word) && isFullSquare(*outer)) return Mark::Square;
    if (opensItem && isHollowBullet(word)) return uint32_t(0); // a plain one
    if (opensItem && isAsLargeAsLetters(word) && isDisk(*outer) && !isAsLargeAsPunchedHole(word)) return uint32_t(0);
    if (!isAsLargeAsBoxes(word.box, word.line ? word.line->metrics.charHeight : 0)) return {};
    const bool isRound = isButton(*outer, word.next ? word.next->fragments : nullptr) && (!inner || isDisk(*inner));
    const Frame frame = isRound ? Frame::Empty : frameOf(*outer);
    if (frame == Frame::None) return {};
    const bool hasTick = inner && 3 * Box_Height(inner->box) > Box_Height(outer->box);
    return frame == Frame::Ticked || hasTick ? Mark::TickedBox : Mark::CheckBox;
}

// A 1 has a flag, a tick that is a mere stroke has none.
bool hasFlag(const SChunk& stroke) {
    const std::optional<StrokeEnds> ends = strokeEnds(stroke);
    return ends && ends->topLeft != StrokeEnd::Plain && ends->topRight == StrokeEnd::Plain;
}

// A tick looks like an x, a v or a stroke, and hardly ever like another sign.
bool isLabel(const SChunk& sign) {
    constexpr int leastOfFigure = 600, leastOfLetter = 700; // some ticks come as a 4 or a z with less
    const uint8_t code = firstCharacter(&sign);
    if (isOneOf("l1I|", code)) return bestScore(sign) >= leastOfFigure && hasFlag(sign);
    return bestScore(sign) >= (beginsWith(&sign, Char::Digit) ? leastOfFigure : leastOfLetter) &&
           isOneCharacter(*sign.guesses) && beginsWith(&sign, Char::Digit | Char::Letter) && !isOneOf("xXvV", code);
}

void eraseFromPage(const ScanFragment& fragment) {
    Bitmap& page = Eng_PageImage();
    forEachSpan(fragment, [&](const SpanCell& run) {
        if (run.row >= 0 && run.row < page.height)
            Bm_ClearBitRange(page.row(run.row), std::max(run.first, 0), std::min(run.last, page.width - 1));
    });
}

// The number or letter of a question may have a box for itself, which goes then. False: there is none in this one.
bool takeLabelOutOf(WordChunk& box) {
    ScanFragment *outer = box.fragments, *inner = outer->next;
    if (!inner) return false;
    if (Box_Contains(inner->box, outer->box)) std::swap(outer, inner);
    SChunk* sign = chunkOfRun(inner, 1);
    classify(Sc_ChunkLimits(box, Visit::First), sign);
    if (!isLabel(*sign)) {
        Sc_Destroy(sign);
        return false;
    }
    Guess* one = isOneOf("l1I|", firstCharacter(sign)) ? Lex_FindGuessByName(sign, "1") : nullptr;
    if (one) Sc_PromoteToFront(sign, one);
    Sc_DestroyChain(std::exchange(box.schunks, sign));
    eraseFromPage(*outer);
    Frag_DestroyFragment(outer);
    inner->next = nullptr;
    box.fragments = inner;
    box.box = inner->box;
    return true;
}

}

bool isCheckBox(const ScanFragment& fragment, int letterHeight) {
    return isAsLargeAsBoxes(fragment.box, letterHeight) &&
           (frameOf(fragment) != Frame::None || isButton(fragment, fragment.next));
}

void Wd_ReadSquareBullet(WordChunk& word) {
    constexpr int score = 900;
    SChunk* chunk = word.schunks;
    if (!chunk || chunk->next || !word.fragments) return;
    const std::optional<uint32_t> marks = bulletMarksOf(word);
    if (!marks) return;
    if (*marks == Mark::TickedBox && takeLabelOutOf(word)) return;
    const char bullet[] = {char(Sign::Bullet), 0};
    Sc_FreeGuesses(chunk);
    Guess* reading = Lex_InsertGuess(chunk, bullet, nullptr, score);
    if (!reading) return;
    reading->marks |= *marks;
    word.passFlags |= Pass::Settled | Pass::InLexicon;
}
