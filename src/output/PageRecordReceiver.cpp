/*
 * Rebuilds the page text model from the record stream, one record for each call of
 * ReceiveTavoRecord. The record's letter selects a function that writes into the page model, the
 * font table or the document, while the shared state remembers the current zone, block and grid
 * for the records that follow. A header or document name must come between pages, and a zone
 * record must precede its languages and layout. Letters without a case of their own go to
 * receiveLineRecord, and characters arrive through Out_AddChar. The result is 0 until a page or
 * the data ends.
 */
#include "output/PageRecordReceiver.h"

#include "engine/EngineState.h"
#include "engine/ObjectTable.h"
#include "engine/Parameters.h"
#include "format/FormatRecords.h"
#include "output/OutputDocument.h"
#include "output/PageRecords.h"
#include "output/ReceiverState.h"
#include "pagetext/FontTable.h"
#include "pagetext/PageModelChains.h"

#include <algorithm>

namespace {

// Emptying the page with a copy takes no memory: it must not fail.
const PageContext emptyPage{};
PageContext& page = Out_PageModel();
ReceiverState state;
// The highest table index that a font record has filled. The next header makes it the font base:
// with a base of 5, font 1 goes to entry 6, behind the fonts received before.
int highestFontSoFar = 0;
bool headerReceived = false, pageOpen = false;

constexpr size_t longestName = 59;

// A name of more than 59 bytes is dropped whole, not cut, so a partial name never gets into the
// model.
std::string shortName(const std::string& name) { return name.size() <= longestName ? name : std::string(); }

// Handles index state.slots, so the range has to be checked before blockOfZone uses one.
int checkedHandle(int handle) {
    requirePlace(handle >= 1 && handle <= highestCallerHandle);
    return handle;
}

void receiveHeader(const RecordFields& record) {
    constexpr std::string_view version = "TAVO.12.0";
    requirePlace(!pageOpen);
    if (!record.text(0).starts_with(version) || record.byte(1) != 'L') Eng_RaiseError(ReceiverError::BadHeader);
    headerReceived = true;
    state.fontBase = highestFontSoFar;
    const char* name = Eng_GetParamText(Param::DocumentName);
    // The document starts afresh except for its due bits, which are kept and added to. The name
    // from the parameter holds until a 'd' record replaces it.
    Out_Document() = {name ? name : "", Out_Document().due | Due::Everything};
}

void receiveDocumentName(const RecordFields& record) {
    requirePlace(!pageOpen);
    Out_Document().name = record.text(0);
}

// The reset comes first because it empties the model and clears pageOpen; everything set below
// would be lost if it ran later. Any orientation letter but 'L' counts as portrait.
void startPage(const RecordFields& record) {
    Out_ResetPageModel();
    Out_Document().due |= Due::EveryPage;
    Eng_ClearFlags(Engine::TextPrepared);
    pageOpen = true;
    page.pageNumber = record.number(0);
    page.orientation = record.byte(1) == 'L' ? 'L' : 'P';
    page.pageStyle = record.number(3);
    page.deskew = record.number(4);
    page.fromEngine = true;
    page.xResolution = record.number(6);
    page.yResolution = record.number(7);
}

// The first mention of a handle appends a block and stores it in the slot. A later zone record
// with the same handle on this page fills that block again instead of adding a second one.
TextBlockRecord& blockOfZone(int handle) {
    ObjectSlot& slot = state.slots[handle];
    if (!slot.block) {
        slot = {&appendNew(page.blocks, page.blockStore), nullptr, 0, handle};
        slot.block->objectId = slot.block->firstZoneId = handle;
    }
    return *slot.block;
}

void startZone(const RecordFields& record) {
    state.object = checkedHandle(record.number(0));
    TextBlockRecord& block = blockOfZone(state.object);
    state.block = &block;
    block.zoneSequence = record.number(1);
    block.text.top = record.number(2);
    // The record brings top and height, and the last row is inclusive: top 100 with height 50
    // gives bottom 149.
    block.text.bottom = record.number(2) + record.number(3) - 1;
    // This flag lasts only for zones without a layout record, since receiveLayout replaces the
    // whole layout, flags included.
    if (record.byte(4) == 'T') block.layout.flags |= LayoutFlag::Text;
    block.label = shortName(record.text(5));
    block.remark = shortName(record.text(6));
    block.name = shortName(record.text(7));
    block.box = {
        .left = record.number(9), .top = record.number(8), .right = record.number(10), .bottom = record.number(11)};
    block.borders = {record.number(12) == 1, record.number(13) == 1, record.number(14) == 1, record.number(15) == 1};
    block.isInverted = record.number(16) == 1;
    block.changeMarks = block.isInverted;
}

// Field 0 is the code page and each field behind it is one language. Without a current block the
// record is ignored.
void receiveLanguages(const RecordFields& record) {
    if (!state.block) return;
    state.block->codePage = record.number(0);
    state.block->languages.clear();
    for (size_t i = 1; i < record.count(); i++) state.block->languages.push_back(record.number(i));
}

void receiveLayout(const RecordFields& record) {
    if (!state.block) return;
    state.block->linkZoneId = record.number(0);
    LayoutValues& layout = state.block->layout;
    layout = {.kind = record.number(1),
              .reference = record.number(3),
              .columnValue = record.number(4),
              .startColumn = record.number(5),
              .endColumn = record.number(6),
              .startRow = record.number(7),
              .endRow = record.number(8),
              .columnIndex = record.number(9),
              .pointCount = record.number(2),
              .flags = uint32_t(record.number(10)),
              .points = {}};
    // Column spans follow the eleven fixed fields as pairs of first and last. A single field left
    // over at the end is ignored, and pointCount comes from field 2, not from the number of pairs.
    for (size_t i = 11; i + 1 < record.count(); i += 2)
        layout.points.push_back({record.number(i), record.number(i + 1)});
}

// Finds the zone's grid or adds one, so a repeated grid record overwrites the earlier values. The
// search runs from the back, where the latest grids are.
ZoneRecord& gridOfZone(int zoneId) {
    const auto found = std::find_if(page.zoneRecords.rbegin(), page.zoneRecords.rend(),
                                    [zoneId](const ZoneRecord& grid) { return grid.zoneId == zoneId; });
    if (found != page.zoneRecords.rend()) return *found;
    ZoneRecord& grid = page.zoneRecords.emplace_back();
    grid.zoneId = zoneId;
    return grid;
}

// Each span begins where the one before ends: of n spans n + 1 bounds are kept.
std::vector<int> boundsOfSpans(const RecordFields& record, size_t first, int count) {
    // Takes the start of each span and then the end of the last. The two spans 10 to 20 and 20 to
    // 35 arrive as 10, 20, 20, 35 and become the bounds 10, 20, 35. A count of 0 gives no bounds.
    std::vector<int> bounds;
    for (int i = 0; i < count; i++) bounds.push_back(record.number(first + 2 * size_t(i)));
    if (count > 0) bounds.push_back(record.number(first + 2 * size_t(count) - 1));
    return bounds;
}

void receiveGrid(const RecordFields& record) {
    ZoneRecord& grid = gridOfZone(record.number(0));
    state.grid = &grid;
    grid.box = {record.number(1), record.number(2), record.number(3), record.number(4)};
    grid.columnCount = record.number(5);
    grid.rowCount = record.number(6);
    grid.columnBounds = boundsOfSpans(record, 8, grid.columnCount);
    // The row spans lie behind two fields for each column: with 3 columns they begin at field 14.
    grid.rowBounds = boundsOfSpans(record, 8 + 2 * size_t(grid.columnCount), grid.rowCount);
}

void receiveRegion(const RecordFields& record) {
    const int handle = checkedHandle(record.number(0));
    ZoneEntry& entry = page.zoneEntries.emplace_back();
    entry.objectId = handle;
    entry.order = record.number(1);
    entry.imageCoding = record.number(2);
    // A region may begin outside the page; its left and top are then moved to 0, while right and
    // bottom stay as received.
    entry.box = {std::max(record.number(3), 0), std::max(record.number(4), 0), record.number(5), record.number(6)};
    entry.layoutBox = entry.box;
    entry.name = shortName(record.text(7));
}

// Unknown letters are accepted here: a style other than 'd' or 't' is solid, and a direction other
// than 'V' is horizontal.
void receiveRuling(const RecordFields& record) {
    const uint8_t style = record.byte(4);
    page.rulings.push_back({.sequence = record.number(7),
                            .x = record.number(0),
                            .y = record.number(1),
                            .length = record.number(3),
                            .thickness = record.number(5),
                            .gap = record.number(6),
                            .style = style == 'd'   ? RulingStyle::Double
                                     : style == 't' ? RulingStyle::Dotted
                                                    : RulingStyle::Solid,
                            .horizontal = record.byte(2) != 'V',
                            .inRegion = record.byte(8) == 'I',
                            .inText = record.number(9) == 1});
}

// The place of a letter among those that a field may hold, counted from 1.
int valueOfLetter(std::string_view letters, uint8_t letter) {
    const size_t place = letters.find(char(letter));
    requirePlace(place != std::string_view::npos);
    return int(place) + 1;
}

void receiveFont(const RecordFields& record) {
    constexpr int widest = 16000, widthOfDefault = 2540;
    // Font numbers count from the base that the last header set, so the sum, not the received
    // number, must fit the table.
    const int number = record.number(0) + state.fontBase, width = record.number(4);
    requirePlace(number >= 0 && number <= highestFont);
    highestFontSoFar = std::max(highestFontSoFar, number);
    FontTableEntry& font = Out_FontTable()[size_t(number)];
    font.isDefined = true;
    font.name = record.text(1);
    font.style = valueOfLetter("RBIT", record.byte(2));
    font.fontClass = valueOfLetter("stqr", record.byte(3));
    font.width = width < 1 ? widthOfDefault : std::min(width, widest);
    // A fixed pitch is 25400 divided by the width, rounded to the nearest whole: width 2000 gives
    // 26400 / 2000, so 13. The width is at least 1 after the line above, which rules out a
    // division by zero.
    font.pitch = record.byte(5) == 'V' ? variablePitch : (font.width / 2 + 25400) / font.width;
    // Sizes that are not positive leave the entry's present value alone. The line height is worked
    // out last because it depends on the point size.
    for (auto [metric, field] : {std::pair{&font.capHeight, 6}, {&font.descenderHeight, 7}, {&font.xHeight, 8}})
        if (record.number(size_t(field)) > 0) *metric = 100 * record.number(size_t(field));
    if (record.number(9) > 0) font.pointSize = record.number(9);
    font.widthRatio = record.number(10);
    font.lineHeight = lineHeightOfSize(font.pointSize);
}

// Cells are tied to their grids only here, when the page's grid records have all come, so a cell
// may arrive before its grid. A cell whose linkZoneId matches no grid keeps a null zoneRecord.
int endPage(const RecordFields& record) {
    pageOpen = false;
    page.skew = record.number(0);
    page.text = {record.number(1), record.number(2), record.number(3), record.number(4)};
    for (TextBlockRecord* block = page.blocks.first; block; block = block->next) {
        if (!(block->layout.flags & LayoutFlag::Cell) || block->zoneRecord) continue;
        const auto grid = std::ranges::find(page.zoneRecords, block->linkZoneId, &ZoneRecord::zoneId);
        if (grid != page.zoneRecords.end()) block->zoneRecord = &*grid;
    }
    return Received::PageEnd;
}

int endData() {
    // Data that ends within a page leaves it incomplete, so the page is thrown away.
    if (pageOpen) Out_ResetPageModel();
    return Received::DataEnd;
}

} // namespace

