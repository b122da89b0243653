#include "bridge/letters/TAVOObj.h"

#include "host/LetterContainer.h"

#include <algorithm>

using namespace hostara;

unsigned TAVO_FONTINFO::letterStyle() const {
    const bool both = style == 'T';
    return (pitch == 'F' ? LetterStyle::FixedPitch : LetterStyle::Variable) |
           (style == 'B' || both ? LetterStyle::Bold : LetterStyle::Regular) |
           (style == 'I' || both ? LetterStyle::Italic : LetterStyle::Upright) |
           (face == 's'   ? LetterStyle::Sans
            : face == 'U' ? 0
                          : LetterStyle::Serif);
}

int TAVO_LEADER::glyphCount(const TAVO_FONTINFO* font) const {
    if (widthInCharacters.value_or(0) > 0) return *widthInCharacters;
    if (!font || width < 0 || font->leaderUnit() == 0) return 1;
    return int(std::max<int64_t>(int64_t(width) * 100 / font->leaderUnit(), 1));
}

void TAVO_CBOX::takeFont(const TAVO_FONTINFO& newFont) {
    style = newFont.letterStyle();
    sizeByte = newFont.sizeByte();
    font = &newFont;
}

TAVO_TZONE* FindZone(ZoneList& zones, int id) {
    for (TAVO_TZONE& zone : zones)
        if (zone.zone == id || (zone.isTable() && FindZone(zone.cells, id))) return &zone;
    return nullptr;
}

const TAVO_FONTINFO* FindById(const FontList& fonts, int id) {
    const auto found = std::ranges::find(fonts, id, &TAVO_FONTINFO::number);
    return found == fonts.end() ? nullptr : &*found;
}
