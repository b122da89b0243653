/*
 * Codes rows of black runs as fax data, in one or two dimensions as the coding says. A row becomes
 * a list of the columns where its colour changes, and from these come run lengths or differences
 * to the row above. startStrip has to come first, as it sets the blank row that two-dimensional
 * coding starts from, and endStrip last, as it fills up and writes the byte begun. The bits go to
 * the caller's string, which has to outlive the coder.
 */
#include "output/images/RowCoder.h"
#include "pipeline/input/FaxCodes.h"

#include <algorithm>
#include <cstdlib>
#include <utility>
#include <vector>

namespace {

class BitWriter {
public:
    explicit BitWriter(std::string& bytes) : bytes(bytes) {}

    void add(FaxBits bits) {
        // At most 7 bits wait from before; bits already written may remain above them and are cut
        // off by the cast to char.
        waiting = waiting << bits.length | bits.value;
        for (count += bits.length; count >= 8; count -= 8) bytes += char(waiting >> (count - 8));
    }
    // With 3 bits waiting and 12 to come, a single 0 goes in, and the code to come ends at a byte:
    // 3 + 1 + 12 = 16.
    void fillByte(int bitsToCome = 0) { add({0, (8 - (count + bitsToCome) % 8) % 8}); }

private:
    std::string& bytes;
    uint32_t waiting = 0;
    int count = 0; // bits of `waiting` that are not written yet
};

// The columns where a row changes its colour, from white on; behind them the width, as often as coding looks there.
using ColourChanges = std::vector<int>;

ColourChanges blankRow(int width) { return ColourChanges(4, width); }

void findChanges(const RowRuns& ink, int width, ColourChanges& changes) {
    changes.clear();
    // Ink in columns 3 to 5 gives 3 and 6, so white ends at the even places of the list and black
    // at the odd ones. The runs have to come from left to right.
    for (const ColumnSpan& run : ink) changes.insert(changes.end(), {run.first, run.last + 1});
    changes.insert(changes.end(), 4, width);
}

class FaxCoder final : public RowCoder {
public:
    FaxCoder(int coding, int width, std::string& coded) : coding(coding), width(width), bits(coded) {}

    void startStrip() override {
        above = blankRow(width);
        if (coding == ImageCoding::FaxOneDimensional || coding == ImageCoding::FaxLineEndsAtBytes) addLineEnd();
    }

    void addRow(const RowRuns& ink) override {
        findChanges(ink, width, changes);
        if (coding == ImageCoding::FaxTwoDimensional) {
            addTwoDimensional();
            std::swap(above, changes);
            return;
        }
        addOneDimensional();
        if (coding == ImageCoding::FaxRowsAtBytes)
            bits.fillByte();
        else
            addLineEnd();
    }

    void endStrip() override {
        if (coding == ImageCoding::FaxTwoDimensional) {
            bits.add(faxLineEnd);
            bits.add(faxLineEnd);
        }
        bits.fillByte();
    }

private:
    void addLineEnd() {
        if (coding == ImageCoding::FaxLineEndsAtBytes) bits.fillByte(faxLineEnd.length);
        bits.add(faxLineEnd);
    }

    void addRun(bool isBlack, int length) {
        for (; length >= longestFaxRun; length -= longestFaxRun) bits.add(faxBits(isBlack, longestFaxRun));
        // If the shortest make-up run is 64, a run of 200 becomes 192 and 8, and one of 128 still
        // gets the code for 0 behind it.
        if (length >= shortestMakeUpRun) bits.add(faxBits(isBlack, length / shortestMakeUpRun * shortestMakeUpRun));
        bits.add(faxBits(isBlack, length % shortestMakeUpRun));
    }

    void addOneDimensional() {
        // Rows begin with white, so one with ink in column 0 gets a white run of length 0 first.
        bool isBlack = false;
        for (int column = 0, next = 0; column < width; isBlack = !isBlack) {
            const int change = changes[size_t(next++)];
            addRun(isBlack, change - column);
            column = change;
        }
    }

    void addTwoDimensional() {
        constexpr int farthest = 3;
        bool isBlack = false;
        size_t next = 0, nextAbove = 0; // the changes that end the colour at hand, here and above
        // Begins before the row, so that a change above in column 0 isn't skipped.
        for (int column = -1; column < width;) {
            while (above[nextAbove] <= column && above[nextAbove] < width) nextAbove += 2;
            const int change = changes[next], changeAbove = above[nextAbove];
            // The run above ends before the colour here does: with 3 and 6 above and 10 here,
            // coding moves on to 6 and keeps the colour.
            if (above[nextAbove + 1] < change) {
                bits.add(faxBits(FaxMode{FaxMode::Pass}));
                column = above[nextAbove + 1];
            } else if (std::abs(change - changeAbove) <= farthest) {
                bits.add(faxBits(FaxMode{FaxMode::Vertical, change - changeAbove}));
                column = change;
                isBlack = !isBlack;
                next++;
                // The colour has turned, so the place above has to turn to the other kind of
                // change. It goes one back, as that change may still lie ahead; the loop at the
                // top skips it if not.
                nextAbove = nextAbove ? nextAbove - 1 : 1;
            } else {
                bits.add(faxBits(FaxMode{FaxMode::Horizontal}));
                addRun(isBlack, change - std::max(column, 0));
                addRun(!isBlack, changes[next + 1] - change);
                column = changes[next + 1];
                next += 2;
            }
        }
    }

    const int coding, width;
    BitWriter bits;
    ColourChanges changes, above;
};

}

std::unique_ptr<RowCoder> newFaxCoder(int coding, int width, std::string& coded) {
    return std::make_unique<FaxCoder>(coding, width, coded);
}
