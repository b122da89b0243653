#include "classify/languages/LexiconConstants.h"
#include "engine/ObjectTable.h"
#include "engine/PageGeometry.h"
#include "engine/RuleLists.h"
#include "fragments/PageLimits.h"
#include "fragments/ScanFragment.h"
#include "imaging/rects/BoxSize.h"
#include "lines/chunking/ChunkingSteps.h"
#include "lines/corrections/CorrectionSteps.h"
#include "lines/corrections/ListMarks.h"
#include "lines/fonts/FontRecords.h"
#include "text/ChunkReadings.h"
#include "text/Ranges.h"
#include "text/Signs.h"

#include <algorithm>
#include <cstdlib>

namespace {

constexpr int readable = 170;

bool isReadable(const SChunk& chunk) { return bestScore(chunk) > readable; }

bool Wd_HasConfidentReading(const WordChunk& word) { return countChunks(word, isReadable) > 0; }

// A word that fills a cell of a table by itself.
bool Wd_AloneInTextObject(const WordChunk& word) {
    if (!Obj_IsTextType(word.region)) return false;
    const int handle = Obj_FindChainedContaining(word.region, word.box);
    const RegionObject* cell = handle > 0 ? Obj_At(handle) : nullptr;
    if (!cell) return false;
    const Box& box = cell->outline.box;
    return !(word.prev && word.prev->box.right >= box.left) && !(word.next && word.next->box.left <= box.right);
}

struct NoiseLimits {
    int height, width; // smaller words are noise
};

// Half the height of the words that were read in the line.
NoiseLimits limitsOfLine(int wordHeight, bool hasFont) {
    const int height = (20 * wordHeight + 23) / 46; // by 2.3, rounded
    const int least = pageLimits().smallestTextHeight;
    return {hasFont ? height : std::min(height, least), 2 * pageLimits().smallestLetterWidth};
}

NoiseLimits limitsOfFont(const WordChunk& word, int fontNumber) {
    NoiseLimits limits{};
    if (const FontRecord* font = Font_At(fontNumber)) {
        const int small = font->xHeight.mean, capital = font->capHeight.mean;
        limits.height = small ? small - small / 4 : capital - capital / 2;
        limits.width = (font->normalWidth.mean ? font->normalWidth.mean : font->wideWidth.mean) / 2;
    }
    if (limits.width == 0 && (word.prev || word.next)) limits.width = word.line->metrics.charWidth / 2;
    return {std::max(limits.height, pageLimits().smallestTextHeight),
            std::max(limits.width, pageLimits().smallestLetterWidth)};
}

NoiseLimits Wd_NoiseSizeLimits(const WordChunk& word) {
    constexpr int enoughChunks = 3;
    int chunks = 0, wordHeight = 0, font = 0;
    for (const WordChunk* other = word.line->firstWord; other; other = other->next) {
        if (other == &word || other->passFlags & Pass::DropCapital) continue;
        if (other->passFlags & (Pass::Numeric | Pass::InLexicon)) {
            wordHeight = Box_Height(other->box);
            const int count = Wc_CountSChunks(other);
            if (count > 2) chunks += count;
        }
        if (!font) font = other->fontNumber;
        if (font && chunks > enoughChunks) break;
    }
    return chunks > enoughChunks ? limitsOfLine(wordHeight, font) : limitsOfFont(word, font);
}

// A stroke beside text may be an I, an l or a 1, and have a quotation mark.
bool Wd_HasMarkReading(const WordChunk& word) {
    const auto mayBeStroke = [](const SChunk& chunk) {
        return std::ranges::any_of(readingsOf(chunk), [](const Guess& guess) {
            return isOneCharacter(guess) && Lang_CharHasAttr(guess.name[0], Look::SingleStroke);
        });
    };
    return word.wordFlags & Word::BesideText && std::ranges::any_of(chunksOf(word), mayBeStroke);
}

// The 1 before a row of a table: a letter or figure of that row is as high and stands level with it.
bool isAsHighAsItsRow(const WordChunk& word) {
    constexpr int likely = 700;
    const SChunk& stroke = *word.schunks;
    if (stroke.next || bestScore(stroke) <= likely || !Lang_CharHasAttr(firstCharacter(&stroke), Look::SingleStroke))
        return false;
    const Box& box = stroke.box;
    const int slight = Box_Height(box) / 6;
    const auto isPartner = [&](const auto& other) {
        return 3 * Box_Width(other.box) > Box_Height(box) && Box_Width(other.box) < 2 * Box_Height(box) &&
               std::abs(other.box.top - box.top) <= slight && std::abs(other.box.bottom - box.bottom) <= slight;
    };
    return std::ranges::any_of(wordsOf(*word.line), [&](const WordChunk& other) {
        return &other != &word && (std::ranges::any_of(chunksOf(other), isPartner) ||
                                   std::ranges::any_of(LinkedRange(other.fragments), isPartner));
    });
}

bool isTooSmall(const WordChunk& word) {
    const NoiseLimits limits = Wd_NoiseSizeLimits(word);
    return (word.box.right - word.box.left < limits.width && !Wd_HasMarkReading(word)) ||
           word.box.bottom - word.box.top < limits.height || !(word.wordFlags & (Word::BesideText | Word::TextSized));
}

// Whether the word stands at the height of readable neighbours.
bool standsInLine(const WordChunk& word) {
    if (!(word.wordFlags & Word::BesideText) || !(word.wordFlags & Word::TextSized)) return false;
    int top = SHRT_MAX, bottom = 0;
    const auto widen = [&](const WordChunk* neighbour, int gap) {
        if (!neighbour || gap >= pageLimits().closeGap || !Wd_HasConfidentReading(*neighbour)) return;
        top = std::min(top, neighbour->box.top);
        bottom = std::max(bottom, neighbour->box.bottom);
    };
    if (word.prev) widen(word.prev, word.box.left - word.prev->box.right);
    if (word.next) widen(word.next, word.next->box.left - word.box.right);
    const int half = (bottom - top) / 2;
    return bottom && word.box.top + half > top && word.box.bottom - half < bottom;
}

int countGoodCharacters(const SChunk& chunk, bool isFirst) {
    const std::string_view name = nameOf(*chunk.guesses);
    const auto isGood = [&](char code) {
        return Lang_CharHasFlags(uint8_t(code), Char::Letter | Char::Digit) ||
               (isFirst && isOneOf("([{", uint8_t(code))) || (!chunk.next && isOneOf(")]}", uint8_t(code))) ||
               (!chunk.next && !isFirst && isOneOf(".-+", uint8_t(code)));
    };
    return int(std::ranges::count_if(name, isGood));
}

bool readsAsText(const WordChunk& word) {
    const uint32_t known = Evidence::WellKnown | (word.prev && word.next ? uint32_t(Evidence::Store) : 0);
    int chunks = 0, unread = 0, matched = 0, good = 0;
    for (const SChunk& chunk : chunksOf(word)) {
        ++chunks;
        unread += !chunk.guesses;
        matched += chunk.guesses && chunk.guesses->evidence == Evidence::Matcher;
        if (!isReadable(chunk)) continue;
        if (chunk.guesses->evidence & known) return true;
        good += countGoodCharacters(chunk, &chunk == word.schunks);
    }
    if (unread >= 2 && unread + matched == chunks) good -= chunks / 4;
    return good > (chunks + 1) / 3;
}

bool startsWithSureSign(const SChunk& chunk) {
    constexpr int likely = 300, sure = 700, speck = 25;
    const int area = Box_Width(chunk.box) * Box_Height(chunk.box);
    return area > speck && bestScore(chunk) > (firstCharacter(&chunk) == '>' ? likely : sure);
}

// "<w:r>", alone in its line
bool mayBeTag(const WordChunk& word) {
    const SChunk *first = word.schunks, *last = lastChunk(word);
    return first->next && first->next != last && Lex_FindGuessByName(first, "<") && Lex_FindGuessByName(last, ">");
}

// "}," or "});", alone in its line, where nothing tells a comma from an apostrophe
bool mayEndBlock(const WordChunk& word) {
    const auto isBracket = [](const SChunk& chunk) { return isOneOf(")]}", firstCharacter(&chunk)); };
    const auto isMark = [](const SChunk& chunk) {
        return !chunk.next && isOneOf(",;'", uint8_t(Sign::straightForm(firstCharacter(&chunk))));
    };
    return isBracket(*word.schunks) &&
           std::ranges::all_of(chunksOf(word), [&](const SChunk& chunk) { return isBracket(chunk) || isMark(chunk); });
}

// A letter or figure before a note stands so high that the heights of the line speak against it. A mere stroke may be
// dirt.
bool isRaisedMark(const WordChunk& word) {
    constexpr int likely = 600;
    const WordChunk* text = word.next;
    if (word.prev || word.schunks->next || !text || 2 * countChunks(*text, isReadable) <= Wc_CountSChunks(text))
        return false;
    const int size = Box_Height(word.box), letters = Box_Height(text->box), gap = text->box.left - word.box.right;
    return beginsWith(word.schunks, Char::Letter | Char::Digit) && bestScore(*word.schunks) > likely && gap < letters &&
           5 * Box_Width(word.box) > 2 * size && 3 * size > letters &&
           4 * (text->box.bottom - word.box.bottom) > letters && 4 * sharedRows(word.box, text->box) > size;
}

bool settleRaisedMark(WordChunk& word) {
    if (!isRaisedMark(word)) return false;
    word.passFlags |= Pass::Settled | Pass::InLexicon;
    return true;
}

// A bold hyphen is short, but no dot.
bool settleListMark(WordChunk& word) {
    Guess* mark = Wd_FindFlaggedReading(word.schunks, Char::ListMark | Char::StandsAlone);
    if (mark && mark->name[0] == Sign::Bullet && !isRound(word.box))
        if (Guess* dash = Lex_FindGuessByName(word.schunks, "-")) mark = dash;
    if (!mark || !Wd_IsListMark(word, *mark)) return false;
    if (mark->name[0] == Sign::Bullet && isDotBetweenWords(word) && Lang_CharIsEnabled(Sign::MiddleDot))
        mark->name[0] = Sign::MiddleDot;
    Sc_PromoteToFront(word.schunks, mark);
    word.passFlags |= Pass::Settled | Pass::InLexicon;
    return true;
}

// The points of a sentence that breaks off, the asterisks between two parts of a text, or the hyphens that make a dash
// before a name.
bool isRowOfMarks(const WordChunk& word, int chunks) {
    const auto isPoint = [](const SChunk& chunk) { return isReadable(chunk) && isReadAs(chunk, "."); };
    const auto isAsterisk = [](const SChunk& chunk) { return isReadable(chunk) && isReadAs(chunk, "*"); };
    const auto isStroke = [](const SChunk& chunk) {
        return isReadable(chunk) && (isReadAs(chunk, "-") || firstCharacter(&chunk) == Sign::ShortDash);
    };
    return (chunks >= 3 && (countChunks(word, isPoint) == chunks || countChunks(word, isAsterisk) == chunks)) ||
           (chunks == 2 && (word.next || word.wordFlags & Word::BesideText) && countChunks(word, isStroke) == chunks);
}

// At a line's end, a mark that French sets off by a blank: "suivante :", or a bracket that programs open there. Low and
// high marks may as well be dirt.
bool isTallMarkBesideText(const WordChunk& word) {
    const bool isBracket = isOneOf("([{", firstCharacter(word.schunks));
    return word.wordFlags & Word::BesideText && (isBracket || beginsWith(word.schunks, Char::ClosesWord)) &&
           !Lang_CharShapeClass(firstCharacter(word.schunks), Shape::TopLow | Shape::AboveBase) &&
           2 * topToBottom(word.box) > word.line->metrics.charHeight;
}

// French has a blank within its quotation marks, too, and lists of any language may have » for their bullets. They may
// still be in halves, which read badly.
bool isAngleQuoteBesideText(const WordChunk& word) {
    constexpr int leftAngles = 0xAB;
    const auto mayBeAngle = [](const SChunk& chunk) {
        return std::ranges::any_of(readingsOf(chunk),
                                   [](const Guess& guess) { return isOneOf("<>\xAB\xBB", guess.name[0]); });
    };
    return Lang_LexiconConstants().doubleOpen() == leftAngles && word.wordFlags & Word::BesideText &&
           Wc_CountSChunks(&word) <= 2 && countChunks(word, mayBeAngle) > 0 &&
           3 * topToBottom(word.box) > word.line->metrics.charHeight;
}

// Slanting lines, hatchings and arcs look just like slashes and brackets, but are large and thin, and part no words.
bool isDrawn(const WordChunk& word) {
    const auto isStroke = [](const SChunk& chunk) {
        constexpr int thinnestType = 12; // strokes to its height
        return !beginsWith(&chunk, Char::Letter | Char::Digit) &&
               Box_Height(chunk.box) >= std::max(Eng_Page().yDpi / 5, thinnestType * chunk.strokeWidth);
    };
    const int strokes = countChunks(word, isStroke);
    return 2 * strokes > Wc_CountSChunks(&word) && (strokes > 2 || !(word.wordFlags & Word::BesideText));
}

// The slashes of __/__/____, and the stop or comma behind a line to write on; the I of "I, ____, of ____", too. A
// hyphen is a piece of that line.
bool isBesideBlank(const WordChunk& word) {
    if (beginsWith(word.schunks, Char::Hyphen)) return false;
    const Box& box = word.box;
    const int letter = word.line->metrics.charWidth, reach = word.line->metrics.charHeight;
    const int near = beginsWith(word.schunks, Char::Letter) ? 2 * letter : letter / 2;
    for (const RuleSegment* rule = Ln_HorizontalStrokes(); rule; rule = rule->next)
        if (rule->flags & RuleFlag::Blank && box.top < rule->y1 && rule->y1 < box.bottom + reach &&
            (std::abs(box.left - rule->x2) <= near || std::abs(rule->x1 - box.right) <= near))
            return true;
    return false;
}

bool isNoise(WordChunk& word, Visit visit) {
    if (Wd_AloneInTextObject(word) || (Wd_HasConfidentReading(word) && isBesideBlank(word))) return false;
    if (isDrawn(word)) return true;
    if (const Guess* best = word.schunks->guesses; best && Wd_PlaceOfMark(word, *best) == MarkPlace::Astray)
        return true;
    const int chunks = Wc_CountSChunks(&word);
    if (chunks == 1 && word.wordFlags & Word::FreedFromStroke && !(word.wordFlags & Word::BesideText)) return true;
    if (isRowOfMarks(word, chunks) || (chunks <= 2 && settleListMark(word)) || settleRaisedMark(word)) return false;
    const bool isReadInText =
        ((word.prev && word.next) || isTallMarkBesideText(word) || isAngleQuoteBesideText(word)) &&
        Wd_HasConfidentReading(word);
    if (!isReadInText && isTooSmall(word) && !isAsHighAsItsRow(word)) return true;
    return visit == Visit::Last && !standsInLine(word) && !readsAsText(word) && !startsWithSureSign(*word.schunks) &&
           !mayBeTag(word) && !mayEndBlock(word);
}

} // namespace

