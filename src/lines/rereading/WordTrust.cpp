/*
 * Judges the best reading of each chunk and keeps the verdict in the chunk's Weak flag. Marking
 * sets the flags from scores, learnt letters and the lexicon, and may change scores or remove an
 * unread placeholder on the way. Clearing looks only at chunks already flagged, so it has to run
 * after marking. The last visit is stricter: marking then asks for Known or WellKnown evidence,
 * even in a word of the lexicon.
 */
#include "engine/PageGeometry.h"
#include "imaging/rects/BoxSize.h"
#include "lines/learning/LearntLetters.h"
#include "lines/rereading/ReadingChecks.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"
#include "text/Signs.h"
#include "text/TextLine.h"
#include "text/WordChunk.h"

#include <algorithm>
#include <cstring>

namespace {

constexpr int trusted = 600;
constexpr uint32_t wellSupported = Evidence::WellKnown | Evidence::Known;

// A letter that was learnt well is read as well as it was learnt.
void Wd_TemplateBoost(SChunk& chunk) {
    constexpr int known = 30, wellKnown = 60;
    Guess& best = *chunk.guesses;
    const AlterEntry* entry = Wd_FindAlterEntry(best);
    if (!entry || entry->confidence < known) return;
    best.score = scoreOfLearnt(*entry, best.distance, best.score);
    best.evidence |= Evidence::Known;
    if (entry->confidence >= wellKnown) best.evidence |= Evidence::WellKnown;
}

// Another letter that was learnt looks about as much like this one.
bool hasLearntRival(const Guess& best, Visit visit) {
    // If the best is at distance 40, a rival must be nearer than 60. On the last visit any other
    // reading from the store counts, before that only one for which an entry is found.
    constexpr int clearlyFarther = 20;
    if (!(best.evidence & Evidence::Store)) return false;
    for (const Guess* other = best.next; other; other = other->next)
        if (other->evidence & Evidence::Store && other->distance < best.distance + clearlyFarther &&
            (visit == Visit::Last || Wd_FindAlterEntry(*other)))
            return true;
    return false;
}

int Wd_EffectiveScore(const SChunk& chunk, Visit visit) {
    // A second reading with other text is close up to a lead of 200: 750 against 560 gives 200,
    // which is below the trusted 600, while 750 against 540 stays 750 unless a learnt rival is
    // near. The same text twice is no contest.
    constexpr int clearLead = 201, doubtful = 200;
    const Guess* best = chunk.guesses;
    if (!best) return 0;
    const Guess* second = best->next;
    const bool isClose =
        second && second->score > best->score - clearLead && std::strcmp(readingText(*second), readingText(*best)) != 0;
    return isClose || hasLearntRival(*best, visit) ? std::min(best->score, doubtful) : best->score;
}

// The line whose letters show how large this word's should be.
const TextLine* lineForSize(const WordChunk& word, bool allUnread) {
    const TextLine* line = word.line;
    if (!line || !allUnread || line->firstWord != line->lastWord) return line;
    return line->prev ? line->prev : line->next;
}

bool Wd_ChunkBigEnough(const SChunk& chunk, const WordChunk& word, bool allUnread) {
    const int height = Box_Height(chunk.box), width = Box_Width(chunk.box);
    const TextLine* line = lineForSize(word, allUnread);
    if (line && line->metrics.charWidth > 0 && line->metrics.charHeight > 0)
        return height > line->metrics.charHeight / 2 || width > line->metrics.charWidth - line->metrics.charWidth / 4;
    // At 300 dpi a chunk is big if it is wider than 7 pixels or taller than 4.
    const int usualWidth = Eng_Page().xDpi / 32;
    return height > Eng_Page().yDpi / 64 || width > usualWidth - usualWidth / 4;
}

// Specks may stay unread.
bool Wd_UnreadChunkOk(SChunk& chunk, const WordChunk& word, bool allUnread, Visit visit) {
    constexpr int fairScore = 200;
    if (!Wd_ChunkBigEnough(chunk, word, allUnread)) return true;
    if (visit == Visit::Last) return false;
    Guess* unread = chunk.guesses;
    const Guess* third = unread->next ? unread->next->next : nullptr;
    if (!third || !(third->evidence & Evidence::WellKnown) || third->score < fairScore) return true;
    // The placeholder leaves the list before it is freed, or the chunk would keep a pointer to
    // freed memory. The next reading is then the first, but the chunk stays weak until it is
    // judged again.
    Sc_DetachGuess(&chunk, unread);
    Lex_FreeGuess(unread);
    return false;
}

bool isTrusted(SChunk& chunk, const WordChunk& word, bool allUnread, Visit visit) {
    Guess* best = chunk.guesses;
    if (!best) return false;
    if (best->name[0] == CharCode::WordFiller) return Wd_UnreadChunkOk(chunk, word, allUnread, visit);
    // On the last visit even high scores go through this, as the next check needs the evidence
    // that it may add.
    if (best->score < trusted || visit == Visit::Last) Wd_TemplateBoost(chunk);
    if (visit == Visit::Last && !(best->evidence & wellSupported)) return false;
    const bool isWord = word.passFlags & Pass::InLexicon && !(word.lexiconFlags & LexFlag::Ambiguous);
    return isWord || Wd_EffectiveScore(chunk, visit) >= trusted;
}

// A sign does not belong there just because the rest is a word.
bool isOutOfPlace(const SChunk& chunk) {
    const uint8_t code = chunk.guesses->name[0];
    return chunk.next && code != Sign::SoftHyphen &&
           !Lang_CharHasFlags(code, Char::Letter | Char::Hyphen | Char::InsideWord | Char::StandsAlone);
}

bool isProvenElsewhere(const Guess& reading, const WordChunk& word) {
    const AlterEntry* entry = Wd_FindAlterEntry(reading);
    // An entry with this word's own signature would only let the word vouch for itself.
    return entry && entry->evidence != int64_t(word.lexiconSignature);
}

} // namespace

