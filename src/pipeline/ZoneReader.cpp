/*
 * Walks the regions of a source and hands out their runs one at a time, buffering a single row. A
 * region is opened when the rows of the last one are used up.
 */
#include "pipeline/ZoneReader.h"

#include "engine/ObjectTable.h"
#include "engine/PageImage.h"
#include "imaging/bitmap/BitmapCreation.h"

bool ZoneReader::openNextRegion() {
    while ((region = source.next())) {
        area = Pg_GetObjectRunSet(region);
        if (!area.runs || area.runs->runs.empty()) continue;
        y = area.runs->firstRow << area.rowShift;
        end = (area.runs->firstRow + area.runs->rowCount) << area.rowShift;
        cursor = Run_InitBitRowCursor(imageRows(Eng_PageImage()), *area.runs, 0, area.rowShift, 0, 0);
        return true;
    }
    return false;
}

std::optional<ZoneRun> ZoneReader::next() {
    // A loop, since a row may have no runs. At the start y and end are both 0, which opens the
    // first region.
    while (taken == row.size()) {
        if (y == end && !openNextRegion()) return std::nullopt;
        taken = 0;
        row.clear();
        (Obj_At(region)->mark == ObjectMark::Inverted ? Run_NextBitRowGaps : Run_NextBitRowRuns)(cursor, row);
        y++;
    }
    const ColumnSpan run = row[taken++];
    // y has already moved on to the row after the buffered one.
    return ZoneRun{region, y - 1, run.first, run.last};
}
