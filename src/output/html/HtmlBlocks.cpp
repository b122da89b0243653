/*
 * Writes a block of text as HTML, one part after the other, each as a listing, a table, a row of
 * labels with texts, or a heading or paragraph. Neighbouring sets of tabbed lines are collected
 * until one does not fit, and then written as one table. A paragraph cut off at the foot of its
 * column is followed into a later block by a second writer that takes over the state of the words.
 * Lines are flagged as written when they are put out, which keeps later calls from repeating them.
 */
#include "output/html/HtmlBlocks.h"

#include "format/CharacterWidths.h"
#include "format/FuzzyAverages.h"
#include "format/LineSpans.h"
#include "format/WordTokens.h"
#include "format/tables/TabSetsAlike.h"
#include "output/BlockParts.h"
#include "output/Listings.h"
#include "output/OutputDocument.h"
#include "output/PagePrinting.h"
#include "output/PageUnits.h"
#include "output/WordPlaces.h"
#include "output/html/HtmlText.h"
#include "output/html/HtmlWords.h"
#include "output/html/MarginWords.h"
#include "output/html/ParagraphPlace.h"
#include "output/plain/TextCells.h"
#include "pagetext/FontTable.h"
#include "text/ActiveChars.h"
#include "text/CharTable.h"

#include <algorithm>
#include <climits>
#include <cstdlib>
#include <optional>
#include <utility>
#include <vector>

