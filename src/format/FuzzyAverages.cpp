#include "format/FuzzyAverages.h"

#include "format/CharacterWidths.h"
#include "format/WordTokens.h"
#include "format/paragraphs/ParagraphStyles.h"
#include "pagetext/FontTable.h"

#include <algorithm>
#include <cstdlib>

namespace {

// By measure. A sample fits when the range that it makes is below twice the tolerance, in quarters of a character or of
// a line height.
struct MeasureRule {
    int chain, tolerance;
};
constexpr MeasureRule rules[Measure::Count] = {{0, 1}, {2, 3}, {2, 3}, {2, 3}, {4, 4}, {5, 16}, {6, 1}, {7, 3}};

FuzzyAverage* chains[Measure::Count];

FuzzyAverage*& chainOf(int kind) { return chains[rules[kind].chain]; }
bool isChained(const FuzzyAverage& average) { return average.keptRefs >= 0; }

void putOnChain(FuzzyAverage& average, int keptRefs) {
    average.keptRefs = keptRefs;
    average.next = chainOf(average.kind);
    chainOf(average.kind) = &average;
}

FuzzyAverage* newAverage(int kind, int font) {
    FuzzyAverage* average = Fa_NewFuzzyAverage();
    average->kind = kind;
    average->font = font;
    return average;
}

FuzzyAverage* newAverageOfDescription(int kind, int font, bool isKept) {
    FuzzyAverage* average = newAverage(kind, font);
    if (isKept)
        putOnChain(*average, 1);
    else
        average->pageRefs = 1;
    return average;
}

bool isRightEdge(const FuzzyAverage& average) {
    return average.kind == Measure::RightEdge || average.kind == Measure::RightGutter;
}

int heightOfUnit(const FuzzyAverage& average) {
    const FontTableEntry& font = Fa_Font(average.font);
    const bool countsLines = average.kind == Measure::LineDistance || average.kind == Measure::ParagraphDistance;
    return countsLines ? font.lineHeight : (font.width + 50) / 100;
}

bool rangesAreNear(const FuzzyAverage& a, const FuzzyAverage& b) {
    if (a.kind == Measure::RightGutter) return Fa_GutterNear(Fa_GutterRange(a), b);
    if (a.kind == Measure::TabPosition && a.extra != b.extra) return false;
    if (Fa_RoundedMean(a) < 0 || Fa_RoundedMean(b) < 0) return true;
    return Fa_NearRange(a.min, b) && Fa_NearRange(a.max, b);
}

bool heightsAgree(const FuzzyAverage& a, const FuzzyAverage& b) {
    const int heightA = heightOfUnit(a), heightB = heightOfUnit(b);
    return std::abs(heightA - heightB) < std::min(heightA, heightB) / 4;
}

void addSlotSample(int value, FuzzyAverage*& slot, int kind, int font, bool isKept) {
    if (slot && !Fa_NearRange(value, *slot)) Fa_DropSlot(slot, isKept);
    if (!slot && isKept) {
        slot = Fa_FindFuzzy(kind, value, font);
        if (slot) slot->keptRefs++;
    }
    if (!slot) slot = newAverageOfDescription(kind, font, isKept);
    Fa_AddSample(value, *slot);
}

} // namespace

int Fa_RoundedMean(const FuzzyAverage& average) {
    return average.count < 1 ? unset : int((average.sum + average.count / 2) / average.count);
}

int Fa_MeanInItemUnits(const FuzzyAverage& average) { return Fa_ItemUnits(Fa_RoundedMean(average), average); }

void Fa_AddSample(int value, FuzzyAverage& average) {
    if (average.min == unset) {
        average.min = average.max = value;
    } else if (average.kind != Measure::TabPosition) {
        average.min = std::min(average.min, value);
        average.max = std::max(average.max, value);
    }
    average.count++;
    average.sum += value;
}

FuzzyAverage* Fa_AddFuzzySample(int value, int kind, int font) {
    FuzzyAverage* average = Fa_FindFuzzy(kind, value, font);
    if (!average) {
        average = newAverage(kind, font);
        putOnChain(*average, 0);
    }
    Fa_AddSample(value, *average);
    return average;
}

void Fa_AddDescriptionSample(int value, PpdRecord& paragraph, int slot) {
    addSlotSample(value, paragraph.slots[size_t(slot)], slot, paragraph.font, paragraph.isKept);
}

void Fa_AddGutterSample(int nearValue, int farValue, PpdRecord& paragraph) {
    FuzzyAverage*& gutter = paragraph.slots[Measure::RightGutter];
    if (!gutter) {
        gutter = newAverageOfDescription(Measure::RightGutter, paragraph.font, paragraph.isKept);
        gutter->extra = farValue;
    }
    gutter->extra = std::min(gutter->extra, farValue);
    Fa_AddSample(nearValue, *gutter);
}

void Fa_AddTabSample(int value, TpdRecord& table) {
    addSlotSample(value, table.rowDistance, Measure::LineDistance, table.font, table.isKept);
}

void Fa_NewTabSample(int value, TpdRecord& table, int column, int key) {
    FuzzyAverage* position = newAverageOfDescription(Measure::TabPosition, table.font, false);
    position->extra = key;
    Fa_AddSample(value, *position);
    table.columns[size_t(column)]->position = position;
}

FuzzyAverage* Fa_FindFuzzy(int kind, int value, int font) {
    FuzzyAverage* nearest = nullptr;
    for (FuzzyAverage* average = chainOf(kind); average; average = average->next) {
        if (average->font != font) continue;
        if (average->min <= value && value <= average->max) return average;
        if (!nearest && Fa_NearRange(value, *average)) nearest = average;
    }
    return nearest;
}

