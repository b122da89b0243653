#include "classify/languages/CharTables.h"
#include "classify/languages/LanguageSets.h"
#include "classify/strips/LineNetwork.h"
#include "engine/PageImage.h"
#include "imaging/bitmap/BitCounts.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/rects/BoxSize.h"
#include "lines/punctuation/FinishedChunks.h"
#include "lines/punctuation/PunctuationSteps.h"
#include "text/Ranges.h"
#include "text/Words.h"

#include <algorithm>
#include <cstdlib>
#include <string_view>
#include <tuple>
#include <utility>

namespace {

// The columns of one row that a stroke fills
struct Stroke {
    int first, last;

    int width() const { return last - first + 1; }
};

// The one that is met first from this column on, in steps of 1 or -1
Stroke strokeFrom(int column, int step, int row, const Box& sign) {
    const Bitmap& page = Eng_PageImage();
    const int end = step > 0 ? sign.right : sign.left;
    while (column != end && !Bm_TestPixel(page, column, row)) column += step;
    int last = column;
    while (last != end && Bm_TestPixel(page, last + step, row)) last += step;
    return {std::min(column, last), std::max(column, last)};
}

// The slash between the two figures. These may touch it, but hardly both at the heights where it is looked for.
class Slash {
public:
    explicit Slash(const Box& sign)
        : upperRow_(sign.top + Box_Height(sign) / 4), lowerRow_(sign.bottom - Box_Height(sign) / 4) {
        const Stroke upper = strokeFrom(sign.right, -1, upperRow_, sign),
                     lower = strokeFrom(sign.left, 1, lowerRow_, sign);
        width_ = std::min(upper.width(), lower.width());
        upper_ = upper.last - width_ / 2;
        lower_ = lower.first + width_ / 2;
    }

    // How far the place is to the right of the slash; below 0: to its left.
    int distance(int column, int row) const {
        const int middle = lower_ + (upper_ - lower_) * (lowerRow_ - row) / std::max(lowerRow_ - upperRow_, 1);
        const int beside = column - middle;
        return std::abs(beside) <= (width_ + 1) / 2 + 1 ? 0 : beside;
    }

private:
    int upperRow_, lowerRow_, upper_, lower_, width_;
};

// The figure that stands on one side of the slash, or 0: none that is sure.
char figureBeside(const Slash& slash, const Box& sign, bool isAbove) {
    constexpr float sure = -1; // e times less than the best class
    const int width = 3 * Box_Width(sign) / 5, height = 3 * Box_Height(sign) / 5, margin = height / 3;
    const int left = isAbove ? sign.left : sign.right - width + 1, top = isAbove ? sign.top : sign.bottom - height + 1;
    ByteRaster ink{width + 2 * margin, height, {}};
    ink.pixels.resize(size_t(ink.width) * size_t(height));
    int first = height, last = 0;
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            const int distance = slash.distance(left + x, top + y);
            if (!Bm_TestPixel(Eng_PageImage(), left + x, top + y) || (isAbove ? distance >= 0 : distance <= 0))
                continue;
            ink.row(y)[x + margin] = 1;
            first = std::min(first, y);
            last = y;
        }
    const float figureHeight = float(last - first + 1);
    if (figureHeight < 4) return 0;
    char surest = 0;
    float best = sure;
    for (const FrameAnswer& answer :
         Nn_ReadStrip(stripOf(ink, float(last + 1), {figureHeight, 0.75F * figureHeight}), LineScript::Latin))
        for (char figure = '1'; figure <= '9'; ++figure) {
            const float chance =
                answer[size_t(lineClassOf(LineScript::Latin, char32_t(figure)))] - std::ranges::max(answer);
            if (chance > best) std::tie(best, surest) = std::tuple(chance, figure);
        }
    return surest;
}

// Behind another figure, the sign may have been given its right half only.
Box wholeInk(const SChunk* before, const SChunk& sign) {
    const Bitmap& page = Eng_PageImage();
    Box box = sign.box;
    if (before) box.left = std::min(box.left, before->box.right + 1);
    const int highest = std::max(box.top - Box_Height(box), 0);
    while (box.top > highest && inkInRange(page.row(box.top - 1), box.left, box.right) > 0) --box.top;
    return box;
}

void readFraction(WordChunk& word, SChunk* before, SChunk& chunk) {
    const Box sign = wholeInk(before, chunk);
    const Slash slash(sign);
    const char above = figureBeside(slash, sign, true), below = above ? figureBeside(slash, sign, false) : 0;
    if (above >= below || below == '7' || below == '9') return; // no such sign is in use
    const char name[] = {above, '/', below, 0};
    const std::string_view withSign[] = {"1/4", "1/2", "3/4", "1/3", "2/3"};
    const auto known = std::ranges::find(withSign, std::string_view(name));
    if (known != std::end(withSign)) return Lex_SetGuessCode(chunk.guesses, Lang_CodeOf(u"¼½¾⅓⅔"[known - withSign]));
    Lex_SetGuessName(chunk.guesses, name);
    if (beginsWith(before, Char::Digit)) Wc_PartAfter(word, *before); // 1 2/3
}

}

void Ln_ReadFractions(TextLine& line) {
    if (!line.firstWord || !Lang_GetZoneCharFilter(line.firstWord->region).empty()) return;
    const uint8_t alike[] = {Lang_CodeOf(u'¼'), Lang_CodeOf(u'½'), Lang_CodeOf(u'¾'), '%'};
    for (WordChunk& word : wordsOf(line))
        for (SChunk *chunk = word.schunks, *before = nullptr; chunk; before = std::exchange(chunk, chunk->next))
            if (chunk->guesses && std::ranges::count(alike, firstCharacter(chunk)) &&
                Box_Contains(wholeOf(Eng_PageImage()), chunk->box))
                readFraction(word, before, *chunk);
}
