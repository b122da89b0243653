#include "repair/InkParts.h"

#include "imaging/PixelWords.h"
#include "imaging/bitmap/BitRow.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "repair/LettersInLines.h"

#include <algorithm>
#include <iterator>

using hostara::BitImage;

namespace {

size_t firstByte(const Box& box, const BitImage& image) {
    return size_t(box.top) * size_t(image.bytesPerRow) + size_t(box.left / 8);
}

int slackOf(const Box& box) { return Box_Width(box) / 8; }

bool isStraight(const std::vector<int>& inkAlongSide) {
    return 10 * std::ranges::count(inkAlongSide, 0) <= std::ssize(inkAlongSide);
}

// Each is looked for in its box alone: no other piece fills it.
CcrObject findLargePieces(const BitImage& image, const PrintedLetters& letters) {
    const int height = usualHeight(letters);
    const Bitmap ink = inkOf(image, wholeOf(image));
    CcrObject large;
    for (const std::vector<Box>* pieces : {&letters.boxes, &letters.marks, &letters.tall})
        for (const Box& box : *pieces) {
            if (2 * Box_Height(box) < height || (Box_Height(box) < 4 * height && Box_Width(box) < 2 * height)) continue;
            const CcrOptions options{.connectivity = Connectivity::Eight,
                                     .keepsRuns = true,
                                     .minWidth = Box_Width(box),
                                     .minHeight = Box_Height(box)};
            std::ranges::move(Ccr_CreateFromPart(ink, box, options).components, std::back_inserter(large.components));
        }
    return large;
}

}

Box wholeBytes(const Box& box, const BitImage& image) {
    return {.left = box.left / 8 * 8,
            .top = box.top,
            .right = std::min(box.right / 8 * 8 + 8, image.width) - 1,
            .bottom = box.bottom};
}

Bitmap inkOf(const BitImage& image, const Box& box) {
    return Bm_NewFromRows(Box_Width(box), Box_Height(box), {}, &image.rows[firstByte(box, image)], image.bytesPerRow);
}

void putInk(const Bitmap& ink, const Box& box, BitImage& image) {
    uint8_t* to = &image.rows[firstByte(box, image)];
    for (int y = 0; y < ink.height; ++y, to += image.bytesPerRow)
        std::copy_n(ink.row(y), bytesForPixels(ink.width), to);
}

void fill(Bitmap& image, const Box& box) {
    for (int y = std::max(box.top, 0); y <= std::min(box.bottom, image.height - 1); ++y)
        Bm_SetBitRange(image.row(y), std::max(box.left, 0), std::min(box.right, image.width - 1));
}

Bitmap lettersInLines(const BitImage& image, const PrintedLetters& letters) {
    const int usual = usualHeight(letters);
    const PiecesOfLines pieces(letters.boxes);
    Bitmap places = Bm_Create(image.width, image.height);
    for (const Box& piece : pieces.boxes) {
        const int height = Box_Height(piece);
        const Box* next = pieces.nextOf(piece, height);
        if (!next || 2 * height < usual || height > 3 * usual) continue;
        Box both = piece; // with a point between them
        Box_Union(both, *next);
        fill(places, both);
    }
    return places;
}

Bitmap pieceOf(const CcrComponent& found) {
    Bitmap piece = Bm_CreateForBox(boxOf(found));
    Ccr_PaintComponent(found, piece, PaintAt::Corner);
    return piece;
}

bool hasUprightSides(const Bitmap& ink, const Box& box) {
    Box left = box, right = box;
    left.right = box.left + slackOf(box);
    right.left = box.right - slackOf(box);
    return isStraight(Bm_RowPixelCounts(ink, left)) && isStraight(Bm_RowPixelCounts(ink, right));
}

bool hasLevelSide(const Bitmap& ink, const Box& box, bool isTop) {
    Box side = box;
    (isTop ? side.bottom : side.top) = isTop ? box.top + slackOf(box) : box.bottom - slackOf(box);
    return isStraight(Bm_ColumnPixelCounts(ink, side));
}

const CcrObject& largePiecesOf(const BitImage& image, const PrintedLetters& letters) {
    if (!letters.largePieces) letters.largePieces = std::make_shared<CcrObject>(findLargePieces(image, letters));
    return *letters.largePieces;
}

std::optional<BitImage> withPiecesChanged(const BitImage& image, const PrintedLetters& letters, int narrowest,
                                          int lowest, const std::function<Bitmap(const CcrComponent&)>& change) {
    std::optional<BitImage> result;
    for (const CcrComponent& found : largePiecesOf(image, letters).components) {
        if (found.width < narrowest || found.height < lowest) continue;
        const Bitmap changed = change(found);
        if (!changed) continue;
        const Box box = wholeBytes(boxOf(found), image);
        const auto placed = [&](const Bitmap& piece) {
            Bitmap part = Bm_CreateForBox(box);
            Bm_CopyRect(piece, wholeOf(piece), part, {found.left - box.left, 0});
            return part;
        };
        if (!result) result = image;
        putInk(united(without(inkOf(*result, box), placed(pieceOf(found))), placed(changed)), box, *result);
    }
    return result;
}

void copyColumns(const uint8_t* from, uint8_t* to, int first, int last) {
    const int firstByte = first / 8, lastByte = last / 8;
    for (int i = firstByte; i <= lastByte; ++i) {
        int mask = 0xFF;
        if (i == firstByte) mask &= 0xFF >> first % 8;
        if (i == lastByte) mask &= 0xFF00 >> (last % 8 + 1);
        to[i] |= uint8_t(from[i] & mask);
    }
}
