#pragma once

// Characters of the page text as plain text has them.

#include <cstdint>
#include <string_view>

// U+FFFD when it was not read, or the Windows code page has no such character.
char16_t Txt_CodePageToUnicode(uint8_t code, int codePage);

// Puts characters and line ends into the output text, as the format wants them.
class TextCharacters {
public:
    TextCharacters(int format, int codePage) : format_(format), codePage_(codePage) {}

    void Txt_PutChar(uint8_t code) const;
    void putTimes(int count, uint8_t code) const;
    void Txt_EndLine() const;

private:
    bool isUnicode() const;
    void putPlain(char) const;
    void put(std::string_view) const;

    int format_, codePage_;
};
