/*
 * Builds small estimates, from a read chunk or from a bare box, with at most one entry in a line.
 * Est_FromChunk sets a line only where the readings share a class, and trusts it by the first
 * reading's score. Est_FromBox has no readings and claims a top and a bottom with less trust. The
 * caller receives a new estimate and has to destroy it.
 */
#include "classify/referencelines/ChunkLines.h"

#include "classify/languages/CharLookups.h"
#include "text/Guess.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"

namespace {

EstEntry* entryAcross(const Box& box, int value, int confidence) {
    EstEntry* entry = Est_NewEntry();
    *entry = {.sum = value, .value = value, .x0 = box.left, .x1 = box.right, .conf = confidence, .count = 1};
    return entry;
}

int trustOf(int score) { return score >= 800 ? EntryTrust::Sure : score >= 600 ? EntryTrust::Good : EntryTrust::Weak; }

// What all readings have in common, or 0.
int commonClass(const SChunk& chunk, int (*classOf)(const char*)) {
    // Measures the others by the first reading, so the chunk must have one; Est_FromChunk checks
    // that beforehand.
    const int first = classOf(readingText(*chunk.guesses));
    const auto isCommon = [=](const Guess& reading) { return classOf(readingText(reading)) == first; };
    return std::ranges::all_of(readingsOf(chunk), isCommon) ? first : 0;
}

}

bool hangsFreely(const Guess& reading) {
    constexpr uint8_t leftAngles = 0xAB, rightAngles = 0xBB;
    return isOneCharacter(reading) && (reading.name[0] == leftAngles || reading.name[0] == rightAngles);
}

Estimate* Est_FromChunk(const SChunk& chunk) {
    if (!chunk.guesses || hangsFreely(*chunk.guesses)) return nullptr;
    // One raised or lowered reading is enough to refuse. This comes before Est_New, so nothing has
    // to be freed.
    for (const Guess& reading : readingsOf(chunk))
        if (reading.marks & (Mark::Raised | Mark::Lowered)) return nullptr;

    Estimate* estimate = Est_New();
    estimate->box = chunk.box;
    const int confidence = trustOf(chunk.guesses->score);
    const auto set = [&](int line, int row) { estimate->lines[line] = entryAcross(chunk.box, row, confidence); };
    const int top = commonClass(chunk, Wd_ShapeClassOfString), bottom = commonClass(chunk, Wd_HeightClassOfString);
    if (top == Shape::TopX) set(RefLine::SmallTop, chunk.box.top);
    if (top == Shape::TopCap) set(RefLine::CapitalTop, chunk.box.top);
    if (bottom == Shape::OnBase) set(RefLine::Base, chunk.box.bottom);
    if (bottom == Shape::Descends) set(RefLine::Descent, chunk.box.bottom);
    return estimate;
}

Estimate* Est_FromBox(const Box& box) {
    Estimate* estimate = Est_New();
    estimate->box = box;
    // A trust of 1 lies below EntryTrust::Weak, so entries from readings outrank this one.
    estimate->lines[RefLine::CapitalTop] = entryAcross(box, box.top, 1);
    estimate->lines[RefLine::Descent] = entryAcross(box, box.bottom, 1);
    return estimate;
}
