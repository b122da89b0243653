/*
 * Searches for the cheapest way to divide a text block into paragraphs, then lets equal paragraphs
 * share one description. The search lists the possible ends for each entry where a paragraph may
 * start, extends partial choices from start to start and adds penalties for unusual styles, edges
 * and sequences. It runs once for ragged text and once for text with one right edge, and the lower
 * total decides how the block's list is rebuilt. Sharing has to come after that, since it takes
 * the first reference of an entry as the chosen one.
 */
#include "format/CharacterWidths.h"
#include "format/FuzzyAverages.h"
#include "format/LinePositions.h"
#include "format/LineWalkers.h"
#include "format/paragraphs/ParagraphSteps.h"
#include "format/paragraphs/ParagraphStyles.h"
#include "pagetext/FontTable.h"

#include <algorithm>
#include <vector>

namespace {

const FuzzyAverage* slotOf(const PpdRecord& paragraph, int slot) { return paragraph.slots[size_t(slot)]; }
// A gutter wins over a right edge where the paragraph has both. Null means that neither is known.
const FuzzyAverage* rightEdgeOf(const PpdRecord& paragraph) {
    const FuzzyAverage* gutter = slotOf(paragraph, Measure::RightGutter);
    return gutter ? gutter : slotOf(paragraph, Measure::RightEdge);
}

// Presents the right end of one line as a gutter with a single sample, so that
// Fa_CompareEdgeAverages can hold a lone line against the edge of a paragraph.
FuzzyAverage edgeOf(const PageLine& line) {
    FuzzyAverage edge{.kind = Measure::RightGutter, .font = line.formatFont, .extra = line.right};
    Fa_AddSample(line.right, edge);
    return edge;
}

// 0: they may be the same. Above 0: the second lies farther right.
int Fa_CompareEdgeAverages(const FuzzyAverage& a, const FuzzyAverage& b) {
    const int meanA = std::max(Fa_RoundedMean(a), 0), meanB = std::max(Fa_RoundedMean(b), 0);
    const auto widened = [](const FuzzyAverage& average, int quarters) {
        const Gutter gutter = Fa_GutterRange(average);
        const int margin = Fa_QuartersToDistance(quarters, average.font);
        return Gutter{gutter.low - margin, gutter.high + margin};
    };
    const auto holds = [](const Gutter& gutter, int position) {
        return gutter.low <= position && position <= gutter.high;
    };
    const bool isEdgeA = a.kind == Measure::RightEdge, isEdgeB = b.kind == Measure::RightEdge;
    // A plain edge is near if it falls into the widened gutter of the other side. The margin is 32
    // quarters if that gutter is a, but 8 if it is b, so swapping the arguments can change more
    // than the sign of the result.
    bool areNear;
    if (isEdgeA && isEdgeB)
        areNear = Fa_NearRange(meanA, b) && Fa_NearRange(meanB, a);
    else if (isEdgeB)
        areNear = holds(widened(a, 32), meanB);
    else
        areNear = isEdgeA ? holds(widened(b, 8), meanA) : Fa_GutterNear(widened(b, 8), a);
    if (areNear) return 0;
    return meanB > meanA ? 1 : -1;
}

constexpr int unlikely = 40; // points that a choice loses

// Follows the paragraphs of a choice: one should go on as the one before began.
class ParagraphSequence {
public:
    // Call it once for each paragraph, from the top down, because it also records the paragraph.
    // The continuity penalty has to be taken first: ofSeveralLines overwrites before_, and the
    // paragraph would then be compared with itself.
    int penaltyOf(const PpdRef& reference) {
        const bool hasOneLine = reference.line == reference.entry->line;
        const int penalty = hasOneLine ? 0 : Fa_StyleContinuityPenalty(reference);
        return penalty + (hasOneLine ? ofSingleLine(reference) : ofSeveralLines(reference));
    }

private:
    bool areAlike(const PpdRecord& paragraph, int slot) const {
        return AreItemsFontCompatible(slotOf(*before_, slot), slotOf(paragraph, slot));
    }
    // Where the first line of the paragraph before begins, against that of this one
    int stepIn(const PpdRecord& paragraph) const {
        // Positive if this paragraph begins farther right. A missing average gives 0, which
        // callers can't tell from no step at all.
        const FuzzyAverage *old = slotOf(*before_, Measure::FirstLeft), *now = slotOf(paragraph, Measure::FirstLeft);
        return old && now ? Fa_RoundedMean(*now) - Fa_RoundedMean(*old) : 0;
    }