bool Wd_IsNoiseWord(WordChunk& word, Visit visit) {
    if (isNoise(word, visit)) return true;
    word.wordFlags |= Word::TextSized;
    return false;
}

void Wd_MarkNoiseWord(WordChunk& word) {
    constexpr int surely = 1000;
    for (SChunk* chunk = word.schunks; chunk; chunk = chunk->next) {
        Guess* filler = Lex_AllocGuess();
        Lex_SetGuessCode(filler, CharCode::WordFiller);
        filler->score = surely;
        filler->evidence = Evidence::Store;
        filler->next = chunk->guesses;
        chunk->guesses = filler;
    }
    word.passFlags |= Pass::Chunked | Pass::LexiconDone | Pass::ZonesDone | Pass::FontDone | Pass::CorrectionsDone |
                      Pass::InLexicon | Pass::Settled;

    // A neighbour that stood beside this word only stands alone now.
    const int reach = pageLimits().closeGap;
    const auto isText = [](const WordChunk* other) { return other && other->wordFlags & Word::TextSized; };
    if (WordChunk* left = word.prev; left && left->wordFlags & Word::BesideText)
        if (!isText(left->prev) || left->box.left - left->prev->box.right >= reach)
            left->wordFlags &= ~Word::BesideText;
    if (WordChunk* right = word.next; right && right->wordFlags & Word::BesideText)
        if (!isText(right->next) || right->next->box.left - right->box.right >= reach)
            right->wordFlags &= ~Word::BesideText;
}
