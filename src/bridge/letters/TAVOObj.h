#pragma once

// Tagged page text as a tree: the page, its zones with lines and character boxes, and its fonts. The reader is
// tolerant: it skips what it does not know and complains in the warnings log.

#include "output/records/PageRecord.h"

#include <cstdint>
#include <list>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

struct TAVO_FONTINFO : Record::Font {
    int leaderUnit() const { return width; }
    int height() const { return capHeight; }
    unsigned letterStyle() const;
    int sizeByte() const { return pointSize & 0xFF; }
};

using FontList = std::list<TAVO_FONTINFO>;

struct TAVO_LEADER : Record::TabLeader {
    int glyphCount(const TAVO_FONTINFO* font) const;
};

// A character with its box and all that is in force at it.
struct TAVO_CBOX : Record::CharacterBox {
    int character = 0;
    void takeFont(const TAVO_FONTINFO& font);

    static constexpr int opensLine = -1;
    int doubt = 50;
    int spacesBefore = 0; // opensLine: no character, but the start of a line
    bool endsLine = false;
    bool hasHyphen = false; // a hyphen follows at the line's end
    std::unique_ptr<TAVO_LEADER> leader;
    int leaderGlyphs = 0; // the most that the leader may yield
    unsigned style = 0;
    int sizeByte = 10;
    const TAVO_FONTINFO* font = nullptr;
    int baseline = -1; // none of its own
};

// Its positions are pixels.
struct TAVO_STLINE {
    int start, baseline;
};

struct TAVO_TZONE;
using ZoneList = std::list<TAVO_TZONE>;

struct TAVO_TZONE : Record::ZoneStart {
    bool isTable() const { return kind == 'T'; }
    bool isCell() const { return kind == 'c'; }

    std::list<TAVO_STLINE> lines;
    std::list<TAVO_CBOX> boxes;
    ZoneList cells;
};

// The zone, or the table that has it as a cell; null when there is none.
TAVO_TZONE* FindZone(ZoneList& zones, int id);
const TAVO_FONTINFO* FindById(const FontList& fonts, int id);

// Reads the whole text. letterCount grows by the letters that the page may yield.
void ParseTavo2Obj(std::string_view text, Record::PageStart& page, ZoneList& zones, FontList& fonts,
                   uint32_t& letterCount);
