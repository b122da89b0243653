/*
 * Builds test pages in memory and runs the engine on them for the tests of regions. Free functions
 * draw into a BitImage that the engine does not know yet; the methods of RegionFinding load it,
 * run the search and turn the zones into plain boxes. Places are in pixels from the top left
 * corner at 300 dpi. The page stays loaded after these methods, so that a test can look at its
 * objects, and has to be ended before an unrelated one is loaded.
 */
#pragma once

// Pages with print at given places, and the regions that are found on them.

#include "engine/LayoutRecord.h"
#include "engine/ObjectTable.h"
#include "engine/PageImage.h"
#include "engine/RunControl.h"
#include "imaging/bitmap/BitRow.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/rects/BoxUnion.h"
#include "pipeline/EnginePage.h"
#include "pipeline/text/PageWhite.h"

#include <map>
#include <string>
#include <vector>

using hostara::BitImage;

inline constexpr const char* sans = "/usr/share/fonts/truetype/liberation2/LiberationSans-Regular.ttf";
inline constexpr const char* slanted = "/usr/share/fonts/truetype/liberation2/LiberationSerif-Italic.ttf";
inline constexpr const char* typewriter = "/usr/share/fonts/truetype/liberation2/LiberationMono-Regular.ttf";

inline const std::string paragraph =
    "When the evening came, the ships lay still before the harbour, and nobody spoke of the storm any more. Forty-two "
    "barrels of oil, 16 bales of cloth and a box of letters: that was all they had saved. Nobody asked what had become "
    "of the rest, and the old man went below.";

// Blanks of the same lines would stand below each other, as they hardly do in a text.
inline std::string paragraphFrom(int letter) {
    // Turns the text round at the first blank at or after the letter: 0 gives "the evening came"
    // and so on, with "When" at the very end. A blank has to follow the letter.
    const size_t start = paragraph.find(' ', size_t(letter)) + 1;
    return paragraph.substr(start) + " " + paragraph.substr(0, start - 1);
}

inline BitImage blankPage() {
    // An A4 page at 300 dpi. The 2480 pixels need 310 bytes, and rows are filled up to a multiple
    // of four.
    BitImage page{.width = 2480, .height = 3508, .bytesPerRow = 312};
    page.rows.resize(size_t(page.bytesPerRow) * page.height);
    return page;
}

// Edges are inclusive and nothing is clipped, so the box has to lie on the page.
inline void fill(BitImage& page, const Box& box) {
    for (int y = box.top; y <= box.bottom; y++)
        Bm_SetBitRange(page.rows.data() + size_t(y) * page.bytesPerRow, box.left, box.right);
}

// The half inch of margin that the text comes with lies outside the place.
inline void print(BitImage& page, const std::string& text, int left, int top, double points = 10,
                  double widthInches = 2.8, const char* font = serifFont) {
    constexpr int margin = 150;
    const BitImage printed = printPage(text, {.font = font, .points = points, .widthInches = widthInches}).image;
    // Black pixels are set one by one and white ones skipped, so print can be laid over what is
    // there already.
    for (int y = margin; y < printed.height; y++)
        for (int x = margin; x < printed.width; x++)
            if (Bm_TestBit(printed.rows.data() + size_t(y) * printed.bytesPerRow, x))
                fill(page, {.left = left + x - margin,
                            .top = top + y - margin,
                            .right = left + x - margin,
                            .bottom = top + y - margin});
}

// Since edges are inclusive, the box covers one column and one row more than asked for: boxAt(0,
// 0, 4, 4) is five by five pixels, and a height of 0 draws one row.
inline Box boxAt(int left, int top, int width, int height) {
    return {.left = left, .top = top, .right = left + width, .bottom = top + height};
}

class RegionFinding : public EnginePage {
protected:
    // Gives the boxes in reading order. Zones of type Chained are left out; textsAndTablesOf takes
    // them in.
    std::vector<Box> textsOf(const BitImage& page) {
        load(page);
        EXPECT_EQ(D_ProcessPageImage(RunFlag::FindRegions), Result::Ok);
        std::vector<Box> boxes;
        for (const int zone : Obj_Handles(Select::ZonesInOrder))
            if (Obj_At(zone)->type != ObjectType::Chained) boxes.push_back(Obj_At(zone)->outline.box);
        return boxes;
    }

    // Looks for the white lanes only, without a pass. The pictures are painted into a mask as
    // large as the page.
    std::vector<WhiteLane> guttersOf(const BitImage& page, const std::vector<Box>& pictures = {}) {
        load(page);
        Bitmap mask = blankLike(Eng_PageImage());
        for (const Box& picture : pictures)
            for (int y = picture.top; y <= picture.bottom; y++)
                Bm_SetBitRange(mask.row(y), picture.left, picture.right);
        return guttersAmong(findWhiteLanes(Eng_PageImage(), mask));
    }

    // A table is one, also where its cells are read one by one.
    std::vector<Box> textsAndTablesOf(const BitImage& page) {
        textsOf(page);
        std::map<int, Box> boxes; // by the first zone of the table
        for (const int zone : Obj_Handles(Select::ZonesInOrder)) {
            const RegionObject& object = *Obj_At(zone);
            const bool isCell = object.layout && object.layout->values.flags & LayoutFlag::Cell;
            // Cells that share an orderLink grow into one box, any other zone has its own. The map
            // sorts by handle, so the result need not be in reading order.
            Box_Union(boxes[isCell ? object.layout->orderLink : zone], object.outline.box);
        }
        std::vector<Box> found;
        for (const auto& [zone, box] : boxes) found.push_back(box);
        return found;
    }
};

inline void printBefore(BitImage& page, const std::string& text, int right, int top, double points = 10,
                        const char* font = serifFont) {
    constexpr int margin = 150;
    // A first print tells where the ink of the last letter ends, margin included. If that is 230
    // and right is 1200, the text goes to 1120 and its last column to 1120 + 230 - 150 = 1200.
    const int end = printPage(text, {.font = font, .points = points}).letters.back().ink.right;
    print(page, text, right - end + margin, top, points, 2.8, font);
}
