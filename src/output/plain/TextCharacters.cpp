/*
 * Turns codes of the page text into the characters of a plain text format. In the Unicode formats
 * a code goes through Txt_CodePageToUnicode and leaves as one 16-bit unit; in WesternText and
 * ByteText it leaves as bytes, after signs have been spelled in ASCII. Line ends go through
 * putPlain as well, so they are as wide as the text around them.
 */
#include "output/plain/TextCharacters.h"

#include "engine/Parameters.h"
#include "host/CodePages.h"
#include "output/OutputFormat.h"
#include "output/OutputText.h"
#include "text/Signs.h"

#include <array>

namespace {

// What 0x80 to 0xA0 mean to Western readers, in ASCII
constexpr std::array<std::string_view, 33> westernInAscii = {
    "EUR", "",  ",",  "f",  "\"", "...", "+", "++", "^",    "0/00", "S", "<",  "OE", "",  "Z", "", "",
    "`",   "'", "\"", "\"", "*",  "-",   "-", "~",  "(TM)", "s",    ">", "oe", "",   "z", "Y", " "};

} // namespace

// The signs are looked up before the code page, so that their codes are not taken for its
// characters. Any other code below Sign::SquareBullet gives U+FFFD.
char16_t Txt_CodePageToUnicode(uint8_t code, int codePage) {
    constexpr char16_t unread = 0xFFFD;
    switch (code) {
    case Sign::NotEqual: return 0x2260;
    case Sign::LessOrEqual: return 0x2264;
    case Sign::GreaterOrEqual: return 0x2265;
    }
    if (const char16_t square = Sign::unicodeOfSquare(code)) return square;
    char16_t character = 0;
    const bool isKnown =
        code >= Sign::SquareBullet && hostara::toUnicode(hostara::codePageOfWindows(codePage), code, character);
    return isKnown ? character : unread;
}

bool TextCharacters::isUnicode() const {
    return format_ != OutputFormat::WesternText && format_ != OutputFormat::ByteText;
}

void TextCharacters::putPlain(char character) const {
    if (isUnicode())
        Out_PutChar16(uint8_t(character));
    else
        Out_PutChar(uint8_t(character));
}

void TextCharacters::put(std::string_view text) const {
    for (const char character : text) putPlain(character);
}

// The order matters: signs are spelled out before ByteText passes bytes unchanged. In WesternText
// 0x85 has index 5 and gives three dots, the empty entry of 0x81 puts nothing, codes from 0xA1 on
// pass as they are, and control codes and 0x7F are dropped.
void TextCharacters::Txt_PutChar(uint8_t code) const {
    if (isUnicode()) return Out_PutChar16(Txt_CodePageToUnicode(code, codePage_));
    if (const std::string_view sign = Sign::inAscii(code); !sign.empty()) return put(sign);
    if (format_ == OutputFormat::ByteText) return Out_PutChar(code);
    if (code >= 0x80 && code < 0x80 + westernInAscii.size()) return put(westernInAscii[size_t(code - 0x80)]);
    if (code >= ' ' && code != 0x7F) Out_PutChar(code);
}

void TextCharacters::putTimes(int count, uint8_t code) const {
    for (; count > 0; count--) Txt_PutChar(code);
}

// Utf16TextWithMark has a carriage return whatever Param::LineEnds says.
void TextCharacters::Txt_EndLine() const {
    if (format_ == OutputFormat::Utf16TextWithMark) return putPlain('\r');
    switch (Eng_GetParam(Param::LineEnds)) {
    case LineBreak::LineFeed: return putPlain('\n');
    case LineBreak::CarriageReturn: return putPlain('\r');
    default: return put("\r\n");
    }
}
