/*
 * Picks out print that stands on its side and lifts it off the page. Pieces of ink of letter size
 * are mirrored so that such print becomes level, chained into words, widened to lines and mirrored
 * back. The bitmap itself is not mirrored, so a box has to be turned back before a test looks at
 * the ink around it. The caller gets page boxes, which takeWords can then move to a bitmap of
 * their own.
 */
#include "bridge/SidewaysWords.h"

#include "engine/PageGeometry.h"
#include "imaging/Median.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/components/PagePieces.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "repair/LettersInLines.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace {

// Swaps the axes, which is a mirroring and not a rotation, so a second call restores the box: 10,
// 20, 30, 60 becomes 20, 10, 60, 30 and back again. Print that runs up and print that runs down
// both come out level.
Box turned(const Box& box) { return {.left = box.top, .top = box.left, .right = box.bottom, .bottom = box.right}; }

std::vector<Box> lettersOn(const Bitmap& page) {
    constexpr size_t most = 100'000;
    const int dpi = Eng_Page().yDpi, lowest = dpi / 50, highest = dpi / 2; // thin ones, too: l
    std::vector<Box> letters;
    const auto collect = [&](const FoundComponent& found) {
        const auto [least, length] = std::minmax({found.width, found.height});
        // At 300 dpi the longer side must have 6 to 150 pixels, the shorter one at least 2.
        if (least > 1 && length >= lowest && length <= highest) letters.push_back(boxOf(found));
        return int(letters.size() > most);
    };
    if (forEachPieceOnPage(imageRows(page), collect)) letters.clear();
    return letters;
}

// Level lines, too, have letters below each other. But letters are closer to those beside them in their line than to
// other lines.
bool isInLevelLine(const Box& letter, const Bitmap& page) {
    const int width = Box_Width(letter), height = Box_Height(letter), reach = std::max(width, height);
    const auto inkOf = [&](const Box& part) { return Bm_InkBounds(partOf(page, part)); };
    const auto before = [&](int lastInk) { return reach - 1 - lastInk; };
    const auto behind = [&](int firstInk) { return firstInk < 0 ? reach : firstInk; };
    const Box left{.left = letter.left - reach, .top = letter.top, .right = letter.left - 1, .bottom = letter.bottom},
        above{.left = letter.left, .top = letter.top - reach, .right = letter.right, .bottom = letter.top - 1};
    // Each term is the number of blank pixels between the letter and the nearest ink. With a reach
    // of 30, ink that ends in column 26 of the left part is 3 away. If the ink above is 20 away,
    // the letter is in a level line; equal distances do not count as level.
    const int beside = std::min(before(inkOf(left).right), behind(inkOf(movedBy(left, reach + width, 0)).left)),
              upOrDown = std::min(before(inkOf(above).bottom), behind(inkOf(movedBy(above, 0, reach + height)).top));
    return beside < upOrDown;
}

// The words down the page, turned as all letters are, so that they are level
std::vector<Box> wordsAmong(const PiecesOfLines& letters, const Bitmap& page) {
    constexpr size_t fewestLetters = 3; // or pairs of them that touch
    if (letters.boxes.empty()) return {};
    const int lowest = Eng_Page().yDpi / 25; // lower ones are dashes
    // The boxes are mirrored, so their width is the height that level letters have on the page.
    const int usualHeight = medianOf(letters.boxes, Box_Width);
    std::vector<const Box*> starts;
    for (const Box& letter : letters.boxes) starts.push_back(&letter);
    std::ranges::stable_sort(starts, {}, &Box::left);
    // Indexed by the place in letters.boxes, not in the sorted starts. This needs nextOf to return
    // pointers into that same vector.
    std::vector<bool> isTaken(starts.size());
    std::vector<Box> words;
    for (const Box* letter : starts) {
        std::vector<Box> word;
        // A chain also ends at a letter that an earlier one took, so no letter is in two words.
        while (letter && !isTaken[size_t(letter - letters.boxes.data())]) {
            isTaken[size_t(letter - letters.boxes.data())] = true;
            word.push_back(*letter);
            const int widestGap = std::min(Box_Height(*letter), usualHeight) / 3; // lines of print are further apart
            letter = letters.nextOf(*letter, widestGap + 1);
        }
        if (word.size() < fewestLetters) continue;
        const auto isLevel = [&](const Box& piece) { return isInLevelLine(turned(piece), page); };
        const Box whole = boxAround(word);
        const bool isWord = Box_Height(whole) >= lowest && 2 * Box_Width(whole) > 3 * Box_Height(whole);
        // Fewer than half may look level on the page: 2 of 6 pass, 3 of 6 do not.
        if (isWord && 2 * std::ranges::count_if(word, isLevel) < std::ssize(word)) words.push_back(whole);
    }
    return words;
}

