// In verse, addresses and listings the writer ends the lines; in running text the margin does.

#include "format/CharacterWidths.h"
#include "format/FuzzyAverages.h"
#include "format/LineSpans.h"
#include "format/LineWalkers.h"
#include "format/WordTokens.h"
#include "format/paragraphs/ParagraphSteps.h"
#include "pagetext/FontTable.h"
#include "text/ActiveChars.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <functional>
#include <vector>

namespace {

// How much the end of a line speaks for verse. A capital at the start of the next one may be that of a name.
namespace LineEnd {
enum { Wrapped = -3, Either = 0, BeforeCapital = 1, Chosen = 2 };
}
constexpr int enough = 3;     // of them
constexpr int mostWords = 10; // in a line of verse

using Stanza = std::vector<PageLine*>;

int wordsIn(const PageLine& line) { return Fa_CountWordsOverlapping(line, line.left, line.right); }
bool isJustified(const PageLine& line) { return line.block->alignClass == AlignClass::OneRightEdge; }
bool endsSentence(const PageLine& line) {
    return Lang_CharHasFlags(lastCharacter(line), Char::EndsSentence) || lastCharacter(line) == ':';
}

// "www.example.org" and "post@example.org" go on with no sentence.
bool startsSmall(const PageLine& line) {
    const Characters word = firstWord(line);
    const auto isInsideAddress = [](const PageChar& sign, const PageChar& next) {
        return sign.code == '@' || (sign.code == '.' && Lang_CharHasFlags(next.code, Char::Small));
    };
    return Lang_CharHasFlags(firstCharacter(line), Char::Small) &&
           std::ranges::adjacent_find(word, isInsideAddress) == word.end();
}

// Typists end their lines by ear, and dirt beside a line makes it the longest.
int roughMarginOf(const Stanza& stanza) {
    constexpr size_t many = 5;
    std::vector<int> ends;
    for (const PageLine* line : stanza) ends.push_back(line->right);
    std::ranges::sort(ends, std::greater());
    const int end = ends[ends.size() >= many ? 1 : 0];
    return end - (end - std::ranges::min(stanza, {}, &PageLine::left)->left) / 8;
}

int endOf(const PageLine& line, const PageLine& next, int margin) {
    constexpr int fewWords = 3;
    if (Fa_LineEndsHyphenated(line)) return LineEnd::Wrapped;
    const bool goesOnSmall = startsSmall(next);
    if (endsSentence(line)) return goesOnSmall || lastCharacter(line) == ':' ? LineEnd::Chosen : LineEnd::Either;
    if (Fa_NextLineFitEnd(line) < margin) return LineEnd::Chosen;
    const bool isHeading = Fa_Font(line.formatFont).isBold() && Fa_Font(next.formatFont).isBold();
    const bool isProse = isJustified(line) || wordsIn(line) > (goesOnSmall ? fewWords : mostWords);
    if (isProse || isHeading) return LineEnd::Wrapped;
    const bool pauses = lastCharacter(line) == ',' || lastCharacter(line) == ';';
    if (pauses || std::abs(next.left - line.left) > quarters(4, line)) return LineEnd::Chosen;
    return Lang_CharHasFlags(firstCharacter(next), Char::Capital) ? LineEnd::BeforeCapital : LineEnd::Either;
}

// As some ingredients do, and the lines of a program: then a small letter goes on with no sentence.
bool haveSmallItems(const Stanza& stanza) {
    const int end = std::ranges::max(stanza, {}, &PageLine::right)->right;
    return std::ranges::any_of(stanza, [&](const PageLine* line) {
        const bool isFree = line != stanza.back() && !(line->formatFlags & FormatFlag::BesideRight);
        return isFree && Fa_NextLineFitEnd(*line) < end &&
               Lang_CharHasFlags(firstCharacter(*Fa_NextTextLine(line)), Char::Small);
    });
}

// Also among lines that stand alone one may be too long.
bool runsOver(const PageLine& line, bool isAmongSmallItems) {
    const bool isFull = wordsIn(line) > mostWords && Fa_NextLineFitEnd(line) > lineExtent(*line.block).right;
    return isFull || Fa_LineEndsHyphenated(line) || (!isAmongSmallItems && isWrappedInsideSentence(line));
}

bool followsClosely(const PageLine& line, const PageLine* next) {
    const FuzzyAverage* usual = line.block->spacingAverage;
    const int pitch = std::max(Fa_Font(line.formatFont).lineHeight, usual ? Fa_RoundedMean(*usual) : 0);
    return next && next == Fa_NextLine(&line) && 3 * (next->baseline - line.baseline) < 4 * pitch;
}

std::vector<Stanza> stanzasOf(TextBlockRecord& block) {
    std::vector<Stanza> stanzas;
    for (PageLine* line = Fa_FirstTextLine(&block); line; line = Fa_NextTextLine(line)) {
        if (stanzas.empty() || !followsClosely(*stanzas.back().back(), line)) stanzas.emplace_back();
        stanzas.back().push_back(line);
    }
    return stanzas;
}

struct Ends {
    int lines = 0, points = 0;
    bool areFree = true; // none of them was wrapped

