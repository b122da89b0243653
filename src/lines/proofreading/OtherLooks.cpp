/*
 * Asks the network for two more readings of a passage, one at a smaller assumed scale and one at a
 * larger, and averages what a text costs in them with its cost in the first. The constructor
 * prepares the frames; meanCost maps a frame range of the first look onto each.
 */
#include "lines/proofreading/OtherLooks.h"

#include <algorithm>

OtherLooks::OtherLooks(const Passage& passage, const LineAlphabet& alphabet) {
    struct Change {
        float taller, wider, rowsUp;
    };
    const LineScale& own = passage.lineScale();
    for (const auto [taller, wider, rowsUp] : {Change{1.07F, 1.17F, 0.5F}, Change{0.93F, 0.9F, -0.5F}}) {
        const LineScale scale{own.capitalHeight / taller, own.pitch / wider};
        looks.push_back({own.columnWidth() / scale.columnWidth(), framesOf(passage.strip(scale, rowsUp), alphabet)});
    }
}

float OtherLooks::meanCost(std::string_view text, float ofFirstLook, size_t firstFrame, size_t endFrame) const {
    constexpr float mostMore = 12; // a text may not even fit into a narrower strip
    float sum = ofFirstLook;
    for (const auto& [framesPerFrame, frames] : looks) {
        // To the middle of the blanks on both sides
        const size_t end = std::min(frames.size(), size_t((float(endFrame) + 0.5F) * framesPerFrame + 0.5F));
        const size_t first = std::min(end, size_t(std::max(float(firstFrame) - 0.5F, 0.0F) * framesPerFrame + 0.5F));
        // With 2 from the first look, 3 and 40 from the others count as 2 + 3 + 14, a mean of 6.3.
        sum += std::min(costOfText(text, Frames(frames).first(end).subspan(first)), ofFirstLook + mostMore);
    }
    return sum / float(looks.size() + 1);
}
