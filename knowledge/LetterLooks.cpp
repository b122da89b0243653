#include "LetterLooks.h"

#include <fstream>
#include <iterator>
#include <stdexcept>

namespace maker {

namespace {

// Reads what ByteWriter wrote.
class ByteReader {
public:
    explicit ByteReader(std::string bytes) : bytes(std::move(bytes)) {}

    int byte() { return uint8_t(bytes.at(place++)); }
    int word() {
        const int high = byte();
        return high << 8 | byte();
    }
    void skip(size_t count) { place += count; }

private:
    std::string bytes;
    size_t place = 0;
};

LetterLook lookOfRecord(ByteReader& file) {
    file.skip(8 + 15); // other codes, and the name
    const int attributes = file.word();
    file.skip(2);
    LetterLook look{.shapeClass = uint32_t(file.word())};
    file.skip(2 + 4);
    const int variants = file.byte();
    file.skip(size_t(variants) * 3 + 2);
    look.pieces = file.byte();
    constexpr double wide = 2, narrow = 1;
    look.width = attributes & int(Look::Wide) ? wide : narrow;
    look.overhangsRight = attributes & int(Look::OverhangsRight);
    return look;
}

}

std::map<int, LetterLook> looksInShapeFile(const std::string& path) {
    std::ifstream stream(path, std::ios::binary);
    ByteReader file({std::istreambuf_iterator<char>(stream), {}});
    std::map<int, LetterLook> looks;
    try {
        constexpr size_t beforeCharacters = 34; // the header and section c
        file.skip(beforeCharacters + 3);
        if (file.byte() != 's' || file.byte() != 2) throw std::out_of_range("another section");
        file.skip(size_t(file.byte()) * 4);
        file.skip(size_t(file.byte()) * (1 + sizeof ConfusionEntry::members));
        for (int count = file.word(); count > 0; --count) {
            const int code = file.word();
            looks[code] = lookOfRecord(file);
        }
    } catch (const std::out_of_range&) {
        throw std::runtime_error("the letters of the script, " + path + ", are missing or damaged");
    }
    return looks;
}

}
