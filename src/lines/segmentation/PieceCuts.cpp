#include "classify/ClassifierDecision.h"
#include "classify/referencelines/VerticalPosition.h"
#include "fragments/ScanFragment.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "lines/segmentation/ChunkBorders.h"
#include "lines/segmentation/CutPositions.h"
#include "text/ReadingList.h"
#include "text/SegmentChunk.h"

#include <algorithm>

namespace {

constexpr int readsAtAll = 199;
constexpr size_t mostPieces = 5;

bool isSmall(const Lattice& lattice, const ScanFragment& piece) {
    return piece.ink <= 3 * lattice.strokeMean * lattice.strokeMean;
}

int shared(int firstA, int lastA, int firstB, int lastB) {
    return std::max(std::min(lastA, lastB) - std::max(firstA, firstB) + 1, 0);
}

// The pieces that may be characters, from left to right.
std::vector<ScanFragment*> piecesOf(const Lattice& lattice, const SChunk& chunk) {
    const int least = std::max(lattice.strokeMean - 1, 2);
    std::vector<ScanFragment*> pieces;
    for (const Comb* comb = chunk.combs; comb && pieces.size() < mostPieces; comb = comb->next) {
        ScanFragment& piece = *comb->item;
        if (!(piece.flags & FragFlag::Stray) && Box_Width(piece.box) >= least && Box_Height(piece.box) >= least)
            pieces.push_back(&piece);
    }
    std::ranges::stable_sort(pieces, {}, [](const ScanFragment* piece) { return piece->box.left + piece->box.right; });
    return pieces;
}

// Whether the right piece is a dot or an accent of the left one.
bool belongsAbove(const SChunk& chunk, const ScanFragment& left, const ScanFragment& right) {
    const int top = std::min(left.box.top, right.box.top);
    return right.box.bottom - top <= 3 * Box_Height(chunk.box) / 10;
}

// Whether they stand side by side rather than one above the other.
bool standApart(const Lattice& lattice, const SChunk& chunk, const ScanFragment& left, const ScanFragment& right) {
    if (lattice.isItalic && lattice.breakClass == 0) return true;
    const Box &a = left.box, &b = right.box, &all = chunk.box;
    const int rows = shared(std::max(a.top, all.top), std::min(a.bottom, all.bottom), b.top, b.bottom);
    const int columns = shared(std::max(a.left, all.left), std::min(a.right, all.right), b.left, b.right);
    const int shorter = std::min(Box_Height(a), Box_Height(b)), taller = std::max(Box_Height(a), Box_Height(b));
    const bool areBeside = isSmall(lattice, left) || isSmall(lattice, right) || 100 * rows > 40 * shorter;
    return areBeside && columns > 0 && 2 * columns < taller;
}

bool isInside(const Box& inner, const Box& outer) { return inner.left > outer.left && inner.right < outer.right; }

// A piece that is read on its own for a trial.
class TrialChunk {
public:
    TrialChunk(ScanFragment* piece, const Box& area) : chunk(Sc_NewFromFragment(piece)) {
        chunk->pieces = 1;
        chunk->box = clipped(piece->box, area);
    }
    ~TrialChunk() { Sc_Destroy(chunk); }
    TrialChunk(const TrialChunk&) = delete;

    bool isEmpty() const { return chunk->box.top > chunk->box.bottom || chunk->box.left > chunk->box.right; }
    void add(ScanFragment& piece) {
        Sc_AppendComb(chunk, &piece);
        Box_Union(chunk->box, piece.box);
        ++chunk->pieces;
    }
    int read(const Lattice& lattice) {
        Cls_ClassifySChunk(&lattice.word, chunk, Visit::Last, ChunkReading::Trial);
        Cls_CheckVerticalPosition(zonesOf(lattice), chunk);
        return bestScore(*chunk);
    }
    SChunk* const chunk;
};

std::unique_ptr<CutPosition> cutBetween(const Lattice& lattice, const SChunk& chunk, ScanFragment* left,
                                        ScanFragment* dot, ScanFragment* right) {
    TrialChunk first(left, chunk.box), second(right, chunk.box);
    if (dot) first.add(*dot);
    const Box &a = first.chunk->box, &b = second.chunk->box;
    if (first.isEmpty() || second.isEmpty() || isInside(a, b) || isInside(b, a)) return nullptr;
    const int scoreA = first.read(lattice), scoreB = second.read(lattice);
    const bool areCharacters = std::max(scoreA, scoreB) > readsWell || std::min(scoreA, scoreB) > readsAtAll;
    if (!areCharacters && !lattice.isItalic) return nullptr;
    const BorderCut kind = isSmall(lattice, *left) ? BorderCut::OfSmallPiece : BorderCut::OfPieces;
    return Wc_CutBetweenChunks(lattice, *first.chunk, *second.chunk, kind);
}

}

std::vector<std::unique_ptr<CutPosition>> Wc_ProposeCuts(const Lattice& lattice, SChunk& chunk) {
    std::vector<std::unique_ptr<CutPosition>> cuts;
    if (chunk.pieces > int(mostPieces)) return cuts;
    const std::vector<ScanFragment*> pieces = piecesOf(lattice, chunk);
    ScanFragment* dot = nullptr; // of the letter on the left
    for (size_t i = 1; i < pieces.size(); ++i) {
        ScanFragment &left = *pieces[i - 1 - (dot != nullptr)], &right = *pieces[i];
        const bool leftIsSmall = isSmall(lattice, left), rightIsSmall = isSmall(lattice, right);
        const bool isInCorner =
            i == 1 && leftIsSmall && left.box.bottom == chunk.box.bottom && left.box.left == chunk.box.left;
        if ((leftIsSmall && rightIsSmall) || isInCorner) continue;
        if (rightIsSmall && belongsAbove(chunk, left, right)) {
            if (right.box.bottom < left.box.top) dot = &right;
            continue;
        }
        if (!standApart(lattice, chunk, left, right)) continue;
        if (std::unique_ptr<CutPosition> cut = cutBetween(lattice, chunk, &left, dot, &right))
            cuts.push_back(std::move(cut));
    }
    return cuts;
}
