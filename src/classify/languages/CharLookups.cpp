/*
 * Makes one character table the active one and answers questions about it. Activation copies the
 * simple properties of each code into activeChars for quick lookups, while variants, strokes,
 * substitutes and ligature names are read from the table itself. A change to the table's enabled
 * or known codes or to its records' simple properties therefore shows up only after another
 * activation. Without an active table the lookups give empty answers; the split pairs come from
 * table 0 whichever table is active.
 */
#include "classify/languages/CharLookups.h"

#include "classify/languages/CharTables.h"

namespace {

// Not owned: the table must outlive its time as the active one.
const CharTable* activeTable = nullptr;

bool isLatinOfOtherScript(int code, int codePage) {
    return code < 128 && (codePage == WindowsPage::Cyrillic || codePage == WindowsPage::Greek);
}

// A code that is known but not enabled answers only with its other case, flags and variant kinds;
// the rest keeps its defaults.
ActiveChar answersOf(const CharInfo& record, bool enabled, bool known, int codePage) {
    ActiveChar answers{.enabled = enabled, .known = known};
    if (known) {
        answers.otherCase = record.otherCase;
        answers.flags = record.flags;
        answers.variantKinds = uint16_t(record.variantKinds);
    }
    if (enabled) {
        answers.foreign = record.flags & Char::Foreign ||
                          (record.flags & Char::Letter && isLatinOfOtherScript(record.code, codePage));
        answers.caselessCode = record.caselessCode;
        answers.lookAlikeKey = record.lookAlikeKey;
        answers.groupPosition = record.groupPosition;
        answers.handler = record.handler;
        answers.pieces = uint8_t(record.pieces);
        answers.attributes = uint16_t(record.attributes);
        answers.metrics = uint16_t(record.metrics);
        answers.shapeClass = uint16_t(record.shapeClass);
    }
    return answers;
}

// A disabled variant has no bits left and so matches no mask.
uint32_t flagsInForce(const CharVariant& variant) { return variant.flags & Variant::Disabled ? 0 : variant.flags; }

bool nextStroke(std::string& text, int& pieces, VariantCursor& cursor) {
    while (cursor.next < activeTable->specials.size()) {
        const uint8_t code = activeTable->specials[cursor.next++];
        // The strokes were collected without regard to a filter, so each must still be checked
        // against what is enabled now.
        if (!Lang_CharIsEnabled(code)) continue;
        text.assign(1, char(code));
        pieces = Lang_CharPieceCount(code);
        return true;
    }
    return false;
}

int piecesOfText(const std::string& text) {
    int pieces = 0;
    for (const char character : text) pieces += Lang_CharPieceCount(uint8_t(character));
    return pieces;
}

// Takes the classes of all characters together. A class of its own kind beats the neutral one, the strong one ends the
// matter.
struct ClassWalk {
    int neutral, usual, strong;
};
int classOfString(const char* name, uint32_t bits, ClassWalk walk) {
    int current = walk.neutral;
    for (; *name; ++name) {
        const int next = int(Lang_CharShapeClass(uint8_t(*name), bits));
        // Characters without a class, and repetitions of the current one, change nothing.
        if (!next || next == current) continue;
        // Neutral gives way to any other class and the usual one to any but neutral. OnBase
        // followed by AboveBase stays OnBase, and followed by Descends it becomes Descends. An
        // empty name stays neutral.
        if (current == walk.neutral || (current == walk.usual && next != walk.neutral))
            current = next;
        else if (next == walk.strong)
            return next;
    }
    return current;
}

}

