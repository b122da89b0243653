/*
 * Writes the text of a block part by part, a part being a paragraph or a set of table lines. For
 * each part the spacing to the part before comes first, then its start record, then its lines with
 * their words, gaps and end records. Formatted pages get records that refer to formats by id, the
 * others get positions and fonts with each line. A flag on the line keeps it from being written
 * twice, and what has to last beyond the block is kept in the page.
 */
#include "output/tagged/TaggedBlockWriter.h"

#include "format/CharacterWidths.h"
#include "format/FuzzyAverages.h"
#include "format/LineSpans.h"
#include "format/LineWalkers.h"
#include "output/BlockParts.h"
#include "output/PageUnits.h"
#include "output/tagged/TaggedGaps.h"
#include "output/tagged/TaggedRecordText.h"
#include "output/tagged/TaggedWords.h"
#include "pagetext/FontTable.h"

#include <algorithm>

namespace {

const PpdRef& referenceOf(const BlockEntry& entry) { return *entry.references; }
const PpdRecord& descriptionOf(const BlockEntry& entry) { return *referenceOf(entry).description; }

// Rounds to whole lines from 1 to 3: with a height of 40, a distance of 70 gives 2. Without a
// distance it is 1.
int Out_SpacingInLines(const FuzzyAverage* distance) {
    if (!distance) return 1;
    const int height = Fa_Font(distance->font).lineHeight;
    return std::clamp((Fa_RoundedMean(*distance) + height / 2) / height, 1, 3);
}

// The letter goes into the line record, and p also tells the gaps that the line is part of a
// left-aligned paragraph.
char kindLetter(int paragraphType) {
    switch (paragraphType) {
    case ParagraphType::LeftAligned: return 'p';
    case ParagraphType::Centred: return 'c';
    default: return 't';
    }
}

// Lives for one block. The line and pitch it remembers connect one part with the next.
class BlockWriter {
public:
    BlockWriter(TaggedPage& page, TextBlockRecord& block) : page_(page), block_(block), words_(block) {}

    void write() {
        BlockParts parts(block_);
        while (const std::optional<BlockPart> part = parts.next()) {
            if (part->table)
                Out_WriteTabSet(*part->table);
            else
                Out_WriteParagraphEntry(*part->paragraph);
        }
    }

private:
    void Out_WriteLineSpacing(const PageLine& line) {
        // The first part of a block has no line before it to measure from.
        if (line.formatFlags & FormatFlag::BelowBox || !previousLine_) return;
        const int distance = line.baseline - previousLine_->baseline, font = previousLine_->formatFont;
        const FuzzyAverage* average = Fa_AddFuzzySample(distance, Measure::ParagraphDistance, font);
        // Another average calls for a new record even if it comes to the same number of half
        // lines, because the mean is sent as well.
        if (average != page_.lineSpacing) page_.lastSpacing = unset;
        page_.lineSpacing = average;
        int height = Fa_Font(font).lineHeight;
        // The pitch of the part before replaces the font height if it is plausible: with a height
        // of 40, from 20 to 50.
        if (previousPitch_ >= height / 2 && previousPitch_ <= height + height / 4) height = previousPitch_;
        const int mean = Fa_RoundedMean(*average), halfLines = Fa_TwiceRatioRounded(mean, height);
        if (halfLines != page_.lastSpacing) writeRecord(Record::LineSpacing{mean, halfLines});
        page_.lastSpacing = halfLines;
    }

    void startMarkedLines() {
        // Called for each part, but the record goes out once until the marked lines are closed.
        if (!block_.isInverted || marksAreOpen_) return;
        writeRecord(Record::MarkedLines{true});
        marksAreOpen_ = true;
    }

    void endMarkedLines(const PageLine& last) {
        // As long as a line with text follows, the marking stays open, so it can span several
        // parts.
        if (!marksAreOpen_ || (last.next && last.next->firstChar >= 0)) return;
        writeRecord(Record::MarkedLines{false});
        marksAreOpen_ = false;
    }

    void remember(const PageLine& last, const FuzzyAverage* pitch) {
        previousLine_ = &last;
        previousPitch_ = pitch ? Fa_RoundedMean(*pitch) : unset;
    }

    void startParagraph(const BlockEntry& entry) {
        const PpdRecord& paragraph = descriptionOf(entry);
        if (paragraph.type == ParagraphType::LeftAligned) {
            // Comes before the paragraph record, so that the tag of a new group stands in front of
            // it. It also runs on unformatted pages, where just the state is kept.
            Out_ParagraphGroupTest(page_, paragraph);
            if (page_.isFormatted) writeRecord(Record::Paragraph{paragraph.id});
        } else if (page_.isFormatted) {
            writeRecord(Record::CentredParagraph{paragraph.id, Out_ParagraphLength(entry)});
        }
    }

    // In character positions
    static int Out_ParagraphLength(const BlockEntry& entry) {
        int length = 0;
        // Adds up the lines through the one that the reference names; both end characters of a
        // line count.
        for (const PageLine* line = entry.line; line && line->index <= referenceOf(entry).line->index;
             line = line->next)
            length += line->lastChar - line->firstChar + 1 + Fa_CharsInRange(*line, line->firstChar, line->lastChar);
        return length;
    }

