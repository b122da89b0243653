#pragma once

// One reading of a chunk. The chunk owns it.

#include <cstdint>
#include <type_traits>

struct MpdRecord;

// Votes: 1 for serif and slanted, -1 for sans and upright.
struct CodePair {
    int8_t serif, slant;
};

// Bits of Guess::evidence: what speaks for the reading.
namespace Evidence {
enum {
    Matcher = 0x1,
    Placement = 0x2,
    Network = 0x4,
    Lattice = 0x8,
    Store = 0x10,
    Accent = 0x80,
    Filled = 0x100,
    Substituted = 0x200,
    WellKnown = 0x800,
    Known = 0x1000,
    Settled = 0x2000,  // among readings of one picture, by what the line or the page shows
    SeldomMet = 0x4000 // such a letter misleads the line network
};
}

// Bits of Guess::marks.
namespace Mark {
enum {
    Searchable = 0x1,
    Raised = 0x2,
    Lowered = 0x4,
    Learned = 0x8,
    Penalised = 0x10,
    InEstimate = 0x40,
    EndsWord = 0x80, // by the words, though hardly any white is seen behind it
    Unsure = 0x100,
    CaseBreak = 0x400,
    Rematched = 0x800,
    Square = 0x1000,    // a bullet that is a full square
    CheckBox = 0x2000,  // an empty one
    TickedBox = 0x4000, // one with a tick or a cross in it
    TakesNext = 0x8000  // a letter that goes on in the next chunk
};
}

struct Guess {
    Guess* next;
    MpdRecord* source;
    int distance, score;
    uint32_t evidence, marks;
    CodePair codePair;
    uint8_t name[6];
};

static_assert(std::is_trivially_copyable_v<CodePair>);
static_assert(std::is_trivially_copyable_v<Guess>);