    // Charges a paragraph that has both left margins in common with the one before, yet differs
    // from it in right edge and in line distance. One of these two differences alone is tolerated,
    // and other margins count as another style.
    int Fa_StyleContinuityPenalty(const PpdRef& reference) const {
        const PpdRecord& paragraph = *reference.description;
        if (!before_ || !slotOf(*before_, Measure::LineDistance) || !slotOf(paragraph, Measure::LineDistance)) return 0;
        if (!areAlike(paragraph, Measure::OtherLeft) || !areAlike(paragraph, Measure::FirstLeft)) return 0;
        const FuzzyAverage *old = rightEdgeOf(*before_), *now = rightEdgeOf(paragraph);
        const bool haveOneEdge = !old || !now || Fa_CompareEdgeAverages(*old, *now) == 0;
        return haveOneEdge || areAlike(paragraph, Measure::LineDistance) ? 0 : unlikely;
    }

    int Fa_ParagraphChainPenalty(const PpdRef& reference) const {
        const PpdRecord& paragraph = *reference.description;
        const FuzzyAverage *first = slotOf(paragraph, Measure::FirstLeft), *now = rightEdgeOf(paragraph),
                           *old = before_ ? rightEdgeOf(*before_) : nullptr;
        if (!first || !now) return 0;
        // A single line that runs past the right edge of this paragraph speaks against the choice
        // if the paragraph begins level with it or farther left. While a line is pending, the
        // paragraph before is not consulted here.
        if (pending_) {
            const bool endsShort = Fa_CompareEdgeAverages(*now, edgeOf(*pending_)) > 0;
            const bool beginsLeft = Fa_NearRange(pending_->left, *first) || Fa_RoundedMean(*first) < pending_->left;
            return endsShort && beginsLeft ? unlikely : 0;
        }
        if (!old) return 0;
        const int step = stepIn(paragraph), edge = Fa_CompareEdgeAverages(*old, *now);
        const bool beginAlike = areAlike(paragraph, Measure::FirstLeft);
        // An edge that moves is plausible if the first line moves the other way, as in a paragraph
        // set in or out on both sides. It is charged if the first line stays or moves along with
        // the edge. The next line mirrors this for an edge farther left.
        if (edge > 0) return beginAlike || step > 0 ? unlikely : 0;
        if (edge < 0) return beginAlike || step < 0 ? unlikely : 0;
        if (!Fa_EvenLineSpacing(*reference.line)) return 0;
        const FuzzyAverage *others = slotOf(paragraph, Measure::OtherLeft),
                           *oldOthers = slotOf(*before_, Measure::OtherLeft);
        // The right edges agree from here on, so the indents decide. If the other lines agree too,
        // a new first indent is charged, unless the other lines now stand where the old first line
        // did.
        if (!others || !oldOthers || AreItemsFontCompatible(others, oldOthers)) {
            const FuzzyAverage* oldFirst = slotOf(*before_, Measure::FirstLeft);
            return !beginAlike && others && !AreItemsFontCompatible(others, oldFirst) ? unlikely : 0;
        }
        // The other lines have moved. The choice is charged if the first line stayed in place or
        // moved in the same direction as they did.
        const bool standsRight = Fa_RoundedMean(*others) >= Fa_RoundedMean(*oldOthers);
        return beginAlike || (standsRight ? step > 0 : step < 0) ? unlikely : 0;
    }

    int ofSeveralLines(const PpdRef& reference) {
        const int penalty = Fa_ParagraphChainPenalty(reference);
        before_ = reference.description;
        pending_ = nullptr;
        return penalty;
    }

    // A line within the old right edge costs nothing and leaves no trace. The first one to reach
    // beyond it is free but becomes pending_; a later one is charged if it begins level with the
    // paragraph before or farther right. With no such paragraph yet, lines are only remembered.
    int ofSingleLine(const PpdRef& reference) {
        const PageLine& line = *reference.line;
        const PpdRecord& paragraph = *reference.description;
        const FuzzyAverage* old = before_ ? rightEdgeOf(*before_) : nullptr;
        const bool reachesOut = old && Fa_CompareEdgeAverages(*old, edgeOf(line)) > 0;
        if (old && !reachesOut) return 0;
        const bool isUnlikely =
            reachesOut && pending_ && (areAlike(paragraph, Measure::FirstLeft) || stepIn(paragraph) > 0);
        // This has to follow the test above, or the line would count as its own forerunner. The
        // line that reaches farthest right is kept, whatever its width.
        if (!pending_ || pending_->right < line.right) pending_ = &line;
        return isUnlikely ? unlikely : 0;
    }

