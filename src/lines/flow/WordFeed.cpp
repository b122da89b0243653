/*
 * Turns groups of fragments into words that are handed out one at a time. Ln_NewLineWithWordchunk
 * builds a line from one group, cuts it into words and files it in a list of raw lines ordered by
 * bottom edge; Wc_NextWord takes the first line off that list and then walks along its words. When
 * the list runs empty the source is called for more, and flat lines and dot screens are dropped
 * before a word is taken from them. The state lives in the feed of the current run, apart from the
 * cursor nextToTake().
 */
#include "lines/flow/WordFeed.h"

#include "engine/EngineState.h"
#include "engine/RegionObject.h"
#include "engine/Rulings.h"
#include "fragments/PageLimits.h"
#include "imaging/Median.h"
#include "imaging/rects/BoxSize.h"
#include "lines/cutting/WordCutting.h"
#include "lines/flow/Lines.h"
#include "lines/flow/RecognitionRun.h"
#include "text/PendingWords.h"
#include "text/Ranges.h"
#include "text/Words.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

namespace {

WordFeed& feed() { return currentRun().feed; }

// One close neighbour of text size is enough. Boxes that overlap give a negative gap, which counts
// as close.
bool isBesideText(const WordChunk& word) {
    const int limit = pageLimits().closeGap;
    const WordChunk *left = word.prev, *right = word.next;
    return (left && left->wordFlags & Word::TextSized && word.box.left - left->box.right < limit) ||
           (right && right->wordFlags & Word::TextSized && right->box.left - word.box.right < limit);
}

// The lowest bottom is kept for one region at a time, so it starts again from 0 when the region
// changes. sourceOwesRows relies on this.
void noteDelivery(const TextLine& line) {
    const int region = line.firstWord->region;
    if (region != feed().sourceRegion) feed().deliveredBottom = 0;
    feed().sourceRegion = region;
    feed().deliveredBottom = std::max(feed().deliveredBottom, line.box.bottom);
}

// The size of the dots, where the line is a row of dozens of them; else 0. They are all alike, and smaller than any
// type.
int sizeOfDots(const TextLine& line) {
    constexpr int fewest = 40;
    std::vector<Box> boxes;
    for (const WordChunk& word : wordsOf(line))
        for (const ScanFragment* piece = word.fragments; piece; piece = piece->next) boxes.push_back(piece->box);
    const int count = int(boxes.size()), size = count < fewest ? 0 : medianOf(boxes, Box_Height);
    // Dots may be at most twice as high as the smallest text, and the line at most one and a half
    // times as high as a dot: with dots of 4 the line may measure 6, but not 7.
    if (size > 2 * pageLimits().smallestTextHeight || 2 * Box_Height(line.box) > 3 * size) return 0;
    const auto isAlike = [=](const Box& box) {
        // Width and height may each be off by a quarter of the size plus one: by 2 for a size of
        // 4, by 4 for a size of 12.
        return 4 * std::max(std::abs(Box_Width(box) - size), std::abs(Box_Height(box) - size)) <= size + 4;
    };
    return 2 * std::ranges::count_if(boxes, isAlike) >= count ? size : 0;
}

// Leaders and lines to write on stand apart. Rows of dots that begin close below each other are a coarse screen.
bool isOfScreen(const TextLine& line) {
    const int size = sizeOfDots(line);
    if (!size) return false;
    // The top is stored whatever the answer, so the first row of a screen stays but serves as the
    // measure for the second. Rows of dots 4 high must begin within 12 of each other.
    const int above = std::exchange(feed().lastRowOfDots, line.box.top);
    return std::abs(line.box.top - above) <= 3 * size;
}

void dropLinesWithoutText() {
    for (TextLine* line = feed().rawLines; line;) {
        // Read before the line goes, since unlinking clears its links and freeing ends it.
        TextLine* next = line->next;
        const bool isFlat = line->box.bottom - line->box.top < pageLimits().smallestTextHeight;
        if (!line->groupStats.isRowOfSigns && (isFlat || isOfScreen(*line))) {
            currentRun().lost(line->box, isFlat ? "flat" : "dots");
            Ln_UnlinkRawLine(line);
            Ln_FreeLineWithWords(line);
        }
        line = next;
    }
}

void askSource() {
    feed().sourceAnswer = feed().source();
    // Done after the source has run, because its deliveries set sourceRegion. With 0 here, the
    // next line counts as the start of a region, and sourceOwesRows judges the ended one by its
    // WordTaken flag.
    if (feed().sourceAnswer == Supply::RegionEnd) feed().sourceRegion = 0;
    feed().sourceIsFinished = feed().sourceAnswer == Supply::PageEnd;
    dropLinesWithoutText();
}

// An answer other than Delivered is held back until the raw lines that came with it are used up.
// It is then reported once and reset, so the next call asks the source again. A delivery whose
// lines were all dropped just leads to another question.
Supply nextRawLine(TextLine*& line) {
    while (!feed().rawLines) {
        if (feed().sourceAnswer != Supply::Delivered) return std::exchange(feed().sourceAnswer, Supply::Delivered);
        askSource();
    }
    line = feed().rawLines;
    Ln_UnlinkRawLine(line);
    ++feed().rawLinesTaken;
    return Supply::Delivered;
}

// Whether rows of the region above this one are still to come from the source.
bool sourceOwesRows(int region, int row) {
    if (feed().sourceIsFinished) return false;
    // The region now being delivered owes rows until a line has reached down to the row: with a
    // deliveredBottom of 300, row 320 is owed and row 300 is not. Another region owes them as long
    // as no word of it was taken.
    if (region == feed().sourceRegion) return feed().deliveredBottom < row;
    const RegionObject* object = Obj_At(region);
    return object && !(object->flags & ObjectFlag::WordTaken);
}

bool hasWordAbove(const WordChunk* word, int region, int row) {
    for (; word; word = word->next) {
        if (word->region == region && word->box.top < row) return true;
    }
    return false;
}

// The WordTaken flag set here is what sourceOwesRows reads for regions other than the current one.
void noteRegion(WordChunk& word) {
    RegionObject* region = Obj_At(word.region);
    if (!region) return;
    region->flags |= ObjectFlag::WordTaken;
    if (Eng_IsOutsideBand(region->outline.box)) word.wordFlags |= Word::OutsideBand;
}

} // namespace

