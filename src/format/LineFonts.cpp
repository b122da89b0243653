#include "format/FormatRecords.h"
#include "format/LineWalkers.h"
#include "format/PageSteps.h"
#include "pagetext/FontTable.h"

#include <algorithm>
#include <tuple>
#include <vector>

namespace {

bool isBold(int font) { return Fa_Font(font).isBold(); }
bool isItalic(int font) { return Fa_Font(font).isItalic(); }

// Characters of a line that stand in one font
struct Stretch {
    int font;
    const TextChange* changesBehind;
    int firstChar;
};

std::vector<Stretch> stretchesOf(const PageLine& line, int font, const TextChange* change) {
    std::vector<Stretch> stretches{{font, change, line.firstChar}};
    for (; change && change->charIndex <= line.lastChar; change = change->next) {
        const bool isEmpty = change->next && change->next->charIndex <= change->charIndex;
        if (!isEmpty) stretches.push_back({change->value, change->next, change->charIndex});
    }
    return stretches;
}

void setMixedFonts(PageLine& line, const std::vector<Stretch>& stretches) {
    constexpr int leastCharacters = 3;
    int mostCharacters = 0;
    line.largestFont = stretches.front().font;
    const auto sizeOf = [](int font) { return std::tuple(Fa_Font(font).pointSize, Fa_Font(font).width); };
    for (const Stretch& stretch : stretches) {
        const int characters = Fa_CharsInFont(stretch.changesBehind, stretch.firstChar, line.lastChar, stretch.font);
        if (characters > mostCharacters) {
            mostCharacters = characters;
            line.formatFont = stretch.font;
        }
        if (characters >= leastCharacters && isUsableFont(stretch.font) &&
            sizeOf(stretch.font) > sizeOf(line.largestFont))
            line.largestFont = stretch.font;
    }
}

// Underlined from the first character to the last
bool isUnderlined(const PageLine& line) {
    bool isOn = false;
    for (const PageMarker* marker = line.markers.first; marker; marker = marker->next) {
        if (marker->letter != 'U' || marker->charIndex > line.lastChar) continue;
        if (marker->charIndex > line.firstChar) return false;
        isOn = !isOn;
    }
    return isOn;
}

void assignLineFont(PageLine& line, int font, const TextChange* change) {
    const std::vector<Stretch> stretches = stretchesOf(line, font, change);
    line.formatFont = font;
    setMixedFonts(line, stretches);
    if (!isUsableFont(line.formatFont)) line.formatFont = 0;
    if (!isUsableFont(line.largestFont)) line.largestFont = 0;
    line.singleFont = stretches.size() == 1;
    const auto everyFont = [&](bool (*test)(int)) {
        return std::ranges::all_of(stretches, [test](const Stretch& stretch) { return test(stretch.font); });
    };
    setFlag(line, FormatFlag::Bold, everyFont(isBold));
    setFlag(line, FormatFlag::Italic, everyFont(isItalic));
    setFlag(line, FormatFlag::Underlined, isUnderlined(line));
}

} // namespace

int Fa_CharsInFont(const TextChange* change, int first, int last, int font) {
    int characters = 0, start = first, current = font;
    for (; change && change->charIndex <= last; change = change->next) {
        if (current == font) characters += std::max(change->charIndex - start, 0);
        start = std::max(start, change->charIndex);
        current = change->value;
    }
    return current == font ? characters + std::max(last - start + 1, 0) : characters;
}

void AssignBlockFont(TextBlockRecord& block) {
    if (block.state & BlockState::Done) return;
    int font = block.firstFont;
    const TextChange* change = block.fontChanges.first;
    for (; !isUsableFont(font) && change; change = change->next) font = change->value;
    if (!isUsableFont(font)) font = 0;
    for (PageLine* line = Fa_FirstLine(&block); line; line = Fa_NextLine(line)) {
        for (; change && change->charIndex <= line->firstChar; change = change->next)
            if (isUsableFont(change->value)) font = change->value;
        assignLineFont(*line, font, change);
        for (; change && change->charIndex <= line->lastChar; change = change->next)
            if (isUsableFont(change->value)) font = change->value;
    }
}
