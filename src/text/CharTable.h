#pragma once

// What is known of each character of the active language. The language data holds it.

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

// Bits of CharInfo::flags.
namespace Char {
enum {
    OpensWord = 0x1,
    ClosesWord = 0x2,
    InsideWord = 0x4,
    Hyphen = 0x8,
    StandsAlone = 0x20,
    FollowsDigit = 0x40,
    Numeric = 0x80,
    EndsSentence = 0x200,
    ListMark = 0x400,
    Capital = 0x800,
    Small = 0x1000,
    Letter = 0x1800,
    Digit = 0x2000,
    Sign = 0x4000,
    Shifts = 0x8000,
    Leader = 0x10000,
    Foreign = 0x20000,
    Enabled = 0x40000,
    GreekVowel = 0x80000
};
}

// Bits of CharInfo::attributes.
namespace Look {
enum {
    Stacked = 0x1,
    TallAccent = 0x2,
    Flat = 0x4,
    Thin = 0x8,
    NormalWidth = 0x10,
    Wide = 0x20,
    ExtraWide = 0x40,
    Turns = 0x80,
    OverhangsRight = 0x100,
    SingleStroke = 0x200
};
}

// Bits of CharInfo::shapeClass.
namespace Shape {
enum {
    TopCap = 0x1,
    TopX = 0x4,
    TopBelowX = 0x8,
    TopLow = 0x10,
    Top = 0x1D,
    OnBase = 0x20,
    Descends = 0x40,
    AboveBase = 0x80,
    Bottom = 0xE0
};
}

// Bits of CharInfo::variantKinds and CharVariant::flags.
namespace Variant {
enum {
    StoreImplies = 0x1,
    SamePicture = 0x2,
    OtherCase = 0x4,
    Strokes = 0x8,
    CutPieces = 0x10,
    TwoCharacters = 0x20,
    LikeDigit = 0x40,
    ForLexicon = 0x80,
    Disabled = 0x1000
};
}

// What a reading from the store of learnt letters implies, by the character that it reads. Files hold these numbers.
enum class ShapeHandler : uint8_t {
    None,
    Stroke,
    DottedI,
    S,
    Apostrophe,
    Comma,
    LigatureFi,
    LigatureFl,
    LigatureFfi,
    LigatureFfl,
    C,
    E,
    AcuteE,
    GraveI
};

// text is an index into the shared strings.
struct CharVariant {
    int text;
    uint32_t flags;
};

struct CharInfo {
    int code;
    uint8_t otherCase, storedAs[2], lookAlikeKey /*base letter*/, groupPosition /*accent*/;
    std::string name;
    uint32_t flags, variantKinds, attributes, metrics, shapeClass;
    std::vector<CharVariant> variants;
    ShapeHandler handler;
    uint8_t caselessCode;
    int pieces = 1;
};

// A letter and its accented forms.
struct ConfusionEntry {
    uint8_t key, members[15];
};

struct CharTable {
    int id;
    bool isFiltered, hasAccents, hasOwnAccents;
    std::unique_ptr<CharInfo> records[277];
    bool baseEnabled[277], filtered[277], known[277], positionsInUse[16];
    std::vector<uint8_t> specials, substitutes;
    std::vector<ConfusionEntry> groups;
    std::vector<std::array<uint8_t, 3>> pairs; // first, second, code of both together
};
