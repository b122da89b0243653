/*
 * Compresses data into a zlib stream of one block with Huffman codes made for it. tokensOf() first
 * turns the data into single bytes and matches with earlier places, found through a hash table
 * with chains. addBlock() counts the tokens, builds the two codes from the counts, writes the code
 * lengths and then the tokens. The stream ends with a checksum of the uncompressed data. Since the
 * counts must be known before the first token is written, the tokens of the whole input are held
 * in memory.
 */
#include "output/pdf/Deflate.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <vector>

namespace {

constexpr size_t shortestMatch = 3, longestMatch = 258, farthestMatch = 32768;
constexpr uint32_t endOfBlock = 256, firstLength = 257; // symbols behind the bytes

// Lengths from 3 on and distances from 1 on, each row with the smallest value of a code. The extra bits tell which one
// of those up to the next row is meant.
constexpr std::array<uint16_t, 29> lengthCodes{3,  4,  5,  6,  7,  8,  9,  10, 11,  13,  15,  17,  19,  23, 27,
                                               31, 35, 43, 51, 59, 67, 83, 99, 115, 131, 163, 195, 227, 258};
constexpr std::array<uint16_t, 30> distanceCodes{1,    2,    3,    4,    5,    7,    9,    13,    17,    25,
                                                 33,   49,   65,   97,   129,  193,  257,  385,   513,   769,
                                                 1025, 1537, 2049, 3073, 4097, 6145, 8193, 12289, 16385, 24577};

class BitStream {
public:
    void add(uint32_t value, int count) { // the lowest bit first
        // Fewer than 8 bits wait between calls, so there is ample room in 64. The value must have
        // no bits above count, as they would mix with what is added next.
        waiting |= uint64_t(value) << waitingCount;
        for (waitingCount += count; waitingCount >= 8; waitingCount -= 8, waiting >>= 8) bytes += char(waiting);
    }
    // Huffman codes go in from their highest bit, unlike the other fields, so they are added bit
    // by bit.
    void addCode(uint32_t code, int count) { // the highest bit first
        for (int bit = count - 1; bit >= 0; bit--) add(code >> bit & 1, 1);
    }
    // Adds 0 to 7 zero bits, none when the last byte is already full.
    void fillByte() { add(0, (8 - waitingCount) % 8); }

    std::string bytes;

private:
    uint64_t waiting = 0;
    int waitingCount = 0;
};

// What a match, or a byte without one, becomes in the block.
struct Token {
    uint32_t symbol = 0, extra = 0;
    int extraBits = 0;
    uint32_t distance = 0, distanceExtra = 0; // of a match
    int distanceBits = 0;
};

struct Match {
    size_t length = 0, distance = 0;
};

Token tokenOf(const Match& match) {
    const auto placeOf = [](const auto& codes, size_t value) {
        // The last row not above the value. Length 20 falls in row 12, which starts at 19: symbol
        // 269, extra 1 in 2 bits. Distance 100 falls in row 13, which starts at 97: extra 3 in 5
        // bits.
        return size_t(std::ranges::upper_bound(codes, value) - codes.begin()) - 1;
    };
    const size_t length = placeOf(lengthCodes, match.length), distance = placeOf(distanceCodes, match.distance);
    return {.symbol = uint32_t(firstLength + length),
            .extra = uint32_t(match.length - lengthCodes[length]),
            .extraBits = length < 8 || length == 28 ? 0 : int(length) / 4 - 1,
            .distance = uint32_t(distance),
            .distanceExtra = uint32_t(match.distance - distanceCodes[distance]),
            .distanceBits = distance < 4 ? 0 : int(distance) / 2 - 1};
}

struct Code {
    Code(std::span<const uint32_t> frequencies, int longest)
        : lengths(huffmanLengths(frequencies, longest)), codes(huffmanCodes(lengths)) {}
    void add(BitStream& out, uint32_t symbol) const { out.addCode(codes[symbol], lengths[symbol]); }

