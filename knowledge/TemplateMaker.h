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
    int code() const { return codeWord & 0x1FF; }
};

// How common a character is in print. Rare ones give way where both look alike.
enum class Usage { Rare, Common, Frequent };

struct TemplateRules {
    std::function<Usage(int code)> usage;
    double coverage = 0.45; // a template is made for samples within this part of its allowance
    int smallestGroup = 2;  // samples that a template must stand for to be kept
    int rounds = 8;         // of trials
};

// `samples` become templates, which keep away from those of `others`; `trials`, other prints of the same fonts, show
// what the templates take for what. Where a template stands for one family of fonts only, that family's trials pass it
// over, so that unseen fonts are read as well.
std::vector<Template> makeTemplates(const std::vector<Sample>& samples, const std::vector<Sample>& others,
                                    const std::vector<Sample>& trials, const std::vector<FontEntry>& fonts,
                                    const TemplateRules&);

}
