#pragma once

// What searches in a table of templates found before: print repeats its letters, and each is looked up several times.

#include "classify/languages/CharLookups.h"
#include "classify/templates/ShapePattern.h"

#include <array>
#include <cstdint>
#include <map>
#include <vector>

struct NearTemplate {
    uint16_t index, distance;
};

struct SearchMemory {
    struct Question {
        ShapePattern pattern;
        int slack;
        auto operator<=>(const Question&) const = default;
    };
    std::array<bool, CharCode::Count> known{}; // the characters that were looked for
    std::vector<int> blocks;                   // where their templates stand
    std::map<Question, std::vector<NearTemplate>> answers;
};
