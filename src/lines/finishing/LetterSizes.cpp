#include "lines/finishing/LetterSizes.h"

#include "imaging/rects/BoxSize.h"
#include "text/ChunkReadings.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"

#include <cmath>
#include <cstdlib>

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

// By the letters beside it: 0 where these do not tell.
char surelyLetter(const SChunk& chunk, const SChunk* before) {
    const bool isStroke = isReadAs(chunk, 'I') || isReadAs(chunk, 'l');
    if (!isStroke && !isReadAs(chunk, 'O') && !isReadAs(chunk, 'o')) return 0;
    const SChunk* behind = chunk.next;
    if (beginsWith(before, Char::Small) && !isReadAs(*before, 'l')) return isStroke ? 'l' : 'o';
    const bool isBehindCapital = beginsWith(before, Char::Capital) && !isReadAs(*before, 'I');
    const bool isBeforeCapital = beginsWith(behind, Char::Capital) && !isReadAs(*behind, 'I');
    const bool isFirst = !beginsWith(before, Char::Letter);
    const bool startsWord = isStroke && isFirst && isOneOf("bcdfgkmnpqrstvwxz", firstCharacter(behind));
    return startsWord || ((isFirst || isBehindCapital) && isBeforeCapital) ? isStroke ? 'I' : 'O' : 0;
}

}

void LetterSizes::learn(const WordChunk& word) {
    const bool isNumber =
        std::ranges::none_of(chunksOf(word), [](const SChunk& chunk) { return beginsWith(&chunk, Char::Letter); });
    const SChunk* before = nullptr;
    for (const SChunk& chunk : chunksOf(word)) {
        // Other figures are about as large as a 0.
        const bool isLikeZero = isNumber && beginsWith(&chunk, Char::Digit) && !isReadAs(chunk, '1') &&
                                (!isReadAs(chunk, '0') || beginsWith(before, Char::Digit));
        if (const char letter = isLikeZero ? '0' : surelyLetter(chunk, before))
            ++sizes[letter][{Box_Height(chunk.box), Box_Width(chunk.box)}];
        // Round letters reach a little beyond the line.
        const std::pair height{Box_Height(chunk.box), 0};
        if (isOneOf("BDEFHKLMNPRT", firstCharacter(&chunk))) ++capitalHeights[height];
        if (isOneOf("hk", firstCharacter(&chunk))) ++tallHeights[height];
        before = &chunk;
    }
}

float LetterSizes::speakFor(char one, char other, const Box& letter) const {
    static const Counts none;
    const auto countsOf = [&](char code) -> const Counts& {
        const auto found = sizes.find(code);
        return found == sizes.end() ? none : found->second;
    };
    return compare(countsOf(one), countsOf(other), Box_Height(letter), Box_Width(letter));
}

// Strokes are so thin that they may come a pixel taller or lower than the letters beside them. Where this page has I
// and l of one size, other letters tell no more.
float LetterSizes::speakForI(const Box& stroke) const {
    constexpr int some = 4;
    constexpr float undecided = 1;
    const auto seen = [&](char code) {
        const auto counts = sizes.find(code);
        return counts == sizes.end() ? 0 : shareOf(Box_Height(stroke), Box_Width(stroke), counts->second).letters;
    };
    const float bySize = speakFor('I', 'l', stroke);
    if (std::abs(bySize) < undecided && std::min(seen('I'), seen('l')) >= some) return bySize;
    const float byHeight = compare(capitalHeights, tallHeights, Box_Height(stroke), 0);
    return std::abs(bySize) > std::abs(byHeight) ? bySize : byHeight;
}

float LetterSizes::compare(const Counts& one, const Counts& other, int height, int width) {
    const Share own = shareOf(height, width, one), others = shareOf(height, width, other);
    return std::log(chanceOf(own, others) / chanceOf(others, own));
}
