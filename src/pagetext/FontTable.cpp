/*
 * Keeps the fonts of the page text in one table indexed by number, and finds which font applies to
 * a character. A font is usable once its width is above 0. Out_ResetFontTable has to run before
 * the lookups, as it describes entry 0, which they fall back on.
 */
#include "pagetext/FontTable.h"

#include "pagetext/PageTextModel.h"

#include <algorithm>
#include <optional>
#include <vector>

namespace {

// Made with its first use: as a plain global it would cost every start of the program.
std::vector<FontTableEntry>& fonts() {
    static std::vector<FontTableEntry> table(highestFont + 1);
    return table;
}

FontTableEntry defaultFont() {
    constexpr int points = 10;
    FontTableEntry font{};
    font.name = "<DEFAULT>";
    font.width = 2540;
    font.pitch = 10;
    font.style = FontStyle::Regular;
    font.pointSize = points;
    font.lineHeight = lineHeightOfSize(points);
    font.widthRatio = 100;
    return font;
}

} // namespace

// The leading grows in steps up to 12 points, from there on with the size.
int lineHeightOfSize(int points) {
    constexpr int micrometresPerInch = 25400, perTenth = 7200;
    const int size = points * micrometresPerInch;
    // Sizes are micrometres times 72, so one point is 25400 and the leading is 1, 1.5 or 2 points,
    // then 28 percent of the size. For 10 points: (254000 + 38100 + 3600) / 7200 = 41 tenths of a
    // millimetre.
    const int leading = points < 9     ? 25400
                        : points < 11  ? 38100
                        : points <= 12 ? 50800
                                       : int((int64_t(size) * 7 + 12) / 25);
    return (size + leading + perTenth / 2) / perTenth;
}

void Out_ResetFontTable() {
    fonts().assign(highestFont + 1, {});
    fonts()[0] = defaultFont();
}

std::span<FontTableEntry> Out_FontTable() { return fonts(); }

bool isUsableFont(int number) { return number >= 0 && number <= highestFont && fonts()[size_t(number)].width > 0; }

const FontTableEntry& Fa_Font(int number) { return fonts()[isUsableFont(number) ? size_t(number) : 0]; }

namespace {

// The last usable font that a line changes to, up to the character
std::optional<int> fontSetIn(const PageLine& line, int charIndex) {
    std::optional<int> font;
    // The line's changes are a stretch of the block's chain, so the walk ends at whatever follows
    // the last one, which need not be null.
    const TextChange* behind = line.fontChanges.last ? line.fontChanges.last->next : nullptr;
    for (const TextChange* change = line.fontChanges.first; change != behind && change->charIndex <= charIndex;
         change = change->next)
        if (isUsableFont(change->value)) font = change->value;
    return font;
}

}

int Out_FontAtPosition(const PageLine& line, int charIndex) {
    for (const PageLine* before = &line; before; before = before->prev) {
        // A change within the line counts before the line's own font; without either, the line
        // before decides.
        if (const std::optional<int> font = fontSetIn(*before, charIndex)) return *font;
        if (isUsableFont(before->font)) return before->font;
    }
    return isUsableFont(line.block->firstFont) ? line.block->firstFont : 0;
}

int Fa_DominantFont(const TextBlockRecord& block) {
    std::vector<int> lines(highestFont + 1);
    for (const PageLine* line = block.lines.first; line; line = line->next)
        if (line->firstChar >= 0) ++lines[Out_FontAtPosition(*line, line->firstChar)];
    // With equal counts the lowest font number wins, as max_element gives the first of them.
    const auto most = std::ranges::max_element(lines);
    return *most ? int(most - lines.begin()) : 1;
}
