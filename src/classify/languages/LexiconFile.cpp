#include "classify/languages/LexiconFile.h"

#include <algorithm>

namespace {

constexpr size_t blockSize = 65536;

// Big-endian numbers at any place; 0 beyond the end.
struct BytesView {
    const FileBytes& bytes;
    uint8_t byte(size_t at) const { return at < bytes.size() ? bytes[at] : 0; }
    uint16_t word(size_t at) const { return uint16_t(byte(at) << 8 | byte(at + 1)); }
    uint32_t place(size_t at) const { return uint32_t(byte(at)) << 16 | word(at + 1); } // block and offset
    uint32_t number(size_t at) const { return uint32_t(word(at)) << 16 | word(at + 2); }
};

// Reads the first code table, the only one that words are looked up with. False when it is missing.
bool readLetters(LexiconFile& file, const BytesView& directory, size_t headerLength, size_t list, int tables,
                 bool hasTwoByteEntries) {
    constexpr uint8_t noLetter = 255;
    const int recordLength = directory.byte(list);
    for (int i = 0; i < tables; ++i) {
        const size_t record = list + size_t(i) * recordLength;
        if (directory.byte(record + 3) != 0) continue;
        const int first = directory.byte(record + 5);
        const int last =
            directory.byte(record + 1) ? directory.byte(record + 1) : first + directory.byte(record + 7) - 1;
        size_t place = directory.word(record + 8) - headerLength;
        for (int code = first; code <= std::min(last, 255); ++code) {
            const uint8_t letter = directory.byte(place++);
            const uint8_t steps = hasTwoByteEntries ? directory.byte(place++) : letter & 3;
            if (letter != noLetter) file.letters[code] = {uint8_t(letter & ~3), steps};
        }
        return true;
    }
    return false;
}

bool isLetter(const LexiconFile& file, int byte) { return byte >= file.firstLetter; }

uint8_t byteAt(const LexCursor& cursor) {
    return cursor.position < cursor.file->data.size() ? cursor.file->data[cursor.position] : 0;
}
uint8_t letterAt(const LexCursor& cursor) { return uint8_t((byteAt(cursor) - cursor.file->firstLetter) & ~3); }
bool hasMoreSiblings(const LexCursor& cursor) { return (byteAt(cursor) - cursor.file->firstLetter) & 2; }
bool mayEndWord(const LexCursor& cursor) { return (byteAt(cursor) - cursor.file->firstLetter) & 1; }

// Where the pointer at the cursor leads; the data's end when nowhere.
uint32_t pointerTarget(const LexCursor& cursor) {
    const LexiconFile& file = *cursor.file;
    const BytesView data{file.data}, directory{file.directory};
    const int byte = byteAt(cursor);
    if (byte >= file.firstFarPointer)
        return uint32_t(byte - file.firstFarPointer) << 16 | data.word(cursor.position + 1);
    const bool isLong = byte >= file.firstLongIndex;
    const int index =
        isLong ? (byte - file.firstLongIndex) * 256 + data.byte(cursor.position + 1) : byte - file.firstShortIndex;
    if (index < 0) return uint32_t(file.data.size());
    const size_t table = isLong ? file.longIndexes : file.shortIndexes;
    return file.hasTwoByteIndexes ? directory.word(table + 2 * index) : directory.place(table + 3 * index);
}

int pointerLength(const LexCursor& cursor) {
    const LexiconFile& file = *cursor.file;
    const int byte = byteAt(cursor);
    if (byte < file.firstLongIndex) return 1;
    if (byte < file.firstFarPointer) return 2;
    if (!file.hasFarTrailers) return 3;
    const BytesView data{file.data};
    if (data.byte(cursor.position + 3)) return 4;
    return data.byte(cursor.position + 4) ? 6 : 8;
}

// Follows pointers until the cursor stands on a letter.
bool Lex_Resolve(LexCursor& cursor) {
    constexpr int longestChain = 64;
    for (int i = 0; i < longestChain; ++i) {
        if (isLetter(*cursor.file, byteAt(cursor))) return true;
        if (cursor.position >= cursor.file->data.size()) return false;
        cursor.position = pointerTarget(cursor);
    }
    cursor.file->isDamaged = true;
    return false;
}

// Passes over the letter and all that hangs beneath it in place. Beneath every letter stands one list or pointer, and
// every further sibling needs one more.
bool Lex_NextSibling(LexCursor& cursor) {
    const LexiconFile& file = *cursor.file;
    ++cursor.position;
    for (int open = 1; open > 0;) {
        if (cursor.position >= file.data.size()) {
            file.isDamaged = true;
            return false;
        }
        if (isLetter(file, byteAt(cursor))) {
            open += hasMoreSiblings(cursor);
            ++cursor.position;
        } else {
            --open;
            cursor.position += pointerLength(cursor);
        }
    }
    return Lex_Resolve(cursor);
}

// In a dense list each of the letters has a place of its own, so many bytes from the start as its number says.
bool findInDenseList(uint8_t letter, LexCursor& cursor) {
    ++cursor.position;
    if (!Lex_Resolve(cursor)) return false;
    cursor.position += letter;
    return isLetter(*cursor.file, byteAt(cursor)) && letterAt(cursor) == letter;
}

// Looks for the letter in the list that starts at the cursor.
bool Lex_FindChild(uint8_t letter, LexCursor& cursor) {
    if (!Lex_Resolve(cursor)) return false;
    for (int siblings = 0; siblings < 256; ++siblings) {
        if (letterAt(cursor) == letter) return true;
        if (letterAt(cursor) == cursor.file->denseLetter) return findInDenseList(letter, cursor);
        if (!hasMoreSiblings(cursor) || !Lex_NextSibling(cursor)) return false;
    }
    cursor.file->isDamaged = true;
    return false;
}

bool stepDown(LexCursor& cursor) {
    ++cursor.position;
    return byteAt(cursor) != 0;
}

// Where the character leads; 0: nowhere.
uint32_t placeAfter(const LexiconLetter& letter, LexCursor cursor) {
    for (int step = 0; step <= letter.prefixSteps; ++step) {
        const uint8_t wanted = step < letter.prefixSteps ? cursor.file->prefixLetter : letter.letter;
        if (!stepDown(cursor) || !Lex_FindChild(wanted, cursor)) return 0;
    }
    return cursor.position;
}

}

