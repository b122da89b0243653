/*
 * Turns small letters into capitals where a whole word of a Cyrillic line stands as tall as
 * capitals do. Many Cyrillic letters have one shape for both cases, so only height tells them
 * apart, and the line's own sure letters give the measure.
 */
#include "classify/languages/CharTables.h"
#include "imaging/Median.h"
#include "imaging/rects/BoxSize.h"
#include "lines/punctuation/PunctuationSteps.h"
#include "text/ChunkReadings.h"

#include <algorithm>
#include <vector>

void Ln_ReadCyrillicCapitals(TextLine& line) {
    if (Lang_CodePage() != WindowsPage::Cyrillic) return;
    constexpr std::string_view sureCapitals = "\xC0\xC1\xC5", sureSmall = "ae\xE0\xE5"; // А Б Е, а е
    std::vector<int> capitals;
    int tallestSmall = 0;
    for (const WordChunk& word : wordsOf(line))
        for (const SChunk& chunk : chunksOf(word)) {
            if (isOneOf(sureCapitals, firstCharacter(&chunk))) capitals.push_back(Box_Height(chunk.box));
            if (isOneOf(sureSmall, firstCharacter(&chunk)))
                tallestSmall = std::max(tallestSmall, Box_Height(chunk.box));
        }
    if (capitals.empty()) return;
    const int height = medianOf(capitals);
    // With capitals of 30 rows, 27 are enough.
    const auto isTall = [&](int rows) { return 10 * rows >= 9 * height; };
    // If even a small letter is that tall, height proves nothing in this line.
    if (isTall(tallestSmall)) return;
    for (const WordChunk& word : wordsOf(line)) {
        const auto isLowLetter = [&](const SChunk& chunk) {
            return beginsWith(&chunk, Char::Letter) && !isTall(Box_Height(chunk.box));
        };
        const auto isOnLine = [](const SChunk& chunk) {
            return beginsWith(&chunk, Char::Small) &&
                   Lang_CharShapeClass(firstCharacter(&chunk), Shape::Top | Shape::Bottom) ==
                       (Shape::TopX | Shape::OnBase);
        };
        // One low letter shows that the word is not in capitals. There must also be a small letter
        // without ascender or descender, as others may reach this height anyway.
        if (countChunks(word, isLowLetter) || !countChunks(word, isOnLine)) continue;
        for (SChunk& chunk : chunksOf(word))
            if (const int capital = Lang_OtherCaseChar(firstCharacter(&chunk));
                beginsWith(&chunk, Char::Small) && isOneCharacter(*chunk.guesses) && Lang_CharIsEnabled(capital))
                Lex_SetGuessCode(chunk.guesses, capital);
    }
}
