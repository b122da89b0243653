// A letter or two are too few to show how thick or slanted their type is: the number of a heading is as bold as the
// heading, and an "a" between slanted words is slanted.

#include "format/LineWalkers.h"
#include "format/PageSteps.h"
#include "format/WordTokens.h"
#include "pagetext/ChangeList.h"
#include "pagetext/FontTable.h"
#include "pagetext/PageModelChains.h"
#include "text/ActiveChars.h"

#include <algorithm>
#include <cstdlib>
#include <span>
#include <vector>

namespace {

struct StyledWord {
    PageLine* line;
    int firstChar, font;
    bool isShort;
};

std::vector<StyledWord> wordsOf(PageLine& line) {
    constexpr int mostCharacters = 2;
    std::vector<StyledWord> words;
    LineWord word = firstWordOf(line);
    do {
        int characters = 0;
        for (int i = word.firstChar; i <= word.lastChar; i++)
            characters += Lang_CharHasFlags(Fa_CharAt(line, i), Char::Letter | Char::Digit);
        if (word.firstChar <= word.lastChar)
            words.push_back(
                {&line, word.firstChar, Out_FontAtPosition(line, word.firstChar), characters <= mostCharacters});
    } while (moveToNextWord(line, word));
    const PageLine* above = Fa_PrevLine(&line);
    if (above && endsInsideWord(*above)) words.front().isShort = false;
    if (endsInsideWord(line)) words.back().isShort = false;
    return words;
}

// Those on both sides of a place have one style, or at an end of the line all of them. Null: they don't.
const StyledWord* modelAt(size_t place, const std::vector<StyledWord>& words) {
    const std::span all(words);
    const auto isLong = [](const StyledWord& word) { return !word.isShort; };
    const auto before = std::ranges::find_if(all.first(place).rbegin(), all.first(place).rend(), isLong);
    const auto behind = std::ranges::find_if(all.subspan(place), isLong);
    const bool isInside = before != all.first(place).rend() && behind != all.end();
    const auto model = std::ranges::find_if(all, isLong);
    if (model == all.end()) return nullptr;
    const auto isAlike = [](const StyledWord& a, const StyledWord& b) {
        return Fa_Font(a.font).style == Fa_Font(b.font).style;
    };
    if (isInside) return isAlike(*before, *behind) ? &*before : nullptr;
    return std::ranges::all_of(all, [&](const StyledWord& word) { return word.isShort || isAlike(word, *model); })
               ? &*model
               : nullptr;
}

bool takesStyleOf(const StyledWord& word, const StyledWord& model) {
    const FontTableEntry &own = Fa_Font(word.font), &other = Fa_Font(model.font);
    return own.style == FontStyle::Regular && other.style != own.style &&
           std::abs(own.pointSize - other.pointSize) <= 2;
}

} // namespace

void styleShortWords(PageContext& page, TextBlockRecord& block) {
    std::vector<StyledWord> all;
    bool hasChanged = false;
    for (PageLine* line = Fa_FirstLine(&block); line; line = Fa_NextLine(line)) {
        std::vector<StyledWord> words = wordsOf(*line);
        for (size_t i = 0; i < words.size(); i++) {
            const StyledWord* model = words[i].isShort ? modelAt(i, words) : nullptr;
            if (!model || !takesStyleOf(words[i], *model)) continue;
            words[i].font = model->font;
            hasChanged = true;
        }
        all.insert(all.end(), words.begin(), words.end());
    }
    if (!hasChanged) return;
    int font = block.firstFont = all[0].font;
    block.fontChanges = {};
    for (const StyledWord& word : all) {
        if (word.font == font) continue;
        TextChange& change = appendNew(block.fontChanges, page.changeStore);
        change.charIndex = word.firstChar;
        change.value = font = word.font;
        change.line = word.line;
    }
    hangFontChangesOnLines(block);
}
