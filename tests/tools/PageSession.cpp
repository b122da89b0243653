#include "tools/PageSession.h"

#include "bridge/letters/PageLetters.h"
#include "control/EngineApi.h"
#include "engine/EngineResult.h"
#include "engine/LayoutRecord.h"
#include "engine/ObjectTable.h"
#include "engine/Parameters.h"
#include "engine/StartupOptions.h"
#include "engine/ZoneRecord.h"
#include "host/CodePages.h"

using namespace hostara;

PageSession::PageSession() {
    constexpr int width = 2000, height = 3000, rowBytes = 252;
    page = newPage({width, height, dpi, dpi, rowBytes, 1, std::vector<uint8_t>(size_t(rowBytes) * height)});
    const AttrEntry options[] = {{.id = int(StartupOption::OutlineForm), .value = OutlineForm::Rectangles}};
    EXPECT_EQ(D_StartupIcr(options), Result::Ok);
    for (Param param : {Param::WriteConfidence, Param::WriteCharBoxes, Param::WriteWordBoxes, Param::BoxesInPixels})
        Eng_SetParam(param, 1);
    EXPECT_EQ(D_StartSession(), Result::Ok);
    EXPECT_EQ(D_SetPage({.xDpi = dpi, .yDpi = dpi, .height = height, .width = width, .rowBytes = rowBytes}),
              Result::Ok);
}

PageSession::~PageSession() {
    D_ShutdownIcr();
    deletePage(page);
}

int PageSession::addZone(int left, int top, int right, int bottom) {
    Outline outline;
    outline.rects = {{.left = left, .top = top, .right = right, .bottom = bottom}};
    const AttrEntry entries[] = {{.id = ObjectAttribute::Class, .value = Select::Zone},
                                 {.id = ObjectAttribute::Order, .value = int(page->zones.size())}};
    Zone zone;
    zone.box = {left, top, right + 1, bottom + 1};
    page->zones.push_back(zone);
    return D_CreateRegion(Select::NewHandle, entries, &outline);
}

int PageSession::addTable(const std::vector<int>& columnBounds, const std::vector<int>& rowBounds) {
    const int table = addZone(columnBounds.front(), rowBounds.front(), columnBounds.back(), rowBounds.back());
    RegionObject* last = Obj_At(table);
    last->type = ObjectType::Text;
    last->zone = std::make_shared<ZoneRecord>();
    *last->zone = {.zoneId = table,
                   .columnCount = int(columnBounds.size()) - 1,
                   .rowCount = int(rowBounds.size()) - 1,
                   .box = last->outline.box,
                   .columnBounds = columnBounds,
                   .rowBounds = rowBounds};
    for (size_t row = 0; row + 1 < rowBounds.size(); row++) {
        for (size_t column = 0; column + 1 < columnBounds.size(); column++) {
            const int handle =
                addZone(columnBounds[column], rowBounds[row], columnBounds[column + 1], rowBounds[row + 1]);
            RegionObject* object = Obj_At(handle);
            object->type = ObjectType::Chained;
            object->chainHead = table;
            object->layout = std::make_shared<LayoutRecord>();
            object->layout->orderLink = table;
            object->layout->borders.top = row == 0;
            object->layout->borders.left = true;
            LayoutValues& place = object->layout->values;
            place.startColumn = place.endColumn = int(column);
            place.startRow = place.endRow = int(row);
            place.flags = LayoutFlag::Cell;
            last->chainNext = handle;
            last = object;
        }
    }
    return table;
}

void PageSession::recognise(MadeUpWords& words) {
    emitPageRecords(words);
    EXPECT_EQ(D_PreparePageText(), Result::Ok);
}

std::string PageSession::text(int format, std::span<const BlockSelection> selection) {
    std::string text;
    IoCallbacks io{};
    io.context = &text;
    io.write = [](const void* data, size_t size, size_t count, void* context) {
        static_cast<std::string*>(context)->append(static_cast<const char*>(data), size * count);
        return count;
    };
    io.isFull = [](void*) { return 0; };
    EXPECT_GT(D_GetPageText(io, format, 1, selection), 0);
    return text;
}

LetterContainer PageSession::lettersOf(const std::string& text) const {
    LetterContainer letters;
    EXPECT_TRUE(ParseTAVO(text, CodePage::Western, page, letters));
    return letters;
}
