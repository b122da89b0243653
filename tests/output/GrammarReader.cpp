#include "output/GrammarReader.h"

namespace {

constexpr std::string_view tagsWithoutFields = "ABEHJKLMQSTU";

std::string takeField(std::string_view& text) {
    std::string field;
    if (text.front() != '"') {
        const size_t end = text.find_first_of(";]");
        field = text.substr(0, end);
        text.remove_prefix(end);
        return field;
    }
    for (text.remove_prefix(1); text.front() != '"' || (text.size() > 1 && text[1] == '"'); text.remove_prefix(1)) {
        if (text.front() == '"') text.remove_prefix(1);
        field += text.front();
    }
    text.remove_prefix(1);
    return field;
}

}

std::vector<TextRecord> readRecords(std::string_view text) {
    std::vector<TextRecord> records;
    while (!text.empty()) {
        const char first = text.front();
        text.remove_prefix(1);
        if (first == '\n' || first == '\r' || first == ' ') continue;
        if (first != '[' || text.front() == '[') {
            if (first == '[') text.remove_prefix(1);
            records.push_back({0, uint8_t(first), {}});
            continue;
        }
        TextRecord record{text.front(), 0, {}};
        text.remove_prefix(1);
        if (!(tagsWithoutFields.find(record.tag) != tagsWithoutFields.npos)) {
            for (; text.front() == ';'; record.fields.push_back(takeField(text))) text.remove_prefix(1);
            text.remove_prefix(1);
        }
        records.push_back(std::move(record));
    }
    return records;
}

std::string tagsOf(const std::vector<TextRecord>& records) {
    std::string tags;
    for (const TextRecord& record : records)
        if (record.tag && record.tag != 'Y' && record.tag != 'q') tags += record.tag;
    return tags;
}

std::vector<ReadLetter> readLetters(std::string_view text) {
    std::vector<ReadLetter> letters;
    Box box{};
    bool isUnderlined = false;
    for (const TextRecord& record : readRecords(text)) {
        if (record.tag == 'Y')
            box = {.left = record.number(0),
                   .top = record.number(1),
                   .right = record.number(2),
                   .bottom = record.number(3)};
        if (record.tag == 'U') isUnderlined = !isUnderlined;
        if (record.tag == 'E') letters.push_back({2, box, isUnderlined});
        if (!record.tag) letters.push_back({record.code, box, isUnderlined});
    }
    return letters;
}
