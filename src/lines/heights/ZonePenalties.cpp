#include "engine/Parameters.h"
#include "fragments/ScanFragment.h"
#include "imaging/rects/BoxSize.h"
#include "lines/PageLore.h"
#include "lines/heights/LineZonePass.h"
#include "lines/heights/ZoneReadings.h"
#include "lines/learning/LearntLetters.h"
#include "text/ChunkReadings.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"
#include "text/Signs.h"

#include <algorithm>
#include <string>

namespace {

constexpr uint32_t topLines = Shape::TopCap | Shape::TopX, bottomLines = Shape::OnBase | Shape::Descends;
constexpr uint32_t shifted = Mark::Raised | Mark::Lowered;

void lower(Guess& guess, int by) {
    guess.score -= by;
    guess.marks |= Mark::Penalised;
}

void block(Guess& guess) { lower(guess, guess.score); }

// Ink that lies outside by the tolerance takes the whole score.
void penalise(Guess& guess, int distance, int tolerance) {
    if (distance > 0) lower(guess, distance >= tolerance ? guess.score : guess.score * distance / tolerance);
}

int distanceOutside(int row, const LineZone& zone) { return std::max(zone.bandTop - row, row - zone.bandBottom); }

// Small letters that may reach as high as capitals, by an accent or in italics, are told by the height of their body
// where they look like their capital: д, í, and i in Turkish. An accent that has run into its letter hides that height.
bool hasCapital(const SChunk& chunk, const Guess& guess) {
    if (!isOneCharacter(guess) || !startsWith(guess, Char::Small)) return false;
    const int code = uint8_t(guess.name[0]), capital = Lang_OtherCaseChar(code);
    const char name[] = {char(capital), 0};
    const bool hasAccent = Lang_CharHasAttr(code, Look::Stacked) && Lang_CharHasAttr(capital, Look::Stacked);
    const bool isApart = chunk.combs && chunk.combs->next;
    return (hasAccent ? isApart : Lang_CaseTwin(code) != 0) && Lex_FindGuessByName(&chunk, name);
}

class PenaltyStep {
public:
    PenaltyStep(const WordChunk& word, const LineZones& zones, bool isClose, bool checkHeights)
        : word(word), zones(zones), isClose(isClose), checksHeights(checkHeights), hasOldFigures(mayHoldFigures(word)) {
    }

    void judge(const SChunk& chunk, Guess& guess, bool afterShifted) const {
        const uint32_t shape = shapeOf(guess);
        const int top = Ln_ChunkTop(guess, chunk), bottom = chunk.box.bottom;
        if (!(guess.marks & shifted) && !isRaisedDagger(guess, chunk)) {
            if (!isOldFigure(guess)) {
                judgeTop(chunk, guess, shape, top);
                judgeBottom(guess, shape, top, bottom);
            }
            if (checksHeights) judgeHeight(guess, shape, bottom - top);
            judgeHalfPlaced(guess, shape, bottom - top, afterShifted);
        }
        if (nameOf(guess) == "." && hangsAsComma(chunk)) lower(guess, guess.score / 4);
        if ((shape & Shape::Top) == topLines && hasCapital(chunk, guess) && isTallAsCapital(chunk)) block(guess);
        if (guess.name[0] == Sign::Bullet && (&chunk != word.schunks || isClose))
            lower(guess, guess.score - guess.score / 4);
    }

private:
    const WordChunk& word;
    const LineZones& zones;
    const bool isClose, checksHeights, hasOldFigures;

    // In coarse print neither the height of a mark nor its place alone tells a comma.
    bool hangsAsComma(const SChunk& chunk) const {
        const int below = chunk.box.bottom - zones.baseline.value, xHeight = zones.baseline.value - zones.xLine.value;
        return zones.baseline.count && zones.xLine.count && 8 * below >= xHeight &&
               4 * Box_Height(chunk.box) >= 5 * Box_Width(chunk.box);
    }

