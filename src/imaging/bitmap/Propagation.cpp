#include "imaging/bitmap/Propagation.h"

#include "host/WideOperations.h"
#include "imaging/PixelWords.h"

#include <vector>

namespace {

// Sweeps settle most pages in two rounds. Winding shapes would cost a round for each turn, so they are finished word by
// word.
constexpr int mostSweeps = 6;

// All pixels of the mask's runs within the word that hold a seed. Seeds lie on the mask.
uint64_t spreadInWord(uint64_t seeds, uint64_t mask) {
    // To the left an addition carries through the run; its own pixels fall to 0 on the way.
    uint64_t filled = seeds | (mask & ~(mask + seeds)), open = mask;
    for (int step = 1; step < pixelsPerWord; step *= 2) {
        filled |= open & filled >> step;
        open &= open >> step;
    }
    return filled;
}

constexpr uint64_t leftmost = uint64_t(1) << 63, rightmost = 1;

// An image as words with a blank border, so that every word has neighbours.
class WordPlane {
public:
    WordPlane(const IpState& state, const ImageRows& image)
        : wordsPerRow(wordsForPixels(image.width) + 2), words(state, size_t(wordsPerRow) * (image.height + 2)) {
        for (int y = 0; y < image.height; ++y) loadRow(image.first + y * image.bytesPerRow, image.width, row(y));
    }
    void store(const ImageRows& image) {
        for (int y = 0; y < image.height; ++y) storeRow(row(y), image.width, image.first + y * image.bytesPerRow);
    }
    uint64_t* row(int y) { return words.data() + size_t(y + 1) * wordsPerRow + 1; }
    uint64_t* all() { return words.data(); }

    const int wordsPerRow;

private:
    IpBuffer<uint64_t> words;
};

class Propagation {
public:
    Propagation(IpState& state, const ImageRows& seed, const ImageRows& maskImage, Spread spread)
        : mask(state, maskImage), filled(state, seed), spread(spread), width(wordsForPixels(seed.width)),
          height(seed.height) {
        for (int y = 0; y < height; ++y)
            for (int i = 0; i < width; ++i) filled.row(y)[i] &= mask.row(y)[i];
    }

    void run() {
        if (spread != Spread::Vertical)
            for (int y = 0; y < height; ++y) spreadInRow(y);
        if (spread == Spread::Horizontal) return;
        for (int sweeps = 0; sweeps < mostSweeps; ++sweeps) {
            bool isDownward = sweeps % 2 == 0;
            bool changed = isDownward ? sweepDown() : sweepUp();
            if (!changed && sweeps > 0) return;
        }
        finishWordByWord();
    }

    void store(const ImageRows& image) { filled.store(image); }

private:
    bool sweepDown() {
        bool changed = false;
        for (int y = 1; y < height; ++y) changed |= growFrom(y - 1, y);
        return changed;
    }

    bool sweepUp() {
        bool changed = false;
        for (int y = height - 2; y >= 0; --y) changed |= growFrom(y + 1, y);
        return changed;
    }

    // What a word receives from the row above or below it.
    uint64_t touchedBy(const uint64_t* neighbour) const {
        if (spread != Spread::Connected8) return *neighbour;
        return *neighbour | *neighbour << 1 | *neighbour >> 1 | neighbour[1] >> 63 | neighbour[-1] << 63;
    }

    bool growFrom(int neighbourRow, int y) {
        const uint64_t *neighbour = filled.row(neighbourRow), *open = mask.row(y);
        uint64_t* row = filled.row(y);
        uint64_t added = 0;
        for (int i = 0; i < width; ++i) {
            uint64_t grown = row[i] | (touchedBy(neighbour + i) & open[i]);
            added |= grown ^ row[i];
            row[i] = grown;
        }
        if (added != 0 && spread != Spread::Vertical) spreadInRow(y);
        return added != 0;
    }

    // To the right word by word with the whole of each, then back to the left for runs that were reached from there.
    void spreadInRow(int y) {
        uint64_t *row = filled.row(y), *open = mask.row(y);
        for (int i = 0; i < width; ++i) {
            uint64_t seeds = row[i] | (row[i - 1] << 63 & open[i]);
            if (seeds != 0 && seeds != open[i]) seeds = spreadInWord(seeds, open[i]);
            row[i] = seeds;
        }
        for (int i = width - 2; i >= 0; --i)
            if (row[i + 1] & leftmost && open[i] & ~row[i] & rightmost)
                row[i] = spreadInWord(row[i] | rightmost, open[i]);
    }

    // Every word that changes has its neighbours looked at again, so the cost follows the ink, not the windings.
    void finishWordByWord() {
        const int above = -filled.wordsPerRow, below = filled.wordsPerRow;
        std::vector<int> waiting;
        for (int y = 0; y < height; ++y)
            for (int i = 0; i < width; ++i)
                if (filled.row(y)[i] != mask.row(y)[i]) waiting.push_back(int(filled.row(y) + i - filled.all()));
        while (!waiting.empty()) {
            int at = waiting.back();
            waiting.pop_back();
            uint64_t *word = filled.all() + at, open = mask.all()[at];
            uint64_t reached = touchedBy(word + above) | touchedBy(word + below);
            if (spread != Spread::Vertical) reached |= word[-1] << 63 | word[1] >> 63;
            uint64_t seeds = *word | (reached & open);
            if (seeds == *word) continue;
            *word = spread == Spread::Vertical ? seeds : spreadInWord(seeds, open);
            for (int row : {above, 0, below})
                for (int column : {-1, 0, 1})
                    if (mask.all()[at + row + column] != filled.all()[at + row + column])
                        waiting.push_back(at + row + column);
        }
    }

    WordPlane mask, filled;
    Spread spread;
    int width, height;
};

}

void propagate(IpState& state, const ImageRows& seed, const ImageRows& mask, const ImageRows& destination,
               Spread spread) {
    hostara::inFastestForm([&] {
        Propagation propagation(state, seed, mask, spread);
        propagation.run();
        propagation.store(destination);
    });
}
