#include "bridge/PageDrawings.h"

#include "engine/ObjectTable.h"
#include "engine/PageImage.h"
#include "format/LineWalkers.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/components/ComponentRecords.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "imaging/runs/RunListOperations.h"
#include "output/WordPlaces.h"
#include "output/records/PixelsToTenths.h"
#include "pagetext/PageTextModel.h"
#include "text/ActiveChars.h"
#include "text/CharTable.h"

#include <algorithm>
#include <bit>
#include <climits>
#include <optional>
#include <vector>

namespace {

struct LineOnPage {
    PageLine* line;
    Box box; // of its words, in pixels
    int characters;
};

std::vector<LineOnPage> linesOnPage() {
    std::vector<LineOnPage> lines;
    for (TextBlockRecord* block = Out_PageModel().blocks.first; block; block = block->next)
        for (PageLine* line = Fa_FirstLine(block); line; line = Fa_NextLine(line)) {
            Box box = pixelsOf(line->firstWord);
            for (const WhiteMarkup* gap = line->markup.first; gap; gap = gap->next)
                if (gap->word.box.right > 0) Box_Union(box, pixelsOf(gap->word));
            lines.push_back({line, box, line->lastChar - line->firstChar + 1});
        }
    return lines;
}

bool liesIn(const Box& part, const Box& whole) {
    return whole.left <= centreColumn(part) && centreColumn(part) <= whole.right && whole.top <= centreRow(part) &&
           centreRow(part) <= whole.bottom;
}

bool touch(const Box& a, const Box& b) { return sharedColumns(a, b) >= 0 && sharedRows(a, b) >= 0; }

// The page's ink at 100 to 200 pixels an inch, without what the scanner saw beside the sheet: that reaches to the edge
// of the page.
class Ink {
public:
    explicit Ink(const Bitmap& page) : image_(halved(page)), scale_(2) {
        for (; Eng_Page().xDpi / scale_ >= 200; scale_ *= 2) image_ = halved(image_);
        inch_ = Eng_Page().xDpi / scale_;
        parts_ = Ccr_CreateFromBitmap(
            image_, {.connectivity = Connectivity::Eight, .keepsRuns = true, .filter = [&](const FoundComponent& part) {
                         const int edge = inch_ / 20;
                         return std::max(part.width, part.height) >= inch_ / 4 &&
                                std::min(part.left, part.top) >= edge &&
                                part.left + part.width <= image_.width - edge &&
                                part.top + part.height <= image_.height - edge;
                     }});
    }

    const std::deque<CcrComponent>& parts() const { return parts_.components; }

    Box placeOf(const CcrComponent& part) const {
        return {.left = part.left * scale_,
                .top = part.top * scale_,
                .right = (part.left + part.width) * scale_ - 1,
                .bottom = (part.top + part.height) * scale_ - 1};
    }

    // Without a ruling that goes on from it below text, as from a logo below the name beside it
    Box placeOf(const CcrComponent& part, const std::vector<LineOnPage>& lines) const {
        const Box place = placeOf(part);
        if (!isOpen(part)) return place;
        Box other;
        const int shift = std::countr_zero(unsigned(scale_));
        for (const Box& run : Run_NewRectList(part.runs, shift, shift, 0, 0))
            if (2 * Box_Width(run) < Box_Width(place) && !Box_Contains(other, run) &&
                std::ranges::none_of(lines, [&](const LineOnPage& line) { return touch(line.box, run); }))
                Box_Union(other, run);
        if (2 * Box_Width(other) > Box_Width(place) || 4 * Box_Width(other) < Eng_Page().xDpi) return place;
        return {.left = other.left, .top = place.top, .right = other.right, .bottom = place.bottom};
    }

    bool isLarge(const CcrComponent& part) const { return std::min(part.width, part.height) >= inch_ / 4; }

    // Mostly white: not a photo, nor the dark ground of light print
    bool isOpen(const CcrComponent& part) const { return 3 * part.pixels < int64_t(part.width) * part.height; }

    // Slanted or round strokes, or the heads of arrows. Tables and frames have neither, only print that touches them.
    bool isDrawn(const CcrComponent& part, const std::vector<LineOnPage>& lines) const {
        Bitmap strokes = Bm_Create(part.width, part.height);
        Ccr_PaintComponent(part, strokes, PaintAt::Corner);
        remove(strokes, longRuns(strokes, inch_ / 10, inch_ / 10));
        const auto isSlanted = [&](const FoundComponent& stroke) {
            return std::min(stroke.width, stroke.height) >= inch_ / 10 && stroke.width + stroke.height >= 2 * inch_ / 5;
        };
        if (hasParts(strokes, 1, isSlanted)) return true;
        const Box place = placeOf(part);
        const auto isHalfOfHead = [&](const FoundComponent& half) {
            const Point middle{place.left + (half.left + half.width / 2) * scale_,
                               place.top + (half.top + half.height / 2) * scale_};
            return half.pixels >= inch_ * inch_ / 1200 && std::ranges::none_of(lines, [&](const LineOnPage& line) {
                       return touch(line.box,
                                    {.left = middle.x, .top = middle.y, .right = middle.x, .bottom = middle.y});
                   });
        };
        return hasParts(openedV(openedH(strokes, 3), 3), 2, isHalfOfHead);
    }

private:
    static bool hasParts(const Bitmap& image, size_t count, const ComponentFilter& filter) {
        return Ccr_CreateFromBitmap(image, {.connectivity = Connectivity::Eight, .filter = filter}).components.size() >=
               count;
    }

