#include "classify/languages/CharTables.h"
#include "classify/languages/LexiconConstants.h"
#include "classify/languages/WordVerification.h"
#include "engine/Parameters.h"
#include "imaging/rects/BoxSize.h"
#include "lines/PageLore.h"
#include "lines/chunking/TwinMarks.h"
#include "lines/heights/LineZonePass.h"
#include "lines/punctuation/FinishedChunks.h"
#include "lines/punctuation/PunctuationSteps.h"
#include "text/ChunkReadings.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"
#include "text/Signs.h"
#include "text/TextLine.h"

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <initializer_list>

namespace {

enum : uint8_t {
    lowSingle = 0x82,
    lowDouble = 0x84,
    leftSingle = Sign::LeftQuote,
    rightSingle = Sign::RightQuote,
    leftDouble = Sign::LeftDoubleQuote,
    rightDouble = Sign::RightDoubleQuote,
    leftAngles = 0xAB,
    rightAngles = 0xBB
};

struct QuoteForms {
    uint8_t singleOpen, singleClose, doubleOpen, doubleClose;
};

// A page that may not be read with these marks has straight ones.
uint8_t chosenForm(Param param, uint8_t usual, uint8_t straight) {
    const char* text = Eng_GetParamText(param);
    const uint8_t form = text && *text ? uint8_t(*text) : usual;
    return Lang_CharIsEnabled(form) ? form : straight;
}

// Where the language has angles, a mark of strokes is the double of its single mark.
uint8_t ofStrokes(uint8_t usual, uint8_t single) {
    if (usual != leftAngles && usual != rightAngles) return usual;
    return single == lowSingle ? lowDouble : single == leftSingle ? leftDouble : rightDouble;
}

QuoteForms pageForms() {
    const LexiconConstants& usual = Lang_LexiconConstants();
    QuoteForms forms{chosenForm(Param::SingleOpen, usual.singleOpen(), '\''),
                     chosenForm(Param::SingleClose, usual.singleClose(), '\''),
                     chosenForm(Param::DoubleOpen, ofStrokes(usual.doubleOpen(), usual.singleOpen()), '"'),
                     chosenForm(Param::DoubleClose, ofStrokes(usual.doubleClose(), usual.singleClose()), '"')};
    if (pageLore().hasEnglishMarks && Lang_CharIsEnabled(rightDouble)) {
        forms.singleClose = rightSingle;
        forms.doubleClose = rightDouble;
    }
    return forms;
}

bool isAnyOf(uint8_t code, std::initializer_list<uint8_t> codes) {
    return std::ranges::find(codes, code) != codes.end();
}

bool isMarkBeforeText(const SChunk* chunk) {
    const SChunk* behind = chunk;
    while (behind &&
           (isQuoteStroke(*behind) || isAnyOf(uint8_t(firstCharacter(behind)), {'"', leftDouble, rightDouble})))
        behind = behind->next;
    return behind != chunk && behind && isText(*behind);
}

class QuoteStep {
public:
    explicit QuoteStep(WordChunk& word) : word_(word) {}

    void run() {
        for (SChunk* chunk = word_.schunks; chunk;) {
            SChunk* next = chunk->next;
            visit(*chunk);
            chunk = next;
        }
    }

private:
    WordChunk& word_;
    const int gapLimit_ = 3 * word_.line->metrics.charWidth / 4; // the strokes of a double mark lie closer
    QuoteForms forms_ = pageForms();
    bool isAfterText_ = false;
    bool isWithinMarks_ = false; // an opening one came before
    uint8_t previous_ = 0;       // the character before; 0: none or unread
    SChunk* previousChunk_ = nullptr;

