/*
 * Builds the lines of the page model from records that come one at a time, each named by a letter.
 * What a record leaves in the ReceiverState, such as the current block, line, underlining and
 * leader box, is what later ones work on, so their order matters. A line is made by 's', filled by
 * the records after it and linked into its block only by 'y'. Gaps, markers and font changes are
 * tied to the text by the index that the next character will get.
 */
#include "classify/languages/CharLookups.h"
#include "format/LineWalkers.h"
#include "output/PageRecordReceiver.h"
#include "output/PageRecords.h"
#include "output/ReceiverState.h"
#include "pagetext/FontTable.h"
#include "pagetext/PageModelChains.h"

#include <algorithm>

namespace {

ObjectSlot& slotOf(ReceiverState& state, int handle) {
    const auto found = state.slots.find(handle);
    // requirePlace must not come back when the handle has no slot, as the next line would read
    // past the end of the map.
    requirePlace(found != state.slots.end());
    return found->second;
}

PageLine& currentLine(const ReceiverState& state) {
    requirePlace(state.line);
    return *state.line;
}

void includeLeft(int& smallest, int value) { smallest = smallest == unset ? value : std::min(smallest, value); }
void includeRight(int& largest, int value) { largest = largest == unset ? value : std::max(largest, value); }

// The next character of the line will have this index.
int nextChar(const PageLine& line) { return line.lastChar + 1; }

void addMarker(PageLine& line, uint8_t letter, std::string text = {}) {
    PageMarker& marker = appendNew(line.markers, Out_PageModel().markerStore);
    marker.charIndex = nextChar(line);
    marker.letter = letter;
    marker.text = std::move(text);
}

void startLine(ReceiverState& state, const RecordFields& record) {
    ObjectSlot& slot = slotOf(state, record.number(0));
    state.object = record.number(0);
    state.block = slot.block;
    TextBlockRecord& block = *slot.block;
    PageLine& line = Out_PageModel().lineStore.emplace_back();
    slot.line = state.line = &line;
    line.block = &block;
    line.firstChar = int(block.chars.size());
    // One below firstChar means that there are no characters yet, and makes nextChar give
    // firstChar.
    line.lastChar = line.firstChar - 1;
    line.left = line.textLeft = record.number(1) + record.number(2);
    line.sequence = record.number(3);
    line.font = block.currentFont;
    // The block's text takes in the first number alone: with 100 and 20 the line begins at 120,
    // but text.left reaches to 100.
    includeLeft(block.text.left, record.number(1));
    includeLeft(block.minLineLeft, line.left);
    // Underlining still on from an earlier line is opened again here, as endLine closed it there.
    // So the markers pair up within a line.
    if (state.underline) addMarker(line, 'U');
}

void endLine(ReceiverState& state, const RecordFields& record) {
    PageLine& line = currentLine(state);
    TextBlockRecord& block = *line.block;
    // A second 'y' for the same line changes nothing. Linking it again would make the line its own
    // predecessor.
    if (block.lines.last == &line) return;
    line.prev = block.lines.last;
    line.index = line.prev ? line.prev->index + 1 : 0;
    link(block.lines, line);
    if (state.underline) addMarker(line, 'U');
    line.right = record.number(0) - record.number(1);
    // A line that ends where it begins gets a width of 1.
    if (line.right == line.left) line.right++;
    line.baseline = record.number(2);
    includeRight(block.text.right, record.number(0));
    includeRight(block.maxLineRight, line.right);
    // A line of nothing but a leader still has something to show.
    if (line.lastChar < line.firstChar && !line.markup.first) line.firstChar = -1;
}

void receiveLineBox(ReceiverState& state, const RecordFields& record) {
    // Dropped quietly without a line, where most records of a line insist on one through
    // currentLine.
    if (!state.line) return;
    LineBox& box = Out_PageModel().boxStore.emplace_back();
    box = {record.number(4), unset, {record.number(1), record.number(0), record.number(2), record.number(3)}};
    state.line->lineBox = &box;
}

// The gap in front of the next character.
WhiteMarkup& openGap(PageLine& line) {
    // Records with no character between them share one gap, so white and leaders end up in the
    // same WhiteMarkup.
    if (line.markup.last && line.markup.last->charIndex == nextChar(line)) return *line.markup.last;
    WhiteMarkup& gap = appendNew(line.markup, Out_PageModel().markupStore);
    gap.line = &line;
    gap.charIndex = nextChar(line);
    return gap;
}

struct Extent {
    int left, right;
};

// Several leaders in one gap join, unless white parts them: then the longer one stays.
void addLeader(WhiteMarkup& gap, Extent leader, const std::string& text) {
    const int span = leader.right - gap.leaderLeft;
    const bool isFirst = gap.leaderLeft == unset;
    // Apart means that the white is at least a fifth of the whole span. After a leader from 100 to
    // 200, one from 210 to 300 has 10 of 200 and joins it to 100 to 300. One from 250 to 300 has
    // 50 of 200 and is apart; being shorter, it is left out.
    const bool isApart = !isFirst && span > 0 && (leader.left - gap.leaderRight) * 100 / span >= 20;
    if (isFirst || (isApart && leader.right - leader.left > gap.leaderRight - gap.leaderLeft)) {
        gap.leaderLeft = leader.left;
        gap.leaderRight = leader.right;
        gap.leader[0] = text.empty() ? 0 : uint8_t(text[0]);
        gap.leader[1] = text.size() < 2 ? 0 : uint8_t(text[1]);
    } else if (!isApart) {
        gap.leaderLeft = std::min(gap.leaderLeft, leader.left);
        gap.leaderRight = std::max(gap.leaderRight, leader.right);
    }
}

void receiveGap(ReceiverState& state, int left, int width, int sequence, const std::string* leader) {
    PageLine& line = currentLine(state);
    WhiteMarkup& gap = openGap(line);
    const WhiteMarkup* before = Fa_PrevGap(&gap);
    // A gap begins no further left than the end of the gap before it, or than the line if it is
    // the first. A negative width then leaves an empty extent, not a reversed one.
    Extent extent{std::max(left, before ? before->gapRight : line.left), 0};
    extent.right = std::max(left + width, extent.left);
    if (leader) {
        gap.leaderBox = state.leaderBox;
        // A leader does not reach out to the left of white that the gap already has.
        if (gap.gapLeft != unset) extent.left = std::max(extent.left, gap.gapLeft);
        extent.right = std::max(extent.right, extent.left);
        addLeader(gap, extent, *leader);
    }
    // The first record sets the left edge for good; later ones for the same gap can only push the
    // right edge outward.
    if (gap.gapLeft == unset) gap.gapLeft = extent.left;
    includeRight(gap.gapRight, extent.right);
    gap.sequence = sequence;
    // The gap also holds the values of the word behind it. They have to come after the gap's last
    // record, which wipes them here.
    gap.word = {};
}

// Before the line has any gap, the values go to its first word, which is kept in the line itself.
WordValues& currentWord(PageLine& line) { return line.markup.last ? line.markup.last->word : line.firstWord; }

void receiveWordBox(ReceiverState& state, const RecordFields& record) {
    PageLine& line = currentLine(state);
    Rect box{record.number(0), record.number(1), record.number(2), record.number(3)};
    const bool isLeader = record.number(5) != 0;
    if (isLeader) {
        // Waits in the state for the 'l' record, which has to come afterwards to copy it into its
        // gap.
        state.leaderBox = box;
        return;
    }
    // Even when its edges come equal or reversed, a word's box is at least 1 wide.
    box.right = std::max(box.right, box.left + 1);
    box.bottom = std::max(box.bottom, 1);
    WordValues& word = currentWord(line);
    word.box = box;
    word.baseline = record.number(4);
}

void addChange(Chain<TextChange>& changes, int value, PageLine* line) {
    TextChange& change = appendNew(changes, Out_PageModel().changeStore);
    change.value = value;
    change.charIndex = line ? nextChar(*line) : 0;
    change.line = line;
}

void receiveZone(ReceiverState& state, int zoneId) {
    ObjectSlot& slot = slotOf(state, zoneId);
    state.object = zoneId;
    state.block = slot.block;
    // While the block has no characters, a zone replaces its first one. After that a different
    // zone is a change at the next character, and the same zone again adds nothing.
    if (slot.block->chars.empty()) {
        slot.zoneId = slot.block->firstZoneId = zoneId;
    } else if (slot.zoneId != zoneId) {
        slot.zoneId = zoneId;
        addChange(slot.block->zoneChanges, zoneId, state.line);
    }
}

void linkToGrid(ReceiverState& state) {
    requirePlace(state.block && state.grid);
    state.block->layout.flags |= LayoutFlag::Cell;
    state.block->zoneRecord = state.grid;
    state.block->linkZoneId = state.grid->zoneId;
}

void changeFont(ReceiverState& state, int number) {
    PageLine& line = currentLine(state);
    requirePlace(number >= 0 && number <= highestFont);
    // The slot of the line's block, which need not be the current object: an 'e' record can switch
    // that without starting a line.
    ObjectSlot& slot = slotOf(state, line.block->objectId);
    TextBlockRecord& block = *line.block;
    block.currentFont = number;
    // Until its first character a line takes on each new font; later changes leave line.font
    // alone.
    if (line.lastChar < line.firstChar) line.font = number;
    if (block.chars.empty()) {
        slot.font = block.firstFont = number;
    } else if (slot.font != number) {
        slot.font = number;
        addChange(block.fontChanges, number, &line);
        // The line owns no changes: its two ends point into the block's chain, at the first and
        // last change within this line.
        line.fontChanges.last = block.fontChanges.last;
        if (!line.fontChanges.first) line.fontChanges.first = block.fontChanges.last;
    }
}

void receiveMarker(ReceiverState& state, uint8_t letter, const RecordFields& record) {
    addMarker(currentLine(state), letter, letter == 'i' ? record.text(0) : std::string());
    if (letter == 'U') state.underline = !state.underline;
}

} // namespace

