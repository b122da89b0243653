#include "bridge/letters/TaggedFields.h"

#include <charconv>

namespace {

constexpr size_t longestText = 256;

// The text between quotes; a doubled quote is one quote.
std::string takeText(std::string_view& text) {
    std::string value;
    if (!text.empty()) text.remove_prefix(1);
    while (!text.empty()) {
        const char c = text.front();
        text.remove_prefix(1);
        if (c == '"') {
            if (text.empty() || text.front() != '"') break;
            text.remove_prefix(1);
        }
        if (value.size() < longestText) value += c;
    }
    return value;
}

int takeNumber(std::string_view& text) {
    int value = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    text.remove_prefix(size_t(end - text.data()));
    return value;
}

char takeByte(std::string_view& text) {
    if (text.empty()) return 0;
    const char value = text.front();
    text.remove_prefix(1);
    return value;
}

bool anotherFollows(std::string_view& text) {
    if (text.starts_with(']')) {
        text.remove_prefix(1);
        return false;
    }
    return text.starts_with(';');
}

template<class Value> bool takeAs(std::string_view& text, Value& value, Value (*take)(std::string_view&)) {
    text.remove_prefix(1);
    value = take(text);
    return anotherFollows(text);
}

TavoFieldKind kindOf(const std::string&) { return TavoFieldKind::Text; }
TavoFieldKind kindOf(char) { return TavoFieldKind::Byte; }
TavoFieldKind kindOf(const std::optional<char>&) { return TavoFieldKind::Byte; }
template<class Number> TavoFieldKind kindOf(const Number&) { return TavoFieldKind::Number; }

template<class Record> TavoFieldKind kindIn(int field) {
    TavoFieldKind kind = TavoFieldKind::Number;
    Record record{};
    forEachField(record, [&](const auto& value) {
        if (field-- == 0) kind = kindOf(value);
    });
    return kind;
}

template<class... Records> TavoFieldKind kindInOneOf(const std::tuple<Records...>*, char letter, int field) {
    TavoFieldKind kind = TavoFieldKind::None;
    ((Records::letter == letter ? void(kind = kindIn<Records>(field)) : void()), ...);
    return kind;
}

}

TavoFieldKind GetTavoFieldKind(char letter, int field) {
    return kindInOneOf(static_cast<const TaggedRecords*>(nullptr), letter, field);
}

bool takeField(std::string_view& text, std::string& value) { return takeAs(text, value, takeText); }
bool takeField(std::string_view& text, int& value) { return takeAs(text, value, takeNumber); }
bool takeField(std::string_view& text, char& value) { return takeAs(text, value, takeByte); }
bool takeField(std::string_view& text, bool& value) {
    int number = 0;
    const bool hasMore = takeField(text, number);
    value = number != 0;
    return hasMore;
}

void skipFields(std::string_view& text, char letter, int firstField) {
    std::string words;
    int number = 0;
    char byte = 0;
    bool hasMore = text.starts_with(';');
    for (int field = firstField; hasMore; field++) {
        switch (GetTavoFieldKind(letter, field)) {
        case TavoFieldKind::Text: hasMore = takeField(text, words); break;
        case TavoFieldKind::Number: hasMore = takeField(text, number); break;
        case TavoFieldKind::Byte: hasMore = takeField(text, byte); break;
        case TavoFieldKind::None: return;
        }
    }
}
