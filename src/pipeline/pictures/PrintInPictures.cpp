// Dense parts of the page that pass for pictures may be text all the same: set tight, or on a tint.

#include "engine/PageImage.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/components/ComponentRecords.h"
#include "imaging/runs/RunSupplies.h"
#include "pipeline/regions/RegionSearch.h"

#include <algorithm>
#include <cstdint>
#include <optional>

namespace {

// Rows in which ink is at its densest, with lighter rows between them
struct Peaks {
    int count = 0;
    int64_t height = 0, tooWide = 0; // ink in the densest rows; ink of peaks that are too high for a line of text
    float sharpness = 0;             // how much denser they are than the rows between them, on average

    Peaks(const std::vector<uint32_t>& rows, int64_t dense, int highestLine) {
        const int64_t light = dense / 2;
        int64_t lightest = rows[0], densest = rows[0];
        bool isInPeak = densest > dense;
        int valley = 0;
        for (int i = 1; i < int(rows.size()); i++) {
            const int64_t ink = rows[size_t(i)];
            if (!isInPeak) {
                if (ink > dense) {
                    isInPeak = true;
                    densest = ink;
                } else if (ink < lightest) {
                    lightest = ink;
                    valley = i;
                }
            } else if (ink >= light) {
                densest = std::max(densest, ink);
            } else {
                if (i - valley > highestLine) {
                    for (int row = valley; row <= i; row++) tooWide += rows[size_t(row)];
                } else {
                    height += densest;
                    if (count++) sharpness += float(densest) / float(lightest + 1);
                }
                lightest = ink;
                isInPeak = false;
            }
        }
        if (count > 2) sharpness /= float(count - 1);
    }

    bool areLines(int rows, int yDpi, int64_t ink, int fewest) const {
        return count >= fewest && int64_t(count) * yDpi > 2 * rows && 2 * ink < yDpi * height && sharpness > 4 &&
               ink > 2 * tooWide;
    }
};

class PictureInk {
public:
    PictureInk(const CcrComponent& component, const ReductionShifts& shifts)
        : xDpi_(Eng_Page().xDpi), yDpi_(Eng_Page().yDpi), rows_(((component.height + 1) << shifts.y) - 1),
          component_(component), shifts_(shifts) {}

    bool isText() const {
        constexpr int fewestLines = 5;
        const Profile whole = profile(1);
        const int stroke = xDpi_ / 70, longest = xDpi_ / 8;
        const int64_t strokes = inkOf(whole.lengths, xDpi_ / 140, longest), all = inkOf(whole.lengths, 0, xDpi_);
        if (5 * strokes < all || 5 * inkOf(whole.lengths, longest, xDpi_) > strokes) return false;
        Peaks peaks = peaksOf(whole);
        if (peaks.areLines(rows_, yDpi_, whole.ink, fewestLines)) return true;

        // The dots of a tint are shorter than the strokes: without them the lines come out.
        const std::optional<ColumnSpan> dots = dotLengths(whole.lengths, stroke);
        int64_t ink = whole.ink;
        for (int length = dots ? dots->first : 1; dots && length <= dots->last; length++) {
            const Profile longer = profile(length + 1);
            const Peaks next = peaksOf(longer);
            if (longer.ink * peaks.height > next.height * ink) return false;
            if (next.areLines(rows_, yDpi_, longer.ink, fewestLines)) return true;
            peaks = next;
            ink = longer.ink;
        }
        return false;
    }

private:
    struct Profile {
        std::vector<uint32_t> rows; // the ink of runs that may be strokes
        RunHistogram lengths;       // of all runs
        int64_t ink = 0;
    };

    Profile profile(int shortest) const {
        Profile result{std::vector<uint32_t>(size_t(rows_)), {std::vector<uint32_t>(size_t(std::max(xDpi_ / 2, 1)))}};
        BitRowCursor cursor =
            Run_InitBitRowCursor(imageRows(Eng_PageImage()), component_.runs, shifts_.x, shifts_.y, 0, 0);
        for (int row = 0; row < component_.height << shifts_.y; row++)
            Run_RowRunHistograms(cursor, row, result.rows, result.lengths, nullptr, shortest, xDpi_ / 8);
        for (const uint32_t row : result.rows) result.ink += row;
        return result;
    }

    Peaks peaksOf(const Profile& profile) const { return {profile.rows, profile.ink / rows_, yDpi_ / 2}; }

    static int64_t inkOf(const RunHistogram& lengths, int first, int last) {
        int64_t ink = 0;
        for (int i = first; i <= std::min(last, int(lengths.counts.size()) - 1); i++)
            ink += int64_t(lengths.counts[size_t(i)]) * i;
        return ink;
    }

    // From the length that is passed by a tenth of the short runs to the end of the slope behind the commonest
    static std::optional<ColumnSpan> dotLengths(const RunHistogram& lengths, int stroke) {
        int64_t all = 0, passed = 0;
        for (int i = 0; i <= stroke; i++) all += lengths.counts[size_t(i)];
        uint32_t most = 0;
        ColumnSpan found{0, 0};
        for (int i = 1; i < stroke; i++) {
            const uint32_t count = lengths.counts[size_t(i)];
            passed += count;
            most = std::max(most, count);
            if (10 * passed <= all) continue;
            if (!found.first) found.first = i;
            if (5 * count < most || (i > 1 && count < most && count > lengths.counts[size_t(i) - 1])) break;
            found.last = i;
        }
        return found.first && found.first <= found.last ? std::optional(found) : std::nullopt;
    }

    const int xDpi_, yDpi_, rows_;
    const CcrComponent& component_;
    const ReductionShifts shifts_;
};

} // namespace

void Pg_ClassifyComponents(PassImages& images, const PassSettings& settings) {
    if (!images.hasPictures) return;
    const CcrObject found =
        Ccr_CreateFromBitmap(images.pictures, {.connectivity = Connectivity::Eight, .keepsRuns = true});
    for (const CcrComponent& component : found.components) {
        if (!PictureInk(component, settings.shifts).isText()) continue;
        constexpr int nearlyAll = 90; // percent
        const bool isSolid = 100 * component.pixels > nearlyAll * int64_t(component.width) * component.height;
        Bitmap& text = isSolid ? images.solidText : images.printInPictures;
        if (!text) text = blankLike(images.pictures);
        Ccr_PaintComponent(component, text, PaintAt::OwnPlace);
    }
}
