// Lines that stand in columns, as a table that is as wide as on the page.

#include "format/CharacterWidths.h"
#include "format/LineSpans.h"
#include "output/PageUnits.h"
#include "output/TabRow.h"
#include "output/html/HtmlBlocks.h"
#include "output/html/HtmlText.h"
#include "output/html/HtmlWords.h"

#include <algorithm>
#include <cstdlib>
#include <optional>
#include <ranges>

namespace {

// An empty result stands for text at the left. isAtLeft and styleOf both go by it, so a further
// alignment needs CSS here to be told apart.
std::string alignmentOf(const TabEntry& column) {
    switch (column.alignment) {
    case TabAlignment::Right:
    case TabAlignment::Decimal: return "text-align:right;white-space:nowrap";
    case TabAlignment::Centre: return "text-align:center";
    default: return {};
    }
}

bool isAtLeft(const TabEntry& column) { return alignmentOf(column).empty(); }

bool endsWithDots(const CellLine& line) {
    const WhiteMarkup* behind = line.words.back().gapAfter;
    return behind && behind->leader[0] == '.';
}

// They keep their one line where the browser's letters are wider.
bool hasShortCells(const std::vector<TabRow>& rows) {
    constexpr size_t mostWords = 7;
    // One cell with two lines, or with eight words, is enough to let the whole table break its
    // lines.
    return std::ranges::all_of(rows | std::views::join, [](const TabRowCell& cell) {
        return cell.lines.size() == 1 && cell.lines[0].words.size() <= mostWords;
    });
}

class TabTable {
public:
    // Members are set in the order of their declaration below; words_ needs block_ and edges_
    // needs sets_, so that order must stay. At least one set is needed.
    TabTable(std::span<const TabSet* const> sets, const HtmlStyles& styles)
        : sets_(sets), styles_(styles), block_(*sets[0]->firstLine->block), words_(block_, styles),
          font_(styles.fontOf(*sets[0]->firstLine, *sets.back()->lastLine)), edges_(edgesOfColumns()) {}

    void write(bool isApart) {
        const std::vector<TabRow> rows = tabRowsOf(sets_);
        const int width = edges_.back() - edges_.front();
        const char* kind = isRuled() ? "ruled" : isApart ? "apart" : "";
        const std::string style = styles_.blockStyle(font_) +
                                  styles_.place(edges_.front() - lineExtent(block_).left, width) +
                                  (hasShortCells(rows) ? "white-space:nowrap;" : "");
        const HtmlElement table("table", attribute("class", kind) + attribute("style", style));
        for (size_t i = 1; i < edges_.size(); i++) {
            // Rounded to the nearest percent: of a width of 900, a column of 300 gets (30000 +
            // 450) / 900 = 33 and one of 600 gets 67. The width is not 0, because edgesOfColumns
            // makes each edge greater than the one before.
            const int percent = (100 * (edges_[i] - edges_[i - 1]) + width / 2) / width;
            putMarkup("<col style=\"width:" + std::to_string(percent) + "%\">");
        }
        writeRows(rows);
    }

private:
    // Text at the left of its column gets the white behind it: a browser's letters may be wider.
    std::vector<int> edgesOfColumns() const {
        std::vector<TabEntry> columns = sets_[0]->entries;
        for (const TabSet* set : sets_) {
            for (size_t i = 0; i < columns.size(); i++) {
                // A column takes in its furthest reach in any set, so that one table fits them
                // all. Later sets need at least as many entries as the first.
                columns[i].left = std::min(columns[i].left, set->entries[i].left);
                columns[i].right = std::max(columns[i].right, set->entries[i].right);
            }
        }
        const int padding = quarters(6, *sets_[0]->firstLine);
        std::vector<int> edges{columns[0].left};
        for (size_t i = 0; i < columns.size(); i++) {
            const TabEntry& column = columns[i];
            // With a padding of 40, a last column at the left from 500 to 900 ends at 900 + 40 +
            // 40 + 40 = 1020, the last 40 being a tenth of its width. One that stands before a
            // right-aligned column at 700 ends at 680; before another at the left it ends where
            // that one begins.
            int edge = column.right + padding;
            if (isAtLeft(column) && i + 1 == columns.size()) edge += padding + (column.right - column.left) / 10;
            if (isAtLeft(column) && i + 1 < columns.size())
                edge = columns[i + 1].left - (isAtLeft(columns[i + 1]) ? 0 : padding / 2);
            edges.push_back(std::max(edge, edges.back() + 1));
        }
        return edges;
    }

    // Between its columns
    bool isRuled() const {
        // Rulings are placed on the page but entries in their block, hence the origins. The y of a
        // vertical ruling counts as its middle: with y 1000 and length 400, the middle of the
        // table must lie between 800 and 1200. One such ruling between the first and last columns
        // is enough.
        const int row = block_.originY + (sets_[0]->firstLine->baseline + sets_.back()->lastLine->baseline) / 2;
        return std::ranges::any_of(Out_PageModel().rulings, [&](const PageRuling& ruling) {
            const int x = ruling.x - block_.originX;
            return !ruling.horizontal && 2 * std::abs(ruling.y - row) < ruling.length &&
                   x > sets_[0]->entries.front().right && x < sets_[0]->entries.back().left;
        });
    }

