#include "classify/Reclassification.h"
#include "classify/languages/CharLookups.h"
#include "fragments/ScanFragment.h"
#include "imaging/rects/BoxSize.h"
#include "text/ReadingList.h"
#include "text/Signs.h"

#include <algorithm>
#include <cstring>
#include <string>

namespace {

bool isFreedFromStroke(const SChunk& chunk) {
    for (const Comb* comb = chunk.combs; comb; comb = comb->next)
        if (comb->item->flags & FragFlag::FreedFromStroke) return true;
    return false;
}

bool opensOnly(int code) {
    return Lang_CharHasFlags(code, Char::OpensWord) &&
           !Lang_CharHasFlags(code, Char::ClosesWord | Char::InsideWord | Char::FollowsDigit);
}

// Letters, and signs that are wide for their height, are never lower than text.
bool needsTextHeight(int code) {
    if (Lang_CharHasFlags(code, Char::Letter | Char::Digit)) return true;
    return Lang_CharHasAttr(code, Look::Stacked | Look::Flat) && !Lang_CharHasAttr(code, Look::Thin | Look::Turns) &&
           Lang_CharHasAttr(code, Look::Wide | Look::ExtraWide);
}

class ReadingMaker {
public:
    ReadingMaker(SChunk& chunk, const ReadingRules& rules)
        : chunk(chunk), rules(rules), isFreed(isFreedFromStroke(chunk)),
          isLow(Box_Height(chunk.box) < rules.lowestLetter) {}

    int run(const CandidateList& list) {
        for (const MatchCandidate& candidate : list.candidates) {
            if (candidate.score < rules.leastScore) continue;
            if (!rules.isFirstOfWord && Lang_CharIsEnabled(candidate.code) && opensOnly(candidate.code)) continue;
            take(candidate);
        }
        return best;
    }

private:
    SChunk& chunk;
    ReadingRules rules;
    bool isFreed, isLow;
    int best = 0;
    CodePair pair{};
    uint32_t evidence = 0;

    void take(const MatchCandidate& candidate) {
        pair.slant = int8_t(candidate.isSlanted - candidate.isUpright);
        evidence = Evidence::Matcher;
        if (candidate.network) evidence |= Evidence::Network;
        if (rules.isLattice && chunk.raster) evidence |= Evidence::Lattice;

        if (candidate.code == CharCode::PieceLeft || candidate.code == CharCode::PieceRight)
            askToJoin(candidate);
        else if (candidate.code < CharCode::FirstLigature)
            addCharacters(candidate.code, candidate.score);
        else if (chunk.joinGap == 0)
            addVariants(candidate.code, Variant::SamePicture, candidate.score);
    }

    void askToJoin(const MatchCandidate& candidate) {
        constexpr int closeBehind = 120;
        if (best && best - candidate.score < closeBehind)
            chunk.flags |= candidate.code == CharCode::PieceLeft ? Chunk::WantsRight : Chunk::WantsLeft;
        rules.leastScore = candidate.score;
    }

    // Every further look-alike starts a little lower, so that equal pictures keep an order.
    void addCharacters(int code, int score) {
        if (code == 'L' && hasShortFoot()) code = 'l';
        if (Lang_CharIsEnabled(code)) add(std::string(1, char(code)), score, Lang_CharPieceCount(code));
        if (code == Sign::Dagger) add("t", score -= 2, Lang_CharPieceCount('t')); // as plain a cross in some faces
        if (isFreed && Lang_CharHasFlags2(code, Variant::CutPieces)) addCutForms(code);
        const int otherCase = Lang_OtherCaseChar(code);
        if (Lang_CharHasFlags2(code, Variant::OtherCase) && Lang_CharIsEnabled(otherCase))
            add(std::string(1, char(otherCase)), score -= 2, Lang_CharPieceCount(otherCase));
        score = addVariants(code, Variant::SamePicture, score);
        if (Lang_CharHasFlags2(code, Variant::Strokes)) addVariants(code, Variant::Strokes, score);
    }

    int addVariants(int code, uint32_t kind, int score) {
        std::string text;
        int pieces;
        for (VariantCursor cursor; Lang_NextCharVariant(code, kind, text, pieces, cursor);) {
            if (text == "0" && isWideG()) continue;
            add(text, score -= 2, pieces);
        }
        return score;
    }

    // The foot of an l bends to the right in some faces, but never as far as that of an L.
    bool hasShortFoot() const { return 3 * Box_Width(chunk.box) <= Box_Height(chunk.box); }

    // What a stroke through the character has cut off.
    void addCutForms(int code) {
        std::string text;
        int pieces;
        for (VariantCursor cursor; Lang_NextCharVariant(code, Variant::CutPieces, text, pieces, cursor);)
            add(text, best + 1, pieces);
    }

    // A G whose mouth has closed is still wider than any 0.
    bool isWideG() const {
        return chunk.guesses && chunk.guesses->name[0] == 'G' &&
               100 * Box_Width(chunk.box) >= 82 * Box_Height(chunk.box);
    }

    // A sixteenth goes when the chunk has not the pieces that the text is made of.
    void add(const std::string& text, int score, int pieces) {
        if (pieces != chunk.pieces) score -= score / 16;
        score = std::min(score, 1000);
        if (score < rules.leastScore || !Cls_CandidateAllowed(text)) return;
        Guess* reading = Lex_InsertGuess(&chunk, text.c_str(), &pair, score, evidence);
        if (!reading) return;
        if (rules.allowed) reading->marks |= Mark::Rematched;
        best = std::max(best, score);
    }

    bool Cls_CandidateAllowed(const std::string& text) const {
        const int code = uint8_t(text[0]);
        if (text.size() == 1) {
            constexpr uint32_t anyRole = 0xFFFF; // the empty records of marks have none
            if (!Lang_CharHasFlags(code, anyRole) || (isLow && needsTextHeight(code))) return false;
        }
        if (!rules.allowed || !*rules.allowed) return true;
        return text.size() == 1 && std::strchr(rules.allowed, text[0]);
    }
};

}

int Cls_ApplyCandidates(SChunk& chunk, const CandidateList& list, ReadingRules rules) {
    return ReadingMaker(chunk, rules).run(list);
}
