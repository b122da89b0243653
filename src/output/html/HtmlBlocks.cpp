#include "output/html/HtmlBlocks.h"

#include "format/CharacterWidths.h"
#include "format/LineSpans.h"
#include "format/tables/TabSetsAlike.h"
#include "output/BlockParts.h"
#include "output/PageUnits.h"
#include "output/TabRow.h"
#include "output/html/HtmlText.h"
#include "output/html/HtmlWords.h"
#include "output/plain/TextRows.h"
#include "pagetext/FontTable.h"
#include "text/ActiveChars.h"
#include "text/CharTable.h"

#include <algorithm>
#include <cstdlib>
#include <optional>
#include <utility>
#include <vector>

namespace {

bool isRunningText(const TextBlockRecord& block) {
    return block.layout.kind == LayoutKind::Text && !block.zoneRecord && Fa_FirstLine(&block);
}

// A page number, or other text that is set apart, starts no sentence that the next column ends.
bool areOfOneText(const PageLine& line, const PageLine& next) {
    const bool isShort = 2 * (line.right - line.left) < next.right - next.left;
    return !isShort && std::abs(Fa_Font(line.formatFont).pointSize - Fa_Font(next.formatFont).pointSize) <= 1;
}

// The paragraph has no end at the foot of its column, and the next column starts in the middle of a sentence. Captions
// and footers may stand between them. Gives the blocks from there on.
Blocks continuationOf(const BlockPart& part, Blocks behind) {
    const TextBlockRecord& block = *part.first->block;
    const bool isOpen = part.paragraph->references->isOpen && part.last == Fa_LastLine(&block);
    if (!isOpen || !isRunningText(block)) return {};
    const auto next = std::ranges::find_if(behind, [](const TextBlockRecord* other) { return isRunningText(*other); });
    if (next == behind.end()) return {};
    const PageLine& line = *Fa_FirstLine(*next);
    const bool isFree = !(line.formatFlags & (FormatFlag::Written | FormatFlag::NotText | FormatFlag::Centred));
    const bool goesOn = isFree && Lang_CharHasFlags(Fa_CharAt(line, line.firstChar), Char::Small);
    return goesOn && areOfOneText(*part.last, line) ? Blocks(next, behind.end()) : Blocks();
}

bool isBold(const PageLine& line) { return Fa_Font(line.formatFont).isBold(); }

// White that parts columns, other than behind the number of the heading
bool hasCells(const PageLine& line) {
    constexpr int longestNumber = 4; // in characters
    const int cellGap = leastCellGap(line);
    for (const WhiteMarkup* gap = line.markup.first; gap; gap = gap->next) {
        const bool isBehindNumber = gap == line.referenceGap && gap->charIndex - line.firstChar <= longestNumber;
        if (!isBehindNumber && gap->gapRight - gap->gapLeft >= cellGap) return true;
    }
    return false;
}

// A bold line or two that end no sentence, above text that is not bold
bool isHeadingOfTextSize(const BlockPart& part, Blocks behind) {
    constexpr int leastWords = 5;
    const PageLine &first = *part.first, &last = *part.last, *next = Fa_NextLine(&last);
    if (!next && !behind.empty()) next = Fa_FirstLine(behind[0]);
    const uint8_t end = Fa_CharAt(last, last.lastChar);
    return next && last.index <= first.index + 1 && isBold(first) && isBold(last) && !isBold(*next) &&
           !hasCells(first) && !hasCells(*next) && end != '.' && end != ',' && end != ':' &&
           Fa_CountWordsOverlapping(*next, next->left, next->right) >= leastWords;
}

class BlockText {
public:
    BlockText(TextBlockRecord& block, const HtmlStyles& styles, Blocks behind, BetweenParts between = {})
        : block_(block), styles_(styles), behind_(behind), between_(std::move(between)), words_(block, styles),
          pitch_(linePitch(block)) {}

    void write() {
        BlockParts parts(block_);
        std::vector<const TabSet*> table;
        while (const std::optional<BlockPart> part = parts.next()) {
            if (!table.empty() && (!part->table || !continuesTable(*table.back(), *part->table)))
                writeTable(std::exchange(table, {}));
            if (between_ && table.empty()) between_(*part->first);
            if (part->table)
                table.push_back(part->table);
            else
                writeParagraph(*part);
            previous_ = part->last;
        }
        if (!table.empty()) writeTable(table);
    }

private:
    // White between paragraphs may be much less than a line.
    bool standsApart(const PageLine& first) const {
        const int distance = previous_ ? first.baseline - previous_->baseline : 0;
        return distance <= 0 || 5 * distance > 6 * pitch_;
    }

    // In characters from the left edge of the block
    int depthOf(const PageLine& line, int left) const {
        return Fa_GapInCharWidths(lineExtent(block_).left, left, false, line.formatFont);
    }

    void writeParagraph(const BlockPart& part) {
        const PageLine& first = *part.first;
        const int font = styles_.fontOf(first), largeLevel = styles_.headingLevel(first);
        const int level = !largeLevel && isHeadingOfTextSize(part, behind_) ? 3 : largeLevel;
        const bool isCentred = part.paragraph->references->description->type == ParagraphType::Centred;
        std::string classes = styles_.blockClass(font), style = styles_.blockStyle(font);
        if (standsApart(first)) classes += classes.empty() ? "apart" : " apart";
        if (isCentred)
            style += "text-align:center;";
        else if (standsAtRight(part))
            style += "text-align:right;";
        else
            style += indentOf(part);
        const std::string name = level ? 'h' + std::to_string(level) : "p";
        const HtmlElement element(name, attribute("class", classes) + attribute("style", style));
        words_.start(font);
        writeLines(part, isCentred);
    }

