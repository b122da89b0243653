/*
 * Adds flags to character records by the sign that each one stands for, and keeps the flags
 * already set.
 */
#include "SignPlaces.h"

#include "CodePage.h"

#include <string_view>

namespace maker {

void placeSigns(Script script, CharacterBook& characters) {
    constexpr std::u32string_view insideWords = U"()[]?=_#*+";
    for (CharInfo& record : characters.records) {
        // Codes from 256 on do not fit the byte; they get 0, which matches no sign.
        const char32_t sign = record.code < 256 ? unicodeOf(script, uint8_t(record.code)) : 0;
        if (sign && insideWords.find(sign) != insideWords.npos) record.flags |= Char::InsideWord;
        // They reach less below the baseline than letters do.
        if (sign == U'$' || sign == U'§') record.shapeClass |= Shape::OnBase | Shape::Descends;
        if (sign == U'@') record.shapeClass |= Shape::TopCap | Shape::TopX;
    }
}

}
