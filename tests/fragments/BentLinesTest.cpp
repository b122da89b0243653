/*
 * Checks that lines of text are still told apart when the print is bowed, waved or slanted. The
 * typeset image keeps for its pixels the number of the text line they belong to, with 0 for blank
 * paper. bent shifts the pixels up or down together with these numbers, and linesFound then counts
 * how much ink of which line ended up in each group the engine made. The numbers are thus the
 * truth that the groups are measured against.
 */
#include "fragments/FragmentGroupRecord.h"
#include "fragments/PageForTest.h"
#include "fragments/TypesetPage.h"
#include "imaging/runs/RunListOperations.h"

#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <map>
#include <numbers>

namespace {

using Bend = std::function<double(double x, double y)>; // rows down, for places of 0 to 1

TypesetImage bent(const TypesetImage& image, const Bend& bend) {
    TypesetImage result = image;
    // Places whose source lies above or below the image keep this 0, so ink bent over the edge is
    // lost.
    std::ranges::fill(result.lines, 0);
    for (int y = 0; y < image.height; ++y)
        for (int x = 0; x < image.width; ++x) {
            // Works back from the target: with a bend of 50, row 200 takes what stood in row 150,
            // so positive bends move ink down.
            const int from = y - int(std::lround(bend(double(x) / image.width, double(y) / image.height)));
            if (from >= 0 && from < image.height)
                result.lines[size_t(y) * size_t(image.width) + size_t(x)] = image.lineAt(x, from);
        }
    return result;
}

// Of each candidate, the ink for every line of the text
std::vector<std::map<int, int>> linesFound(const TypesetImage& image) {
    PageForTest page(image, 300);
    std::vector<std::map<int, int>> found;
    for (const FragmentGroupRecord& candidate : Grp_GetRegionFragmentGroups(page.addZone())->records) {
        found.emplace_back();
        // A whole run is counted for the line of its first pixel.
        for (const auto& fragment : candidate.main)
            for (int y = fragment->box.top; y <= fragment->box.bottom; ++y)
                for (const ColumnSpan& run : runsOfRow(fragment->runs, y))
                    found.back()[image.lineAt(run.first, y)] += run.last - run.first + 1;
    }
    return found;
}

}

// Print near the spine of a book, and two pieces of paper on one page. No line of rows holds such a line of text alone.
TEST(BentLines, AreFollowed) {
    TypesetPage text;
    text.addText(60, 740, 11, 14, TypesetPage::Roman, 85, 600);
    text.addText(60, 560, 11, 14, TypesetPage::Roman, 85, 420);
    const TypesetImage plain = text.render(300);
    const struct {
        const char* name;
        Bend bend;
    } cases[] = {{"a bow", [](double x, double) { return 50 * std::sin(std::numbers::pi * x); }},
                 {"a wave", [](double x, double) { return 30 * std::sin(2 * std::numbers::pi * x); }},
                 {"two slants", [](double x, double y) { return (y < 0.31 ? 60 : -60) * (x - 0.5); }}};
    for (const auto& [name, bend] : cases) {
        const TypesetImage image = bent(plain, bend);
        const auto found = linesFound(image);
        EXPECT_EQ(int(found.size()), text.lineCount()) << name;
        int64_t right = 0;
        for (const auto& candidate : found)
            right += std::ranges::max_element(candidate, {}, [](const auto& part) { return part.second; })->second;
        // Ink that reached no candidate is still in this total, so lost letters lower the share
        // just as misplaced ones do.
        const int64_t all = std::ranges::count_if(image.lines, [](uint8_t line) { return line != 0; });
        EXPECT_GT(double(right) / double(all), 0.998) << name;
    }
}
