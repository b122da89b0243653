#pragma once

// Tagged page text as a tree: the page, its zones with lines and character boxes, and its fonts. The reader is
// tolerant: it skips what it does not know and complains in the warnings log.

#include <array>
#include <cstdint>
#include <list>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

enum class TavoFieldKind { None, Text, Number, Byte };

TavoFieldKind GetTavoFieldKind(char tag, int field);

struct TavoField {
    int number = 0; // also a byte
    std::string text;
};

// One record.
class TAVOObj {
public:
    TAVOObj(char tag, int fieldCount) : fields_(size_t(fieldCount)), tag_(tag) {}

    char GetTag() const { return tag_; }
    int GetFieldCount() const { return int(fields_.size()); }
    // Reads the fields from the text after the tag and takes them off it.
    void ParseFields(std::string_view& text);

    int number(int field) const { return fields_[size_t(field)].number; }
    void setNumber(int field, int value) { fields_[size_t(field)].number = value; }
    const std::string& text(int field) const { return fields_[size_t(field)].text; }

private:
    std::vector<TavoField> fields_;
    char tag_;
};

struct TAVO_STPAGE : TAVOObj {
    TAVO_STPAGE() : TAVOObj('p', 15) {}
    int xDpi() const { return number(6); }
    int yDpi() const { return number(7); }
};

struct TAVO_FONTINFO : TAVOObj {
    TAVO_FONTINFO() : TAVOObj('f', 11) {}
    int id() const { return number(0); }
    int leaderUnit() const { return number(4); }
    int height() const { return number(6); } // tenths of a millimetre
    unsigned style() const;
    int sizeByte() const { return number(9) & 0xFF; }
};

using FontList = std::list<TAVO_FONTINFO>;

struct TAVO_LEADER : TAVOObj {
    TAVO_LEADER() : TAVOObj('l', 6) {}
    int start() const { return number(1); }  // tenths of a millimetre
    int length() const { return number(2); } // tenths of a millimetre
    int glyphCount(const TAVO_FONTINFO* font) const;
};

// A character with its box and all that is in force at it.
struct TAVO_CBOX : TAVOObj {
    TAVO_CBOX() : TAVOObj('Y', 5) {}
    int left() const { return number(0); }
    int top() const { return number(1); }
    int right() const { return number(2); }
    int bottom() const { return number(3); }
    int character() const { return number(4); }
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

struct TAVO_STLINE : TAVOObj {
    TAVO_STLINE() : TAVOObj('s', 9) {}
    int zone() const { return number(0); }
    int start() const { return number(1) + number(2); }
    int baseline() const { return number(4); }
    int font() const { return number(6); }
};

struct TAVO_TZONE;
using ZoneList = std::list<TAVO_TZONE>;

struct TAVO_TZONE : TAVOObj {
    TAVO_TZONE() : TAVOObj('t', 17) {}
    int id() const { return number(0); }
    int order() const { return number(1); }
    bool isTable() const { return number(4) == 'T'; }
    bool isCell() const { return number(4) == 'c'; }

    std::list<TAVO_STLINE> lines;
    std::list<TAVO_CBOX> boxes;
    ZoneList cells;
};

// The zone, or the table that has it as a cell; null when there is none.
TAVO_TZONE* FindZone(ZoneList& zones, int id);
const TAVO_FONTINFO* FindById(const FontList& fonts, int id);

// Reads the whole text. letterCount grows by the letters that the page may yield.
void ParseTavo2Obj(std::string_view text, TAVO_STPAGE& page, ZoneList& zones, FontList& fonts, uint32_t& letterCount);
