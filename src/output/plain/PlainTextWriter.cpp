/*
 * Writes the selected blocks of a page as plain text in which blanks keep the columns of the
 * print. Blocks are taken from the front of a list as numbered lines, a table or a single block,
 * turned into rows of cells, and written row by row, with margin notes put before the paragraph
 * they stand beside. A line is flagged as written when its cell goes out, and rows made later
 * leave such lines out. That flag is what keeps a note from appearing twice, so rows must be made
 * and written in this order.
 */
#include "engine/Interaction.h"
#include "engine/Parameters.h"
#include "output/MarginNotes.h"
#include "output/NumberedLines.h"
#include "output/OutputFormat.h"
#include "output/OutputText.h"
#include "output/PageBlocks.h"
#include "output/PageUnits.h"
#include "output/PageWriters.h"
#include "output/plain/TextCells.h"
#include "output/plain/TextCharacters.h"
#include "output/plain/TextColumns.h"
#include "output/records/PageRecords.h"
#include "pagetext/FontTable.h"
#include "text/ActiveChars.h"

#include <algorithm>
#include <string>

namespace {

constexpr int blockKind = 1; // of a selection

struct TextOptions {
    uint8_t suspectSign, unreadSign;
    int leastConfidence;
    bool marksFields;
};

// Just the first byte of the parameter's text counts. Without a text the sign is '~'.
uint8_t signOf(Param param) {
    const char* text = Eng_GetParamText(param);
    return uint8_t(text ? *text : '~');
}

TextOptions textOptions() {
    return {.suspectSign = signOf(Param::SuspectSign),
            .unreadSign = signOf(Param::UnreadSign),
            .leastConfidence = Eng_GetParam(Param::SuspectBelow),
            .marksFields = Eng_GetParam(Param::MarkFields) != 0};
}

// Writes rows with blanks that keep their columns.
class RowText {
public:
    // The characters and options are kept by reference and must outlive this object.
    RowText(TextColumns columns, const TextCharacters& characters, const TextOptions& options)
        : characters_(characters), options_(options), columns_(std::move(columns)) {}

    // Writes the cells from left to right without the line end, which is left to the caller. Words
    // in a cell are one blank apart unless the cell has places, as in a listing; then each word
    // starts at its place, counted from the start of the cell.
    void Txt_WriteLine(const TextRow& row) {
        column_ = 0;
        for (const TextCell& cell : row.cells) {
            writeWhiteBefore(cell);
            // Later calls of rowsOf skip the line from here on.
            cell.line->formatFlags |= FormatFlag::Written;
            const int start = column_;
            for (size_t i = 0; i < cell.words.size(); i++) {
                const WhiteMarkup* gap = cell.words[i].gapBefore;
                const int place = cell.places.empty() ? 0 : start + cell.places[i];
                // A row of signs gets one blank in front and then fills up to the next word. If
                // "#" has been written at column 0 and the next place is 8, a blank and six "="
                // follow.
                const bool isApart = i > 0 && !joinsDropCapital(gap), isRow = place > 0 && isApart && gap->leader[0];
                fillTo(isRow ? 0 : place, isApart, ' ');
                if (isRow) fillTo(place, 0, gap->leader[0]); // "# =====" in a listing
                writeWord(cell.words[i], *cell.line);
            }
        }
    }

private:
    // Fills up to a column, or by the least count if the text has already come too far. For column
    // 20 and at least 2, it writes 5 from column 15 but 2 from column 23, so later cells are
    // pushed right rather than run together.
    void fillTo(int column, int atLeast, uint8_t filler) {
        const int count = std::max(column - column_, atLeast);
        characters_.putTimes(count, filler);
        column_ += count;
    }

    // Brings the row to the cell's column, with blanks or with the leader, such as dots, that was
    // printed before it. White on either side of the leader becomes one blank if it is wide enough
    // to show. From column 10 to 30 with white on both sides, that makes a blank, 18 dots and a
    // blank.
    void writeWhiteBefore(const TextCell& cell) {
        const int column = columns_.columnOf(cell), atLeast = column_ > 0 ? leastCellBlanks : 0;
        const WhiteMarkup* gap = cell.words.front().gapBefore;
        if (!gap || !gap->leader[0]) return fillTo(column, atLeast, ' ');
        const int space = Fa_Font(cell.line->formatFont).width / 300; // a third of a character is white that shows
        const int blanksBehind = gap->gapRight - gap->leaderRight > space;
        if (gap->leaderLeft - gap->gapLeft > space) fillTo(0, column_ > 0, ' ');
        fillTo(column - blanksBehind, 1, gap->leader[0]);
        fillTo(column, blanksBehind, ' ');
    }

