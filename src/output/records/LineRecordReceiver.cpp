/*
 * Builds the lines of the page model from a stream of records. A line start makes a line and puts
 * it in the shared state; gaps, words, fonts and markers that follow go to that line, and the line
 * end measures it and links it to its block. Places in the text are character indexes: a gap,
 * marker or change stands before the character that comes next. Where a record needs a slot, block
 * or grid, requirePlace checks that it is there.
 */
#include "format/LineWalkers.h"
#include "imaging/rects/BoxUnion.h"
#include "output/records/PageRecordReceiver.h"
#include "output/records/ReceiverState.h"
#include "pagetext/FontTable.h"
#include "pagetext/PageModelChains.h"
#include "text/ActiveChars.h"

#include <algorithm>

namespace {

ObjectSlot& slotOf(ReceiverState& state, int handle) {
    const auto found = state.slots.find(handle);
    requirePlace(found != state.slots.end());
    return found->second;
}

PageLine& currentLine(const ReceiverState& state) {
    requirePlace(state.line);
    return *state.line;
}

// A side that is still unset takes the first value as it is, without comparing.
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

// The gap in front of the next character.
WhiteMarkup& openGap(PageLine& line) {
    // No character has come since the last gap: a space, a leader and another space in a row share
    // one gap.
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
void addLeader(WhiteMarkup& gap, Extent leader, const Box& box, const std::string& text) {
    const int span = leader.right - gap.leaderLeft;
    const bool isFirst = gap.leaderLeft == unset;
    // With a leader at 100 to 200, one at 250 to 300 leaves 50 of 200 white, 25 percent: they are
    // apart, and the first stays, being longer. One at 220 to 300 leaves 10 percent, and they join
    // to 100 to 300.
    const bool isApart = !isFirst && span > 0 && (leader.left - gap.leaderRight) * 100 / span >= 20;
    if (isFirst || (isApart && leader.right - leader.left > gap.leaderRight - gap.leaderLeft)) {
        gap.leaderLeft = leader.left;
        gap.leaderRight = leader.right;
        gap.leaderBox = box;
        gap.leader[0] = text.empty() ? 0 : uint8_t(text[0]);
        gap.leader[1] = text.size() < 2 ? 0 : uint8_t(text[1]);
    } else if (!isApart) {
        gap.leaderLeft = std::min(gap.leaderLeft, leader.left);
        gap.leaderRight = std::max(gap.leaderRight, leader.right);
        Box_Union(gap.leaderBox, box);
    }
}

void receiveGap(ReceiverState& state, int left, int width, int sequence, const std::string* leader) {
    PageLine& line = currentLine(state);
    WhiteMarkup& gap = openGap(line);
    const WhiteMarkup* before = Fa_PrevGap(&gap);
    // A gap starts no further left than the end of the gap before, or the line's left edge if
    // there is none.
    Extent extent{std::max(left, before ? before->gapRight : line.left), 0};
    extent.right = std::max(left + width, extent.left);
    if (leader) {
        if (gap.gapLeft != unset) extent.left = std::max(extent.left, gap.gapLeft);
        extent.right = std::max(extent.right, extent.left);
        addLeader(gap, extent, state.leaderBox, *leader);
    }
    if (gap.gapLeft == unset) gap.gapLeft = extent.left;
    includeRight(gap.gapRight, extent.right);
    gap.sequence = sequence;
    // The word after the gap starts without values; the records that follow fill it through
    // currentWord.
    gap.word = {};
}

// A gap holds the word behind it; a word with no gap before it in the line is in firstWord. The
// gap's record must therefore come before those of its word.
WordValues& currentWord(PageLine& line) { return line.markup.last ? line.markup.last->word : line.firstWord; }

void addChange(Chain<TextChange>& changes, int value, PageLine* line) {
    TextChange& change = appendNew(changes, Out_PageModel().changeStore);
    change.value = value;
    change.charIndex = line ? nextChar(*line) : 0;
    change.line = line;
}

} // namespace

void receive(ReceiverState& state, const Record::LineStart& start) {
    ObjectSlot& slot = slotOf(state, start.zone);
    state.object = start.zone;
    state.block = slot.block;
    TextBlockRecord& block = *slot.block;
    PageLine& line = Out_PageModel().lineStore.emplace_back();
    slot.line = state.line = &line;
    line.block = &block;
    // Indexes count through the whole block. A lastChar one below firstChar means that the line is
    // empty, and nextChar then gives firstChar.
    line.firstChar = int(block.chars.size());
    line.lastChar = line.firstChar - 1;
    line.left = line.textLeft = start.zoneLeft + start.indent;
    line.sequence = start.item;
    line.font = block.currentFont;
    includeLeft(block.text.left, start.zoneLeft);
    includeLeft(block.minLineLeft, line.left);
    // An underline that runs over a line's end is closed there and opened again here, so that each
    // line has its own pair of marks; the state stays as it is.
    if (state.underline) addMarker(line, 'U');
}

void receive(ReceiverState& state, const Record::LineEnd& end) {
    PageLine& line = currentLine(state);
    TextBlockRecord& block = *line.block;
    // The line stays current after its end, so a second end record would link it twice.
    if (block.lines.last == &line) return;
    line.prev = block.lines.last;
    line.index = line.prev ? line.prev->index + 1 : 0;
    link(block.lines, line);
    if (state.underline) addMarker(line, 'U');
    line.right = end.zoneRight - end.toRight;
    if (line.right == line.left) line.right++;
    line.baseline = end.baseline;
    includeRight(block.text.right, end.zoneRight);
    includeRight(block.maxLineRight, line.right);
    // A line of nothing but a leader still has something to show.
    if (line.lastChar < line.firstChar && !line.markup.first) line.firstChar = -1;
}

void receive(ReceiverState& state, const Record::DropCapital& capital) {
    // Unlike a gap or a word, a drop capital is passed over when there is no line.
    if (!state.line) return;
    state.line->lineBox = &Out_PageModel().boxStore.emplace_back();
    *state.line->lineBox = {capital.kind, unset, capital.box.box};
}

void receive(ReceiverState& state, const Record::Space& space) {
    receiveGap(state, space.left, space.width, space.item, nullptr);
}

void receive(ReceiverState& state, const Record::Leader& leader) {
    receiveGap(state, leader.left, leader.width, leader.item, &leader.text);
}

void receive(ReceiverState& state, const Record::WordBox& received) {
    PageLine& line = currentLine(state);
    Box box = received.box;
    if (received.isLeader) {
        // Kept for the leader record, which takes its box from the state, so this one has to come
        // first.
        state.leaderBox = box;
        return;
    }
    box.right = std::max(box.right, box.left + 1);
    box.bottom = std::max(box.bottom, 1);
    WordValues& word = currentWord(line);
    word.box = box;
    word.baseline = received.baseline;
}

void receive(ReceiverState& state, const Record::WordKind& word) { currentWord(currentLine(state)).kind = word.kind; }

void receive(ReceiverState& state, const Record::WordConfidence& word) {
    currentWord(currentLine(state)).confidence = word.confidence;
}

void receive(ReceiverState& state, const Record::BlockStart& start) {
    ObjectSlot& slot = slotOf(state, start.zone);
    state.object = start.zone;
    state.block = slot.block;
    // Zones that start before the block has characters just replace each other as its first; a
    // different one later is recorded as a change at the next character.
    if (slot.block->chars.empty()) {
        slot.zoneId = slot.block->firstZoneId = start.zone;
    } else if (slot.zoneId != start.zone) {
        slot.zoneId = start.zone;
        addChange(slot.block->zoneChanges, start.zone, state.line);
    }
}

void receive(ReceiverState& state, const Record::InGrid&) {
    requirePlace(state.block && state.grid);
    state.block->layout.flags |= LayoutFlag::Cell;
    state.block->zoneRecord = state.grid;
    state.block->linkZoneId = state.grid->zoneId;
}

void receive(ReceiverState& state, const Record::FontChange& change) {
    // Font numbers in records count from fontBase: with a base of 20, font 3 is number 23 in the
    // model.
    const int number = change.font + state.fontBase;
    PageLine& line = currentLine(state);
    requirePlace(number >= 0 && number <= highestFont);
    ObjectSlot& slot = slotOf(state, line.block->objectId);
    TextBlockRecord& block = *line.block;
    block.currentFont = number;
    if (line.lastChar < line.firstChar) line.font = number;
    if (block.chars.empty()) {
        slot.font = block.firstFont = number;
    } else if (slot.font != number) {
        slot.font = number;
        addChange(block.fontChanges, number, &line);
        // The line marks out its own stretch of the block's changes: the first one it added and
        // the latest.
        line.fontChanges.last = block.fontChanges.last;
        if (!line.fontChanges.first) line.fontChanges.first = block.fontChanges.last;
    }
}

void receive(ReceiverState& state, const Record::Confidence& character) { state.confidence = character.confidence; }
void receive(ReceiverState& state, const Record::CharacterBox& character) { state.characterBox = character.box; }
void receive(ReceiverState&, const Record::UnreadCharacter&) { Out_AddChar(CharCode::NotRead); }

void receive(ReceiverState& state, const Record::Marker& marker) {
    addMarker(currentLine(state), uint8_t(marker.letter), marker.text);
    // The same letter opens and closes, so each marker turns the state over.
    if (marker.letter == 'U') state.underline = !state.underline;
}
