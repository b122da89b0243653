#pragma once

// The letter templates of the shape file, in three tables.

#include "classify/templates/PatternStore.h"
#include "classify/templates/SearchMemory.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <vector>

namespace TemplateTable {
enum { Normal = 0, Small = 1 /*print of few rows, and small signs*/, Worn = 2, Count = 3 };
}

// There are tens of thousands. The bits lie as in the shape file.
struct ShapeTemplate {
    uint16_t code : 9; // 0 to 276
    uint16_t : 5;
    uint16_t isSlanted : 1;      // its makers were all slanted,
    uint16_t isUpright : 1;      // or all upright
    uint8_t allowance;           // up to this distance it is a good match
    uint8_t aspectClass : 4;     // width * 8 / height
    uint8_t aspectTolerance : 3; // classes that it may differ by and still match
    uint8_t needsAspect : 1;     // its shape says little without its aspect, like that of a bar

    // Classes that it may differ by without losing score.
    int penaltyFreeTolerance() const { return aspectTolerance / 2; }
};

// A question about the picture, or the templates to try.
struct TemplateTreeNode {
    FileBytes weights;            // by pixel; none in a leaf
    int threshold = 0, scale = 0; // scale 0: a hard question
    int left = -1, right = -1;
    std::vector<uint16_t> templates;
    bool isLeaf() const { return weights.empty(); }
};

struct ShapeTemplates {
    UnsetVector<ShapeTemplate> templates; // and some blank ones, so that the last block is full
    PatternStore patterns;                // of the templates, in their order
    PatternStore::AllAllowances allowances;
    std::vector<TemplateTreeNode> tree; // the root first; none: try every template
    mutable SearchMemory memory;

    // All are then to be filled in.
    void resize(int count) {
        const size_t blocks = (size_t(count) + PatternStore::blockSize - 1) / PatternStore::blockSize;
        templates.resize(blocks * PatternStore::blockSize);
        patterns.resize(count);
        allowances.resize(blocks);
        if (blocks == 0) return;
        std::fill(templates.end() - PatternStore::blockSize, templates.end(), ShapeTemplate{});
        allowances.back() = {};
    }
};

// Empty where the shape file has no such table.
const ShapeTemplates& shapeTemplates(int table);
