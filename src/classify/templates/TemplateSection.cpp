#include "classify/languages/CharLookups.h"
#include "classify/languages/KnowledgeFile.h"
#include "classify/templates/ShapeTemplates.h"
#include "engine/EngineResult.h"

#include <algorithm>
#include <optional>

namespace {

// Most pages ask only some of the tables: the templates of the others stay as they stand in the file.
struct StoredTable {
    ShapeTemplates table; // without its templates while records wait
    std::vector<uint8_t> records;
};
std::array<StoredTable, TemplateTable::Count> tables;

constexpr int oldestVersion = 5, versionWithSize = 6;
constexpr int mostTreeNodes = 2000;
constexpr int patternPixels = patternSide * patternSide;

bool readPatternSize(KnowledgeReader& reader) {
    const int width = reader.byte(), height = reader.byte();
    return width == patternSide && height == patternSide;
}

// Reads a node with all below it. False: the file is damaged.
bool Kf_ReadTreeNode(KnowledgeReader& reader, std::vector<TemplateTreeNode>& tree) {
    enum { Leaf = 0x1, Graded = 0x4 };
    const int flags = reader.byte();
    const size_t index = tree.size();
    if (reader.hasEnded() || index == mostTreeNodes) return false;

    TemplateTreeNode node;
    if (flags & Leaf) {
        const int count = reader.word();
        for (int i = 0; i < count && !reader.hasEnded(); ++i) node.templates.push_back(reader.word());
        tree.push_back(std::move(node));
        return !reader.hasEnded();
    }
    node.weights = reader.bytes(patternPixels);
    node.threshold = int(reader.number());
    if (flags & Graded) node.scale = int(reader.number());
    if (reader.hasEnded() || (flags & Graded && node.scale <= 0)) return false;
    tree.push_back(std::move(node));

    tree[index].left = int(tree.size());
    if (!Kf_ReadTreeNode(reader, tree)) return false;
    tree[index].right = int(tree.size());
    return Kf_ReadTreeNode(reader, tree);
}

bool readTree(KnowledgeReader& reader, std::vector<TemplateTreeNode>& tree) {
    if (!readPatternSize(reader)) return false;
    reader.byte();
    if (reader.word() > mostTreeNodes) return false;
    return Kf_ReadTreeNode(reader, tree);
}

// A code word, the pattern's tiles, and two bytes.
constexpr size_t templateLength = 2 + 2 * patternTiles + 2;

ShapePattern patternAt(const uint8_t* record) {
    ShapePattern pattern;
    for (int tile = 0; tile < patternTiles; ++tile)
        pattern.tiles[tile] = KnowledgeReader::wordAt(record + 2 + 2 * tile);
    return pattern;
}

int codeAt(const uint8_t* record) { return KnowledgeReader::wordAt(record) & 0x1FF; }

ShapeTemplate templateAt(const uint8_t* record) {
    constexpr int slanted = 0x4000, upright = 0x8000;
    const int codeWord = KnowledgeReader::wordAt(record), aspect = record[templateLength - 1];
    return {.code = uint16_t(codeAt(record)),
            .isSlanted = bool(codeWord & slanted),
            .isUpright = bool(codeWord & upright),
            .allowance = record[templateLength - 2],
            .aspectClass = uint8_t(aspect & 0xF),
            .aspectTolerance = uint8_t(aspect >> 4 & 0x7),
            .needsAspect = bool(aspect & 0x80)};
}

void addTemplates(ShapeTemplates& table, std::span<const uint8_t> records) {
    const unsigned count = unsigned(records.size() / templateLength);
    table.resize(int(count));
    const uint8_t* record = records.data();
    for (unsigned place = 0; place < count; ++place, record += templateLength)
        table.set(place, templateAt(record), patternAt(record));
}

std::optional<StoredTable> Kf_ReadTemplateTable(KnowledgeReader& reader) {
    StoredTable stored;
    ShapeTemplates& table = stored.table;
    const bool hasTree = reader.byte();
    reader.byte();
    if (hasTree && !readTree(reader, table.tree)) return std::nullopt;

    const int count = reader.word();
    stored.records = reader.bytes(size_t(count) * templateLength);
    if (reader.hasEnded()) return std::nullopt;
    for (size_t at = 0; at < stored.records.size(); at += templateLength)
        if (codeAt(&stored.records[at]) >= CharCode::Count) return std::nullopt;
    auto isMissing = [&](int index) { return index >= count; };
    for (const TemplateTreeNode& node : table.tree)
        if (std::any_of(node.templates.begin(), node.templates.end(), isMissing)) return std::nullopt;
    return stored;
}

}

const ShapeTemplates& shapeTemplates(int table) {
    StoredTable& stored = tables[size_t(table)];
    if (!stored.records.empty()) {
        ShapeTemplates whole{.tree = stored.table.tree};
        addTemplates(whole, stored.records);
        stored = {std::move(whole), {}};
    }
    return stored.table;
}

int Kf_LoadSectionT(KnowledgeReader& reader) {
    const uint32_t version = reader.number();
    if (reader.hasEnded() || version < oldestVersion) return Result::KnowledgeCutShort;
    if (version >= versionWithSize && !readPatternSize(reader)) return Result::KnowledgeCutShort;

    const uint32_t count = reader.number();
    for (uint32_t i = 0; i < count; ++i) {
        const uint32_t index = reader.number();
        if (reader.hasEnded() || index >= TemplateTable::Count) return Result::KnowledgeCutShort;
        std::optional<StoredTable> table = Kf_ReadTemplateTable(reader);
        if (!table) return Result::KnowledgeCutShort;
        tables[index] = std::move(*table);
    }
    return reader.hasEnded() ? Result::KnowledgeCutShort : Result::Ok;
}

void Kf_FreeSectionT() { tables = {}; }
