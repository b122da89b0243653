#pragma once

// A reader of tagged page text that knows its grammar and nothing else.

#include "imaging/rects/Box.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

struct TextRecord {
    char tag; // 0: a character of the page
    uint8_t code;
    std::vector<std::string> fields; // as they stand in the text, without quotes
    int number(size_t field) const { return std::stoi(fields.at(field)); }
};

std::vector<TextRecord> readRecords(std::string_view);

// The tags in their order, characters and their boxes left out
std::string tagsOf(const std::vector<TextRecord>&);

struct ReadLetter {
    uint8_t code;
    Box box;
    bool isUnderlined;
};
std::vector<ReadLetter> readLetters(std::string_view); // code 2: unread
