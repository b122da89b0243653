/*
 * Combines rectangles of pixels with any two-input function, and blanks the ends of rows. The
 * rectangle is clipped in pixels and then counted in bits, so one loop serves every depth. Each
 * row is loaded into word buffers with its first pixel in the top bit, combined there, and shifted
 * back to its column on storing. Since source and destination spans are both aligned in this way,
 * their columns need not match.
 */
#include "imaging/bitmap/RectangleRasterOperation.h"

#include "host/WideOperations.h"
#include "imaging/PixelWords.h"

#include <algorithm>

namespace {

// Clips one direction: positions in both images, the length, and where both images end.
void clip(int& position, int& sourcePosition, int& length, int end, int sourceEnd) {
    // Both positions advance by the larger overhang: position -2, source position 5, length 10 and
    // ends 6 and 20 become 0, 7 and 6. The length may come out as 0 or less, which the caller has
    // to test.
    int cut = std::max({-position, -sourcePosition, 0});
    position += cut;
    sourcePosition += cut;
    length = std::min({length - cut, end - position, sourceEnd - sourcePosition});
}

// Count pixels of a row from any column on, the first in the top bit of the first word. One word of room more is
// needed.
void loadSpan(const uint8_t* row, int column, int count, uint64_t* words) {
    int shift = column % 8;
    // Loading starts at a byte, so up to 7 pixels too many come first. For column 3 and 64 pixels
    // that makes 67, hence the second word.
    loadRow(row + column / 8, shift + count, words);
    // Without this return the loop would shift by a whole word, which is undefined.
    if (shift == 0) return;
    int wordCount = wordsForPixels(shift + count);
    for (int i = 0; i + 1 < wordCount; ++i) words[i] = words[i] << shift | words[i + 1] >> (pixelsPerWord - shift);
    words[wordCount - 1] <<= shift;
}

// Leaves the pixels around the span as they are. Changes the words.
void storeSpan(uint64_t* words, int count, uint8_t* row, int column) {
    int shift = column % 8, wordCount = wordsForPixels(shift + count);
    uint8_t* first = row + column / 8;
    uint8_t* last = row + (column + count - 1) / 8;
    // The neighbours that share the span's first and last byte are kept aside and put back after
    // storing. A shift of 3 keeps the top 3 bits of the first byte; a span that ends at column 9
    // keeps the low 6 of the last.
    uint8_t beforeSpan = *first & ~(0xFF >> shift), afterSpan = *last & (0x7F >> (column + count - 1) % 8);
    if (shift != 0) {
        // A word gained only through the shift holds nothing of the span yet, so its old content
        // must go before bits move in.
        if (wordCount > wordsForPixels(count)) words[wordCount - 1] = 0;
        // From the last word to the first, since each takes bits from the word before it, which
        // must still be unshifted.
        for (int i = wordCount - 1; i > 0; --i) words[i] = words[i] >> shift | words[i - 1] << (pixelsPerWord - shift);
        words[0] >>= shift;
    }
    storeRow(words, shift + count, first);
    *first |= beforeSpan;
    *last |= afterSpan;
}

uint64_t allOrNone(int code, int bit) { return code >> bit & 1 ? ~uint64_t(0) : 0; }

}

int Ip_RasterOp(IpState& state, const ImagePart& part, int code, const ImageRows* source, Point sourceStart,
                int depth) {
    if (depth != 1 && depth != 2 && depth != 4 && depth != 8 && depth != 16) return IpResult::BadDepth;
    const ImageRows &destination = part.image, &limits = source ? *source : destination;
    int x = part.box.left, y = part.box.top, w = part.box.right - x + 1, h = part.box.bottom - y + 1;
    int sourceX = source ? sourceStart.x : x, sourceY = source ? sourceStart.y : y;
    clip(x, sourceX, w, destination.width, limits.width);
    clip(y, sourceY, h, destination.height, limits.height);
    if (w <= 0 || h <= 0) return IpResult::Done;
    // From here on positions and lengths are bits, no longer pixels.
    x *= depth, sourceX *= depth, w *= depth;

    int wordCount = wordsForPixels(w);
    IpBuffer<uint64_t> from(state, wordCount + 1), to(state, wordCount + 1);
    if (code >= RasterFunction::InkAsSource) std::fill(from.begin(), from.end(), ~uint64_t(0));
    // Each result bit of the code becomes a whole word of ones or zeros. Xor is 12, bits 3 and 2:
    // ink where just one of the two images has it.
    uint64_t bothInk = allOrNone(code, 4), sourceInk = allOrNone(code, 3), destinationInk = allOrNone(code, 2),
             bothBlank = allOrNone(code, 1);
    // Within one image, rows that are still to be read must not be written yet.
    bool isUpward = source && source->first == destination.first && y > sourceY;
    hostara::inFastestForm([&] {
        for (int i = 0; i < h; ++i) {
            int row = isUpward ? h - 1 - i : i;
            uint8_t* target = destination.first + (y + row) * destination.bytesPerRow;
            // The row is in the buffers before any of it is written, so an overlap within one row
            // does no harm; only the order of rows matters.
            if (source) loadSpan(source->first + (sourceY + row) * source->bytesPerRow, sourceX, w, from.data());
            if (code == RasterFunction::Copy) {
                storeSpan(from.data(), w, target, x);
                continue;
            }
            loadSpan(target, x, w, to.data());
            for (int j = 0; j < wordCount; ++j) {
                uint64_t s = from[j], d = to[j];
                // Every pixel falls into exactly one of the four cases, and the mask of that case
                // gives its result, 64 bits at a time.
                to[j] = (s & ((d & bothInk) | (~d & sourceInk))) | (~s & ((d & destinationInk) | (~d & bothBlank)));
            }
            storeSpan(to.data(), w, target, x);
        }
    });
    return IpResult::Done;
}

// Each row needs its last 32-bit word in full, as it is read and written whole. For a width of 35
// at depth 1 that word starts at byte 4, and its top 3 bits stay. A row that fills its last word
// returns early, which also avoids a shift by 32.
int Ip_MaskRowEnds(const ImageRows& image, int depth) {
    if (depth != 1 && depth != 2 && depth != 4 && depth != 8) return IpResult::BadArgument;
    int usedBits = image.width * depth % 32;
    if (image.width <= 0 || usedBits == 0) return IpResult::Done;
    ptrdiff_t lastWord = ptrdiff_t(image.width) * depth / 32 * 4;
    for (int y = 0; y < image.height; ++y) {
        uint8_t* end = image.first + y * image.bytesPerRow + lastWord;
        storePixels32(end, loadPixels32(end) & ~uint32_t(0) << (32 - usedBits));
    }
    return IpResult::Done;
}
