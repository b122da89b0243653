/*
 * Builds new words out of a list of letters and puts them where finished words stood. The list is
 * split at its blanks, and each stretch becomes chunks: copies where all letters of an old chunk
 * stay, new ones measured on the page where something changed. Borders, fonts and copies are taken
 * from the old words, so these are destroyed only when all new words exist. After that the new
 * words enter the line, and only then are their quotes and dashes put in order.
 */
#include "lines/proofreading/Rewriting.h"

#include "classify/languages/WordVerification.h"
#include "engine/PageImage.h"
#include "imaging/bitmap/BitCounts.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "lines/flow/Lines.h"
#include "lines/punctuation/PunctuationSteps.h"
#include "text/ChunkReadings.h"
#include "text/ReadingList.h"
#include "text/SegmentChunk.h"
#include "text/Words.h"

#include <algorithm>
#include <climits>

namespace {

// White parts the point of a ! from its stroke.
bool hasPointAtFoot(const Box& box) {
    const Bitmap& page = Eng_PageImage();
    if (!Box_Contains(wholeOf(page), box)) return false;
    // Only the lowest third is looked at: of 30 rows the last ten. A box of fewer than three rows
    // has no such third, and the answer is false.
    for (int y = box.bottom - Box_Height(box) / 3; y < box.bottom; ++y)
        if (inkInRange(page.row(y), box.left, box.right) == 0) return true;
    return false;
}

class Rewriting {
public:
    Rewriting(const FirstReading& first, const std::vector<NewLetter>& letters, const Passage& passage)
        : first(first), letters(letters), passage(passage) {}

    // Of the letters from `start` up to `end`. They are copies: the first reading keeps its own.
    std::vector<SChunk*> chunksFor(size_t start, size_t end) const {
        std::vector<SChunk*> chunks;
        // A chunk may stand for more than one letter, so the step is the length of the reading
        // just added: a copy read as "rn" moves on by two, a new chunk by its one letter.
        for (size_t i = start; i < end; i += nameOf(*chunks.back()->guesses).size())
            chunks.push_back(staysWhole(i) ? copyOf(*originOf(i), letters[i].confidence) : newChunk(i));
        for (SChunk* chunk : chunks) passage.markShift(*chunk);
        return chunks;
    }

private:
    const FirstReading& first;
    const std::vector<NewLetter>& letters;
    const Passage& passage;

    const SChunk* chunkAt(int place) const {
        // A place of -1 becomes the largest size_t and so gives nullptr, as one behind the last
        // letter does. The callers rely on this at both ends.
        return size_t(place) < first.letters.size() ? first.letters[size_t(place)].chunk : nullptr;
    }
    const SChunk* originOf(size_t i) const { return i < letters.size() ? chunkAt(letters[i].origin) : nullptr; }
    bool isSame(size_t i) const {
        return originOf(i) && uint8_t(first.text[size_t(letters[i].origin)]) == letters[i].code;
    }

    // Whether all letters of a chunk stay, from this one on.
    bool staysWhole(size_t i) const {
        // This also makes sure that there is an old chunk before its name is asked for. From the
        // middle of a chunk the answer is false: starting at the n of "rn", the loop meets a
        // letter of the next chunk.
        if (!isSame(i)) return false;
        const size_t end = i + nameOf(*originOf(i)->guesses).size();
        for (size_t k = i + 1; k < end; ++k)
            if (originOf(k) != originOf(i) || !isSame(k)) return false;
        return true;
    }

    // Whether it is the ink of one chunk that is read otherwise: nothing beside it was put in or left out.
    bool takesPlaceOfChunk(size_t i) const {
        // Origins 4, 5, 6 from three chunks say yes for 5. With 4, 5, 7 a letter was left out, and
        // a neighbour of the same chunk means that the ink is shared; both say no. At the ends -1
        // and the count of letters stand in for the missing neighbour.
        const int origin = letters[i].origin;
        const int before = i > 0 ? letters[i - 1].origin : -1;
        const int behind = i + 1 < letters.size() ? letters[i + 1].origin : int(first.letters.size());
        return origin >= 0 && before == origin - 1 && behind == origin + 1 && chunkAt(before) != chunkAt(origin) &&
               chunkAt(behind) != chunkAt(origin);
    }

