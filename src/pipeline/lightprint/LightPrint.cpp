/*
 * Decides whether the white on a dark ground is print. In holdsLightPrint a single light line
 * settles the matter early, and a ground without long solid runs is refused. Otherwise piecesOn
 * gathers the white pieces, and LetterJudge splits their lines into letters and the rest; crowded
 * grounds are measured as a whole instead. At the end the white in lines is weighed against other
 * white, and small grounds with few letters must also be full.
 */
#include "engine/PageImage.h"
#include "engine/RunControl.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/bitmap/ReducedMask.h"
#include "imaging/bitmap/StructuringElement.h"
#include "imaging/rects/BoxSize.h"
#include "pipeline/lightprint/ComponentNeighbours.h"
#include "pipeline/lightprint/InverseSearch.h"
#include "pipeline/lightprint/LightLine.h"

#include <algorithm>

namespace {

// Counts the lines that have letters enough, and tells letters from other white in them.
class LetterJudge {
public:
    explicit LetterJudge(const Resolution& resolution) : dpi_(resolution) {}

    LineMembers operator()(const ComponentLine& line) {
        LineMembers judged;
        if (32 * line.medianHeight < dpi_.y) return judged;
        for (const int member : line.members)
            (isLetter(line, member) ? judged.inLine : judged.others).push_back(member);
        // A line that fails goes to the others as a whole, and does not count for longest.
        if (variesTooMuch(line) || isTooLoose(line) || judged.inLine.size() == 1)
            return {{}, {line.members.begin(), line.members.end()}};
        longest = std::max(longest, judged.inLine.size());
        return judged;
    }

    size_t longest = 0; // in letters

private:
    bool isLetter(const ComponentLine& line, int member) const {
        const CcrComponent& box = *line.components[member];
        return box.runCount < 8 * box.height && std::ranges::none_of(line.table.contained[member], [&](int inner) {
                   return line.components[inner]->height > dpi_.y / 10 || line.components[inner]->width > dpi_.x / 10;
               });
    }

    static bool variesTooMuch(const ComponentLine& line) {
        int64_t squares = 0;
        for (const int member : line.members) {
            const int64_t difference = line.components[member]->height - line.medianHeight;
            squares += difference * difference;
        }
        // Compares the mean square distance from the median height with the square of three fifths
        // of that height: for a height of 40 the limit is 24.
        return 25 * squares > 9 * int64_t(line.members.size()) * line.medianHeight * line.medianHeight;
    }

    static bool isTooLoose(const ComponentLine& line) {
        std::vector<int> gaps;
        for (size_t i = 1; i < line.members.size(); i++) {
            const CcrComponent& left = *line.components[line.members[i - 1]];
            gaps.push_back(line.components[line.members[i]]->left - left.left - left.width);
        }
        std::ranges::sort(gaps);
        // Needs at least two members, or there is no middle gap to read. The limit grows with the
        // line: four letters 40 high may stand 240 apart, eight 480.
        return 2 * int64_t(gaps[gaps.size() / 2]) > 3 * int64_t(line.members.size()) * line.medianHeight;
    }

    const Resolution dpi_;
};

// The white pieces on a ground, at the page's own scale
struct WhitePieces {
    CcrObject found;
    ComponentList all = Ccr_ListComponents(found);
    int64_t specks; // those in one pixel of the middle scale count once
};

WhitePieces piecesOn(const DarkGroundPart& part, const Bitmap& inner, const ReductionShifts& shifts) {
    Bitmap specks = blankLike(part.area);
    const int xDpi = Eng_Page().xDpi, yDpi = Eng_Page().yDpi, thinnest = std::min(xDpi, yDpi) / 10;
    constexpr int longestLetter = 15;                           // in widths or heights
    const auto mayBeLetter = [&](const FoundComponent& piece) { // no speck and no white ruling
        // The filter also counts: a speck below 1/32 inch each way sets the pixel it falls in and
        // is refused as a piece. So specks can be counted only after the search has run.
        if (piece.width < xDpi / 32 && piece.height < yDpi / 32) {
            const int x = (piece.seedColumn >> shifts.x) - part.box.left;
            Bm_SetBitRange(specks.row((piece.seedRow >> shifts.y) - part.box.top), x, x);
            return false;
        }
        return (piece.width <= longestLetter * piece.height || piece.height >= thinnest) &&
               (piece.height <= longestLetter * piece.width || piece.width >= thinnest);
    };
    CcrObject found = Ccr_CreateForBitmap(Eng_PageImage(), inner, {shifts.x, shifts.y, part.box.left, part.box.top},
                                          {.connectivity = Connectivity::Eight, .filter = mayBeLetter, .ofGaps = true});
    return {.found = std::move(found), .specks = Bm_CountPixels(specks)};
}

// But for its ends and the letters on it, which may touch an edge. Touching dark letters have gaps in all their rows.
bool isFull(const DarkGroundPart& part, const ReductionShifts& shifts) {
    constexpr int least = 75; // per cent
    Bitmap ground = partOf(Eng_PageImage(), Pg_BoxOnPage(part.box, 1));
    Bm_CombineReducedMask(ground, part.area, shifts.x, shifts.y, RasterCode::And);
    const Bitmap filled = withoutHoles(ground);
    const int widestGap = std::min(2 * ground.width, Eng_Page().xDpi) / 3;
    return 100 * Bm_CountPixels(filled) >= least * Bm_CountPixels(joinedH(filled, widestGap));
}

} // namespace

