/*
 * Sends the opening records of a page straight into the receiver, translating zones, grids and
 * pictures from pixels to tenths of a millimetre. sendPageStart leads: a header if none has been
 * received, the page record, then zones and regions. Each zone sends its start before its
 * languages, layout and grid, since the receiver applies languages and layout to the zone begun
 * last. Fields are known only by their position, so any change of order here must be made in
 * PageRecordReceiver too.
 */
#include "output/PageStartRecords.h"

#include "classify/languages/LanguageSets.h"
#include "engine/EngineState.h"
#include "engine/LayoutRecord.h"
#include "engine/ObjectTable.h"
#include "engine/Parameters.h"
#include "engine/ZoneRecord.h"
#include "output/RecordSending.h"
#include "pagetext/PageTextModel.h"
#include "pagetext/ZoneChains.h"

namespace {

// The receiver sets LayoutFlag::Text only for 'T'; it does not tell 'c' from 'C'.
uint8_t kindLetter(const RegionObject& zone) {
    if (Obj_IsTextType(zone.handle)) return 'T';
    return zone.type == ObjectType::Chained ? 'c' : 'C';
}

void sendZoneStart(const RegionObject& zone, int sequence) {
    const Rect box = tenthsOf(zone.outline.box);
    const Borders borders = zone.layout ? zone.layout->borders : Borders{};
    // Top is followed by the height, from which the receiver gets the text's last row. The full
    // box comes again after the names, in the order top, left, right, bottom.
    sendRecord('t', zone.handle, sequence, box.top, box.bottom - box.top, kindLetter(zone), zone.label, zone.remark,
               zone.name, box.top, box.left, box.right, box.bottom, int(borders.top), int(borders.left),
               int(borders.bottom), int(borders.right), int(zone.mark == ObjectMark::Inverted));
}

void sendLanguages(int handle) {
    std::vector<int> languages;
    Lang_GetZoneLanguages(handle, languages);
    PageRecord record{'O', {Eng_GetState(State::CodePage)}};
    record.fields.insert(record.fields.end(), languages.begin(), languages.end());
    ReceiveTavoRecord(record);
}

// The eleven fixed fields must stay eleven, because receiveLayout reads column spans from field 11
// on.
void sendLayout(const LayoutRecord& layout) {
    const LayoutValues& values = layout.values;
    PageRecord record{'G',
                      {layout.orderLink, values.kind, values.pointCount, values.reference, values.columnValue,
                       values.startColumn, values.endColumn, values.startRow, values.endRow, values.columnIndex,
                       int(values.flags)}};
    for (const ColumnSpan& column : values.points) {
        record.fields.emplace_back(tenthsAcross(column.first));
        record.fields.emplace_back(tenthsAcross(column.last));
    }
    ReceiveTavoRecord(record);
}

void sendZone(const RegionObject& zone, int sequence) {
    sendZoneStart(zone, sequence);
    sendLanguages(zone.handle);
    if (zone.layout) sendLayout(*zone.layout);
    if (Obj_IsTextType(zone.handle)) sendGrid(zone.handle);
}

void sendZones() {
    for (int handle : Obj_Handles(Select::ZonesInOrder)) {
        const RegionObject& zone = *Obj_At(handle);
        // Chained zones are not sent on their own turn but directly behind the plain text zone
        // that leads their chain, numbered 1, 2 and so on instead of by their order.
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
        const Rect box = tenthsOf(region.outline.box);
        sendRecord('x', handle, region.order, region.imageCoding, box.left, box.top, box.right, box.bottom,
                   region.name);
    }
}

} // namespace

void EmitTavoHeader() {
    // receiveHeader raises an error unless the first field starts with this version and the second
    // is 'L'.
    sendRecord('a', "TAVO.12.0", uint8_t('L'), "QVX12.6f");
    const char* name = Eng_GetParamText(Param::DocumentName);
    sendRecord('d', name ? name : "");
}

void sendGrid(int handle) {
    const RegionObject& zone = *Obj_At(handle);
    if (!zone.zone) return;
    const Rect box = tenthsOf(zone.outline.box);
    const ZoneRecord& grid = *zone.zone;
    PageRecord record{'j', {handle, box.left, box.top, box.right, box.bottom, grid.columnCount, grid.rowCount, 0}};
    // Sends both ends of every span, so inner bounds go out twice: 10, 20, 35 with a count of 2
    // becomes 10, 20, 20, 35. It needs one bound more than the count.
    const auto addSpans = [&record](const std::vector<int>& bounds, int count, int (*tenths)(int)) {
        for (int i = 0; i < count; i++) {
            record.fields.emplace_back(tenths(bounds[size_t(i)]));
            record.fields.emplace_back(tenths(bounds[size_t(i) + 1]));
        }
    };
    addSpans(grid.columnBounds, grid.columnCount, tenthsAcross);
    addSpans(grid.rowBounds, grid.rowCount, tenthsDown);
    ReceiveTavoRecord(record);
}

void sendPageStart() {
    if (!Out_HasHeader()) EmitTavoHeader();
    const PageGeometry& page = Eng_Page();
    // Compared in tenths of a millimetre because the two resolutions may differ: 2000 pixels at
    // 200 dpi are 254 mm, less than 1500 pixels at 100 dpi, which are 381 mm.
    const bool isLandscape = tenthsAcross(page.width) > tenthsDown(page.height);
    // Must go before the zones, as the receiver empties the page model on this record.
    sendRecord('p', page.number, uint8_t(isLandscape ? 'L' : 'P'), 1, int(PageStyle::Standard), page.skewCorrections, 0,
               page.xDpi, page.yDpi);
    sendZones();
    sendRegions();
}
