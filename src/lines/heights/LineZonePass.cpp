#include "lines/heights/LineZonePass.h"

#include "classify/StrokeEnds.h"
#include "classify/referencelines/VerticalPosition.h"
#include "engine/PageGeometry.h"
#include "fragments/PageLimits.h"
#include "imaging/Median.h"
#include "imaging/rects/BoxSize.h"
#include "lines/PageLore.h"
#include "lines/cutting/WordCutting.h"
#include "lines/flow/Lines.h"
#include "text/ChunkReadings.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"
#include "text/Signs.h"

#include <algorithm>
#include <climits>
#include <cstdlib>
#include <optional>
#include <vector>

namespace {

constexpr ByVisit<int> floors = {120, 100, 90};

int heightOf(const WordChunk* word) { return word ? Box_Height(word->box) : 0; }

bool isAbout(int height, int neighbour) { return 2 * neighbour > 3 * height && neighbour < 3 * height; }

// One that opens a line may be as large as a small letter, if it is quite round.
bool opensItem(const WordChunk& word, const Guess& dot) {
    constexpr int round = 800;
    const int height = heightOf(&word), letter = word.line ? word.line->metrics.charHeight : 0;
    return !word.prev && word.next && dot.score >= round && 3 * height > 2 * letter && 3 * height < 4 * letter;
}

// A dot as large as half a letter, alone between two words.
void makeBullet(WordChunk& word) {
    const SChunk* chunk = word.schunks;
    if (word.wordFlags & Word::Leader || !chunk || chunk->next || !chunk->guesses) return;
    Guess& best = *chunk->guesses;
    if (!isOneCharacter(best) || (best.name[0] != '.' && best.name[0] != Sign::Bullet)) return;
    const int height = heightOf(&word), least = pageLimits().smallestTextHeight;
    const bool isBetween = isAbout(height, heightOf(word.prev)) && isAbout(height, heightOf(word.next));
    if (height <= least / 4 + least / 2 || !(isBetween || opensItem(word, best))) return;
    best.name[0] = Sign::Bullet;
    word.passFlags |= Pass::Settled | Pass::InLexicon;
}

// A large number may stand there, too.
bool isClearlyDigit(const SChunk& chunk, const Guess& capital) {
    constexpr int clearLead = 150;
    return startsWith(*chunk.guesses, Char::Digit) && chunk.guesses->score >= capital.score + clearLead;
}

// The tall letter of a drop capital is a capital.
void settleDropCapital(WordChunk& word) {
    const int height = heightOf(&word);
    const auto isCapital = [](const Guess& guess) { return isOneCharacter(guess) && startsWith(guess, Char::Capital); };
    for (SChunk* chunk = word.schunks; chunk; chunk = chunk->next) {
        if (Box_Height(chunk->box) <= height - height / 4) continue;
        const Guess* capital = chunk->guesses;
        while (capital && !isCapital(*capital)) capital = capital->next;
        if (!capital || isClearlyDigit(*chunk, *capital)) continue;
        for (Guess** link = &chunk->guesses; *link;) {
            Guess* guess = *link;
            if (isOneCharacter(*guess) && !isCapital(*guess)) {
                *link = guess->next;
                Lex_FreeGuess(guess);
            } else {
                link = &guess->next;
            }
        }
        return;
    }
}

// Zones from farther away are less sure.
void widenBands(LineZones& zones, int distance) {
    for (LineZone* zone : {&zones.tops, &zones.capLine, &zones.xLine, &zones.baseline, &zones.descender, &zones.bottoms,
                           &zones.letterTops}) {
        zone->bandTop -= distance / 200;
        zone->bandBottom += distance / 200;
        zone->tolerance = 2 * zone->tolerance + zone->tolerance / 4;
    }
}

bool isOfNumber(const SChunk& chunk) {
    return !beginsWith(&chunk, Char::Letter) || isOneOf("IliOo", firstCharacter(&chunk));
}

// On which the letters before the word stand, as far as there are enough.
std::optional<int> rowOfLettersBefore(const WordChunk& word) {
    constexpr size_t enough = 5;
    std::vector<int> bottoms;
    for (const WordChunk* before = word.prev; before && bottoms.size() < enough; before = before->prev)
        for (const SChunk& chunk : chunksOf(*before))
            if (beginsWith(&chunk, Char::Letter) && !Lang_CharHasShapeClass(firstCharacter(&chunk), Shape::Descends))
                bottoms.push_back(chunk.box.bottom);
    return bottoms.size() < enough ? std::nullopt : std::optional(medianOf(bottoms));
}

// Old-style 3, 4, 5, 7 and 9 hang below the line. Many a 1 looks like an I, but is as low as small letters.
void learnFigures(const WordChunk& word, const LineZones& zones) {
    constexpr StrokeEnds ofCapitalI{StrokeEnd::Serif, StrokeEnd::Serif, StrokeEnd::Serif, StrokeEnd::Serif};
    if (!std::ranges::all_of(chunksOf(word), isOfNumber)) return;
    const std::optional<int> baseRow = rowOfLettersBefore(word);
    const auto isLow = [&](const SChunk& chunk) {
        return zones.xLine.count && chunk.box.top >= zones.xLine.bandTop && chunk.box.top <= zones.xLine.bandBottom;
    };
    int& oldFigures = pageLore().oldFigures;
    for (const SChunk& chunk : chunksOf(word)) {
        const int code = firstCharacter(&chunk);
        if (isOneOf("34579", code) && baseRow)
            oldFigures += 6 * (chunk.box.bottom - *baseRow) >= Box_Height(chunk.box) ? 1 : -1;
        else if (isOneOf("Ili1", code) && word.schunks->next && isLow(chunk) && strokeEnds(chunk) == ofCapitalI)
            ++oldFigures;
    }
}

// Among figures, a bare stroke as low as small letters is rather a 1 than an i that has lost its dot.
void dropBareI(WordChunk& word) {
    if (!pageLore().hasOldFigures() || !std::ranges::all_of(chunksOf(word), isOfNumber)) return;
    for (SChunk& chunk : chunksOf(word))
        if (Guess* bare = isReadAs(chunk, '1') && chunk.pieces < 2 ? Lex_FindGuessByName(&chunk, "i") : nullptr) {
            Sc_DetachGuess(&chunk, bare);
            Lex_FreeGuess(bare);
        }
}

int centre(const WordChunk& word) { return (word.box.left + word.box.right) / 2; }

// Takes the zones of the nearest word that has some, up to an inch away.
bool borrowNeighbourZones(const WordChunk& word, LineZones& zones) {
    const int inch = Eng_Page().xDpi;
    WordChunk *left = word.prev, *right = word.next;
    for (;;) {
        const int toRight = right ? right->box.right - word.box.right : INT_MAX;
        const int toLeft = left ? word.box.left - left->box.left : INT_MAX;
        if (std::min(toLeft, toRight) >= inch) return false;
        WordChunk*& nearer = toLeft > toRight ? right : left;
        if (Ln_EstimateZones(nearer, false, zones)) {
            widenBands(zones, std::abs(centre(*nearer) - centre(word)));
            return true;
        }
        nearer = toLeft > toRight ? nearer->next : nearer->prev;
    }
}

// That a lone letter is a word says nothing of its case: "U" and "u".
bool wantsItsCase(const WordChunk& word) {
    const SChunk* letter = word.schunks;
    return letter && !letter->next && letter->guesses && Lang_CaseTwin(letter->guesses->name[0]);
}

} // namespace