namespace {

bool isRunningText(const TextBlockRecord& block) {
    // The last condition lets callers use the first line of such a block without a check of their
    // own, so it must be tested before isSetApart.
    return block.layout.kind == LayoutKind::Text && !block.zoneRecord && Fa_FirstLine(&block);
}

// A page number, or other text that is set apart, starts no sentence that the next column ends.
bool areOfOneText(const PageLine& line, const PageLine& next) {
    const bool isShort = 2 * (line.right - line.left) < next.right - next.left;
    return !isShort && std::abs(Fa_Font(line.formatFont).pointSize - Fa_Font(next.formatFont).pointSize) <= 1;
}

bool isSmallPrintBeside(const PageLine& line, const PageLine& text) {
    // Beside 10 point text, 8 point is small print and 9 point is not.
    return Fa_Font(line.formatFont).pointSize < Fa_Font(text.formatFont).pointSize - 1;
}

// In a line that fills its justified column the stop may be a misread comma, or that of an abbreviation.
bool endsSentence(const PageLine& line) {
    const FuzzyAverage* edge = line.block->rightEdgeAverage;
    return Lang_CharHasFlags(lastCharacter(line), Char::EndsSentence) && !(edge && Fa_NearRange(line.right, *edge));
}

// At the foot of its column, or above the footnotes there
bool breaksOff(const BlockPart& part) {
    const PageLine* below = Fa_NextLine(part.last);
    if (endsSentence(*part.last)) return false;
    if (!below) return part.paragraph->references->isOpen;
    // A single line with others below it is not taken for an unfinished paragraph. For longer
    // parts, the lines below are skipped while they are small print or hold no gap between words;
    // if nothing else remains, the part stands at the foot of the text.
    if (part.first == part.last) return false;
    while (below && (isSmallPrintBeside(*below, *part.last) || !below->markup.first)) below = Fa_NextLine(below);
    return !below;
}

// As footnotes and page numbers are from the text that the line belongs to
bool isSetApart(const TextBlockRecord& block, const PageLine& text) {
    const PageLine& line = *Fa_FirstLine(&block);
    // The only line of its block, a single word that starts with a digit.
    const bool isNumber =
        !Fa_NextLine(&line) && !line.markup.first && Lang_CharHasFlags(firstCharacter(line), Char::Digit);
    return isNumber || isSmallPrintBeside(line, text);
}

bool isTextBehind(const BlockPart& part, const TextBlockRecord* other) {
    return isRunningText(*other) && !isSetApart(*other, *part.last);
}

// "a)" and "ii." begin an item, "it." and "i.e." do not.
bool startsWithLetterOfList(const PageLine& line) {
    const Characters word = firstWord(line);
    if (word.size() < 2 || Lang_CharHasFlags(word.back().code, Char::Letter)) return false;
    const Characters letters = word.first(word.size() - 1);
    return Fa_TokenClass(word) == Token::Enumerator && (letters.size() == 1 || Fa_IsRomanNumeral(letters));
}

bool startsInsideSentence(const PageLine& line) {
    return !(line.formatFlags & (FormatFlag::NotText | FormatFlag::Centred)) &&
           Lang_CharHasFlags(firstCharacter(line), Char::Small) && !startsWithLetterOfList(line);
}

// The paragraph has no end at the foot of its column, and the next column starts in the middle of a sentence. Captions
// and footers may stand between them. Gives the blocks from there on.
Blocks continuationOf(const BlockPart& part, Blocks behind) {
    const TextBlockRecord& block = *part.first->block;
    if (!breaksOff(part) || !isRunningText(block)) return {};
    // Only the nearest running text counts. When it does not fit, none further on is tried, as
    // that would skip text in between.
    const auto next =
        std::ranges::find_if(behind, [&](const TextBlockRecord* other) { return isTextBehind(part, other); });
    if (next == behind.end()) return {};
    const PageLine& line = *Fa_FirstLine(*next);
    const bool goesOn = !(line.formatFlags & FormatFlag::Written) && startsInsideSentence(line);
    // The result starts with the block that goes on, so the caller finds it at index 0 and the
    // blocks behind it from index 1.
    return goesOn && areOfOneText(*part.last, line) ? Blocks(next, behind.end()) : Blocks();
}

// Footers end with a number or a date, and sentences seldom break off there.
bool mayGoOnBehindPage(const BlockPart& part, Blocks behind) {
    return isRunningText(*part.first->block) && breaksOff(part) &&
           !Lang_CharHasFlags(lastCharacter(*part.last), Char::Digit | Char::EndsSentence) &&
           std::ranges::none_of(behind, [&](const TextBlockRecord* other) { return isTextBehind(part, other); });
}

// Only headers of one line and tables stand above it on the page.
bool isFirstText(const PageLine& text) {
    for (const TextBlockRecord* block = Out_PageModel().blocks.first; block; block = block->next)
        for (const PageLine* line = Fa_FirstLine(block); line; line = Fa_NextLine(line)) {
            // The walk follows the order of the page model and ends at the line asked for, so just
            // the lines before it are judged.
            if (line == &text) return true;
            const bool isHeader = line->formatFlags & FormatFlag::EndsParagraph &&
                                  !Lang_CharHasFlags(lastCharacter(*line), Char::EndsSentence);
            if (!isHeader && !(line->formatFlags & FormatFlag::NotText)) return false;
        }
    return false;
}

bool isBold(const PageLine& line) { return Fa_Font(line.formatFont).isBold(); }

// White that parts columns, other than behind the number of the heading
bool hasCells(const PageLine& line) {
    constexpr int longestNumber = 4; // in characters
    const int cellGap = leastCellGap(line);
    for (const WhiteMarkup* gap = line.markup.first; gap; gap = gap->next) {
        // A gap 4 characters after the start of the line may still follow a number, one after 5
        // counts as parting columns.
        const bool isBehindNumber = gap == line.referenceGap && gap->charIndex - line.firstChar <= longestNumber;
        if (!isBehindNumber && gap->gapRight - gap->gapLeft >= cellGap) return true;
    }
    return false;
}

// As the lines of a bill do, also where they are too few for a table
bool endsWithAmount(const PageLine& line) {
    // The last gap is the one before the last word, so the digit tested below ends the word that
    // stands apart.
    const WhiteMarkup* gap = line.markup.last;
    return gap && gap->gapRight - gap->gapLeft >= leastCellGap(line) &&
           Lang_CharHasFlags(lastCharacter(line), Char::Digit);
}

// A bold line or two that end no sentence, above text that is not bold
bool isHeadingOfTextSize(const BlockPart& part, Blocks behind) {
    constexpr int leastWords = 5;
    const PageLine &first = *part.first, &last = *part.last, *next = Fa_NextLine(&last);
    // The line that follows may be in the next block. Without one there is nothing to compare
    // with, and the part is no heading.
    if (!next && !behind.empty()) next = Fa_FirstLine(behind[0]);
    const uint8_t end = lastCharacter(last);
    // The indexes allow two lines at most: with the first at 7, the last may be 7 or 8.
    return next && last.index <= first.index + 1 && isBold(first) && isBold(last) && !isBold(*next) &&
           !hasCells(first) && !hasCells(*next) && end != '.' && end != ',' && end != ':' &&
           Fa_CountWordsOverlapping(*next, next->left, next->right) >= leastWords;
}

// Writer for one block. It keeps references to the block and the styles, so both must outlive it,
// and it carries the open table of labelled rows from one paragraph to the next.
class BlockText {
public:
    BlockText(TextBlockRecord& block, const HtmlStyles& styles, Blocks behind, BetweenParts between = {})
        : block_(block), styles_(styles), behind_(behind), between_(std::move(between)), words_(block, styles),
          margin_(block), pitch_(linePitch(block)) {}

