#include "imaging/rects/BoxUnion.h"
#include "layout/articles/ArticleColumns.h"
#include "layout/articles/LineStatistics.h"
#include "layout/articles/RegionNeighbours.h"
#include "layout/regions/RegionJoining.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double aligned = 0.1; // of the narrower text's width

LATextRgn* asText(LARgn* region) {
    return region && region->kind == RegionClass::Text ? static_cast<LATextRgn*>(region) : nullptr;
}

float pitchStep(const LATextRgn& text, float pitch) { return std::abs(linePitch(text) - pitch) / pitch; }

bool doPitchesAgree(const LATextRgn& a, const LATextRgn& b) { return pitchStep(b, linePitch(a)) < 0.1F; }

bool haveOneStyle(const LATextRgn& a, const LATextRgn& b) { return a.isBold == b.isBold && a.isSlanted == b.isSlanted; }

// White between two texts, one above the other
std::optional<int> gapBetween(const LATextRgn& a, const LATextRgn& b) {
    if (a.top > b.bottom) return a.top - b.bottom;
    if (b.top > a.bottom) return b.top - a.bottom;
    return {};
}

// Pieces of one text line become one text.
void joinLinePieces(LA& la, LARegionGroup& column) {
    column.members = fromTop(column.members);
    for (size_t i = 1; i < column.members.size(); ++i) {
        LATextRgn &upper = *column.members[i - 1], &lower = *column.members[i];
        if (!areInOneRow(upper, lower) || !isExcusedPair(la, upper, lower)) continue;
        LATextRgn &kept = upper.id < lower.id ? upper : lower, &gone = upper.id < lower.id ? lower : upper;
        column.remove(gone);
        i = 0;
        if (!joinRegions(la, kept, gone)) continue;
        kept.lines = {};
        updateRegionWithTextSeg(la, kept);
        resetAllNeighbours(la);
    }
}

// Of the running text in all columns
struct ColumnText {
    float pitch;
    int band, height, fewestLines;
    bool hasOneColumn;
};

// Settles what the texts of one column are. A text is open until something speaks for it.
class ColumnLabels {
public:
    ColumnLabels(LA& la, LARegionGroup& column, const ColumnText& text) : la_(la), column_(column), text_(text) {}

    void settle(LARegionGroup& leftover) {
        const TextList members = column_.members;
        for (LATextRgn* member : members)
            if ((member->band < 0 || member->band == text_.band) && !isClearlyText(*member)) open_.push_back(member);
        int fewestLines = text_.fewestLines;
        sweep([&](LATextRgn& text) {
            const bool isText = isTextContinuation(text, fewestLines);
            if (isText) text.setTextType(TextType::Text);
            const bool isSettled = isText || isAsWideAsTheRest(text);
            if (isSettled) fewestLines = std::min(fewestLines, text.lineCount);
            return isSettled;
        });
        if (!text_.hasOneColumn) openLooseHeadlines(members, leftover);
        const auto makeHeadline = [](LATextRgn& text) {
            text.setTextType(TextType::Headline);
            return true;
        };
        sweep([&](LATextRgn& text) { return isHeadlinePiece(text) && makeHeadline(text); });
        sweep([&](LATextRgn& text) { return isSingleLineBetween(text) && makeHeadline(text); });
        for (LATextRgn* text : open_) {
            text->setTextType(TextType::Inset);
            column_.remove(*text);
            leftover.add(*text);
        }
    }

private:
    bool isOpen(const LATextRgn& text) const { return std::ranges::find(open_, &text) != open_.end(); }

    // What one text settles may settle the next.
    template<class Settles> void sweep(Settles settles) {
        for (size_t before = open_.size() + 1; open_.size() < before;) {
            before = open_.size();
            for (LATextRgn* text : TextList(open_))
                if (settles(*text)) std::erase(open_, text);
        }
    }

    // By its line pitch. Others keep their type for the time being.
    bool isClearlyText(LATextRgn& text) {
        constexpr float similar = 0.08F, different = 0.1F, veryDifferent = 0.2F;
        constexpr int fewLines = 3, manyLines = 11;
        if (text.type == TextType::CellTable) return true; // as the caller has it
        if ((text.type != TextType::Text && text.type != TextType::Inset) || text.lineCount < text_.fewestLines)
            return false;
        if (text.isMarked) {
            updateRegionWithTextSeg(la_, text);
            return false;
        }
        if (text.lineCount <= fewLines && text.width() * 5 < column_.width()) return false;
        if (pitchStep(text, text_.pitch) > similar) {
            updateRegionWithTextSeg(la_, text);
            const float step = pitchStep(text, text_.pitch);
            if (step > different)
                return text.type == TextType::Text && text.lineCount >= manyLines && step < veryDifferent;
        }
        text.setTextType(TextType::Text);
        return true;
    }

