// Reads chunks by the letters that were learnt before.

#include "lines/learning/LearntLetters.h"

#include "classify/templates/ShapeHandlers.h"
#include "engine/PageGeometry.h"
#include "engine/Parameters.h"
#include "imaging/rects/BoxSize.h"
#include "lines/PageLore.h"
#include "lines/flow/TemplateStore.h"
#include "lines/learning/LetterMatches.h"
#include "pipeline/wholepage/RunClass.h"
#include "text/ReadingList.h"

#include <algorithm>

namespace {

constexpr int highestScore = 1000;

// Finds out whether the page's letters look identical each time. Once decided, the answer stays
// and counting stops; from then on LetterMatches tolerates far less difference. The chunk must
// have an image.
void watchExactness(const SChunk& chunk, bool isExact) {
    constexpr int solid = 310, lowest = 10, enough = 10;
    ExactnessWatch& watch = pageLore().exactness;
    if (watch.wantsExactLetters || Eng_GetParam(Param::QuarterScores)) return;
    ++watch.chunks;
    const int height = Box_Height(chunk.box);
    const bool isOrdinary = chunk.image->inkMeasure < solid && height > lowest && height <= Eng_Page().yDpi / 2;
    watch.exactMatches += isExact && isOrdinary;
    // More than ten exact matches must make up over 300/1024 of all chunks watched. Of 40 chunks,
    // 12 are enough (12288 against 12000) and 11 are not.
    watch.wantsExactLetters = watch.exactMatches > enough && watch.exactMatches * 1024 > 300 * watch.chunks;
}

// Marks that open a word are not read inside it.
bool opensOnly(const AlterEntry& entry) {
    constexpr uint32_t elsewhere = Char::ClosesWord | Char::InsideWord | Char::FollowsDigit;
    return Lang_CharHasFlags(entry.name[0], Char::OpensWord) && !Lang_CharHasFlags(entry.name[0], elsewhere);
}

// In thin print, far letters count only where none is nearer.
std::vector<LetterMatch> matchesOf(SChunk& chunk, Visit visit) {
    // The search reaches out to 750 only on the last visit or in poor print. The thinning below
    // relies on matches being sorted by distance: if the first lies beyond 600, all stay.
    constexpr int near = 300, far = 600, furthest = 750;
    const bool isPoor = readsPoorPrint();
    std::vector<LetterMatch> matches = Mpd_FindMatches(chunk, visit == Visit::Last || isPoor ? furthest : near);
    if (isThinPrint() && !isPoor && !matches.empty() && matches.front().distance <= far)
        std::erase_if(matches, [](const LetterMatch& match) { return match.distance > far; });
    return matches;
}

void markLearnt(const AlterEntry& entry, Guess& reading) {
    // By learntConfidence, 34 takes two lexicon hits, and 60 takes a sure one. An entry at 60 gets
    // both marks.
    constexpr int known = 34, wellKnown = 60;
    if (entry.confidence >= known) reading.evidence |= Evidence::Known;
    if (entry.confidence >= wellKnown) reading.evidence |= Evidence::WellKnown;
}

int addReadings(SChunk& chunk, const LetterMatch& match, bool isFirst, int minimum) {
    constexpr int farBehind = 350, far = 300;
    int best = 0;
    for (const AlterEntry* entry = match.letter->alters; entry; entry = entry->next) {
        if (!isFirst && opensOnly(*entry)) continue;
        const int score = scoreOfLearnt(*entry, match.distance, minimum);
        // A far match has to keep up with what the chunk already has: if its best reading scores
        // 900, a letter at distance 400 must score above 550.
        if (score < minimum || (match.distance > far && score <= bestScore(chunk) - farBehind)) continue;
        const CodePair pair{0, entry->slant};
        Guess* reading =
            Lex_InsertGuess(&chunk, reinterpret_cast<const char*>(entry->name), &pair, score, Evidence::Store);
        if (!reading) continue;
        markLearnt(*entry, *reading);
        // Letter and distance stay with the reading, so that learning can later find the same
        // entry without a new search.
        reading->source = match.letter;
        reading->distance = match.distance;
        best = std::max(best, score);
        Cls_ShapeHandlers(&chunk, reading, score, minimum);
    }
    return best;
}

} // namespace

// The score falls in a straight line from `start` to `minimum` as distance grows. `minimum` must
// not exceed 1000, or the clamps have no valid range.
int scoreOfLearnt(const AlterEntry& entry, int distance, int minimum) {
    constexpr int wellKnown = 35, near = 81;
    const bool isPoor = readsPoorPrint();
    // Below a confidence of 35 even a perfect match starts lower: 31 gives 620.
    const int start =
        entry.confidence >= wellKnown ? highestScore : std::clamp(entry.confidence * 20, minimum, highestScore);
    // From 1000 with minimum 400, distance 30 costs 600 * 30 / 120 = 150 and leaves 850. A weight
    // lowered to 100 makes it 180.
    int score = start - int(int64_t(start - minimum) * distance / std::min(isPoor ? 300 : 120, entry.weight));
    if (distance >= near && Eng_GetParam(Param::QuarterScores) && !isPoor) score /= 4;
    const int netHits = entry.unsureHits + entry.hits + entry.sureHits - entry.misses;
    // A learnt score may exceed the best one seen at learning by 25 for each net hit, up to 250.
    // With a bestScore of 600 and one hit, 625 is the limit.
    const int cap = std::min(entry.bestScore + std::clamp(25 * netHits, 0, 250), highestScore);
    return std::clamp(std::min(score, cap), minimum, start);
}

// Adds readings to the chunk and returns the best score among those inserted, 0 if there are none.
int Mpd_CheckCharacter(SChunk& chunk, const WordChunk& word, int minimum, Visit visit) {
    const std::vector<LetterMatch> matches = matchesOf(chunk, visit);
    // The search makes the image only when the chunk's size fits the table, hence the test.
    // Distance 0 counts as exact.
    if (chunk.image) watchExactness(chunk, !matches.empty() && matches.front().distance == 0);
    const bool isFirst = chunk.box.left == word.box.left;
    int best = 0;
    // Nearest letters come first, so their scores are already in the chunk when far ones are
    // measured against them.
    for (const LetterMatch& match : matches) best = std::max(best, addReadings(chunk, match, isFirst, minimum));
    return best;
}
