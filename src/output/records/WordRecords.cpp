/*
 * Turns a word into records and characters of the output. The box of a word, or its leader, goes
 * out as a single record, while its characters go out chunk by chunk, with box and confidence
 * ahead of each. Markers around raised and lowered stretches are tracked by an object that lives
 * for one call of sendCharacters, so no stretch runs on into the next word.
 */
#include "imaging/rects/BoxSize.h"
#include "output/records/PageItemRecords.h"
#include "output/records/PageRecordReceiver.h"
#include "output/records/PixelsToTenths.h"
#include "text/ActiveChars.h"
#include "text/Ranges.h"
#include "text/Signs.h"

#include <algorithm>

namespace {

// Raised and lowered characters stand between two markers each.
class Shifts {
public:
    // Closes the shift that is still open before it opens the other: from raised to lowered it
    // sends S, then B. Without a change it sends nothing.
    void change(bool lowered, bool raised) {
        if (lowered != isLowered_) {
            if (lowered && isRaised_) toggle('S', isRaised_);
            toggle('B', isLowered_);
        }
        if (raised != isRaised_) {
            if (raised && isLowered_) toggle('B', isLowered_);
            toggle('S', isRaised_);
        }
    }

private:
    static void toggle(char marker, bool& isOn) {
        // The same letter opens and closes a stretch, so the flag has to flip with each marker
        // sent.
        ReceiveTavoRecord(Record::Marker{marker, {}});
        isOn = !isOn;
    }
    bool isLowered_ = false, isRaised_ = false;
};

void sendBoxAndConfidence(const Box& box, int confidence) {
    constexpr int highestSent = 999;
    ReceiveTavoRecord(Record::CharacterBox{box});
    ReceiveTavoRecord(Record::Confidence{std::min(confidence, highestSent)});
}

void sendCharacter(uint8_t code) {
    // A soft hyphen becomes a marker, and a filler becomes nothing, although its box and
    // confidence have gone out by then.
    if (code == Sign::SoftHyphen)
        ReceiveTavoRecord(Record::Marker{'H', {}});
    else if (code != CharCode::WordFiller)
        Out_AddChar(code);
}

// A mark outranks the code that was read. The square is tested first, so it wins where several
// marks are set.
uint8_t writtenCode(uint8_t code, const Guess& reading) {
    if (reading.marks & Mark::Square) return Sign::SquareBullet;
    if (reading.marks & Mark::CheckBox) return Sign::CheckBox;
    return reading.marks & Mark::TickedBox ? uint8_t(Sign::TickedBox) : code;
}

void sendReading(const SChunk& chunk, const Guess& reading, bool marksWeakOnes, int leastConfidence) {
    // The name ends at a zero byte. If it holds two codes, both go out with the same box and
    // score.
    for (const uint8_t* code = reading.name; *code; code++) {
        if (marksWeakOnes && reading.score < leastConfidence) ReceiveTavoRecord(Record::Marker{'Q', {}});
        sendBoxAndConfidence(chunk.box, reading.score);
        sendCharacter(writtenCode(*code, reading));
    }
}

} // namespace

int sentConfidence(const WordChunk& word) { return std::clamp(word.confidence, 1, 998); }

bool hasReading(const WordChunk& word) {
    return std::ranges::any_of(chunksOf(word), [](const SChunk& chunk) { return chunk.guesses; });
}

void sendWordBox(const WordChunk& word, const WordOptions& options) {
    // For a drop capital the bottom of its own box serves as the baseline, not the base row of the
    // word.
    const int baseline = word.passFlags & Pass::DropCapital ? word.box.bottom : word.baseRow;
    ReceiveTavoRecord(Record::WordBox{.box = options.boxesInPixels ? word.box : tenthsOf(word.box),
                                      .baseline = options.boxesInPixels ? baseline : tenthsDown(baseline),
                                      .isLeader = (word.wordFlags & Word::Leader) != 0});
}

void sendLeader(const WordChunk& word, int itemNumber) {
    // The first code of the first chunk decides; a word without chunks, guess or name gets a full
    // stop.
    const Guess* reading = word.schunks ? word.schunks->guesses : nullptr;
    const char character = reading && reading->name[0] ? char(reading->name[0]) : '.';
    ReceiveTavoRecord(Record::Leader{.text = std::string(1, character),
                                     .left = tenthsAcross(word.box.left),
                                     .width = tenthsAcross(Box_Width(word.box)),
                                     .item = itemNumber});
}

void sendCharacters(const WordChunk& word, bool marksWeakOnes, const WordOptions& options) {
    Shifts shifts;
    for (const SChunk& chunk : chunksOf(word)) {
        if (const Guess* reading = chunk.guesses) {
            shifts.change(reading->marks & Mark::Lowered, reading->marks & Mark::Raised);
            sendReading(chunk, *reading, marksWeakOnes, options.leastConfidence);
        } else {
            // An unread chunk leaves the shifts alone, so a raised stretch goes on across it.
            sendBoxAndConfidence(chunk.box, 0);
            ReceiveTavoRecord(Record::UnreadCharacter{});
        }
    }
    // Closes a stretch that the last character left open; its marker would otherwise have no
    // counterpart.
    shifts.change(false, false);
}