    // Most lines of the column, but for the open texts, start and end where this text does.
    bool isAsWideAsTheRest(const LATextRgn& text) const {
        constexpr int fewestLines = 5;
        if (text.lineCount <= fewestLines || pitchStep(text, text_.pitch) >= 0.2F) return false;
        const int tolerance = int(text.width() * 0.03 + 0.5);
        int all = 0, alike = 0;
        for (const LATextRgn* member : column_.members) {
            if (member == &text || member->lineCount < fewestLines || isOpen(*member)) continue;
            all += member->lineCount;
            if (std::abs(member->left - text.left) < tolerance && std::abs(member->right - text.right) < tolerance)
                alike += member->lineCount;
        }
        return alike * 2 > all;
    }

    // Text or a headline, over or under this one, that goes with it: the further away, the more alike both have to be.
    bool continuesVertically(LATextRgn& text, LATextRgn* other, TextType type, int fewestLines) {
        if (!other || other->type != type || other->lineCount < fewestLines || isOpen(*other) ||
            other->isMarked != text.isMarked)
            return false;
        const std::optional<int> gap = gapBetween(text, *other);
        if (!gap) return false;
        constexpr float mostSteps[] = {6, 3, 0.2F, 0.1F, 0.05F};
        const size_t lines = size_t(float(*gap) / linePitch(*other));
        if (lines >= std::size(mostSteps) || pitchStep(text, linePitch(*other)) >= mostSteps[lines]) return false;
        if (lines < 2)
            return edgesAligned(text, *other, aligned) || isCentredWithin(text, *other, aligned) ||
                   isCentredWithin(*other, text, aligned) || (type == TextType::Text && walkAlignedChain(text, *other));
        if (!haveOneStyle(text, *other) || !edgesAligned(text, *other, aligned)) return false;
        const int shared = across.shared(text, *other);
        return lines < 4 || shared * 4 > std::min(text.width(), other->width());
    }

    // Beyond the other text, up or down its column, one starts or ends where this one does.
    bool walkAlignedChain(LATextRgn& text, LATextRgn& other) {
        const RegionNeighbours &ofText = neighboursOf(la_, text), &ofOther = neighboursOf(la_, other);
        if (ofText.above != &other && ofText.below != &other && ofOther.above != &text && ofOther.below != &text)
            return false;
        for (LARgn* RegionNeighbours::*next : {&RegionNeighbours::above, &RegionNeighbours::below})
            for (LATextRgn* each = &other; each; each = asText(neighboursOf(la_, *each).*next)) {
                if (across.shared(*each, text) <= 0 || !column_.contains(*each) || isOpen(*each)) break;
                if (each != &text && edgesAligned(text, *each, aligned)) return true;
            }
        return false;
    }

    bool isTextContinuation(LATextRgn& text, int fewestLines) {
        constexpr int mostLines = 10;
        if (text.lineCount > mostLines) return false;
        auto [above, below] = nearestAboveBelow(column_, text);
        const RegionNeighbours& next = neighboursOf(la_, text);
        LATextRgn *nextAbove = asText(next.above), *nextBelow = asText(next.below);
        if (above && below && next.above && next.below && !isOpen(*above) && !isOpen(*below)) {
            const int gapAbove = text.top - next.above->bottom, gapBelow = next.below->top - text.bottom;
            const bool isFar = std::max(gapAbove, gapBelow) > int(linePitch(text));
            if (isFar && gapAbove > 2 * gapBelow)
                above = nextAbove = nullptr;
            else if (isFar && gapBelow > 2 * gapAbove)
                below = nextBelow = nullptr;
        }
        for (LATextRgn* other : {above, below, nextAbove, nextBelow})
            if (other && column_.contains(*other) && continuesVertically(text, other, TextType::Text, fewestLines))
                return true;
        return above && below && standsBetween(text, *above, *below);
    }

    bool standsBetween(const LATextRgn& text, const LATextRgn& above, const LATextRgn& below) const {
        if (above.type != TextType::Text || below.type != TextType::Text || isOpen(above) || isOpen(below))
            return false;
        const int gapAbove = text.top - above.bottom, gapBelow = below.top - text.bottom;
        if (text.lineCount > 2 && float(gapAbove) < linePitch(above) && float(gapBelow) < linePitch(below)) return true;
        const int middle = (above.bottom + below.top) / 2;
        return doPitchesAgree(text, above) && doPitchesAgree(text, below) &&
               below.top - above.bottom < 5 * int(linePitch(text)) && text.top < middle && middle < text.bottom;
    }

