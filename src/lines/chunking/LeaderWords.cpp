/*
 * Decides whether a word really repeats a leader sign, and then either reduces it or takes its
 * mark away. Sc_DominantRepeat counts the chunks by their first reading. If it finds a sign,
 * keepOnly leaves one chunk with one fragment and destroys the rest; otherwise unmark clears the
 * flags on the word and its fragments.
 */
#include "fragments/PageLimits.h"
#include "fragments/RunScanner.h"
#include "imaging/rects/BoxSize.h"
#include "lines/chunking/ChunkingSteps.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"
#include "text/SegmentChunk.h"
#include "text/WordChunk.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace {

// The chunk whose sign the word repeats, or null.
SChunk* Sc_DominantRepeat(const WordChunk& word) {
    constexpr int fewestRepeats = 3, surelyRepeated = 20, fewestChunks = 4;
    struct Sign {
        SChunk* chunk;
        int count;
    };
    // Only chunks with a reading get into signs, so guesses is not null here.
    const auto signOf = [](const Sign& sign) { return sign.chunk->guesses->name[0]; };
    std::vector<Sign> signs;
    int chunks = 0, leaders = 0;
    for (SChunk& chunk : chunksOf(word)) {
        ++chunks;
        const uint8_t code = chunk.guesses ? chunk.guesses->name[0] : 0;
        const bool isLeader = code && Lang_CharHasFlags(code, Char::Leader);
        leaders += isLeader || topToBottom(chunk.box) <= pageLimits().smallestTextHeight; // dots may have run together
        if (!isLeader) continue;
        const auto sign = std::ranges::find(signs, code, signOf);
        if (sign != signs.end())
            ++sign->count;
        else
            signs.push_back({&chunk, 1});
    }
    const auto most = std::ranges::max_element(signs, {}, &Sign::count);
    if (most == signs.end() || most->count < fewestRepeats) return nullptr;
    // Of 7 chunks, 4 must be leaders or low enough to pass for them; otherwise one sign has to
    // occur 20 times.
    const bool isMostlyLeader = chunks >= fewestChunks && leaders > chunks / 2;
    if (!isMostlyLeader && most->count < surelyRepeated) return nullptr;
    const auto dot = std::ranges::find(signs, '.', signOf);
    const bool areDots = dot != signs.end() && 3 * dot->count >= most->count; // some may have run together
    // Beside 12 dashes, 4 dots are enough for the dot to win, as 3 * 4 >= 12.
    return (areDots ? dot : most)->chunk;
}

void keepOnly(WordChunk& word, SChunk* kept) {
    // Taken before Sc_FreeCombs below; the caller has made sure that there is a comb.
    ScanFragment* sample = kept->combs->item;
    for (SChunk* chunk = std::exchange(word.schunks, kept); chunk;) {
        // Read first, since the chunk may be gone after the next line.
        SChunk* next = chunk->next;
        if (chunk != kept) Sc_Destroy(chunk);
        chunk = next;
    }
    kept->next = nullptr;
    Sc_FreeCombs(kept);
    Sc_AppendComb(kept, sample);

    for (ScanFragment* fragment = std::exchange(word.fragments, sample); fragment;) {
        ScanFragment* next = fragment->next;
        if (fragment != sample) Frag_DestroyFragment(fragment);
        fragment = next;
    }
    sample->next = nullptr;
}

void unmark(WordChunk& word) {
    word.wordFlags &= ~uint32_t(Word::Leader);
    for (SChunk& chunk : chunksOf(word))
        if (chunk.combs) chunk.combs->item->flags &= ~uint32_t(FragFlag::InLeader);
}

}

void Sc_CollapseRepeats(WordChunk& word) {
    SChunk* sign = Sc_DominantRepeat(word);
    if (sign && sign->combs)
        keepOnly(word, sign);
    else
        unmark(word);
}
