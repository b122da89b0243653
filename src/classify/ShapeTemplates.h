#pragma once

// The letter templates of the shape file, in three tables.

#include "classify/ShapePattern.h"

#include <array>
#include <cstdint>
#include <vector>

namespace TemplateTable {
enum { Normal = 0, Small = 1 /*print of few rows, and small signs*/, Worn = 2, Count = 3 };
}

struct ShapeTemplate {
    uint16_t code;                // 0 to 276
    bool isSlanted, isUpright;    // its makers were all slanted, or all upright
    uint8_t allowance;            // up to this distance it is a good match
    uint8_t aspectClass;          // width * 8 / height
    uint8_t aspectTolerance;      // classes that it may differ by and still match
    uint8_t penaltyFreeTolerance; // classes that it may differ by without losing score
    bool needsAspect;             // its shape says little without its aspect, like that of a bar
};

// A question about the picture, or the templates to try.
struct TemplateTreeNode {
    std::vector<uint8_t> weights; // by pixel; none in a leaf
    int threshold = 0, scale = 0; // scale 0: a hard question
    int left = -1, right = -1;
    std::vector<uint16_t> templates;
    bool isLeaf() const { return weights.empty(); }
};

// What the search asks first about templates that are compared together.
struct TemplateBlock {
    static constexpr int mixed = -1;
    uint16_t allowances[PatternStore::blockSize] = {};
    int code; // of all of them, or mixed
};

struct ShapeTemplates {
    std::vector<ShapeTemplate> templates;
    PatternStore patterns;              // of the templates, in their order
    std::vector<TemplateBlock> blocks;  // likewise
    std::vector<TemplateTreeNode> tree; // the root first; none: try every template

    void add(const ShapeTemplate& shape, const ShapePattern& pattern) {
        const size_t place = templates.size() % PatternStore::blockSize;
        if (place == 0) blocks.push_back({.code = shape.code});
        blocks.back().allowances[place] = shape.allowance;
        if (blocks.back().code != shape.code) blocks.back().code = TemplateBlock::mixed;
        templates.push_back(shape);
        patterns.add(pattern);
    }
};

// Empty where the shape file has no such table.
const ShapeTemplates& shapeTemplates(int table);
