#include "output/html/HtmlBlocks.h"

#include "format/CharacterWidths.h"
#include "format/FuzzyAverages.h"
#include "format/LineSpans.h"
#include "output/BlockParts.h"
#include "output/PageUnits.h"
#include "output/html/HtmlText.h"
#include "output/html/HtmlWords.h"

#include <algorithm>
#include <optional>

namespace {

class BlockText {
public:
    BlockText(TextBlockRecord& block, const HtmlStyles& styles)
        : block_(block), styles_(styles), words_(block, styles), pitch_(linePitch(block)) {}

    void write() {
        BlockParts parts(block_);
        while (const std::optional<BlockPart> part = parts.next()) {
            if (part->table)
                writeTabTable(*part->table);
            else
                writeParagraph(*part);
            previous_ = part->last;
        }
    }

private:
    bool standsApart(const PageLine& first) const {
        return !previous_ || lineEndsBetween(*previous_, first, pitch_) > 1;
    }

    // In characters from the left edge of the block
    int depthOf(const PageLine& line, int left) const {
        return Fa_GapInCharWidths(lineExtent(block_).left, left, false, line.formatFont);
    }

    void writeParagraph(const BlockPart& part) {
        const PageLine& first = *part.first;
        const int font = styles_.fontOf(first), level = styles_.headingLevel(first);
        const bool isCentred = part.paragraph->references->description->type == ParagraphType::Centred;
        std::string classes = styles_.blockClass(font), style = styles_.blockStyle(font);
        if (standsApart(first)) classes += classes.empty() ? "apart" : " apart";
        if (isCentred) style += "text-align:center;";
        if (!isCentred) style += indentOf(part);
        const HtmlElement element(level ? 'h' + std::to_string(level) : "p",
                                  attribute("class", classes) + attribute("style", style));
        words_.start(font);
        for (PageLine* line = part.first; line && line->index <= part.last->index; line = Fa_NextLine(line)) {
            if (line->formatFlags & FormatFlag::Written) continue;
            line->formatFlags |= FormatFlag::Written;
            words_.startLine(*line);
            writeWords(*line);
            words_.endLine(line != part.last);
            if (isCentred && line != part.last) putMarkup("<br>");
        }
        words_.finish();
    }

    std::string indentOf(const BlockPart& part) const {
        const PageLine* second = part.first == part.last ? nullptr : Fa_NextLine(part.first);
        const int first = depthOf(*part.first, part.first->textLeft);
        const int others = second ? depthOf(*second, second->textLeft) : 0;
        std::string style;
        if (others) style += "margin-left:" + std::to_string(others) + "ch;";
        if (first != others) style += "text-indent:" + std::to_string(first - others) + "ch;";
        return style;
    }

    void writeWords(const PageLine& line) {
        LineWord word = firstWordOf(line);
        do {
            if (word.gapBefore) words_.writeGap(*word.gapBefore);
            words_.writeWord(word);
        } while (moveToNextWord(line, word));
    }

    void writeTabTable(TabSet& set) {
        const HtmlElement table("table", attribute("class", "apart"));
        for (PageLine* line = set.firstLine; line && line->index <= set.lastLine->index; line = Fa_NextLine(line)) {
            if (line->formatFlags & FormatFlag::Written) continue;
            line->formatFlags |= FormatFlag::Written;
            writeTabRow(*line, set);
        }
    }

    void writeTabRow(PageLine& line, const TabSet& set) {
        const HtmlElement row("tr");
        words_.startLine(line);
        std::optional<HtmlElement> cell;
        int column = -1;
        LineWord word = firstWordOf(line);
        do {
            const int start = Fa_NextTabStop(word.gapBefore, line, &set);
            if (start > column || !cell) {
                if (cell) words_.finish();
                cell.reset();
                for (column++; column < start; column++) HtmlElement("td");
                cell.emplace("td", attribute("style", alignmentOf(set, column)));
                words_.start(line.formatFont);
            } else if (word.gapBefore) {
                words_.writeGap(*word.gapBefore);
            }
            words_.writeWord(word);
        } while (moveToNextWord(line, word));
        words_.endLine(false);
        words_.finish();
    }

    static std::string alignmentOf(const TabSet& set, int column) {
        if (column >= int(set.entries.size())) return {};
        switch (set.entries[size_t(column)].alignment) {
        case TabAlignment::Right:
        case TabAlignment::Decimal: return "text-align:right";
        case TabAlignment::Centre: return "text-align:center";
        default: return {};
        }
    }

    TextBlockRecord& block_;
    const HtmlStyles& styles_;
    HtmlWords words_;
    int pitch_;
    const PageLine* previous_ = nullptr;
};

class GridTable {
public:
    GridTable(std::span<TextBlockRecord* const> cells, const HtmlStyles& styles)
        : cells_(cells), styles_(styles), grid_(*cells.front()->zoneRecord),
          isCovered_(size_t(grid_.columnCount) * size_t(grid_.rowCount)) {}

    void write() {
        const bool isRuled = cells_.front()->layout.kind != LayoutKind::CaptionOrInset;
        const HtmlElement table("table", attribute("class", isRuled ? "ruled" : "apart"));
        for (int row = 0; row < grid_.rowCount; row++) {
            const HtmlElement element("tr");
            for (int column = 0; column < grid_.columnCount; column++)
                if (!isCovered_[indexOf(row, column)]) writePosition(row, column);
        }
    }

private:
    size_t indexOf(int row, int column) const { return size_t(row * grid_.columnCount + column); }

    void writePosition(int row, int column) {
        const auto startsHere = [&](const TextBlockRecord* cell) {
            return std::max(cell->layout.startRow, 0) == row && std::max(cell->layout.startColumn, 0) == column;
        };
        const auto found = std::ranges::find_if(cells_, startsHere);
        if (found == cells_.end()) {
            const HtmlElement empty("td");
            return;
        }
        const LayoutValues& place = (*found)->layout;
        const int columns = std::clamp(place.endColumn - column + 1, 1, grid_.columnCount - column),
                  rows = std::clamp(place.endRow - row + 1, 1, grid_.rowCount - row);
        for (int i = 0; i < rows * columns; i++) isCovered_[indexOf(row + i / columns, column + i % columns)] = true;
        const HtmlElement cell("td", attribute("colspan", spanOf(columns)) + attribute("rowspan", spanOf(rows)) +
                                         attribute("style", alignmentOf(**found)));
        Html_WriteBlock(**found, styles_);
    }

    static std::string spanOf(int count) { return count > 1 ? std::to_string(count) : ""; }

    static std::string alignmentOf(const TextBlockRecord& cell) {
        constexpr int centred = 2, right = 3;
        std::string style;
        if (cell.cellAlignment == centred) style += "text-align:center;";
        if (cell.cellAlignment == right) style += "text-align:right;";
        if (cell.cellVerticalAlignment == centred) style += "vertical-align:middle;";
        return style;
    }

    std::span<TextBlockRecord* const> cells_;
    const HtmlStyles& styles_;
    const ZoneRecord& grid_;
    std::vector<bool> isCovered_;
};

} // namespace

void Html_WriteBlock(TextBlockRecord& block, const HtmlStyles& styles) { BlockText(block, styles).write(); }

void writeGridTable(std::span<TextBlockRecord* const> cells, const HtmlStyles& styles) {
    GridTable(cells, styles).write();
    for (TextBlockRecord* cell : cells) Html_WriteBlock(*cell, styles); // what had no place of its own in the grid
}
