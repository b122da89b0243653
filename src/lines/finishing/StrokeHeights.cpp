#include "lines/finishing/StrokeHeights.h"

#include "imaging/rects/BoxSize.h"
#include "text/ChunkReadings.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"

#include <optional>

namespace {

// Of the letters that may be of the same print, those of just this height. Too few of them tell nothing.
std::optional<float> shareOf(int height, const std::map<int, int>& counts) {
    constexpr int few = 3;
    const int reach = height / 8 + 1;
    int all = 0, same = 0;
    for (auto one = counts.lower_bound(height - reach); one != counts.upper_bound(height + reach); ++one) {
        all += one->second;
        if (one->first == height) same = one->second;
    }
    return all < few ? std::nullopt : std::optional((float(same) + 0.5F) / float(all + 1));
}

}

// Round letters reach a little beyond the line.
void StrokeHeights::learn(const WordChunk& word) {
    for (const SChunk& chunk : chunksOf(word)) {
        if (!chunk.guesses || !isOneCharacter(*chunk.guesses)) continue;
        if (isOneOf("ABDEFHKLMNPRT", firstCharacter(&chunk))) ++capitals[Box_Height(chunk.box)];
        if (isOneOf("hkl", firstCharacter(&chunk))) ++ascenders[Box_Height(chunk.box)];
    }
}

char StrokeHeights::strokeOf(int height) const {
    constexpr float clearly = 4, usual = 0.15F;
    const std::optional<float> capital = shareOf(height, capitals), ascender = shareOf(height, ascenders);
    if (!capital || !ascender) return 0;
    if (*capital > std::max(usual, clearly * *ascender)) return 'I';
    return *ascender > std::max(usual, clearly * *capital) ? 'l' : 0;
}