    void visit(SChunk& chunk) {
        if (!chunk.guesses) {
            previous_ = 0;
            previousChunk_ = &chunk;
            return;
        }
        const uint8_t* name = chunk.guesses->name;
        for (size_t at = 0; name[at];) {
            normalise(chunk, at);
            const uint8_t joined = pairForm(name[at]);
            if (!joined || !Ln_MergeCharPair(chunk, at, joined)) {
                previous_ = name[at++];
                continue;
            }
            previous_ = joined;
            if (*name) continue;
            absorbNext(*previousChunk_);
            useAnglesWithinSmallLetters(*previousChunk_);
            return;
        }
        previousChunk_ = &chunk;
        if (previous_ == forms_.doubleOpen || previous_ == forms_.doubleClose) useAnglesWithinSmallLetters(chunk);
    }

    // Makes one character of the one at this place and the one before it, unless their ink lies apart.
    bool Ln_MergeCharPair(SChunk& chunk, size_t at, uint8_t joined) {
        if (at == 0 && (!isPairedWithPrevious(chunk) || isComparison(chunk))) return false;
        uint8_t* name = chunk.guesses->name;
        if (at > 0) {
            name[at - 1] = joined;
        } else {
            Guess& before = *previousChunk_->guesses;
            before.name[nameOf(before).size() - 1] = joined;
        }
        for (; name[at]; ++at) name[at] = name[at + 1];
        return true;
    }

    // Of three strokes the two that are closest are one mark. Where they are as close, the double mark is the outer
    // one.
    bool isPairedWithPrevious(const SChunk& chunk) const {
        const int gap = chunk.box.left - previousChunk_->box.right, outer = isAfterText_ ? gap : gap - 1;
        const bool hasCloserTwin = isQuoteStroke(chunk) && chunk.next && isQuoteStroke(*chunk.next) &&
                                   chunk.next->box.left - chunk.box.right <= outer;
        return gap < gapLimit_ && !hasCloserTwin;
    }

    void normalise(SChunk& chunk, size_t at) {
        uint8_t& code = chunk.guesses->name[at];
        if (Lang_CharHasFlags(code, Char::Letter | Char::Digit)) {
            isAfterText_ = true;
            return;
        }
        if ((isOneOf("/([-", code) || Sign::isDash(code)) && isMarkBeforeText(chunk.next))
            isAfterText_ = isWithinMarks_ = false;
        const bool isMark = isQuoteStroke(chunk) || isAnyOf(code, {forms_.doubleOpen, forms_.doubleClose, '"'});
        isAfterText_ =
            isAfterText_ || ((isWithinMarks_ || !hasText()) && !isMark && !Lang_CharHasFlags(code, Char::OpensWord));
        if (!isAfterText_ && isMark && (isSeenClosing(code, chunk) || isOfShortWord(chunk))) isAfterText_ = true;
        code = normalised(code, chunk);
        isWithinMarks_ = isWithinMarks_ || isMark;
    }

    bool isBesideStroke(const SChunk& chunk) const {
        return (chunk.next && isQuoteStroke(*chunk.next)) || (previousChunk_ && isQuoteStroke(*previousChunk_));
    }

    // Whether a mark before text closes, as in "the ’80s". Only curved marks show that, and a page has such where more
    // words open with them than with two straight strokes.
    bool isSeenClosing(uint8_t code, const SChunk& chunk) {
        if (forms_.singleOpen != leftSingle || !isAnyOf(code, {'\'', leftSingle, rightSingle})) return false;
        int& curved = pageLore().curvedMarks;
        if (code == leftSingle)
            ++curved;
        else if (isBesideStroke(chunk) && hasText())
            --curved;
        else
            return curved > 0;
        return false;
    }

    // Dutch ’t, ’s and ’n, and "’s-Gravenhage". Other words so short may open a quotation.
    bool isOfShortWord(const SChunk& chunk) const {
        const SChunk *letter = chunk.next, *behind = letter ? letter->next : nullptr;
        const bool isConsonant = letter && isOneOf("kmnst", firstCharacter(letter));
        const bool isAlone = !behind || (firstCharacter(behind) == '-' && beginsWith(behind->next, Char::Capital));
        return &chunk == word_.schunks && isQuoteStroke(chunk) && isConsonant && isAlone;
    }

