#pragma once

// A word. Its line owns it; it owns its fragments and chunks.

#include "imaging/rects/Box.h"
#include "text/Visit.h"

#include <cstdint>
#include <type_traits>

struct TextLine;
struct ScanFragment;
struct SChunk;
struct RuleSegment;

// Bits of WordChunk::passFlags: what the passes have done and found.
namespace Pass {
enum {
    Chunked = 0x1,
    LexiconDone = 0x2,
    ZonesDone = 0x4,
    FontDone = 0x8,
    CorrectionsDone = 0x10,
    Segmented = 0x20,
    VoteDone = 0x40,
    InLexicon = 0x80,
    Fresh = 0x100,
    Numeric = 0x200,
    MaybeNumeric = 0x400,
    FirstReading = 0x800,
    Settled = 0x1000,
    FoundWeakly = 0x2000,
    DropCapital = 0x4000,
    JoinedToCapital = 0x8000,
    KeepChunks = 0x40000,
    AllCapitals = 0x80000,
    NativeForm = 0x100000,
    ForeignForm = 0x200000
};
}

// Bits of WordChunk::wordFlags, joined with the FragFlags of its fragments.
namespace Word {
enum {
    TallInitial = 0x4,
    TextSized = 0x40,
    FreedFromStroke = 0x80,
    Leader = 0x100,
    BesideText = 0x200,
    JoinedShifted = 0x400,
    LeaderFilled = 0x800,
    Underlined = 0x1000,
    Split = 0x2000,
    OutsideBand = 0x4000,
    ChunkAgain = 0x8000,
    Raised = 0x20000,    // stands behind another word or before it, above the line
    BeforeWord = 0x40000 // the latter
};
}

// Bits of WordChunk::lexiconFlags.
namespace LexFlag {
enum {
    NotSearched = 0x1,
    NotAccepted = 0x2,
    CaseFault = 0x4,
    Ambiguous = 0x8,
    Unwanted = 0x20,
    InnerDigits = 0x40,
    OddLetter = 0x80,
    InnerSign = 0x100,
    Rejected = 0x200,
    ManySigns = 0x400,
    Mixed = 0x8000
};
}

struct WordChunk {
    Box box;
    WordChunk *next, *prev, *nextPending, *prevPending;
    TextLine* line;
    ScanFragment* fragments;
    SChunk* schunks;
    uint32_t passFlags, wordFlags, revisitStamp;
    int kind /*WordOutcome*/, passCount, sequence, region, revisitLine, baseRow, fontNumber, confidence;
    int lexiconCategories;                   // categories; below 0: of a word added later
    uint32_t lexiconFlags, lexiconSignature; // the value is the word's width signature
    const RuleSegment* underline;
};

static_assert(std::is_trivially_copyable_v<WordChunk>);
