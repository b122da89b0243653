/*
 * Cuts staves of music out of the page's bitmap, fills the rows of words between two staves, and
 * turns the staves' boxes into picture objects. The boxes that takeMusic returns carry the work
 * from step to step: they are in pixels of the page and sorted by their tops, which
 * joinWordsOfSongs needs because it compares neighbours in the list.
 */
#include "pipeline/pictures/Music.h"

#include "engine/ObjectTable.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "pipeline/pictures/Staves.h"
#include "pipeline/wholepage/PageLevels.h"

#include <algorithm>

namespace {

// Staves that stand side by side or overlap in height have no positive gap and fail. Below a stave
// 40 pixels high, a gap of up to 160 passes.
bool haveWordsBetween(const Box& above, const Box& below) {
    constexpr int mostVerses = 4; // times as high as a stave
    const int gap = below.top - above.bottom;
    return gap > 0 && gap <= mostVerses * Box_Height(above) && 2 * sharedColumns(above, below) > leftToRight(above);
}

} // namespace

RectList takeMusic(Bitmap& page) {
    constexpr float aroundLines = 2.5;
    std::vector<Stave> staves = findStaves(page);
    if (staves.empty()) return {};
    Bitmap lines = blankLike(page);
    RectList boxes;
    for (Stave& stave : staves) {
        stave.widen(page);
        stave.paint(lines, aroundLines);
        boxes.push_back(clipped(stave.box(aroundLines), wholeOf(page)));
    }
    // The painted bands serve as seeds: a note that touches a stave goes as a whole, even where it
    // reaches beyond the band.
    remove(page, connectedTo(common(lines, page), page, FillMode::Connected8));
    std::ranges::stable_sort(boxes, {}, &Box::top);
    return boxes;
}

void joinWordsOfSongs(PassImages& images, const RectList& staves) {
    const int across = Pg_ScaleLevelX(1), down = Pg_ScaleLevelY(1);
    for (size_t i = 1; i < staves.size(); i++) {
        const Box &above = staves[i - 1], &below = staves[i];
        if (!haveWordsBetween(above, below)) continue;
        const Box between{.left = std::min(above.left, below.left) >> across,
                          .top = above.bottom >> down,
                          .right = std::max(above.right, below.right) >> across,
                          .bottom = below.top >> down};
        const Box words = Bm_InkBounds(partOf(images.text, between));
        // The bounds are relative to the part that was cut out, hence the offsets of between. A
        // negative top skips the loop.
        for (int y = words.top; y >= 0 && y <= words.bottom; y++)
            Bm_SetBitRange(images.text.row(between.top + y), between.left + words.left, between.left + words.right);
    }
}

void makePicturesOf(const RectList& staves) {
    constexpr AttrEntry entries[] = {{.id = ObjectAttribute::Class, .value = Select::Picture},
                                     {.id = ObjectAttribute::Type, .value = ObjectType::Drawing},
                                     {.id = ObjectAttribute::OutlineForm, .value = OutlineForm::Rectangles}};
    for (const Box& stave : staves) {
        const Outline outline{.rects = {stave}};
        Obj_SetAttrs(Select::NewHandle, entries, &outline);
    }
}