    // Below its accent, or dot. The tallest piece is the letter itself.
    bool isTallAsCapital(const SChunk& chunk) const {
        if (!zones.xLine.count || !chunk.combs) return false;
        const Box* body = &chunk.combs->item->box;
        for (const Comb* comb = chunk.combs; comb; comb = comb->next)
            if (Box_Height(comb->item->box) > Box_Height(*body)) body = &comb->item->box;
        return 5 * (zones.baseline.value - body->top) >= 6 * (zones.baseline.value - zones.xLine.value);
    }

    // Old-style figures are as low as small letters, hang below the line or are tall. An "of" holds none.
    static bool mayHoldFigures(const WordChunk& word) {
        const auto mayBeFigure = [&](const SChunk& chunk) {
            return beginsWith(&chunk, Char::Digit) || isOneOf("Ili", firstCharacter(&chunk)) || !word.schunks->next;
        };
        return pageLore().hasOldFigures() && std::ranges::any_of(chunksOf(word), mayBeFigure);
    }

    // At a name or a note it stands high. It is taken for a t on the line only.
    bool isRaisedDagger(const Guess& guess, const SChunk& chunk) const {
        return uint8_t(guess.name[0]) == Sign::Dagger && zones.baseline.count &&
               4 * (zones.baseline.value - chunk.box.bottom) > Box_Height(chunk.box);
    }

    bool isOldFigure(const Guess& guess) const {
        return hasOldFigures && isOneCharacter(guess) && startsWith(guess, Char::Digit);
    }

    void judgeTop(const SChunk& chunk, Guess& guess, uint32_t shape, int top) const {
        const LineZone &cap = zones.capLine, &x = zones.xLine, &base = zones.baseline;
        switch (shape & Shape::Top) {
        case Shape::TopCap:
            if (word.passFlags & Pass::AllCapitals && startsWith(guess, Char::Capital)) return;
            // That the word has no tall letters says nothing of its apostrophes.
            if (cap.blocked && shape & bottomLines)
                block(guess);
            else
                penalise(guess, top - cap.bandBottom, cap.tolerance);
            return;
        case Shape::TopX:
            if (x.blocked)
                block(guess);
            else
                penalise(guess, distanceOutside(top, x), x.tolerance);
            return;
        case Shape::TopBelowX: penalise(guess, x.value - top, x.tolerance); return;
        case topLines: penalise(guess, top - x.bandBottom, x.tolerance); return;
        case Shape::TopLow: {
            penalise(guess, std::min(base.bandTop, base.value - heightOfPoint()) - top, base.tolerance);
            const int letterWidth = metricsOf(word).charWidth;
            const bool isNarrow = Box_Width(chunk.box) < letterWidth - letterWidth / 4;
            if (nameOf(guess) == "_" && isNarrow) block(guess);
            return;
        }
        }
    }

    // Points are a little thicker than the strokes of letters; those of typewriters are up to half as high as an x, and
    // their commas higher.
    int heightOfPoint() const {
        const int stroke = word.line ? word.line->groupStats.strokeWidth : 0;
        return std::max(stroke + stroke / 4, 5 * (zones.baseline.value - zones.xLine.value) / 8);
    }

    void judgeBottom(Guess& guess, uint32_t shape, int top, int bottom) const {
        const LineZone &x = zones.xLine, &base = zones.baseline, &descender = zones.descender;
        // A $ reaches below the baseline in some typefaces only.
        const bool mayDescend = shape & Shape::Descends && shape & topLines && startsWith(guess, Char::Numeric);
        switch (mayDescend ? bottomLines : shape & Shape::Bottom) {
        case Shape::OnBase:
            // That the word's letters all descend, as in "J.", says nothing of its points.
            if (base.blocked && shape & topLines)
                block(guess);
            else
                penalise(guess, distanceOutside(bottom, base), base.tolerance);
            if ((shape & Shape::Top) == Shape::TopX && !readsPoorPrint()) {
                penalise(guess, bottom - top + 1 - (x.size + x.size / 8), 8);
            }
            return;
        case Shape::Descends:
            // That the word's letters have no descenders says nothing of its commas.
            if (descender.blocked && shape & topLines)
                block(guess);
            else
                penalise(guess, descender.bandTop - bottom, descender.tolerance);
            return;
        case bottomLines: penalise(guess, base.bandTop - bottom, base.tolerance); return;
        case Shape::AboveBase: {
            const bool isBullet = guess.name[0] == Sign::Bullet; // as large as a small letter, perhaps
            penalise(guess, bottom - (isBullet ? base.bandBottom : base.bandTop), base.tolerance);
            return;
        }
        }
    }