bool receiveLineRecord(ReceiverState& state, uint8_t letter, const RecordFields& record) {
    switch (letter) {
    case 's': startLine(state, record); break;
    case 'y': endLine(state, record); break;
    case 'u': receiveLineBox(state, record); break;
    case 'h': receiveGap(state, record.number(0), record.number(1), record.number(2), nullptr); break;
    // The leader's text is field 0, so the numbers stand one place further on than in 'h'.
    case 'l': receiveGap(state, record.number(1), record.number(2), record.number(3), &record.text(0)); break;
    case 'b': receiveWordBox(state, record); break;
    case 'w': currentWord(currentLine(state)).confidence = record.number(0); break;
    case 'v': currentWord(currentLine(state)).kind = record.number(0); break;
    case 'e': receiveZone(state, record.number(0)); break;
    case 'n': linkToGrid(state); break;
    // Font numbers count from fontBase; changeFont checks the sum against the range of the table.
    case 'c': changeFont(state, record.number(0) + state.fontBase); break;
    case 'q': state.confidence = record.number(0); break;
    case 'Y': state.characterBox = {record.number(0), record.number(1), record.number(2), record.number(3)}; break;
    case 'E': Out_AddChar(CharCode::NotRead); break;
    case 'B':
    case 'H':
    case 'Q':
    case 'S':
    case 'U':
    case 'i': receiveMarker(state, letter, record); break;
    default: return false;
    }
    return true;
}
