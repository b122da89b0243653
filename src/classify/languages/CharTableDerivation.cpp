/*
 * Builds and alters character tables: copies them, merges languages, restricts them to listed
 * letters and lays a filter over them. The facts that follow from the enabled codes, namely
 * accents in use, single strokes and known codes, are worked out again by the functions that
 * change those codes. Variants are the exception: whoever changes what is enabled must call
 * updateVariants to bring their Disabled flags up to date. Nothing here touches the active copy,
 * so a changed table must be activated before lookups see it.
 */
#include "classify/languages/CharTableDerivation.h"

#include "classify/languages/CharTables.h"
#include "classify/languages/CharsetTableFile.h"
#include "text/ActiveChars.h"

#include <algorithm>

namespace {

constexpr int firstReadable = 6; // below are marks of the engine's own

void clearAccents(CharTable& table) {
    table.hasAccents = table.hasOwnAccents = false;
    std::ranges::fill(table.positionsInUse, false);
}

void noteAccentsOfEnabled(CharTable& table) {
    // Codes may have been switched off since the last time, so the notes start from nothing
    // instead of being added to.
    clearAccents(table);
    for (int code = 0; code < CharCode::Count; ++code)
        if (isEnabled(table, code) && table.records[code]) noteAccent(table, *table.records[code]);
}

void collectStrokes(CharTable& table) {
    table.specials.clear();
    // The base list is used, not the filter, so the strokes need not be collected again when a
    // filter comes or goes.
    for (int code = firstReadable; code < CharCode::FirstLigature; ++code)
        if (table.baseEnabled[code] && table.records[code] && table.records[code]->attributes & Look::SingleStroke)
            table.specials.push_back(uint8_t(code));
}

void mergeRecord(CharInfo& target, bool targetEnabled, const CharInfo& source, bool sourceEnabled) {
    // This must be settled before the flags are united, which would carry Foreign into the target.
    // A letter that is foreign in one language and native in the other ends up native, but only if
    // the native side has it enabled.
    const bool native =
        (targetEnabled && !(target.flags & Char::Foreign)) || (sourceEnabled && !(source.flags & Char::Foreign));
    target.flags |= source.flags;
    if (native) target.flags &= ~uint32_t(Char::Foreign);
    // A key and its group position belong together, so both are taken from the source or neither
    // is.
    if (!target.lookAlikeKey) { // one language has accents on this letter, the other has none
        target.lookAlikeKey = source.lookAlikeKey;
        target.groupPosition = source.groupPosition;
    }
    target.variantKinds |= source.variantKinds;
    for (const CharVariant& variant : source.variants) {
        const auto isSame = [&](const CharVariant& own) {
            // Disabled is ignored because it tells about the enabled characters of a table and not
            // about the variant. Texts are compared by their index, so both tables must refer to
            // the same list of strings.
            return own.text == variant.text && ((own.flags ^ variant.flags) & ~uint32_t(Variant::Disabled)) == 0;
        };
        if (std::ranges::none_of(target.variants, isSame)) target.variants.push_back(variant);
    }
}

bool isSign(const CharTable& table, int code) {
    return table.records[code] && !(table.records[code]->flags & (Char::Letter | Char::Digit));
}

}

void noteAccent(CharTable& table, const CharInfo& record) {
    // Position 0 means that the record is in no accent group.
    if (!record.groupPosition) return;
    table.positionsInUse[record.groupPosition] = true;
    // Its position is still marked as used, but a table with no accent beyond this one counts as
    // having none.
    if (record.code == 'i') return; // stands in its own group, with its dot as the accent
    table.hasAccents = true;
    if (!(record.flags & Char::Foreign)) table.hasOwnAccents = true;
}

// Known are the enabled codes and whatever they lead to through storedAs. If A is enabled and
// stored as B, and B as C, all three are known although B and C may be disabled.
void updateKnown(CharTable& table) {
    std::vector<int> toVisit;
    for (int code = 0; code < CharCode::Count; ++code) {
        table.known[code] = isEnabled(table, code);
        if (table.known[code]) toVisit.push_back(code);
    }
    while (!toVisit.empty()) {
        const CharInfo* record = table.records[toVisit.back()].get();
        toVisit.pop_back();
        if (!record) continue;
        for (const uint8_t link : record->storedAs) {
            // Zero is an unused slot. Skipping codes that are already known puts each on the list
            // only once, so circular links come to an end.
            if (!link || table.known[link]) continue;
            table.known[link] = true;
            toVisit.push_back(link);
        }
    }
}

void updateVariants(CharTable& table, const std::vector<std::string>& strings) {
    // Each string is tested once, as many variants may share it. A variant is usable only if every
    // character of its text is enabled.
    std::vector<bool> usable(strings.size());
    for (size_t i = 0; i < strings.size(); ++i)
        usable[i] = std::ranges::all_of(strings[i], [&](char c) { return isEnabled(table, uint8_t(c)); });
    for (int code = firstReadable; code < CharCode::FirstLigature; ++code) {
        if (!table.records[code]) continue;
        for (CharVariant& variant : table.records[code]->variants) {
            // The old mark is cleared first, so a variant returns when its characters are enabled
            // again.
            variant.flags &= ~uint32_t(Variant::Disabled);
            if (!usable[variant.text]) variant.flags |= Variant::Disabled;
        }
    }
}

