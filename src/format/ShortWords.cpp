// A letter or two are too few to show how thick or slanted their type is: the number of a heading is as bold as the
// heading, and an "a" between slanted words is slanted.

#include "format/LineWalkers.h"
#include "format/PageSteps.h"
#include "format/WordTokens.h"
#include "pagetext/ChangeList.h"
#include "pagetext/FontTable.h"
#include "pagetext/PageModelChains.h"
#include "text/ActiveChars.h"
#include "text/Signs.h"

#include <algorithm>
#include <cstdlib>
#include <span>
#include <utility>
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
    if (words.empty()) return words;
    const PageLine* above = Fa_PrevLine(&line);
    if (above && endsInsideWord(*above)) words.front().isShort = false;
    if (endsInsideWord(line)) words.back().isShort = false;
    return words;
}

// The nearest longer words on both sides; at an end of the line all that it has.
std::vector<const StyledWord*> longWordsAround(size_t place, const std::vector<StyledWord>& words) {
    std::vector<const StyledWord*> all;
    size_t before = 0;
    for (size_t i = 0; i < words.size(); i++) {
        if (words[i].isShort) continue;
        all.push_back(&words[i]);
        before += i < place;
    }
    if (before > 0 && before < all.size()) return {all[before - 1], all[before]};
    return all;
}

int styleOf(const StyledWord& word) { return Fa_Font(word.font).style; }

// Null: those around it differ among themselves, or it may look as it does.
const StyledWord* modelFor(size_t place, const std::vector<StyledWord>& words) {
    const StyledWord& word = words[place];
    if (!word.isShort || styleOf(word) != FontStyle::Regular) return nullptr;
    const std::vector<const StyledWord*> around = longWordsAround(place, words);
    if (around.empty()) return nullptr;
    const StyledWord& model = *around[0];
    const auto isAlike = [&](const StyledWord* other) { return styleOf(*other) == styleOf(model); };
    const bool isAsLarge = std::abs(Fa_Font(word.font).pointSize - Fa_Font(model.font).pointSize) <= 2;
    return styleOf(model) != FontStyle::Regular && isAsLarge && std::ranges::all_of(around, isAlike) ? &model : nullptr;
}

// Print of that size that is neither bold nor slanted. The same font: it is that, or there is none.
int plainFontLike(int font) {
    const std::span<const FontTableEntry> fonts = Out_FontTable();
    if (fonts[size_t(font)].style == FontStyle::Regular) return font;
    const auto isPlain = [&](const FontTableEntry& other) {
        return other.width > 0 && other.style == FontStyle::Regular &&
               other.fontClass == fonts[size_t(font)].fontClass &&
               std::abs(other.pointSize - fonts[size_t(font)].pointSize) <= 1;
    };
    const auto found = std::find_if(fonts.begin() + 1, fonts.end(), isPlain);
    return found == fonts.end() ? font : int(found - fonts.begin());
}

} // namespace

void styleShortWords(PageContext& page, TextBlockRecord& block) {
    std::vector<StyledWord> all;
    bool hasChanged = false;
    for (PageLine* line = Fa_FirstLine(&block); line; line = Fa_NextLine(line)) {
        std::vector<StyledWord> words = wordsOf(*line);
        for (size_t i = 0; i < words.size(); i++) {
            const StyledWord* model = modelFor(i, words);
            if (!model) continue;
            words[i].font = model->font;
            hasChanged = true;
        }
        if (words.size() > 1 && Sign::isBullet(firstCharacter(*line)))
            hasChanged |= std::exchange(words[0].font, words[1].font) != words[1].font;
        all.insert(all.end(), words.begin(), words.end());
    }
    if (all.size() == 1 && all[0].isShort && !block.zoneRecord) { // a page number
        const int font = std::exchange(all[0].font, plainFontLike(all[0].font));
        hasChanged = font != all[0].font;
    }
    if (!hasChanged) return;
    int font = block.firstFont = all[0].font;
    block.fontChanges = {};
    for (const StyledWord& word : all) {
        if (word.firstChar == word.line->firstChar) word.line->font = word.font;
        if (word.font == font) continue;
        TextChange& change = appendNew(block.fontChanges, page.changeStore);
        change.charIndex = word.firstChar;
        change.value = font = word.font;
        change.line = word.line;
    }
    hangFontChangesOnLines(block);
}
