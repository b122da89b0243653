// Blanks that stand below each other cut a short paragraph in two, most of all the wide ones of a typewriter. Its lines
// may touch, so the boxes tell: the halves are near, and typed or as wide together as the text above or below them.
// Where a single blank cut the last full line, its words tell.

#include "engine/PageGeometry.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "imaging/rects/RectList.h"
#include "pipeline/regions/RegionMerging.h"
#include "pipeline/tables/ColumnGutters.h"
#include "pipeline/text/TypedPrint.h"
#include "pipeline/wholepage/PageLevels.h"

#include <algorithm>
#include <cstdlib>

namespace {

bool isPlain(int zone) { return Obj_At(zone) && Obj_At(zone)->type == ObjectType::Plain; }

bool mayBeHalves(const Box& left, const Box& right, int usualBlank) {
    const PageGeometry& page = Eng_Page();
    const int higher = std::max(Box_Height(left), Box_Height(right)),
              lower = std::min(Box_Height(left), Box_Height(right));
    const bool isOneLine = higher <= page.yDpi / 4;
    const int widestBlank = std::max(usualBlank, isOneLine ? 3 * lower / 2 : 0); // behind a sentence, in wide type
    return left.left < right.left && left.right < right.right && std::abs(right.left - left.right) <= widestBlank &&
           higher <= page.yDpi && 2 * lower >= higher && 4 * sharedRows(left, right) >= 3 * lower;
}

bool spansBoth(const Box& text, const Box& left, const Box& right) {
    const int slack = Eng_Page().xDpi / 2;
    return sharedRows(text, left) >= -Eng_Page().yDpi / 3 && text.left <= left.left + slack &&
           text.right >= right.right - slack && text.left < left.right && text.right > right.left;
}

bool isRuled(const Box& line) {
    return std::ranges::any_of(Obj_Handles(Select::VerticalRuling),
                               [&](int ruling) { return Rect_Intersects(outlineOf(ruling).box, line); });
}

// Each line that was cut off goes on from one of the other text. Stretched lines have a wide blank here and there, but
// between columns most are wider than letters are high, and less white than that runs through all of these blanks.
bool goesOn(const std::vector<PrintLine>& left, const std::vector<PrintLine>& cutOff) {
    constexpr size_t mostLines = 5; // more are a column, which dust may bring near to the next one
    if (cutOff.empty() || cutOff.size() > mostLines) return false;
    const int height = usualHeight(cutOff);
    Box whole = boxAround(cutOff);
    const int blanksEnd = whole.left;
    int blanksStart = 0;
    size_t near = 0;
    for (const PrintLine& line : cutOff) {
        const auto isBeside = [&](const PrintLine& other) { return 2 * sharedRows(line, other) > Box_Height(line); };
        const auto start = std::ranges::find_if(left, isBeside);
        if (start == left.end() || start->right >= line.left) return false;
        near += line.left - start->right <= height;
        blanksStart = std::max(blanksStart, start->right);
        Box_Union(whole, *start);
    }
    return 2 * near >= cutOff.size() && 3 * (blanksEnd - blanksStart) <= 2 * height && !isRuled(Pg_BoxOnPage(whole));
}

// As the date and price below the name of a newspaper, however far apart. The gutters of its columns may go on through
// the blanks. The rows of a table have more rulings near them.
bool areLineBetweenRulings(const Box& left, const Box& right) {
    const int near = Eng_Page().yDpi / 4;
    Box line = left;
    Box_Union(line, right);
    if (left.right >= right.left || Box_Height(line) > near || isRuled(line)) return false;
    int above = 0, below = 0;
    for (const int handle : Obj_Handles(Select::HorizontalRuling)) {
        const Box& ruling = outlineOf(handle).box;
        if (ruling.left > left.right || ruling.right < right.left) continue;
        above += ruling.bottom < line.top && ruling.bottom >= line.top - 2 * near;
        below += ruling.top > line.bottom && ruling.top <= line.bottom + 2 * near;
    }
    return above == 1 && below == 1;
}

// So much white in several lines is no blank of printed text.
bool areColumns(const std::vector<PrintLine>& left, const std::vector<PrintLine>& right) {
    constexpr size_t fewestLines = 3;
    return std::min(left.size(), right.size()) >= fewestLines &&
           4 * (boxAround(right).left - boxAround(left).right) > 5 * usualHeight(right);
}

// Far from any other text, the pitch of the letters tells how wide a blank may be.
bool areTypedHalves(const std::vector<PrintLine>& left, const std::vector<PrintLine>& right) {
    std::vector<PrintLine> both = left; // a few figures look typed in any print
    both.insert(both.end(), right.begin(), right.end());
    const int pitch = pitchOf(both), white = boxAround(right).left - boxAround(left).right;
    return pitch && white << Pg_ScaleLevelX(2) <= widestTypedBlank(pitch);
}

} // namespace

void joinCutParagraphs(RegionMerger& merger, const ColumnGutters& gutters) {
    const std::vector<int> zones = Obj_Handles(Select::Zone);
    const int blank = Eng_Page().xDpi / 8, typedBlank = Eng_Page().xDpi / 5; // the widest ones
    const auto areHalves = [&](int left, int right) {
        const Box &one = outlineOf(left).box, &other = outlineOf(right).box;
        const bool areNear = one.left < other.left && other.left - one.right <= blank && sharedRows(one, other) > 0;
        if (areNear && goesOn(merger.printOf(left).lines, merger.printOf(right).lines) && !gutters.part(left, right))
            return true;
        if (areLineBetweenRulings(one, other)) return true;
        if (!mayBeHalves(one, other, typedBlank) || gutters.part(left, right)) return false;
        const std::vector<PrintLine>&before = merger.printOf(left).lines, &behind = merger.printOf(right).lines;
        if (areTypedHalves(before, behind)) return true;
        const auto isParagraph = [&](int zone) { return isPlain(zone) && spansBoth(outlineOf(zone).box, one, other); };
        return mayBeHalves(one, other, blank) && std::ranges::any_of(zones, isParagraph) && !areColumns(before, behind);
    };
    const auto grows = [&](int left) {
        const auto right = std::ranges::find_if(
            zones, [&](int zone) { return isPlain(left) && isPlain(zone) && areHalves(left, zone); });
        if (right != zones.end()) merger.merge(left, *right);
        return right != zones.end();
    };
    for (const int left : zones)
        while (grows(left)) continue; // each piece brings the next one near
}
