#include "bridge/SidewaysWords.h"

#include "engine/PageGeometry.h"
#include "imaging/Median.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/components/ConnectedComponents.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "repair/LettersInLines.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace {

Box turned(const Box& box) { return {.left = box.top, .top = box.left, .right = box.bottom, .bottom = box.right}; }

std::vector<Box> lettersOn(const Bitmap& page) {
    constexpr size_t most = 100'000;
    const int dpi = Eng_Page().yDpi, lowest = dpi / 50, highest = dpi / 2;
    std::vector<Box> letters;
    const auto collect = [&](const FoundComponent& found) {
        if (std::max(found.width, found.height) <= highest) letters.push_back(boxOf(found));
        return int(letters.size() > most);
    };
    int stopped = 0;
    Ip_BoundBoxes1(imageRows(page), {Connectivity::Eight, lowest, lowest}, collect, stopped);
    if (stopped) letters.clear();
    return letters;
}

// Level lines, too, have letters below each other. These have others beside them, and white below all of them.
bool isInLevelLine(const Box& letter, const Bitmap& page) {
    const int reach = std::max(Box_Width(letter), Box_Height(letter)), below = Box_Height(letter) / 2;
    const Box left{.left = letter.left - reach, .top = letter.top, .right = letter.left - 1, .bottom = letter.bottom},
        right = movedBy(left, reach + Box_Width(letter), 0),
        next{.left = left.left, .top = letter.bottom + 1, .right = right.right, .bottom = letter.bottom + below};
    if (Bm_IsEmpty(partOf(page, left)) && Bm_IsEmpty(partOf(page, right))) return false;
    const Bitmap gap = partOf(page, next);
    return std::ranges::count(Bm_RowPixelCounts(gap, wholeOf(gap)), 0) > 0;
}

// The words down the page, turned as all letters are, so that they are level
std::vector<Box> wordsAmong(const PiecesOfLines& letters, const Bitmap& page) {
    constexpr size_t fewestLetters = 4;
    if (letters.boxes.empty()) return {};
    const int usualHeight = medianOf(letters.boxes, Box_Width);
    std::vector<const Box*> starts;
    for (const Box& letter : letters.boxes) starts.push_back(&letter);
    std::ranges::stable_sort(starts, {}, &Box::left);
    std::vector<bool> isTaken(starts.size());
    std::vector<Box> words;
    for (const Box* letter : starts) {
        std::vector<Box> word;
        while (letter && !isTaken[size_t(letter - letters.boxes.data())]) {
            isTaken[size_t(letter - letters.boxes.data())] = true;
            word.push_back(*letter);
            const int widestGap = std::min(Box_Height(*letter), usualHeight) / 3; // lines of print are further apart
            letter = letters.nextOf(*letter, widestGap + 1);
        }
        if (word.size() < fewestLetters) continue;
        const auto isLevel = [&](const Box& piece) { return isInLevelLine(turned(piece), page); };
        const Box whole = boxAround(word);
        if (Box_Width(whole) > 2 * Box_Height(whole) && 2 * std::ranges::count_if(word, isLevel) < std::ssize(word))
            words.push_back(whole);
    }
    return words;
}

// With the short words beside it, and letters that touch
Box lineOf(Box word, const PiecesOfLines& letters, const Bitmap& page) {
    const int height = Box_Height(word), widestBlank = 2 * height / 3;
    const auto goesOnWith = [&](const Box& letter) {
        return !Box_Contains(word, letter) && 2 * Box_Height(letter) < 3 * height &&
               2 * sharedRows(word, letter) > Box_Height(letter) && -sharedColumns(word, letter) <= widestBlank &&
               !isInLevelLine(turned(letter), page);
    };
    const auto next = [&] { return std::ranges::find_if(letters.boxes, goesOnWith); };
    for (auto letter = next(); letter != letters.boxes.end(); letter = next()) Box_Union(word, *letter);
    return word;
}

}

Bitmap takeSidewaysWords(Bitmap& page) {
    std::vector<Box> boxes = lettersOn(page);
    std::ranges::transform(boxes, boxes.begin(), turned);
    const PiecesOfLines letters(std::move(boxes));
    Bitmap taken;
    for (const Box& word : wordsAmong(letters, page)) {
        if (!taken) taken = blankLike(page);
        const Box box = turned(lineOf(word, letters, page));
        Bm_CopyRect(page, box, taken, {box.left, box.top});
    }
    if (taken) remove(page, taken);
    return taken;
}
