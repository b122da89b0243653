/*
 * Makes a Unicode title from the page's first line with at least three letters, walking its
 * characters and gaps together.
 */
#include "output/PageTitle.h"

#include "format/LineWalkers.h"
#include "format/WordTokens.h"
#include "output/plain/TextCharacters.h"
#include "text/CharTable.h"

namespace {

const PageLine* firstLineWithWord(const PageContext& page) {
    constexpr int leastLetters = 3;
    for (const TextBlockRecord* block = page.blocks.first; block; block = block->next)
        for (const PageLine* line = Fa_FirstLine(block); line; line = Fa_NextLine(line))
            if (Fa_CountCharsWithFlag(*line, Char::Letter) >= leastLetters) return line;
    return nullptr;
}

} // namespace

std::u16string titleOf(const PageContext& page) {
    std::u16string title;
    const PageLine* line = firstLineWithWord(page);
    if (!line) return title;
    const WhiteMarkup* gap = line->markup.first;
    for (int i = line->firstChar; i <= line->lastChar; i++) {
        // A gap's charIndex names the character behind it, so the space goes in first. A drop
        // capital gets none and stays joined to its word.
        for (; gap && gap->charIndex <= i; gap = gap->next)
            if (!joinsDropCapital(gap)) title += u' ';
        title += Txt_CodePageToUnicode(Fa_CharAt(*line, i), line->block->codePage);
    }
    return title;
}
