#pragma once

// Signs that have the same code in all code pages.

#include <cstdint>
#include <iterator>
#include <string_view>

namespace Sign {
enum {
    NotEqual = 0x10,
    LessOrEqual,
    GreaterOrEqual,
    SquareBullet = 0x14, // in the text that is written, as are the boxes; while words are read all are a Bullet
    CheckBox,
    TickedBox,
    Quarter, // where the code page lacks it, as the half and others that follow
    Dagger = 0x86,
    PerMille = 0x89,
    LeftQuote = 0x91,
    RightQuote,
    LeftDoubleQuote,
    RightDoubleQuote,
    Bullet,
    ShortDash,
    Dash = 0x97,
    TradeMark = 0x99,
    Section = 0xA7,
    SoftHyphen = 0xAD,
    Degree = 0xB0,
    MiddleDot = 0xB7
};

// What the squares are in Unicode; 0 for all other codes.
constexpr char16_t unicodeOfSquare(int code) {
    return code == SquareBullet ? u'■' : code == CheckBox ? u'□' : code == TickedBox ? u'☒' : 0;
}

// Of the signs below the blank; empty for all other codes. The blanks keep 1½ from becoming 11/2.
constexpr std::string_view inAscii(uint8_t code) {
    constexpr std::string_view forms[] = {"!=",   "<=",   ">=", "",  "*",  "[]",   "[x]", " 1/4",
                                          " 1/2", " 3/4", "2",  "3", "No", " 1/3", " 2/3"};
    const size_t place = size_t(code) - NotEqual;
    return place < std::size(forms) ? forms[place] : std::string_view();
}

// Of a curved quotation mark; other codes stay.
constexpr int straightForm(int code) {
    if (code == LeftQuote || code == RightQuote) return '\'';
    return code == LeftDoubleQuote || code == RightDoubleQuote ? '"' : code;
}

// ≠, ≤, ≥ and others that no network has learnt
constexpr bool isBeyondNetworks(uint8_t code) { return (code >= NotEqual && code < ' ') || code == PerMille; }
constexpr bool isDash(int code) { return code == ShortDash || code == Dash; }
constexpr bool isBullet(int code) { return code == Bullet || unicodeOfSquare(code); }
}
