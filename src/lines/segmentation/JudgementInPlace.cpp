#include "lines/segmentation/ReadingInPlace.h"

std::optional<PlacedChances> Wc_JudgeInPlace(const Lattice& lattice, const Candidate& candidate) {
    const std::optional<PlacedFeatures> features = Wc_PlacedFeatures(lattice, candidate);
    if (!features) return std::nullopt;
    return placedChances(*features);
}
