/*
 * Small helpers make numbers and padded text as bytes, the section functions join them with +, and
 * languageFile puts the sections in their order. LexiconWriter first collects words in a tree of
 * states; its file() then lays the tree out as lists of bytes and puts a header and a directory in
 * front. The layout flags have to be set before that call. MemoryStream hands the finished bytes
 * to a loader through the callbacks of a file.
 */
#pragma once

// Writes small shape and language files for the tests.

#include "engine/IoCallbacks.h"
#include "text/CharTable.h"

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <map>
#include <memory>
#include <string>
#include <utility>
#include <vector>

using Bytes = std::vector<uint8_t>;

inline Bytes operator+(Bytes left, const Bytes& right) {
    left.insert(left.end(), right.begin(), right.end());
    return left;
}
// High byte first: number(1252, 2) gives 4 and 228. Bits above the length are dropped.
inline Bytes number(uint32_t value, int length) {
    Bytes bytes;
    for (int i = length - 1; i >= 0; --i) bytes.push_back(uint8_t(value >> (8 * i)));
    return bytes;
}
// Pads with zero bytes or cuts: text("6", 9) is the digit and eight zeros.
inline Bytes text(const std::string& characters, size_t length) {
    Bytes bytes(characters.begin(), characters.end());
    bytes.resize(length);
    return bytes;
}
inline Bytes item(int value) { return number(uint32_t(value), 4); }

// A stream over bytes in memory.
struct MemoryStream {
    Bytes bytes;
    size_t position = 0;
    IoCallbacks callbacks{};

    explicit MemoryStream(Bytes content) : bytes(std::move(content)) {
        callbacks.context = this;
        callbacks.getChar = [](void* context) {
            auto& self = *static_cast<MemoryStream*>(context);
            return self.position < self.bytes.size() ? int(self.bytes[self.position++]) : -1;
        };
        callbacks.read = [](void* buffer, size_t size, size_t count, void* context) {
            auto& self = *static_cast<MemoryStream*>(context);
            // Like fread, whole items only: with 10 bytes left, a wish for 3 items of 4 gives 2
            // and leaves 2 bytes. size must not be 0.
            const size_t items = std::min(count, (self.bytes.size() - self.position) / size);
            if (items) std::memcpy(buffer, self.bytes.data() + self.position, items * size);
            self.position += items * size;
            return items;
        };
        callbacks.isEnd = [](void* context) {
            auto& self = *static_cast<MemoryStream*>(context);
            // Unlike feof, this is true once the last byte has been taken, before a read has
            // failed.
            return int(self.position >= self.bytes.size());
        };
    }
    // The callbacks hold the address of this object, which a copy would carry along.
    MemoryStream(const MemoryStream&) = delete;
    operator const IoCallbacks&() const { return callbacks; }
};

// Section s without its letter.
inline Bytes characterSection(const std::vector<CharInfo>& records, const std::vector<std::string>& strings = {},
                              const std::vector<ConfusionEntry>& groups = {}) {
    // Strings and groups are counted in one byte, records in two, so at most 255 and 65535 fit.
    Bytes section = number(2, 1) + number(uint32_t(strings.size()), 1);
    for (const std::string& string : strings) section = section + text(string, 4);
    section = section + number(uint32_t(groups.size()), 1);
    for (const ConfusionEntry& group : groups) {
        section.push_back(group.key);
        section.insert(section.end(), std::begin(group.members), std::end(group.members));
    }
    section = section + number(uint32_t(records.size()), 2);
    for (const CharInfo& record : records) {
        section = section + number(uint32_t(record.code), 2) + number(0, 4) +
                  Bytes{record.otherCase, record.storedAs[0], record.storedAs[1], record.lookAlikeKey} +
                  text(record.name, 15) + number(record.attributes, 2) + number(record.metrics, 2) +
                  number(record.shapeClass, 2) + number(record.variantKinds, 2) + number(record.flags, 4) +
                  number(uint32_t(record.variants.size()), 1);
        // The texts of all variants come first and then all their flags, not pair by pair.
        for (const CharVariant& variant : record.variants) section.push_back(uint8_t(variant.text));
        for (const CharVariant& variant : record.variants) section = section + number(variant.flags, 2);
        section = section + Bytes{uint8_t(record.handler), record.caselessCode, uint8_t(record.pieces)};
    }
    return section;
}

// A lexicon in which every state is one list of letters, each with a pointer to the list that follows. Both cases are
// one letter.
class LexiconWriter {
public:
    bool isDense = false;   // the first letters stand at places that their numbers name
    bool isInPlace = false; // behind each letter stands the list itself

    // The category is a bit's number.
    void add(const std::string& word, int category) {
        State* state = &root;
        for (const char character : word) {
            // Words with the same beginning share states, and a word added again only replaces its
            // category. Characters that letterOf does not know would all meet at 0, so words must
            // keep to its list.
            std::unique_ptr<State>& next = state->next[letterOf(character)];
            if (!next) next = std::make_unique<State>();
            state = next.get();
        }
        state->category = category;
    }