std::unique_ptr<LexiconFile> Lex_ReadBlockFile(KnowledgeReader& reader) {
    constexpr size_t shortHeader = 72, longHeader = 92;
    FileBytes header = reader.bytes(shortHeader);
    if (header.empty()) return nullptr;
    if (header[32] > shortHeader) {
        const FileBytes extension = reader.bytes(longHeader - shortHeader);
        header.insert(header.end(), extension.begin(), extension.end());
    }
    const BytesView fields{header};
    const size_t headerLength = header.size(), directoryEnd = fields.word(18);
    const size_t codeTables = fields.word(20), entryOffsets = fields.word(42), dataSize = fields.number(68);
    if (reader.hasEnded() || directoryEnd <= headerLength || codeTables < headerLength) return nullptr;

    auto file = std::make_unique<LexiconFile>();
    file->hasTwoByteIndexes = fields.byte(5) == 2;
    file->firstShortIndex = fields.byte(6);
    file->firstLongIndex = fields.byte(7);
    file->firstFarPointer = fields.byte(8);
    file->firstLetter = fields.byte(9);
    file->prefixLetter = fields.byte(23);
    file->denseLetter = fields.byte(35);
    file->hasFarTrailers = fields.byte(34) & 1;
    file->shortIndexes = fields.word(12) - headerLength;
    file->longIndexes = fields.word(14) - headerLength;

    // A full last block could not be told from an empty one.
    const int blocks = file->firstLetter - file->firstFarPointer;
    if (dataSize % blockSize == 0 || blocks < 1 || dataSize / blockSize >= size_t(blocks)) return nullptr;
    file->directory = reader.bytes(directoryEnd - headerLength);
    file->data = reader.bytes(dataSize);
    if (reader.hasEnded()) return nullptr;

    const BytesView directory{file->directory};
    for (int entry = 0; entry < fields.byte(47); ++entry) {
        const size_t descriptor = directory.word(entryOffsets - headerLength + 2 * size_t(entry)) - headerLength;
        file->entryRoots.push_back(directory.place(descriptor + 9));
    }
    const int tables = std::max<int>(fields.byte(82), 1);
    if (!readLetters(*file, directory, headerLength, codeTables - headerLength, tables, fields.byte(34) & 2))
        return nullptr;
    return file;
}

bool Lex_GetEntryCursor(LexCursor& cursor, int entry, const LexiconFile& file) {
    if (entry < 0 || entry >= int(file.entryRoots.size())) return false;
    cursor = {&file, file.entryRoots[entry]};
    return true;
}

bool Lex_StepChar(uint8_t code, LexCursor& cursor) {
    const std::optional<LexiconLetter> letter = cursor.file->letters[code];
    if (!letter || cursor.file->isDamaged) return false;
    const uint32_t from = cursor.position << 8 | code;
    LexiconFile::Step& step = cursor.file->lateSteps[from * 2654435761U >> 18];
    if (step.from != from) step = {from, placeAfter(*letter, cursor)};
    if (step.target) cursor.position = step.target;
    return step.target;
}

uint32_t Lex_WordCategories(LexCursor cursor) {
    constexpr uint8_t endOfWord = 0;
    if (cursor.file->isDamaged || !mayEndWord(cursor)) return 0;
    if (!stepDown(cursor) || !Lex_FindChild(endOfWord, cursor)) return 0;
    if (!stepDown(cursor) || !Lex_Resolve(cursor)) return 0;
    uint32_t categories = 0;
    for (int siblings = 0; siblings < 64; ++siblings) {
        const int category = letterAt(cursor) / 4;
        if (category < 32) categories |= 1u << category;
        if (!hasMoreSiblings(cursor) || !Lex_NextSibling(cursor)) break;
    }
    return categories;
}
