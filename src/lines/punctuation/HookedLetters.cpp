/*
 * Gives ď, ť and ľ the stroke beside them that was read as a quotation mark of its own.
 */
#include "classify/languages/CharTables.h"
#include "lines/chunking/TwinMarks.h"
#include "lines/punctuation/FinishedChunks.h"
#include "lines/punctuation/PunctuationSteps.h"
#include "text/ChunkReadings.h"

bool hasHook(const SChunk& chunk) {
    constexpr std::string_view hooked = "\xEF\x9D\xBE"; // ď ť ľ
    const int code = firstCharacter(&chunk);
    return Lang_CodePage() == WindowsPage::Central && isOneOf(hooked, uint8_t(code)) && !Lang_CharIsConfusable(code);
}

void Ln_JoinHooks(WordChunk& word) {
    // The letter's box grows with what it absorbs, so a second stroke may touch it that did not
    // before.
    for (SChunk& letter : chunksOf(word))
        while (hasHook(letter) && letter.next && isQuoteStroke(*letter.next) &&
               letter.next->box.left <= letter.box.right)
            absorbNext(letter);
}
