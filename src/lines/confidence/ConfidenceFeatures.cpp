/*
 * Describes a reading and its word to the confidence network as a row of 61 numbers. The place of
 * a value follows only from the order of the calls, so adding, dropping or moving one shifts all
 * behind it away from the inputs the network learnt. The reading fills places 0 to 32 and the word
 * 33 to 60, so either part can be written again without touching the other.
 */
#include "lines/confidence/ConfidenceFeatures.h"

#include "engine/EngineState.h"
#include "engine/PageGeometry.h"
#include "engine/RegionObject.h"
#include "imaging/rects/BoxSize.h"
#include "text/ReadingList.h"
#include "text/WordChunk.h"

#include <algorithm>
#include <cstring>

namespace {

// Numbers are scaled to about 0 to this.
constexpr int whole = 512;
// About nine tenths and one tenth of the whole.
constexpr int16_t yes = 460, no = 51;

// Writes from the given place onwards without checking the end: the calls of each function must
// add up to readingFeatures or wordFeatures.
class FeatureWriter {
public:
    FeatureWriter(ConfidenceInput& input, size_t first) : next(input.data() + first) {}
    // Values out of range stop at the ends of the type, where a bare cast would change their sign.
    void number(int value) { *next++ = int16_t(std::clamp(value, -32768, 32767)); }
    void mark(bool isSet) { *next++ = isSet ? yes : no; }
    void marks(uint32_t flags, std::initializer_list<uint32_t> masks) {
        // A mask of several bits gives a single mark, set if one or more of them are.
        for (uint32_t mask : masks) this->mark(flags & mask);
    }

private:
    int16_t* next;
};

bool dropsSpecks(int region) {
    const RegionObject* object = Obj_At(region);
    return object && object->flags & ObjectFlag::DropSpecks;
}

// A negative value yields the lowest category alone. Without a lexicon that category is taken away
// from the others: 0x5 becomes 0x4.
uint32_t lexiconCategories(const WordChunk& word) {
    if (word.lexiconCategories < 0) return 1;
    const uint32_t categories = uint32_t(word.lexiconCategories);
    return Eng_GetState(State::HasLexicon) ? categories : categories & ~1u;
}

// How well the ink matched: as a learnt letter by its distance, else by its score.
int matchFeature(const Guess& guess) {
    // Both ways end on the same scale: a distance of 60 gives 240 * 512 / 300 = 409, as does a
    // score of 800. From a distance of 270 on, the value stays at 51.
    if (guess.source) return std::max(300 - guess.distance, 30) * whole / 300;
    return guess.score * whole / 1000;
}

} // namespace

void Wd_WordFeatures(const WordChunk& word, ConfidenceInput& input) {
    FeatureWriter writer(input, readingFeatures);
    writer.marks(word.passFlags, {Pass::Segmented, Pass::InLexicon, Pass::Numeric, Pass::FirstReading, Pass::Settled});
    writer.mark(dropsSpecks(word.region));
    writer.marks(lexiconCategories(word), {0x1, 0x2, 0x4, 0xF8, 0x8000, 0x10000, 0x60000, 0x80000});
    writer.marks(word.lexiconFlags, {LexFlag::NotSearched, LexFlag::NotAccepted, LexFlag::Ambiguous, LexFlag::Unwanted,
                                     LexFlag::InnerDigits, LexFlag::CaseFault | LexFlag::OddLetter | LexFlag::ManySigns,
                                     LexFlag::InnerSign, LexFlag::Mixed});
    writer.marks(word.wordFlags, {Word::FreedFromStroke, Word::Leader, Word::BesideText, Word::Underlined, Word::Split,
                                  Word::OutsideBand});
}

void Wd_ReadingFeatures(const SChunk& chunk, const Guess& guess, ConfidenceInput& input) {
    FeatureWriter writer(input, 0);
    const int length = std::max(int(std::strlen(readingText(guess))), 1);
    const int width = Box_Width(chunk.box), height = Box_Height(chunk.box);
    writer.number(guess.score * whole / 1000);
    writer.number(length * whole / 4);
    // The mean width of a character plus the height: two characters in a box 40 wide and 30 high
    // give (20 + 30) * 512 / 100 = 256. The length is at least 1, so an empty text does not divide
    // by zero.
    writer.number((width / length + height) * whole / 100);
    writer.number(matchFeature(guess));
    // The stroke is measured against the resolution: 6 pixels at 300 dpi give 20 * 8 = 160. The
    // limit of 64 keeps the result within 512.
    writer.number(std::min(64, chunk.strokeWidth * 1024 / std::max(Eng_Page().xDpi, 1)) * 8);

    constexpr uint32_t neverSet = 0x200; // the network has an input for it
    writer.marks(guess.marks, {Mark::Searchable, Mark::Raised | Mark::Lowered, Mark::Learned, Mark::Penalised, neverSet,
                               Mark::Unsure});
    writer.mark(Lang_CharHasFlags(guess.name[0], Char::Sign));
    writer.mark(Lang_CharHasAttr(guess.name[0], Look::SingleStroke));
    writer.marks(guess.evidence, {Evidence::Matcher, Evidence::Placement, Evidence::Lattice, Evidence::Network,
                                  Evidence::Store, Evidence::Substituted, Evidence::Filled, Evidence::Accent});
    writer.mark(guess.codePair.slant == -1);
    writer.mark(guess.codePair.slant == 1);
    writer.marks(chunk.flags, {Chunk::ClassifiedFirst, Chunk::ClassifiedAgain, Chunk::ClassifiedLast,
                               Chunk::SegmentedAgain, Chunk::SegmentedLast, Chunk::LeftCutInInk | Chunk::RightCutInInk,
                               Chunk::WantsRight | Chunk::WantsLeft, Chunk::Weak, Chunk::Stacked});
    writer.mark(chunk.pieces >= 2);
}
