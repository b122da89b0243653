#include "format/LineWalkers.h"
#include "format/PageSteps.h"
#include "pagetext/ChangeList.h"
#include "pagetext/FontTable.h"
#include "pagetext/PageModelChains.h"

#include <algorithm>
#include <cstdlib>
#include <map>
#include <tuple>
#include <utility>
#include <vector>

namespace {

bool lookAlike(const FontTableEntry& a, const FontTableEntry& b) {
    const auto looks = [](const FontTableEntry& font) {
        return std::tuple(font.pointSize, font.style, font.fontClass, font.pitch == variablePitch, font.name);
    };
    // Widths may differ by a quarter of the larger: 80 goes with 100, 74 does not.
    return looks(a) == looks(b) && 4 * std::abs(a.width - b.width) <= std::max(a.width, b.width);
}

// For each font the one that stands for all that look alike: that of most lines, as it is measured best.
std::map<int, int> oneForEachLook(const PageContext& page) {
    std::map<int, int> lines, standsFor;
    for (const TextBlockRecord* block = page.blocks.first; block; block = block->next) {
        lines[block->firstFont];
        for (const TextChange* change = block->fontChanges.first; change; change = change->next) lines[change->value];
        for (const PageLine* line = Fa_FirstLine(block); line; line = Fa_NextLine(line)) lines[line->font]++;
    }
    std::vector<int> fonts;
    for (const auto& [font, count] : lines) fonts.push_back(font);
    std::ranges::sort(fonts, {}, [&](int font) { return std::pair(-lines[font], font); });
    // The fonts are in order of use, so the first match is the most used one, at worst the font
    // itself.
    for (const int font : fonts)
        standsFor[font] =
            *std::ranges::find_if(fonts, [&](int other) { return lookAlike(Fa_Font(font), Fa_Font(other)); });
    return standsFor;
}

} // namespace

void MergeFontChanges(PageContext& page) {
    std::map<int, int> standsFor = oneForEachLook(page);
    for (TextBlockRecord* block = page.blocks.first; block; block = block->next) {
        int font = block->firstFont = standsFor[block->firstFont];
        TextChange* change = block->fontChanges.first;
        block->fontChanges = {};
        while (change) {
            TextChange& current = *change;
            change = std::exchange(current.next, nullptr);
            current.value = standsFor[current.value];
            // Here font is the one in force so far: if 5 now stands for 7, a change from 5 to 7 is
            // not linked again.
            if (std::exchange(font, current.value) != current.value) link(block->fontChanges, current);
        }
        hangFontChangesOnLines(*block);
        for (PageLine* line = Fa_FirstLine(block); line; line = Fa_NextLine(line)) line->font = standsFor[line->font];
    }
}
