/*
 * Finds lines that stand in the middle, such as headings and verse, and turns each into a centred
 * paragraph of its own. Fa_CentredLinesPass goes down the block's paragraphs, marks likely lines
 * in scratchMark, takes back the marks that the context speaks against, and splits the paragraphs
 * only when all have been judged. Marks set for lines below influence the paragraphs that come
 * later, so the order from top to bottom matters. Fa_BlockAlignment uses the same splitting for
 * blocks with a zone, where the box decides instead of the neighbours. The lasting result is the
 * Centred flag on the line.
 */
#include "format/CharacterWidths.h"
#include "format/FuzzyAverages.h"
#include "format/LinePositions.h"
#include "format/LineSpans.h"
#include "format/LineWalkers.h"
#include "format/WordTokens.h"
#include "format/paragraphs/ParagraphSteps.h"
#include "format/paragraphs/ParagraphStyles.h"
#include "pagetext/FontTable.h"
#include "text/CharTable.h"

#include <algorithm>
#include <cstdlib>

namespace {

// While this runs, scratchMark means: taken as centred.
bool isMarked(const PageLine* line) { return line && line->scratchMark; }

// Clears everything down to the end of the block, not just one paragraph, so the paragraphs that
// follow are judged afresh.
void unmarkFrom(PageLine* line) {
    for (; line; line = Fa_NextTextLine(line)) line->scratchMark = false;
}

int centreOf(const PageLine& line) { return (line.left + line.right) / 2; }
int wordCount(const PageLine& line) { return Fa_CountWordsOverlapping(line, line.left, line.right); }

const FuzzyAverage* slotOf(const BlockEntry& entry, int slot) {
    return entry.references->description->slots[size_t(slot)];
}
bool isLeftAligned(const BlockEntry& entry) {
    return entry.references->description->type == ParagraphType::LeftAligned;
}
// A reference points to the last line its paragraph has reached, while the entry points to the
// first.
const PageLine& lastLineOf(const BlockEntry& entry) { return *entry.references->line; }
bool hasOneLine(const BlockEntry& entry) { return entry.line == entry.references->line; }

bool mayHoldCentredLines(const TextBlockRecord& block) {
    const int kind = block.layout.kind;
    return !(block.layout.flags & LayoutFlag::Cell) && (kind < LayoutKind::Header || kind > LayoutKind::LastFooter);
}

// They share a centre, but no edge.
bool Fa_LinesCentredTogether(const PageLine& a, const PageLine& b) {
    const int left = a.left - b.left, right = a.right - b.right;
    const int near = std::min(quarters(3, a), quarters(3, b));
    // Take a from 300 to 700, b from 400 to 590, and near as 30. The edges differ by -100 and 110,
    // both at least 15, and half their sum is 5, so the centres agree. Lines with a common left or
    // right edge are refused even if their centres agree, as ordinary text looks like that.
    if (std::abs(left) < near / 2 || std::abs(right) < near / 2 || std::abs((left + right) / 2) > near) return false;
    const LineExtent extent = lineExtent(*a.block);
    const int middle = (extent.left + extent.right) / 2;
    // The shared centre must lie in the middle part of the block: with a middle of 500, from 250
    // to 750.
    return 2 * centreOf(a) >= middle && centreOf(a) <= middle + middle / 2;
}

bool Fa_LineCentredBetween(const FuzzyAverage* left, const FuzzyAverage* right, const PageLine& line) {
    if (!left || !right) return false;
    int end = Fa_RoundedMean(*right);
    if (right->kind == Measure::RightGutter) {
        const Gutter gutter = Fa_GutterRange(*right);
        // A ragged margin has no single edge, so the middle of its range stands for it: 940 to 980
        // gives 960.
        end = (gutter.low + gutter.high) / 2;
    }
    return Fa_LinePositionInSpan(line, Fa_RoundedMean(*left), end, 5) == LinePosition::Centred;
}

// Between the margins of the nearest paragraph of several lines above or below
bool isCentredBesideText(const BlockEntry& entry) {
    const auto isLong = [](const BlockEntry& other) {
        // An index difference of 4 means five lines when they follow directly. Shorter paragraphs
        // do not show their margins well enough.
        return isLeftAligned(other) && lastLineOf(other).index - other.line->index >= 4;
    };
    const auto hasCentre = [&](const BlockEntry* other) {
        if (!other) return false;
        // A paragraph with one right edge and a ragged one keep their right margin in different
        // slots. If the slot is empty, the paragraph says nothing about the centre.
        const bool isStraight = other->references->description->mode == ParagraphMode::OneRightEdge;
        return Fa_LineCentredBetween(slotOf(*other, Measure::OtherLeft),
                                     slotOf(*other, isStraight ? Measure::RightEdge : Measure::RightGutter),
                                     *entry.line);
    };
    const BlockEntry *above = nullptr, *below = entry.next;
    // The entry must be in its own block's list, for the loop ends only there. Each long paragraph
    // replaces the one before, so the nearest above remains.
    for (const BlockEntry* other = entry.line->block->paragraphs; other != &entry; other = other->next)
        if (isLong(*other)) above = other;
    while (below && !isLong(*below)) below = below->next;
    return hasCentre(below) || hasCentre(above);
}

// A kind of centred paragraph that the document has
bool isCentredAsKnownOnes(const PageLine& line) {
    const FuzzyAverage* margin = line.block->leftMarginAverage;
    const bool isIndented = margin && !Fa_NearRange(line.left, *margin) && line.left > Fa_RoundedMean(*margin);
    for (const PpdRecord* kept = keptParagraphs(); kept; kept = kept->next) {
        // For centred paragraphs this slot holds the centre and not a left edge, so it is compared
        // with the line's centre.
        const FuzzyAverage* centre = kept->slots[Measure::FirstLeft];
        // A kind seen only once is weak evidence and counts only for a line indented from the
        // block's left margin.
        if (kept->type != ParagraphType::Centred || !centre || (kept->uses < 2 && !isIndented)) continue;
        if (Fa_NearRange(centreOf(line), *centre)) return true;
    }
    return false;
}

bool Fa_IsCentredCandidate(const BlockEntry& entry) {
    const PageLine& line = *entry.line;
    if (Fa_IsCentredLine(line) || isCentredBesideText(entry)) return true;
    // In a block of single lines, a shared centre or a known kind is too weak; only the two tests
    // above count there.
    if (line.block->alignClass == AlignClass::SingleLines) return false;
    // The result depends on the marks set so far, so it can change as the pass proceeds.
    for (const PageLine* other = Fa_FirstTextLine(line.block); other; other = Fa_NextTextLine(other))
        if (isMarked(other) && Fa_LinesCentredTogether(line, *other)) return true;
    return isCentredAsKnownOnes(line);
}

// Marks the lines below that share the line's centre, each with the one above it. Gives their number.
int Fa_ChainCentredLines(const BlockEntry* entry, const PageLine* line) {
    int count = 0;
    // The entry is moved along so that it is the paragraph holding the next line.
    for (PageLine* next = Fa_NextTextLine(line); next; next = Fa_NextTextLine(next)) {
        while (entry && lastLineOf(*entry).index < next->index) entry = entry->next;
        if (!entry) break;
        // These lines are passed over without ending the chain: paragraphs of another type, and
        // single lines that begin right of the centre.
        if (!isLeftAligned(*entry) || (hasOneLine(*entry) && next->left > centreOf(*line))) continue;
        const FuzzyAverage *first = slotOf(*entry, Measure::FirstLeft), *others = slotOf(*entry, Measure::OtherLeft);
        const bool hasOneMargin = !hasOneLine(*entry) && AreItemsFontCompatible(first, others);
        // A paragraph whose first and later lines begin alike is ordinary text and ends the chain.
        if (hasOneMargin || !Fa_LinesCentredTogether(*line, *next)) break;
        next->scratchMark = true;
        // The next comparison is with this line and not the first, so a chain may drift slightly.
        // The starting line itself is not marked here; the caller does that.
        line = next;
        count++;
    }
    return count;
}

// Large or at the top, and in capitals
bool isTitleLike(const PageLine& line) {
    constexpr int large = 14, topLines = 3;
    const int characters = int(charsOf(line).size());
    const bool isInPlace = Fa_Font(line.formatFont).pointSize > large || line.index < topLines;
    // Eight capitals among ten characters suffice. So does one word with a small first letter
    // among twenty, as 100 is less than 120; one among ten is too many.
    const bool isCapital = Fa_CountCharsWithFlag(line, Char::Capital) * 100 >= characters * 80 ||
                           Fa_CountWordStartsWithFlag(line) * 100 < wordCount(line) * 6;
    return !line.referenceGap && isInPlace && isCapital;
}

// The neighbour begins where the line does, or both edges are moved by as much: it is the same paragraph.
bool sharesEdge(const PageLine& neighbour, const PageLine& line) {
    // Let quarters give 10 for 1 and 30 for 3. Edges moved by 20 and 22 sum to 42, so the whole
    // line is shifted and belongs with the other. Moves of 20 and -20 sum to 0, which is the sign
    // of a shared centre.
    const int left = neighbour.left - line.left, right = neighbour.right - line.right;
    return std::abs(left) < quarters(1, line) ||
           (std::abs(left) <= quarters(3, line) && std::abs(left + right) > quarters(1, line));
}

bool beginsLikeOthers(const BlockEntry& entry) {
    const TextBlockRecord& block = *entry.line->block;
    const auto isFound = [&](int slot, std::initializer_list<int> among) {
        return std::ranges::any_of(
            among, [&](int other) { return Fa_FindCompatibleSlot(slotOf(entry, slot), other, block) != nullptr; });
    };
    return isFound(Measure::FirstLeft, {Measure::FirstLeft, Measure::OtherLeft}) ||
           isFound(Measure::AfterLabel, {Measure::FirstLeft, Measure::OtherLeft, Measure::AfterLabel});
}

// Whether the marked lines of the paragraph are none of a heading or verse after all
bool Fa_RejectCentredRun(const BlockEntry& entry, const BlockEntry* before) {
    // True means that the marks should be dropped. The order of the tests matters: title lines are
    // let through first, then come signs of running text, and the comparison with other paragraphs
    // decides what is left.
    const PageLine &first = *entry.line, &last = lastLineOf(entry);
    const PageLine* line = &first;
    for (; isMarked(line) && line->index <= last.index && isTitleLike(*line); line = Fa_NextTextLine(line)) {
    }
    // The marked lines were all like titles, so none of the doubts below apply.
    if (!isMarked(line) || line->index > last.index) return false;
    // A divided word shows running text, which headings and verse hardly contain.
    for (; isMarked(line) && line->index <= last.index; line = Fa_NextTextLine(line))
        if (Fa_LineEndsHyphenated(*line)) return true;
    const PageLine *above = Fa_PrevTextLine(&first), *below = Fa_NextTextLine(&first);
    if (!below || isMarked(below)) {
        // With a centred line below or none at all, a longer paragraph is refused only if neither
        // of its last two lines is marked.
        if (!hasOneLine(entry) && !isMarked(&last) && !isMarked(Fa_PrevTextLine(&last))) return true;
    } else if (!hasOneLine(entry) || (above && sharesEdge(*above, first)) || sharesEdge(*below, first)) {
        return true;
    }
    // The line starts where the text behind the previous paragraph's label starts, so it probably
    // continues that item.
    if (before && before->line->referenceGap &&
        std::abs(before->line->referenceGap->gapRight - first.left) < quarters(1, first))
        return true;
    if (!Fa_IsCentredCandidate(entry) && first.formatFlags & FormatFlag::KeptAlone) return true;
    // One paragraph in the run that begins unlike the others in the block is enough to keep the
    // marks. If all begin at common margins, the centre is taken for chance.
    for (const BlockEntry* other = &entry; other && isMarked(other->line); other = other->next)
        if (!beginsLikeOthers(*other)) return false;
    return true;
}

// Among three lines or more that share a centre: the next line stays centred, or the paragraph is short and the one
// below begins elsewhere.
bool staysInRun(const BlockEntry& entry) {
    const PageLine &first = *entry.line, &last = lastLineOf(entry);
    const bool isBehindLabel = first.referenceGap && first.referenceGap->gapFlags & GapFlag::Wide;
    const bool wraps = !Fa_IsCentredLine(first) && Fa_IsCentredLine(last); // a full line, and the rest in the middle
    if (isBehindLabel || wraps || first.formatFlags & FormatFlag::KeptAlone) return false;
    const BlockEntry* next = entry.next;
    // The next paragraph is judged with this one as its predecessor, so a label here can count
    // against it.
    if (next && isMarked(next->line) && !Fa_RejectCentredRun(*next, &entry)) return true;
    // Otherwise at most two lines are allowed, with the last one marked, and the following
    // paragraph has to start clearly elsewhere.
    return last.index - first.index < 2 && isMarked(&last) &&
           (!next || std::abs(next->line->left - first.left) > quarters(3, first));
}

// Each marked line becomes a centred paragraph; the rest of the paragraph that it began goes on as before.
void splitEntry(BlockEntry& entry) {
    // The reference is copied, and the mode read, before it is freed; the rest of the function
    // needs the old last line, state and votes.
    const PpdRef old = *entry.references;
    const int mode = old.description->mode;
    PageLine* line = entry.line;
    Fa_FreePpdRef(*entry.references);
    for (BlockEntry* part = &entry; line && line->index <= old.line->index; line = Fa_NextTextLine(line)) {
        const int type = isMarked(line) ? ParagraphType::Centred : ParagraphType::LeftAligned;
        if (line != entry.line) part = Fa_GetBlockEntry(*line, type, part);
        PpdRef& reference = *part->references;
        // The first part reuses the existing entry, whose reference was just freed, so line and
        // description are set here. Later parts come from Fa_GetBlockEntry.
        if (part == &entry) {
            reference.line = line;
            reference.description = Fa_NewParagraph(*line, type);
        }
        if (type == ParagraphType::Centred) {
            line->formatFlags |= FormatFlag::Centred;
            // Closed at once, so that the paragraph keeps to its single line.
            reference.isOpen = false;
            continue;
        }
        // The rest takes over the old mode where its own is still undecided, then runs on to the
        // old last line with the old votes.
        if (reference.description->mode == ParagraphMode::Undecided) Fa_SetPpdMode(*reference.description, mode);
        while (reference.line != old.line) Fa_AdvancePpdRef(reference);
        reference.isOpen = old.isOpen;
        reference.voteOfOneRightEdge = old.voteOfOneRightEdge;
        reference.voteOfRagged = old.voteOfRagged;
        return;
    }
}

void Fa_SplitAtCentredLines(TextBlockRecord& block) {
    // New parts are met again as the loop goes on, but they are centred or begin with an unmarked
    // line, so none is split twice.
    for (BlockEntry* entry = block.paragraphs; entry; entry = entry->next)
        if (isMarked(entry->line) && isLeftAligned(*entry)) splitEntry(*entry);
}

// Narrow columns of short words that are divided often
bool isNewsColumn(const TextBlockRecord& block) {
    int lines = 0, divided = 0, shortLines = 0;
    for (const PageLine* line = Fa_FirstTextLine(&block); line; line = Fa_NextTextLine(line)) {
        lines++;
        divided += Fa_LineEndsHyphenated(*line);
        shortLines += wordCount(*line) < 6;
    }
    const Box& page = Out_PageModel().text;
    const LineExtent extent = lineExtent(block);
    // The check for lines comes first because the percentages divide by it. Of 20 lines, 15 short
    // ones give 75 and pass. One divided line gives 5 and fails, two give 10 and pass.
    return lines > 0 && block.alignClass != unset && block.alignClass != AlignClass::Centred &&
           shortLines * 100 / lines > 70 && divided * 100 / lines > 5 &&
           extent.right - extent.left < (page.right - page.left) / 3;
}

} // namespace

