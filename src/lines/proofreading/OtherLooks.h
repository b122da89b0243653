#pragma once

// What the network says of a passage changes a little with the size and the place of its letters in the strip. Where
// texts come close to each other it is asked twice more, and the mean is worth more than any one answer.

#include "lines/proofreading/FrameChances.h"
#include "lines/proofreading/Passage.h"

class OtherLooks {
public:
    OtherLooks(const Passage&, const LineAlphabet&);

    // Of a text that costs `ofFirstLook` in these frames of the passage's own strip.
    float meanCost(std::string_view, float ofFirstLook, size_t firstFrame, size_t endFrame) const;

private:
    struct Look {
        float framesPerFrame; // of the first look
        std::vector<Frame> frames;
    };
    std::vector<Look> looks;
};
