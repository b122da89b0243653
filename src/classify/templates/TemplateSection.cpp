#include "classify/languages/KnowledgeFile.h"
#include "classify/templates/EightWords.h"
#include "classify/templates/ShapeTemplates.h"
#include "engine/EngineResult.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <optional>
#include <utility>

namespace {

// Every page with letters asks the normal table. The templates of the others stay as they stand in the file until then.
struct StoredTable {
    ShapeTemplates table; // without its templates while records wait
    FileBytes records;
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

constexpr int codeBits = 0x1FF;

int codeAt(const uint8_t* record) { return KnowledgeReader::wordAt(record) & codeBits; }

constexpr size_t wordsAtOnce = 8;

// The first words of eight records, the second ones, and so on.
std::array<EightWords, wordsAtOnce> columnsAt(const uint8_t* records) {
    std::array<EightWords, wordsAtOnce> columns;
    for (EightWords& row : columns) {
        std::memcpy(&row, records, sizeof row);
        records += templateLength;
    }
    dealOut(columns);
    return columns;
}

EightWords withBytesSwapped(EightWords words) { return words << 8 | words >> 8; }

// Eight records of a block. False: some have no character.
bool addTemplates(ShapeTemplates& table, size_t place, const uint8_t* records) {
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
    return !hasAny(EightWords((codes & codeBits) >= uint16_t(CharCode::Count)));
}

// Adds all, as they come from `take(length)`. False: it has no more, or some are damaged.
template<class Take> bool addAll(ShapeTemplates& table, size_t count, const Take& take) {
    table.resize(int(count));
    for (size_t place = 0; place < count; place += wordsAtOnce) {
        const size_t length = std::min(wordsAtOnce, count - place) * templateLength;
        const uint8_t* records = take(length);
        if (!records) return false;
        std::array<uint8_t, wordsAtOnce * templateLength> last{};
        if (length < last.size()) {
            std::copy_n(records, length, last.begin());
            records = last.data();
        }
        if (!addTemplates(table, place, records)) return false;
    }
    return true;
}

void unpack(StoredTable& stored) {
    const uint8_t* next = stored.records.data();
    addAll(stored.table, stored.records.size() / templateLength,
           [&](size_t length) { return std::exchange(next, next + length); });
    stored.records = {};
}

bool readAll(KnowledgeReader& reader, size_t count, ShapeTemplates& table) {
    return addAll(table, count, [&](size_t length) { return reader.take(length); });
}

// Leaves them as they stand in the file.
bool readPacked(KnowledgeReader& reader, size_t count, FileBytes& records) {
    records = reader.bytes(count * templateLength);
    int highest = 0;
    for (size_t at = 0; at < records.size(); at += templateLength) highest = std::max(highest, codeAt(&records[at]));
    return !reader.hasEnded() && highest < CharCode::Count;
}

std::optional<StoredTable> Kf_ReadTemplateTable(KnowledgeReader& reader, bool isSurelyAsked) {
    StoredTable stored;
    ShapeTemplates& table = stored.table;
    const bool hasTree = reader.byte();
    reader.byte();
    if (hasTree && !readTree(reader, table.tree)) return std::nullopt;

    const int count = reader.word();
    const bool isRead =
        isSurelyAsked ? readAll(reader, size_t(count), table) : readPacked(reader, size_t(count), stored.records);
    if (!isRead) return std::nullopt;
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
        std::optional<StoredTable> table = Kf_ReadTemplateTable(reader, index == TemplateTable::Normal);
        if (!table) return Result::KnowledgeCutShort;
        tables[index] = std::move(*table);
    }
    return reader.hasEnded() ? Result::KnowledgeCutShort : Result::Ok;
}

void Kf_FreeSectionT() { tables = {}; }
