#pragma once

// How records look as text: [tag;field;field]. A record without fields has no closing bracket. Text between records is
// the characters of the page.

#include "output/records/PageRecord.h"
#include "output/records/RecordFields.h"
#include "pagetext/PageTextModel.h"

#include <string_view>

// Each writes its own semicolons.
void writeField(int);
void writeField(const std::string&); // in quotes; a quote inside is doubled
void writeField(char);               // as it stands
void writeField(const Record::BorderDigits&);
template<class Value> void writeField(const std::vector<Value>& values) {
    for (const Value& value : values) writeField(value);
}
template<class Value> void writeField(const std::optional<Value>& value) {
    if (value) writeField(*value);
}

void writeTag(char tag); // alone it is a record without fields
void closeRecord();

template<class Record> void writeRecord(const Record& record) {
    writeTag(Record::letter);
    forEachField(record, [](const auto& field) { writeField(field); });
    closeRecord();
}

void writeDropCapital(const LineBox&);
void writeMarker(const PageMarker&);
void writeCode(uint8_t); // a character; a bracket is doubled
void writeLineEnd();     // as the parameters ask for it