    bool areChosen() const { return points >= std::max(enough, lines / 2); }
};

void add(const Stanza& stanza, Ends& ends) {
    const int margin = roughMarginOf(stanza);
    ends.lines += int(stanza.size());
    for (size_t i = 1; i < stanza.size(); i++) {
        const int end = endOf(*stanza[i - 1], *stanza[i], margin);
        ends.points += end;
        ends.areFree &= end != LineEnd::Wrapped;
    }
}

bool isVerse(const Stanza& stanza) {
    Ends ends;
    add(stanza, ends);
    return ends.areChosen();
}

// A stanza may be too short to show it by itself.
bool areVerses(const std::vector<Stanza>& stanzas) {
    Ends ends;
    for (const Stanza& stanza : stanzas) add(stanza, ends);
    return ends.areFree && ends.areChosen();
}

// A name and its dates, or an address of two lines: they are too few to show a margin.
bool isLabel(const std::vector<Stanza>& stanzas) {
    constexpr size_t mostLines = 3;
    constexpr int fewWords = 4;
    if (stanzas.size() != 1 || stanzas[0].size() > mostLines || stanzas[0][0]->block->zoneRecord) return false;
    return std::ranges::all_of(stanzas[0], [&](const PageLine* line) {
        const bool isFirst = line == stanzas[0].front();
        return wordsIn(*line) <= fewWords && !Fa_LineEndsHyphenated(*line) && !Fa_Font(line->formatFont).isBold() &&
               (isFirst || !startsSmall(*line));
    });
}

// Verse in small letters shows only over several stanzas: a compositor leaves no room for the next word, a poet often.
bool isPoem(const std::vector<Stanza>& stanzas) {
    constexpr int fewestStanzas = 2, fewestEnds = 6;
    int withRoom = 0, ends = 0, stanzasWithRoom = 0;
    for (const Stanza& stanza : stanzas) {
        const int margin = std::ranges::max(stanza, {}, &PageLine::right)->right, before = withRoom;
        for (const PageLine* line : stanza) {
            const bool isTyped = Fa_Font(line->formatFont).pitch != variablePitch;
            if (isTyped || wordsIn(*line) > mostWords || Fa_LineEndsHyphenated(*line)) return false;
            if (line == stanza.back() || endsSentence(*line) || line->formatFlags & FormatFlag::BesideRight) continue;
            ends++;
            withRoom += Fa_NextLineFitEnd(*line) < margin;
        }
        stanzasWithRoom += withRoom > before;
    }
    return stanzasWithRoom >= fewestStanzas && ends >= fewestEnds && 5 * withRoom >= 2 * ends;
}

// Among lines that end at the same picture
bool isFullBeside(const PageLine& line) {
    const int end = Fa_NextLineFitEnd(line);
    return std::ranges::all_of(std::array{Fa_PrevTextLine(&line), Fa_NextTextLine(&line)}, [&](const PageLine* other) {
        return !other || !(other->formatFlags & FormatFlag::BesideRight) || other->right < end;
    });
}

} // namespace

bool isWrappedInsideSentence(const PageLine& line) {
    constexpr int fewestWords = 4;
    const PageLine* next = Fa_NextTextLine(&line);
    if (!next || Fa_LineStartsWithMarker(*next)) return false;
    if (endsSentence(line) || (wordsIn(line) < fewestWords && !isJustified(line))) return false;
    const bool isBeside = line.formatFlags & FormatFlag::BesideRight; // it ends where the picture begins
    if (!startsSmall(*next)) return isBeside && isFullBeside(line);
    if (isBeside) return true;
    // What is set in on both sides has a margin of its own.
    const LineExtent block = lineExtent(*line.block);
    return Fa_NextLineFitEnd(line) > block.right - (next->left <= line.left ? next->left - block.left : 0);
}

void Fa_MarkVerse(TextBlockRecord& block) {
    const std::vector<Stanza> stanzas = stanzasOf(block);
    const bool areAllVerse = isPoem(stanzas), areAllFree = areVerses(stanzas) || isLabel(stanzas);
    for (const Stanza& stanza : stanzas) {
        const bool isThisVerse = areAllFree || isVerse(stanza), hasSmallItems = haveSmallItems(stanza);
        for (PageLine* line : stanza)
            setFlag(*line, FormatFlag::EndsVerse,
                    line != stanza.back() && (areAllVerse || (isThisVerse && !runsOver(*line, hasSmallItems))));
    }
}
