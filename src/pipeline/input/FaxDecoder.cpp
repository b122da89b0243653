// Page images in the codings of ITU-T T.4 and T.6.

#include "imaging/bitmap/BitRow.h"
#include "pipeline/input/FaxCodes.h"
#include "pipeline/input/FaxInput.h"
#include "pipeline/input/ImageKind.h"
#include "pipeline/input/RowReader.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace {

constexpr int zerosOfLineEnd = 11; // at least; a one follows

// Row also reports a finished run. Dry means that bits are missing and the row must be tried
// again. Damaged can be overcome at the next end-of-line code, Hopeless ends the image even where
// there are such codes.
enum class Decoded { Row, LineEnd, Dry, Damaged, Hopeless };

// The columns where a row changes its colour, from white on; rising.
class ColourChanges {
public:
    // Each change flips the colour and a row begins white, so an odd count means black.
    bool isBlack() const { return columns.size() % 2; }
    // Both branches alter the count by one, so the colour flips in either case and the columns
    // stay strictly rising. A row that begins black has its first change at 0.
    void add(int column) {
        if (!columns.empty() && columns.back() == column)
            columns.pop_back(); // a run without pixels
        else
            columns.push_back(column);
    }
    // The first change to the other colour after a column, and the one after that
    std::pair<int, int> nextTwo(int after, bool isBlack, int width) const {
        // The search is for columns strictly greater, which is why a row starts at -1: a change at
        // column 0 is then still found.
        size_t next = std::upper_bound(columns.begin(), columns.end(), after) - columns.begin();
        // Changes at even places turn to black, those at odd ones to white. With changes at 3 and
        // 7, a white position at 3 finds 7 first, skips it because it turns to white, and gets the
        // width twice.
        next += next % 2 != isBlack;
        const auto at = [&](size_t i) { return i < columns.size() ? columns[i] : width; };
        return {at(next), at(next + 1)};
    }
    // Only sets bits, so the row must be cleared before. A last change without a partner runs to
    // the edge; if it stands at the width itself, as in a white row, its range is empty.
    void paint(uint8_t* row, int width) const {
        for (size_t i = 0; i < columns.size(); i += 2)
            Bm_SetBitRange(row, columns[i], (i + 1 < columns.size() ? columns[i + 1] : width) - 1);
    }
    void clear() { columns.clear(); }

private:
    std::vector<int> columns;
};

class FaxRows final : public RowReader {
public:
    FaxRows(int kind, int width, int mostBadRows, bool lowBitFirst)
        : kind(kind), width(width), mostBadRows(mostBadRows), input(longestRowBytes(width), lowBitFirst) {}

    RowEnd readRow(std::span<uint8_t> row, int&, const IoCallbacks& io) override;

    // The new strip begins at fresh bytes, with a white row above it. The count of bad rows goes
    // on, so its limit holds for the whole image.
    void startStrip() override {
        input.clear();
        reference.clear();
        search = {};
        isOneDimensional = true;
    }

private:
    // Looking for an end-of-line code, perhaps through several calls
    struct Search {
        bool isOn, afterDamage, atTag;
        int zeros;
    };

    // Serves both as the amount of one read and as the limit for a coded row. A width of 1728
    // gives (22464 + 33) / 8 = 2812 bytes.
    static int longestRowBytes(int width) { return (width * longestFaxCode + 33) / 8; }
    // Ends rows whose codes go on without moving the column, such as endless runs of length 0.
    bool isTooLong() const { return input.bitsOfRow() > size_t(longestRowBytes(width)) * 8; }
    bool hasLineEnds() const { return kind != ImageKind::FaxRowsAtBytes && kind != ImageKind::FaxTwoDimensional; }

    bool findLineEnd();
    Decoded decodeRow();
    Decoded decodeOneDimensional();
    Decoded decodeTwoDimensional();
    Decoded decodeRun(bool isBlack, int& column);
    void finishRow();

    int kind, width, mostBadRows, badRows = 0;
    FaxInput input;
    // lastRow is a copy for painting and outlives a strip, while reference is the row above for
    // two-dimensional codes and is cleared with each strip.
    ColourChanges current, lastRow, reference;
    bool isOneDimensional = true; // the next row of a tagged image
    Search search{};
};

