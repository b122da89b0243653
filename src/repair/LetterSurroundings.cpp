#include "repair/LetterSurroundings.h"

#include "imaging/rects/BoxSize.h"

#include <algorithm>

LetterSurroundings::LetterSurroundings(const PrintedLetters& letters, const hostara::BitImage& image)
    : cell(std::max(usualHeight(letters) / 2, 1)), across(image.width / cell + 1), down(image.height / cell + 1),
      covered(size_t(across) * size_t(down)) {
    for (const Box& box : letters.boxes)
        if (Box_Height(box) >= cell) cover(box);
    cells = std::ranges::count(covered, true);
}

void LetterSurroundings::cover(const Box& box) {
    // Typewriters set a full stop half a letter's width apart from its word.
    const int right = std::min(box.right / cell + 2, across - 1), bottom = std::min(box.bottom / cell + 1, down - 1);
    for (int row = std::max(box.top / cell - 1, 0); row <= bottom; ++row)
        for (int column = std::max(box.left / cell - 1, 0); column <= right; ++column)
            covered[placeOf(column, row)] = true;
}
