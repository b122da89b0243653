#include "fragments/RunScanner.h"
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
    std::vector<Sign> signs;
    int chunks = 0, unread = 0, leaders = 0;
    for (SChunk& chunk : chunksOf(word)) {
        ++chunks;
        if (!chunk.guesses) {
            ++unread;
            continue;
        }
        const uint8_t code = chunk.guesses->name[0];
        if (!Lang_CharHasFlags(code, Char::Leader)) continue;
        ++leaders;
        const auto sign = std::ranges::find(signs, code, [](const Sign& s) { return s.chunk->guesses->name[0]; });
        if (sign != signs.end())
            ++sign->count;
        else
            signs.push_back({&chunk, 1});
    }
    const auto most = std::ranges::max_element(signs, {}, &Sign::count);
    if (most == signs.end() || most->count < fewestRepeats) return nullptr;
    const bool isMostlyLeader = chunks >= fewestChunks && unread / 4 + unread / 8 + leaders > chunks / 2;
    return isMostlyLeader || most->count >= surelyRepeated ? most->chunk : nullptr;
}

void keepOnly(WordChunk& word, SChunk* kept) {
    ScanFragment* sample = kept->combs->item;
    for (SChunk* chunk = std::exchange(word.schunks, kept); chunk;) {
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
