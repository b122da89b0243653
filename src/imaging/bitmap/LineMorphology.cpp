/*
 * Erodes, dilates, opens and closes with straight lines. The horizontal operations go through
 * changeRows, which loads a row into a LineRow, joins it with shifted copies of itself and stores
 * it, so a row is read in full before it is overwritten. The vertical ones hand a line element to
 * the general morphology.
 */
#include "imaging/bitmap/LineMorphology.h"

#include "host/WideOperations.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/Morphology.h"
#include "imaging/bitmap/RowLines.h"
#include "imaging/bitmap/StructuringElement.h"

namespace {

// What an erosion by n pixels looks at.
LineReach erosionReach(int n) {
    // The formula below would give {0, 1} here, the right neighbour instead of the left one.
    // Either way left and right add up to n - 1: n = 4 gives {1, 2}.
    if (n == 2) return {1, 0};
    return {(n - 1) / 2, n / 2};
}

// Changes each row by itself, with lines of at most the longest length.
template<class Change> int changeRows(const Bitmap& source, Bitmap& destination, int n, Change change) {
    if (n <= 1) {
        if (source.data != destination.data) Bm_CopyWords(source, destination);
        return 0;
    }
    LineReach reach = erosionReach(std::min(n, LineRow::longestLine));
    LineRow row(Ip_State(), source.width);
    // Only the part that both images have is written; further rows of the destination keep their
    // content.
    int width = std::min(source.width, destination.width), height = std::min(source.height, destination.height);
    hostara::inFastestForm([&] {
        for (int y = 0; y < height; ++y) {
            row.load(source.row(y));
            change(row, reach);
            row.store(destination.row(y), width);
        }
    });
    return 0;
}

}

int Bm_ErodeLineH(const Bitmap& source, Bitmap& destination, int n) {
    return changeRows(source, destination, n, [](LineRow& row, LineReach reach) { row.join(reach, Join::And); });
}

int Bm_DilateLineH(const Bitmap& source, Bitmap& destination, int n, bool oneSided) {
    return changeRows(source, destination, n, [oneSided](LineRow& row, LineReach reach) {
        // For n = 4 the mirrored reach is {2, 1}, which turns the run 10 to 12 into 9 to 14.
        // One-sided it is {0, 3}, which gives 7 to 12.
        row.join(oneSided ? LineReach{0, reach.left + reach.right} : mirrored(reach), Join::Or);
    });
}

int Bm_OpenLineH(const Bitmap& source, Bitmap& destination, int n) {
    return changeRows(source, destination, n, [](LineRow& row, LineReach reach) {
        row.join(reach, Join::And);
        // The mirrored reach puts surviving runs back in place: with n = 4, the run 10 to 13
        // shrinks to pixel 11 and grows back to 10 to 13, while a run of 3 vanishes.
        row.join(mirrored(reach), Join::Or);
    });
}

int Bm_CloseLineH(const Bitmap& source, Bitmap& destination, int n) {
    return changeRows(source, destination, n, [](LineRow& row, LineReach reach) {
        row.join(mirrored(reach), Join::Or);
        row.join(reach, Join::And);
    });
}

int Bm_ErodeLineV(const Bitmap& source, Bitmap& destination, int length) {
    return Bm_ErodeStrel(source, destination, Bm_VerticalLine(length));
}

int Bm_DilateLineV(const Bitmap& source, Bitmap& destination, int length) {
    return Bm_DilateStrel(source, destination, Bm_VerticalLine(length));
}

int Bm_OpenLineV(const Bitmap& source, Bitmap& destination, int length) {
    return Bm_Open(source, destination, Bm_VerticalLine(length));
}

int Bm_CloseLineV(const Bitmap& source, Bitmap& destination, int length) {
    return Bm_Close(source, destination, Bm_VerticalLine(length));
}
