#include "lines/segmentation/CandidateReading.h"

#include "classify/ClassifierDecision.h"
#include "classify/referencelines/VerticalPosition.h"
#include "fragments/ScanFragment.h"
#include "imaging/bitmap/RasterShaping.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "lines/heights/LineZonePass.h"
#include "lines/segmentation/ReadingInPlace.h"
#include "text/ReadingList.h"
#include "text/SegmentChunk.h"

#include <algorithm>
#include <array>
#include <numeric>
#include <utility>

namespace {

constexpr int surelyNoLetter = 950; // thousandths

struct CutOutInk {
    Box box;
    ByteRaster raster;
};

// The word's ink between the two cuts. A cut through ink leaves its own column to what follows.
bool Wc_PaintCandidate(Lattice& lattice, const Candidate& candidate, CutOutInk& out) {
    const CutPosition &start = *candidate.start, &end = *candidate.end;
    const int left = start.low, right = end.high, height = lattice.labels.height;
    if (left > right || lattice.isSpent()) return false;
    out.raster = blankRaster(right - left + 1, height);
    lattice.pixelsCutOut += std::ssize(out.raster.pixels); // cropping gives no memory back
    for (int y = 0; y < height; ++y) {
        const int from = start.path.empty() ? left : std::max(start.path[size_t(y)], left);
        const int to = end.path.empty() ? right : std::min(end.path[size_t(y)] - end.crossesInk(), right);
        if (from > to) continue;
        const uint8_t* row = lattice.labels.row(y);
        std::copy(row + from, row + to + 1, out.raster.row(y) + from - left);
    }
    int top = 0, column = 0;
    if (!Blob_CropRaster(out.raster, top, column)) return false;
    out.box.top = lattice.word.box.top + top;
    out.box.left = lattice.word.box.left + left + column;
    out.box.bottom = out.box.top + out.raster.height - 1;
    out.box.right = out.box.left + out.raster.width - 1;
    return true;
}

// Neighbouring pixels mostly have the same label. Counted in turns, none has to wait for the one before.
class InkCounts {
public:
    explicit InkCounts(const ByteRaster& raster) {
        for (size_t i = 0; const uint8_t label : raster.pixels) ++counts[label][i++ % turns];
    }
    int of(size_t label) const { return std::reduce(counts[label].begin(), counts[label].end()); }

private:
    static constexpr size_t turns = 4;
    std::array<std::array<int, turns>, 256> counts{};
};

bool fitsBox(const SChunk& chunk) {
    return chunk.raster->width == Box_Width(chunk.box) && chunk.raster->height == Box_Height(chunk.box);
}

int classify(const Lattice& lattice, SChunk& chunk, Visit visit) {
    chunk.flags &= ~uint32_t(Chunk::Chosen | Chunk::ZonesApplied);
    if (bestScore(chunk) < readsWell) {
        Cls_ClassifySChunk(&lattice.word, &chunk, visit, ChunkReading::Trial);
        chunk.flags &= ~uint32_t(Chunk::PlaceChecked);
    }
    if (!(chunk.flags & Chunk::PlaceChecked) || lattice.word.passFlags & Pass::AllCapitals)
        Cls_CheckVerticalPosition(zonesOf(lattice), &chunk);
    return bestScore(chunk);
}

// Lowers readings that lie outside the line's heights. The chunk is judged alone.
void applyZones(const Lattice& lattice, SChunk& chunk) {
    constexpr int floor = 100;
    Ln_MarkShifted(chunk, lattice.word, lattice.zones);
    SChunk* next = std::exchange(chunk.next, nullptr);
    Ln_ApplyZonePenalties(&lattice.word, &chunk, floor, lattice.zones, false, false);
    chunk.next = next;
}

// White on both sides and a clear reading: its neighbours can't tell more.
bool isSureWithoutCuts(const Candidate& candidate) {
    constexpr int clear = 850;
    return !candidate.start->crossesInk() && !candidate.end->crossesInk() && bestScore(*candidate.chunk) >= clear;
}

}

bool Wc_CropToInk(SChunk& chunk) {
    int top = 0, left = 0;
    if (!Blob_CropRaster(*chunk.raster, top, left)) return false;
    chunk.box.top += top;
    chunk.box.left += left;
    chunk.box.bottom = chunk.box.top + chunk.raster->height - 1;
    chunk.box.right = chunk.box.left + chunk.raster->width - 1;
    return true;
}

void Wc_CandidatePieces(const Lattice& lattice, Candidate& candidate) {
    SChunk& chunk = *candidate.chunk;
    const InkCounts counts(*chunk.raster);
    candidate.pieces.clear();
    for (size_t label = 1; label <= lattice.fragments.size(); ++label) {
        const int ink = counts.of(label);
        if (!ink) continue;
        const ScanFragment& fragment = *lattice.fragments[label - 1];
        Box box = fragment.box;
        if (fragment.ink != ink) box = clipped(box, chunk.box);
        candidate.pieces.push_back({box, int(label) - 1, ink});
    }
    chunk.pieces = int(candidate.pieces.size());
}

bool Wc_MakeCandidateChunk(Lattice& lattice, Candidate& candidate) {
    CutOutInk ink;
    if (!Wc_PaintCandidate(lattice, candidate, ink)) return false;
    if (!candidate.chunk) candidate.chunk = Sc_Alloc();
    SChunk& chunk = *candidate.chunk;
    chunk.box = ink.box;
    Sc_FreeRaster(&chunk);
    Sc_NewRaster(&chunk, 1, 1);
    *chunk.raster = std::move(ink.raster);
    Sc_PruneCombs(&chunk);
    Wc_CandidatePieces(lattice, candidate);
    chunk.strokeWidth = lattice.strokeMean;
    chunk.flags |= lattice.visit == Visit::Again ? Chunk::SegmentedAgain : Chunk::SegmentedLast;
    if (candidate.start->crossesInk()) chunk.flags |= Chunk::LeftCutInInk;
    if (candidate.end->crossesInk()) chunk.flags |= Chunk::RightCutInInk;
    return true;
}

int Wc_ClassifyCandidate(Lattice& lattice, Candidate& candidate, Visit visit) {
    if (candidate.isClassified) lattice.splitScores.clear();
    candidate.isClassified = true;
    const SChunk* known = candidate.chunk;
    const bool mustCut = !known || (known->raster && !fitsBox(*known));
    if (mustCut && !Wc_MakeCandidateChunk(lattice, candidate)) return 0;

    SChunk& chunk = *candidate.chunk;
    if (mustCut || !candidate.chances) candidate.chances = Wc_JudgeCandidate(lattice, candidate);
    if (mustCut && candidate.chances && candidate.chances->back() > surelyNoLetter) return 0;
    classify(lattice, chunk, visit);
    if (candidate.chances && !isSureWithoutCuts(candidate)) Wc_WeighInPlace(*candidate.chances, chunk);
    Wc_CheckCutReadings(lattice, candidate);
    const int score = bestScore(chunk);
    if (lattice.hasZones && score > 0) applyZones(lattice, chunk);
    candidate.classifiedIn[visit] = true;
    lattice.scored += score > 0;
    return score;
}