    void writeRows(const std::vector<TabRow>& rows) {
        const int pitch = linePitch(block_);
        auto set = sets_.begin();
        const PageLine* above = nullptr;
        for (const TabRow& row : rows) {
            // Rows must come in the order of their lines, since the set only moves forward, to the
            // first one that does not end before this row.
            const PageLine& first = *row[0].lines[0].line;
            while (first.index > (*set)->lastLine->index) set++;
            const bool isBelowRule = above && isRulingBetween(*above, first);
            const bool isApart = above && lineEndsBetween(*above, first, pitch) > 1;
            const HtmlElement element("tr", attribute("class", isBelowRule ? "below-rule" : isApart ? "apart" : ""));
            writeCells(row, **set, isBelowRule || isRuled());
            above = &lastLineOf(row);
        }
    }

    void writeCells(const TabRow& cells, const TabSet& set, bool isRuled) {
        int column = 0;
        for (const TabRowCell& cell : cells) {
            // Columns without text get empty cells, or later text would slip to the left. A cell
            // over columns 2 and 3 that comes first in its row follows two of these, and column is
            // 4 after it.
            for (; column < cell.firstColumn; column++) HtmlElement("td");
            const int columns = cell.lastColumn - cell.firstColumn + 1;
            const HtmlElement element("td", attribute("colspan", columns > 1 ? std::to_string(columns) : "") +
                                                attribute("class", hasLeader(cell) ? "leader" : "") +
                                                attribute("style", styleOf(cell, set)));
            writeText(cell);
            column = cell.lastColumn + 1;
        }
        for (; isRuled && column < int(set.entries.size()); column++) HtmlElement("td");
    }

    // The page's own style sheet fills the cell with dots, however wide it is.
    bool hasLeader(const TabRowCell& cell) const { return !styles_.hasStyleSheet() && endsWithDots(cell.lines.back()); }

    // Figures and dots alone tell little of their size.
    std::string sizeOf(const CellLine& cell) const {
        // A cell such as "12.50" has no code from 'A' on, so it gets no size of its own, whatever
        // font it was read in.
        const int first = cell.words.front().firstChar, last = cell.words.back().lastChar;
        const auto text = std::span(block_.chars).subspan(size_t(first), size_t(last - first + 1));
        const bool hasLetters = std::ranges::any_of(text, [](const PageChar& c) { return c.code >= 'A'; });
        return hasLetters ? styles_.sizeWithin(font_, styles_.fontOf(*cell.line, first, last)) : "";
    }

    // Small print below an entry starts a line of its own.
    void writeText(const TabRowCell& cell) {
        for (auto line = cell.lines.begin(), end = line; line != cell.lines.end();) {
            const std::string size = sizeOf(*line);
            // Neighbouring lines of one size are written together. The first equals itself, so a
            // run is never empty and the loop moves on.
            end = std::find_if(line, cell.lines.end(), [&](const CellLine& other) { return sizeOf(other) != size; });
            std::optional<HtmlElement> part;
            if (!size.empty()) part.emplace("div", attribute("style", size));
            words_.start(line->line->formatFont);
            for (; line != end; line++) writeLineOfCell(*line, line + 1 != end, !hasLeader(cell));
            // This has to come before part is destroyed, or elements inside the div would be
            // closed behind its end tag.
            words_.finish();
        }
    }

    void writeLineOfCell(const CellLine& cell, bool goesOn, bool writesLeader) {
        cell.line->formatFlags |= FormatFlag::Written;
        words_.startLineOfCell(*cell.line, cell.words[0].firstChar);
        for (const LineWord& word : cell.words) {
            if (&word != &cell.words.front()) words_.writeGap(*word.gapBefore);
            words_.writeWord(word);
        }
        const WhiteMarkup* behind = cell.words.back().gapAfter;
        if (behind && behind->leader[0] && writesLeader) words_.writeGap(*behind);
        // Without a gap behind its words the cell reaches the end of the line, where a hyphen may
        // have to go; elsewhere a blank is enough.
        if (!behind)
            words_.endLine(goesOn);
        else if (goesOn)
            words_.writeBlank();
    }

    // Entries below others, as in contents, are set in; so are headings over several columns.
    std::string styleOf(const TabRowCell& cell, const TabSet& set) const {
        const std::string alignment = alignmentOf(set.entries[size_t(cell.firstColumn)]);
        // A cell over several columns does not take the alignment of its first one; only the
        // indent of its first line counts.
        if (!alignment.empty() && cell.firstColumn == cell.lastColumn) return alignment;
        const CellLine& text = cell.lines[0];
        const int depth = text.words[0].left - edges_[size_t(cell.firstColumn)];
        return depth > quarters(6, *text.line) ? styles_.length("padding-left", depth) : "";
    }

    std::span<const TabSet* const> sets_;
    const HtmlStyles& styles_;
    const TextBlockRecord& block_;
    HtmlWords words_;
    const int font_;
    std::vector<int> edges_; // one more than there are columns
};

} // namespace

void writeTabTable(std::span<const TabSet* const> sets, const HtmlStyles& styles, bool isApart) {
    TabTable(sets, styles).write(isApart);
}
