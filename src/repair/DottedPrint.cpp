#include "host/DotDistance.h"
#include "host/WideOperations.h"
#include "imaging/Median.h"
#include "imaging/PixelWords.h"
#include "imaging/bitmap/BitCounts.h"
#include "imaging/bitmap/BitRow.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/bitmap/StructuringElement.h"
#include "imaging/components/ConnectedComponents.h"
#include "imaging/runs/RunPainting.h"
#include "repair/InkParts.h"
#include "repair/PageRepair.h"
#include "repair/SeenFromAfar.h"

#include <algorithm>
#include <cmath>
#include <functional>

using hostara::BitImage;

namespace {

// Dots are many pieces of little ink each: 10 and more for 100 pixels, while ordinary print seldom has 5.
struct InkCount {
    int64_t pixels = 0, pieces = 0; // pieces less the holes in them
    bool hasPieces(int inHundredPixels) const { return pixels && 100 * pieces >= inHundredPixels * pixels; }
    InkCount& operator+=(const InkCount& other) {
        pixels += other.pixels;
        pieces += other.pieces;
        return *this;
    }
};

// Of 64 pixels, with those to their right, below them, and below to the right.
InkCount countInk(uint64_t own, uint64_t right, uint64_t below, uint64_t corner) {
    const int pixels = countPixels(own);
    const int joints = countPixels(own & right) + countPixels(own & below);
    return {pixels, pixels - joints + countPixels(own & right & below & corner)};
}

// Calls with the column of each word that holds ink, its row, and its count.
template<class Report> void countWords(const ImageRows& image, const Report& report) {
    const size_t words = size_t(wordsForPixels(image.width));
    std::vector<uint64_t> row(words + 1), below(words + 1);
    const auto load = [&](int y, std::vector<uint64_t>& to) {
        if (y < image.height)
            loadRow(image.first + y * image.bytesPerRow, image.width, to.data());
        else
            std::ranges::fill(to, 0);
    };
    load(0, below);
    for (int y = 0; y < image.height; ++y) {
        std::swap(row, below);
        load(y + 1, below);
        const auto shifted = [](const std::vector<uint64_t>& from, size_t i) {
            return from[i] << 1 | from[i + 1] >> 63;
        };
        for (size_t i = 0; i < words; ++i)
            if (row[i]) report(int(i), y, countInk(row[i], shifted(row, i), below[i], shifted(below, i)));
    }
}

InkCount countInk(const Bitmap& image) {
    InkCount count;
    countWords(imageRows(image), [&](int, int, const InkCount& word) { count += word; });
    return count;
}

void forEachPiece(const Bitmap& image, int connectivity, const std::function<void(const FoundComponent&)>& report) {
    int stopped = 0;
    const auto pass = [&](const FoundComponent& found) { return report(found), 0; };
    Ip_CcRuns1(imageRows(image), {connectivity}, pass, stopped);
}

// The target's first pixel has the place (left, top) of the image with the piece.
void paint(const FoundComponent& piece, Bitmap& target, int left = 0, int top = 0) {
    Bm_PaintRunChain(piece.runs, target, left, top, 0, 0);
}

// The ink of a grey ground without its dots: the pieces that are smaller than the distance from one to the next, and
// larger ones that are neither dark nor as large as letters. Stops are small, too, but far larger than dots. Where many
// dots touch, only what is dark is print. Nothing: it is no such ground.
std::optional<Bitmap> printOn(const Bitmap& ground, const Bitmap& ink, double distance, int dpi) {
    constexpr int smallestLetter = 12;
    const SeenInk seen = seenFromAfar(ink, ground, distance);
    if (!seen.isEven) return std::nullopt;
    Bitmap dark = common(seen.dark, ink);
    const Bitmap withDark = connectedTo(dark, ink, FillMode::Connected4);
    std::vector<int> dots;
    forEachPiece(ink, Connectivity::Four, [&](const FoundComponent& piece) { dots.push_back(int(piece.pixels)); });
    if (dots.empty()) return std::nullopt;
    const int usualDot = medianOf(dots);
    const int tiniestLetter = dpi / 30;
    Bitmap print = blankLike(ink);
    int pieces = 0, small = 0;
    forEachPiece(ink, Connectivity::Four, [&](const FoundComponent& piece) {
        const auto [narrow, size] = std::minmax(piece.width, piece.height);
        const bool isSmall = size <= distance;
        const bool isStop = piece.pixels >= 4 * usualDot && narrow * narrow >= 2 * usualDot && // no row of dots
                            2 * piece.pixels > narrow * size;
        ++pieces;
        small += isSmall && size <= tiniestLetter;
        if (size >= smallestLetter || isStop ||
            (!isSmall && Bm_TestPixel(withDark, piece.runs->first, piece.runs->row)))
            paint(piece, print);
    });
    if (100 * small >= 85 * pieces) return print;
    const int smallestDistance = std::max(4, dpi / 50); // of letters in tiny print
    if (distance >= smallestDistance) return std::nullopt;
    return dark;
}

// Holes with room for a block of that size stay.
Bitmap withoutSmallHoles(const Bitmap& ink, int tooLarge) {
    const Bitmap holes = without(withoutHoles(ink), ink);
    const Bitmap larger = opened(holes, blockElement(tooLarge, tooLarge));
    return united(ink, without(holes, connectedTo(larger, holes, FillMode::Connected4)));
}

// Where it has solid blocks of that size, with their ragged edges. At half the size that takes a tenth of the time.
Bitmap solidBlocks(const Bitmap& ink, int size) {
    const int half = size / 2, wider = half + 2;
    const Bitmap cores = erodedV(erodedH(halved(ink, 4), half), half), blocks = dilatedH(dilatedV(cores, wider), wider);
    return common(doubledRows(doubledColumns(blocks, ink.width), ink.height), ink);
}

// Scans lose some dots of a light grey, and its holes part the ground. Letters made of dots would grow into blocks as
// well once their holes and wider gaps are closed, so that only grounds higher than these are found so. `solid` is the
// ink with its small gaps closed; wider ones are closed between dots only, not between lines of print.
Bitmap groundsWithHoles(const Bitmap& ink, const Bitmap& solid, int dpi) {
    constexpr int largestDot = 4, largeHole = 20;
    const int widestGap = std::max(8, dpi / 25), lowest = std::max(40, dpi / 5);
    const Bitmap dots = without(ink, connectedTo(longRuns(ink, largestDot, largestDot), ink, FillMode::Connected4));
    const Bitmap joined = united(solid, closedByBlock(dots, widestGap, widestGap));
    return solidBlocks(withoutSmallHoles(joined, largeHole), lowest);
}

// Takes the dots of grey grounds out of the ink, and gives the grounds.
Bitmap clearGrounds(Bitmap& ink, int dpi) {
    constexpr int widestGap = 8, lowest = 20, narrowest = 48; // print has no solid blocks of that size
    const Bitmap solid = closedByBlock(ink, widestGap, widestGap);
    // Bars may be as low as letters, and are found where they have no holes.
    const Bitmap blocks = united(opened(solid, blockElement(lowest, lowest)), groundsWithHoles(ink, solid, dpi));
    Bitmap grounds = blankLike(ink), prints = blankLike(ink);
    forEachPiece(blocks, Connectivity::Four, [&](const FoundComponent& found) {
        const int left = found.left / 8 * 8, top = found.top;
        const Bitmap part = Bm_NewFromRegion(ink, left, top, found.left + found.width - left, found.height, {});
        const InkCount count = countInk(part);
        if (found.width < narrowest || !count.hasPieces(4) || 4 * count.pixels > 3 * found.pixels) return;
        Bitmap ground = blankLike(part);
        paint(found, ground, left, top);
        const double distance = std::sqrt(double(found.pixels) / double(count.pieces));
        const std::optional<Bitmap> print = printOn(ground, common(part, ground), distance, dpi);
        if (!print) return;
        paint(found, grounds);
        forEachPiece(*print, Connectivity::Four,
                     [&](const FoundComponent& piece) { paint(piece, prints, -left, -top); });
    });
    remove(ink, without(grounds, prints));
    return grounds;
}

bool isRoundOrTiny(const FoundComponent& piece) {
    constexpr int tiny = 4;
    const auto [narrow, wide] = std::minmax(piece.width, piece.height);
    return wide <= tiny || (wide <= 2 * narrow && 5 * piece.pixels > 3 * narrow * wide);
}

// Most of the ink lies in pieces that are far smaller than the whole, unlike that of small letters and of leaders. Not
// all are strokes, as where the whole is a watermark with the words on it.
bool consistsOfDots(const Bitmap& ink, const FoundComponent& whole) {
    int64_t pixels = 0, ofSmall = 0, ofDots = 0;
    forEachPiece(Bm_NewFromRegion(ink, whole.left, whole.top, whole.width, whole.height, {}), Connectivity::Four,
                 [&](const FoundComponent& piece) {
                     pixels += piece.pixels;
                     if (3 * std::max(piece.width, piece.height) > whole.height) return;
                     ofSmall += piece.pixels;
                     if (isRoundOrTiny(piece)) ofDots += piece.pixels;
                 });
    return 2 * ofSmall >= pixels && 20 * ofDots >= 9 * ofSmall;
}

// Words of small print that touch the next line here and there are far narrower between the lines.
bool hasWaist(const FoundComponent& piece) {
    std::vector<int> widths(size_t(piece.height));
    for (const IpRun* run = piece.runs; run; run = run->next)
        widths[size_t(run->row - piece.top)] += run->last - run->first + 1;
    const int narrowest = *std::min_element(widths.begin() + piece.height / 4, widths.end() - piece.height / 4);
    return piece.width > piece.height && 4 * narrowest * piece.height < piece.pixels;
}

struct DottedLetters {
    Bitmap letters, marks; // marks are too small to tell what they are made of
};

DottedLetters findLetters(const Bitmap& ink) {
    constexpr int usualGap = 5, smallMark = 40;
    constexpr int lowest = 20;   // lower letters are restored when the page is enlarged
    constexpr int tallest = 200; // what is taller is a photo
    DottedLetters found{blankLike(ink), blankLike(ink)};
    forEachPiece(closedByBlock(ink, usualGap, usualGap), Connectivity::Eight, [&](const FoundComponent& piece) {
        const bool isCut = piece.top == 0 || piece.top + piece.height == ink.height;
        if (piece.pixels < smallMark)
            paint(piece, found.marks);
        else if (piece.height >= lowest && piece.height <= tallest && !isCut && !hasWaist(piece) &&
                 consistsOfDots(ink, piece))
            paint(piece, found.letters);
    });
    return {common(ink, found.letters), common(ink, found.marks)};
}

// Dots stand at equal distances, so that one gap joins many of them at once. The pieces of worn print join one by one.
void joinDots(Bitmap& ink, const DottedLetters& found) {
    constexpr int widestGap = 6, fewest = 30;
    const auto [pixels, all] = countInk(found.letters);
    if (all < fewest) return;
    int64_t before = all;
    for (int gap = 2; gap <= widestGap; ++gap) {
        const int64_t left = countInk(closedByBlock(found.letters, gap, gap)).pieces;
        const int leastShare = gap <= 3 ? 3 : 2; // a third, or half where letters begin to join as well
        if (leastShare * (before - left) >= all && 2 * before >= 5 * left) {
            Bitmap letters = closedByBlock(united(found.letters, found.marks), gap, gap);
            // Strokes end where their last dots do, half a gap too early.
            const Strel& widening = fixedElement(gap == 2 ? FixedElement::Cross3 : FixedElement::Rounded4x4);
            add(ink, pixels >= 3 * all ? dilated(letters, widening) : std::move(letters));
            return;
        }
        before = left;
    }
}

// Parts of the page with dots, and some room around them. They start at whole words.
std::vector<Box> dottedParts(const BitImage& image) {
    constexpr int rows = 32, leastInk = 40, fewest = 30;
    constexpr int denserThanPrint = rows * pixelsPerWord * 3 / 10;
    const int across = wordsForPixels(image.width), down = (image.height + rows - 1) / rows;
    std::vector<InkCount> tiles(size_t(across) * size_t(down));
    const ImageRows page{const_cast<uint8_t*>(image.rows.data()), image.bytesPerRow, image.width, image.height};
    hostara::inFastestForm([&] {
        countWords(page, [&](int x, int y, const InkCount& count) { tiles[size_t(y / rows * across + x)] += count; });
    });

    const auto tilesWith = [&](int pieces, int ink) {
        Bitmap result = Bm_Create(across, down);
        for (int y = 0; y < down; ++y)
            for (int x = 0; x < across; ++x) {
                const InkCount& tile = tiles[size_t(y * across + x)];
                if (tile.pixels >= ink && tile.hasPieces(pieces)) Bm_SetBit(result.row(y), x);
            }
        return result;
    };
    std::vector<Box> parts;
    const Bitmap sure = united(tilesWith(10, leastInk), tilesWith(6, denserThanPrint)); // the larger dots of dark grey
    if (!countInk(sure).pixels) return parts;
    const Bitmap likely = united(tilesWith(6, leastInk), tilesWith(3, denserThanPrint));
    forEachPiece(connectedTo(sure, closedH(likely, 3), FillMode::Connected8), Connectivity::Eight,
                 [&](const FoundComponent& found) {
                     int64_t pieces = 0;
                     for (const IpRun* run = found.runs; run; run = run->next)
                         for (int x = run->first; x <= run->last; ++x)
                             pieces += tiles[size_t(run->row * across + x)].pieces;
                     if (pieces < fewest) return;
                     parts.push_back(
                         {.left = std::max(found.left - 1, 0) * pixelsPerWord,
                          .top = std::max(found.top - 1, 0) * rows,
                          .right = std::min((found.left + found.width + 1) * pixelsPerWord, image.width) - 1,
                          .bottom = std::min((found.top + found.height + 1) * rows, image.height) - 1});
                 });
    return parts;
}

}

std::optional<BitImage> withoutDots(const BitImage& image) {
    if (hostara::dotDistance(image)) return std::nullopt; // the engine joins those of needles
    const std::vector<Box> parts = dottedParts(image);
    if (parts.empty()) return std::nullopt;
    BitImage result = image;
    for (const Box& part : parts) {
        Bitmap ink = inkOf(result, part);
        const Bitmap grounds = clearGrounds(ink, image.xDpi);
        joinDots(ink, findLetters(without(ink, grounds)));
        putInk(ink, part, result);
    }
    if (result.rows == image.rows) return std::nullopt;
    return result;
}
