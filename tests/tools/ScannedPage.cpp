#include "tools/ScannedPage.h"

#include "tools/Ink.h"

#include <cmath>
#include <random>
#include <vector>

using hostara::BitImage;

namespace {

// How strong the ink is: flat hills and valleys, each as large as a patch.
class InkStrength {
public:
    InkStrength(const BitImage& page, const ScanWear& wear)
        : size(wear.patchSize), columns(size_t(page.width / size + 2)),
          corners(columns * size_t(page.height / size + 2), 1) {
        std::mt19937 random(wear.seed);
        std::normal_distribution<double> noise;
        for (double& corner : corners) corner += wear.patchiness * noise(random);
    }

    double at(int x, int y) const {
        const double* corner = &corners[size_t(y / size) * columns + size_t(x / size)];
        const double across = double(x % size) / size, down = double(y % size) / size;
        return std::lerp(std::lerp(corner[0], corner[1], across),
                         std::lerp(corner[columns], corner[columns + 1], across), down);
    }

private:
    const int size;
    const size_t columns;
    std::vector<double> corners;
};

}

BitImage scannedPage(const BitImage& print, const ScanWear& wear) {
    BitImage page;
    page.width = print.width / 2, page.height = print.height / 2;
    page.xDpi = print.xDpi / 2, page.yDpi = print.yDpi / 2;
    page.bytesPerRow = (page.width + 7) / 8;
    page.rows.resize(size_t(page.bytesPerRow) * size_t(page.height));
    std::mt19937 random(wear.seed);
    std::normal_distribution<double> noise;
    const InkStrength strength(page, wear);
    for (int y = 0; y < page.height; ++y)
        for (int x = 0; x < page.width; ++x) {
            int own = 0, around = 0; // of 4 and 12 pixels
            for (int dy = -1; dy <= 2; ++dy)
                for (int dx = -1; dx <= 2; ++dx) {
                    const bool isInside = dy >= 0 && dy < 2 && dx >= 0 && dx < 2;
                    (isInside ? own : around) += isInk(print, 2 * x + dx, 2 * y + dy);
                }
            const bool isPlain = own + around == 0 || own + around == 16; // paper and full ink suffer less
            const double seen = (own / 4.0 * (1 - wear.blur) + around / 12.0 * wear.blur) * strength.at(x, y);
            if (seen + wear.noise / (isPlain ? 2 : 1) * noise(random) > wear.threshold) setInk(page, x, y);
        }
    return page;
}