    void judgeHeight(Guess& guess, uint32_t shape, int height) const {
        const bool isFlat = Lang_CharHasAttr(guess.name[0], Look::Flat);
        const bool isSmallLetter = (shape & Shape::Top) == Shape::TopX && (shape & Shape::Bottom) == Shape::OnBase;
        if (!isFlat && !isSmallLetter) return;
        const int x = zones.xLine.size, limit = std::max(isFlat ? x / 2 - x / 16 : x + x / 8, 1),
                  excess = height - limit;
        if (guess.score == 0 || excess <= 0 || 8 * excess < limit) return;
        lower(guess, 4 * excess >= limit ? guess.score : guess.score * 4 * excess / limit);
    }

    // A mark that hangs from one line only is low. After a shifted letter it is none.
    void judgeHalfPlaced(Guess& guess, uint32_t shape, int height, bool afterShifted) const {
        if (bool(shape & topLines) == bool(shape & bottomLines) || guess.score == 0) return;
        if (afterShifted) {
            block(guess);
            return;
        }
        const int body = zones.baseline.bandBottom - zones.xLine.bandTop, most = body / 4 + body / 2;
        if (most > 0 && most < height) lower(guess, std::min(guess.score, guess.score * most / height));
    }
};

// A small letter that ends at the x line has no accent above, whatever its worn edge looks like.
void dropAccents(SChunk& chunk, const LineZones& zones) {
    const int x = zones.xLine.value, size = zones.baseline.value - x;
    if (!zones.xLine.count || !zones.baseline.count || 6 * (x - chunk.box.top) > size) return;
    constexpr int sure = 800;
    if (chunk.pieces > 1 && bestScore(chunk) >= sure) return; // the accent stands apart: the x line is wrong
    for (Guess& guess : readingsOf(chunk)) {
        const uint8_t code = guess.name[0], plain = uint8_t(Lang_CharLookAlikeKey(code));
        const bool hasAccent = plain && isOneCharacter(guess) && Lang_CharHasAttr(code, Look::Stacked);
        if (hasAccent && startsWith(guess, Char::Small) && Lang_CharShapeClass(plain, Shape::Top) == Shape::TopX)
            Lex_SetGuessCode(&guess, plain);
    }
}

// Readings that were judged leave the chunk, in their order.
Guess* takeJudged(SChunk& chunk, uint32_t marks) {
    Guess* taken = nullptr;
    Guess** end = &taken;
    for (Guess** link = &chunk.guesses; *link;) {
        Guess* guess = *link;
        if (!(guess->marks & marks)) {
            link = &guess->next;
            continue;
        }
        *link = guess->next;
        guess->next = nullptr;
        *end = guess;
        end = &guess->next;
    }
    return taken;
}

// What the page has taught about a letter keeps its score up.
int floorOfLearnt(const Guess& guess, int floor) {
    const AlterEntry* entry = Wd_FindAlterEntry(guess);
    return entry ? scoreOfLearnt(*entry, guess.distance, floor) : floor;
}

void putBack(SChunk& chunk, Guess* guess, int floor) {
    const bool isLearned =
        guess->evidence & Evidence::WellKnown && !(isOneCharacter(*guess) && startsWith(*guess, Char::Sign));
    if (isLearned) {
        const int least = floorOfLearnt(*guess, floor);
        if (guess->score < least) guess->score = (least + guess->score) / 2;
    } else if (guess->marks & shifted) {
        guess->score = chunk.guesses ? chunk.guesses->score / 2 : 120;
    } else if (guess->score < floor) {
        if (startsWith(*guess, Char::Capital)) chunk.flags |= Chunk::LostCapital;
        Lex_FreeGuess(guess);
        return;
    }
    Lex_InsertGuessRecord(&chunk, guess);
}

void reinsert(SChunk& chunk, Guess* taken, int floor) {
    while (taken) {
        Guess* guess = taken;
        taken = guess->next;
        guess->next = nullptr;
        putBack(chunk, guess, floor);
    }
    if (!chunk.guesses) chunk.flags |= Chunk::Undecided;
}

// A raised stroke inside a word may as well be an apostrophe. But the number of a note is as high as small letters.
void addApostrophe(SChunk& chunk, const LineZones& zones) {
    const Guess* best = chunk.guesses;
    if (zones.xLine.count && 4 * Box_Height(chunk.box) > 3 * (zones.baseline.value - zones.xLine.value)) return;
    if (!best || !(best->marks & Mark::Raised) || !Lang_CharHasAttr(best->name[0], Look::SingleStroke)) return;
    const SChunk* next = chunk.next;
    if (next && !(next->flags & Chunk::Shifted) && next->guesses && startsWith(*next->guesses, Char::Letter))
        Lex_InsertGuess(&chunk, "'", nullptr, best->score - 1, Evidence::Placement);
}

} // namespace

