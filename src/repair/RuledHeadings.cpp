// "—— Officials ——": rulings that make room for a heading.

#include "imaging/bitmap/BitRow.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "imaging/rects/RectList.h"
#include "repair/PageRepair.h"

#include <algorithm>
#include <cstdlib>
#include <vector>

using hostara::BitImage;

namespace {

// Lines to write on run at the feet of the letters beside them.
bool runsThroughMiddle(const Box& letter, int row) {
    // A letter in rows 10 to 29 has a rim of 4, so rulings at rows 14 to 25 run through its
    // middle.
    const int rim = Box_Height(letter) / 5;
    return letter.top + rim <= row && row <= letter.bottom - rim;
}

// The words that fill the room between two level rulings; empty: something else stands there, or nothing.
Box headingBetween(const Box& left, const Box& right, const std::vector<Box>& lettersFromLeft, int letterHeight) {
    const int row = centreRow(left), widestGap = 3 * letterHeight;
    // Binary search for letters that start after the left ruling ends and before the right one
    // starts. It needs letters sorted by their left edges, and a right ruling that starts beyond
    // the end of the left one, or the loop would miss its end.
    const auto first = std::ranges::upper_bound(lettersFromLeft, left.right, {}, &Box::left),
               last = std::ranges::lower_bound(lettersFromLeft, right.left, {}, &Box::left);
    Box heading;
    int reached = left.right, letters = 0, inTheMiddle = 0;
    for (auto letter = first; letter != last; ++letter) {
        // Words of the lines above and below don't count, neither as content nor as obstacles.
        if (letter->bottom < row || letter->top > row) continue;
        if (letter->left - reached > widestGap) return {};
        reached = std::max(reached, letter->right);
        Box_Union(heading, *letter);
        ++letters;
        inTheMiddle += runsThroughMiddle(*letter, row);
    }
    // At least two letters, none reaching the right ruling, and no wide gap before it. Of ten
    // letters, eight must have the ruling at their middle.
    const bool isFilled = letters > 1 && reached < right.left && right.left - reached <= widestGap;
    return isFilled && 5 * inTheMiddle >= 4 * letters ? heading : Box();
}

uint8_t* rowOf(BitImage& page, int y) { return &page.rows[size_t(y) * size_t(page.bytesPerRow)]; }

bool isBlank(BitImage& page, const Box& box) {
    for (int y = box.top; y <= box.bottom; ++y)
        if (int column = box.left; Bm_NextSetBit(rowOf(page, y), column, box.right + 1) >= 0) return false;
    return true;
}

}

std::optional<BitImage> withRulingsAboveHeadings(const BitImage& image, const PrintedLetters& letters) {
    // For letters 20 high, a ruling is at least 100 wide and at most 6 high.
    const int height = usualHeight(letters), shortest = 5 * height, thickest = height / 4 + 1;
    if (height == 0) return std::nullopt;
    std::vector<Box> rulings, words;
    for (const std::vector<Box>* pieces : {&letters.boxes, &letters.marks})
        for (const Box& piece : *pieces) {
            if (Box_Width(piece) >= shortest && Box_Height(piece) <= thickest) rulings.push_back(piece);
            if (2 * Box_Height(piece) >= height) words.push_back(piece);
        }
    constexpr size_t most = 2000; // hatching has more
    if (rulings.size() < 2 || rulings.size() > most) return std::nullopt;
    // Sorted by left edge, the first match in the search below is the one that starts nearest on
    // the right. The words need the same order for the binary search.
    std::ranges::stable_sort(rulings, {}, &Box::left);
    std::ranges::stable_sort(words, {}, &Box::left);
    std::optional<BitImage> result;
    for (const Box& left : rulings) {
        const auto right = std::ranges::find_if(rulings, [&](const Box& other) {
            return other.left > left.right && 5 * std::abs(centreRow(other) - centreRow(left)) <= height;
        });
        if (right == rulings.end()) continue;
        const Box heading = headingBetween(left, *right, words, height);
        // The new ruling is as thick as the left one and stands half a letter above the heading.
        // With letters 20 high, a heading from row 100 and a thickness of 3, it fills rows 90 to
        // 92, and rows 85 to 97 must be blank.
        const int top = heading.top - height / 2;
        const Box whole{.left = left.left, .top = top, .right = right->right, .bottom = top + Box_Height(left) - 1};
        const Box around{
            .left = whole.left, .top = top - height / 4, .right = whole.right, .bottom = whole.bottom + height / 4};
        // Without a heading the boxes above mean nothing and are dropped here. A negative top
        // would make isBlank read before the first row.
        if (isEmpty(heading) || around.top < 0) continue;
        if (!result) result = image;
        // Looks at the changed page, so that rulings drawn for earlier pairs count as ink too.
        if (!isBlank(*result, around)) continue;
        for (const Box& part : {left, *right})
            for (int y = part.top; y <= part.bottom; ++y) Bm_ClearBitRange(rowOf(*result, y), part.left, part.right);
        for (int y = whole.top; y <= whole.bottom; ++y) Bm_SetBitRange(rowOf(*result, y), whole.left, whole.right);
    }
    return result;
}
