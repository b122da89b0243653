#include "engine/Parameters.h"
#include "fragments/ScanFragment.h"
#include "imaging/rects/RectList.h"
#include "lines/segmentation/CandidateReading.h"
#include "lines/segmentation/ReadingInPlace.h"
#include "lines/segmentation/SegmentationSteps.h"
#include "text/ActiveChars.h"
#include "text/Guess.h"
#include "text/SegmentChunk.h"

#include <algorithm>

namespace {

bool isStray(const Lattice& lattice, const CandidatePiece& piece) {
    return lattice.fragments[size_t(piece.fragment)]->flags & FragFlag::Stray;
}

void erase(ByteRaster& raster, const CandidatePiece& piece) {
    std::ranges::replace(raster.pixels, uint8_t(piece.fragment + 1), uint8_t(0));
}

bool hasSmallComb(const SChunk& chunk, int limit) {
    for (const Comb* comb = chunk.combs; comb; comb = comb->next)
        if (!(comb->item->flags & FragFlag::Stray) && comb->item->ink < limit) return true;
    return false;
}

// Null: there is none.
const CandidatePiece* largestPiece(const Lattice& lattice, const Candidate& candidate) {
    const CandidatePiece* largest = nullptr;
    for (const CandidatePiece& piece : candidate.pieces)
        if (!isStray(lattice, piece) && (!largest || piece.ink > largest->ink)) largest = &piece;
    return largest;
}

}

bool Wc_HasSmallPiece(Lattice& lattice, Candidate& candidate) {
    candidate.testedForSpecks = true;
    const SChunk* chunk = candidate.chunk;
    if (!chunk || chunk->pieces < 2) return false;
    if (chunk->guesses && Lang_CharLookAlikeKey(chunk->guesses->name[0])) return false;
    const int limit = 2 * lattice.strokeMean * lattice.strokeMean;
    if (!chunk->raster && !(hasSmallComb(*chunk, limit) && Wc_MakeCandidateChunk(lattice, candidate))) return false;
    if (candidate.pieces.empty()) Wc_CandidatePieces(lattice, candidate);
    return std::ranges::any_of(
        candidate.pieces, [&](const CandidatePiece& piece) { return !isStray(lattice, piece) && piece.ink < limit; });
}

void Wc_ReexamineCandidate(Lattice& lattice, Candidate& candidate) {
    SChunk* chunk = candidate.chunk;
    const CandidatePiece* largest = largestPiece(lattice, candidate);
    int speck = lattice.strokeMean * lattice.strokeMean / 2;
    if (!chunk || !chunk->raster || !largest || largest->ink < 4 * speck) return;
    if (lattice.breakClass < 2 && !readsPoorPrint()) speck *= 2;

    const Box letter = largest->box;
    const size_t before = candidate.pieces.size();
    std::erase_if(candidate.pieces, [&](const CandidatePiece& piece) {
        if (piece.ink >= speck || Rect_Intersects(piece.box, letter)) return false;
        ScanFragment& fragment = *lattice.fragments[size_t(piece.fragment)];
        if (fragment.ink == piece.ink) {
            fragment.flags |= FragFlag::Stray;
            Sc_RemoveComb(chunk, &fragment);
            erase(lattice.labels, piece);
        }
        erase(*chunk->raster, piece);
        return true;
    });
    if (candidate.pieces.size() == before) return;
    chunk->pieces = int(candidate.pieces.size());
    Wc_PlaceLetters(lattice);
    Wc_CropToInk(*chunk);
    chunk->flags |= Chunk::Cleaned;
    Wc_ClassifyCandidate(lattice, candidate, lattice.visit);
}
