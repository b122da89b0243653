/*
 * Puts records into the output character by character. writeRecord opens one with its tag, sends
 * each field to the writeField overload for its type, and closes it. Each field brings its own
 * semicolon, so an absent optional leaves no trace.
 */
#include "output/tagged/TaggedRecordText.h"

#include "engine/Parameters.h"
#include "output/OutputText.h"

#include <charconv>

namespace {

void put(std::string_view text) {
    for (const char c : text) Out_PutChar(uint8_t(c));
}

void putQuoted(std::string_view text) {
    put("\"");
    for (const char c : text) {
        // Doubling lets a reader tell a quote in the text from the closing one: a"b becomes
        // "a""b".
        if (c == '"') put("\"");
        Out_PutChar(uint8_t(c));
    }
    put("\"");
}

} // namespace

void writeField(int value) {
    // The longest int, -2147483648, takes 11 characters, so the conversion cannot run out of room.
    char digits[12];
    const auto [end, error] = std::to_chars(digits, std::end(digits), value);
    put(";");
    put({digits, end});
}

void writeField(const std::string& text) {
    put(";");
    putQuoted(text);
}

void writeField(char byte) {
    put(";");
    Out_PutChar(uint8_t(byte));
}

void writeField(const Record::BorderDigits& digits) {
    const Borders& borders = digits.borders;
    put(";");
    // Rulings at the top and bottom alone give 1010.
    for (const bool isRuled : {borders.top, borders.left, borders.bottom, borders.right}) put(isRuled ? "1" : "0");
}

void writeTag(char tag) {
    put("[");
    Out_PutChar(uint8_t(tag));
}

void closeRecord() { put("]"); }

void writeDropCapital(const LineBox& line) {
    const Box& box = line.box;
    writeRecord(Record::DropCapital{.box = {box}, .kind = line.kind});
}

void writeMarker(const PageMarker& marker) {
    writeTag(char(marker.letter));
    // Markers other than 'i' are complete with their tag and get no closing bracket.
    if (marker.letter != 'i') return;
    putQuoted(marker.text);
    closeRecord();
}

void writeCode(uint8_t code) {
    if (code == '[') Out_PutChar(code);
    Out_PutChar(code);
}

void writeLineEnd() {
    switch (Eng_GetParam(Param::LineEnds)) {
    case 1: return put("\n");
    case 2: return put("\r");
    default: return put("\r\n");
    }
}
