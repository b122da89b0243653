// Whether the page is upside down: lines are read as they stand and turned, until one way has clearly more letters.

#include "engine/EngineState.h"
#include "engine/PageImage.h"
#include "fragments/ScanFragment.h"
#include "fragments/SpanCell.h"
#include "lines/chunking/WordChunking.h"
#include "lines/flow/LaterPasses.h"
#include "lines/flow/RecognitionRun.h"
#include "pipeline/PipelineHooks.h"
#include "repair/LettersInLines.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"
#include "text/SegmentChunk.h"

#include <algorithm>
#include <utility>

namespace {

// What stands on its head may be read as other characters, as a 7 as an L, but few of them as surely.
int Wd_CountConfidentChars(const WordChunk& word) {
    constexpr int confident = 500;
    int count = 0, unread = 0;
    bool hasLetters = false;
    for (const SChunk& chunk : chunksOf(word)) {
        unread += !chunk.guesses;
        if (bestScore(chunk) <= confident) continue;
        for (const char code : nameOf(*chunk.guesses)) {
            if (Lang_CharHasAttr(uint8_t(code), Look::Turns)) continue;
            const bool isLetter = Lang_CharHasFlags(uint8_t(code), Char::Letter);
            count += isLetter || Lang_CharHasFlags(uint8_t(code), Char::Digit);
            hasLetters |= isLetter;
        }
    }
    count = std::max(count - unread / 2, 0);
    return hasLetters && word.passFlags & Pass::InLexicon ? 2 * count : count;
}

// Turns a box by half a turn around the middle of a field that reaches to these sums of its first and last places.
void turn(Box& box, int columns, int rows) {
    box = {
        .left = columns - box.right, .top = rows - box.bottom, .right = columns - box.left, .bottom = rows - box.top};
}

void turn(ScanFragment& fragment, int columns, int rows) {
    turn(fragment.box, columns, rows);
    for (SpanCell* cell = fragment.firstCell; cell;) {
        SpanCell* next = cell == fragment.lastCell ? nullptr : cell->next;
        cell->row = rows - cell->row;
        const int first = std::exchange(cell->first, columns - cell->last);
        cell->last = columns - first;
        std::swap(cell->prev, cell->next);
        cell = next;
    }
    std::swap(fragment.firstCell, fragment.lastCell);
}

// Twice restores the word.
void Wd_FlipWord(WordChunk& word, int columns, int rows) {
    turn(word.box, columns, rows);
    for (ScanFragment* fragment = std::exchange(word.fragments, nullptr); fragment;) {
        turn(*fragment, columns, rows);
        ScanFragment* next = std::exchange(fragment->next, word.fragments);
        word.fragments = fragment;
        fragment = next;
    }
}

int countTurned(WordChunk& word, Visit visit) {
    const WordChunk asItStands = word;
    const int columns = word.box.right + 1, rows = word.box.bottom + 1;
    word.schunks = nullptr;
    word.passFlags &= ~Pass::InLexicon;
    Wd_FlipWord(word, columns, rows);
    WordChunk* turned = &word;
    Sc_ChunkWord(turned, visit);
    const int count = Wd_CountConfidentChars(word);
    if (word.schunks) Sc_DestroyChain(word.schunks);
    Wd_FlipWord(word, columns, rows);
    word = asItStands;
    return count;
}

bool canBeTurned(const WordChunk& word) {
    return word.fragments && !(word.wordFlags & Word::Leader) && !(word.passFlags & Pass::KeepChunks);
}

int countFragments(const WordChunk& word) {
    int count = 0;
    for (const ScanFragment* fragment = word.fragments; fragment; fragment = fragment->next) ++count;
    return count;
}

// Upside down, a word or two may look like others, but not so many letters.
bool standsUpright(TextLine& line) {
    constexpr int enough = 14; // seven letters, as those of known words count twice
    int known = 0;
    for (const WordChunk& word : wordsOf(line))
        if (word.passFlags & Pass::InLexicon) known += Wd_CountConfidentChars(word);
    return known >= enough;
}

// A line that is hardly readable either way is part of a picture.
void addVoteOf(TextLine& line, Visit visit, TurnVote& vote) {
    int upright = 0, turned = 0, fragments = 0;
    const bool isSure = standsUpright(line);
    for (WordChunk& word : wordsOf(line)) {
        upright += Wd_CountConfidentChars(word);
        if (!isSure && canBeTurned(word))
            turned += countTurned(word, visit == Visit::Last ? Visit::Again : Visit::First);
        fragments += countFragments(word);
    }
    if (3 * std::max(upright, turned) < fragments) return;
    vote.upright += upright;
    vote.turned += turned;
}

// Letters in pieces look like others either way, and many of them differ by some.
bool speaksForTurning(const TurnVote& vote, int leastLead) {
    return vote.turned - vote.upright >= std::max(leastLead, vote.upright / 4);
}

// Patterns in a picture may look like letters, but stand in no lines.
bool hasLettersAcross() {
    constexpr int leastShare = 25; // much of the print in a table may be touching digits
    const LettersInLines letters = findLettersInLines(Eng_PageImage(), Eng_Page().yDpi, Print::Dark, leastShare);
    return letters.across > letters.down;
}

} // namespace

TurnVote Wd_StartOrientationVote() {
    constexpr int fewestLines = 4; // a page of fewer has none to spare
    const PageGeometry& page = Eng_Page();
    const int margin = page.height > 2 * page.yDpi ? page.yDpi / 2 : 0;
    return {
        .bandTop = margin, .bandBottom = page.height - margin, .hasBand = Pg_GetFragmentMeasureCount() >= fewestLines};
}

void Wd_PassOrientationVote(WordChunk*& word, Visit visit) {
    constexpr int clearly = 20;
    TurnVote& vote = currentRun().vote;
    word->passFlags |= Pass::VoteDone;
    if (word->wordFlags & Word::OutsideBand) return;
    if (Eng_GetState(State::TurnedVote) != LettersStand::Undecided) return;
    TextLine* line = word->line;
    if (line && !(line->flags & LineFlag::Voted)) {
        line->flags |= LineFlag::Voted;
        if (vote.hasBand && (word->box.bottom < vote.bandTop || word->box.top > vote.bandBottom)) return;
        addVoteOf(*line, visit, vote);
    }
    const int lead = vote.upright - vote.turned;
    if (speaksForTurning(vote, clearly))
        Eng_SetState(State::TurnedVote, hasLettersAcross() ? LettersStand::UpsideDown : LettersStand::Upright);
    else if (lead >= std::max(clearly, 2 * vote.turned) || (visit == Visit::Last && lead >= 0))
        Eng_SetState(State::TurnedVote, LettersStand::Upright);
}

void Wd_EndOrientationVote(const TurnVote& vote) {
    constexpr int slightly = 3; // more letters than a short note has would have settled it
    if (Eng_GetState(State::TurnedVote) == LettersStand::Undecided && speaksForTurning(vote, slightly) &&
        hasLettersAcross())
        Eng_SetState(State::TurnedVote, LettersStand::UpsideDown);
}