    bool hasText() const { return std::ranges::any_of(chunksOf(word_), isText); }

    // Both strokes, read as one: where ink ran they touch. A single mark is narrow, or small where print lost its tail.
    bool isWideAsTwo(const SChunk& chunk) const {
        const int lean = isSlanted(word_) ? Box_Height(chunk.box) / 3 : 0, width = Box_Width(chunk.box) - lean;
        const int letters = word_.line ? word_.line->metrics.charHeight : 0;
        return letters > 0 && 2 * width * width > letters * Box_Height(chunk.box);
    }

    // As in German "Hans’ Auto". A mark that closes is turned there, but the line network takes it for a straight one,
    // too: then another must have opened on the line.
    bool isApostrophe(uint8_t code, const SChunk& chunk) const {
        if (forms_.singleClose != leftSingle || code == leftSingle || isWithinMarks_ || isBesideStroke(chunk))
            return false;
        const SChunk* mark = nullptr; // the last one before this word
        for (const WordChunk* before = word_.prev; before && !mark; before = before->prev)
            for (const SChunk& other : chunksOf(*before))
                if (isReadAs(other, lowSingle) || isReadAs(other, leftSingle)) mark = &other;
        return !mark || isReadAs(*mark, leftSingle);
    }

    bool isBelowLine(const SChunk& chunk) const {
        return previousChunk_ && chunk.box.bottom > previousChunk_->box.bottom && word_.line &&
               word_.line->groupStats.valid && chunk.box.bottom > word_.line->groupStats.baseRow;
    }

    uint8_t normalised(uint8_t code, const SChunk& chunk) {
        const bool isLowOpening = !isAfterText_ && forms_.doubleOpen == lowDouble && code == ',';
        const bool isStroke = code == forms_.singleOpen || code == forms_.singleClose || code == leftSingle ||
                              code == rightSingle || code == '\'' || isLowOpening;
        const bool isWithinWord = previousChunk_ && isText(*previousChunk_) && chunk.next && isText(*chunk.next);
        const bool isSingle = isStroke && (isWithinWord || !isWideAsTwo(chunk));
        const bool isDouble = !isSingle && (isStroke || code == forms_.doubleOpen || code == forms_.doubleClose ||
                                            code == leftDouble || code == rightDouble || code == '"');
        if ((isSingle || isDouble) && !isAfterText_ && word_.baseRow > 0) followInk(code, chunk.box.bottom);
        const bool mayOpen = previous_ == 0 || previous_ == ',' || previous_ == lowSingle ||
                             (!isAfterText_ && Lang_CharHasFlags(previous_, Char::OpensWord));
        if (code == lowSingle && !(mayOpen && hasText())) return ',';
        if (isSingle && isWithinWord && Lang_CharIsEnabled(rightSingle)) return rightSingle; // an apostrophe
        if (isSingle && isAfterText_ && isBelowLine(chunk)) return ',';
        if (isSingle && isAfterText_ && isApostrophe(code, chunk)) return rightSingle;
        if (isSingle) return isAfterText_ ? forms_.singleClose : forms_.singleOpen;
        if (isDouble) return isAfterText_ ? forms_.doubleClose : forms_.doubleOpen;
        return code;
    }

    // Whether a word opens with low marks or high ones, and with “ or ”, is seen, whatever its language has usually.
    // Where it opens with “, it closes with ”.
    void followInk(uint8_t code, int bottom) {
        const auto open = [&](uint8_t single, uint8_t twice) {
            if (Lang_CharIsEnabled(single)) forms_.singleOpen = single;
            if (Lang_CharIsEnabled(twice)) forms_.doubleOpen = twice;
        };
        const bool isHigh = bottom < word_.baseRow, isTurned = code == leftSingle || code == leftDouble;
        if (forms_.singleOpen == leftSingle && bottom > word_.baseRow) open(lowSingle, lowDouble);
        if (forms_.singleOpen == lowSingle || forms_.singleOpen == rightSingle) {
            bool& isEnglish = pageLore().hasEnglishMarks;
            isEnglish = isHigh && (isTurned || forms_.doubleOpen == lowDouble);
            forms_ = pageForms();
            if (isEnglish) open(leftSingle, leftDouble);
        }
    }

