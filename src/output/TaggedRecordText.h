#pragma once

// How records look as text: [tag;field;field]. A record without fields has no closing bracket. Text between records is
// the characters of the page.

#include "pagetext/PageTextModel.h"

#include <span>
#include <string_view>

// Each writes its own semicolons.
void writeField(int);
void writeField(std::string_view); // in quotes; a quote inside is doubled
void writeField(char);             // as it stands
void writeField(std::span<const int>);
void writeField(const Borders&); // top, left, bottom, right as four digits

void writeTag(char tag);
void closeRecord();

template<class... Fields> void writeRecord(char tag, const Fields&... fields) {
    writeTag(tag);
    (writeField(fields), ...);
    if constexpr (sizeof...(fields) > 0) closeRecord();
}

void writeMarker(const PageMarker&);
void writeCode(uint8_t); // a character; a bracket is doubled
void writeLineEnd();     // as the parameters ask for it
