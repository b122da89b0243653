#include "classify/languages/CharLookups.h"
#include "classify/languages/KnowledgeFile.h"
#include "classify/templates/ShapeTemplates.h"
#include "engine/EngineResult.h"

#include <algorithm>
#include <array>
#include <cstring>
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

int codeAt(const uint8_t* record) { return KnowledgeReader::wordAt(record) & 0x1FF; }

using EightWords = uint16_t __attribute__((vector_size(16)));
constexpr size_t wordsAtOnce = 8;

// Eight words of each of eight records become the first words of all, the second ones, and so on.
void turn(std::array<EightWords, wordsAtOnce>& rows) {
    for (int round = 0; round < 3; ++round) {
        const std::array<EightWords, wordsAtOnce> before = rows;
        for (size_t i = 0; i < wordsAtOnce / 2; ++i) {
            const EightWords &upper = before[i], &lower = before[i + wordsAtOnce / 2];
            rows[2 * i] = __builtin_shufflevector(upper, lower, 0, 8, 1, 9, 2, 10, 3, 11);
            rows[2 * i + 1] = __builtin_shufflevector(upper, lower, 4, 12, 5, 13, 6, 14, 7, 15);
        }
    }
}

std::array<EightWords, wordsAtOnce> columnsAt(const uint8_t* records) {
    std::array<EightWords, wordsAtOnce> columns;
    for (EightWords& row : columns) {
        std::memcpy(&row, records, sizeof row);
        records += templateLength;
    }
    turn(columns);
    return columns;
}

EightWords withBytesSwapped(EightWords words) { return words << 8 | words >> 8; }

// Eight records of a block.
void addTemplates(ShapeTemplates& table, size_t place, const uint8_t* records) {
    // Two overlapping parts of a record hold all its words.
    constexpr size_t tail = templateLength - sizeof(EightWords), wordsBeforeTail = tail / 2;
    const std::array<EightWords, wordsAtOnce> heads = columnsAt(records), tails = columnsAt(records + tail);
    const size_t block = place / PatternStore::blockSize, lane = place % PatternStore::blockSize;
    PatternStore::Block& patterns = table.patterns.block(block);
    for (size_t tile = 0; tile < patternTiles; ++tile) {
        const size_t word = 1 + tile;
        const EightWords& column = word < wordsAtOnce ? heads[word] : tails[word - wordsBeforeTail];
        const EightWords tiles = withBytesSwapped(column);
        std::memcpy(&patterns.tiles[tile][lane], &tiles, sizeof tiles);
    }
    const EightWords codes = withBytesSwapped(heads[0]), rest = tails.back(), allowances = rest & 0xFF;
    std::memcpy(&table.allowances[block].values[lane], &allowances, sizeof allowances);
    const std::array<EightWords, 2> templates{__builtin_shufflevector(codes, rest, 0, 8, 1, 9, 2, 10, 3, 11),
                                              __builtin_shufflevector(codes, rest, 4, 12, 5, 13, 6, 14, 7, 15)};
    std::memcpy(&table.templates[place], &templates, sizeof templates);
}

void unpack(StoredTable& stored) {
    constexpr size_t step = wordsAtOnce * templateLength;
    const std::span<const uint8_t> records = stored.records;
    stored.table.resize(int(records.size() / templateLength));
    const size_t end = records.size() / step * step;
    for (size_t start = 0; start < end; start += step)
        addTemplates(stored.table, start / templateLength, &records[start]);
    std::array<uint8_t, step> rest{};
    std::ranges::copy(records.subspan(end), rest.begin());
    if (end < records.size()) addTemplates(stored.table, end / templateLength, rest.data());
    stored.records = {};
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
    int largestCode = 0;
    for (size_t at = 0; at < stored.records.size(); at += templateLength)
        largestCode = std::max(largestCode, codeAt(&stored.records[at]));
    if (largestCode >= CharCode::Count) return std::nullopt;
    auto isMissing = [&](int index) { return index >= count; };
    for (const TemplateTreeNode& node : table.tree)
        if (std::any_of(node.templates.begin(), node.templates.end(), isMissing)) return std::nullopt;
    return stored;
}

}

const ShapeTemplates& shapeTemplates(int table) {
    StoredTable& stored = tables[size_t(table)];
    if (!stored.records.empty()) unpack(stored);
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
