#include "bridge/PageStamps.h"

#include "bridge/PageDelivery.h"
#include "engine/ObjectTable.h"
#include "engine/PageGeometry.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/components/ComponentRecords.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/RectList.h"
#include "imaging/runs/RunListOperations.h"
#include "pipeline/regions/ObjectPainting.h"

#include <algorithm>
#include <cstdlib>
#include <deque>
#include <iterator>
#include <optional>
#include <ranges>
#include <utility>

namespace {

// A few words and hardly anything else, but perhaps a second frame: neither a chart nor a column of text
bool holdsWords(const Bitmap& ink) {
    constexpr int fewest = 3, most = 60; // letters
    const int dpi = Eng_Page().yDpi;
    int letters = 0;
    int64_t other = 0;
    const auto take = [&](const FoundComponent& piece) {
        const bool isLetter = piece.height < dpi / 2 && piece.width < 2 * piece.height;
        const bool isFrame = 3 * piece.height > 2 * ink.height && 3 * piece.width > 2 * ink.width;
        letters += isLetter;
        if (!isLetter && !isFrame) other += piece.pixels;
        return false;
    };
    Ccr_CreateFromBitmap(ink, {.connectivity = Connectivity::Eight, .filter = take, .minHeight = dpi / 20});
    return letters >= fewest && letters <= most && 4 * other < Bm_CountPixels(ink);
}

bool hasInkBeside(const Box& box, int reach, const Bitmap& page) {
    const Box left{.left = box.left - reach, .top = box.top, .right = box.left - 1, .bottom = box.bottom},
        right = movedBy(left, reach + Box_Width(box), 0);
    return !Bm_IsEmpty(partOf(page, left)) || !Bm_IsEmpty(partOf(page, right));
}

// The rows that no line of text runs into: a stamp may lie half on a paragraph.
Box freePartOf(const Box& stamp, const Bitmap& page) {
    Box free, part = stamp;
    for (int y = stamp.top; y <= stamp.bottom; y++) {
        const Box row{.left = stamp.left, .top = y, .right = stamp.right, .bottom = y};
        if (hasInkBeside(row, Eng_Page().xDpi / 12, page)) part.top = y + 1;
        part.bottom = y;
        if (Box_Height(part) > Box_Height(free)) free = part;
    }
    return free;
}

// Its cells stand side by side, or its rows are as high as each other. Lines may run through a stamp, too.
bool isTable(const std::deque<CcrComponent>& areas) {
    constexpr size_t fewestRows = 3;
    const auto hasNeighbour = [&](const CcrComponent& left) {
        return std::ranges::any_of(areas, [&](const CcrComponent& right) {
            return right.left >= left.left + left.width && right.top < left.top + left.height / 2 &&
                   left.top < right.top + right.height / 2;
        });
    };
    if (std::ranges::any_of(areas, hasNeighbour)) return true;
    if (areas.size() < fewestRows) return false;
    const auto [lowest, highest] = std::ranges::minmax(areas | std::views::transform(&CcrComponent::height));
    return 4 * highest <= 5 * lowest;
}

// The frame is a piece of the halved page. None where it encloses little, or no words, or stands beside no text.
std::optional<Stamp> stampIn(const CcrComponent& piece, const Bitmap& page) {
    Bitmap frame = Bm_Create(piece.width, piece.height), filled = blankLike(frame);
    Ccr_PaintComponent(piece, frame, PaintAt::Corner);
    Bm_SeedFillFrom(frame, filled, FillMode::Connected8);
    const Bitmap within = without(filled, frame);
    if (2 * Bm_CountPixels(within) < int64_t(piece.width) * piece.height) return std::nullopt;
    const Box whole = movedBy(wholeOf(doubled(frame)), 2 * piece.left, 2 * piece.top), box = freePartOf(whole, page);
    if (3 * Box_Height(box) < Box_Height(whole) || !hasInkBeside(box, page.width, page)) return std::nullopt;
    const int lowest = Eng_Page().yDpi / 24; // smaller ones are holes in the frame
    const CcrObject areas = Ccr_CreateFromBitmap(within, {.keepsRuns = true, .minHeight = lowest});
    if (isTable(areas.components)) return std::nullopt;
    if (!holdsWords(common(partOf(page, whole), doubled(within)))) return std::nullopt;
    const Bitmap part = partOf(doubled(filled), movedBy(box, -whole.left, -whole.top));
    Stamp stamp{box, common(partOf(page, box), part)};
    for (const CcrComponent& area : areas.components)
        std::ranges::copy(Run_NewRectList(area.runs, 1, 1, piece.left, piece.top), std::back_inserter(stamp.words));
    Rect_ClipAll(stamp.words, box);
    return stamp;
}

} // namespace

std::vector<Stamp> takeStamps(Bitmap& page) {
    const Bitmap small = halved(page);
    const int dpi = Eng_Page().yDpi / 2;
    const auto mayBeFrame = [dpi](const FoundComponent& piece) { // boxes in columns of text are higher than wide
        return piece.width < 4 * dpi && 10 * piece.height < 11 * piece.width && piece.width < 8 * piece.height &&
               4 * piece.pixels < int64_t(piece.width) * piece.height;
    };
    const CcrOptions frames{.connectivity = Connectivity::Eight,
                            .keepsRuns = true,
                            .filter = mayBeFrame,
                            .minWidth = dpi / 2,
                            .minHeight = dpi / 5};
    const CcrObject found = Ccr_CreateFromBitmap(small, frames);
    const auto isOneOfMany = [&](const CcrComponent& frame) { // boxes of a form or a chart are as high as each other
        return std::ranges::any_of(found.components, [&](const CcrComponent& other) {
            return &other != &frame && 50 * std::abs(other.height - frame.height) <= dpi;
        });
    };
    std::vector<Stamp> stamps;
    for (const CcrComponent& frame : found.components)
        if (std::optional<Stamp> stamp = isOneOfMany(frame) ? std::nullopt : stampIn(frame, page))
            stamps.push_back(std::move(*stamp));
    for (Stamp& stamp : stamps) {
        Bm_CopyRect(without(partOf(page, stamp.box), stamp.ink), wholeOf(stamp.ink), page,
                    {stamp.box.left, stamp.box.top});
        remove(stamp.ink, longRuns(stamp.ink, dpi, page.height)); // level lines would underline the text beside them
    }
    return stamps;
}

void makeZonesOf(const std::vector<Stamp>& stamps, Bitmap& page) {
    for (const auto& [box, ink, words] : stamps) {
        Bm_CopyRect(united(partOf(page, box), ink), wholeOf(ink), page, {box.left, box.top});
        const bool isLow = 2 * centreRow(box) > page.height;
        int order = 1;
        for (const int handle : Obj_Handles(Select::ZonesInOrder)) {
            const RegionObject& zone = *Obj_At(handle);
            if (isLow ? zone.outline.box.top < box.bottom : zone.outline.box.bottom < box.top) order = zone.order + 1;
            if (zone.type != ObjectType::Chained && Rect_Intersects(zone.outline.box, box))
                setOutline(handle, Rect_Subtract(zone.outline.rects, {box}));
        }
        addZone(words, order);
    }
}