void Lang_ActivateCharTable(const CharTable* table) {
    activeTable = table;
    ++activations;
    // The code page is read once here and decides which letters count as foreign, so it has to be
    // set before activation.
    const int codePage = Lang_CodePage();
    for (int code = 0; code < CharCode::Count; ++code) {
        // Resetting first means that a null table leaves no answers of the previous one behind.
        activeChars[code] = {};
        if (!table) continue;
        // With a filter in force its own list replaces the base list.
        const bool enabled = table->isFiltered ? table->filtered[code] : table->baseEnabled[code];
        const bool known = table->known[code];
        if (table->records[code])
            activeChars[code] = answersOf(*table->records[code], enabled, known, codePage);
        else
            activeChars[code] = {.enabled = enabled, .known = known};
    }
}

ShapeHandler Lang_CharHandlerIndex(const char* name) {
    if (!name[0]) return ShapeHandler::None;
    if (!name[1]) return activeChar(uint8_t(name[0])).handler;
    // Longer names are looked up only if they begin with f; others have no handler.
    if (name[0] != 'f' || !activeTable) return ShapeHandler::None;
    for (int code = CharCode::FirstLigature; code < CharCode::Count; ++code)
        if (activeChars[code].handler != ShapeHandler::None && activeTable->records[code]->name == name)
            return activeChars[code].handler;
    return ShapeHandler::None;
}

const ConfusionEntry* Lang_FindConfusionEntry(int baseLetter) {
    if (!Lang_CharIsEnabled(baseLetter)) return nullptr;
    return Lang_FindAccentGroup(baseLetter);
}

bool Lang_GetLookAlikeSwitch() { return activeTable && activeTable->hasAccents; }
bool Lang_GetTableSwitch() { return activeTable && activeTable->hasOwnAccents; }
bool Lang_GroupPositionInUse(int position) {
    return activeTable && position >= 0 && position < 16 && activeTable->positionsInUse[position];
}

std::span<const uint8_t> Lang_GetSubstitutes() {
    if (!activeTable) return {};
    // The span looks into the active table and is valid only as long as that table's list is
    // unchanged.
    return activeTable->substitutes;
}

std::span<const std::array<uint8_t, 3>> Lang_GetSplitPairs() {
    const CharTable* shapes = Lang_FindCharTable(0);
    if (!shapes) return {};
    return shapes->pairs;
}

bool Lang_NextCharVariant(int code, uint32_t mask, std::string& text, int& pieces, VariantCursor& cursor) {
    if (!activeTable) return false;
    // Strokes must be the whole mask; combined with other bits it is treated as an ordinary
    // variant mask.
    if (mask == Variant::Strokes) return nextStroke(text, pieces, cursor);
    if (!Lang_CharIsKnown(code) || !activeTable->records[code]) return false;
    const std::vector<CharVariant>& variants = activeTable->records[code]->variants;
    while (cursor.next < variants.size()) {
        // The cursor moves on before the tests, so the next call resumes behind this variant. It
        // belongs to one code and mask and must start at 0 for another.
        const CharVariant& variant = variants[cursor.next++];
        if (!(flagsInForce(variant) & mask)) continue;
        text = Lang_VariantString(variant.text);
        // An ordinary code has as many pieces as the characters of its variant together, whereas a
        // ligature keeps its own number.
        pieces = code < CharCode::FirstLigature ? piecesOfText(text) : Lang_CharPieceCount(code);
        return true;
    }
    return false;
}

int Lang_CharFirstVariantChar(int code) {
    // An enabled code implies an active table, because activating null disables each code.
    if (!Lang_CharIsEnabled(code) || !activeTable->records[code]) return 0;
    for (const CharVariant& variant : activeTable->records[code]->variants)
        if (flagsInForce(variant) & Variant::ForLexicon) return uint8_t(Lang_VariantString(variant.text)[0]);
    return 0;
}

int Wd_HeightClassOfString(const char* name) {
    return classOfString(name, Shape::Bottom, {Shape::AboveBase, Shape::OnBase, Shape::Descends});
}

int Wd_ShapeClassOfString(const char* name) {
    return classOfString(name, Shape::Top, {Shape::TopBelowX, Shape::TopX, Shape::TopCap});
}
