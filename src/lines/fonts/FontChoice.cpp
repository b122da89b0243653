/*
 * Finds the font number for a word by scoring the known text fonts against what was measured of
 * it. Font_ChooseFont settles the cases that need no comparison; otherwise rankFonts puts each
 * font before judge and keeps the best, the runner-up and the most hopeful, from which choose
 * picks. The answer 0 leaves the matter open, which a repair doesn't allow. A new font is
 * expressed by returning the free slot's number; the record itself is not made here.
 */
#include "lines/fonts/FontSteps.h"
#include "lines/fonts/FontStore.h"
#include "lines/fonts/WordMeasures.h"
#include "text/TextLine.h"
#include "text/WordChunk.h"

#include <algorithm>
#include <cstdlib>
#include <optional>
#include <vector>

namespace {

constexpr int sureScore = 810, fairScore = 740, lastOrdinaryFont = 999;
constexpr int fewestLetters = 3; // that make a font

// Heights with a weight give 400, heights alone 200, and each kind of vote 200 more. Only the full
// 1000 passes sureScore: if the weight or one kind of vote is missing, 800 is the most that can
// come out.
int Font_EvidenceScore(const FontRecord& measured) {
    const bool hasHeight =
        measured.capHeight.mean > 0 || measured.descenderHeight.mean > 0 || measured.xHeight.mean > 0;
    const auto hasVotes = [](const FontVotes& votes) { return votes.yes > 0 || votes.no > 0; };
    int score = hasHeight ? measured.weight.mean > 0 ? 400 : 200 : 0;
    for (const FontVotes* votes : {&measured.italic, &measured.fixedPitch, &measured.serif})
        if (hasVotes(*votes)) score += 200;
    return score;
}

// Votes for serifs over those against them. The line's count where it contradicts a short word and is the clearer one.
int serifBalance(const WordQuestion& question) {
    constexpr int clear = 4;
    const int ofWord = question.measured.serif.yes - question.measured.serif.no;
    // A lead of 4 in the word itself stands. Below that, +1 in the word against -6 in the line
    // gives -6, while +2 beside +9 stays +2, since the two agree.
    if (std::abs(ofWord) >= clear) return ofWord;
    const TextLine* line = question.word.line;
    const int ofLine = line ? line->serifVotes - line->sansVotes : 0;
    const bool agree = (ofWord > 0 && ofLine > 0) || (ofWord < 0 && ofLine < 0);
    return !agree && std::abs(ofLine) > std::abs(ofWord) ? ofLine : ofWord;
}

struct Candidate {
    int font = 0, score = 0;
    int bonus = 0; // for what is not known, and may as well fit
};

// Nothing when the word contradicts the font.
std::optional<Candidate> judge(const WordQuestion& question, int number) {
    const FontRecord& font = *fontAt(number);
    const FontRecord& measured = question.measured;
    // A font with a base of a lower number is passed over in favour of that base.
    if (font.baseFont >= 1 && font.baseFont < number) return {};
    // Where nothing leans, only what stands beside slanted words may be slanted.
    const bool isSlantedAlone = majority(font.italic) > 0 && number != question.neighbourFont;
    if (isSlantedAlone && majority(measured.italic) <= 0) return {};
    const int heights = Font_CompareRecords(measured, font, Tolerance::Usual);
    // For heights, 0 rejects the font as well, unlike in the comparisons below, where it means
    // unknown.
    if (heights <= 0) return {};
    Candidate candidate{number, heights};
    // What is unknown is worth 200 too, but only the favourite gets it as score; for another font
    // it is a bonus that counts as hope. An unknown slant thus lifts the neighbours' font by 200
    // at once. Only a negative result rules a font out.
    const auto add = [&](int result, int favourite) {
        constexpr int unknown = 200;
        if (result > 0)
            candidate.score += result;
        else
            (number == favourite ? candidate.score : candidate.bonus) += unknown;
        return result >= 0;
    };
    // The chain stops at the first contradiction, and the sums gathered so far are thrown away.
    const bool fits = add(Font_CompareSlant(measured, font), question.neighbourFont) &&
                      add(Font_ComparePitch(measured, font), question.expectedFont) &&
                      add(Font_CompareClass(measured, font, serifBalance(question)), question.expectedFont) &&
                      add(Font_CompareWeight(measured, font, question.isRepair), question.neighbourFont);
    return fits ? std::optional(candidate) : std::nullopt;
}

struct Ranking {
    std::vector<Candidate> all;
    Candidate best, second; // of two with the same score, the later one is better
    Candidate hopeful;      // best with its bonus
};

Ranking rankFonts(const WordQuestion& question, int freeSlot) {
    Ranking ranking;
    for (int font = firstTextFont; font < freeSlot; ++font) {
        const std::optional<Candidate> candidate = judge(question, font);
        if (!candidate) continue;
        ranking.all.push_back(*candidate);
        // On equal scores the later font moves up and the former best becomes second. The hopeful
        // one changes only for a higher sum, so there the earlier font stays.
        if (candidate->score >= ranking.best.score) {
            ranking.second = ranking.best;
            ranking.best = *candidate;
        } else if (candidate->score >= ranking.second.score) {
            ranking.second = *candidate;
        }
        const Candidate& hopeful = ranking.hopeful;
        if (candidate->score + candidate->bonus > hopeful.score + hopeful.bonus) ranking.hopeful = *candidate;
    }
    return ranking;
}

bool isShort(const WordQuestion& question) {
    return question.census.cleanChunks < fewestLetters && readingsOf(question.word) == Readings::Scored;
}

// Once the ordinary numbers are used up, past 999, the caller's substitute is taken instead.
int newFont(int freeSlot, int otherwise) { return freeSlot <= lastOrdinaryFont ? freeSlot : otherwise; }

int choose(const WordQuestion& question, const Ranking& ranking, int freeSlot) {
    const int expected = question.expectedFont, gap = ranking.best.score - ranking.second.score;
    Candidate best = ranking.best;
    // The expected font wins over a better one if it is sure itself: 820 for it beats 900 for
    // another. Failing that, two sure fonts leave a word open, while a repair settles for the
    // expected font as runner-up from 740 on.
    if (best.font != expected) {
        const auto found = std::ranges::find(ranking.all, expected, &Candidate::font);
        if (found != ranking.all.end() && found->score >= sureScore)
            best = *found;
        else if (!question.isRepair && ranking.second.score >= sureScore)
            return 0;
        else if (question.isRepair && expected && ranking.second.font == expected && ranking.second.score >= fairScore)
            best = ranking.second;
    }
    // The gap counts only where no font is expected. A lone candidate with 760 is then taken,
    // because the missing second has a score of 0; with a runner-up at 600 the gap of 160 is too
    // small.
    if (best.score >= sureScore || (best.score > fairScore && best.font == expected) || (!expected && gap > fairScore))
        return best.font;

    const int hope = ranking.hopeful.score + ranking.hopeful.bonus;
    if (!question.isRepair) {
        // A font that could still become sure once the unknown is known keeps the word from
        // opening a new font. So does a short word, which shows too little to define one.
        if (hope >= sureScore) return 0;
        if (isShort(question)) return 0;
        return newFont(freeSlot, best.font);
    }
    // A repair lowers its demands step by step: a fair score, then a fair hope, then a new font.
    // If no slot is left it falls back on the best, the hopeful or the last ordinary font, so it
    // doesn't end with 0.
    if (best.score >= fairScore) return best.font;
    if (hope >= fairScore) return ranking.hopeful.font;
    if (best.font) return newFont(freeSlot, best.font);
    return newFont(freeSlot, ranking.hopeful.font ? ranking.hopeful.font : lastOrdinaryFont);
}

} // namespace

int Font_ChooseFont(const WordQuestion& question) {
    const FontRecord& measured = question.measured;
    if (question.word.wordFlags & Word::OutsideBand) return 1;
    if (!question.isRepair && measured.capHeight.count + measured.descenderHeight.count + measured.xHeight.count < 1)
        return 0;
    // A short word looks like its neighbours, who may not have their font yet.
    if (!question.isRepair && !question.neighbourFont && isShort(question)) return 0;
    const int freeSlot = Font_NextFreeSlot();
    // Beyond firstTextFont there is at least one font to compare with. Otherwise the word would
    // open the first one, which takes three clean chunks and full evidence, or a repair.
    if (freeSlot > firstTextFont) return choose(question, rankFonts(question, freeSlot), freeSlot);
    const bool isClear = question.census.cleanChunks >= fewestLetters && Font_EvidenceScore(measured) >= sureScore;
    return question.isRepair || isClear ? firstTextFont : 0;
}