    void Out_WriteParagraphEntry(const BlockEntry& entry) {
        const PpdRecord& paragraph = descriptionOf(entry);
        const bool isLeftAligned = paragraph.type == ParagraphType::LeftAligned;
        PageLine* last = referenceOf(entry).line;
        Out_WriteLineSpacing(*entry.line);
        startParagraph(entry);
        startMarkedLines();
        // The first line has an indent of its own. A paragraph that isn't left-aligned goes by the
        // edges of its lines instead.
        int left = isLeftAligned ? meanOf(paragraph, Measure::FirstLeft) : entry.line->left;
        for (PageLine* line = entry.line; line && line->index <= last->index; line = Fa_NextLine(line)) {
            const bool isLast = line == last;
            if (!(line->formatFlags & FormatFlag::Written)) {
                // Set before the line is written, so that another part which reaches the same line
                // passes over it.
                line->formatFlags |= FormatFlag::Written;
                Out_WriteLine(*line, nullptr, left, kindLetter(paragraph.type), !isLast);
                // The end of the marking has to come before the end record of the line.
                if (isLast) endMarkedLines(*line);
                // Inner lines share the line distance of the paragraph; the last one takes its own
                // count of line feeds.
                endLine(*line,
                        isLast ? Ps_LineFeedCount(*line) : Out_SpacingInLines(paragraph.slots[Measure::LineDistance]),
                        isLast ? 'H' : 'S', isLast);
            }
            // Stands outside the condition, so a first line that was written earlier still uses up
            // the first indent.
            left = isLeftAligned ? meanOf(paragraph, Measure::OtherLeft) : line->textLeft;
        }
        // Follows the last line, because it may write the closing tag of the group.
        continueParagraphGroup(page_, entry, block_);
        remember(*last, paragraph.slots[Measure::LineDistance]);
    }

    static int meanOf(const PpdRecord& paragraph, int slot) {
        const FuzzyAverage* average = paragraph.slots[size_t(slot)];
        return average ? Fa_RoundedMean(*average) : unset;
    }

    void Out_WriteTabSet(TabSet& set) {
        Out_WriteLineSpacing(*set.firstLine);
        const FuzzyAverage* pitch = set.description ? set.description->rowDistance : nullptr;
        // An id of 0 goes out for a set without a description.
        if (page_.isFormatted) writeRecord(Record::TabSetStart{set.description ? set.description->id : 0});
        startMarkedLines();
        for (PageLine* line = set.firstLine; line && line->index <= set.lastLine->index; line = Fa_NextLine(line)) {
            if (line->formatFlags & FormatFlag::Written) continue;
            line->formatFlags |= FormatFlag::Written;
            const bool isLast = line == set.lastLine;
            Out_WriteLine(*line, &set, line->textLeft, 't', false);
            if (isLast) endMarkedLines(*line);
            // Each line of a table ends with H, since its text doesn't run on into the next line.
            // The formatted record goes by the last line instead.
            endLine(*line, isLast ? Ps_LineFeedCount(*line) : Out_SpacingInLines(pitch), 'H', isLast);
        }
        remember(*set.lastLine, pitch);
    }

    void Out_WriteLine(PageLine& line, const TabSet* set, int left, char kind, bool paragraphGoesOn) {
        TaggedGaps gaps(page_, words_, line, set, kind == 'p');
        // With no gap given, this asks for the stop at the start of the line; it is negative if
        // there is none.
        const int column = Fa_NextTabStop(nullptr, line, set);
        if (!page_.isFormatted) writeLineStart(line, left, kind, column);
        if (line.lineBox) {
            writeDropCapital(*line.lineBox);
            // Where a word goes on behind its drop capital, the gap between them must not be
            // written. The flag is cleared below, so it can't reach the next line.
            page_.skipsNextGap = line.lineBox->kind == LineBoxKind::WordGoesOn;
        }
        words_.startWord(line.firstWord);
        words_.startLine(line, page_.isFormatted ? unset : line.formatFont);
        gaps.Out_WriteLineWords(column);
        words_.endLine(line, paragraphGoesOn);
        page_.skipsNextGap = false;
    }

    void writeLineStart(const PageLine& line, int left, char kind, int column) const {
        // Moves a position from the text area of the block to its origin: with an origin of 100, a
        // text edge of 20 and a line at 35, the start is 115.
        const int start = block_.originX + line.textLeft - block_.text.left, baseline = block_.originY + line.baseline;
        const int indent =
            Fa_GapInCharWidths(lineExtent(block_).left, left, false, Out_FontAtPosition(line, line.firstChar));
        Record::LineStart record{.zone = block_.objectId,
                                 .zoneLeft = block_.text.left,
                                 .indent = start,
                                 .item = line.sequence,
                                 .baseline = baseline,
                                 .kind = kind,
                                 .font = line.formatFont};
        // An indent of 0 is left out, unless the line starts at a tab stop.
        if (indent || column >= 0) record.indentInCharacters = indent;
        // Columns count from 1 in the record and from 0 in the set.
        if (column >= 0) record.column = column + 1;
        writeRecord(record);
    }

    void endLine(const PageLine& line, int spacing, char kind, bool isLast) const {
        const int right = block_.text.right;
        // The formatted record carries neither the spacing nor the given kind, just whether this
        // is the last line.
        if (page_.isFormatted)
            writeRecord(Record::FormattedLineEnd{isLast ? 'H' : 'S'});
        else
            writeRecord(Record::LineEnd{.zoneRight = right,
                                        .toRight = right - block_.originX - line.right,
                                        .baseline = block_.originY + line.baseline,
                                        .spacing = spacing,
                                        .endMark = kind});
        writeLineEnd();
    }

    TaggedPage& page_;
    TextBlockRecord& block_;
    TaggedWords words_;
    const PageLine* previousLine_ = nullptr;
    int previousPitch_ = unset;
    bool marksAreOpen_ = false;
};

} // namespace

// A fresh writer for each block, so no line of the block before is taken for the previous one.
void writeBlockText(TaggedPage& page, TextBlockRecord& block) { BlockWriter(page, block).write(); }