int ReceiveTavoRecord(const PageRecord& pageRecord) {
    const RecordFields record(pageRecord);
    switch (pageRecord.letter) {
    case 'a': receiveHeader(record); break;
    case 'd': receiveDocumentName(record); break;
    case 'p': startPage(record); break;
    case 't': startZone(record); break;
    case 'O': receiveLanguages(record); break;
    case 'G': receiveLayout(record); break;
    case 'j': receiveGrid(record); break;
    case 'x': receiveRegion(record); break;
    case 'r': receiveRuling(record); break;
    case 'f': receiveFont(record); break;
    case 'g': return endPage(record);
    case 'Z': return endData();
    default: receiveLineRecord(state, pageRecord.letter, record);
    }
    return 0;
}

// Blanks are not stored as characters. Any other code needs a current block and line, and takes
// the confidence and box last put into state.
void Out_AddChar(uint8_t code) {
    if (code == '\r' || code == '\n' || code == '\f' || code == ' ' || code == '\t') return;
    requirePlace(state.block && state.line);
    std::vector<PageChar>& chars = state.block->chars;
    // The room reserved per block is a guess to spare reallocations: with fewer than 25 zones on
    // the page, each is expected to hold more text.
    if (chars.empty()) chars.reserve(Obj_CountOfClass(Select::Zone) < 25 ? 800 : 250);
    chars.push_back({code, state.confidence, state.characterBox});
    // Moves along with every stored character, so that the line's range ends at the newest one.
    state.line->lastChar++;
}

// The page's records are freed before the empty page overwrites the chains that lead to them. The
// font base outlives the state, because one header serves all pages behind it.
void Out_ResetPageModel() {
    Fa_FreePageRecords();
    page = emptyPage;
    const int fontBase = state.fontBase;
    state = {};
    state.fontBase = fontBase;
    pageOpen = false;
}

void Out_ClearPageOpen() { pageOpen = false; }
bool Out_IsPageOpen() { return pageOpen; }
bool Out_HasHeader() { return headerReceived; }

// Forgets the header as well, so the next sendPageStart sends a new one. The page model and
// pageOpen are left alone; Out_InitReceiver resets them in addition, after creating the pools.
void Out_ResetReceiver() {
    Fa_ResetChains();
    Out_ResetFontTable();
    Out_Document() = {};
    state = {};
    highestFontSoFar = 0;
    headerReceived = false;
}

void Out_InitReceiver() {
    Fa_CreatePools();
    Out_ResetReceiver();
    Out_ResetPageModel();
}