int Wc_MaxBottomSeen() { return feed().maxBottom; }

int Wc_RawLinesTaken() { return feed().rawLinesTaken; }

TextLine* Ln_FirstRawLine() { return feed().rawLines; }

void Ln_UnlinkRawLine(TextLine* line) {
    if (line->next) line->next->prev = line->prev;
    if (line->prev)
        line->prev->next = line->next;
    else if (feed().rawLines == line)
        feed().rawLines = line->next;
    // With its links cleared, a line that is unlinked a second time leaves the list as it is.
    line->next = line->prev = nullptr;
}

void Ln_InsertRawLine(TextLine* line) {
    // Joining comes before the search, so that the place is found by the bottom edge the line has
    // afterwards.
    if (!(line->flags & LineFlag::WholeGroup)) Ln_JoinSideways(*line);
    TextLine* before = nullptr;
    TextLine* after = feed().rawLines;
    // The order is by rising bottom edge. A line with the same bottom as others goes in front of
    // them: 120 put into 100, 120, 120 becomes the second.
    while (after && after->box.bottom < line->box.bottom) {
        before = after;
        after = after->next;
    }
    line->prev = before;
    line->next = after;
    if (after) after->prev = line;
    (before ? before->next : feed().rawLines) = line;
}

void Ln_NewLineWithWordchunk(ScanFragment* fragments, bool whole, const GroupStats* stats, int partOf) {
    if (!fragments) return;
    WordChunk* word = Wc_New(fragments);
    TextLine* line = Ln_New();
    line->firstWord = line->lastWord = word;
    word->line = line;
    line->partOf = partOf;
    if (stats) line->groupStats = *stats;
    // This assignment replaces all flags, so it must stand before the next one, which adds to
    // them.
    if (whole) line->flags = LineFlag::WholeGroup;
    if (!stats) line->flags |= LineFlag::FoundBySizes;
    // Letters of the line above help in cutting only within a region. The test must precede
    // noteDelivery, which makes both regions equal.
    if (word->region != feed().sourceRegion) feed().above.letters.clear();
    Ln_CutWords(*line, &feed().above);
    Ln_AdoptWords(line);
    noteDelivery(*line);
    Ln_InsertRawLine(line);
    // Starts from line->firstWord and not from the word made above, since the line has been cut
    // since then.
    for (word = line->firstWord; word; word = word->next) {
        if (isBesideText(*word)) word->wordFlags |= Word::BesideText;
    }
}

Supply Wc_NextWord(WordChunk*& word) {
    word = nullptr;
    // A line that turns out to have no words leaves the cursor null, and the loop goes on to the
    // next line.
    while (!nextToTake()) {
        TextLine* line = nullptr;
        if (const Supply code = nextRawLine(line); code != Supply::Delivered) {
            if (code == Supply::PageEnd) feed().maxBottom = 0;
            return code;
        }
        nextToTake() = line->firstWord;
    }
    word = nextToTake();
    nextToTake() = word->next;
    word->nextPending = word->prevPending = nullptr;
    word->sequence = Eng_GetState(State::WordsTaken);
    feed().maxBottom = std::max(feed().maxBottom, word->box.bottom);
    noteRegion(*word);
    return Supply::Delivered;
}

// Looks in three places: what the source still owes, the rest of the line being taken, and the
// waiting raw lines. The second needs its own look because that line has already left the list.
bool Wc_FeedHasWordBefore(int region, int row) {
    if (sourceOwesRows(region, row) || hasWordAbove(nextToTake(), region, row)) return true;
    for (const TextLine* line = feed().rawLines; line; line = line->next) {
        if (hasWordAbove(line->firstWord, region, row)) return true;
    }
    return false;
}