    void write(int bottom = INT_MAX) {
        BlockParts parts(block_);
        std::vector<const TabSet*> table;
        while (const std::optional<BlockPart> part = parts.next()) {
            // Parts come from the top down, so the first one below the limit ends the work, and
            // what follows stays unwritten.
            if (baselineOnPage(*part->first) > bottom) break;
            // A part without tabs, or with other columns, closes the collected table before
            // anything else is put out; the exchange leaves the list empty for the next one.
            if (!table.empty() && (!part->table || !continuesTable(*table.back(), *part->table)))
                writeTable(std::exchange(table, {}));
            // No listing is looked for inside rows of labels, in notes, or while sets of a table
            // are waiting, as it would break into what is open.
            const Listing listing = lastRow_ || areNotes_ || !table.empty() ? Listing() : listingFrom(*part->first);
            // Called only when no table is waiting, so nothing is put between the sets of one
            // table: for them it is called at the first set alone.
            if (between_ && table.empty()) between_(*part->first, listing ? *listing.lines.back() : *part->last);
            if (listing)
                writeListing(listing);
            else if (part->table)
                table.push_back(part->table);
            else
                writeParagraph(withItsRest(*part));
        }
        // A table at the end of the block has no part after it that would close it.
        if (!table.empty()) writeTable(table);
    }

    void writeNotes(int bottom) {
        areNotes_ = true;
        write(bottom);
    }

private:
    bool standsApart(const PageLine& first) const {
        const PageLine* above = Fa_PrevLine(&first);
        return above ? ::standsApart(first, *above, pitch_) : !block_.zoneRecord; // a cell has its own rim
    }

    std::string classesOf(const PageLine& first, int font) const {
        const std::string ofFont = styles_.blockClass(font);
        return standsApart(first) ? ofFont.empty() ? "apart" : ofFont + " apart" : ofFont;
    }

    std::string styleOf(const ParagraphPlace& place) const {
        // A cell with a single line gets no place of its own here.
        if (block_.zoneRecord && !Fa_NextLine(Fa_FirstLine(&block_))) return {}; // the cell has its own
        switch (place.alignment) {
        case TextAlignment::Centre: return "text-align:center;";
        case TextAlignment::Right: return "text-align:right;";
        case TextAlignment::SetIn:
        case TextAlignment::Left: break;
        }
        // With the first line at 0 and the others at 20, the margin is 20 and the indent -20, so
        // the first line hangs out. With 30 and 10 the margin is 10 and the indent 20.
        const int indent = place.firstLine - place.otherLines;
        return (indent < 0 ? styles_.length("margin-left", place.otherLines) : styles_.margin(place.otherLines)) +
               styles_.length("text-indent", indent);
    }

    std::string styleInMargin(const PageLine& line, const ParagraphPlace& place) const {
        // The element around the label is already moved in by the paragraph's margin, which has to
        // be taken off again: a line at 50 in a block that starts at 100, with a margin of 20,
        // gets -70.
        return "float:left;clear:left;" + styles_.blockStyle(Out_FontAtPosition(line, line.firstChar)) +
               styles_.length("margin-left", line.left - lineExtent(block_).left - place.otherLines);
    }

