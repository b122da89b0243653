/*
 * Judges the gaps between the words of each line and notes in flags what speaks for a column
 * there: numbers, tokens or a label beside it, its width, a ruling through it. Words are
 * classified first, then the gaps are measured, and both results are joined; gap i lies between
 * words i and i + 1. Gaps too narrow to part columns lose their flags, and marked ones are chained
 * from the line's attachedItems. Lines have to come from top to bottom, as one font position moves
 * along with them.
 */
#include "format/tables/GapMarks.h"

#include "format/CharacterWidths.h"
#include "format/LineWalkers.h"
#include "format/WordTokens.h"
#include "format/tables/SpanAlignment.h"
#include "pagetext/FontTable.h"

#include <algorithm>
#include <cstdlib>

namespace {

constexpr int character = 4; // in quarters

// The usable font at ever later characters of a block
class FontCursor {
public:
    explicit FontCursor(const TextBlockRecord& block)
        : next_(block.fontChanges.first), font_(isUsableFont(block.firstFont) ? block.firstFont : 0) {}

    int at(int charIndex) {
        // Moves forward only, so the indexes asked for must not fall. A change to an unusable font
        // is passed over, and the last usable one stays in force.
        for (; next_ && next_->charIndex <= charIndex; next_ = next_->next)
            if (isUsableFont(next_->value)) font_ = next_->value;
        return font_;
    }

private:
    const TextChange* next_;
    int font_;
};

struct MarkedWord : LineWord {
    Characters text;
    bool isNumber, isToken, endsWithComma;
};

bool isNumeric(PageLine& line, const LineWord& word) {
    return Fa_DecimalPosition({.line = &line,
                               .first = word.firstChar,
                               .last = word.lastChar,
                               .left = word.left,
                               .right = word.right,
                               .startGap = word.gapBefore,
                               .endGap = word.gapAfter})
        .isNumeric;
}

// Commas make an enumeration of numbers or signs, which is text.
std::vector<MarkedWord> markedWords(PageLine& line) {
    std::vector<MarkedWord> words;
    LineWord place = firstWordOf(line);
    do {
        // Read before the new word is added, as that one becomes the last.
        const bool isBehindComma = !words.empty() && words.back().endsWithComma;
        MarkedWord& word = words.emplace_back(place);
        // An empty word stays in the list without marks, so that words and gaps keep their
        // indexes; the loop still moves on to the next word.
        if (word.firstChar > word.lastChar) continue;
        word.text =
            charsOf(line).subspan(size_t(word.firstChar - line.firstChar), size_t(word.lastChar - word.firstChar + 1));
        word.endsWithComma = word.text.back().code == ',';
        word.isToken = !isBehindComma && IsSpecialToken(word.text);
        // In "3, 5, 8" no word is a number: the first two end with a comma, and the last stands
        // behind one.
        word.isNumber = !isBehindComma && !word.endsWithComma && isNumeric(line, word);
    } while (moveToNextWord(line, place));
    // In "$ 12" the sign counts as a number too, so the gap before the sign is marked as one with
    // a number behind it.
    for (size_t i = 1; i < words.size(); i++)
        if (words[i].isNumber && Fa_AfterSingleMark(*words[i].gapBefore)) words[i - 1].isNumber = true;
    return words;
}

class GapMarker {
public:
    explicit GapMarker(const TextBlockRecord& block) : block_(block), fonts_(block) {
        for (const PageRuling& ruling : Out_PageModel().rulings)
            if (!ruling.horizontal) verticalRulings_.push_back(&ruling);
    }

    void mark(PageLine& line) {
        // What an earlier run left is cleared, so a line can be marked again.
        line.formatFlags &= ~uint32_t(FormatFlag::NumberFirst | FormatFlag::TokenFirst);
        line.attachedItems = nullptr;
        const std::vector<MarkedWord> words = markedWords(line);
        if (words.front().isNumber) line.formatFlags |= FormatFlag::NumberFirst;
        if (words.front().isToken) line.formatFlags |= FormatFlag::TokenFirst;
        measureGaps(words);
        const bool hasManyWords = Fa_CountWordsOverlapping(line, line.left, line.right) >= 3;
        uint32_t allFlags = 0;
        for (size_t i = 0; i + 1 < words.size(); i++) {
            WhiteMarkup& gap = *words[i].gapAfter;
            const uint32_t flags = flagsOfWords(words, i) | flagsOfWhite(gap, widths_[i], hasManyWords);
            gap.gapFlags = mayPartColumns(widths_[i], flags, line.formatFont) ? flags : 0;
            // Taken before the width test counts: a bullet behind a narrow gap still makes the
            // line one with a wide gap, though that gap itself gets no flags.
            allFlags |= flags;
        }
        attachMarkedGaps(line, allFlags & (GapFlag::Wide | GapFlag::Tab));
    }

private:
    void measureGaps(const std::vector<MarkedWord>& words) {
        widths_.clear();
        openGaps_ = linesToWriteOn_ = 0;
        for (const WhiteMarkup* gap = words.front().gapAfter; gap; gap = gap->next) {
            widths_.push_back(Fa_ScaleToUnit(gap->gapRight - gap->gapLeft, fonts_.at(gap->charIndex)));
            if (widths_.back() < character) continue;
            openGaps_++;
            linesToWriteOn_ += gap->leader[0] == '_' && !gap->leader[1] && isFilled(*gap);
        }
    }