    Bytes file() {
        // Starts afresh, so one writer can be written in several layouts. The byte in front keeps
        // every list away from place 0.
        data = {0};
        // start is taken after the lists are written, as the declarations run from left to right,
        // and so is the place of the record appended next.
        const uint32_t firstList = isDense ? writeDenseList(root) : writeList(root), start = uint32_t(data.size());
        data = data + Bytes{firstLetter} + pointer(firstList);

        // Places counted from the start of the file: 92, 92, 102, 358, 360 and 392. directory
        // begins behind the header, hence the subtractions below; data follows at 392, and its
        // pointers count from there.
        constexpr uint32_t header = 92, codeList = header, codeTable = codeList + 10,
                           entryOffsets = codeTable + 128 * 2, entry = entryOffsets + 2, end = entry + 32;
        Bytes directory(end - header);
        put(directory, 0, {10, 127}); // length of a record, last character
        put(directory, 8, number(codeTable, 2));
        for (int code = 0; code < 128; ++code) {
            const int letter = letterOf(char(code));
            // Two bytes for each code: a and A both give 4, characters without a number give 255.
            put(directory, codeTable - header + 2 * size_t(code), {uint8_t(letter ? letter : 255), 0});
        }
        put(directory, entryOffsets - header, number(entry, 2));
        put(directory, entry - header + 9, number(start, 3));

        Bytes head(header);
        put(head, 5, {3, 1, 1, 2, firstLetter});
        put(head, 18, number(end, 2) + number(codeList, 2));
        put(head, 32, {header, 0, 2, denseLetter});
        put(head, 42, number(entryOffsets, 2));
        put(head, 47, {1});
        put(head, 68, number(uint32_t(data.size()), 4));
        put(head, 82, {1});
        return head + directory + data;
    }

private:
    static constexpr uint8_t firstLetter = 4; // two blocks of data
    static constexpr uint8_t denseLetter = 248;

    struct State {
        std::map<int, std::unique_ptr<State>> next;
        int category = 0;
    };
    State root;
    Bytes data;

    // Numbers are multiples of 4, a being 4 and z 104, which leaves the two lowest bits for the
    // marks that listOf adds: 1 where a word ends, 2 where another node follows.
    static int letterOf(char character) {
        static const std::string known = "abcdefghijklmnopqrstuvwxyz0123456789.,-'";
        if (!character) return 0;
        const size_t place = known.find(char(std::tolower(character)));
        return place == std::string::npos ? 0 : int(place + 1) * 4;
    }
    static void put(Bytes& bytes, size_t at, const Bytes& value) {
        std::copy(value.begin(), value.end(), bytes.begin() + ptrdiff_t(at));
    }
    // Three bytes: 70000 becomes 3, 17, 112, as it is 65536 + 4464.
    static Bytes pointer(uint32_t place) { return Bytes{uint8_t(2 + place / 65536)} + number(place % 65536, 2); }
    uint32_t append(const Bytes& list) {
        data = data + list;
        return uint32_t(data.size() - list.size());
    }

    uint32_t writeList(const State& state) { return append(listOf(state)); }

    // Gives a state's nodes in the order of their letters' numbers. With pointers, the lists
    // behind it go into data first, since their places must be known; with isInPlace they are
    // nested in the result.
    Bytes listOf(const State& state) {
        std::vector<Bytes> nodes;
        // The end of a word is also a node of its own, first in the list; for category 6 it points
        // to the bytes 28 and 0.
        if (state.category)
            nodes.push_back(Bytes{firstLetter} + pointer(append({uint8_t(firstLetter + state.category * 4), 0})));
        for (const auto& [letter, next] : state.next) {
            const int endsWord = next->category ? 1 : 0;
            nodes.push_back(Bytes{uint8_t(firstLetter + letter + endsWord)} +
                            (isInPlace ? listOf(*next) : pointer(writeList(*next))));
        }
        Bytes list;
        for (size_t i = 0; i < nodes.size(); ++i) {
            // An a that ends a word is 4 + 4 + 1 = 9; with another node behind it, 11.
            if (i + 1 < nodes.size()) nodes[i][0] += 2;
            list = list + nodes[i];
        }
        return list;
    }

    // A letter and its pointer are as long as the numbers of letters are apart.
    uint32_t writeDenseList(const State& state) {
        Bytes list(denseLetter);
        list[0] = firstLetter;
        for (const auto& [letter, next] : state.next)
            put(list, size_t(letter),
                Bytes{uint8_t(firstLetter + letter + (next->category ? 1 : 0))} + pointer(writeList(*next)));
        // The dense list is reached through a list of one node: 252, which still fits a byte, and
        // a pointer to the places.
        const uint32_t places = append(list);
        return append(Bytes{firstLetter + denseLetter} + pointer(places));
    }
};

inline Bytes languageHeader(int language) {
    return item(1) + item(125) + item(83) + item(0) + item(1252) + item(language);
}
inline Bytes lexiconSection(int language, LexiconWriter& lexicon) {
    LexiconWriter names;
    names.add("quorvex", 6);
    return item('m') + item(language) + lexicon.file() + item(12) + names.file() + text("6", 9) + text("1", 9) +
           text("dummy\n", 6);
}
inline Bytes languageFile(int language, const Bytes& characters, LexiconWriter& lexicon) {
    Bytes constants;
    for (const char* value : {"44", "46", "145", "146", "147", "148"}) constants = constants + text(value, 16);
    // Six values of 16 bytes, then spaces up to the length of 23 values.
    constants.resize(23 * 16, ' ');
    return languageHeader(language) + item('s') + characters + item('f') + number(6, 1) + text("etaoin", 6) +
           item('q') + constants + lexiconSection(language, lexicon);
}
