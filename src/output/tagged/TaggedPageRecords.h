#pragma once

// The records around the text of a page, alike in the full and the short tagged page text.

#include "output/BlockSelection.h"
#include "pagetext/PageTextModel.h"

#include <cstdint>
#include <span>

// Each is written once for what it opens, however often the text is asked for.
struct OpeningRecords {
    char form; // of the text
    uint32_t headerDue, pageDue;
};
void writeHeaderWhenDue(const OpeningRecords&);
bool writePageRecordWhenDue(const OpeningRecords&, const PageContext&, bool joinsBlocks);

// An empty selection is the whole page.
void writeZoneRecords(PageContext&, std::span<const BlockSelection>);
void writeRegionRecords(const PageContext&, std::span<const BlockSelection>);
void writeRulingRecords(const PageContext&);
void writeFontRecords();

void writeLanguageRecord(const TextBlockRecord&);

// The block was selected, or is a cell of a table that was. An empty selection has all.
bool isSelected(const TextBlockRecord&, std::span<const BlockSelection>);
bool isTableCell(const TextBlockRecord&);