    // Must stay declared before codes: members are initialised in this order, and the codes are
    // computed from the lengths.
    std::vector<uint8_t> lengths;
    std::vector<uint32_t> codes;
};

// The lengths of both codes come first, in a code of their own, with runs in short.
void addLengths(BitStream& out, const Code& symbols, const Code& distances) {
    constexpr uint32_t repeatLast = 16, fewZeros = 17, manyZeros = 18;
    constexpr std::array<uint8_t, 19> order{16, 17, 18, 0, 8, 7, 9, 6, 10, 5, 11, 4, 12, 3, 13, 2, 14, 1, 15};
    // Both lists are joined into one, so a run may cross from the symbols into the distances.
    std::vector<uint8_t> lengths = symbols.lengths;
    lengths.insert(lengths.end(), distances.lengths.begin(), distances.lengths.end());
    std::vector<Token> tokens;
    std::array<uint32_t, order.size()> frequencies{};
    for (size_t i = 0; i < lengths.size();) {
        const bool isRepeated = i > 0 && lengths[i] == lengths[i - 1];
        // The longest run one token can tell: 6 for a repeated length, 138 for zeros. The rest is
        // left to the next round.
        const size_t most = std::min(lengths.size() - i, size_t(lengths[i] ? 6 : 138));
        size_t run = 1;
        while (run < most && lengths[i + run] == lengths[i]) run++;
        // A length other than 0 must be written once before it can be repeated. Eight lengths of 8
        // become 8, a repeat of 6 and another 8; 20 zeros become one manyZeros with extra 9.
        Token token{.symbol = lengths[i]};
        if (run >= 3 && !lengths[i])
            token = run > 10 ? Token{.symbol = manyZeros, .extra = uint32_t(run - 11), .extraBits = 7}
                             : Token{.symbol = fewZeros, .extra = uint32_t(run - 3), .extraBits = 3};
        else if (run >= 3 && isRepeated)
            token = {.symbol = repeatLast, .extra = uint32_t(run - 3), .extraBits = 2};
        else
            run = 1;
        frequencies[token.symbol]++;
        tokens.push_back(token);
        i += run;
    }
    // No longer than 7, because each of these lengths is written in 3 bits below.
    const Code code(frequencies, 7);
    // The three counts are sent less their smallest allowed values. The lists are not shortened,
    // so these are 286 - 257, 30 - 1 and 19 - 4.
    out.add(uint32_t(symbols.lengths.size() - firstLength), 5);
    out.add(uint32_t(distances.lengths.size() - 1), 5);
    out.add(order.size() - 4, 4);
    for (const uint8_t length : order) out.add(code.lengths[length], 3);
    for (const Token& token : tokens) {
        code.add(out, token.symbol);
        out.add(token.extra, token.extraBits);
    }
}

void addBlock(BitStream& out, const std::vector<Token>& tokens) {
    std::array<uint32_t, firstLength + lengthCodes.size()> symbolCounts{};
    std::array<uint32_t, distanceCodes.size()> distanceCounts{};
    for (const Token& token : tokens) {
        symbolCounts[token.symbol]++;
        // Bytes and the end of the block have no distance. Their field is 0 and would be counted
        // as distance code 0.
        if (token.symbol >= firstLength) distanceCounts[token.distance]++;
    }
    const Code symbols(symbolCounts, 15), distances(distanceCounts, 15);
    addLengths(out, symbols, distances);
    for (const Token& token : tokens) {
        symbols.add(out, token.symbol);
        out.add(token.extra, token.extraBits);
        if (token.symbol < firstLength) continue;
        distances.add(out, token.distance);
        out.add(token.distanceExtra, token.distanceBits);
    }
}

// Where the same three bytes stood before.
class EarlierPlaces {
public:
    // latest has a slot for each 15-bit hash with the newest place; before links each place to the
    // one ahead of it with the same hash.
    explicit EarlierPlaces(std::string_view data) : data(data), latest(1 << 15, none), before(data.size(), none) {}

    void add(size_t place) {
        // The last two places have no three bytes to hash.
        if (place + shortestMatch > data.size()) return;
        size_t& head = latest[hashAt(place)];
        before[place] = head;
        head = place;
    }

    Match longestAt(size_t place) const {
        Match best;
        if (place + shortestMatch > data.size()) return best;
        const size_t most = std::min(longestMatch, data.size() - place);
        // Limits the work on data that repeats a lot, where chains grow long; a longer match
        // further back may be missed.
        int tries = 100;
        // The chain runs from near to far, so it can end at the first place beyond the window.
        for (size_t other = latest[hashAt(place)]; other != none && place - other <= farthestMatch && tries--;
             other = before[other]) {
            // Compared from the first byte on, since other bytes can share the hash. The match may
            // run on past place itself: in aaaaa, place 1 matches place 0 for 4 bytes at distance
            // 1.
            size_t length = 0;
            while (length < most && data[other + length] == data[place + length]) length++;
            // Only a longer match replaces the best, so among equal ones the nearest stays, which
            // needs no more extra bits than a farther one.
            if (length > best.length) best = {length, place - other};
        }
        return best.length < shortestMatch ? Match{} : best;
    }

private:
    static constexpr size_t none = size_t(-1);
    size_t hashAt(size_t place) const {
        const auto byte = [&](size_t i) { return uint32_t(uint8_t(data[place + i])); };
        return ((byte(0) << 16 | byte(1) << 8 | byte(2)) * 2654435761u) >> 17;
    }

    std::string_view data;
    std::vector<size_t> latest, before;
};

std::vector<Token> tokensOf(std::string_view data) {
    std::vector<Token> tokens;
    EarlierPlaces places(data);
    for (size_t place = 0; place < data.size();) {
        const Match match = places.longestAt(place);
        tokens.push_back(match.length ? tokenOf(match) : Token{.symbol = uint8_t(data[place])});
        // Places inside a match are added too, so later data can refer to them. This follows the
        // search, or a place would find itself.
        for (const size_t end = place + std::max(match.length, size_t(1)); place < end; place++) places.add(place);
    }
    // Needed even for empty data: a reader stops at this symbol.
    tokens.push_back({.symbol = endOfBlock});
    return tokens;
}

uint32_t adler32(std::string_view data) {
    constexpr uint32_t modulus = 65521;
    uint32_t sum = 1, sumOfSums = 0;
    for (const char byte : data) {
        // Reduced at each step, both sums stay below 65536 and fit the two halves of the result.
        sum = (sum + uint8_t(byte)) % modulus;
        sumOfSums = (sumOfSums + sum) % modulus;
    }
    return sumOfSums << 16 | sum;
}

}

std::string deflated(std::string_view data) {
    BitStream out;
    // The header of the zlib stream goes straight into the bytes, as no bits are waiting yet.
    out.bytes = "\x78\x01";
    out.add(1, 1); // the only block
    out.add(2, 2); // with codes of its own
    addBlock(out, tokensOf(data));
    // Must come before the checksum, which is added as whole bytes; bits still waiting would be
    // lost.
    out.fillByte();
    const uint32_t check = adler32(data);
    // The highest byte first, unlike the bit fields of the block.
    for (int shift = 24; shift >= 0; shift -= 8) out.bytes += char(check >> shift);
    return out.bytes;
}