    void writeWord(const LineWord& word, const PageLine& line) {
        for (int i = word.firstChar; i <= word.lastChar; i++) {
            const PageChar& character = line.block->chars[size_t(i)];
            // Characters of a withheld word are shown as unread, one sign for each, so the word
            // keeps its length.
            const bool isRead = character.code != CharCode::NotRead && !valuesOf(word, line).isWithheld();
            // The suspect sign is not counted in column_, so the blanks behind are the same as
            // they would be without marks.
            if (isRead && character.confidence < options_.leastConfidence)
                characters_.Txt_PutChar(options_.suspectSign);
            characters_.Txt_PutChar(isRead ? character.code : options_.unreadSign);
            column_++;
        }
        // The hyphen at the end of a divided word is not among its characters and is added here.
        const bool endsInsideWord = line.markers.last && line.markers.last->letter == 'H';
        if (!word.gapAfter && endsInsideWord) characters_.Txt_PutChar('-');
    }

    const TextCharacters& characters_;
    const TextOptions& options_;
    TextColumns columns_;
    int column_ = 0;
};

void writeFieldMark(const TextCharacters& characters, const std::string& mark, std::string_view otherwise) {
    for (const char character : mark.empty() ? otherwise : mark) characters.Txt_PutChar(uint8_t(character));
    characters.Txt_EndLine();
}

// As running text has it, blanks included: then a full line is as long in the text as it is wide on the page.
int usualCharacterWidth(Blocks blocks) {
    // Gives hundredths of a pixel. Gaps that separate cells are taken off the width, and narrower
    // ones count as a character: 1000 pixels with 80 characters, 14 blanks and a cell gap of 200
    // give 80000 / 94 = 851. With no lines the result is 100, so nobody divides by zero.
    int64_t width = 0, characters = 0;
    for (const TextBlockRecord* block : blocks) {
        for (const PageLine* line = Fa_FirstLine(block); line; line = Fa_NextLine(line)) {
            const int cellGap = leastCellGap(*line);
            width += line->right - line->left;
            characters += line->lastChar - line->firstChar + 1;
            for (const WhiteMarkup* gap = line->markup.first; gap; gap = gap->next) {
                const int white = gap->gapRight - gap->gapLeft;
                if (white < cellGap)
                    characters++;
                else
                    width -= white;
            }
        }
    }
    return int(std::max<int64_t>(width, 1) * 100 / std::max<int64_t>(characters, 1));
}

// Needs at least one block.
int marginOf(Blocks blocks) { return std::ranges::min(blocks, {}, &TextBlockRecord::minLineLeft)->minLineLeft; }

// Ends with the block if no line is flagged as the end of the paragraph, and may give back the
// line itself.
const PageLine& lastOfParagraph(const PageLine& line) {
    const PageLine* last = &line;
    while (!(last->formatFlags & FormatFlag::EndsParagraph) && Fa_NextLine(last)) last = Fa_NextLine(last);
    return *last;
}

// Writes blocks with the notes in their margin, each before the paragraph that it is beside.
class BlockText {
public:
    BlockText(const TextCharacters& characters, int characterWidth, const TextOptions& options)
        : characters_(characters), characterWidth_(characterWidth), options_(options) {}