    const PpdRecord* before_ = nullptr; // of several lines
    const PageLine* pending_ = nullptr; // the longest of single lines since then
};

// A place where a paragraph may end
struct End {
    PpdRef* reference;
    // Index in entries_ of the first entry below the ending line, or the number of entries if none
    // follows.
    size_t nextStart;
    bool isCentred;
    int penalty; // for what the document's paragraphs say of it
    int style;   // ends of one style have descriptions that match. -1: it is a known one
};

// Paragraphs from the first line on to some end
struct Choice {
    int penalty = 0;
    ParagraphSequence paragraphs{};
    uint64_t styles = 0;
    int modes = 0;                  // a bit for each that was seen
    const Choice* before = nullptr; // without the last one
    PpdRef* last = nullptr;
};

class SegmentationSearch {
public:
    explicit SegmentationSearch(TextBlockRecord& block) : block_(block), lastLine_(Fa_LastTextLine(&block)) {
        // entries_ has to be complete before the second loop, as endAt searches all of it for the
        // entry behind each end.
        for (BlockEntry* entry = block.paragraphs; entry; entry = entry->next) entries_.push_back(entry);
        for (const BlockEntry* entry : entries_) {
            std::vector<End>& ends = ends_.emplace_back();
            for (PpdRef* reference = entry->references; reference; reference = reference->next)
                ends.push_back(endAt(*reference));
        }
    }

    struct Result {
        int penalty;
        std::vector<PpdRef*> paragraphs;
    };

    // For lines that end at one place, or for ragged ones. Of the many choices that reach a line only the best few are
    // followed from there.
    Result Fa_SearchSegmentation(int mode) const {
        constexpr size_t followed = 12;
        // choices[i] holds the partial choices whose next paragraph begins at entry i; the extra
        // list at the back holds the complete ones.
        std::vector<std::vector<Choice>> choices(entries_.size() + 1);
        // The empty choice starts the search, and its null last stops the walk back from the best
        // one.
        choices[0].emplace_back();
        for (size_t start = 0; start < entries_.size(); start++) {
            // Sorting and cutting come before the loop because extended() stores the address of
            // each choice, which must stay valid until the walk back. Ends lead to later starts,
            // so this list grows no more.
            std::ranges::stable_sort(choices[start], {}, &Choice::penalty);
            if (choices[start].size() > followed) choices[start].resize(followed);
            for (const Choice& choice : choices[start])
                for (const End& end : ends_[start])
                    if (mayEnd(start, end, mode)) choices[end.nextStart].push_back(extended(choice, end, mode));
        }
        const Choice* best = &*std::ranges::min_element(choices.back(), {}, &Choice::penalty);
        Result result{best->penalty, {}};
        for (; best->last; best = best->before) result.paragraphs.push_back(best->last);
        return result;
    }

private:
    End endAt(PpdRef& reference) {
        const auto next = std::ranges::upper_bound(entries_, reference.line->index, {},
                                                   [](const BlockEntry* entry) { return entry->line->index; });
        End end{&reference, size_t(next - entries_.begin()), Fa_IsCentredRef(reference), 0, -1};
        const PpdRecord *kept = keptParagraphs(), *equal = kept ? Fa_FindEqualPpd(*reference.description) : nullptr;
        if (!kept) return end;
        if (equal) {
            int moreUsed = 0;
            // Each kept description that is used more often adds one, and each used less often
            // takes one away. The 2 points are due if the first kind outnumbers the second.
            for (; kept; kept = kept->next) moreUsed += (kept->uses > equal->uses) - (kept->uses < equal->uses);
            end.penalty = moreUsed > 0 ? 2 : 0;
        } else {
            end.penalty = 8;
            if (!end.isCentred) end.style = styleOf(*reference.description);
        }
        return end;
    }

    // Numbers 0 to 62 stand for the first description found of each style. When these 63 places
    // are taken, all further unmatched ones share number 63, which keeps the shift in extended()
    // within 64 bits.
    int styleOf(const PpdRecord& paragraph) {
        const auto same =
            std::ranges::find_if(styles_, [&](const PpdRecord* style) { return Fa_PpdMatch(*style, paragraph); });
        const int number = int(same - styles_.begin());
        if (same == styles_.end() && number < 63) styles_.push_back(&paragraph);
        return number;
    }

    // Not where the vote lets the paragraph go on, nor behind a sure end.
    bool mayEnd(size_t start, const End& end, int mode) const {
        const auto isSure = [&](const End& other) {
            return Fa_ParagraphEdge(*other.reference, mode) == ParagraphVote::Ends &&
                   other.reference->line->index < end.reference->line->index;
        };
        const bool goesOn = Fa_ParagraphEdge(*end.reference, mode) == ParagraphVote::GoesOn;
        // The last text line may end a paragraph even against the vote, for no line below could
        // take the end over.
        return (!goesOn || end.reference->line == lastLine_) && std::ranges::none_of(ends_[start], isSure);
    }

