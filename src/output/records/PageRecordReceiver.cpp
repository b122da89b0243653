/*
 * Builds the text model of one page, and the font table beside it, from records that come one at a
 * time. ReceiveTavoRecord picks the receive overload for the record's type: those here open and
 * close the page and set up blocks, grids, rulings and fonts, the others work on the shared state
 * that is passed to them. Order carries meaning, because records such as languages and layout name
 * no zone and apply to the block that is current in the state. A page start empties the model, and
 * a page end links cells to their grids.
 */
#include "output/records/PageRecordReceiver.h"

#include "engine/EngineState.h"
#include "engine/ObjectTable.h"
#include "engine/Parameters.h"
#include "format/FormatRecords.h"
#include "output/OutputDocument.h"
#include "output/records/PageRecords.h"
#include "output/records/ReceiverState.h"
#include "pagetext/FontTable.h"
#include "pagetext/PageModelChains.h"

#include <algorithm>

namespace {

// Emptying the page with a copy takes no memory: it must not fail.
const PageContext emptyPage{};
PageContext& page = Out_PageModel();
ReceiverState state;
// Highest place used in the font table since the receiver was reset. The next header takes it as
// fontBase: after fonts up to 12, font 3 of the new data lands at 15.
int highestFontSoFar = 0;
bool headerReceived = false, pageOpen = false;

constexpr size_t longestName = 59;

// A name over the limit is dropped whole, not cut: 59 characters stay, 60 give an empty name.
std::string shortName(const std::string& name) { return name.size() <= longestName ? name : std::string(); }

int checkedHandle(int handle) {
    requirePlace(handle >= 1 && handle <= highestCallerHandle);
    return handle;
}

void receive(const Record::Header& header) {
    requirePlace(!pageOpen);
    const Record::Header expected{};
    // Only the start of the version must match, while the form must match in full.
    if (!header.version.starts_with(expected.version) || header.form != expected.form)
        Eng_RaiseError(ReceiverError::BadHeader);
    headerReceived = true;
    state.fontBase = highestFontSoFar;
    const char* name = Eng_GetParamText(Param::DocumentName);
    Out_Document() = {name ? name : "", Out_Document().due | Due::Everything};
}

void receive(const Record::DocumentName& document) {
    requirePlace(!pageOpen);
    Out_Document().name = document.name;
}

void receive(const Record::PageStart& start) {
    // The reset comes first because it also clears pageOpen and the state left from the page
    // before.
    Out_ResetPageModel();
    Out_Document().due |= Due::EveryPage;
    Eng_ClearFlags(Engine::TextPrepared);
    pageOpen = true;
    page.pageNumber = start.number;
    page.orientation = start.orientation == 'L' ? 'L' : 'P';
    page.pageStyle = start.style;
    page.deskew = start.skewCorrections;
    page.fromEngine = true;
    page.xResolution = start.xDpi;
    page.yResolution = start.yDpi;
}

// The first call for a handle makes its block; later ones find it through the slot, so the records
// of one zone meet in one block until the model is reset.
TextBlockRecord& blockOfZone(int handle) {
    ObjectSlot& slot = state.slots[handle];
    if (!slot.block) {
        slot = {&appendNew(page.blocks, page.blockStore), nullptr, 0, handle};
        slot.block->objectId = slot.block->firstZoneId = handle;
    }
    return *slot.block;
}

void receive(const Record::ZoneStart& zone) {
    state.object = checkedHandle(zone.zone);
    TextBlockRecord& block = blockOfZone(state.object);
    state.block = &block;
    block.zoneSequence = zone.order;
    block.text.top = zone.top;
    block.text.bottom = zone.top + zone.height - 1;
    if (zone.kind == 'T') block.layout.flags |= LayoutFlag::Text;
    block.label = shortName(zone.label);
    block.remark = shortName(zone.remark);
    block.name = shortName(zone.name);
    block.box = zone.box.box;
    block.borders = zone.borders;
    block.isInverted = zone.isInverted;
    block.changeMarks = block.isInverted;
}

void receive(const Record::Languages& languages) {
    if (!state.block) return;
    state.block->codePage = languages.codePage;
    state.block->languages = languages.languages;
}

void receive(const Record::ZoneLayout& layout) {
    if (!state.block) return;
    state.block->linkZoneId = layout.linkZone;
    state.block->layout = {.kind = layout.kind,
                           .reference = layout.reference,
                           .columnValue = layout.columnValue,
                           .startColumn = layout.startColumn,
                           .endColumn = layout.endColumn,
                           .startRow = layout.startRow,
                           .endRow = layout.endRow,
                           .columnIndex = layout.columnIndex,
                           .pointCount = layout.pointCount,
                           .flags = uint32_t(layout.flags),
                           .points = {}};
    // Points come as a flat list of pairs; an odd value at the end is left out, so 5 values give 2
    // points. Writing i + 1 on the left keeps an empty list from wrapping below 0.
    for (size_t i = 0; i + 1 < layout.points.size(); i += 2)
        state.block->layout.points.push_back({layout.points[i], layout.points[i + 1]});
}

// A grid may come more than once, at the page start and again as words enter the table. The zone
// keeps a single record, which the later grid overwrites.
ZoneRecord& gridOfZone(int zoneId) {
    const auto found = std::find_if(page.zoneRecords.rbegin(), page.zoneRecords.rend(),
                                    [zoneId](const ZoneRecord& grid) { return grid.zoneId == zoneId; });
    if (found != page.zoneRecords.rend()) return *found;
    ZoneRecord& grid = page.zoneRecords.emplace_back();
    grid.zoneId = zoneId;
    return grid;
}

// Each span begins where the one before ends: of n spans n + 1 bounds are kept.
std::vector<int> boundsOfSpans(const std::vector<int>& spans) {
    std::vector<int> bounds;
    // Takes the start of each pair and then the very last end: 0, 50, 50, 120 becomes 0, 50, 120.
    for (size_t i = 0; i < spans.size(); i += 2) bounds.push_back(spans[i]);
    if (!spans.empty()) bounds.push_back(spans.back());
    return bounds;
}

void receive(const Record::Grid& received) {
    ZoneRecord& grid = gridOfZone(received.zone);
    state.grid = &grid;
    grid.box = received.box;
    grid.columnCount = received.columnCount;
    grid.rowCount = received.rowCount;
    grid.columnBounds = boundsOfSpans(received.columns);
    grid.rowBounds = boundsOfSpans(received.rows);
}

void receive(const Record::Region& region) {
    const int handle = checkedHandle(region.region);
    ZoneEntry& entry = page.zoneEntries.emplace_back();
    entry.objectId = handle;
    entry.order = region.order;
    entry.imageCoding = region.imageCoding;
    entry.box = {.left = std::max(region.box.left, 0),
                 .top = std::max(region.box.top, 0),
                 .right = region.box.right,
                 .bottom = region.box.bottom};
    entry.layoutBox = entry.box;
    entry.name = shortName(region.name);
}

void receive(const Record::Ruling& ruling) {
    page.rulings.push_back({.sequence = ruling.sequence,
                            .x = ruling.x,
                            .y = ruling.y,
                            .length = ruling.length,
                            .thickness = ruling.thickness,
                            .gap = ruling.gap,
                            .style = ruling.style == 'd'   ? RulingStyle::Double
                                     : ruling.style == 't' ? RulingStyle::Dotted
                                                           : RulingStyle::Solid,
                            .horizontal = ruling.direction != 'V',
                            .inRegion = ruling.place == 'I',
                            .inText = ruling.inText});
}

// The place of a letter among those that a field may hold, counted from 1.
int valueOfLetter(std::string_view letters, char letter) {
    const size_t place = letters.find(letter);
    requirePlace(place != std::string_view::npos);
    return int(place) + 1;
}

void receive(const Record::Font& received) {
    constexpr int widest = 16000, widthOfDefault = 2540;
    const int number = received.number + state.fontBase;
    requirePlace(number >= 0 && number <= highestFont);
    highestFontSoFar = std::max(highestFontSoFar, number);
    FontTableEntry& font = Out_FontTable()[size_t(number)];
    font.isDefined = true;
    font.name = received.name;
    font.style = valueOfLetter("RBIT", received.style);
    font.fontClass = valueOfLetter("stqr", received.face);
    // The width ends up between 1 and 16000, which keeps the division for the pitch defined. That
    // division rounds 25400 / width to the nearest whole number: a width of 2117 gives 26458 /
    // 2117 = 12.
    font.width = received.width < 1 ? widthOfDefault : std::min(received.width, widest);
    font.pitch = received.pitch == 'V' ? variablePitch : (font.width / 2 + 25400) / font.width;
    // A height of 0 or less leaves what the table entry had; others are stored a hundredfold, so
    // 25 becomes 2500.
    const auto takeHeight = [](int& height, int tenths) {
        if (tenths > 0) height = 100 * tenths;
    };
    takeHeight(font.capHeight, received.capHeight);
    takeHeight(font.descenderHeight, received.descenderHeight);
    takeHeight(font.xHeight, received.xHeight);
    if (received.pointSize > 0) font.pointSize = received.pointSize;
    font.widthRatio = received.widthRatio;
    // Comes after the point size, so a record without one still gets the line height of the size
    // already there.
    font.lineHeight = lineHeightOfSize(font.pointSize);
}

void receive(const Record::PageEnd& end) {
    pageOpen = false;
    page.skew = end.skew;
    page.text = end.text;
    // Linked only now, because a grid can arrive after the block of its cell. A cell whose grid
    // did not come stays without a link.
    for (TextBlockRecord* block = page.blocks.first; block; block = block->next) {
        if (!(block->layout.flags & LayoutFlag::Cell) || block->zoneRecord) continue;
        const auto grid = std::ranges::find(page.zoneRecords, block->linkZoneId, &ZoneRecord::zoneId);
        if (grid != page.zoneRecords.end()) block->zoneRecord = &*grid;
    }
}

void receive(const Record::DataEnd&) {
    // Data that ends within a page leaves only part of it, which is thrown away.
    if (pageOpen) Out_ResetPageModel();
}

} // namespace

