/*
 * Cuts a word into chunks, reads them, and mends poor readings on later visits. Sc_ChunkWord is
 * the way in: the first visit builds all chunks from the fragments, a later one removes a rule,
 * chunks afresh, segments or merely rechecks. The passes work on a row of pointers to chunks and
 * link it into the word's chain at their end, so steps that walk the chain must wait until then.
 * The steps for single signs come last, as they judge finished readings. A word can vanish when
 * its rule is removed, and its pointer is then null.
 */
#include "lines/chunking/WordChunking.h"

#include "fragments/ScanFragment.h"
#include "imaging/Median.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "lines/chunking/ChunkBuilding.h"
#include "lines/chunking/ChunkingSteps.h"
#include "lines/chunking/TwinMarks.h"
#include "lines/flow/Segmentation.h"
#include "lines/segmentation/ReadingInPlace.h"
#include "text/ChunkReadings.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"
#include "text/SegmentChunk.h"
#include "text/StrokeRemoval.h"
#include "text/TextLine.h"
#include "text/Words.h"

#include <algorithm>
#include <utility>

namespace {

constexpr int readable = 180; // the score that a reading needs to settle what a chunk is made of

bool asksToJoin(const SChunk& chunk) { return chunk.flags & (Chunk::WantsLeft | Chunk::WantsRight); }

// The character that starts with the fragment: tried with many pieces first, then with fewer.
SChunk* readCharacter(const Chunking& chunking, ScanFragment* first) {
    // The first trial is kept as the fallback: if no smaller one reads well, the chunk with the
    // most pieces wins. With 5 pieces of which 2 are surplus, the next trial takes 3 at most. When
    // nothing is left to drop the search ends. All trials but the returned one are destroyed here,
    // and the caller owns that one.
    SChunk* fallback = nullptr;
    for (int most = 5;;) {
        SChunk* trial = Sc_BuildChunk(chunking, first, most);
        const int score = classify(chunking, trial);
        if (asksToJoin(*trial) || score >= readable) {
            if (fallback) Sc_Destroy(fallback);
            return trial;
        }
        const int surplus = Sc_FragmentsToDrop(*trial);
        most = trial->pieces - surplus;
        if (fallback)
            Sc_Destroy(trial);
        else
            fallback = trial;
        if (surplus == 0) return fallback;
    }
}

ScanFragment* fragmentAfter(const SChunk& chunk) {
    // The chunk must have a comb. Its last one holds the last fragment used, and null behind that
    // ends the walk through the word.
    const Comb* comb = chunk.combs;
    while (comb->next) comb = comb->next;
    return comb->item->next;
}

ChunkRow chunkRowOf(const WordChunk& word) {
    ChunkRow row;
    for (SChunk& chunk : chunksOf(word)) row.push_back(&chunk);
    return row;
}

// Marks chunks whose pieces stand one above the other.
void Sc_MarkStackBreaks(WordChunk& word) {
    for (SChunk& chunk : chunksOf(word)) {
        if (!chunk.combs) continue;
        Box box = chunk.combs->item->box;
        for (const Comb* comb = chunk.combs->next; comb; comb = comb->next) {
            const Box& piece = comb->item->box;
            // The box grows only by pieces that share rows with it. A stem in rows 10 to 30 and a
            // dot in rows 2 to 6 are stacked, since 6 < 10.
            if (piece.bottom < box.top || piece.top > box.bottom)
                chunk.flags |= Chunk::Stacked;
            else
                Box_Union(box, piece);
        }
    }
}

// Builds the chain anew, whatever the word held before. The next fragment is looked up only after
// joinLast, because a join changes which fragment the last chunk ends with.
void Sc_ChunkPass(WordChunk& word, bool isTorn = false) {
    constexpr int mostFragments = 192; // more are no word
    Sc_DestroyChain(std::exchange(word.schunks, nullptr));
    Chunking chunking = Sc_ChunkLimits(word, Visit::First);
    chunking.isTorn = isTorn;
    const bool readsAll = word.wordFlags & Word::Leader || Wc_CountFragments(&word) <= mostFragments;
    ChunkRow row;
    int tried = 0;
    const auto readWell = [](const ChunkRow& chunks) {
        return int(std::ranges::count_if(chunks, [](const SChunk* chunk) { return bestScore(*chunk) >= 400; }));
    };
    for (ScanFragment* first = word.fragments; first; first = fragmentAfter(*row.back())) {
        row.push_back(readCharacter(chunking, first));
        joinLast(chunking, row);
        Box_Union(word.box, row.back()->box);
        // A heap of fragments is given up once 9 or more characters were tried and fewer than half
        // of the chunks score 400: 4 good ones of 9 end it, 5 do not. The fragments behind stay
        // without chunks.
        if (!readsAll && 2 * ++tried > 16 && 2 * readWell(row) < tried) break;
    }
    // The chain has to exist before the marks are read, as readHighMarks and the steps after it
    // walk through it and not through the row.
    word.schunks = linkChunks(row);
    readHighMarks(word);
    Sc_MarkStackBreaks(word);
    if (word.wordFlags & Word::Leader) Sc_CollapseRepeats(word);
}

// Reads again, or joins, the chunks that ask for it.
void Sc_RecheckPass(WordChunk& word, Visit visit) {
    constexpr uint32_t wantsLook = Chunk::Weak | Chunk::SkipStore | Chunk::Reclassify | Chunk::TryJoin;
    constexpr int thinStroke = 4; // below, light printing tears strokes
    const Chunking chunking = Sc_ChunkLimits(word, visit);
    const bool isThinPrint = word.line && word.line->groupStats.valid && word.line->groupStats.strokeWidth < thinStroke;
    ChunkRow row = chunkRowOf(word);
    for (size_t place = 0; place < row.size(); ++place) {
        SChunk& chunk = *row[place];
        if (isThinPrint && chunk.guesses && !(chunk.flags & Chunk::TryJoin)) {
            // In thin print even chunks that did not ask for it are tested for a join with their
            // neighbours.
            Sc_MarkJoins(chunking, row, place);
            if (asksToJoin(chunk)) place = joinWithNeighbour(chunking, row, place);
        }
        // A join may have replaced the chunk and moved its place, so it is fetched again and the
        // old reference must not be used from here on.
        SChunk& present = *row[place];
        if (!(present.combs || present.raster) || !(present.flags & wantsLook)) continue;
        if (present.flags & Chunk::TryJoin)
            place = joinWithNeighbour(chunking, row, place);
        else
            classify(chunking, &present);
        // The requests are done with. Left standing, they would keep Sc_NeedsSegmentation from
        // ever cutting this word on another visit before the last.
        row[place]->flags &= ~uint32_t(Chunk::TryJoin | Chunk::Reclassify);
    }
    word.schunks = linkChunks(row);
}

// On the last visit the lexicon alone decides, except for drop capitals. Before that, a word is
// segmented only once, and not while a chunk still waits to be joined or read again, or has no
// ink. One score below 180 is enough, or two neighbours below 250: 240 beside 600 passes, 240
// beside 230 does not.
bool Sc_NeedsSegmentation(const WordChunk& word, Visit visit) {
    constexpr int weakInARow = 250;
    // No lexicon knows the letter of a drop capital.
    if (visit == Visit::Last && !(word.passFlags & Pass::DropCapital)) return !(word.passFlags & Pass::InLexicon);
    if (word.passFlags & Pass::Segmented) return false;
    bool needs = mayBeCutWrongly(word);
    for (const SChunk *chunk = word.schunks, *before = nullptr; chunk; before = chunk, chunk = chunk->next) {
        if (chunk->flags & (Chunk::Reclassify | Chunk::TryJoin) || !(chunk->combs || chunk->raster)) return false;
        const int score = bestScore(*chunk);
        needs |= score < readable || (before && score < weakInARow && bestScore(*before) < weakInARow);
    }
    return needs;
}

// Chunks that have a reading are passed over, so a stroke that was read as a dash, for example, is
// not named here.
bool isNamedByUnread(const WordChunk& word, const ScanFragment* fragment) {
    for (const SChunk& chunk : chunksOf(word))
        for (const Comb* comb = chunk.combs; comb && !chunk.guesses; comb = comb->next)
            if (comb->item == fragment) return true;
    return false;
}

// Sc_ChunkPass takes the fragments in the order of the list, so pieces must go back from left to
// right. Among equal edges the new one comes last.
void insertByLeftEdge(WordChunk& word, ScanFragment* fragment) {
    ScanFragment** link = &word.fragments;
    while (*link && (*link)->box.left <= fragment->box.left) link = &(*link)->next;
    fragment->next = *link;
    *link = fragment;
}

// Takes out a straight stroke that runs through the whole word and cannot be read. True: the word has changed, and is
// null when nothing else was in it.
bool Sc_RemoveWordRule(WordChunk*& word) {
    const int width = Box_Width(word->box);
    ScanFragment** link = &word->fragments;
    const auto runsThrough = [&](const ScanFragment& fragment) {
        const bool isFlat = Box_Width(fragment.box) > 4 * Box_Height(fragment.box);
        // In a word 80 wide the stroke must be 70 wide or more. One that is not flat counts only
        // if the word is at least twice as wide as high, so that a single broad letter is spared.
        return 8 * Box_Width(fragment.box) >= 7 * width && (isFlat || width >= 2 * Box_Height(word->box)) &&
               isNamedByUnread(*word, &fragment);
    };
    while (*link && !runsThrough(**link)) link = &(*link)->next;
    ScanFragment* stroke = *link;
    if (!stroke) return false;

    ScanFragment *after = stroke->next, *pieces = nullptr;
    // The stroke is cut off from the list, so that the scan gets it alone and not the fragments
    // behind it. If the scan finds no rule, restoring this one link makes the list whole again.
    stroke->next = nullptr;
    if (!Ln_ScanRegionForRules(stroke, StrokeCourse::Level, pieces)) {
        stroke->next = after;
        return false;
    }
    *link = after;
    while (ScanFragment* piece = pieces) {
        // The next piece is taken before the insertion, which overwrites the link.
        pieces = piece->next;
        insertByLeftEdge(*word, piece);
    }
    // The combs of the old chunks may still point to the stroke that is gone, so the whole chain
    // goes. The box is then measured afresh, since it may have shrunk.
    Sc_DestroyChain(std::exchange(word->schunks, nullptr));
    Box_SetEmpty(word->box);
    for (const ScanFragment* fragment = word->fragments; fragment; fragment = fragment->next)
        Box_Union(word->box, fragment->box);
    if (!word->fragments) Wc_Destroy(std::exchange(word, nullptr));
    return true;
}

void recheck(WordChunk& word, Visit visit) {
    Sc_RecheckPass(word, visit);
    Wc_JudgeUncutLetters(word);
}

bool isInRowOfSigns(const WordChunk& word) { return word.line && word.line->groupStats.isRowOfSigns; }

int countReadAs(const WordChunk& word, char sign) {
    return countChunks(word, [=](const SChunk& chunk) { return isReadAs(chunk, sign); });
}

// Stars are as tall as small letters: only their readings tell them. Worn ones are no taller, as the digits behind them
// would be in the number of a card. Between two scenes, blanks part them.
bool isRowOfStars(const WordChunk& word) {
    // Only a word alone on its line can be such a row. Of 10 signs 8 must read as stars. If they
    // are 12 wide, the white between them may come to 97 in all, and with a median height of 16
    // none may be higher than 20. Medians keep a few worn signs from shifting these limits.
    constexpr int fewest = 8;
    const int signs = Wc_CountSChunks(&word);
    if (word.prev || word.next || signs < fewest || 4 * countReadAs(word, '*') < 3 * signs) return false;
    const int height = medianOf(chunksOf(word), [](const SChunk& sign) { return Box_Height(sign.box); });
    const int width = medianOf(chunksOf(word), [](const SChunk& sign) { return Box_Width(sign.box); });
    const int white = Box_Width(word.box) - signs * width;
    return 10 * white < 9 * width * (signs - 1) && std::ranges::all_of(chunksOf(word), [=](const SChunk& sign) {
               return 4 * Box_Height(sign.box) <= 5 * height;
           });
}

// Its signs are all alike. Worn dashes look like dots, or like nothing.
void readRowOfSigns(WordChunk& word) {
    const auto isRowOf = [&](char sign) { return 2 * countReadAs(word, sign) > Wc_CountSChunks(&word); };
    // A sign needs more than half of the chunks; the dash is what remains when no other sign has
    // them.
    const char* sign = isRowOf('*') ? "*" : isRowOf('=') ? "=" : isRowOf('~') ? "~" : "-";
    // The best score of the row is taken before any reading is freed, and then given to each chunk
    // that is read anew.
    int surest = 0;
    for (const SChunk& chunk : chunksOf(word)) surest = std::max(surest, bestScore(chunk));
    for (SChunk& chunk : chunksOf(word)) {
        if (isReadAs(chunk, sign)) continue;
        Sc_FreeGuesses(&chunk);
        Lex_InsertGuess(&chunk, sign, nullptr, surest);
    }
}

void readAgain(WordChunk*& word, Visit visit) {
    word->passFlags &= ~uint32_t(Pass::FirstReading);
    const bool hadRule = Sc_RemoveWordRule(word);
    if (!word) return;
    // Removing a rule has destroyed the chunks, so only a full pass can follow, and it is told
    // that the letters may be torn.
    if (hadRule || (visit == Visit::Again && !word->schunks))
        Sc_ChunkPass(*word, hadRule);
    else if (Sc_NeedsSegmentation(*word, visit))
        Wc_SegmentByFragmentGroups(*word, visit);
    else
        recheck(*word, visit);
}

}

void Sc_ChunkWord(WordChunk*& word, Visit visit) {
    // Chunks that must be kept, and rows of signs after their first visit, are left as they are,
    // or the uniform reading would be undone.
    if (word->passFlags & Pass::KeepChunks || (isInRowOfSigns(*word) && visit != Visit::First)) {
        word->passFlags |= Pass::Chunked;
        return;
    }
    if (visit == Visit::First) {
        word->passFlags |= Pass::FirstReading;
        Sc_ChunkPass(*word);
        // The mark is set on the line, so later visits find it there and return early.
        if (word->line && isRowOfStars(*word)) word->line->groupStats.isRowOfSigns = true;
        if (isInRowOfSigns(*word)) readRowOfSigns(*word);
    } else {
        readAgain(word, visit);
    }
    // readAgain may have destroyed the word, and the steps below need one.
    if (!word) return;
    Wd_JudgeStrokesByLean(*word);
    Wd_ReadDegreeSigns(*word);
    Wd_ReadSectionSigns(*word);
    Wd_ReadTradeMarkSign(*word);
    Wd_ReadSquareBullet(*word);
    word->passFlags |= Pass::Chunked;
    word->wordFlags &= ~uint32_t(Word::ChunkAgain);
}