void Ln_ZonePass(WordChunk*& word, Visit visit) {
    if (!word->line || !word->line->estimate) Ln_EnsureLineData(word, ReferenceNeed::Sure);
    if (!word) return;
    if (word->line->groupStats.isRowOfSigns) { // no letters beside them tell how high they lie
        word->passFlags |= Pass::ZonesDone;
        return;
    }
    if (word->passFlags & Pass::DropCapital) {
        word->passFlags |= Pass::ZonesDone;
        settleDropCapital(*word);
        return;
    }
    Ln_JoinShiftedNeighbours(word);

    LineZones zones;
    const bool settled = Ln_EstimateZones(word, true, zones);
    if (zones.baseline.count) word->baseRow = zones.baseline.value;
    if (visit == Visit::First) learnFigures(*word, zones);
    if (!(word->passFlags & (Pass::ZonesDone | Pass::InLexicon))) Cls_FixDottedI(word, {zones, false, word->line});

    const int floor = floors[visit];
    if (settled) {
        Ln_ZonePenaliseWord(*word, zones, floor);
        dropBareI(*word);
        return;
    }
    if (word->passFlags & Pass::InLexicon && word->lexiconFlags == 0 && !wantsItsCase(*word)) {
        word->passFlags |= Pass::ZonesDone;
        return;
    }
    Ln_PenaliseByLineMetrics(*word, floor, zones);
    makeBullet(*word);
    if (visit != Visit::Last) return;
    if (!borrowNeighbourZones(*word, zones)) {
        word->passFlags |= Pass::ZonesDone;
        return;
    }
    for (SChunk& chunk : chunksOf(*word)) Ln_MarkShifted(chunk, *word, zones); // the letter of a note may stand high
    Ln_ZonePenaliseWord(*word, zones, floor);
}
