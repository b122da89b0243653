/*
 * Tells which kind of value a numbered field of a record holds. ParseFields asks before each field
 * and stops at None.
 */
#include "bridge/TAVOObj.h"

#include <algorithm>

namespace {

// A tag and the kinds of its fields 0 to 9: 1 text, 2 number, 3 byte, 0 none.
struct FieldKinds {
    char tag;
    char kinds[11];
};

constexpr FieldKinds TavoFieldKindTable[] = {
    {'l', "1222220000"}, {'c', "2000000000"}, {'e', "2000000000"}, {'f', "2133232222"}, {'r', "2232322232"},
    {'h', "2222200000"}, {'a', "1310000000"}, {'d', "1000000000"}, {'p', "2323222222"}, {'g', "2222230000"},
    {'t', "2222311122"}, {'x', "2222222122"}, {'s', "2222232220"}, {'y', "2222300000"}, {'i', "1000000000"},
    {'b', "2222220000"}, {'Y', "2222000000"}, {'X', "2000000000"}, {'w', "2000000000"}, {'v', "2000000000"},
    {'q', "2000000000"}, {'R', "2000000000"}, {'u', "2222220000"}, {'k', "3222222222"}, {'j', "2222222222"},
    {'o', "2222222222"}, {'n', "2222222200"}, {'G', "2222222222"}, {'O', "2222222222"}, {'D', "2222222222"},
    {'m', "2222222222"}, {'V', "2200000000"}, {'N', "3000000000"}, {'P', "2000000000"}, {'C', "2200000000"}};

}

// A tag without a row gives None at once, so nothing of its record is taken. Known tags may have
// more fields than their row: from 10 on they are numbers. The digit is cast to the enum, whose
// order must therefore match the digits.
TavoFieldKind GetTavoFieldKind(char tag, int field) {
    const auto* row = std::ranges::find(TavoFieldKindTable, tag, &FieldKinds::tag);
    if (row == std::end(TavoFieldKindTable)) return TavoFieldKind::None;
    return field >= 10 ? TavoFieldKind::Number : TavoFieldKind(row->kinds[field] - '0');
}