    Bitmap image_;
    int scale_, inch_;
    CcrObject parts_;
};

// More than the labels of a drawing, or a paragraph among these. A frame around half of the page is no drawing.
bool holdsText(const Box& part, const std::vector<LineOnPage>& lines) {
    constexpr int mostInLabels = 300, mostInSquareInch = 30, mostInLabel = 30; // characters
    constexpr int fewestLines = 3;
    const PageGeometry& page = Eng_Page();
    const int64_t area = int64_t(Box_Width(part)) * Box_Height(part);
    if (2 * area > int64_t(page.width) * page.height) return true;
    const auto isInPart = [&](const PageChar& character) { return hasMiddleIn(character.box, part); };
    int64_t characters = 0;
    int longLines = 0;
    for (const LineOnPage& line : lines) {
        if (liesIn(line.box, part)) {
            characters += line.characters;
            longLines += line.characters > mostInLabel;
        } else if (touch(line.box, part)) { // letters that touch join pieces of lines
            characters += std::ranges::count_if(charsOf(*line.line), isInPart);
        }
    }
    return longLines >= fewestLines || characters > mostInLabels ||
           characters * page.xDpi * page.yDpi > mostInSquareInch * area;
}

// The figures below a chart and beside it, its x and y, and perhaps a stroke that was read among them
bool isScale(const LineOnPage& line) {
    const auto isLetter = [](const PageChar& character) { return Lang_CharHasFlags(character.code, Char::Letter); };
    return std::ranges::count_if(charsOf(*line.line), isLetter) <= 1 + line.characters / 8;
}

// The name below a signature stays text. The last row of a table is none.
Box aboveText(Box drawing, const std::vector<LineOnPage>& lines) {
    int top = drawing.bottom + 1;
    for (const LineOnPage& line : lines)
        if (touch(line.box, drawing) && !isScale(line) && !line.line->block->zoneRecord)
            top = std::min(top, line.box.top);
    if (top > centreRow(drawing)) drawing.bottom = top - 1;
    return drawing;
}

// Too low for a drawing by itself, and no text
bool isStroke(const CcrComponent& part, const Ink& ink, const std::vector<LineOnPage>& lines) {
    const Box place = ink.placeOf(part);
    return !ink.isLarge(part) && ink.isOpen(part) &&
           std::ranges::none_of(lines, [&](const LineOnPage& line) { return touch(line.box, place); }) &&
           ink.isDrawn(part, lines);
}

// With the parts that stand close by, as boxes without an arrow do
Box withPartsBeside(Box drawing, const std::vector<Box>& parts) {
    const int near = Eng_Page().xDpi / 8;
    for (bool grows = true; grows;) {
        grows = false;
        for (const Box& part : parts) {
            if (Box_Contains(drawing, part) || !touch(grownBy(drawing, near), part)) continue;
            Box_Union(drawing, part);
            grows = true;
        }
    }
    return drawing;
}

// A chart with white bars is nothing but rulings, but most of its rows cross several of them.
bool hasBars(const CcrComponent& part) { return part.runCount > 4 * part.height; }

bool hasWords(const Box& part, const std::vector<LineOnPage>& lines) {
    return std::ranges::any_of(lines, [&](const LineOnPage& line) {
        return touch(line.box, part) && (!isScale(line) || line.line->block->zoneRecord);
    });
}

Box withScales(const Box& drawing, const std::vector<LineOnPage>& lines) {
    const Box near = grownBy(drawing, Eng_Page().xDpi / 6);
    Box whole = drawing;
    for (const LineOnPage& line : lines)
        if (touch(near, line.box) && isScale(line)) Box_Union(whole, line.box);
    return whole;
}

constexpr int sure = 850; // a letter, of 1000

// Large print: a V has slanted strokes, too. The letter beside it may touch it.
bool isLetter(const Box& part, const std::vector<LineOnPage>& lines) {
    const auto fillsPart = [&](const PageChar& character) {
        const Box& box = character.box;
        return character.confidence >= sure && hasMiddleIn(box, part) && 2 * Box_Width(box) > Box_Width(part) &&
               2 * Box_Height(box) > Box_Height(part);
    };
    return std::ranges::any_of(
        lines, [&](const LineOnPage& line) { return std::ranges::any_of(charsOf(*line.line), fillsPart); });
}

// Solid marks no larger than that may pass for a letter, but for an unsure one that stands alone, and begins no word.
// Punched holes are smaller.
bool isLogo(const Box& part, const std::vector<LineOnPage>& lines) {
    const int inch = Eng_Page().xDpi, height = Box_Height(part);
    const auto isAsHigh = [&](const PageChar& character) { return 2 * Box_Height(character.box) > height; };
    const auto holdsLetter = [&](const LineOnPage& line) {
        const std::span<const PageChar> all = charsOf(*line.line);
        const auto letter = std::ranges::find_if(
            all, [&](const PageChar& character) { return hasMiddleIn(character.box, part) && isAsHigh(character); });
        return letter != all.end() && (letter->confidence >= sure || joinsDropCapital(line.line->markup.first) ||
                                       std::ranges::count_if(all, isAsHigh) > 1);
    };
    return 2 * std::max(Box_Width(part), height) < 3 * inch && 3 * std::min(Box_Width(part), height) > inch &&
           std::ranges::none_of(lines, holdsLetter);
}

void takeFirstWord(PageLine& line) {
    const WhiteMarkup& gap = *line.markup.first;
    line.firstChar = gap.charIndex;
    line.firstWord = gap.word;
    line.textLeft = gap.gapRight;
    line.lineBox = nullptr;
    line.markup.first = gap.next;
    if (!gap.next) line.markup.last = nullptr;
}

void takeLine(PageLine& line) {
    Chain<PageLine>& lines = line.block->lines;
    (line.prev ? line.prev->next : lines.first) = line.next;
    (line.next ? line.next->prev : lines.last) = line.prev;
    for (PageLine* other = line.next; other; other = other->next) other->index--;
}

// Pictures and lines that lie in the drawing become part of it. The lines leave the list: the next drawing may lie over
// them, too.
void showAsPicture(Box drawing, std::vector<LineOnPage>& lines) {
    std::deque<ZoneEntry>& pictures = Out_PageModel().zoneEntries;
    const bool isShown = std::ranges::any_of(pictures, [&](const ZoneEntry& picture) {
        const RegionObject* region = Obj_At(picture.objectId);
        return region && Box_Contains(region->outline.box, drawing);
    });
    int order = INT_MAX;
    if (!isShown)
        std::erase_if(pictures, [&](const ZoneEntry& picture) {
            const RegionObject* region = Obj_At(picture.objectId);
            if (!region || !liesIn(region->outline.box, drawing)) return false;
            Box_Union(drawing, region->outline.box);
            order = std::min(order, picture.order);
            Obj_DeleteOne(picture.objectId);
            return true;
        });
    std::erase_if(lines, [&](const LineOnPage& line) {
        if (!liesIn(line.box, drawing)) {
            if (line.line->markup.first && liesIn(pixelsOf(line.line->firstWord), drawing)) takeFirstWord(*line.line);
            return false;
        }
        order = std::min(order, line.line->block->zoneSequence);
        takeLine(*line.line);
        return true;
    });
    if (isShown) return;
    const AttrEntry kind[] = {{.id = ObjectAttribute::Class, .value = Select::Picture},
                              {.id = ObjectAttribute::Type, .value = ObjectType::Drawing},
                              {.id = ObjectAttribute::Stacking, .value = highestHandle}}; // above the text zones
    const Outline outline{.rects = {drawing}};
    const int handle = Obj_SetAttrs(Select::NewHandle, kind, &outline);
    if (handle <= 0) return;
    ZoneEntry& picture = pictures.emplace_back();
    picture.objectId = handle;
    picture.order = order;
    picture.box = picture.layoutBox = tenthsOf(drawing);
}

}

