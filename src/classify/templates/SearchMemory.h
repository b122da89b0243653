#pragma once

// What searches in a table of templates found before: print repeats its letters, and each is looked up several times.

#include "classify/languages/CharLookups.h"
#include "classify/templates/PatternGroups.h"

#include <array>
#include <cstdint>
#include <map>
#include <vector>

struct SearchMemory {
    struct Question {
        ShapePattern pattern;
        int slack;
        auto operator<=>(const Question&) const = default;
    };
    int activation = 0;                        // of the characters, when `known` was looked at
    std::array<bool, CharCode::Count> known{}; // the characters that were looked for
    PatternGroups groups;                      // of their templates
    std::map<Question, std::vector<NearPattern>> answers;
};