int ReceiveTavoRecord(const PageRecord& pageRecord) {
    const auto take = [](const auto& record) {
        // The overloads above are preferred; a record type without one goes to the overload that
        // also takes the state.
        if constexpr (requires { receive(record); })
            receive(record);
        else
            receive(state, record);
    };
    std::visit(take, pageRecord);
    if (std::holds_alternative<Record::PageEnd>(pageRecord)) return Received::PageEnd;
    return std::holds_alternative<Record::DataEnd>(pageRecord) ? Received::DataEnd : 0;
}

void Out_AddChar(uint8_t code) {
    if (code == '\r' || code == '\n' || code == '\f' || code == ' ' || code == '\t') return;
    requirePlace(state.block && state.line);
    std::vector<PageChar>& chars = state.block->chars;
    if (chars.empty()) chars.reserve(Obj_CountOfClass(Select::Zone) < 25 ? 800 : 250);
    chars.push_back({code, state.confidence, state.characterBox});
    // Goes up with each character added, so that line and block stay in step; blanks have returned
    // earlier and are not counted.
    state.line->lastChar++;
}

void Out_ResetPageModel() {
    Fa_FreePageRecords();
    page = emptyPage;
    // The font base outlives the page, because it is set by a header and several pages may follow
    // one header.
    const int fontBase = state.fontBase;
    state = {};
    state.fontBase = fontBase;
    pageOpen = false;
}

void Out_ClearPageOpen() { pageOpen = false; }
bool Out_IsPageOpen() { return pageOpen; }
bool Out_HasHeader() { return headerReceived; }

// Forgets the fonts and the header too, so the font base is 0 again. The page and pageOpen are
// left alone, which is why Out_ResetEmitter ends an open page first.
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
