#pragma once

// What a lexicon says of a word (WordChunk::lexiconCategories), one bit for each kind.

namespace Category {
enum {
    Numeric = 0x2,
    Symbol = 0x4,
    AnyNumeric = Numeric | Symbol,
    Odd = 0x8,       // rather a wrong reading; no number belongs beside it
    WithMark = 0x20, // keeps a mark that stands apart
    Dictionary = 0x40,
    Whole = 0x80, // never a half of another word
    AnyWord = 0xF8,
    Name = 0x8000,         // starts with a capital when short
    GoesWithAll = 0x60000, // says nothing of the words beside it
    LastResort = 0x80000,
    Certain = 0x100000,
    Figures = 0x200000, // of these and foreign words no letters are learnt
    Foreign = 0x400000,
    Ordinary = 0x7000FF, // what may stand in plain text
    InWordList = 0x1000000
};
}
