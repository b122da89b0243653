/*
 * Sweeps the letter boxes from left to right and chains them into lines of text. A box joins the
 * first open line whose last box stands at its level, or else opens a new one; lines left too far
 * behind are closed.
 */
#include "repair/PrintedLines.h"

#include "imaging/rects/BoxSize.h"

#include <algorithm>
#include <functional>
#include <iterator>

bool showsLine(const Box& box, int letterHeight) {
    return 2 * Box_Height(box) >= letterHeight && Box_Width(box) <= 4 * letterHeight;
}

std::vector<PrintedLine> printedLines(const PrintedLetters& letters) {
    std::vector<Box> boxes;
    for (const Box& box : letters.boxes)
        if (showsLine(box, letters.height)) boxes.push_back(box);
    std::ranges::stable_sort(boxes, {}, &Box::left);
    std::vector<PrintedLine> lines, open;
    for (const Box& box : boxes) {
        const auto hasEnded = [&](const PrintedLine& line) {
            return box.left - line.back().right > 3 * letters.height / 2;
        };
        // Lines still open stay in front, ended ones gather in the tail. Boxes come by their left
        // edges, so a line that has ended for this box has ended for later ones too.
        const auto ended = std::ranges::stable_partition(open, std::not_fn(hasEnded));
        std::ranges::move(ended, std::back_inserter(lines));
        open.erase(ended.begin(), ended.end());
        const auto before = std::ranges::find_if(open, [&](const PrintedLine& line) {
            const Box& last = line.back();
            const int common = std::min(last.bottom, box.bottom) - std::max(last.top, box.top) + 1;
            // Only the line's last box counts, so a line may climb or sink gradually. Boxes 20 and
            // 30 high must share at least 11 rows.
            return 2 * common > std::min(Box_Height(last), Box_Height(box));
        });
        if (before == open.end())
            open.push_back({box});
        else
            before->push_back(box);
    }
    std::ranges::move(open, std::back_inserter(lines));
    return lines;
}