    // The next line is as large and near, and its first word had no room in this one.
    bool isHeadlineCutAfter(const PageLine& line) const {
        const PageLine* next = Fa_NextLine(&line);
        if (!next || block_.zoneRecord || !styles_.headingLevel(line)) return false;
        const FontTableEntry &font = Fa_Font(line.formatFont), &below = Fa_Font(next->formatFont);
        // Lines are near when their distance is below one and a half line heights: for a height of
        // 12, 17 is near and 18 is not.
        return std::abs(font.pointSize - below.pointSize) <= 1 && font.isBold() == below.isBold() &&
               2 * (next->baseline - line.baseline) < 3 * font.lineHeight &&
               Fa_NextLineFitEnd(line) > lineExtent(block_).right;
    }

    // A line with words in the margin was taken for the start of a paragraph, or each line of a headline.
    BlockPart withItsRest(BlockPart part) const {
        // Repeated, as the joined paragraph may be cut again after its own last line. Only the end
        // of the part moves; its first line stays.
        while (margin_.interruptSentenceAfter(*part.last) || isHeadlineCutAfter(*part.last)) {
            const PageLine& next = *Fa_NextLine(part.last);
            const BlockEntry* rest = part.paragraph;
            while (rest && rest->line != &next) rest = rest->next;
            if (!rest) break;
            part.paragraph = rest;
            part.last = rest->references->line;
        }
        return part;
    }

    int headingLevelOf(const BlockPart& part) const {
        // A part that starts with a small letter and ends with a stop is a sentence, however large
        // its type is.
        const bool isSentence =
            startsInsideSentence(*part.first) && Lang_CharHasFlags(lastCharacter(*part.last), Char::EndsSentence);
        if (block_.zoneRecord || isSentence) return 0;
        const int level = styles_.headingLevel(*part.first);
        return !level && isHeadingOfTextSize(part, behind_) ? 3 : level;
    }

    // The white behind the label that the part begins with
    const WhiteMarkup* gapBehindLabel(const BlockPart& part, const ParagraphPlace& place) const {
        return place.afterLabel ? place.afterLabel : margin_.gapIn(*part.first);
    }

    // At the edge of the texts that stand behind labels
    bool isAtTextEdge(int left, const PageLine& line) const { return std::abs(left - rowText_) < quarters(4, line); }

    // Behind a label, and no item of a list
    bool isRow(const BlockPart& part) const {
        const PageLine& first = *part.first;
        const WhiteMarkup* gap = gapBehindLabel(part, placeOf(part, margin_));
        if (!gap || gap->gapRight - gap->gapLeft < leastCellGap(first) || Fa_LineStartsWithMarker(first) ||
            !isAtTextEdge(gap->gapRight, first))
            return false;
        // A label beside a later line would start a row of its own, so the part as a whole is not
        // one row.
        for (const PageLine* line = &first; line != part.last; line = Fa_NextLine(line))
            if (margin_.gapIn(*Fa_NextLine(line))) return false;
        return true;
    }

    // The last row of labels with their texts beside them, when there are some from this one on. Headings may stand
    // between them, and a text may have several paragraphs.
    const PageLine* lastOfRows(const BlockPart& part) const {
        // Fewer than three labelled rows make no table. Paragraphs at the edge of the texts belong
        // to the row above them and are not counted.
        constexpr int fewest = 3;
        const PageLine *last = nullptr, *above = nullptr;
        int rows = 0;
        // Relies on the text edge that writeParagraph has stored just before. A single line
        // without cells between rows passes as a heading, but does not become the last line, so a
        // heading behind the final row stays outside the table.
        for (const BlockEntry* entry = part.paragraph; entry; entry = entry->next) {
            const BlockPart next{nullptr, entry, entry->line, entry->references->line};
            // The entries must follow each other line by line; other lines in between end the
            // table.
            if (above && Fa_NextLine(above) != next.first) break;
            above = next.last;
            const bool hasLabel = isRow(next);
            rows += hasLabel;
            if (hasLabel || (rows && isAtTextEdge(next.first->left, *next.first))) {
                last = next.last;
            } else if (next.first != next.last || hasCells(*next.first) || rows == 0) {
                // Reached by a part that fits no row: longer than one line, with cells, or before
                // any row was found.
                if (margin_.gapIn(*part.first)) return nullptr; // notes, which not every paragraph has
                break;
            }
        }
        return rows < fewest ? nullptr : last;
    }

