#include "engine/PageImage.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/rects/BoxSize.h"
#include "lines/finishing/ReadingDecisions.h"
#include "lines/proofreading/Spelling.h"
#include "text/ChunkReadings.h"

#include <algorithm>
#include <string>

namespace {

// The tail of a Q may be no more than a foot. Still it fills one corner of its box, where a ring leaves all four white.
bool hasTail(const SChunk& ring) {
    const Box& box = ring.box;
    const int across = Box_Width(box) / 5, down = Box_Height(box) / 8;
    if (across < 1 || down < 1) return false;
    const int right = box.right - across + 1, low = box.bottom - down + 1, area = across * down;
    const auto inkAt = [&](int left, int top) {
        const Box corner{.left = left, .top = top, .right = left + across - 1, .bottom = top + down - 1};
        return Bm_CountPixels(partOf(Eng_PageImage(), corner));
    };
    const int64_t elsewhere = std::max({inkAt(box.left, box.top), inkAt(right, box.top), inkAt(box.left, low)});
    return 3 * inkAt(right, low) >= 2 * area && 3 * elsewhere <= area;
}

}

void readQuarter(WordChunk& word) {
    SChunk* ring = nullptr;
    std::string text; // without marks at its ends
    size_t end = 0;
    for (SChunk& chunk : chunksOf(word)) {
        const bool isLetter = beginsWith(&chunk, Char::Letter | Char::Digit);
        if (!isLetter && text.empty()) continue;
        const bool isTailed = !ring && isOneOf("0O", firstCharacter(&chunk)) && hasTail(chunk);
        if (isTailed) ring = &chunk;
        text += isTailed ? 'Q' : char(firstCharacter(&chunk));
        if (isLetter) end = text.size();
    }
    if (ring && isQuarter(std::string_view(text).substr(0, end))) Lex_SetGuessCode(ring->guesses, 'Q');
}