void Fa_CentredLinesPass(TextBlockRecord& block) {
    if (!mayHoldCentredLines(block)) return;
    // Marks left by other steps would count as centred lines, so they are cleared even if the
    // block is then skipped.
    unmarkFrom(Fa_FirstTextLine(&block));
    if (isNewsColumn(block)) return;
    const BlockEntry* before = nullptr;
    // Kept across paragraphs: a line already marked by a chain is not counted again and uses the
    // number from the line that opened it.
    int below = 0; // lines below that share the line's centre
    for (BlockEntry* entry = block.paragraphs; entry; entry = entry->next) {
        PageLine& first = *entry->line;
        // Three lines or more with one right edge are full text and lose any mark that a chain
        // gave them.
        const bool isFullText = isLeftAligned(*entry) &&
                                entry->references->description->mode == ParagraphMode::OneRightEdge &&
                                lastLineOf(*entry).index - first.index >= 2;
        if (!isFullText && !isMarked(&first)) {
            const int fewest = block.alignClass == AlignClass::SingleLines ? 2 : 1;
            below = Fa_ChainCentredLines(entry, &first);
            // The chain may have marked lines below even when it is too short. If the candidate
            // test fails too, the unmarking further down removes them.
            first.scratchMark = below >= fewest || Fa_IsCentredCandidate(*entry);
            for (PageLine* line = &first; isMarked(&first) && line && line->index <= lastLineOf(*entry).index;
                 line = Fa_NextTextLine(line))
                if (Fa_IsCentredLine(*line)) line->scratchMark = true;
        }
        if (isMarked(&first) && !isFullText) {
            const bool stays = block.alignClass == AlignClass::Centred || (below >= 2 && staysInRun(*entry));
            // Paragraphs that stay centred do not become the predecessor, so before remains the
            // last ordinary one.
            if (stays || !Fa_RejectCentredRun(*entry, before)) continue;
        }
        unmarkFrom(&first);
        if (isLeftAligned(*entry)) before = entry;
    }
    // Splitting waits until here because the tests look at whole paragraphs above and below.
    Fa_SplitAtCentredLines(block);
}

