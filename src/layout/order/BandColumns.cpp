#include "layout/order/ColumnStrips.h"
#include "layout/order/FreeSpace.h"
#include "layout/order/ReadingOrder.h"
#include "layout/roles/RegionRoles.h"

#include <algorithm>

namespace {

auto textsOfBand(LA& la, int band) {
    return la.regions.order | std::views::filter([band](const LATextRgn* text) { return text->band == band; });
}

LAColumn measuredBand(LA& la, int band) {
    LAColumn extent{.top = noLimitBelow, .bottom = 0, .wideTop = noLimitBelow, .wideBottom = 0};
    for (const LATextRgn* text : textsOfBand(la, band)) {
        extent.top = std::min(extent.top, text->top);
        extent.bottom = std::max(extent.bottom, text->bottom);
        if (!text->isWide) continue;
        extent.wideTop = std::min(extent.wideTop, text->top);
        extent.wideBottom = std::max(extent.wideBottom, text->bottom);
    }
    extent.wideTop = std::min(extent.wideTop, extent.bottom);
    extent.wideBottom = std::max(extent.wideBottom, extent.top);
    return extent;
}

void measureTexts(LA& la, int band, std::vector<TextColumn>& columns) {
    std::vector<int64_t> lineSizes(columns.size());
    for (const LATextRgn* text : textsOfBand(la, band)) {
        const int place = std::min(text->column, int(columns.size()) - 1);
        TextColumn& column = columns[place];
        column.top = std::min(column.top, text->top);
        column.reach = std::min(column.reach, text->isWide ? text->space.top : text->top);
        column.lines += text->lineCount;
        column.isEmphasised &= text->isBold || text->isSlanted || text->isMarked;
        lineSizes[place] += int64_t{text->lineCount} * text->textSize;
    }
    for (size_t i = 0; i < columns.size(); ++i)
        if (columns[i].lines > 0) columns[i].textSize = int(lineSizes[i] / columns[i].lines);
}

LAColumn columnsOfBand(LA& la, int band, Precision precision) {
    LAColumn record = measuredBand(la, band);
    const ColumnStrips found = findColumnStrips(la, band, record, precision);
    for (const ColumnStrip& strip : found.strips)
        record.columns.push_back({.left = strip.left,
                                  .right = strip.left + strip.width,
                                  .top = noLimitBelow,
                                  .reach = noLimitBelow,
                                  .isEmphasised = true});
    if (!record.columns.empty()) measureTexts(la, band, record.columns);
    record.textFlowsOn = found.strips.size() != 2 || !found.endsShort;
    record.firstColumnIsFull = found.strips.size() < 2 || !found.endsShort;
    return record;
}

void findColumnsOfBands(LA& la, Precision precision) {
    la.bandColumns.clear();
    for (int band = 0; band < la.bandCount; ++band) la.bandColumns.push_back(columnsOfBand(la, band, precision));
}

} // namespace

void processColumns(LA& la) {
    findColumnsOfBands(la, Precision::Rough);
    if (la.options.findsInsets && !isPageOfBoxes(la)) findInsets(la);
    orderBodyAgain(la);
    findColumnsOfBands(la, Precision::Exact);
    findRuledSeparators(la);
    findHeadPictures(la);
}