// All along, as between lines. Letters of level lines that stand below each other have their neighbours there.
bool hasWhiteBeside(const Box& line, const Bitmap& page) {
    const int width = std::max(Box_Width(line) / 3, 2);
    const Box left{.left = line.left - width, .top = line.top, .right = line.left - 1, .bottom = line.bottom};
    const auto hasWhite = [&](const Box& side) {
        const Bitmap beside = partOf(page, side);
        return std::ranges::count(Bm_ColumnPixelCounts(beside, wholeOf(beside)), 0) > 0;
    };
    return hasWhite(left) && hasWhite(movedBy(left, width + Box_Width(line), 0));
}

// With the short words beside it, and letters that touch
Box lineOf(Box word, const PiecesOfLines& letters, const Bitmap& page) {
    const int height = Box_Height(word), widestBlank = 2 * height / 3, withinWord = height / 3;
    const auto goesOnWith = [&](const Box& letter) {
        // Negative where the two overlap. For a word 30 high, a letter up to 10 away joins at
        // once, while one 11 to 20 away joins if it is not in a level line on the page.
        const int distance = -sharedColumns(word, letter);
        return !Box_Contains(word, letter) && Box_Height(letter) < 2 * height &&
               2 * sharedRows(word, letter) > Box_Height(letter) && distance <= widestBlank &&
               (distance <= withinWord || !isInLevelLine(turned(letter), page));
    };
    const auto next = [&] { return std::ranges::find_if(letters.boxes, goesOnWith); };
    // The word grows with each union, so the search starts over: a box passed by before may now be
    // near enough. A joined box lies within the word and is not found again, which ends the loop.
    // The height stays that of the first word, so the limits do not grow along.
    for (auto letter = next(); letter != letters.boxes.end(); letter = next()) Box_Union(word, *letter);
    return word;
}

}

std::vector<Box> findSidewaysWords(const Bitmap& page) {
    std::vector<Box> boxes = lettersOn(page);
    std::ranges::transform(boxes, boxes.begin(), turned);
    const PiecesOfLines letters(std::move(boxes));
    std::vector<Box> lines;
    for (const Box& word : wordsAmong(letters, page)) {
        const Box line = turned(lineOf(word, letters, page));
        const auto holds = [&](const Box& other) { return Box_Contains(other, line); };
        const bool isLong = Box_Height(line) > 2 * Box_Width(line); // the bars of an E are not
        // Two words of one line can both grow into that whole line, and the second is dropped
        // here.
        if (isLong && hasWhiteBeside(line, page) && std::ranges::none_of(lines, holds)) lines.push_back(line);
    }
    return lines;
}

Bitmap takeWords(Bitmap& page, const std::vector<Box>& words) {
    if (words.empty()) return {};
    // As large as the page, so the words keep their positions and the same bitmap can be used to
    // remove them from it.
    Bitmap taken = blankLike(page);
    for (const Box& word : words) Bm_CopyRect(page, word, taken, {word.left, word.top});
    remove(page, taken);
    return taken;
}
