/*
 * Builds the Huffman codes for Deflate in two steps: code lengths from how often symbols occur,
 * then the codes from the lengths alone. A reader that gets just the lengths can thus build the
 * same codes.
 */
#include "output/pdf/Deflate.h"
#include <algorithm>
#include <array>
#include <cstddef>
#include <functional>
#include <queue>
#include <utility>

namespace {

constexpr int mostBits = 32;

// A symbol's length is the number of its ancestors.
std::vector<uint8_t> lengthsOfTree(std::span<const uint32_t> frequencies) {
    using Node = std::pair<uint64_t, size_t>; // weight, place in parents
    std::priority_queue<Node, std::vector<Node>, std::greater<>> open;
    // The symbols take the first places; joined nodes are appended behind them.
    std::vector<size_t> parents(frequencies.size());
    for (size_t symbol = 0; symbol < frequencies.size(); symbol++)
        if (frequencies[symbol]) open.emplace(frequencies[symbol], symbol);
    std::vector<uint8_t> lengths(frequencies.size());
    // A lone symbol would be the root with length 0, which means unused, so it gets one bit.
    if (open.size() == 1) lengths[open.top().second] = 1;
    if (open.size() < 2) return lengths;
    while (open.size() > 1) {
        const Node first = open.top();
        open.pop();
        const Node second = open.top();
        open.pop();
        parents[first.second] = parents[second.second] = parents.size();
        open.emplace(first.first + second.first, parents.size());
        parents.push_back(0);
    }
    std::vector<uint8_t> depths(parents.size());
    // A parent always stands behind its children, so going backwards its depth is known first. The
    // root is skipped, and 0 marks unused symbols. Frequencies 1, 1, 2 give lengths 2, 2, 1.
    for (size_t node = parents.size() - 1; node-- > 0;)
        if (parents[node]) depths[node] = uint8_t(depths[parents[node]] + 1);
    std::copy_n(depths.begin(), lengths.size(), lengths.begin());
    return lengths;
}

}

std::vector<uint8_t> huffmanLengths(std::span<const uint32_t> frequencies, int longest) {
    std::vector<uint32_t> flattened(frequencies.begin(), frequencies.end());
    for (;;) {
        std::vector<uint8_t> lengths = lengthsOfTree(flattened);
        if (std::ranges::all_of(lengths, [&](int length) { return length <= longest; })) return lengths;
        // Rounding up keeps a used symbol at 1 or more. Halving evens out the weights and so
        // flattens the tree; the loop ends provided that a balanced tree of the used symbols fits
        // within longest.
        for (uint32_t& frequency : flattened) frequency = (frequency + 1) / 2;
    }
}

std::vector<uint32_t> huffmanCodes(std::span<const uint8_t> lengths) {
    std::array<uint32_t, mostBits> counts{}, next{};
    for (const uint8_t length : lengths) counts[length] += length > 0;
    // The first code of each length follows on from the codes one bit shorter. Lengths 2, 2, 1
    // give first codes 0 and 2, so the symbols get 10, 11 and 0 in binary.
    for (size_t length = 1; length < next.size(); length++) next[length] = (next[length - 1] + counts[length - 1]) << 1;
    std::vector<uint32_t> codes;
    for (const uint8_t length : lengths) codes.push_back(length ? next[length]++ : 0);
    return codes;
}