    bool isHeadlinePiece(LATextRgn& text) {
        constexpr int mostLines = 10;
        if (text.type != TextType::Text || text.lineCount > mostLines) return false;
        const auto [above, below] = nearestAboveBelow(column_, text);
        for (LATextRgn* other : {above, below})
            if (other && areInOneRow(text, *other)) return true;
        return continuesVertically(text, above, TextType::Headline, 1) ||
               continuesVertically(text, below, TextType::Headline, 1);
    }

    bool isSingleLineBetween(LATextRgn& text) {
        if (!text.isPlainType() || !text.isMarked || text.lineCount > 1) return false;
        const auto [above, below] = nearestAboveBelow(column_, text);
        const RegionNeighbours& next = neighboursOf(la_, text);
        return (above && next.above == above && !isOpen(*above)) || (below && next.below == below && !isOpen(*below));
    }

    void openLooseHeadlines(const TextList& members, const LARegionGroup& leftover) {
        for (LATextRgn* member : members) {
            if (member->band != text_.band || isOpen(*member) || !isLooseHeadline(*member, leftover)) continue;
            const bool isWholeColumn =
                column_.members.size() == 1 && (member->bottom - member->top) * 5 > text_.height * 4;
            if (!isWholeColumn) open_.push_back(member);
        }
    }

    struct Beside {
        const LATextRgn* text = nullptr;
        int gap = INT32_MAX;
        bool isOutside = false; // of the column

        void offer(const LATextRgn& other, int distance, bool liesOutside) {
            if (distance >= 0 && distance < gap) *this = {&other, distance, liesOutside};
        }
    };

    bool isOutsideHeadline(const Beside& beside) const {
        return beside.text && beside.text->type == TextType::Headline && (beside.isOutside || isOpen(*beside.text));
    }

    // No text follows it in the column, or it goes with headlines that don't belong there.
    bool isLooseHeadline(const LATextRgn& text, const LARegionGroup& leftover) const {
        constexpr int mostLines = 9;
        if (text.type != TextType::Headline || text.lineCount > mostLines) return false;
        Beside above, below;
        bool hasTextBelow = false;
        for (const LATextRgn* member : column_.members) {
            if (member == &text) continue;
            above.offer(*member, text.top - member->bottom, false);
            below.offer(*member, member->top - text.bottom, false);
            hasTextBelow |= member->type == TextType::Text && member->top > text.bottom && !isOpen(*member);
        }
        if (!hasTextBelow) return true;
        for (const LATextRgn* other : leftover.members) {
            if (across.shared(*other, text) <= 0) continue;
            above.offer(*other, text.top - other->bottom, true);
            below.offer(*other, other->top - text.bottom, true);
        }
        const float pitch = linePitch(text);
        if (isOutsideHeadline(above) && (float(above.gap) < pitch || doPitchesAgree(text, *above.text))) return true;
        return isOutsideHeadline(below) && pitch <= float(below.gap) && linePitch(*below.text) <= float(below.gap) &&
               doPitchesAgree(text, *below.text);
    }

    LA& la_;
    LARegionGroup& column_;
    const ColumnText& text_;
    TextList open_;
};

int heightOf(const RegionGroups& columns) {
    Box all;
    for (const LARegionGroup& column : columns) Box_Union(all, column.box());
    return down.length(all);
}

// A headline under which several columns begin
bool headsColumns(const LAArticle& article, const LATextRgn& text) {
    int columnsBelow = 0;
    for (const LARegionGroup& column : article.columns) {
        bool isBelow = false;
        for (const LATextRgn* member : column.members) {
            if (across.shared(*member, text) <= 0) continue;
            if (member->top < text.top) return false;
            isBelow = true;
        }
        columnsBelow += isBelow;
    }
    return columnsBelow > 1 && text.type == TextType::Headline;
}

} // namespace

void reLabelRegions(LA& la, LAArticle& article, int fewestLines) {
    for (LARegionGroup& column : article.columns) joinLinePieces(la, column);
    const float pitch = medianOnColumns(article.columns, 2, linePitch);
    const int band = int(medianOnColumns(article.columns, 2, [](const LATextRgn& text) { return float(text.band); }));
    const ColumnText text{pitch, band, heightOf(article.columns), std::min(fewestLines, 2),
                          article.columns.size() == 1};
    if (pitch > 0)
        for (LARegionGroup& column : article.columns) ColumnLabels(la, column, text).settle(article.leftover);
    resolveColumnOverlaps(la, article, Measuring::Yes);
    for (LATextRgn* left : article.leftover.members)
        if (left->isPlainType() && (pitch <= 0 || left->band == band) && !headsColumns(article, *left))
            left->setTextType(TextType::Inset);
}
