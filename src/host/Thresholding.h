#pragma once

#include "host/GreySharpening.h"
#include "host/HostPage.h"
#include "host/PhotoDots.h"
#include "host/PnmImage.h"
#include "host/PrintLevels.h"

#include <functional>
#include <memory>

namespace hostara {

bool isBlackAndWhite(const GreyImage& image);

// A grey scan on its way to black and white. Each pixel is compared with its surroundings, so that shadows and tinted
// paper do not turn black.
class GreyScan {
public:
    GreyScan(GreyImage, int dpi, MayHave = {});
    // A negative becomes dark print on a light ground, grain that would hide the print is smoothed, and squares and the
    // like on the paper go.
    static GreyScan madePlain(GreyImage, int dpi);

    GreyScan turned(const Turning&) const;
    BitImage inBlackAndWhite(int enlargement = 1) const; // up to 3
    void addLightRulings(BitImage&) const;               // which are lighter than any limit
    std::vector<uint8_t> inDots(int enlargement) const { return hostara::inDots(*pixels, enlargement); }
    bool isDrawn() const { return hostara::isDrawn(*pixels); }
    // Fat strokes would close up if they got darker: only the ground between them gets lighter.
    void sharpen(bool isFat);

private:
    PrintLevels levels;
    std::shared_ptr<const GreyImage> pixels; // copies share them
    int dpi;
};

// An image that lacks pixels gives an empty one, which newPage refuses.
BitImage toBlackAndWhite(GreyImage image, int dpi);
BitImage toBlackAndWhite(PnmImage file, int dpi);

}