FuzzyAverage* Fa_FindMatchingFuzzy(const FuzzyAverage& wanted) {
    FuzzyAverage* compatible = nullptr;
    for (FuzzyAverage* average = chainOf(wanted.kind); average; average = average->next) {
        if (average->font != wanted.font) continue;
        const bool keysAgree = wanted.kind != Measure::TabPosition || average->extra == wanted.extra;
        if (keysAgree && average->min <= wanted.min && wanted.max <= average->max) return average;
        if (!compatible && AreItemsFontCompatible(&wanted, average)) compatible = average;
    }
    return compatible;
}

bool AreItemsFontCompatible(const FuzzyAverage* a, const FuzzyAverage* b) {
    if (!a || !b || isRightEdge(*a)) return true;
    if (!heightsAgree(*a, *b)) return false;
    return heightOfUnit(*a) < heightOfUnit(*b) ? rangesAreNear(*b, *a) : rangesAreNear(*a, *b);
}

FuzzyAverage* Fa_FindCompatibleSlot(const FuzzyAverage* wanted, int slot, const TextBlockRecord& block) {
    if (!wanted) return nullptr;
    for (const BlockEntry* entry = block.paragraphs; entry; entry = entry->next) {
        if (Fa_LineStartsWithMarker(*entry->line) || entry->line->scratchMark) continue;
        for (const PpdRef* reference = entry->references; reference; reference = reference->next) {
            FuzzyAverage* average = reference->description->slots[size_t(slot)];
            if (average && (isRightEdge(*average) || AreItemsFontCompatible(wanted, average))) return average;
        }
    }
    for (const PpdRecord* paragraph = keptParagraphs(); paragraph; paragraph = paragraph->next) {
        FuzzyAverage* average = paragraph->slots[size_t(slot)];
        if (paragraph->type == ParagraphType::LeftAligned && average && AreItemsFontCompatible(wanted, average))
            return average;
    }
    return nullptr;
}

bool Fa_NearRange(int value, const FuzzyAverage& average) {
    if (average.min <= value && value <= average.max) return true;
    const int width = std::max(average.max, value) - std::min(average.min, value);
    return Fa_ItemUnits(width, average) < 2 * rules[average.kind].tolerance;
}

Gutter Fa_GutterRange(const FuzzyAverage& average) {
    return {std::min(average.max, average.extra), std::max(average.max, average.extra)};
}

bool Fa_GutterNear(Gutter gutter, const FuzzyAverage& average) {
    const Gutter other = Fa_GutterRange(average);
    const int distance = std::max({0, other.low - gutter.high, gutter.low - other.high});
    return distance < Fa_QuartersToDistance(16, average.font);
}

void Fa_MergeFuzzy(FuzzyAverage& from, FuzzyAverage& into) {
    into.pageRefs += from.pageRefs;
    into.count += from.count;
    into.sum += from.sum;
    if (from.max >= 0) into.max = std::max(into.max, from.max);
    if (from.min >= 0) into.min = into.min == unset ? from.min : std::min(into.min, from.min);
    if (into.kind == Measure::RightGutter) into.extra = std::min(into.extra, from.extra);
    Fa_FreeFuzzyRecord(from);
}

FuzzyAverage* Fa_KeepFuzzy(FuzzyAverage* average) {
    if (isChained(*average)) return average;
    if (FuzzyAverage* match = Fa_FindMatchingFuzzy(*average)) {
        Fa_MergeFuzzy(*average, *match);
        return match;
    }
    putOnChain(*average, 0);
    return average;
}

int addSharedAverage(const FuzzyAverage& average) {
    FuzzyAverage** end = &chainOf(average.kind);
    int number = 1;
    for (; *end; end = &(*end)->next) number++;
    *end = Fa_NewFuzzyAverage();
    **end = average;
    (*end)->keptRefs = 0;
    return number;
}

FuzzyAverage* sharedAverage(int kind, int number) {
    FuzzyAverage* average = number > 0 ? chainOf(kind) : nullptr;
    while (average && --number > 0) average = average->next;
    return average;
}

void Fa_FreeFuzzyRecord(FuzzyAverage& average) {
    if (!isChained(average)) return;
    FuzzyAverage** link = &chainOf(average.kind);
    while (*link != &average) link = &(*link)->next;
    *link = average.next;
    average.next = nullptr;
    average.keptRefs = -1;
}

void Fa_FreeFuzzyAverages() { std::ranges::fill(chains, nullptr); }

void Fa_DropSlot(FuzzyAverage*& average, bool isKept) {
    if (!average) return;
    (isKept ? average->keptRefs : average->pageRefs)--;
    if (average->keptRefs <= 0 && average->pageRefs <= 0) Fa_FreeFuzzyRecord(*average);
    average = nullptr;
}

void keepAverage(FuzzyAverage*& average) {
    if (!average) return;
    average = Fa_KeepFuzzy(average);
    average->pageRefs--;
    average->keptRefs++;
}

void mergeAverages(FuzzyAverage*& from, FuzzyAverage*& into) {
    if (!from) return;
    if (!into) {
        into = Fa_KeepFuzzy(from);
        into->keptRefs++;
        into->pageRefs--;
    } else if (!isChained(*from)) {
        Fa_MergeFuzzy(*from, *into);
        into->pageRefs--;
    } else {
        from->pageRefs--;
    }
    from = nullptr;
}
