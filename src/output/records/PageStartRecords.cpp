/*
 * Sends what the receiver must know before the first word of a page: a header if none was
 * received, the page itself, then its zones and its picture regions. sendPageStart sets that
 * order, and sendZone keeps the records of one zone together. Pixel positions from the engine
 * become tenths of a millimetre on the way. A grid can also be sent on its own, for when words
 * enter a table later.
 */
#include "classify/languages/LanguageSets.h"
#include "engine/EngineState.h"
#include "engine/LayoutRecord.h"
#include "engine/ObjectTable.h"
#include "engine/Parameters.h"
#include "engine/ZoneRecord.h"
#include "output/records/PageItemRecords.h"
#include "output/records/PageRecordReceiver.h"
#include "output/records/PixelsToTenths.h"
#include "pagetext/PageTextModel.h"
#include "pagetext/ZoneChains.h"

namespace {

char kindLetter(const RegionObject& zone) {
    if (Obj_IsTextType(zone.handle)) return 'T';
    return zone.type == ObjectType::Chained ? 'c' : 'C';
}

void sendZoneStart(const RegionObject& zone, int sequence) {
    // The height is taken from the converted box, not from the height in pixels, so top plus
    // height gives exactly the converted bottom in spite of rounding.
    const Box box = tenthsOf(zone.outline.box);
    ReceiveTavoRecord(Record::ZoneStart{.zone = zone.handle,
                                        .order = sequence,
                                        .top = box.top,
                                        .height = box.bottom - box.top,
                                        .kind = kindLetter(zone),
                                        .label = zone.label,
                                        .remark = zone.remark,
                                        .name = zone.name,
                                        .box = {box},
                                        .borders = zone.layout ? zone.layout->borders : Borders{},
                                        .isInverted = zone.mark == ObjectMark::Inverted});
}

void sendLanguages(int handle) {
    Record::Languages record{Eng_GetState(State::CodePage), {}};
    Lang_GetZoneLanguages(handle, record.languages);
    ReceiveTavoRecord(record);
}

void sendLayout(const LayoutRecord& layout) {
    auto record = Record::ZoneLayout::of(layout.values, layout.orderLink);
    for (int& column : record.points) column = tenthsAcross(column);
    ReceiveTavoRecord(record);
}

void sendZone(const RegionObject& zone, int sequence) {
    // The zone start makes current the block that the languages and the layout then fill, so it
    // must come first.
    sendZoneStart(zone, sequence);
    sendLanguages(zone.handle);
    if (zone.layout) sendLayout(*zone.layout);
    sendGrid(zone.handle);
}

void sendZones() {
    for (int handle : Obj_Handles(Select::ZonesInOrder)) {
        const RegionObject& zone = *Obj_At(handle);
        // Chained zones are not sent in their own right: those of a plain text zone follow it
        // below, numbered from 1 by their place in the chain.
        if (zone.type == ObjectType::Chained) continue;
        sendZone(zone, zone.order);
        int place = 0;
        if (isPlainText(zone))
            for (const RegionObject* chained : chainOf(zone)) sendZone(*chained, ++place);
    }
}

void sendRegions() {
    for (int handle : Obj_Handles(Select::Picture)) {
        if (handle >= highestCallerHandle) continue;
        const RegionObject& region = *Obj_At(handle);
        ReceiveTavoRecord(Record::Region{.region = handle,
                                         .order = region.order,
                                         .imageCoding = region.imageCoding,
                                         .box = tenthsOf(region.outline.box),
                                         .name = region.name});
    }
}

} // namespace

void EmitTavoHeader() {
    // The receiver refuses both records while a page is open.
    ReceiveTavoRecord(Record::Header{});
    const char* name = Eng_GetParamText(Param::DocumentName);
    ReceiveTavoRecord(Record::DocumentName{name ? name : ""});
}

void sendGrid(int handle) {
    if (!Obj_At(handle)->zone) return;
    const ZoneRecord& grid = *Obj_At(handle)->zone;
    // Writes each span with its own start and end, so inner bounds appear twice: 0, 50, 120 with a
    // count of 2 gives 0, 50, 50, 120, before conversion. The bounds must hold count + 1 values; a
    // negative count gives no spans.
    const auto spansOf = [](const std::vector<int>& bounds, int count, int (*tenths)(int)) {
        std::vector<int> spans;
        for (size_t i = 0; i < size_t(std::max(count, 0)); i++)
            spans.insert(spans.end(), {tenths(bounds[i]), tenths(bounds[i + 1])});
        return spans;
    };
    ReceiveTavoRecord(Record::Grid{.zone = handle,
                                   .box = tenthsOf(grid.box),
                                   .columnCount = grid.columnCount,
                                   .rowCount = grid.rowCount,
                                   .columns = spansOf(grid.columnBounds, grid.columnCount, tenthsAcross),
                                   .rows = spansOf(grid.rowBounds, grid.rowCount, tenthsDown)});
}

void sendPageStart() {
    if (!Out_HasHeader()) EmitTavoHeader();
    const PageGeometry& page = Eng_Page();
    // Compares real sizes, because the two resolutions may differ: 2000 pixels across at 200 dpi
    // are 2540 tenths, 2200 down at 300 dpi about 1863, so that page is landscape. A square page
    // is portrait.
    const bool isLandscape = tenthsAcross(page.width) > tenthsDown(page.height);
    // Receiving this record empties the model, so zones and regions can only come after it.
    ReceiveTavoRecord(Record::PageStart{.number = page.number,
                                        .orientation = isLandscape ? 'L' : 'P',
                                        .style = PageStyle::Standard,
                                        .skewCorrections = page.skewCorrections,
                                        .xDpi = page.xDpi,
                                        .yDpi = page.yDpi});
    sendZones();
    sendRegions();
}
