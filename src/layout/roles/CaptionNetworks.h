#pragma once

// Small networks that tell the captions of a picture from other text near it.

#include <array>

inline constexpr int captionFeatureCount = 18;
using CaptionFeatures = std::array<float, captionFeatureCount>;

struct CaptionNetwork {
    struct Input {
        double scale, offset;
        float weights[2];
    };
    struct Output {
        float weights[2], bias;
        double scale, offset;
    };

    std::array<Input, captionFeatureCount> inputs;
    float hiddenBias[2];
    std::array<Output, 2> outputs; // for a caption, and against one

    std::array<float, 2> evaluate(const CaptionFeatures&) const;
    float score(const CaptionFeatures&) const; // above 0 for captions
};

extern const CaptionNetwork belowPicture, abovePicture, besidePicture;
