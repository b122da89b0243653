/*
 * Reports the eight-connected pieces of a page and remembers them together with a copy of its
 * pixels. A further call with the same pixels replays the list instead of extracting again.
 */
#include "imaging/components/PagePieces.h"

#include "imaging/PixelWords.h"

#include <algorithm>
#include <memory>
#include <utility>
#include <vector>

namespace {

struct PageInk {
    int width = 0, height = 0;
    std::vector<uint8_t> rows;
    std::vector<FoundComponent> pieces;

    bool isOf(const ImageRows& page) const {
        if (page.width != width || page.height != height) return false;
        // Only the bytes that hold pixels are compared, so pages with different row strides can
        // still match.
        const int rowBytes = bytesForPixels(width);
        for (int y = 0; y < height; ++y)
            if (std::memcmp(&rows[size_t(y) * size_t(rowBytes)], page.first + y * page.bytesPerRow, size_t(rowBytes)))
                return false;
        return true;
    }
};

std::vector<uint8_t> rowsOf(const ImageRows& page) {
    const int rowBytes = bytesForPixels(page.width);
    std::vector<uint8_t> rows;
    rows.reserve(size_t(rowBytes) * size_t(page.height));
    for (int y = 0; y < page.height; ++y) {
        const uint8_t* const row = page.first + y * page.bytesPerRow;
        rows.insert(rows.end(), row, row + rowBytes);
    }
    return rows;
}

}

int forEachPieceOnPage(const ImageRows& page, const ComponentReport& report) {
    constexpr size_t mostRemembered = 50'000;   // more are noise
    static std::shared_ptr<const PageInk> last; // a report may ask for the pieces of another page
    // The copied pointer keeps this list alive during the replay, even if a report asks for
    // another page and last is replaced.
    if (const std::shared_ptr<const PageInk> known = last; known && known->isOf(page)) {
        for (const FoundComponent& piece : known->pieces)
            if (const int code = report(piece)) return code;
        return 0;
    }
    PageInk ink{.width = page.width, .height = page.height};
    const auto remember = [&](const FoundComponent& piece) {
        // Stops at 50,001 entries: the one too many marks the list as incomplete, while the report
        // still gets each piece.
        if (ink.pieces.size() <= mostRemembered) ink.pieces.push_back(piece);
        return report(piece);
    };
    int code = 0;
    const int result = Ip_BoundBoxes1(page, {.connectivity = Connectivity::Eight}, remember, code);
    // A list cut short by a stop or by the limit must not be remembered, or later calls would miss
    // pieces.
    if (result != IpResult::Done || ink.pieces.size() > mostRemembered) return code;
    ink.rows = rowsOf(page);
    last = std::make_shared<const PageInk>(std::move(ink));
    return code;
}
