// Draws what the engine finds on a page before it reads: the masks of one pass, and the regions made of them.

#include "engine/ObjectTable.h"
#include "host/HostSettings.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "pipeline/regions/MergingSteps.h"
#include "pipeline/regions/RegionObjects.h"
#include "pipeline/wholepage/PageLevels.h"
#include "programs/Numbers.h"
#include "programs/PageView.h"

#include <cstdio>
#include <iostream>
#include <stdexcept>

using namespace hostara;

namespace {

constexpr const char* usage = R"(Usage: regions PAGE PICTURE [DPI]
Prints each step that joined two regions or dropped one, then the regions of the page in reading order: place, kind, and
box as left,top,right,bottom. PICTURE is a PPM file to write, with ink grey, text green, large type yellow,
pictures blue and rulings red, and black frames round the regions.
)";

// Two pixels for each of the middle scale
void paint(Picture& picture, const Bitmap& mask, int scale, Colour colour) {
    // A mask that is missing paints nothing. At scale 2 the picture's columns 6 and 7 both look at
    // column 3 of the mask.
    for (int y = 0; mask && y < picture.height; ++y)
        for (int x = 0; x < picture.width; ++x)
            if (Bm_TestPixel(mask, x / scale, y / scale)) picture.dot(x, y, colour);
}

// Later colours cover earlier ones, so the order matters: areas first, then the ink on them, then
// the rulings. Only page.large has the picture's own size; the other masks are painted at scale 2.
Picture pictureOf(const PassImages& images) {
    Picture picture(images.page.large.width, images.page.large.height);
    paint(picture, images.pictures, 2, {150, 190, 255});
    paint(picture, images.text, 2, {170, 240, 170});
    paint(picture, images.headlines, 2, {250, 230, 110});
    paint(picture, images.page.large, 1, {120, 120, 120});
    paint(picture, images.rulings.horizontal, 2, {240, 60, 60});
    paint(picture, images.rulings.vertical, 2, {240, 60, 60});
    return picture;
}

std::string boxOf(int region) {
    const Box& box = Obj_At(region)->outline.box;
    char text[80];
    // Four numbers of at most 11 characters with three commas fit easily.
    std::snprintf(text, sizeof text, "%d,%d,%d,%d", box.left, box.top, box.right, box.bottom);
    return text;
}

// A taker of 0 means that the region is dropped and not joined to another.
void showMerging(const char* step, int region, int taker) {
    if (taker)
        std::printf("%s: %s takes %s\n", step, boxOf(taker).c_str(), boxOf(region).c_str());
    else
        std::printf("%s: %s goes\n", step, boxOf(region).c_str());
}

void showRegions(Picture& picture) {
    constexpr Colour black{0, 0, 0};
    // Shifts that bring a region's coordinates to the picture's pixels, one for each axis. With a
    // shift of 2, for example, 401 becomes 100.
    const int across = Pg_ScaleLevelX(2), down = Pg_ScaleLevelY(2);
    const auto show = [&](int handle, const char* kind) {
        const RegionObject& object = *Obj_At(handle);
        std::printf("%3d %s, type %d %s\n", object.order, kind, object.type, boxOf(handle).c_str());
        // An outline may consist of several rectangles. Each gets its own frame, while the printed
        // line gives only the box round them all.
        for (const Box& part : object.outline.rects)
            picture.frame({.left = part.left >> across,
                           .top = part.top >> down,
                           .right = part.right >> across,
                           .bottom = part.bottom >> down},
                          black);
    };
    // Text and cells come first, in reading order; pictures follow in a list of their own.
    for (const int handle : Obj_Handles(Select::ZonesInOrder))
        show(handle, Obj_At(handle)->type == ObjectType::Chained ? "cell" : "text");
    for (const int handle : Obj_Handles(Select::Picture)) show(handle, "picture");
}

void showPage(const std::string& path, const std::string& picturePath, int dpi) {
    const PageInEngine given = giveToEngine(path, dpi, 0); // small regions are read on trial
    Picture picture;
    // Both watches must be set before findZones, which is where regions are joined and passes are
    // made.
    Pg_MergeWatch() = showMerging;
    // Refers to the local picture, so it may be called only while this function runs. A further
    // pass would replace what an earlier one drew, which leaves the last.
    Pg_PassWatch() = [&](const PassImages& images) { picture = pictureOf(images); };
    // The bitmap lives only as long as this statement, and so is gone before the engine ends.
    if (Bitmap drawnShapes; !findZones(drawnShapes))
        throw std::runtime_error("the search for regions gave up: there are too many of them");
    // Reads the engine's table of regions, hence before QuorvexQuit; the frames go on top of the
    // colours.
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
        // Without a third argument the 0 makes giveToEngine guess the resolution.
        showPage(arguments[1], arguments[2], count > 3 ? toNumber(arguments[3], "DPI") : 0);
        return 0;
    } catch (const std::exception& error) {
        std::cerr << "regions: " << error.what() << '\n';
        return 1;
    }
}
