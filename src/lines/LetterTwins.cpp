#include "lines/ReadingDecisions.h"

#include "classify/DottedStem.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "text/ChunkRuns.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"
#include "text/SegmentChunk.h"

#include <algorithm>
#include <string_view>
#include <vector>

namespace {

using Chunks = std::vector<SChunk*>;

bool isOneOf(const SChunk& chunk, std::string_view letters) {
    return chunk.guesses && isOneCharacter(*chunk.guesses) &&
           letters.find(char(chunk.guesses->name[0])) != letters.npos;
}

// I or l, and the other one reads as well.
bool isTwin(const SChunk& chunk) {
    constexpr int same = 5; // equal pictures score a point or two apart
    if (!isOneOf(chunk, "Il")) return false;
    const Guess* other = Lex_FindGuessByName(&chunk, isReadAs(chunk, "I") ? "l" : "I");
    return other && other->score + same >= chunk.guesses->score;
}

void readAs(SChunk& chunk, char letter) { Lex_SetGuessCode(chunk.guesses, uint8_t(letter)); }

// III, XII: no other word is made of these letters alone.
bool isRomanNumber(const Chunks& chunks) {
    size_t letters = 0, twins = 0;
    bool hasEnded = false; // nothing stands between the letters of a number
    for (const SChunk* chunk : chunks) {
        if (!chunk->guesses || !startsWith(*chunk->guesses, Char::Letter | Char::Digit)) {
            hasEnded = letters > 0;
            continue;
        }
        if (hasEnded) return false;
        ++letters;
        if (isOneOf(*chunk, "Il")) {
            if (isReadAs(*chunk, "l") && !isTwin(*chunk)) return false;
            ++twins;
        } else if (!isOneOf(*chunk, "VXLC"))
            return false;
    }
    return letters >= 2 && twins > 0;
}

bool startsWithCapital(const WordChunk* word) { return word && beginsWith(word->schunks, Char::Capital); }

// An I rather than an l or an i without its dot: no word starts with certain letters after an l, and an unknown word is
// a name where the next one is, too.
void readStart(const WordChunk& word, const Chunks& chunks) {
    constexpr size_t fewest = 4;
    const auto first =
        std::ranges::find_if(chunks, [](const SChunk* chunk) { return beginsWith(chunk, Char::Letter); });
    if (first == chunks.end() || first + 1 == chunks.end() || !isOneOf(**first, "il")) return;
    if (isReadAs(**first, "i")) {
        const SChunk& next = **(first + 1);
        const bool isInWord = beginsWith(&next, Char::Letter) && chunks.size() >= fewest;
        if (isInWord && lacksDot(**first)) readAs(**first, 'I');
        return;
    }
    const SChunk& second = **(first + 1);
    const bool isImpossible = isOneOf(second, "bcdfgkmnpqrstvwxz") || beginsWith(&second, Char::Capital);
    if (isImpossible || (isTwin(**first) && chunks.size() >= fewest && startsWithCapital(word.next)))
        readAs(**first, 'I');
}

// Of the single strokes only I is a word, and in some languages i.
void readAlone(const WordChunk& word, const Chunks& chunks) {
    if (chunks.size() != 1) return;
    const bool isUnknown = !(word.passFlags & Pass::InLexicon);
    if (isReadAs(*chunks.front(), "l") || (isUnknown && isReadAs(*chunks.front(), "i"))) readAs(*chunks.front(), 'I');
}

// In a word of capitals an i is one too.
void readAmongCapitals(const Chunks& chunks) {
    constexpr int fewest = 4;
    int capitals = 0;
    for (const SChunk* chunk : chunks) {
        if (!chunk->guesses || (startsWith(*chunk->guesses, Char::Small) && !isReadAs(*chunk, "i"))) return;
        capitals += startsWith(*chunk->guesses, Char::Capital);
    }
    if (capitals < fewest) return;
    for (SChunk* chunk : chunks)
        if (isReadAs(*chunk, "i")) readAs(*chunk, 'I');
}

// The hook of an f, cut off, looks like an apostrophe.
void dropHook(Chunks& chunks) {
    if (chunks.size() < 2) return;
    SChunk &letter = *chunks[chunks.size() - 2], &mark = *chunks.back();
    if (!isReadAs(letter, "f") || !(isReadAs(mark, "'") || isReadAs(mark, "\x92"))) return;
    const int near = std::max(Box_Height(letter.box) / 8, 1);
    if (mark.box.left > letter.box.right + near || mark.box.top > letter.box.top + near) return;
    Box_Union(letter.box, mark.box);
    letter.next = nullptr;
    Sc_Destroy(&mark);
    chunks.pop_back();
}

// After a small letter comes no I.
void readInside(const Chunks& chunks) {
    for (size_t i = 1; i < chunks.size(); ++i)
        if (beginsWith(chunks[i - 1], Char::Small) && isReadAs(*chunks[i], "I") && isTwin(*chunks[i]))
            readAs(*chunks[i], 'l');
}

// The lexicon knows words in either case: "ServIces". Only "McIntosh" and "MacIntyre" have such a capital.
void readInsideKnown(const Chunks& chunks) {
    for (size_t i = 1; i < chunks.size(); ++i)
        if (beginsWith(chunks[i - 1], Char::Small) && isReadAs(*chunks[i], "I") && !isReadAs(*chunks[i - 1], "c"))
            readAs(*chunks[i], 'i');
}

// An l whose foot is worn looks like an L, but no L is that narrow.
void readNarrowInside(const Chunks& chunks) {
    for (size_t i = 1; i < chunks.size(); ++i) {
        const SChunk &before = *chunks[i - 1], &letter = *chunks[i];
        const SChunk& small = letter.next ? *letter.next : before;
        if (beginsWith(&before, Char::Letter) && isReadAs(letter, "L") && small.guesses &&
            startsWith(*small.guesses, Char::Small) && 3 * Box_Width(letter.box) <= Box_Height(letter.box))
            readAs(*chunks[i], 'l');
    }
}

bool isClearly(const SChunk& chunk, const char* lookalike) {
    constexpr int clear = 700, clearLead = 150;
    const Guess* other = Lex_FindGuessByName(&chunk, lookalike);
    return chunk.guesses && chunk.guesses->score >= std::max(clear, other ? other->score + clearLead : 0);
}

// Text has round brackets; worn ones look like braces.
void readRoundBrackets(const Chunks& chunks) {
    if (chunks.size() < 3) return;
    const bool opens = isReadAs(*chunks.front(), "("), closes = isReadAs(*chunks.back(), ")");
    SChunk &first = *chunks.front(), &last = *chunks.back();
    const bool mayOpen = isReadAs(first, "{") && (closes || Lex_FindGuessByName(&first, "("));
    const bool mayClose = isReadAs(last, "}") && (opens || mayOpen || Lex_FindGuessByName(&last, ")"));
    if (mayOpen && !isClearly(first, "(")) readAs(first, '(');
    if (mayClose && !isClearly(last, ")")) readAs(last, ')');
}

void join(Chunks& chunks, size_t place, char whole) {
    SChunk &left = *chunks[place], &right = *chunks[place + 1];
    readAs(left, whole);
    Box_Union(left.box, right.box);
    left.next = right.next;
    Sc_Destroy(&right);
    chunks.erase(chunks.begin() + int(place) + 1);
}

// What was cut apart where only one letter makes sense: r and n when the r reads as an m as well, and the strokes of W
// and M, whose last one may have gone to the next letter.
void joinWideLetters(Chunks& chunks) {
    constexpr int same = 5;
    for (size_t i = 0; i + 1 < chunks.size(); ++i) {
        SChunk &left = *chunks[i], &right = *chunks[i + 1];
        if (!(left.flags & Chunk::RightCutInInk)) continue;
        if (isReadAs(left, "r") && isReadAs(right, "n")) {
            const Guess* whole = Lex_FindGuessByName(&left, "m");
            if (whole && whole->score + same >= left.guesses->score) join(chunks, i, 'm');
        } else if (isReadAs(left, "V") && isReadAs(right, "V")) {
            join(chunks, i, 'W');
        } else if (isReadAs(left, "v") && isReadAs(right, "v")) {
            join(chunks, i, 'w');
        } else if (isOneOf(left, "Il") && isReadAs(right, "V") && !(right.next && isOneOf(*right.next, "AEIO"))) {
            join(chunks, i, 'M');
        }
    }
}

// Both points of a colon are alike; a semicolon's comma is longer.
bool hasEqualPoints(const SChunk& chunk) {
    std::vector<bool> inked(size_t(Box_Height(chunk.box)));
    forEachInkRun(chunk, [&](int row, int, int) { inked[size_t(row - chunk.box.top)] = true; });
    const auto upperEnd = std::ranges::find(inked, false);
    const auto lower = std::find(upperEnd, inked.end(), true);
    const auto upperRows = upperEnd - inked.begin(), lowerRows = inked.end() - lower;
    return lowerRows > 0 && 4 * lowerRows <= 5 * upperRows;
}

void readColons(const Chunks& chunks) {
    for (SChunk* chunk : chunks)
        if (isReadAs(*chunk, ";") && hasEqualPoints(*chunk)) readAs(*chunk, ':');
}

// Double angle quotes, cut apart, look like brackets, but brackets reach below the line.
void readAngleQuotes(const WordChunk& word, Chunks& chunks) {
    const auto isHalf = [&](const SChunk& chunk, std::string_view marks) {
        return isOneOf(chunk, marks) && chunk.box.bottom < word.baseRow;
    };
    for (size_t i = 0; i + 1 < chunks.size(); ++i) {
        const SChunk &left = *chunks[i], &right = *chunks[i + 1];
        if (isHalf(left, "(<") && isHalf(right, "(<"))
            join(chunks, i, '\xAB');
        else if (isHalf(left, ")>") && isHalf(right, ")>"))
            join(chunks, i, '\xBB');
    }
}

// A yen sign stands before figures; elsewhere it is an M that ink has filled.
void readYenSign(const Chunks& chunks) {
    constexpr std::string_view yen = "\xA5";
    if (chunks.size() < 2 || !isReadAs(*chunks[0], yen) || !chunks[1]->guesses) return;
    if (startsWith(*chunks[1]->guesses, Char::Letter) || isReadAs(*chunks[1], ".")) readAs(*chunks[0], 'M');
}

// The questions of an interview: the tail of a Q is easily lost.
void readQuestion(const WordChunk& word, const Chunks& chunks) {
    if (word.prev || chunks.size() != 2 || !isOneOf(*chunks[0], "O0") || !isReadAs(*chunks[1], ".")) return;
    const Box& box = chunks[0]->box;
    const bool isWide = 3 * Box_Width(box) >= 2 * Box_Height(box);
    if (isWide && Lex_FindGuessByName(chunks[0], "Q")) readAs(*chunks[0], 'Q');
}

} // namespace

void Wd_SettleLetterTwins(WordChunk& word) {
    Chunks chunks;
    for (SChunk& chunk : chunksOf(word)) chunks.push_back(&chunk);
    if (isRomanNumber(chunks)) {
        for (SChunk* chunk : chunks)
            if (isReadAs(*chunk, "l")) readAs(*chunk, 'I');
    } else if (!(word.passFlags & Pass::InLexicon)) {
        readStart(word, chunks);
        readInside(chunks);
        joinWideLetters(chunks);
    } else {
        readInsideKnown(chunks);
    }
    readNarrowInside(chunks);
    readAlone(word, chunks);
    readAmongCapitals(chunks);
    dropHook(chunks);
    readAngleQuotes(word, chunks);
    readRoundBrackets(chunks);
    readColons(chunks);
    readYenSign(chunks);
    readQuestion(word, chunks);
}
