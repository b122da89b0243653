/*
 * Draws coloured boxes into an RGB picture and brings one page image into the engine, up to the
 * point where regions can be sought. giveToEngine returns the prepared page together with the
 * preparation and the scan as it was before, so that a caller can carry places of the scan over to
 * the prepared page. Its steps build on one another: resolution and languages are set on the page
 * before the engine starts, and the image is upright before the preparation is worked out.
 */
#pragma once

// What the programs that show how a page is read have in common.

#include "bridge/PageDelivery.h"
#include "bridge/PageLanguages.h"
#include "bridge/PagePreparation.h"
#include "bridge/PageReading.h"
#include "bridge/Quorvex.h"
#include "bridge/SidewaysWords.h"
#include "bridge/UprightPage.h"
#include "control/EngineApi.h"
#include "engine/PageImage.h"
#include "host/PageScan.h"
#include "host/PnmImage.h"
#include "imaging/rects/Box.h"
#include "repair/PageResolution.h"

#include <fstream>
#include <memory>
#include <stdexcept>
#include <string>
#include <vector>

struct Colour {
    uint8_t red, green, blue;
};

class Picture {
public:
    Picture() = default;
    Picture(int ofWidth, int ofHeight)
        : width(ofWidth), height(ofHeight), pixels(size_t(width) * height, Colour{255, 255, 255}) {}

    void dot(int x, int y, Colour colour) {
        // The one bounds test for all drawing: frame relies on it when a box reaches over the
        // edge.
        if (x >= 0 && x < width && y >= 0 && y < height) pixels[size_t(y) * width + x] = colour;
    }

    // Right and bottom belong to the box, so a box with left equal to right still gives one
    // column.
    void frame(const Box& box, Colour colour) {
        for (int x = box.left; x <= box.right; ++x) dot(x, box.top, colour), dot(x, box.bottom, colour);
        for (int y = box.top; y <= box.bottom; ++y) dot(box.left, y, colour), dot(box.right, y, colour);
    }

    void write(const std::string& path) const { // as PPM
        std::ofstream file(path, std::ios::binary);
        file << "P6\n" << width << ' ' << height << "\n255\n";
        file.write(reinterpret_cast<const char*>(pixels.data()), std::streamsize(pixels.size() * sizeof(Colour)));
        if (!file.flush()) throw std::runtime_error(path + " can't be written");
    }

    int width = 0, height = 0;

private:
    std::vector<Colour> pixels;
};

struct PageInEngine {
    std::unique_ptr<hostara::Page, decltype(&hostara::deletePage)> page;
    PagePreparation preparation;
    hostara::BitImage scan; // the page before it was prepared, upright
};

// Starts the engine and gives it a page as `recognise` does, but for pages that are upside down. dpi 0: not known.
inline PageInEngine giveToEngine(const std::string& path, int dpi, int language) {
    using namespace hostara;
    PageInEngine given{{newPage(scanOf(readPnm(path), dpi, dpi)), deletePage}, {}, {}};
    if (!given.page) throw std::runtime_error("the image is refused");
    if (dpi < lowestDpi) guessResolution(*given.page);
    given.page->languages[size_t(language)] = 1;
    if (QuorvexInit() != HostResult::Ok || D_StartSession() != 0) throw std::runtime_error("the engine does not start");
    BitImage& image = given.page->image;
    if (std::optional<BitImage> upright = uprightImage(image)) image = std::move(*upright);
    // A copy, because preparing may replace the page that owns the image.
    given.scan = image;
    given.preparation = neededPreparation(image, {.tilt = toRadians(Eng_Page().skewCorrections)});
    // preparedPage reads the old page before reset deletes it. From here on `image` refers to a
    // page that may be gone, hence given.page->image below.
    if (given.preparation.isNeeded()) given.page.reset(preparedPage(*given.page, given.preparation));
    if (!given.page || !QVX_SetUpLanguages(*given.page) ||
        !giveImage(given.page->image, given.preparation.letterHeight))
        throw std::runtime_error("the engine does not take the page");
    takeWords(Eng_PageImage(), findSidewaysWords(Eng_PageImage()));
    return given;
}