bool Wd_MarkWeakChunks(WordChunk& word, bool allUnread, Visit visit) {
    bool good = true;
    for (SChunk& chunk : chunksOf(word)) {
        if (isTrusted(chunk, word, allUnread, visit)) {
            chunk.flags &= ~Chunk::Weak;
        } else {
            chunk.flags |= Chunk::Weak;
            good = false;
        }
    }
    return good;
}

bool Wd_ClearTrustedWeakChunks(WordChunk& word, Visit visit) {
    // On the last visit a chunk may stay weak although the result is true: one that lacks support
    // but is in its place doesn't count as unread.
    bool allRead = true;
    for (SChunk& chunk : chunksOf(word)) {
        if (!(chunk.flags & Chunk::Weak)) continue;
        if (!chunk.guesses || isOutOfPlace(chunk))
            allRead = false;
        else if (visit != Visit::Last || chunk.guesses->evidence & wellSupported ||
                 isProvenElsewhere(*chunk.guesses, word))
            chunk.flags &= ~Chunk::Weak;
    }
    if (!allRead && visit == Visit::Last) word.passFlags &= ~Pass::InLexicon;
    return allRead;
}

bool Wd_DropUnsureReadings(WordChunk& word) {
    bool dropped = false;
    for (SChunk* chunk = word.schunks; chunk; chunk = chunk->next) {
        Guess* best = chunk->guesses;
        if (!best || !(best->marks & Mark::Unsure)) continue;
        chunk->flags |= Chunk::SkipStore;
        Sc_DetachGuess(chunk, best);
        Lex_FreeGuess(best);
        dropped = true;
    }
    // These flags rested on readings that are now gone.
    if (dropped) word.passFlags &= ~(Pass::Numeric | Pass::InLexicon | Pass::Chunked);
    return dropped;
}
