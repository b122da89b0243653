/*
 * Moves words that stand on their own into the text lines they belong to. Ln_PlaceAmongLines
 * scores the lines of the word's region, chooseLine decides among the best ones, and moveTo,
 * Ln_MergeLines or Ln_PlaceDropCapital carry it out. Ln_JoinPieces does the like for pieces of one
 * line found side by side. After a word has moved, its old line and its new one both adopt their
 * words again, and the new one is measured and filed anew. The word is passed by reference, as
 * another may absorb it, which leaves the caller with null.
 */
#include "lines/finder/WordPlacement.h"

#include "classify/referencelines/ReferenceLines.h"
#include "engine/RegionObject.h"
#include "imaging/rects/BoxSize.h"
#include "lines/cutting/WordCutting.h"
#include "lines/finder/CapitalInk.h"
#include "lines/flow/Lines.h"
#include "lines/flow/RecognitionRun.h"
#include "lines/flow/RegionLines.h"
#include "text/PendingWords.h"
#include "text/Ranges.h"
#include "text/Words.h"

#include <algorithm>
#include <cstdlib>
#include <utility>
#include <vector>

namespace {

struct LineCandidate {
    TextLine* line;
    int score;
};
using Candidates = std::vector<LineCandidate>; // the best first

int lineHeight(const TextLine& line) { return line.estimate ? Est_LineHeight(*line.estimate) : 0; }

bool overlapAcross(const WordChunk& a, const WordChunk& b) {
    return a.box.right > b.box.left && b.box.right > a.box.left;
}

// Whether its words are text: known ones, numbers, or many.
bool Ln_IsEstablishedLine(const TextLine& line) {
    int count = 0;
    // The fourth word is enough, whatever it is. Before that it takes a lexicon word or a number.
    for (const WordChunk& word : wordsOf(line))
        if (++count > 3 || word.passFlags & (Pass::InLexicon | Pass::Numeric)) return true;
    return false;
}

Candidates findCandidates(const WordChunk& word) {
    Candidates found;
    const RegionObject* region = Obj_At(word.region);
    for (TextLine* line = region ? region->firstLine : nullptr; line; line = line->next) {
        const int score = Ln_MembershipScore(*line, word);
        // The walk relies on lines being listed from top to bottom: the first one below the word
        // ends it.
        if (score == Membership::LineIsBelow) break;
        // A piece joins the line, never the line its piece.
        if (Box_Width(line->box) < Box_Width(word.line->box)) continue;
        if (score > Membership::None) found.push_back({line, score});
    }
    std::ranges::stable_sort(found, std::ranges::greater{}, &LineCandidate::score);
    return found;
}

// A word that lies over another one stays where it is: joined, both would have to be read again.
bool hasRoomFor(const TextLine& line, const WordChunk& word) {
    return std::ranges::none_of(wordsOf(line), [&](const WordChunk& other) { return overlapAcross(other, word); });
}

void measureAgain(TextLine& line) {
    Ln_AdoptWords(&line);
    const LineMetrics before = line.metrics;
    Ln_ComputeMetrics(line.firstWord, line.lastWord, line.metrics);
    // Words that give no letter height would wipe out the metrics, so the former ones stay.
    if (line.metrics.charHeight == 0) line.metrics = before;
    unlinkFiledLine(line, line.firstWord->region);
    fileLine(line);
}

// Whether two lines may be the halves of one.
bool Ln_LinesCompatible(const TextLine& upper, const TextLine& lower) {
    const int a = lineHeight(upper), b = lineHeight(lower);
    const int clearly = std::max(a, b) > 3 ? std::max(a, b) / 4 : 4;
    // Lines one above the other with like heights are two lines, not halves: 40 and 32 differ by
    // less than a quarter of 40, while 40 and 30 don't.
    if (upper.box.bottom < lower.box.top && std::abs(a - b) < clearly) return false;
    return std::ranges::all_of(wordsOf(lower), [&](const WordChunk& word) { return hasRoomFor(upper, word); });
}

void Ln_MergeLines(TextLine& line, TextLine& absorbed) {
    // This comes first, while there is still a first word to give the region.
    unlinkFiledLine(absorbed, absorbed.firstWord->region);
    while (WordChunk* word = absorbed.firstWord) {
        Ln_PlaceWordInLine(*word, line);
        if (word->fragments || !line.estimate) continue;
        for (SChunk& chunk : chunksOf(*word)) Est_Merge(word, &chunk, line.estimate);
    }
    Ln_FreeLine(&absorbed);
}

// The word of the line over which this one lies, if the two can still be read together.
WordChunk* partnerOf(const WordChunk& word, const TextLine& line) {
    WordChunk* found = nullptr;
    for (WordChunk& other : wordsOf(line)) {
        if (!overlapAcross(other, word)) continue;
        const bool isKnown = (word.passFlags | other.passFlags) & Pass::InLexicon;
        // A second overlapped word, a known one or one no longer pending rules out a joint
        // reading.
        if (found || isKnown || !isPending(word) || !isPending(other)) return nullptr;
        found = &other;
    }
    return found;
}

LineFound moveTo(TextLine& line, WordChunk*& word) {
    TextLine* old = word->line;
    if (hasRoomFor(line, *word)) {
        Ln_PlaceWordInLine(*word, line);
    } else if (WordChunk* partner = partnerOf(*word, line)) {
        Wc_Absorb(partner, std::exchange(word, nullptr));
        // The absorbed ink puts the partner's earlier chunks and corrections out of date, so both
        // are due again.
        partner->passFlags &= ~(Pass::Chunked | Pass::CorrectionsDone);
        partner->kind = 0;
    } else {
        return LineFound::NoLine;
    }
    Ln_AdoptWords(old);
    measureAgain(line);
    return LineFound::InLine;
}

// Whether the word is no taller than the line's letters allow.
bool fitsHeight(const TextLine& line, const WordChunk& word) {
    const int height = lineHeight(line);
    // Half as much again is allowed: with a line height of 20 a word of 30 fits, one of 31
    // doesn't. A line without an estimate takes a word of any height.
    return height == 0 || Box_Height(word.box) - height <= height / 2;
}

LineFound Ln_ResolveTwoCandidates(const Candidates& found, WordChunk*& word) {
    TextLine *upper = found[0].line, *lower = found[1].line;
    if (lower->next == upper) std::swap(upper, lower);
    const bool areHalves = upper->next == lower && (found.size() < 3 || found[2].score < Membership::Likely) &&
                           Ln_LinesCompatible(*upper, *lower);
    // Room in both halves is checked before they are merged, so that moveTo finds room in the
    // result. It also measures the merged line, which Ln_MergeLines doesn't.
    if (areHalves && hasRoomFor(*upper, *word) && hasRoomFor(*lower, *word)) {
        Ln_MergeLines(*upper, *lower);
        return moveTo(*upper, word);
    }
    const bool liesInOne = found[1].score < Membership::Likely || fitsHeight(*found[0].line, *word);
    return liesInOne ? moveTo(*found[0].line, word) : LineFound::NoLine;
}

// A large letter or number on the left of the lines with which it shares rows. What lies below it may be the next line.
bool Ln_IsDropCapital(const Candidates& found, const WordChunk& word) {
    constexpr int mostCharacters = 3;
    const Box tallest = Wc_TallestPiece(word);
    const int height = Box_Height(tallest), characters = Wc_CountSChunks(&word);
    // Specks may stand under the arm of a T.
    const int right = std::min(Wc_TopInkRight(word), word.box.right - Box_Width(word.box) / 5);
    if (found.empty() || characters < 1 || characters > mostCharacters) return false;
    return std::ranges::all_of(found, [&](const LineCandidate& candidate) {
        const TextLine& line = *candidate.line;
        const int letter = line.metrics.charHeight;
        // Chunks whose centre lies below the tallest piece are excused from the size test, as
        // chooseLine spills such pieces before it places the word.
        const auto isLarge = [&](const SChunk& chunk) {
            return Box_Height(chunk.box) >= 2 * letter || centreRow(chunk.box) > tallest.bottom;
        };
        // A letter 80 high takes lines of up to 52 rows, as 8 * 52 equals 5 * 80 + 16. The gap
        // between them may be six letter heights at most.
        return std::ranges::all_of(chunksOf(word), isLarge) && 8 * Box_Height(line.box) <= 5 * height + 16 &&
               line.box.left >= right && line.box.left - word.box.right <= 6 * letter &&
               line.box.right > word.box.right;
    });
}

// A capital that stands low may share only the feet of its first line.
TextLine& topmostBeside(const WordChunk& capital, const Candidates& found) {
    const auto bottom = [](const LineCandidate& candidate) { return candidate.line->box.bottom; };
    TextLine* first = std::ranges::min_element(found, {}, bottom)->line;
    // Lines further up may have scored too low to be candidates, so the walk goes by position
    // alone.
    while (first->prev && first->prev->box.left > capital.box.right && sharedRows(first->prev->box, capital.box) > 0)
        first = first->prev;
    return *first;
}

LineFound Ln_PlaceDropCapital(WordChunk& word, TextLine& line) {
    TextLine* old = word.line;
    word.wordFlags |= Word::TallInitial;
    word.passFlags |= Pass::DropCapital;
    word.passFlags &= ~Pass::CorrectionsDone;
    Ln_PlaceWordInLine(word, line);
    Ln_AdoptWords(old);
    measureAgain(line);
    return LineFound::InLine;
}

// Gives the line those words of its piece that belong between its own ones.
void takeWords(TextLine& line, TextLine& piece) {
    // The words are chosen before the first move, because moving them changes both lines while
    // they are being walked and tested.
    std::vector<WordChunk*> fitting;
    for (WordChunk& word : wordsOf(piece))
        if (hasRoomFor(line, word) && Ln_MembershipScore(line, word) >= Membership::Likely) fitting.push_back(&word);
    if (fitting.empty()) return;
    for (WordChunk* word : fitting) {
        Ln_PlaceWordInLine(*word, line);
        WordChunk* before = word->prev;
        // A gap under the word space means that the two are parts of one word, but they are joined
        // only when neither is pending.
        const bool isOneWord = before && word->box.left - before->box.right < line.metrics.wordSpace;
        if (isOneWord && !isPending(*before) && !isPending(*word)) Wc_JoinTwoKeepFont(before, word);
    }
    Ln_AdoptWords(&line);
    Ln_AdoptWords(&piece);
}

// A number is read as a line of its own, and leaves with the other one.
LineFound leaveWith(TextLine& line, WordChunk& number) {
    // Lines with the same partOf belong together, and Ln_JoinPieces passes over them. The counter
    // goes up before it is used, so zero is left to mean none.
    if (!line.partOf) line.partOf = ++currentRun().feed.linesInParts;
    number.line->partOf = line.partOf;
    return LineFound::NoLine;
}

LineFound chooseLine(const Candidates& found, WordChunk*& word) {
    constexpr int clearlyBetter = 25;
    if (Ln_IsDropCapital(found, *word)) {
        Wc_SpillPiecesBelow(*word);
        TextLine& line = topmostBeside(*word, found);
        return Wc_CountSChunks(word) == 1 ? Ln_PlaceDropCapital(*word, line) : leaveWith(line, *word);
    }
    const int best = found[0].score, second = found.size() > 1 ? found[1].score : 0;
    if (best < Membership::Likely) return LineFound::Undecided;
    const bool isText = Ln_IsEstablishedLine(*word->line);
    TextLine& line = *found[0].line;
    // Scores of 80 and 50 settle it for the first line, 80 and 60 call for a look at both. A lone
    // candidate is measured against zero.
    if (best - second > clearlyBetter) {
        const bool joins = (isText && !Ln_IsEstablishedLine(line)) || fitsHeight(line, *word);
        return joins ? moveTo(line, word) : LineFound::Undecided;
    }
    if (isText && !Ln_IsEstablishedLine(line) && !Ln_IsEstablishedLine(*found[1].line)) return LineFound::Undecided;
    return Ln_ResolveTwoCandidates(found, word);
}

// What still waits at last belongs to the line whose rows it shares, if it reaches into no other.
LineFound placeByRows(const Candidates& found, WordChunk*& word) {
    const auto sharesRows = [&](const LineCandidate& other) { return sharedRows(other.line->box, word->box) > 0; };
    TextLine& line = *found[0].line;
    // A count of one together with the first test means that the best candidate is the one sharing
    // rows.
    const bool isItsLine = sharesRows(found[0]) && std::ranges::count_if(found, sharesRows) == 1;
    return isItsLine && hasRoomFor(line, *word) ? moveTo(line, word) : LineFound::Undecided;
}

} // namespace