    static bool isFilled(const WhiteMarkup& gap) {
        // The leader must cover a quarter of the gap: at least 100 of a width of 400.
        return gap.leader[0] && (gap.leaderRight - gap.leaderLeft) * 100 >= (gap.gapRight - gap.gapLeft) * 25;
    }

    uint32_t flagsOfWords(const std::vector<MarkedWord>& words, size_t index) const {
        const MarkedWord &before = words[index], &after = words[index + 1];
        uint32_t flags = 0;
        if (after.isNumber) flags |= GapFlag::NumberAfter;
        if (after.isToken) flags |= GapFlag::TokenAfter;
        if (before.isNumber) flags |= GapFlag::NumberBefore;
        if (before.isToken) flags |= GapFlag::TokenBefore;
        if (Fa_BulletKind(after.text)) flags |= GapFlag::Wide;
        // Only the first word of a line can be a label. A Roman numeral that is not classed as an
        // enumerator needs a gap of two characters for it.
        const bool isNumeral = !before.text.empty() && Fa_IsRomanNumeral(before.text);
        if (index == 0 &&
            (Fa_TokenClass(before.text) == Token::Enumerator || (isNumeral && widths_[0] >= 2 * character)))
            flags |= GapFlag::AfterLabel;
        return flags;
    }

    uint32_t flagsOfWhite(const WhiteMarkup& gap, int width, bool hasManyWords) const {
        uint32_t flags = width >= 2 * character ? GapFlag::Wide : 0;
        if (isRuled(gap)) flags |= GapFlag::Ruled | GapFlag::Wide;
        // "Name ______ Date ______": what is between lines to write on
        const bool isOnlyOpenGap = openGaps_ >= 3 && linesToWriteOn_ == openGaps_ - 1 && !isFilled(gap);
        if ((hasManyWords && width >= 6 * character) || isOnlyOpenGap) flags |= GapFlag::Tab;
        return flags;
    }

    bool isRuled(const WhiteMarkup& gap) const {
        // Half a line height above the baseline, in the page's coordinates like the ruling. A
        // ruling at y 1000 with a length of 400 reaches from 800 to 1200, and this middle has to
        // lie between them.
        const int middle = block_.originY + gap.line->baseline - Fa_Font(gap.line->formatFont).lineHeight / 2;
        return std::ranges::any_of(verticalRulings_, [&](const PageRuling* ruling) {
            const int x = ruling->x - block_.originX;
            return gap.gapLeft < x && x < gap.gapRight && 2 * std::abs(middle - ruling->y) < ruling->length;
        });
    }

    // Marked gaps behind plain ones count only in a line with a gap that is wide.
    static void attachMarkedGaps(PageLine& line, bool hasWideGap) {
        WhiteMarkup** link = &line.attachedItems;
        for (WhiteMarkup* gap = line.markup.first; gap; gap = gap->next) {
            gap->nextAttached = nullptr;
            // For a marked, a plain and a marked gap, only the first is attached then. The last
            // keeps its flags, so it can still carry a column on, but it opens none.
            if (!gap->gapFlags && !hasWideGap) return;
            if (!gap->gapFlags) continue;
            *link = gap;
            link = &gap->nextAttached;
        }
    }

    const TextBlockRecord& block_;
    std::vector<const PageRuling*> verticalRulings_;
    FontCursor fonts_;
    std::vector<int> widths_; // of the line's gaps, in quarters of a character
    int openGaps_ = 0, linesToWriteOn_ = 0;
};

} // namespace

void Fa_MarkGaps(TextBlockRecord& block) {
    GapMarker marker(block);
    for (PageLine* line = Fa_FirstLine(&block); line; line = Fa_NextLine(line)) marker.mark(*line);
}

void Fa_MarkGapsAndColumns(TextBlockRecord& block) {
    Fa_MarkGaps(block);
    Fa_MarkGapColumns(block);
}

bool mayPartColumns(int width, uint32_t gapFlags, int font) {
    constexpr uint32_t betweenNumbers = GapFlag::NumberBefore | GapFlag::NumberAfter;
    const bool isBlankEnough = Fa_Font(font).pitch == variablePitch || (gapFlags & betweenNumbers) == betweenNumbers;
    // A ruled gap may have any width. In variable pitch 4 quarters are enough; in fixed pitch a
    // plain blank is itself a character wide, so 8 are needed, except between two numbers.
    return gapFlags & GapFlag::Ruled || width >= (isBlankEnough ? 1 : 2) * character;
}
