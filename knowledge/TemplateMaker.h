// Chooses the pictures that stand for each character in a template table.
#pragma once

#include "Samples.h"

#include <functional>

namespace maker {

struct Template {
    uint16_t codeWord; // character code and slant mark
    ShapePattern pattern;
    uint8_t allowance; // distance up to which a chunk counts as this character
    uint8_t aspectClass;
};

// What two characters are to each other when one is taken for the other.
struct TemplateRules {
    std::function<int(int code)> picture; // the same number: one picture, never rivals
    std::function<bool(int code)> isRare; // gives way to common characters and does not narrow their allowance
    double coverage = 0.35;               // a template covers samples within this part of its allowance
    int smallestGroup = 2;                // samples that a template must cover to be kept
};

std::vector<Template> makeTemplates(const std::vector<Sample>&, const std::vector<FontEntry>&, const TemplateRules&);

}