    void writeRow(const BlockPart& part) {
        const int font = styles_.fontOf(*part.first, *part.last);
        const HtmlElement row("tr", attribute("class", standsApart(*part.first) ? "apart" : ""));
        const std::string look = attribute("class", styles_.blockClass(font)), style = styles_.blockStyle(font);
        const WhiteMarkup* gap = gapBehindLabel(part, placeOf(part, margin_));
        // The label column reaches to where the text begins: a line that starts at 100 with its
        // gap ending at 400 gives 300.
        const std::string width = gap ? styles_.length("width", gap->gapRight - part.first->left) : "";
        const bool isHeading = !gap && !isAtTextEdge(part.first->left, *part.first);
        // This temporary ends with the statement, which leaves an empty label cell before a
        // further paragraph of the same text.
        if (!gap && !isHeading) HtmlElement("td");
        // A heading between the rows takes both columns.
        const HtmlElement cell("td", (isHeading ? " colspan=\"2\"" : "") + look + attribute("style", style + width));
        words_.start(font);
        if (gap) words_.startLabelCell(*gap, look + attribute("style", style));
        writeLines(part, {});
    }

    void writeParagraph(const BlockPart& part) {
        // Inside an open table, labels are left to writeRow, and notes have none.
        const WhiteMarkup* gap = lastRow_ || areNotes_ ? nullptr : gapBehindLabel(part, placeOf(part, margin_));
        if (gap) {
            // Must be set before lastOfRows is called, which compares each paragraph with this
            // edge.
            rowText_ = gap->gapRight;
            lastRow_ = lastOfRows(part);
            if (lastRow_) rows_.emplace("table");
        }
        if (lastRow_) {
            writeRow(part);
            // The table stays open over several calls, until the part with the last row is out.
            // Both members are then cleared, so that a later label can open another table.
            if (part.last->index < lastRow_->index) return;
            rows_.reset();
            lastRow_ = nullptr;
            return;
        }
        const int font = styles_.fontOf(*part.first, *part.last), level = headingLevelOf(part);
        const ParagraphPlace place = areNotes_ ? ParagraphPlace{} : placeOf(part, margin_);
        std::string classes = classesOf(*part.first, font);
        if (leaderOf(*part.last)) classes += classes.empty() ? "leader" : " leader";
        const std::string name = level ? 'h' + std::to_string(level) : "p";
        const HtmlElement element(name,
                                  attribute("class", classes) +
                                      attribute("style", styles_.blockStyle(font, block_.zoneRecord) + styleOf(place)));
        words_.start(font);
        const bool mayBeRest = !level && isRunningText(block_) && startsInsideSentence(*part.first);
        // Marks a paragraph that may be the rest of one from the page before: it starts inside a
        // sentence, and just headers and tables are above it.
        if (Out_Document().html.hasSeams && mayBeRest && isFirstText(*part.first)) putMarkup(HtmlSeam::start);
        if (place.afterLabel)
            words_.startLabel(*place.afterLabel, styles_.length("min-width", place.otherLines - place.firstLine));
        writeLines(part, place);
    }

