/*
 * Collects the font or zone changes for a block made of other blocks' characters. take finds the
 * value in force at the first character of a range, then adds the later changes shifted; put drops
 * those that change nothing. giveTo hands over the chain with the first value.
 */
#include "pagetext/ChangeList.h"

#include "pagetext/PageModelChains.h"

void ChangeList::take(const PageLine& from, const CharRange& range, PageLine& line, int shift) {
    const TextBlockRecord& block = *from.block;
    int value = block.*firstValue_;
    const TextChange* change = (block.*chain_).first;
    for (; change && change->charIndex <= range.first; change = change->next) value = change->value;
    put(value, range.first + shift, line);
    for (; change && change->charIndex <= range.last; change = change->next)
        put(change->value, change->charIndex + shift, line);
}

void ChangeList::giveTo(TextBlockRecord& block) const {
    block.*chain_ = changes_;
    if (first_) block.*firstValue_ = *first_;
}

void ChangeList::put(int value, int charIndex, PageLine& line) {
    // The very first value compares with itself, so it only becomes first_: values 3, 3, 5 leave
    // first_ at 3 and one change, to 5.
    const int before = changes_.last ? changes_.last->value : first_.value_or(value);
    if (!first_) first_ = value;
    if (value == before) return;
    TextChange& change = appendNew(changes_, page_.changeStore);
    change.value = value;
    change.charIndex = charIndex;
    change.line = &line;
}

void hangFontChangesOnLines(TextBlockRecord& block) {
    for (PageLine* line = block.lines.first; line; line = line->next) line->fontChanges = {};
    for (TextChange* change = block.fontChanges.first; change; change = change->next) {
        Chain<TextChange>& ofLine = change->line->fontChanges;
        // A line's chain is a stretch of the block's, so walkers must stop at last, whose next may
        // be another line's change.
        if (!ofLine.first) ofLine.first = change;
        ofLine.last = change;
    }
}
