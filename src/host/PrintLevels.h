#pragma once

#include "host/PnmImage.h"

#include <cstddef>
#include <cstdint>
#include <vector>

namespace hostara {

// How light the ground is and how dark the print at each place of a page, and which grey parts the two. Shadows, tints
// and paper of any colour are grounds; a ground that is much darker than the paper nearby is ink.
class PrintLevels {
public:
    PrintLevels(const GreyImage& image, int spotSide); // a twelfth of an inch

    // What is darker is ink.
    void limitsOfRow(int y, std::vector<uint8_t>& limits) const;

    // The back of a thin sheet shines through: its pale letters stand among the dark ones of the page's own, unlike
    // print in grey.
    bool showBack() const { return showsBack; }
    // Whether the pixel is too dark for the back of the sheet
    bool isPrint(int x, int y, uint8_t pixel) const {
        return pixel < palest[size_t(y / side) * size_t(across) + size_t(x / side)];
    }

private:
    int side, across, down;
    bool showsBack;
    std::vector<int> limits, palest; // of each spot
};

}
