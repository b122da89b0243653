/*
 * Turns pictures into linked spans of ink. fragment() converts rows of text; pieces() splits a
 * raster into connected parts and sends each back through text to fragment(). The two deques own
 * what is handed out, and since growing a deque at its end moves no element, the pointers hold as
 * long as the Ink lives.
 */
#pragma once

#include "classify/RasterText.h"
#include "fragments/ScanFragment.h"
#include "fragments/SpanCell.h"
#include "text/SegmentChunk.h"

#include <algorithm>
#include <deque>
#include <string>
#include <utility>
#include <vector>

// Fragments drawn in text, '#' being ink, at a place on the page.
class Ink {
public:
    ScanFragment* fragment(const std::vector<std::string>& rows, int left = 0, int top = 0) {
        ScanFragment& made = fragments.emplace_back();
        // Edges are inclusive: four columns from left 0 end at right 3. The first row gives the
        // width, so there must be one.
        made.box = {
            .left = left, .top = top, .right = left + int(rows[0].size()) - 1, .bottom = top + int(rows.size()) - 1};
        for (int y = 0; y < int(rows.size()); ++y)
            for (size_t x = rows[y].find('#'); x != std::string::npos; x = rows[y].find('#', x)) {
                // A run that reaches the end of the row finds npos, which min cuts to the row's
                // length. In ".##." x is 1 and end 3: the span covers columns 1 to 2 and adds 2 to
                // the ink.
                const size_t end = std::min(rows[y].find_first_not_of('#', x), rows[y].size());
                SpanCell& cell =
                    cells.emplace_back(SpanCell{made.lastCell, nullptr, top + y, left + int(x), left + int(end) - 1});
                (made.lastCell ? made.lastCell->next : made.firstCell) = &cell;
                made.lastCell = &cell;
                made.ink += int(end - x);
                x = end;
            }
        return &made;
    }

    // The connected pieces of a raster, by left edge, as a word has them.
    std::vector<ScanFragment*> pieces(ByteRaster raster) {
        std::vector<ScanFragment*> found;
        for (int y = 0; y < raster.height; ++y)
            for (int x = 0; x < raster.width; ++x) {
                // takePiece clears what it takes, so a piece is met once, at the leftmost pixel of
                // its top row.
                if (!raster.row(y)[x]) continue;
                ByteRaster piece = takePiece(raster, x, y);
                int top, left;
                Blob_CropRaster(piece, top, left);
                found.push_back(fragment(textOf(piece), left, top));
            }
        std::ranges::stable_sort(found, {}, [](const ScanFragment* piece) { return piece->box.left; });
        for (size_t i = 1; i < found.size(); ++i) found[i - 1]->next = found[i];
        return found;
    }

private:
    std::deque<ScanFragment> fragments;
    std::deque<SpanCell> cells;

    // Moves the piece that (x, y) belongs to out of the raster.
    static ByteRaster takePiece(ByteRaster& raster, int x, int y) {
        ByteRaster piece = blankRaster(raster.width, raster.height);
        std::vector<std::pair<int, int>> open{{x, y}};
        while (!open.empty()) {
            const auto [column, row] = open.back();
            open.pop_back();
            const bool isInside = column >= 0 && row >= 0 && column < raster.width && row < raster.height;
            if (!isInside || !raster.row(row)[column]) continue;
            // Swapping with the blank pixel clears the source, which is what ends the search;
            // diagonal neighbours count as connected.
            std::swap(piece.row(row)[column], raster.row(row)[column]);
            for (int dy = -1; dy <= 1; ++dy)
                for (int dx = -1; dx <= 1; ++dx) open.push_back({column + dx, row + dy});
        }
        return piece;
    }
};
