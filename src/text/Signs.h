#pragma once

// Signs that have the same code in all code pages.

namespace Sign {
enum {
    NotEqual = 0x10,
    LessOrEqual,
    GreaterOrEqual,
    SquareBullet = 0x14, // in the text that is written, as is CheckBox; while words are read both are a Bullet
    CheckBox,
    Dagger = 0x86,
    Bullet = 0x95,
    ShortDash,
    Dash = 0x97,
    TradeMark = 0x99,
    Section = 0xA7,
    SoftHyphen = 0xAD,
    Degree = 0xB0,
    MiddleDot = 0xB7
};

constexpr char16_t blackSquare = 0x25A0, whiteSquare = 0x25A1; // what SquareBullet and CheckBox are in Unicode

constexpr bool isDash(int code) { return code == ShortDash || code == Dash; }
constexpr bool isBullet(int code) { return code == Bullet || code == SquareBullet || code == CheckBox; }
}
