/*
 * Parses a text table of letters per language, and does so late. Lang_ReadCharsetTable takes the
 * whole stream into memory, checks only its beginning and keeps the reader at the first record.
 * The first call of Lang_GetCharsetLists then reads all records into an array by language, from
 * which later calls answer. Records and unread text share one module state, which
 * Lang_FreeCharsetTable empties.
 */
#include "classify/languages/CharsetTableFile.h"

#include "classify/languages/LanguageSets.h"
#include "engine/EngineState.h"
#include "engine/IoCallbacks.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <string>

namespace {

constexpr int withoutLists = 1; // a record of this kind only names its language
constexpr int alreadyLoaded = -1110, notATable = -1100;
// Further codes are parsed but dropped.
constexpr size_t longestList = 255;

struct CharsetRecord {
    int kind = 0;
    CharsetLists lists;
};

// Characters one by one, up to the first 0.
class TextReader {
public:
    TextReader() = default;
    explicit TextReader(const IoCallbacks& stream) {
        std::array<char, 4096> part;
        while (const size_t count = stream.read(part.data(), 1, part.size(), stream.context))
            text.append(part.data(), count);
        // Cutting the text at its first 0 lets next() use 0 for the end alone.
        text.resize(std::min(text.find('\0'), text.size()));
    }

    // 0 at the end.
    int next() {
        // Set by an attempt to read beyond the text, not by reading its last character.
        ended = position == text.size();
        return ended ? 0 : uint8_t(text[position++]);
    }
    bool skipPast(char mark) {
        // Without the mark the position goes to the end and next() gives 0, thus false. Otherwise
        // next() gives the mark itself and the reader stands behind it.
        position = std::min(text.find(mark, position), text.size());
        return next();
    }
    bool hasEnded() const { return ended; }

private:
    std::string text;
    size_t position = 0;
    bool ended = false;
};

struct {
    std::array<CharsetRecord, LanguageNumber::Count> records;
    TextReader unread; // most pages ask for no record
} module;

// Takes everything up to and including the comma. Blanks and line ends before the number are
// dropped, and strtol stops at those behind it: " 12 ," gives 12, a bare comma 0.
int readNumber(TextReader& reader) {
    std::string digits;
    for (int character = reader.next(); character && character != ','; character = reader.next())
        if (character > ' ' || !digits.empty()) digits += char(character);
    return int(std::strtol(digits.c_str(), nullptr, 10));
}

void skipLine(TextReader& reader) {
    int character = reader.next();
    while (character > ' ' || character == ' ' || character == '\t') character = reader.next();
}

// One hexadecimal code and a comma on each line, the rest of which is a comment.
std::vector<uint8_t> readList(TextReader& reader) {
    std::vector<uint8_t> codes;
    int code = 0;
    for (int character = reader.next(); character && character != '"'; character = reader.next()) {
        if (character == ',') {
            if (codes.size() < longestList) codes.push_back(uint8_t(code));
            code = 0;
            // Skipping the rest of the line keeps a quote or comma in the comment from being taken
            // for part of the list.
            skipLine(reader);
        } else if (character > ' ') {
            // Only the last two digits count, in either case of letter. For "C3", 'C' gives 3 + 9
            // = 12, then 12 * 16 + 3 = 195; "1C3" gives 195 as well, as the modulus drops the 1.
            code = code * 16 % 256 + (character <= '9' ? character - '0' : (character & 0xF) + 9);
        }
    }
    return codes;
}

// The reader stands behind the opening quote of the record's name. False at the end of the file.
bool readRecord(TextReader& reader) {
    if (!reader.skipPast('"')) return false;
    CharsetRecord record;
    record.kind = readNumber(reader) & 0xFFFF;
    const int language = readNumber(reader);
    readNumber(reader); // without a reader
    if (reader.hasEnded()) return false;
    record.lists.letters = readList(reader);
    if (!reader.skipPast('"')) return false;
    record.lists.foreignLetters = readList(reader);
    // Stored before the end is tested, because the second list of the last record may run to the
    // end of the file. The quote that closes this list otherwise opens the next record's name.
    if (language >= 0 && language < LanguageNumber::Count) module.records[language] = std::move(record);
    return !reader.hasEnded();
}

}

int Lang_ReadCharsetTable(const IoCallbacks& stream) {
    if (Eng_GetState(State::Flags) & Engine::HasCharsets) return alreadyLoaded;
    TextReader reader(stream);
    if (!reader.skipPast('=') || reader.next() != 'S') return notATable;
    // Leaves the reader behind the first name's opening quote, where readRecord has to start.
    if (!reader.skipPast('=') || !reader.next() || !reader.skipPast('"')) return notATable;
    module.unread = std::move(reader);
    Eng_SetFlags(Engine::HasCharsets);
    return 0;
}

CharsetLists Lang_GetCharsetLists(int language) {
    // Once the text is used up, or if none was loaded, the first test in readRecord fails and this
    // costs next to nothing.
    while (readRecord(module.unread)) {
    }
    if (language < 0 || language >= LanguageNumber::Count) return {};
    const CharsetRecord& record = module.records[language];
    return record.kind == withoutLists ? CharsetLists{} : record.lists;
}

void Lang_FreeCharsetTable() { module = {}; }
