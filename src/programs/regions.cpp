// Draws what the engine finds on a page before it reads: the masks of one pass, and the regions made of them.

#include "bridge/PageDelivery.h"
#include "bridge/PageLanguages.h"
#include "bridge/PagePreparation.h"
#include "bridge/PageReading.h"
#include "bridge/Quorvex.h"
#include "bridge/UprightPage.h"
#include "control/EngineApi.h"
#include "engine/ObjectTable.h"
#include "host/HostSettings.h"
#include "host/PageScan.h"
#include "host/PnmImage.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "pipeline/regions/MergingSteps.h"
#include "pipeline/regions/RegionObjects.h"
#include "pipeline/wholepage/PageLevels.h"
#include "repair/PageResolution.h"

#include <cstdio>
#include <fstream>
#include <iostream>
#include <memory>
#include <stdexcept>

using namespace hostara;

namespace {

constexpr const char* usage = R"(Usage: regions PAGE PICTURE [DPI]
Prints each step that joined two regions or dropped one, then the regions of the page in reading order: place, kind, and
box as left,top,right,bottom. PICTURE is a PPM file to write, with ink grey, text green, large type yellow,
pictures blue and rulings red, and black frames round the regions.
)";

struct Colour {
    uint8_t red, green, blue;
};

// Two pixels for each of the middle scale
class Picture {
public:
    void paint(const Bitmap& mask, int scale, Colour colour) {
        for (int y = 0; mask && y < height; ++y)
            for (int x = 0; x < width; ++x)
                if (Bm_TestPixel(mask, x / scale, y / scale)) at(x, y) = colour;
    }

    void paint(const PassImages& images) {
        width = images.page.large.width;
        height = images.page.large.height;
        pixels.assign(size_t(width) * height, {255, 255, 255});
        paint(images.pictures, 2, {150, 190, 255});
        paint(images.text, 2, {170, 240, 170});
        paint(images.headlines, 2, {250, 230, 110});
        paint(images.page.large, 1, {120, 120, 120});
        paint(images.rulings.horizontal, 2, {240, 60, 60});
        paint(images.rulings.vertical, 2, {240, 60, 60});
    }

    void frame(const Box& box) {
        for (int x = box.left; x <= box.right; ++x) dot(x, box.top), dot(x, box.bottom);
        for (int y = box.top; y <= box.bottom; ++y) dot(box.left, y), dot(box.right, y);
    }

    void write(const std::string& path) const {
        std::ofstream file(path, std::ios::binary);
        file << "P6\n" << width << ' ' << height << "\n255\n";
        file.write(reinterpret_cast<const char*>(pixels.data()), std::streamsize(pixels.size() * sizeof(Colour)));
    }

private:
    Colour& at(int x, int y) { return pixels[size_t(y) * width + x]; }
    void dot(int x, int y) {
        if (x >= 0 && x < width && y >= 0 && y < height) at(x, y) = {0, 0, 0};
    }

    int width = 0, height = 0;
    std::vector<Colour> pixels;
};

std::string boxOf(int region) {
    const Box& box = Obj_At(region)->outline.box;
    char text[80];
    std::snprintf(text, sizeof text, "%d,%d,%d,%d", box.left, box.top, box.right, box.bottom);
    return text;
}

void showMerging(const char* step, int region, int taker) {
    if (taker)
        std::printf("%s: %s takes %s\n", step, boxOf(taker).c_str(), boxOf(region).c_str());
    else
        std::printf("%s: %s goes\n", step, boxOf(region).c_str());
}

void showRegions(Picture& picture) {
    const int across = Pg_ScaleLevelX(2), down = Pg_ScaleLevelY(2);
    const auto show = [&](int handle, const char* kind) {
        const RegionObject& object = *Obj_At(handle);
        std::printf("%3d %s, type %d %s\n", object.order, kind, object.type, boxOf(handle).c_str());
        for (const Box& part : object.outline.rects)
            picture.frame({.left = part.left >> across,
                           .top = part.top >> down,
                           .right = part.right >> across,
                           .bottom = part.bottom >> down});
    };
    for (const int handle : Obj_Handles(Select::ZonesInOrder)) show(handle, "text");
    for (const int handle : Obj_Handles(Select::Picture)) show(handle, "picture");
}

void showPage(const std::string& path, const std::string& picturePath, std::optional<int> stated) {
    const int dpi = stated.value_or(usualDpi);
    std::unique_ptr<Page, decltype(&deletePage)> page(newPage(scanOf(readPnm(path), dpi, dpi).image), deletePage);
    if (!page) throw std::runtime_error("the image is refused");
    if (!stated || dpi < lowestDpi) guessResolution(*page);
    page->languages[0] = 1; // small regions are read on trial
    if (QuorvexInit() != HostResult::Ok || D_StartSession() != 0) throw std::runtime_error("the engine does not start");
    if (std::optional<BitImage> upright = uprightImage(page->image)) page->image = std::move(*upright);
    const PagePreparation preparation = neededPreparation(page->image);
    if (preparation.isNeeded()) page.reset(preparedPage(*page, preparation));
    if (!page || !QVX_SetUpLanguages(*page) || !giveImage(page->image))
        throw std::runtime_error("the engine does not take the page");
    Picture picture;
    Pg_MergeWatch() = showMerging;
    Pg_PassWatch() = [&](const PassImages& images) { picture.paint(images); };
    if (!findZones()) throw std::runtime_error("the search for regions gave up: there are too many of them");
    showRegions(picture);
    picture.write(picturePath);
    QuorvexQuit();
}

}

int main(int count, char** arguments) {
    if (count < 3) {
        std::cerr << usage;
        return 1;
    }
    try {
        setDataDirectory(dataBesideProgram());
        showPage(arguments[1], arguments[2], count > 3 ? std::optional(std::stoi(arguments[3])) : std::nullopt);
        return 0;
    } catch (const std::exception& error) {
        std::cerr << "regions: " << error.what() << '\n';
        return 1;
    }
}
