#pragma once

#include "host/ColouredBars.h"
#include "host/PnmImage.h"

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

namespace hostara {

// The deviation of the paper's grain
double grainOf(const GreyImage&);

// An image that is turned has nothing that it didn't have before, though its soft edges look so.
struct MayHave {
    bool bars = true, back = true;
};

// How light the ground is and how dark the print at each place of a page, and which grey parts the two. Shadows, tints
// and paper of any colour are grounds; a ground that is much darker than the paper nearby is ink.
class PrintLevels {
public:
    PrintLevels(const GreyImage& image, int spotSide, MayHave = {}); // a spot is a twelfth of an inch

    PrintLevels enlarged(int enlargement) const; // the same for the image enlarged

    // What is darker is ink.
    void limitsOfRow(int y, std::span<uint8_t> row) const;
    void groundsOfRow(int y, std::span<uint8_t> row) const { spread(grounds, y, row); }
    // Without grounds that are ink: they are black.
    void papersOfRow(int y, std::span<uint8_t> row) const { spread(papers, y, row); }

    // By how much the paper's grey hardly ever differs from that around it
    int grainOfPaper() const { return int(2 * grain); }

    // On which print has limits of its own
    bool hasBars() const { return !bars.empty(); }

    // Nearly all of the page is a dark ground, and its print is light.
    bool isNegative() const { return negative; }

    // The back of a thin sheet shines through: its pale letters stand among the dark ones of the page's own, unlike
    // print in grey.
    bool mayShowBack() const { return showsBack; }
    // The contrast that the back of the sheet doesn't have
    double contrastOfPrint() const { return pale; }
    // By how much a pixel is darker than the paper of its spot, in parts of it. On dark grounds and bars all have the
    // full contrast.
    double contrastOf(int grey, int x, int y) const {
        const int paper = papers[size_t(spotAt[size_t(y)] * across + spotAt[size_t(x)])];
        return paper == 0 || (!bars.empty() && isOnBar(x, y)) ? 1 : 1 - double(grey) / paper;
    }

private:
    int side, across, down, times = 1;
    bool showsBack, negative;
    double grain, pale;
    std::vector<int> spotAt;                  // for each place across or down, as dividing takes long
    std::vector<int> limits, grounds, papers; // of each spot
    std::vector<BarRow> bars;                 // in the image as it was given

    std::span<const BarRow> barsInRow(int y) const;
    bool isOnBar(int x, int y) const;
    void spread(const std::vector<int>& greys, int y, std::span<uint8_t> row) const;
};

}