LineFound Ln_PlaceAmongLines(WordChunk*& word, ReferenceNeed need) {
    const Candidates found = findCandidates(*word);
    if (found.empty()) return LineFound::NoLine;
    const LineFound answer = chooseLine(found, word);
    const bool isLast = need == ReferenceNeed::Any;
    // Undecided comes from paths that haven't moved the word, so it is still there to be placed.
    return answer == LineFound::Undecided && isLast ? placeByRows(found, word) : answer;
}

void Ln_JoinPieces(const RegionObject& region) {
    TextLine *line = region.firstLine, *next = nullptr;
    for (TextLine* other = line->next; other && other->box.top <= line->box.bottom; other = next) {
        // The successor is read now, since the line may be swapped or freed before the turn ends.
        next = other->next;
        if (!(line->flags & other->flags & LineFlag::FoundBySizes) || line->partOf || other->partOf) continue;
        // The wider line takes words from the narrower one, and goes on as the line that later
        // ones are compared with.
        if (Box_Width(line->box) < Box_Width(other->box)) std::swap(line, other);
        takeWords(*line, *other);
        if (other->firstWord) continue;
        // The handle comes from the region, as the emptied line has no word left to ask.
        unlinkFiledLine(*other, region.handle);
        Ln_FreeLine(other);
    }
}
