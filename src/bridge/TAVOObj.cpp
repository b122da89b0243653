/*
 * Takes the fields of a tagged record off the front of a text and answers what follows from them,
 * such as a style or a number of glyphs. ParseFields asks the field table for each kind and passes
 * the same view to a helper, which shortens it by what it used. Malformed values become defaults
 * and raise no error. The finders return pointers into the lists, so they hold while those
 * elements exist.
 */
#include "bridge/TAVOObj.h"

#include "host/LetterContainer.h"

#include <algorithm>
#include <charconv>

using namespace hostara;

namespace {

constexpr size_t longestText = 256;

// The text between quotes; a doubled quote is one quote.
std::string takeText(std::string_view& text) {
    // The opening character is dropped unchecked. Characters beyond the longest text are still
    // taken off, so that the next field starts in the right place.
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
    // Without digits nothing is taken and the value is 0. A number too large for an int also gives
    // 0, but its digits are taken.
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    text.remove_prefix(size_t(end - text.data()));
    return value;
}

int takeByte(std::string_view& text) {
    if (text.empty()) return 0;
    const int value = uint8_t(text.front());
    text.remove_prefix(1);
    return value;
}

}

void TAVOObj::ParseFields(std::string_view& text) {
    for (int i = 0; !text.empty() && text.front() == ';' && GetTavoFieldKind(tag_, i) != TavoFieldKind::None; ++i) {
        text.remove_prefix(1);
        TavoField field;
        switch (GetTavoFieldKind(tag_, i)) {
        case TavoFieldKind::Text: field.text = takeText(text); break;
        case TavoFieldKind::Number: field.number = takeNumber(text); break;
        case TavoFieldKind::Byte: field.number = takeByte(text); break;
        case TavoFieldKind::None: break;
        }
        // Fields beyond the count are read and dropped, so a record made with a count of 0 serves
        // to skip one.
        if (i < GetFieldCount()) fields_[size_t(i)] = std::move(field);
        if (!text.empty() && text.front() == ']') {
            text.remove_prefix(1);
            return;
        }
    }
}

unsigned TAVO_FONTINFO::style() const {
    const char weight = char(number(2)), serif = char(number(3)), pitch = char(number(5));
    // T stands for bold and italic at once.
    const bool both = weight == 'T';
    return (pitch == 'F' ? LetterStyle::FixedPitch : LetterStyle::Variable) |
           (weight == 'B' || both ? LetterStyle::Bold : LetterStyle::Regular) |
           (weight == 'I' || both ? LetterStyle::Italic : LetterStyle::Upright) |
           (serif == 's'   ? LetterStyle::Sans
            : serif == 'U' ? 0
                           : LetterStyle::Serif);
}

int TAVO_LEADER::glyphCount(const TAVO_FONTINFO* font) const {
    if (number(3) > 0) return number(3);
    if (!font || length() < 0 || font->leaderUnit() == 0) return 1;
    // A length of 500 with a unit of 2500 gives 20 glyphs. The product is made in 64 bits, as it
    // can exceed an int.
    return int(std::max<int64_t>(int64_t(length()) * 100 / font->leaderUnit(), 1));
}

void TAVO_CBOX::takeFont(const TAVO_FONTINFO& newFont) {
    style = newFont.style();
    sizeByte = newFont.sizeByte();
    // Keeps the address, so the font must outlive this box.
    font = &newFont;
}

TAVO_TZONE* FindZone(ZoneList& zones, int id) {
    for (TAVO_TZONE& zone : zones)
        if (zone.id() == id || (zone.isTable() && FindZone(zone.cells, id))) return &zone;
    return nullptr;
}

const TAVO_FONTINFO* FindById(const FontList& fonts, int id) {
    const auto found = std::ranges::find(fonts, id, &TAVO_FONTINFO::id);
    return found == fonts.end() ? nullptr : &*found;
}
