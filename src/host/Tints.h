#pragma once

#include "host/PaperNearby.h"

namespace hostara {

// Light grounds that print stands on: marked lines, tinted boxes. Their edges are darker than the paper beside them,
// but no print. Photos are no tints.
class Tints {
public:
    Tints(const GreyImage& image, const PaperNearby& paper, int spotSide); // a twelfth of an inch

    // Whether the pixel is as light as a tint that lies there
    bool have(int x, int y, uint8_t pixel) const {
        return 20 * pixel > 17 * greys[size_t(y / side) * size_t(across) + size_t(x / side)];
    }

private:
    int side, across;
    std::vector<int> greys; // of the darkest tint at each spot or beside it
};

}
