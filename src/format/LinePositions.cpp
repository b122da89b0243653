#include "format/LinePositions.h"

#include "format/CharacterWidths.h"
#include "format/LineSpans.h"
#include "pagetext/FontTable.h"

#include <algorithm>
#include <cstdlib>

LinePosition Fa_LinePositionInSpan(const PageLine& line, int left, int right, int leastMargin) {
    const int width = right - left, leftMargin = line.left - left, rightMargin = right - line.right;
    const int smaller = std::min(leftMargin, rightMargin), larger = std::max(leftMargin, rightMargin);
    if (width < 1 || Fa_ScaleToUnit(width, line.formatFont) < 80 || smaller * 100 / width < leastMargin)
        return LinePosition::None;
    const bool almostEqual = Fa_ScaleToUnit(larger - smaller, line.formatFont) < 12;
    if (almostEqual || larger * 100 / (leftMargin + rightMargin) < 55) return LinePosition::Centred;
    return rightMargin < leftMargin ? LinePosition::Right : LinePosition::Left;
}

bool Fa_IsCentredLine(const PageLine& line) {
    const TextBlockRecord& block = *line.block;
    const bool isHeaderOrFooter =
        block.layout.kind >= LayoutKind::Header && block.layout.kind <= LayoutKind::LastFooter;
    if (isHeaderOrFooter || block.layout.flags & LayoutFlag::Cell) return false;
    const int textLeft = block.text.left - block.originX, textRight = block.text.right - block.originX;
    const LineExtent extent = lineExtent(block);
    return Fa_LinePositionInSpan(line, textLeft, textRight, 25) == LinePosition::Centred ||
           Fa_LinePositionInSpan(line, extent.left, extent.right, 10) == LinePosition::Centred;
}

int Fa_SpacingDeviation(int a, int b, bool isVertical, const PageLine& line) {
    const int limit = isVertical ? Fa_FromQuarters(1, Fa_Font(line.formatFont).lineHeight)
                                 : Fa_QuartersToDistance(3, line.formatFont);
    return std::abs(a - b) > limit ? a - b : 0;
}

int Fa_ParagraphEdge(const PpdRef& reference, int otherwiseMode) {
    const int mode = reference.description->mode;
    const int effective = mode == ParagraphMode::Undecided ? otherwiseMode : mode;
    return effective == ParagraphMode::OneRightEdge ? reference.voteOfOneRightEdge : reference.voteOfRagged;
}