std::unique_ptr<CharTable> Lang_CopyCharTable(const CharTable& base) {
    auto copy = std::make_unique<CharTable>();
    copy->id = base.id;
    copy->hasAccents = base.hasAccents;
    copy->hasOwnAccents = base.hasOwnAccents;
    for (int code = 0; code < CharCode::Count; ++code)
        if (base.records[code]) copy->records[code] = std::make_unique<CharInfo>(*base.records[code]);
    std::ranges::copy(base.baseEnabled, copy->baseEnabled);
    std::ranges::copy(base.positionsInUse, copy->positionsInUse);
    copy->specials = base.specials;
    copy->substitutes = base.substitutes;
    updateKnown(*copy);
    return copy;
}

void restrictToLetters(CharTable& table, const CharsetLists& lists, int codePage) {
    bool listed[256]{}, foreign[256]{};
    for (const uint8_t code : lists.letters) listed[code] = true;
    for (const uint8_t code : lists.foreignLetters) listed[code] = foreign[code] = true;

    constexpr int invertedExclamation = 161, invertedQuestion = 191;
    for (int code = firstReadable; code < CharCode::FirstLigature; ++code) {
        CharInfo* record = table.records[code].get();
        if (!record) continue;
        // Letters, and on the Western page the two inverted marks, have to be listed to stay
        // enabled. Digits and other signs keep their state, and a listed code is switched on even
        // if it was off.
        const bool needsList =
            record->flags & Char::Letter ||
            (codePage == WindowsPage::Western && (code == invertedExclamation || code == invertedQuestion));
        table.baseEnabled[code] = listed[code] || (table.baseEnabled[code] && !needsList);
        // Whether a letter is foreign is decided by these lists alone, so an earlier mark must go.
        record->flags &= ~uint32_t(Char::Foreign);
        if (foreign[code]) record->flags |= Char::Foreign;
    }
    // Accents depend on both the enabled codes and the Foreign flags, so this has to follow the
    // loop.
    noteAccentsOfEnabled(table);
    collectStrokes(table);
    updateKnown(table);
}

void Lang_MergeCharTable(CharTable& target, const CharTable& source) {
    for (int code = firstReadable; code < CharCode::Count; ++code) {
        if (const CharInfo* record = source.records[code].get()) {
            if (target.records[code])
                mergeRecord(*target.records[code], target.baseEnabled[code], *record, source.baseEnabled[code]);
            else
                target.records[code] = std::make_unique<CharInfo>(*record);
        }
        // This must come after mergeRecord, which needs to know whether the target itself had the
        // code enabled.
        target.baseEnabled[code] |= source.baseEnabled[code];
    }
    noteAccentsOfEnabled(target);
    collectStrokes(target);
    updateKnown(target);
}

void Lang_CopyMissingCharInfos(CharTable& table, const CharTable& source) {
    for (int code = 0; code < CharCode::Count; ++code) {
        if (!table.known[code] || table.records[code]) continue;
        if (source.records[code])
            table.records[code] = std::make_unique<CharInfo>(*source.records[code]);
        else
            table.known[code] = false;
    }
}

void filterCharacters(CharTable& table, std::span<const uint8_t> codes) {
    table.isFiltered = true;
    std::ranges::fill(table.filtered, false);
    // The engine's own marks pass every filter, whatever codes the caller lists.
    for (int mark = CharCode::WordFiller; mark <= CharCode::PieceLeft; ++mark) table.filtered[mark] = true;
    // A filter can only narrow: a code that the base list lacks stays off. Ligatures are off at
    // this point too, until addSubstitutions brings back those that fit.
    for (const uint8_t code : codes) table.filtered[code] = table.baseEnabled[code];
    noteAccentsOfEnabled(table);
    updateKnown(table);
}

// The base list was never changed by the filter, so dropping the switch restores it, and only the
// derived facts need new work.
void removeFilter(CharTable& table) {
    table.isFiltered = false;
    noteAccentsOfEnabled(table);
    updateKnown(table);
}

void addSubstitutions(CharTable& table, const std::vector<std::string>& strings) {
    // The codes are gathered first and enabled after the loop, so one addition cannot bring about
    // another and the order of codes does not matter.
    std::vector<int> toEnable;
    const auto enabled = [&](char character) { return isEnabled(table, uint8_t(character)); };
    for (int code = firstReadable; code < CharCode::Count; ++code) {
        if (!table.records[code] || !table.baseEnabled[code]) continue;
        const bool isLigature = code >= CharCode::FirstLigature;
        if (!isLigature && !isSign(table, code)) continue;
        for (const CharVariant& variant : table.records[code]->variants) {
            const std::string& text = strings[variant.text];
            if (isLigature) {
                // One variant with all its characters enabled is enough: a ligature spelled "fi"
                // comes in when f and i are both allowed.
                if (std::ranges::all_of(text, enabled)) toEnable.push_back(code);
            } else if (text.size() == 1 && isSign(table, uint8_t(text[0])) &&
                       enabled(text[0]) != isEnabled(table, code)) {
                // Of two signs that stand for each other exactly one is enabled here, and the
                // other is added, in whichever direction the variant is recorded.
                toEnable.push_back(enabled(text[0]) ? code : uint8_t(text[0]));
            }
        }
    }
    for (const int code : toEnable)
        if (table.baseEnabled[code]) table.filtered[code] = true;
    updateKnown(table);
}