    // As the address of a letter's sender
    bool standsAtRight(const BlockPart& part) const {
        const LineExtent extent = lineExtent(block_);
        for (const PageLine* line = part.first; line && line->index <= part.last->index; line = Fa_NextLine(line))
            if (line->left < (extent.left + extent.right) / 2 ||
                Fa_GapInCharWidths(line->right, extent.right, false, line->formatFont) > 1)
                return false;
        return true;
    }

    void writeLines(const BlockPart& part, bool isCentred) {
        const Blocks next = continuationOf(part, behind_);
        for (PageLine* line = part.first; line && line->index <= part.last->index; line = Fa_NextLine(line)) {
            if (line->formatFlags & FormatFlag::Written) continue;
            line->formatFlags |= FormatFlag::Written;
            words_.startLine(*line);
            writeWords(*line);
            words_.endLine(line != part.last || !next.empty());
            if (isCentred && line != part.last) putMarkup("<br>");
        }
        if (next.empty()) return words_.finish();
        BlockText text(*next[0], styles_, next.subspan(1));
        words_.goOnIn(text.words_);
        text.writeLines(*BlockParts(*next[0]).next(), false);
    }

    static std::string marginOf(int depth) { return depth ? "margin-left:" + std::to_string(depth) + "ch;" : ""; }

    std::string indentOf(const BlockPart& part) const {
        const PageLine* second = part.first == part.last ? nullptr : Fa_NextLine(part.first);
        const int first = part.first->textLeft, others = second ? second->textLeft : lineExtent(block_).left;
        const int step =
            Fa_GapInCharWidths(std::min(first, others), std::max(first, others), false, part.first->formatFont);
        const bool hangs = first < others; // from where those of one line start, too
        std::string style =
            second ? marginOf(hangs ? depthOf(*part.first, first) + step : depthOf(*second, others)) : "";
        if (step) style += "text-indent:" + std::to_string(hangs ? -step : step) + "ch;";
        return style;
    }

    void writeWords(const PageLine& line) {
        LineWord word = firstWordOf(line);
        do {
            if (word.gapBefore) words_.writeGap(*word.gapBefore);
            words_.writeWord(word);
        } while (moveToNextWord(line, word));
    }

    void writeTable(const std::vector<const TabSet*>& sets) {
        const HtmlElement table("table", attribute("class", "apart"));
        auto set = sets.begin();
        const int left = (*std::ranges::min_element(sets, {}, &TabSet::left))->left;
        const PageLine* above = nullptr;
        for (const TabRow& row : tabRowsOf(sets)) {
            const PageLine& first = *row[0].lines[0].line;
            while (first.index > (*set)->lastLine->index) set++;
            const bool isApart = above && lineEndsBetween(*above, first, pitch_) > 1;
            const HtmlElement element("tr", attribute("class", isApart ? "apart" : ""));
            writeCells(row, **set, left);
            above = &lastLineOf(row);
        }
    }

    static const PageLine& lastLineOf(const TabRow& row) {
        const auto last = [](const TabRowCell& cell) { return cell.lines.back().line; };
        return *last(*std::ranges::max_element(row, {}, [&](const TabRowCell& cell) { return last(cell)->index; }));
    }

    void writeCells(const TabRow& cells, const TabSet& set, int left) {
        int column = 0;
        for (const TabRowCell& cell : cells) {
            for (; column < cell.firstColumn; column++) HtmlElement("td");
            const int columns = cell.lastColumn - cell.firstColumn + 1;
            const HtmlElement element(
                "td", attribute("colspan", columns > 1 ? std::to_string(columns) : "") +
                          attribute("style", columns > 1 ? "text-align:center" : styleOf(cell, set, left)));
            words_.start(cell.lines[0].line->formatFont);
            for (const CellLine& line : cell.lines) writeLineOfCell(line, &line != &cell.lines.back());
            words_.finish();
            column = cell.lastColumn + 1;
        }
    }

    void writeLineOfCell(const CellLine& cell, bool goesOn) {
        cell.line->formatFlags |= FormatFlag::Written;
        words_.startLineOfCell(*cell.line, cell.words[0].firstChar);
        for (const LineWord& word : cell.words) {
            if (&word != &cell.words.front()) words_.writeGap(*word.gapBefore);
            words_.writeWord(word);
        }
        const WhiteMarkup* behind = cell.words.back().gapAfter;
        if (behind && behind->leader[0]) words_.writeGap(*behind);
        if (!behind)
            words_.endLine(goesOn);
        else if (goesOn)
            words_.writeBlank();
    }

    // Entries below others, as in contents, are set in.
    static std::string styleOf(const TabRowCell& cell, const TabSet& set, int left) {
        const std::string alignment = alignmentOf(set, cell.firstColumn);
        if (cell.firstColumn || !alignment.empty()) return alignment;
        const PageLine& line = *cell.lines[0].line;
        const int depth = Fa_GapInCharWidths(left, line.textLeft, false, line.formatFont);
        return depth > 1 ? "padding-left:" + std::to_string(depth) + "ch" : "";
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
    Blocks behind_;
    BetweenParts between_;
    HtmlWords words_;
    int pitch_;
    const PageLine* previous_ = nullptr;
};

} // namespace

void Html_WriteBlock(TextBlockRecord& block, const HtmlStyles& styles, Blocks behind, const BetweenParts& between) {
    const PageLine* last = Fa_LastLine(&block);
    const bool isWritten = last && last->formatFlags & FormatFlag::Written; // with another block, or a picture
    if (!isWritten) BlockText(block, styles, behind, between).write();
}
