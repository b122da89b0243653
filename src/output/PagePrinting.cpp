/*
 * Turns numbers, texts and single characters into the bytes of PDF and PostScript, all of which
 * leave through Out_PutChar.
 */
#include "output/PagePrinting.h"

#include "text/ActiveChars.h"
#include "text/Signs.h"

#include <charconv>
#include <cmath>
#include <iterator>

void printItem(double number) {
    char digits[32];
    // Rounding to whole tenths first decides whether a decimal is shown: 12.34 gives 123 and
    // prints 12.3, while 11.96 gives 120 and prints 12.
    const long tenths = std::lround(number * 10);
    const auto end =
        std::to_chars(digits, std::end(digits), double(tenths) / 10, std::chars_format::fixed, tenths % 10 ? 1 : 0);
    printItem(std::string_view(digits, end.ptr));
}

void printItem(std::string_view text) {
    for (const char character : text) Out_PutChar(uint8_t(character));
}

std::string shownForm(uint8_t code) {
    switch (code) {
    case ' ':
    case '\t':
    case '\r':
    case '\n':
    case '\f': return {};
    case CharCode::NotRead: return "~";
    case Sign::SquareBullet: return {char(Sign::Bullet)}; // the fonts have no square
    default: return Sign::inAscii(code).empty() ? std::string(1, char(code)) : std::string(Sign::inAscii(code));
    }
}

void printInString(uint8_t code) {
    constexpr std::string_view needBackslash = "()<>[]{}\\%";
    if (code >= 0x7F || needBackslash.find(char(code)) != needBackslash.npos) Out_PutChar('\\');
    if (code < 0x7F) return Out_PutChar(code);
    // Codes from 0x7F up become a backslash and three octal digits: 0xE9 is written as \351.
    for (const int digit : {code >> 6, code >> 3 & 7, code & 7}) Out_PutChar(uint8_t('0' + digit));
}
