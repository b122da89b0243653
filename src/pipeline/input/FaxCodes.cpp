/*
 * Keeps the code words for run lengths and row modes as strings of bits and turns them into tables
 * for both directions. For reading, a table is indexed by the next bits of the stream, and the
 * entry found there says which code they begin with and how long it is. For writing, a run leads
 * to the place of its code. Both kinds of run table are filled from the same walk over the string
 * lists, so the order of those lists settles which run a code means. Each table is built at the
 * first call that needs it and does not change afterwards.
 */
#include "pipeline/input/FaxCodes.h"

#include <algorithm>
#include <array>
#include <span>
#include <string_view>

namespace {

// Runs 0 to 63
constexpr const char* whiteCodes[] = {
    "00110101", "000111",   "0111",     "1000",     "1011",     "1100",     "1110",     "1111",
    "10011",    "10100",    "00111",    "01000",    "001000",   "000011",   "110100",   "110101",
    "101010",   "101011",   "0100111",  "0001100",  "0001000",  "0010111",  "0000011",  "0000100",
    "0101000",  "0101011",  "0010011",  "0100100",  "0011000",  "00000010", "00000011", "00011010",
    "00011011", "00010010", "00010011", "00010100", "00010101", "00010110", "00010111", "00101000",
    "00101001", "00101010", "00101011", "00101100", "00101101", "00000100", "00000101", "00001010",
    "00001011", "01010010", "01010011", "01010100", "01010101", "00100100", "00100101", "01011000",
    "01011001", "01011010", "01011011", "01001010", "01001011", "00110010", "00110011", "00110100"};
constexpr const char* blackCodes[] = {
    "0000110111",   "010",          "11",           "10",           "011",          "0011",         "0010",
    "00011",        "000101",       "000100",       "0000100",      "0000101",      "0000111",      "00000100",
    "00000111",     "000011000",    "0000010111",   "0000011000",   "0000001000",   "00001100111",  "00001101000",
    "00001101100",  "00000110111",  "00000101000",  "00000010111",  "00000011000",  "000011001010", "000011001011",
    "000011001100", "000011001101", "000001101000", "000001101001", "000001101010", "000001101011", "000011010010",
    "000011010011", "000011010100", "000011010101", "000011010110", "000011010111", "000001101100", "000001101101",
    "000011011010", "000011011011", "000001010100", "000001010101", "000001010110", "000001010111", "000001100100",
    "000001100101", "000001010010", "000001010011", "000000100100", "000000110111", "000000111000", "000000100111",
    "000000101000", "000001011000", "000001011001", "000000101011", "000000101100", "000001011010", "000001100110",
    "000001100111"};
// Runs 64, 128, ... 1728
constexpr const char* longWhiteCodes[] = {"11011",     "10010",     "010111",    "0110111",   "00110110",  "00110111",
                                          "01100100",  "01100101",  "01101000",  "01100111",  "011001100", "011001101",
                                          "011010010", "011010011", "011010100", "011010101", "011010110", "011010111",
                                          "011011000", "011011001", "011011010", "011011011", "010011000", "010011001",
                                          "010011010", "011000",    "010011011"};
constexpr const char* longBlackCodes[] = {
    "0000001111",    "000011001000",  "000011001001",  "000001011011",  "000000110011",  "000000110100",
    "000000110101",  "0000001101100", "0000001101101", "0000001001010", "0000001001011", "0000001001100",
    "0000001001101", "0000001110010", "0000001110011", "0000001110100", "0000001110101", "0000001110110",
    "0000001110111", "0000001010010", "0000001010011", "0000001010100", "0000001010101", "0000001011010",
    "0000001011011", "0000001100100", "0000001100101"};
// Runs 1792, 1856, ... 2560 of both colours
constexpr const char* longestCodes[] = {"00000001000",  "00000001100",  "00000001101",  "000000010010", "000000010011",
                                        "000000010100", "000000010101", "000000010110", "000000010111", "000000011100",
                                        "000000011101", "000000011110", "000000011111"};

// Calls use(code, run) for every code of a colour.
template<class Use> void forEachRunCode(bool isBlack, Use&& use) {
    // The run is carried on from list to list: 64 steps of 1 lead to 64, then 27 steps of 64 lead
    // to 1792, where the last list begins. A string added or left out would shift all runs behind
    // it.
    int run = 0;
    const auto useAll = [&](std::span<const char* const> codes, int step) {
        for (const char* code : codes) {
            use(code, run);
            run += step;
        }
    };
    // The lists of both colours must be equally long. Otherwise the choice between them would
    // decay to a pointer, from which no span can be made.
    useAll(isBlack ? blackCodes : whiteCodes, 1);
    useAll(isBlack ? longBlackCodes : longWhiteCodes, shortestMakeUpRun);
    useAll(longestCodes, shortestMakeUpRun);
}

// Reads the string as a binary number, first character highest. The length has to be kept beside
// it because leading zeros vanish in the value: "0111" gives 7 with length 4.
constexpr FaxBits bitsOf(std::string_view code) {
    FaxBits bits{0, int(code.size())};
    for (const char bit : code) bits.value = bits.value * 2 + (bit == '1');
    return bits;
}

// Enters the code at all places that begin with its bits.
template<class Table, class Entry> void enter(Table& table, int longest, FaxBits code, const Entry& entry) {
    // The free low bits can hold anything that follows the code. With 13 bits, white "0111" leaves
    // 9 of them free and fills the 512 places from 7 << 9 = 3584 to 4095. As no code of a table
    // begins with another one, these ranges never overlap and the order of entering does not
    // matter.
    const int free = longest - code.length;
    std::fill_n(table.begin() + (code.value << free), 1 << free, entry);
}

using CodeTable = std::array<FaxCode, 1 << longestFaxCode>;

// Places that no code reaches keep the zeros of the initialisation, and their length of 0 is what
// marks them as no code.
CodeTable tableOf(bool isBlack) {
    CodeTable table{};
    forEachRunCode(isBlack, [&](std::string_view code, int run) {
        enter(table, longestFaxCode, bitsOf(code), FaxCode{int16_t(run), uint8_t(code.size())});
    });
    return table;
}

// By run: those below 64, then the longer ones by their count of 64
using BitsTable = std::array<FaxBits, shortestMakeUpRun + longestFaxRun / shortestMakeUpRun>;

// Relies on the walk going by rising run, so that counting the calls gives the places that faxBits
// computes. 64 + 27 + 13 codes fill the 104 places exactly.
BitsTable bitsTableOf(bool isBlack) {
    BitsTable table{};
    size_t place = 0;
    forEachRunCode(isBlack, [&](std::string_view code, int) { table[place++] = bitsOf(code); });
    return table;
}

struct ModeCode {
    FaxBits code;
    FaxMode mode;
};
// These codes cover 126 of the 128 patterns of seven bits. Only 0000000 and 0000001 stay invalid.
constexpr ModeCode modeCodes[] = {
    {bitsOf("0001"), {FaxMode::Pass}},           {bitsOf("001"), {FaxMode::Horizontal}},
    {bitsOf("1"), {FaxMode::Vertical, 0}},       {bitsOf("011"), {FaxMode::Vertical, 1}},
    {bitsOf("000011"), {FaxMode::Vertical, 2}},  {bitsOf("0000011"), {FaxMode::Vertical, 3}},
    {bitsOf("010"), {FaxMode::Vertical, -1}},    {bitsOf("000010"), {FaxMode::Vertical, -2}},
    {bitsOf("0000010"), {FaxMode::Vertical, -3}}};

}

