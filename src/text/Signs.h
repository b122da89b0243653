#pragma once

// Signs that have the same code in all code pages.

namespace Sign {
enum {
    NotEqual = 0x10,
    LessOrEqual,
    GreaterOrEqual,
    SquareBullet = 0x14, // in the text that is written, as are the boxes; while words are read all are a Bullet
    CheckBox,
    TickedBox,
    Dagger = 0x86,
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

// Of a curved quotation mark; other codes stay.
constexpr int straightForm(int code) {
    if (code == LeftQuote || code == RightQuote) return '\'';
    return code == LeftDoubleQuote || code == RightDoubleQuote ? '"' : code;
}

constexpr bool isComparison(int code) { return code >= NotEqual && code <= GreaterOrEqual; }
constexpr bool isDash(int code) { return code == ShortDash || code == Dash; }
constexpr bool isBullet(int code) { return code == Bullet || unicodeOfSquare(code); }
}