bool Fa_IsCentredRef(const PpdRef& reference) {
    const PageLine& line = *reference.line;
    if (line.formatFlags & FormatFlag::Centred) return true;
    // A paragraph that has grown past its first line is not compared with others. For a first
    // line, any flagged line of the block with the same centre is enough.
    if (&line != reference.entry->line) return false;
    for (const PageLine* other = Fa_FirstTextLine(line.block); other; other = Fa_NextTextLine(other))
        if (other->formatFlags & FormatFlag::Centred && Fa_LinesCentredTogether(line, *other)) return true;
    return false;
}

void Fa_BlockAlignment(TextBlockRecord& block) {
    constexpr int same = 20, narrow = 60;
    if (!block.zoneRecord || !Fa_FirstLine(&block)) return;
    bool isCentred = true, isRight = true;
    for (const PageLine* line = Fa_FirstLine(&block); line; line = Fa_NextLine(line)) {
        // Line positions count from the block's origin but the box is in page positions, so the
        // origin is added back. With an origin of 200, a line at 50 and a box from 100, the margin
        // is 150.
        const int before = block.originX + line->textLeft - block.box.left,
                  behind = block.box.right - block.originX - line->right;
        // A line that nearly fills the box has equal margins by necessity and proves nothing:
        // margins of 20 and 20 give 320, less than a text width of 400.
        const bool fillsCell = 8 * (before + behind) < line->right - line->textLeft;
        isCentred &= std::abs(before - behind) < same && !fillsCell;
        // One line that does not fit clears the result for the whole block. A margin of 50 behind
        // needs more than 110 before.
        isRight &= behind < narrow && before > behind + narrow;
    }
    const int above = block.text.top - block.box.top, below = block.box.bottom - block.text.bottom;
    const bool isInMiddle = above > same && below > same && std::abs(above - below) < same;
    // Centre is asked first, and left is what remains.
    block.cellAlignment = isCentred ? CellAlignment::Centre : isRight ? CellAlignment::Right : CellAlignment::Left;
    block.cellVerticalAlignment = isCentred && isInMiddle ? CellAlignment::Centre : 0;
    if (!isCentred) return;
    // With every line marked, each left-aligned paragraph is divided into one centred paragraph
    // per line.
    for (PageLine* line = Fa_FirstLine(&block); line; line = Fa_NextLine(line)) line->scratchMark = true;
    Fa_SplitAtCentredLines(block);
}