void joinDrawings() {
    if (!Eng_PageImage()) return;
    const Ink ink(Eng_PageImage());
    std::vector<LineOnPage> lines = linesOnPage();
    std::vector<Box> drawings, parts, strokes;
    const auto isKnown = [&](const Box& box) {
        return std::ranges::any_of(drawings, [&](const Box& drawing) { return Box_Contains(drawing, box); });
    };
    for (const CcrComponent& part : ink.parts()) {
        if (ink.isLarge(part)) parts.push_back(ink.placeOf(part, lines));
        if (isStroke(part, ink, lines)) strokes.push_back(ink.placeOf(part));
    }
    for (const Box& stroke : strokes) {
        if (isKnown(stroke)) continue;
        const Box drawing = withPartsBeside(stroke, strokes);
        const bool isHigh = 4 * std::min(Box_Width(drawing), Box_Height(drawing)) > Eng_Page().xDpi;
        if (isHigh && !holdsText(drawing, lines)) drawings.push_back(drawing);
    }
    for (const CcrComponent& part : ink.parts()) {
        const Box box = aboveText(ink.placeOf(part, lines), lines);
        if (!ink.isLarge(part) || isKnown(box) || holdsText(box, lines) || isLetter(box, lines)) continue;
        if (!ink.isOpen(part)) {
            if (isLogo(box, lines)) drawings.push_back(box);
            continue;
        }
        const bool isDrawn = ink.isDrawn(part, lines);
        if (!isDrawn && (!hasBars(part) || hasWords(box, lines))) continue;
        const Box drawing = aboveText(withPartsBeside(box, parts), lines), whole = withScales(drawing, lines);
        const bool isWhole = (isDrawn || !hasWords(drawing, lines)) && !holdsText(whole, lines);
        drawings.push_back(isWhole ? whole : box);
    }
    for (const Box& drawing : drawings) showAsPicture(drawing, lines);
}
