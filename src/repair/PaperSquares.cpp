/*
 * Finds large pieces of ink that are ruled in squares, and takes out the lines while keeping the
 * letter strokes that cross them. A piece is split into long level and long upright runs, whose
 * spacing is sampled both ways. The lines go only when both spacings are regular and about alike.
 * What remains must hold enough parts of letter size, or else an empty bitmap tells that the piece
 * does not qualify.
 */
#include "imaging/Median.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/components/ConnectedComponents.h"
#include "imaging/rects/BoxSize.h"
#include "repair/InkParts.h"
#include "repair/PageRepair.h"

#include <algorithm>
#include <cstdlib>

using hostara::BitImage;

namespace {

struct Spacing {
    int distance = 0, thickness = 0; // 0: the lines do not stand at equal distances
};

// Looks at the lines on some ways over the image, across them all.
Spacing spacingOf(int ways, int length, auto isLineAt) {
    constexpr int looks = 24, fewestLines = 8;
    std::vector<int> distances, widths;
    for (int look = 0; look < looks; ++look) {
        // The middles of 24 equal strips: of 480 ways, those at 10, 30 and so on up to 470.
        const int way = (2 * look + 1) * ways / (2 * looks);
        for (int i = 0, last = -1; i < length; ++i) {
            if (!isLineAt(way, i)) continue;
            if (last >= 0) distances.push_back(i - last);
            last = i;
            while (i < length && isLineAt(way, i)) ++i;
            widths.push_back(i - last);
        }
    }
    // At least 96 distances, four a look on average, so neither the quartile nor the median meets
    // an empty list.
    if (std::ssize(distances) < fewestLines * looks / 2) return {};
    // Pale lines may break where print stands on them, which doubles many distances.
    const auto quarter = distances.begin() + std::ssize(distances) / 4;
    std::ranges::nth_element(distances, quarter);
    const int usual = *quarter;
    const auto isUsual = [=](int distance) {
        // With a usual distance of 40, those from 36 to 44 pass. Those above 60 are held against
        // two squares, so 76 to 84 pass, too.
        const int squares = 2 * distance > 3 * usual ? 2 : 1;
        return std::abs(distance - squares * usual) <= usual / 20 + 2;
    };
    return 5 * std::ranges::count_if(distances, isUsual) > 4 * std::ssize(distances) ? Spacing{usual, medianOf(widths)}
                                                                                     : Spacing();
}

int countLetters(const Bitmap& image, int square) {
    int letters = 0, stopped = 0;
    const auto count = [&](const FoundComponent& found) {
        // With squares of 40, parts from 9 to 79 high count as letters.
        letters += 5 * found.height > square && found.height < 2 * square;
        return 0;
    };
    Ip_BoundBoxes1(imageRows(image), {Connectivity::Eight}, count, stopped);
    return letters;
}

// The lines of squares go, but not where strokes of letters cross them. Empty: there are no squares.
Bitmap withoutLines(const Bitmap& piece, int letterHeight) {
    const int longest = std::min(piece.width, piece.height) / 16; // of letters
    const Bitmap level = longRuns(piece, longest, piece.height), upright = longRuns(piece, piece.width, longest);
    const auto [across, thickUpright] =
        spacingOf(piece.height, piece.width, [&](int y, int x) { return Bm_TestPixel(upright, x, y); });
    // Ends here, too, when the upright lines have no regular spacing: `across` is then 0, and the
    // letter height is not.
    if (3 * across < letterHeight) return {}; // the dots of a photo
    const auto [down, thickLevel] =
        spacingOf(piece.width, piece.height, [&](int x, int y) { return Bm_TestPixel(level, x, y); });
    if (down == 0 || std::abs(across - down) > across / 10 + 2) return {};
    const Bitmap lines = united(level, upright), rest = without(piece, lines);
    // Closing the rest by a little more than a line's thickness bridges the line where a stroke
    // goes on at both sides of it. Only those pixels of the line come back.
    Bitmap letters = united(
        rest, united(common(level, closedV(rest, thickLevel + 2)), common(upright, closedH(rest, thickUpright + 2))));
    constexpr int fewestLetters = 20; // puzzles have theirs between the lines
    return countLetters(letters, across) >= fewestLetters ? std::move(letters) : Bitmap();
}

}

std::optional<BitImage> withoutSquares(const BitImage& image, const PrintedLetters& letters) {
    const int height = usualHeight(letters), least = 10 * height;
    const auto isLarge = [&](const Box& piece) { return std::min(Box_Width(piece), Box_Height(piece)) >= least; };
    if (height == 0 || std::ranges::none_of(letters.tall, isLarge)) return std::nullopt;
    return withPiecesChanged(image, letters, least, least,
                             [&](const CcrComponent& found) { return withoutLines(pieceOf(found), height); });
}