bool holdsLightPrint(const DarkGroundPart& part, const Bitmap& notSolid, const ReductionShifts& shifts) {
    const Resolution dpi{Eng_Page().xDpi, Eng_Page().yDpi};
    const Box bounds = Bm_InkBounds(part.area);
    if (bounds.right < 0) return false;
    const int64_t width = int64_t(Box_Width(bounds)) << shifts.x, height = int64_t(Box_Height(bounds)) << shifts.y;

    const bool hasRoomForOneLine = width < 3 * dpi.x && 27 * height < 10 * dpi.y;
    if (lightLineOn(partOf(Eng_PageImage(), Pg_BoxOnPage(part.box, 1)), part.area, shifts))
        return !hasRoomForOneLine || isFull(part, shifts);

    // The white between the dots of a photo, or of a small grey cell, stands in lines, too.
    const int inchX = dpi.x >> shifts.x, inchY = dpi.y >> shifts.y;
    // Lines of letters break the ground into bands, so the long solid runs are joined down over
    // half an inch before they must be a tenth of an inch high.
    const Bitmap solidRuns = openedH(without(part.area, partOf(notSolid, part.box)), 2 * inchX / 5);
    if (Bm_IsEmpty(openedV(joinedV(solidRuns, inchY / 2), inchY / 10))) return false;

    const Bitmap inner = erodedH(part.area, 5);
    const Bitmap white = common(partOf(notSolid, part.box), inner);
    const WhitePieces pieces = piecesOn(part, inner, shifts);
    Eng_CheckCancel();
    const auto count = int64_t(pieces.all.size());
    if (count == 0) return false;

    // Very many pieces, or many close together, are measured as a whole.
    const int64_t whitePixels = Bm_CountPixels(closed(halved(white), fixedElement(FixedElement::Square6)));
    // The white was halved once more, hence the 2: with shifts of 2 and 2 each pixel stands for 64
    // of the page.
    const int64_t squareInches = (whitePixels << (shifts.x + shifts.y + 2)) / (int64_t(dpi.x) * dpi.y);
    ComponentsInLines print;
    int64_t specks = 0, weight = 100;
    // Twelve square inches with 500 pieces are measured as a whole, since 500 is above 480; up to
    // ten square inches, only more than 1000 pieces are.
    if (count <= 1000 && !(squareInches > 10 && count > 200 && count > 40 * squareInches)) {
        LetterJudge judge(dpi);
        // The judge is passed by std::ref because longest is read from it afterwards; a copy would
        // keep the count to itself.
        print = Ccr_AnalyseNeighbours(pieces.all, dpi, std::ref(judge));
        constexpr size_t fewestLetters = 4;
        const size_t letters = print.others.empty() ? print.inLines.size() : judge.longest; // pence stand raised
        if (letters < fewestLetters) return false;
        // Rulings that meet fill little of their place, and so does the white behind an edge that tails of letters
        // touch.
        const auto isBetweenCells = [&](const CcrComponent* piece) {
            const int64_t place = int64_t(piece->width) * piece->height;
            const bool isAsWide = 3 * piece->width > 2 * width;
            return 3 * piece->height > 2 * height || (isAsWide ? 3 : 8) * piece->pixels < place;
        };
        // Done after the count of letters, where white between cells still keeps others from being
        // empty, but before the comparisons below.
        std::erase_if(print.others, isBetweenCells);
        specks = pieces.specks;
        // What is light in a photo makes no long lines.
        constexpr size_t longLine = 24;
        const bool isPlain = judge.longest >= longLine && print.inLines.size() > 2 * print.others.size();
        // A ground that lost wide holes gets its answer here, and only long lines save it.
        if (isPlain || part.holdsPictures) return isPlain;
    } else {
        const auto rows = Ccr_BucketComponents(pieces.all, Pg_BoxOnPage(part.box, 1), dpi);
        if (rows->beyondDiagonals < 35 && rows->strength < 80) return false;
        // All pieces count as in lines and none as others, so the right side of the last
        // comparison is nil: it holds if any white is left and the strength is above nil.
        print.inLines = pieces.all;
        weight = rows->strength;
    }

    // Gaps up to an eighth of an inch are joined, so a line counts as a bar with its spaces, and
    // what is then under three pixels high drops out.
    const auto whiteIn = [&](const ComponentList& list) {
        return Bm_CountPixels(
            erodedV(joinedH(reachedBy(list, white, {part.box.left, part.box.top}), (dpi.x >> shifts.x) / 8), 3));
    };
    // The harmonic mean: at 300 dpi, 600 by 300 pixels give 360000 / 270000, rounded down to 1,
    // and so a factor of 3. Larger grounds need more white in lines, up to a factor of 5.
    const int64_t inches = 2 * width * height / (height * dpi.x + width * dpi.y); // between width and height
    const int64_t factor = std::min<int64_t>(inches + 2, 5);
    const bool isShort = hasRoomForOneLine && print.inLines.size() < 20;
    return whiteIn(print.inLines) * weight > (factor * whiteIn(print.others) + specks / 8) * 100 &&
           (!isShort || isFull(part, shifts));
}