// A row that runs dry is decoded again from its first bit at the next call, so nothing of it is
// kept in the caller's row or byte count. A search for a line end, by contrast, goes on where it
// stopped.
RowEnd FaxRows::readRow(std::span<uint8_t> row, int&, const IoCallbacks& io) {
    input.open(io);
    for (;;) {
        if (search.isOn) {
            if (!findLineEnd()) return RowEnd::Waiting;
            input.startRow();
            // After damage the line end only marks where the next row starts. This call leaves the
            // loop without finishRow, so the last good row is painted once more.
            if (std::exchange(search, {}).afterDamage) break;
        }
        const Decoded result = decodeRow();
        if (result == Decoded::Row) {
            finishRow();
            break;
        }
        // Without line ends in the coding, eleven zeros at the start of a row close the page.
        // Going back to them makes later calls stop here as well.
        const bool isPageEnd = result == Decoded::LineEnd && kind == ImageKind::FaxTwoDimensional;
        if (result == Decoded::Dry || isPageEnd) {
            input.returnToRowStart();
            return RowEnd::Waiting;
        }
        const bool isDamaged = result == Decoded::Damaged;
        if (result == Decoded::Hopeless || (isDamaged && (!hasLineEnds() || ++badRows > mostBadRows)))
            return RowEnd::Bad;
        search = {.isOn = true, .afterDamage = isDamaged};
    }
    std::fill(row.begin(), row.end(), 0);
    lastRow.paint(row.data(), width);
    return RowEnd::Complete;
}

// After damage a tagged image goes on with a row that needs no other.
bool FaxRows::findLineEnd() {
    for (int bit; (bit = input.takeBit()) >= 0;) {
        // Bits passed over are not needed again. Forgetting them now and then keeps the buffer
        // small during a long search.
        if (isTooLong()) input.startRow();
        if (search.atTag) {
            search.atTag = false;
            isOneDimensional = bit;
            if (isOneDimensional || !search.afterDamage) return true;
        } else if (!bit) {
            search.zeros++;
        } else {
            // More zeros than needed are accepted as filling before the one.
            const bool isFound = search.zeros >= zerosOfLineEnd;
            search.zeros = 0;
            if (isFound && kind != ImageKind::FaxTagged) return true;
            search.atTag = isFound;
        }
    }
    return false;
}

Decoded FaxRows::decodeRow() {
    current.clear();
    // No run or mode code begins with so many zeros. Since peek also gives zeros for bits that
    // have not come, has must tell the two cases apart.
    if (input.peek(zerosOfLineEnd) == 0) return input.has(zerosOfLineEnd) ? Decoded::LineEnd : Decoded::Dry;
    const bool isReferring =
        kind == ImageKind::FaxTwoDimensional || (kind == ImageKind::FaxTagged && !isOneDimensional);
    return isReferring ? decodeTwoDimensional() : decodeOneDimensional();
}

Decoded FaxRows::decodeOneDimensional() {
    for (int column = 0; column < width;) {
        const Decoded result = decodeRun(current.isBlack(), column);
        if (result != Decoded::Row) return result;
        current.add(column);
    }
    return Decoded::Row;
}

Decoded FaxRows::decodeTwoDimensional() {
    for (int column = -1; column < width;) {
        const auto [mode, length] = faxMode(input.peek(longestFaxMode));
        if (!input.has(length)) return Decoded::Dry;
        // An invalid code is left in the input, so that its zeros still count when the search for
        // a line end begins.
        if (mode.kind != FaxMode::Invalid) input.take(length);
        const auto [changeAbove, changeAfter] = reference.nextTwo(column, current.isBlack(), width);
        switch (mode.kind) {
        case FaxMode::Invalid: return Decoded::Damaged;
        // No change is added: the colour goes on below both changes of the row above.
        case FaxMode::Pass: column = changeAfter; break;
        case FaxMode::Vertical:
            // The new change may not lie left of the present column or of the edge.
            if (changeAbove + mode.offset < std::max(column, 0)) return Decoded::Hopeless;
            column = changeAbove + mode.offset;
            if (column > width) return Decoded::Damaged;
            current.add(column);
            break;
        case FaxMode::Horizontal:
            column = std::max(column, 0);
            for (int run = 0; run < 2; run++) {
                const Decoded result = decodeRun(current.isBlack(), column);
                if (result != Decoded::Row) return result;
                current.add(column);
            }
        }
        if (isTooLong()) return Decoded::Damaged;
    }
    return Decoded::Row;
}

// Moves the column to the end of the run. What is no code stays: it may be the end-of-line code of a row cut short.
Decoded FaxRows::decodeRun(bool isBlack, int& column) {
    for (;;) {
        const FaxCode& code = faxCode(isBlack, input.peek(longestFaxCode));
        if (!input.has(code.length ? code.length : longestFaxCode)) return Decoded::Dry;
        input.take(code.length);
        column += code.run;
        if (code.length == 0 || column > width || isTooLong()) return Decoded::Damaged;
        if (code.run < shortestMakeUpRun) return Decoded::Row;
    }
}

void FaxRows::finishRow() {
    if (kind == ImageKind::FaxRowsAtBytes)
        input.startRowAtByte();
    else
        input.startRow();
    // The copy must come before the swap, which leaves the older row in current until decodeRow
    // clears it.
    lastRow = current;
    std::swap(reference, current);
}

}

std::unique_ptr<RowReader> Fax_Begin(int kind, int width, int mostBadRows, bool lowBitFirst) {
    return std::make_unique<FaxRows>(kind, width, mostBadRows, lowBitFirst);
}