    // What the character and the one before it are together, or 0.
    uint8_t pairForm(uint8_t code) const {
        const auto ifEnabled = [](uint8_t form) { return Lang_CharIsEnabled(form) ? form : uint8_t(0); };
        if (previous_ == 0) return 0;
        if (Lang_CodePage() == WindowsPage::Cyrillic && std::strchr("Iil1|", code)) {
            constexpr uint8_t softSign = 0xDC, smallSoftSign = 0xFC, yery = 0xDB, smallYery = 0xFB;
            if (previous_ == softSign) return yery;
            if (previous_ == smallSoftSign) return smallYery;
        }
        if (previous_ != code) return 0;
        if (code == forms_.singleClose && (isAfterText_ || code != forms_.singleOpen)) return forms_.doubleClose;
        if (code == forms_.singleOpen) return forms_.doubleOpen;
        switch (code) {
        case '>': return ifEnabled(rightAngles);
        case '<': return ifEnabled(leftAngles);
        case lowSingle: return ifEnabled(lowDouble);
        }
        return 0;
    }

    // Curved marks hang from the top of the line; marks beside the small letters are angles.
    void useAnglesWithinSmallLetters(SChunk& chunk) {
        uint8_t& code = chunk.guesses->name[0];
        if ((code != leftDouble && code != rightDouble) || !Lang_CharIsEnabled(leftAngles)) return;
        LineZones zones;
        if (!Ln_EstimateZonesFor(&word_, zones, nullptr) || !zones.xLine.count || chunk.box.top <= zones.xLine.high)
            return;
        code = code == leftDouble ? leftAngles : rightAngles;
    }
};

// The hooks of Czech ď and ť stand beside them, as an apostrophe would.
void joinHooks(WordChunk& word) {
    constexpr uint8_t hookedD = 0xEF, hookedT = 0x9D;
    if (Lang_CodePage() != WindowsPage::Central || !Lang_CharIsEnabled(hookedD)) return;
    for (SChunk& letter : chunksOf(word)) {
        int strokes = 0;
        for (const SChunk* behind = letter.next; behind && isQuoteStroke(*behind); behind = behind->next) ++strokes;
        const uint8_t plain = uint8_t(firstCharacter(&letter));
        if (strokes % 2 == 0 || !(isReadAs(letter, "d") || isReadAs(letter, "t"))) continue;
        SChunk* hook = std::exchange(letter.next, letter.next->next);
        Lex_SetGuessCode(letter.guesses, plain == 'd' ? hookedD : hookedT);
        const bool isKnown = Lex_CheckWordCopy(&word, Visit::Last) & Pass::InLexicon;
        letter.next = hook;
        if (isKnown) {
            absorbNext(letter);
            letter.guesses->evidence |= Evidence::Settled;
            word.passFlags |= Pass::InLexicon;
        } else {
            Lex_SetGuessCode(letter.guesses, plain);
        }
    }
}

} // namespace

void Ln_NormaliseQuotes(WordChunk& word) {
    joinHooks(word);
    QuoteStep(word).run();
}

void Ln_ReadMarksOfThousands(WordChunk& word) {
    for (const SChunk& figure : chunksOf(word)) {
        SChunk* mark = figure.next;
        if (!beginsWith(&figure, Char::Digit) || !mark || !isOneOf("/*", firstCharacter(mark))) continue;
        int figures = 0;
        for (const SChunk* behind = mark->next; beginsWith(behind, Char::Digit); behind = behind->next) ++figures;
        if (figures == 3 && mark->box.bottom <= centreRow(figure.box))
            Lex_SetGuessCode(mark->guesses, Lang_CharIsEnabled(rightSingle) ? int(rightSingle) : '\'');
    }
}
