#pragma once

// Reads the fields of a record from tagged page text, behind its letter, and takes them off the text. What is missing
// keeps its value.

#include "output/records/PageRecord.h"
#include "output/records/RecordFields.h"

#include <string_view>

enum class TavoFieldKind { None, Text, Number, Byte };

// None for a letter whose records have no fields. Behind the fields that we know there may be more numbers.
TavoFieldKind GetTavoFieldKind(char letter, int field);

// False when no other field follows.
bool takeField(std::string_view& text, std::string&);
bool takeField(std::string_view& text, int&);
bool takeField(std::string_view& text, char&);
bool takeField(std::string_view& text, bool&);
template<class Value> bool takeField(std::string_view& text, std::optional<Value>& value) {
    return takeField(text, value.emplace());
}

void skipFields(std::string_view& text, char letter, int firstField = 0);

template<class Record> void ParseFields(std::string_view& text, Record& record) {
    int count = 0;
    bool hasMore = text.starts_with(';');
    forEachField(record, [&](auto& field) {
        count++;
        if (hasMore) hasMore = takeField(text, field);
    });
    if (hasMore) skipFields(text, Record::letter, count);
}
