#include "lines/finishing/StrokeSizes.h"

#include "imaging/rects/BoxSize.h"
#include "text/ChunkReadings.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"

#include <cmath>
#include <cstdlib>
#include <optional>

namespace {

// The share of just this size among letters that may be of the same print. Clean print repeats each size exactly; the
// less it does, the more the sizes beside it count, too.
struct Share {
    int letters = 0;
    float share = 0;
};

Share shareOf(int height, int width, const std::map<std::pair<int, int>, int>& counts) {
    const int reach = height / 8 + 1;
    int all = 0, same = 0, near = 0;
    float repeated = 0;
    for (auto one = counts.lower_bound({height - reach, 0}); one != counts.end() && one->first.first <= height + reach;
         ++one) {
        const int count = one->second, fromHeight = std::abs(one->first.first - height),
                  fromWidth = std::abs(one->first.second - width);
        all += count;
        repeated += float(count) * float(count);
        if (fromHeight + fromWidth == 0) same = count;
        if (fromHeight <= 1 && fromWidth <= 1) near += count;
    }
    if (!all) return {};
    const float number = float(all), exactness = (repeated / number + 0.3F) / (number + 1);
    return {all, (exactness * float(same) + (1 - exactness) * float(near) / 9) / number};
}

// Where few were seen, they may well be as large as the other ones.
float chanceOf(const Share& own, const Share& others) {
    constexpr float ofAnySize = 0.04F, ofBrokenLetter = 0.02F;
    const float unseen = ((others.letters ? others.share : ofAnySize) + ofAnySize) / 2;
    return ofBrokenLetter + (float(own.letters) * own.share + unseen) / float(own.letters + 1);
}

}

void StrokeSizes::learn(const WordChunk& word) {
    const SChunk* before = nullptr;
    for (const SChunk& chunk : chunksOf(word)) {
        const SChunk* behind = chunk.next;
        const bool isBeforeSmall = isOneOf("bcdfgkmnpqrstvwxz", firstCharacter(behind));
        const bool isBeforeCapital = beginsWith(behind, Char::Capital) && !isReadAs(*behind, 'I');
        const bool isBehindCapital = beginsWith(before, Char::Capital) && !isReadAs(*before, 'I');
        const bool isBehindSmall = beginsWith(before, Char::Small) && !isReadAs(*before, 'l');
        const bool isFirst = !beginsWith(before, Char::Letter);
        const std::pair size{Box_Height(chunk.box), Box_Width(chunk.box)}, height{Box_Height(chunk.box), 0};
        if (isReadAs(chunk, 'I') || isReadAs(chunk, 'l')) {
            if (isBehindSmall) ++strokes.smallLetters[size];
            if ((isFirst && isBeforeSmall) || ((isFirst || isBehindCapital) && isBeforeCapital))
                ++strokes.capitals[size];
        }
        // Round letters reach a little beyond the line.
        if (isOneOf("BDEFHKLMNPRT", firstCharacter(&chunk))) ++heights.capitals[height];
        if (isOneOf("hk", firstCharacter(&chunk)) || (isBehindSmall && isReadAs(chunk, 'l')))
            ++heights.smallLetters[height];
        before = &chunk;
    }
}

float StrokeSizes::speakForCapital(const Box& stroke) const {
    const float bySize = speakForCapital(Box_Height(stroke), Box_Width(stroke), strokes);
    const float byHeight = speakForCapital(Box_Height(stroke), 0, heights);
    return std::abs(bySize) > std::abs(byHeight) ? bySize : byHeight;
}

float StrokeSizes::speakForCapital(int height, int width, const Counts& counts) {
    const Share capital = shareOf(height, width, counts.capitals), small = shareOf(height, width, counts.smallLetters);
    return std::log(chanceOf(capital, small) / chanceOf(small, capital));
}
