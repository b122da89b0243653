#pragma once

// A piece of a word that is read as one character. Its word owns it; it owns its combs, readings, image and raster.

#include "imaging/rects/Box.h"

#include <cstdint>
#include <type_traits>

struct MpdTemplate;
struct ScanFragment;
struct ByteRaster;
struct Guess;

namespace Chunk {
enum {
    ClassifiedFirst = 0x1, // on the word's first visit, and so on
    ClassifiedAgain = 0x2,
    ClassifiedLast = 0x4,
    LeftCutInInk = 0x8,
    RightCutInInk = 0x10,
    SegmentedAgain = 0x20,
    SegmentedLast = 0x40,
    WantsRight = 0x200,
    WantsLeft = 0x400, // more ink on that side
    FreedFromStroke = 0x800,
    Cleaned = 0x1000,
    Weak = 0x2000,
    Stacked = 0x4000,
    Undecided = 0x8000,
    Chosen = 0x10000,
    ZonesApplied = 0x20000,
    PlaceChecked = 0x40000,
    SkipStore = 0x80000,
    Reclassify = 0x100000,
    TryJoin = 0x200000,
    LostCapital = 0x400000,
    JudgedInPlace = 0x800000, // since it was classified
    Shifted = 0x1000000,
    BareStroke = 0x2000000, // an I or an l of a face without serifs
    PlainEnds = 0x4000000,  // a slim stroke whose ink has no serif or flag
    SerifEnds = 0x8000000,  // one whose ink has four, as an I
    EndsOfStroke = BareStroke | PlainEnds | SerifEnds
};
}

struct Comb {
    Comb* next;
    ScanFragment* item;
};

struct SChunk {
    SChunk* next;
    MpdTemplate* image;
    Box box;
    uint32_t flags;
    ByteRaster* raster;
    Comb* combs;
    Guess* guesses;
    int pieces, ink, joinGap, strokeWidth;
};

static_assert(std::is_trivially_copyable_v<Comb>);
static_assert(std::is_trivially_copyable_v<SChunk>);
