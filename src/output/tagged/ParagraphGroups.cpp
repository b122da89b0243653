/*
 * Puts a run of left-aligned paragraphs between the tags K and L. The test runs before a paragraph
 * is written and may open the group; the check after the paragraph looks ahead and may close it.
 * The state belongs to the page, so a group can go on from one block into the next. Edges count as
 * shared when they point to the same average, not when their values agree.
 */
#include "format/FuzzyAverages.h"
#include "output/tagged/TaggedBlockWriter.h"
#include "output/tagged/TaggedRecordText.h"

namespace {

const FuzzyAverage* rightEdgeOf(const PpdRecord& paragraph) {
    return paragraph.slots[paragraph.mode == ParagraphMode::Ragged ? Measure::RightGutter : Measure::RightEdge];
}

const FuzzyAverage* indentOf(const PpdRecord& paragraph) { return paragraph.slots[Measure::OtherLeft]; }

// A paragraph that has no average for an edge doesn't break the group.
bool fits(const FuzzyAverage* of, const FuzzyAverage* group) { return !of || of == group; }

bool belongsTo(const ParagraphGroup& group, const BlockEntry* entry) {
    if (!entry) return false;
    const PpdRecord& paragraph = *entry->references->description;
    return paragraph.type == ParagraphType::LeftAligned && fits(indentOf(paragraph), group.indent) &&
           fits(rightEdgeOf(paragraph), group.right);
}

} // namespace

void Out_ParagraphGroupTest(TaggedPage& page, const PpdRecord& paragraph) {
    ParagraphGroup& group = page.group;
    if (group.isOpen) return;
    const FuzzyAverage *indent = indentOf(paragraph), *right = rightEdgeOf(paragraph);
    // The depth is compared by value: a mean of 40 after one of 25 opens a group, an equal mean
    // doesn't.
    if (group.rememberedIndent && group.rememberedRight && indent && right == group.rememberedRight &&
        Fa_RoundedMean(*indent) > Fa_RoundedMean(*group.rememberedIndent)) {
        group.isOpen = true;
        group.indent = indent;
        group.right = right;
        if (page.isFormatted) writeTag('K');
        return;
    }
    // A missing edge leaves the older one remembered.
    if (indent) group.rememberedIndent = indent;
    if (right) group.rememberedRight = right;
}

void continueParagraphGroup(TaggedPage& page, const BlockEntry& entry, const TextBlockRecord& block) {
    // The last entry of a block looks on to the first one of the next block. Null closes the
    // group.
    const BlockEntry* next = entry.next ? entry.next : block.next ? block.next->paragraphs : nullptr;
    if (!belongsTo(page.group, next)) closeParagraphGroup(page);
}

void closeParagraphGroup(TaggedPage& page) {
    if (page.group.isOpen && page.isFormatted) writeTag('L');
    page.group.isOpen = false;
}