    // Also called for the notes themselves, then with no notes of their own, which ends the
    // recursion. The margin is taken from the blocks given, so a note is not indented by its
    // distance from the text.
    void write(const std::vector<TextRow>& rows, Blocks blocks, const MarginNotes& notes) const {
        RowText text({rows, marginOf(blocks), characterWidth_}, characters_, options_);
        for (const TextRow& row : rows) {
            writeNotesBefore(*row.cells[0].line, notes);
            text.Txt_WriteLine(row);
            for (int ends = row.lineEnds; ends > 0; ends--) characters_.Txt_EndLine();
        }
    }

private:
    // Those beside its paragraph that are not written yet
    void writeNotesBefore(const PageLine& line, const MarginNotes& notes) const {
        const PageLine* above = Fa_PrevLine(&line);
        for (TextBlockRecord* block : notes.blocks) {
            // Made anew for every row of text, since notes written before an earlier row must drop
            // out.
            std::vector<TextRow> rows = rowsOf(*block);
            const int end = endOfNotesBeside(lastOfParagraph(line), *block);
            // Lines below the end of this paragraph stay unwritten and get their turn at a later
            // one.
            std::erase_if(rows, [&](const TextRow& row) { return baselineOnPage(*row.cells[0].line) > end; });
            if (rows.empty()) continue;
            // Two line ends leave an empty line between the note and the paragraph. If the text
            // above is just one line end away, another is added so that the note stands clear on
            // that side too.
            rows.back().lineEnds = 2;
            if (above && lineEndsBetween(*above, line, linePitch(*line.block)) == 1) characters_.Txt_EndLine();
            write(rows, {&block, 1}, {});
        }
    }

    const TextCharacters& characters_;
    const int characterWidth_;
    const TextOptions& options_;
};

// A single block, the cells of a table, or text beside the numbers of its lines
void Txt_WriteBlock(Blocks blocks, Blocks behind, int characterWidth, const TextOptions& options) {
    const TextBlockRecord& first = *blocks.front();
    const std::vector<TextRow> rows = blocks.size() > 1 ? rowsOf(blocks) : rowsOf(first);
    // A block whose lines were all written earlier, as notes for instance, leaves no trace, unless
    // fields are marked: then an empty one still gets its marks.
    if (rows.empty() && !options.marksFields) return;
    const TextCharacters characters(Out_Format(), first.codePage);
    if (options.marksFields) writeFieldMark(characters, first.label, "<beginfield>");
    if (!rows.empty()) {
        MarginNotes notes = notesBeside(first, behind);
        if (areColumn(notes, blocks)) notes = {}; // it comes behind the text
        BlockText(characters, characterWidth, options).write(rows, blocks, notes);
    }
    if (options.marksFields) writeFieldMark(characters, first.remark, "<endfield>");
    // The last row has ended its own line, so this makes the empty line between blocks.
    characters.Txt_EndLine();
}

// The block, and those that hang on it
std::vector<TextBlockRecord*> blocksOf(const PageContext& page, const BlockSelection& selected) {
    std::vector<TextBlockRecord*> blocks;
    if (selected.kind != blockKind) return blocks;
    // Keeps the order of the page, not that of the selection.
    for (TextBlockRecord* block = page.blocks.first; block; block = block->next)
        if (block->objectId == selected.objectId || block->linkZoneId == selected.objectId) blocks.push_back(block);
    return blocks;
}

void writeBlocks(Blocks blocks, const TextOptions& options) {
    // Measured over all blocks together before any is taken off, so that they share one scale.
    const int characterWidth = usualCharacterWidth(blocks);
    // Asked before each block, so writing can stop between two blocks but not within one.
    while (!blocks.empty() && Eng_IsPageTextWanted()) {
        if (options.marksFields) { // each by itself, whatever it belongs to
            Txt_WriteBlock(blocks.first(1), {}, characterWidth, options);
            blocks = blocks.subspan(1);
            continue;
        }
        // Numbered lines are tried before tables. Both calls must take what they return off the
        // list, or the loop would not end; what is left is searched for margin notes.
        const Blocks numbered = takeNumberedLines(blocks);
        const Blocks next = numbered.empty() ? takeTable(blocks) : numbered;
        Txt_WriteBlock(next, blocks, characterWidth, options);
    }
}

} // namespace

void Txt_WritePage(PageContext& page, std::span<const BlockSelection> selection) {
    constexpr uint16_t byteOrderMark = 0xFEFF;
    const TextOptions options = textOptions();
    if (Eng_GetParam(Param::RewriteLines)) Out_SetWriteMode();
    if (Out_Format() == OutputFormat::Utf16TextWithMark) Out_PutChar16(byteOrderMark);
    // An empty selection means the whole page.
    if (selection.empty()) writeBlocks(blocksOf(page), options);
    for (const BlockSelection& selected : selection) writeBlocks(blocksOf(page, selected), options);
}
