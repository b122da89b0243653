/*
 * Turns accepted readings into entries of the learnt table. Mpd_LearnChunk looks for letters like
 * the chunk, casts doubt on the nearest if it was read otherwise, then finds or creates letter and
 * entry and adds the evidence. Mpd_LearnGroup joins touching chunks into a temporary one and sends
 * it the same way. Confidence is worked out anew after each change of the counters.
 */
#include "lines/learning/LetterLearning.h"

#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "lines/learning/LearntLetters.h"
#include "lines/learning/LetterMatches.h"
#include "text/ReadingList.h"
#include "text/SegmentChunk.h"
#include "text/Signs.h"

#include <algorithm>
#include <string>

namespace {

// Below 81 two pictures pass for the same letter; up to 300 they are still worth comparing.
constexpr int near = 81, usualDistance = 300;

bool canBeLearnt(const SChunk& chunk) {
    constexpr int mostCells = 100, widest = 400;
    const int width = Box_Width(chunk.box), height = Box_Height(chunk.box);
    // Only chunks made of pieces are learnt, not those with just a raster. The width of 400 is
    // also where the buckets of LetterTable end.
    return chunk.combs && width < std::min(mostCells * cellWidth(), widest) && height < mostCells * cellHeight();
}

// The learnt letter that this one is, with its entry for the reading if it has one.
struct Known {
    MpdRecord* letter = nullptr;
    AlterEntry* entry = nullptr;
};

Known findKnown(const Guess& reading, const std::vector<LetterMatch>& matches) {
    constexpr int fairScore = 401;
    // The letter that the reading came from is tried first, even if the search did not return it.
    if (reading.source && reading.distance < near)
        if (AlterEntry* entry = findReading(*reading.source, reading)) return {reading.source, entry};
    for (const LetterMatch& match : matches) {
        // Matches come by rising distance. With the nearest at 120, a reading that scores 450 may
        // still join its entry there, while one of 390 becomes a new letter.
        if (match.distance >= near && reading.score < fairScore) break;
        if (AlterEntry* entry = findReading(*match.letter, reading)) return {match.letter, entry};
    }
    if (!matches.empty() && matches.front().distance < near) return {matches.front().letter, nullptr};
    return {};
}

void addEvidence(AlterEntry& entry, const Guess& reading, KnownBy proof, uint32_t signature) {
    entry.bestScore = std::max(entry.bestScore, reading.score);
    switch (proof) {
    case KnownBy::Reading: ++entry.unsureHits; break;
    case KnownBy::LexiconWord:
        // The same word seen again leaves its signature in place, a second word turns it into
        // manyWords. That value is final: it is -1 in 64 bits, which no 32-bit signature equals.
        ++entry.hits;
        // Signs don't show which word they stood in.
        if (Lang_CharHasFlags(reading.name[0], Char::Letter | Char::InsideWord | Char::Hyphen))
            entry.evidence = !entry.evidence || entry.evidence == signature ? signature : AlterEntry::manyWords;
        break;
    case KnownBy::Search:
        ++entry.sureHits;
        entry.evidence = AlterEntry::manyWords;
        break;
    }
    entry.confidence = learntConfidence(entry);
}

// The picture that looked most like this one was of another letter.
void addDoubt(const LetterMatch& match, KnownBy proof) {
    constexpr int leastWeight = 100;
    for (AlterEntry* entry = match.letter->alters; entry; entry = entry->next) {
        entry->misses += proof == KnownBy::LexiconWord ? 2 : 1;
        // Lowers the weight so that the learnt score has sunk to its minimum at this distance: a
        // doubt at 200 gives 199, one at 40 stops at 100. All readings of the letter suffer alike.
        entry->weight = std::max(std::min(entry->weight, match.distance - 1), leastWeight);
        entry->confidence = learntConfidence(*entry);
    }
}

} // namespace

void Mpd_LearnChunk(SChunk& chunk, Guess& reading, KnownBy proof, uint32_t signature) {
    if (!canBeLearnt(chunk)) return;
    // The copy lets a soft hyphen be stored as a plain one while the caller's reading keeps its
    // sign.
    Guess learnt = reading;
    if (learnt.name[0] == Sign::SoftHyphen) learnt.name[0] = '-';

    const std::vector<LetterMatch> matches = Mpd_FindMatches(chunk, usualDistance);
    // Doubt has to come before the new entry is added, since that may join the very same letter
    // and would be doubted too.
    if (!matches.empty() && !findReading(*matches.front().letter, learnt)) addDoubt(matches.front(), proof);
    Known known = findKnown(learnt, matches);
    if (!known.letter) {
        // The search may have returned before making the image, as it does with an empty table,
        // and addLetter copies it.
        templateOf(chunk);
        known.letter = &addLetter(chunk);
    }
    if (!known.entry) known.entry = &addReading(*known.letter, learnt);
    // Gives a new entry a lastUse above 0; with 0 saved at the page's end, Mpd_ReleasePage would
    // take it for unfinished.
    touch(*known.entry);
    addEvidence(*known.entry, learnt, proof, signature);
    reading.evidence |= Evidence::Store;
    reading.source = known.letter;
    reading.distance = 0;
}

// `first` must have a reading. The group takes over its best one, with the joined name and the
// lowest score of all members. What learning notes in the reading stays in this local copy.
void Mpd_LearnGroup(SChunk& first, KnownBy proof, uint32_t signature) {
    SChunk group{};
    Guess reading = *first.guesses;
    std::string name;
    // Chunks cut from the same ink can share a fragment, which must enter the group only once.
    const auto hasFragment = [&](const ScanFragment* fragment) {
        for (const Comb* comb = group.combs; comb; comb = comb->next)
            if (comb->item == fragment) return true;
        return false;
    };
    for (const SChunk* chunk = &first;; chunk = chunk->next) {
        // One unread member, or a chain that ends in a cut, makes the whole group useless. Pieces
        // gathered so far are released.
        if (!chunk || !chunk->guesses) return Sc_FreeCombs(&group);
        Box_Union(group.box, chunk->box);
        name += readingText(*chunk->guesses);
        reading.score = std::min(reading.score, chunk->guesses->score);
        for (const Comb* comb = chunk->combs; comb; comb = comb->next)
            if (!hasFragment(comb->item)) Sc_AppendComb(&group, comb->item);
        if (!(chunk->flags & Chunk::RightCutInInk)) break;
    }
    // Leaves room for the closing zero; longer names are not learnt.
    if (name.size() < sizeof reading.name) {
        Lex_SetGuessName(&reading, name.c_str());
        // The source belongs to the first chunk alone. Left in place, it could lead findKnown to
        // that letter instead of the group's.
        reading.source = nullptr;
        group.pieces = 1;
        Mpd_LearnChunk(group, reading, proof, signature);
    }
    Sc_FreeCombs(&group);
    // The table holds its own copy of the picture, so the group's can go.
    Sc_FreeImage(&group);
}