    void writeLines(const BlockPart& part, const ParagraphPlace& place) {
        const Blocks next = continuationOf(part, behind_);
        // A rest found on this page rules out one on the next, so at most one of the two holds.
        const bool breaksOff = !areNotes_ && !lastRow_ && next.empty() && mayGoOnBehindPage(part, behind_);
        for (PageLine* line = part.first; line && line->index <= part.last->index; line = Fa_NextLine(line)) {
            // Lines written earlier, with another block for instance, are passed over; the flag is
            // set before the words go out.
            if (line->formatFlags & FormatFlag::Written) continue;
            line->formatFlags |= FormatFlag::Written;
            // At the end of the column the line that follows is the first one of the next block,
            // so the words are given their true successor.
            words_.startLine(*line, line == part.last && !next.empty() ? Fa_FirstLine(next[0]) : Fa_NextLine(line));
            if (const WhiteMarkup* gap = lastRow_ ? nullptr : margin_.gapIn(*line))
                words_.startLabel(*gap, styleInMargin(*line, place));
            words_.writeAllWords(line == part.last ? leaderOf(*line) : nullptr);
            words_.endLine(line != part.last || !next.empty() || breaksOff);
            // Left-aligned text flows freely. Other lines, and those that end with an amount, keep
            // their ends, except behind the last line or inside a divided word.
            const bool keepsEnd = place.alignment != TextAlignment::Left || endsWithAmount(*line);
            if (keepsEnd && line != part.last && !endsInsideWord(*line)) putMarkup("<br>");
        }
        if (next.empty()) return breaksOff ? words_.breakOff() : words_.finish();
        // The rest goes into the element that is still open, with the state of the words handed
        // over. Only the first part of the next block is taken. That part may itself go on in a
        // further block; the list behind gets shorter each time, so this comes to an end.
        BlockText text(*next[0], styles_, next.subspan(1));
        words_.goOnIn(text.words_);
        text.writeLines(*BlockParts(*next[0]).next(), place);
    }

    // The page's own style sheet fills the cell of a table with dots, however wide it is.
    const WhiteMarkup* leaderOf(const PageLine& last) const {
        return block_.zoneRecord && !styles_.hasStyleSheet() ? dotsAtEnd(last) : nullptr;
    }

    void writeListing(const Listing& listing) {
        const PageLine &first = *listing.lines.front(), &last = *listing.lines.back(), *above = nullptr;
        const int font = styles_.fontOf(first, last);
        const HtmlElement element("pre", attribute("class", classesOf(first, font)) +
                                             attribute("style", styles_.blockStyle(font)));
        words_.start(font);
        straightenMarks(listing);
        for (PageLine* line : listing.lines) {
            // Written before each line but the first, since a pre element shows line ends as they
            // are; wider distances on the page can give several.
            if (above) putMarkup(std::string(size_t(lineEndsBetween(*above, *line, pitch_)), '\n'));
            line->formatFlags |= FormatFlag::Written;
            words_.startLine(*line);
            words_.writeTypedWords(listing);
            above = line;
        }
        words_.finish();
    }

    void writeTable(const std::vector<const TabSet*>& sets) {
        // The first line of the first set decides for the whole table whether it stands apart.
        writeTabTable(sets, styles_, standsApart(*sets[0]->firstLine));
    }

    TextBlockRecord& block_;
    const HtmlStyles& styles_;
    Blocks behind_;
    BetweenParts between_;
    HtmlWords words_;
    MarginWords margin_;
    int pitch_;
    // Switches off listings, labels, rows, indents and the search for a rest on the next page.
    bool areNotes_ = false;
    // Holds an element exactly while lastRow_ is set; the two change together in writeParagraph.
    std::optional<HtmlElement> rows_; // the table that is open
    const PageLine* lastRow_ = nullptr;
    int rowText_ = 0; // where the texts begin in it
};

} // namespace

void Html_WriteBlock(TextBlockRecord& block, const HtmlStyles& styles, Blocks behind, const BetweenParts& between) {
    const PageLine* last = Fa_LastLine(&block);
    // The last line speaks for the block. If it is still unwritten the block is gone through, and
    // writeLines passes over the lines already done.
    const bool isWritten = last && last->formatFlags & FormatFlag::Written; // with another block, or a picture
    if (!isWritten) BlockText(block, styles, behind, between).write();
}

bool hasPartsAbove(int baseline, TextBlockRecord& block) {
    const std::optional<BlockPart> next = BlockParts(block).next();
    // The same limit as in the loop of write, so a part at exactly this height counts as above in
    // both.
    return next && baselineOnPage(*next->first) <= baseline;
}

void writeNotesAbove(int baseline, TextBlockRecord& block, const HtmlStyles& styles) {
    // No blocks are given as lying behind, so a note is never continued in another block.
    BlockText(block, styles, {}).writeNotes(baseline);
}