const FaxCode& faxCode(bool isBlack, uint32_t bits) {
    // The bits are used as an index unchecked, so they must be below 1 << 13. The reference stays
    // valid, since the tables are static.
    static const CodeTable white = tableOf(false), black = tableOf(true);
    return (isBlack ? black : white)[bits];
}

FaxBits faxBits(bool isBlack, int run) {
    static const BitsTable white = bitsTableOf(false), black = bitsTableOf(true);
    // Longer runs follow directly behind 63: 64 goes to 63 + 1 = 64, 128 to 65 and 2560 to 63 + 40
    // = 103, the last place. A run between two multiples of 64 would get the code of the lower
    // one.
    const int place = run < shortestMakeUpRun ? run : shortestMakeUpRun - 1 + run / shortestMakeUpRun;
    return (isBlack ? black : white)[size_t(place)];
}

FaxModeCode faxMode(uint32_t bits) {
    static const auto table = [] {
        std::array<FaxModeCode, 1 << longestFaxMode> modes;
        // Invalid entries carry the full length, so that a reader waits for all seven bits before
        // it judges them.
        modes.fill({{FaxMode::Invalid}, longestFaxMode});
        for (const auto& [code, mode] : modeCodes) enter(modes, longestFaxMode, code, FaxModeCode{mode, code.length});
        return modes;
    }();
    return table[bits];
}

// The mode must be one of those in the list, as the result of the search is used directly. The
// offset is compared too, so Pass and Horizontal need an offset of 0.
FaxBits faxBits(FaxMode mode) { return std::ranges::find(modeCodes, mode, &ModeCode::mode)->code; }