void Ln_ApplyZonePenalties(WordChunk* word, SChunk* first, int floor, const LineZones& zones, bool isClose,
                           bool checkHeights) {
    const PenaltyStep step(*word, zones, isClose, checkHeights);
    bool afterShifted = false;
    for (SChunk* chunk = first; chunk; chunk = chunk->next) {
        if (chunk->flags & Chunk::ZonesApplied) continue;
        chunk->flags |= Chunk::ZonesApplied;
        if (chunk->flags & Chunk::Stacked && !chunk->combs) continue;
        dropAccents(*chunk, zones);
        afterShifted = afterShifted && chunk->next && chunk->flags & Chunk::Shifted;
        for (Guess& guess : readingsOf(*chunk)) {
            if (!(guess.marks & Mark::Penalised)) step.judge(*chunk, guess, afterShifted);
        }
        if (Guess* taken = takeJudged(*chunk, shifted | Mark::Penalised)) {
            reinsert(*chunk, taken, floor);
            addApostrophe(*chunk, zones);
            afterShifted = chunk->guesses && chunk->guesses->marks & shifted;
        }
    }
}

void Ln_ZonePenaliseWord(WordChunk& word, const LineZones& zones, int floor) {
    word.passFlags |= Pass::ZonesDone;
    const bool isKnown = word.passFlags & Pass::InLexicon;
    const std::string before = isKnown ? textOf(word) : std::string();
    const int width = word.line ? word.line->metrics.charWidth : Box_Height(word.box);
    const bool isClose = word.prev && word.box.left - word.prev->box.right < width + width / 4;
    const bool checksHeights = !isKnown && word.passFlags & Pass::LexiconDone;
    Ln_ApplyZonePenalties(&word, word.schunks, floor, zones, isClose, checksHeights);
    if (isKnown && textOf(word) != before) {
        word.passFlags &= ~(Pass::Numeric | Pass::InLexicon);
        word.lexiconCategories = 0;
    }
}

void Ln_PenaliseByLineMetrics(WordChunk& word, int floor, const LineZones& zones) {
    const int letterHeight = metricsOf(word).charHeight;
    const bool isAlone = !word.prev && !word.next;
    const bool isLow = word.box.bottom - word.box.top <= letterHeight - letterHeight / 8 - 1;
    if (isLow || isAlone || !zones.tops.count || !zones.bottoms.count) return;
    for (SChunk& chunk : chunksOf(word)) {
        bool judged = false;
        for (Guess& guess : readingsOf(chunk)) {
            if (guess.marks & Mark::Penalised) continue;
            const uint32_t shape = shapeOf(guess);
            if (zones.xLine.count && (shape & Shape::Top) == Shape::TopBelowX) {
                penalise(guess, zones.xLine.value - Ln_ChunkTop(guess, chunk), zones.xLine.tolerance);
            }
            if (zones.baseline.count && (shape & Shape::Bottom) == Shape::AboveBase) {
                penalise(guess, chunk.box.bottom - zones.baseline.bandTop, zones.baseline.tolerance);
            }
            judged |= bool(guess.marks & Mark::Penalised);
        }
        if (judged) reinsert(chunk, takeJudged(chunk, Mark::Penalised), floor);
    }
}
