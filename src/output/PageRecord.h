#pragma once

// One record of the page record stream.

#include <cstdint>
#include <string>
#include <variant>
#include <vector>

using PageField = std::variant<std::string, int, uint8_t>;

struct PageRecord {
    uint8_t letter;
    std::vector<PageField> fields;
};