    // The first column of the letter; that behind the last one for their count.
    int borderBefore(size_t i) const {
        // With capitals of 30 rows a letter reaches at most 20 columns from its middle where no
        // other letter bounds it. The words beside the passage and the blanks within it limit that
        // further: a middle at 100 and a blank at 90 give 90, not 80. newChunk ends one column
        // before the next border, so neighbours share none.
        const int reach = 2 * passage.capitalHeight() / 3;
        const WordChunk *before = first.letters.front().word->prev, *behind = first.letters.back().word->next;
        if (i == 0) return std::max(letters[i].column - reach, before ? before->box.right + 1 : 0);
        if (i == letters.size()) return std::min(letters[i - 1].column + reach, behind ? behind->box.left : INT_MAX);
        if (letters[i - 1].code == ' ') return std::max(letters[i].column - reach, letters[i - 1].column);
        if (letters[i].code == ' ') return std::min(letters[i - 1].column + reach, letters[i].column);
        return passage.cutBetween(letters[i - 1].column, letters[i].column);
    }

    static SChunk* copyOf(const SChunk& chunk, int leastConfidence) {
        SChunk* copy = Sc_Alloc();
        *copy = {.box = chunk.box,
                 .flags = chunk.flags,
                 .guesses = Lex_AllocGuess(),
                 .pieces = chunk.pieces,
                 .ink = chunk.ink,
                 .strokeWidth = chunk.strokeWidth};
        *copy->guesses = *chunk.guesses;
        // The assignment above brought along the link to the old chunk's further guesses. The copy
        // must not hang on to that list.
        copy->guesses->next = nullptr;
        copy->guesses->score = std::max(bestScore(chunk), leastConfidence);
        return copy;
    }

    // The network has seldom met a ! before an angle quote, and is sure that it is an l.
    uint8_t codeOf(size_t i, const Box& ink) const {
        constexpr std::string_view angles = "\xAB\xBB";
        const bool isBeforeAngles = i + 1 < letters.size() && isOneOf(angles, letters[i + 1].code);
        return isBeforeAngles && isOneOf("Il", letters[i].code) && hasPointAtFoot(ink) ? '!' : letters[i].code;
    }

    SChunk* newChunk(size_t i) const {
        SChunk* chunk = Sc_Alloc();
        // Ink that was one chunk keeps its box as it was measured. Borders reckoned from the
        // middles of letters are rougher, and serve only where letters were put in, left out,
        // joined or parted.
        if (takesPlaceOfChunk(i)) {
            chunk->box = originOf(i)->box;
            chunk->flags = originOf(i)->flags & Chunk::EndsOfStroke;
        } else
            chunk->box = passage.inkBox(borderBefore(i), borderBefore(i + 1) - 1);
        chunk->pieces = 1;
        Guess* reading = chunk->guesses = Lex_AllocGuess();
        // The box has to be set by now, as codeOf looks in it for the point of a !.
        Lex_SetGuessCode(reading, codeOf(i, chunk->box));
        reading->score = letters[i].confidence;
        reading->evidence = Evidence::Network;
        return chunk;
    }
};

// It has the font of the word that stood there.
WordChunk* newWord(const std::vector<SChunk*>& chunks, Words oldWords) {
    Box box;
    for (const SChunk* chunk : chunks) Box_Union(box, chunk->box);
    // The old word that shares the most columns is copied as a whole, which brings its font. Its
    // links, fragments, chunks, box and confidence belong to the old place and text and are
    // replaced below.
    WordChunk* word = Wc_NewRaw();
    *word =
        **std::ranges::max_element(oldWords, {}, [&](const WordChunk* old) { return sharedColumns(old->box, box); });
    word->next = word->prev = word->nextPending = word->prevPending = nullptr;
    word->fragments = nullptr;
    word->schunks = linkChunks(chunks);
    word->box = box;
    // A word is as sure as its weakest chunk: 90, 85 and 40 give 40. There must be at least one
    // chunk.
    word->confidence =
        bestScore(**std::ranges::min_element(chunks, {}, [](const SChunk* one) { return bestScore(*one); }));
    Lex_CheckAnew(*word);
    return word;
}

}

void Wd_RewriteWords(Words oldWords, const FirstReading& first, const std::vector<NewLetter>& letters,
                     const Passage& passage) {
    const Rewriting rewriting(first, letters, passage);
    std::vector<WordChunk*> words;
    // "ab cd" gives the stretches 0 to 2 and 3 to 5, the blank at 2 being stepped over. Each blank
    // has to follow a letter, for newWord can't do with an empty stretch.
    for (size_t start = 0, end = 0; start < letters.size(); start = end + 1) {
        for (end = start; end < letters.size() && letters[end].code != ' ';) ++end;
        words.push_back(newWord(rewriting.chunksFor(start, end), oldWords));
    }
    // The line is taken from an old word while there still is one.
    TextLine& line = *oldWords.front()->line;
    for (WordChunk* old : oldWords) Wc_Destroy(old);
    for (WordChunk* word : words) Ln_PlaceWordInLine(*word, line);
    for (WordChunk* word : words) {
        Ln_NormaliseQuotes(*word);
        Ln_MergeDashes(*word);
    }
}
