/*
 * Compresses data into a zlib stream with a single block of fixed Huffman codes. At each place the
 * longest earlier match is sought through chains of places with equal hashes, and written as a
 * length and a distance, or else the byte is written as it is. A bit stream gathers the codes,
 * which have to be filled up to a whole byte before the checksum follows. Empty data gives a valid
 * stream with just the end symbol.
 */
#include "bridge/Deflate.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <vector>

namespace {

constexpr size_t shortestMatch = 3, longestMatch = 258, farthestMatch = 32768;

// Lengths from 3 on and distances from 1 on, each row with the smallest value of a code. The extra bits tell which one
// of those up to the next row is meant.
constexpr std::array<uint16_t, 29> lengthCodes{3,  4,  5,  6,  7,  8,  9,  10, 11,  13,  15,  17,  19,  23, 27,
                                               31, 35, 43, 51, 59, 67, 83, 99, 115, 131, 163, 195, 227, 258};
constexpr std::array<uint16_t, 30> distanceCodes{1,    2,    3,    4,    5,    7,    9,    13,    17,    25,
                                                 33,   49,   65,   97,   129,  193,  257,  385,   513,   769,
                                                 1025, 1537, 2049, 3073, 4097, 6145, 8193, 12289, 16385, 24577};

class BitStream {
public:
    // Fewer than 8 bits wait between calls. The value must have no bits above the count, or they
    // would spill into what follows.
    void add(uint32_t value, int count) { // the lowest bit first
        waiting |= uint64_t(value) << waitingCount;
        for (waitingCount += count; waitingCount >= 8; waitingCount -= 8, waiting >>= 8) bytes += char(waiting);
    }
    void addCode(uint32_t code, int count) { // the highest bit first
        for (int bit = count - 1; bit >= 0; bit--) add(code >> bit & 1, 1);
    }
    // With 3 bits waiting it adds 5, with none it adds none.
    void fillByte() { add(0, (8 - waitingCount) % 8); }

    std::string bytes;

private:
    uint64_t waiting = 0;
    int waitingCount = 0;
};

// A byte, the end (256), or the code of a length (257 and on)
void addSymbol(BitStream& out, uint32_t symbol) {
    // The fixed code has 7 to 9 bits by range: 65 becomes 0x71 in 8 bits, the end symbol seven
    // zeros.
    if (symbol < 144) return out.addCode(0x30 + symbol, 8);
    if (symbol < 256) return out.addCode(0x190 + symbol - 144, 9);
    if (symbol < 280) return out.addCode(symbol - 256, 7);
    out.addCode(0xC0 + symbol - 280, 8);
}

struct Match {
    size_t length = 0, distance = 0;
};

void addMatch(BitStream& out, const Match& match) {
    const auto placeOf = [](const auto& codes, size_t value) {
        return size_t(std::ranges::upper_bound(codes, value) - codes.begin()) - 1;
    };
    // The last row not above the value is its code. Length 20 falls in row 12 (from 19): symbol
    // 269 and 1 in 2 extra bits. Distance 100 falls in row 13 (from 97): 3 in 5 extra bits.
    const size_t length = placeOf(lengthCodes, match.length), distance = placeOf(distanceCodes, match.distance);
    // The last row stands for 258 alone and so has no extra bits.
    const int lengthBits = length < 8 || length == 28 ? 0 : int(length) / 4 - 1;
    addSymbol(out, uint32_t(257 + length));
    out.add(uint32_t(match.length - lengthCodes[length]), lengthBits);
    out.addCode(uint32_t(distance), 5);
    out.add(uint32_t(match.distance - distanceCodes[distance]), distance < 4 ? 0 : int(distance) / 2 - 1);
}

// Where the same three bytes stood before.
class EarlierPlaces {
public:
    explicit EarlierPlaces(std::string_view data) : data(data), latest(1 << 15, none), before(data.size(), none) {}

    // Puts the place at the head of its chain, with a link to the former head, so chains run from
    // near to far. The last two bytes start no triple and are left out.
    void add(size_t place) {
        if (place + shortestMatch > data.size()) return;
        size_t& head = latest[hashAt(place)];
        before[place] = head;
        head = place;
    }

    // The place itself must not have been added yet, or it would match itself at distance 0.
    Match longestAt(size_t place) const {
        Match best;
        if (place + shortestMatch > data.size()) return best;
        const size_t most = std::min(longestMatch, data.size() - place);
        int tries = 100;
        // Distances only grow along the chain, so the first that is too far ends it. The tries
        // bound the time on data that repeats much.
        for (size_t other = latest[hashAt(place)]; other != none && place - other <= farthestMatch && tries--;
             other = before[other]) {
            // The match may run on into the bytes at the place itself: in a row of equal bytes,
            // distance 1 serves for the whole length.
            size_t length = 0;
            while (length < most && data[other + length] == data[place + length]) length++;
            // Only a longer one replaces the best, so the nearest of equals stays, which needs
            // fewer extra bits or as many.
            if (length > best.length) best = {length, place - other};
        }
        // Different triples can share a hash, so a chain may yield less than three equal bytes.
        return best.length < shortestMatch ? Match{} : best;
    }

private:
    static constexpr size_t none = size_t(-1);
    size_t hashAt(size_t place) const {
        const auto byte = [&](size_t i) { return uint32_t(uint8_t(data[place + i])); };
        // The shift leaves 15 of 32 bits, just the size of the table of heads.
        return ((byte(0) << 16 | byte(1) << 8 | byte(2)) * 2654435761u) >> 17;
    }

    std::string_view data;
    std::vector<size_t> latest, before;
};

uint32_t adler32(std::string_view data) {
    constexpr uint32_t modulus = 65521;
    uint32_t sum = 1, sumOfSums = 0;
    for (const char byte : data) {
        // Reduced at each byte, so neither sum can overflow. The single byte 97 gives 98 in both
        // halves.
        sum = (sum + uint8_t(byte)) % modulus;
        sumOfSums = (sumOfSums + sum) % modulus;
    }
    return sumOfSums << 16 | sum;
}

}

std::string deflated(std::string_view data) {
    BitStream out;
    out.bytes = "\x78\x01";
    out.add(1, 1); // the only block
    out.add(1, 2); // fixed codes
    EarlierPlaces places(data);
    for (size_t place = 0; place < data.size();) {
        const Match match = places.longestAt(place);
        if (match.length)
            addMatch(out, match);
        else
            addSymbol(out, uint8_t(data[place]));
        // Each byte of a match is added too, so that later matches can begin inside it.
        for (const size_t end = place + std::max(match.length, size_t(1)); place < end; place++) places.add(place);
    }
    addSymbol(out, 256);
    out.fillByte();
    const uint32_t check = adler32(data);
    // Goes past the bit stream straight into the bytes, highest first, so no bits may be waiting.
    for (int shift = 24; shift >= 0; shift -= 8) out.bytes += char(check >> shift);
    return out.bytes;
}