    Choice extended(const Choice& choice, const End& end, int mode) const {
        constexpr int eachParagraph = 4, newStyle = 16;
        Choice next = choice;
        next.before = &choice;
        next.last = end.reference;
        // An unmatched description that is not centred costs 8 + 4 + 16 = 28 when its style is new
        // to the choice and 12 when the style returns. One that equals a kept description costs 4
        // or 6.
        next.penalty += end.penalty + (end.isCentred ? 0 : eachParagraph);
        if (end.style >= 0) {
            const uint64_t style = uint64_t(1) << end.style;
            if (!(next.styles & style)) next.penalty += newStyle;
            next.styles |= style;
        }
        const PpdRecord& paragraph = *end.reference->description;
        // Paragraphs of other types neither read nor change the modes and the sequence, so
        // left-aligned ones are compared across them.
        if (paragraph.type != ParagraphType::LeftAligned) return next;
        const int itsMode = paragraph.mode == ParagraphMode::Undecided ? mode : paragraph.mode;
        // The bits stay set, so once a choice has two modes, each further left-aligned paragraph
        // pays again.
        if (next.modes & ~(1 << itsMode)) next.penalty += unlikely;
        next.modes |= 1 << itsMode;
        next.penalty += edgePenalty(*end.reference, itsMode) + next.paragraphs.penaltyOf(*end.reference);
        return next;
    }

    // A paragraph seldom ends with a full line, or without white behind it.
    int edgePenalty(const PpdRef& reference, int mode) const {
        constexpr int full = 10, close = 10;
        const PageLine &line = *reference.line, *next = Fa_NextLine(&line);
        const PpdRecord& paragraph = *reference.description;
        const FuzzyAverage *edge = block_.rightEdgeAverage, *usual = slotOf(paragraph, Measure::LineDistance);
        const int height = Fa_Font(paragraph.font).lineHeight, pitch = usual ? Fa_RoundedMean(*usual) : height;
        const bool isFull = mode == ParagraphMode::OneRightEdge && edge && Fa_NearRange(line.right, *edge);
        const bool isClose = next && next->baseline - line.baseline < pitch + Fa_FromQuarters(1, height);
        // A line that is both full and close costs 20, more than a new style does.
        return isFull * full + isClose * close;
    }

    const TextBlockRecord& block_;
    const PageLine* lastLine_;
    std::vector<BlockEntry*> entries_;
    std::vector<std::vector<End>> ends_; // of each entry
    std::vector<const PpdRecord*> styles_;
};

// Only the first lines of paragraphs have a label.
void dropReferenceGaps(const PageLine* first, const PageLine* last) {
    for (PageLine* line = Fa_NextLine(first); line && line->index <= last->index; line = Fa_NextLine(line))
        line->referenceGap = nullptr;
}

} // namespace

void Fa_ChooseSegmentation(TextBlockRecord& block) {
    const SegmentationSearch search(block);
    const auto ragged = search.Fa_SearchSegmentation(ParagraphMode::Ragged),
               oneRightEdge = search.Fa_SearchSegmentation(ParagraphMode::OneRightEdge);
    // A tie goes to ragged.
    const bool areRagged = ragged.penalty <= oneRightEdge.penalty;
    // The search works on its own vectors, so the block's list can be rebuilt now. Each entry goes
    // in front of the one handled before, which turns the order from the last paragraph up into
    // reading order.
    block.paragraphs = nullptr;
    for (PpdRef* reference : areRagged ? ragged.paragraphs : oneRightEdge.paragraphs) { // from the last one up
        // An undecided description takes the mode of the winning search, the same one that
        // extended() assumed when it set the price.
        if (reference->description->mode == ParagraphMode::Undecided)
            Fa_SetPpdMode(*reference->description, areRagged ? ParagraphMode::Ragged : ParagraphMode::OneRightEdge);
        reference->next = nullptr;
        reference->entry->references = reference;
        reference->entry->next = block.paragraphs;
        block.paragraphs = reference->entry;
    }
}

void Fa_ShareParagraphStyles(TextBlockRecord& block) {
    for (BlockEntry* entry = block.paragraphs; entry; entry = entry->next) {
        PpdRef& reference = *entry->references;
        PpdRecord* equal = Fa_FindEqualPpd(*reference.description);
        if (!equal) {
            Fa_KeepPpd(*reference.description);
        } else if (equal != reference.description) {
            // The reference is redirected right after the merge, so that the merged record is not
            // used here again. A description that already is the kept one must skip both steps, or
            // it would be merged into itself.
            Fa_MergePpdAndFree(*reference.description, *equal);
            reference.description = equal;
        }
        dropReferenceGaps(entry->line, reference.line);
    }
}
