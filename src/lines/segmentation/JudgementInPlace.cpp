#include "lines/segmentation/ReadingInPlace.h"

std::optional<PlacedChances> Wc_JudgeInPlace(const PlacedFeatures& features, const Box&) {
    return placedChances(features);
}
