#include "imaging/rects/BoxSize.h"
#include "layout/order/Bands.h"
#include "layout/order/BlockedColumns.h"
#include "layout/regions/RegionGeometry.h"

#include <algorithm>
#include <climits>
#include <functional>
#include <ranges>

namespace {

// The white between two rows, and what stands at it. It parts them unless the columns go on below.
struct Seam {
    TextList upper, lower;
    Box above = extentOf(upper), below = extentOf(lower);
    TextList starts = edge(lower, Rim::Upper);
    std::vector<TextList> columns = sideBySide(upper + lower);

    TextList ends() const { return edge(upper, Rim::Lower); } // takes long where there are many
    bool endsLevel() const {
        constexpr int lineAndHalf = 60;
        const auto [shortest, longest] = std::ranges::minmax(ends(), {}, &LATextRgn::bottom);
        return longest->bottom - shortest->bottom <= lineAndHalf;
    }
};

// A line, maybe in pieces, or a picture runs across the gutters and along much of it, as that above the references of a
// paper, which is shorter than their columns together.
bool isRuled(LA& la, const Seam& seam) {
    constexpr int nearlyAll = 75, much = 40; // percent
    constexpr int slack = 10, level = 5, reach = 50;
    std::vector<Box> between;
    const auto meet = [&](const Box& box) {
        const int middle = (box.top + box.bottom) / 2;
        if (middle >= seam.above.bottom - slack && middle <= seam.below.top + slack) between.push_back(box);
    };
    for (const LARulingRgn& ruling : la.regions.horizontalRulings) meet(ruling);
    for (const LAPicRgn& picture : la.regions.allPictures) meet(picture.found); // before pairs became one
    return std::ranges::any_of(between, [&](const Box& line) {
        BlockedColumns parting;
        for (const Box& piece : between)
            if (std::abs(piece.top - line.top) <= level) parting.add(piece.left, piece.right);
        const auto isCovered = [&](int left, int right, int percent) {
            return int64_t{parting.count(left, right)} * 100 > int64_t{right - left} * percent;
        };
        const auto isGutterOpen = [&](const TextList& left, const TextList& right) {
            const auto [first, last] = std::minmax({extentOf(left).right, extentOf(right).left});
            return !isCovered(first, last + 1, nearlyAll) || !isCovered(first - reach, last + reach, nearlyAll);
        };
        return isCovered(std::min(seam.above.left, seam.below.left), std::max(seam.above.right, seam.below.right),
                         much) &&
               std::ranges::adjacent_find(seam.columns, isGutterOpen) == seam.columns.end();
    });
}

// The columns that end here. An equation and its number, a table or a last line is narrower than its column, which the
// text above shows, unless that reaches over all of them.
std::vector<TextList> columnsAbove(const Seam& seam) {
    const TextList ends = seam.ends();
    const std::vector<TextList> places = sideBySide(ends);
    const auto showsColumn = [&](const LATextRgn* text) {
        const auto isBeside = [&](const TextList& place) { return sharedWidth(extentOf(place), *text) <= 0; };
        return text->lineCount > 1 && text->type != TextType::Headline && std::ranges::any_of(places, isBeside);
    };
    return sideBySide(ends + textsThat(seam.upper, showsColumn));
}

// One of the headings reaches from before a column into it, so it stands over several. A list is set in.
bool reachOverColumns(const TextList& headings, const std::vector<TextList>& columns) {
    constexpr int indent = 80;
    return columns.size() > 1 && std::ranges::any_of(headings, [&](const LATextRgn* heading) {
               return std::ranges::any_of(columns, [&](const TextList& column) {
                   const int left = extentOf(column).left;
                   return heading->left < left - indent && heading->right >= left;
               });
           });
}

bool startTogether(const TextList& columns) {
    constexpr int tilt = 15;
    const auto isLevel = [&](const LATextRgn* text) {
        return !text->isWide || std::abs(text->top - columns.front()->top) <= tilt;
    };
    return columns.size() > 1 && std::ranges::all_of(columns, isLevel);
}

// A column that begins within the white below headings stands beside both.
bool standOverAll(const Seam& seam) {
    const int first = seam.below.top - seam.above.bottom;
    return std::ranges::any_of(sideBySide(seam.lower), [&](const TextList& column) {
        const Box extent = extentOf(column);
        return sharedWidth(extent, seam.above) > 0 && extent.top - seam.above.bottom <= 2 * first;
    });
}

bool hasHeadlinesOverColumns(const Seam& seam) {
    const auto isHeadline = [](const LATextRgn* text) { return text->type == TextType::Headline; };
    if (std::ranges::all_of(seam.starts, isHeadline) && reachOverColumns(seam.starts, columnsAbove(seam))) return true;
    const std::vector<TextList> columns = sideBySide(seam.lower);
    const auto reachesOver = [&](LATextRgn* text) { return reachOverColumns({text}, columns); };
    return isStack(seam.upper) && standOverAll(seam) &&
           (std::ranges::all_of(seam.upper, reachesOver) ||
            (seam.upper.size() == 1 && isHeadline(seam.upper.front()) && startTogether(seam.starts)));
}

// As between the groups of an index
bool isUsualWhite(int white, const TextList& texts) {
    const auto hasItAbove = [&](const LATextRgn* text) {
        int above = INT_MAX;
        for (const LATextRgn* other : texts)
            if (other->bottom < text->bottom && sharedWidth(*other, *text) > 1)
                above = std::min(above, text->top - other->bottom);
        return above < INT_MAX && 5 * above >= 4 * white;
    };
    return std::ranges::count_if(texts, hasItAbove) > 1;
}

// The first line is a heading, and columns start together below it.
bool startsArticle(const Seam& seam) {
    constexpr int tilt = 15, slack = 10;
    TextList texts = fromTop(seam.lower);
    const LATextRgn& head = *texts.front();
    texts.erase(texts.begin());
    TextList columns = edge(texts, Rim::Upper);
    std::ranges::sort(columns, {}, &LATextRgn::left);
    if (!startTogether(columns) || columns.front()->top <= head.bottom) return false;
    const LATextRgn &under = *columns.front(), &next = *columns[1];
    const int above = head.top - std::ranges::max(seam.ends(), {}, &LATextRgn::bottom)->bottom;
    const TextList column = textsThat(texts, [&](const LATextRgn* text) { return sharedWidth(*text, next) > 0; });
    const bool isEven = linesOf(column) > 1 && 5 * next.width() >= 4 * under.width();
    const bool isWithin = head.left > under.left + slack && head.right <= under.right; // as the names over a table
    if (sharedWidth(under, head) < 1 || isWithin || !isEven || above < -tilt || isUsualWhite(above, seam.upper))
        return false;
    // A heading as large as its text stands in one column, unless the columns above it end together, too.
    if (4 * head.textSize > 5 * under.textSize) return true;
    // The first line of a paragraph does so, too, beside the blank line of the next column, but it fills its own. An
    // entry of a list has no white above it.
    return 10 * head.width() < 9 * under.width() && seam.endsLevel() && 2 * above > under.textSize;
}

// Short texts side by side, maybe in pieces, one of which is neither flush with the text below it nor its heading: the
// authors over the columns, date and price of a paper, or a name and what it stands for
bool isRowOfItsOwn(LA& la, const TextList& row, const TextList& below) {
    constexpr int mostLines = 7, slack = 10;
    const std::vector<TextList> places = sideBySide(row);
    const auto topOf = [](const TextList& texts) { return extentOf(texts).top; };
    const int lowestTop = std::ranges::max(places | std::views::transform(topOf));
    const auto isInRow = [&](const TextList& texts) {
        return linesOf(texts) <= mostLines && extentOf(texts).bottom > lowestTop;
    };
    const auto standsApart = [&](const LATextRgn* text) {
        if (text->type == TextType::Headline) return false;
        const LATextRgn *next = nullptr, *column = nullptr; // a heading may be much narrower than its column
        for (const LATextRgn* other : below) {
            if (sharedWidth(*text, *other) <= 0) continue;
            if (std::abs(other->left - text->left) <= slack) return false;
            if (!next || other->top < next->top) next = other;
            if (other->lineCount > 1 && (!column || other->top < column->top)) column = other;
        }
        const bool fillsColumn = next && 5 * text->width() > 4 * (column ? column : next)->width();
        if (!next || fillsColumn) return false;
        return text->lineCount > 2 || std::abs(text->horizontalSum() - next->horizontalSum()) > 2 * slack;
    };
    // Pages side by side, with numbers before their lines, have their page numbers over them. A quotation stands amid
    // columns.
    const auto showsColumns = [&](const LATextRgn* text) {
        return !numberedBy(la.regions.text, *text).empty() ||
               (text->inset.isStrong && sharedHeight(*text, extentOf(row)) > 0);
    };
    const auto allStandApart = [&](const TextList& texts) { return std::ranges::all_of(texts, standsApart); };
    return places.size() > 1 && std::ranges::all_of(places, isInRow) && std::ranges::any_of(places, allStandApart) &&
           std::ranges::none_of(la.regions.text, showsColumns);
}

// Small print at the foot of the page goes with the columns that it stands under, however far they end above it. A
// title makes none of their own lines small.
bool areFootnotes(const TextList& texts, const TextList& notes) {
    constexpr int smaller = 90; // percent
    int largest = 0, lines = 0, larger = 0;
    for (const LATextRgn* note : notes)
        if (note->isWide) largest = std::max(largest, note->textSize);
    for (const LATextRgn* text : texts) {
        if (!text->isWide) continue;
        lines += text->lineCount;
        if (largest * 100 <= text->textSize * smaller) larger += text->lineCount;
    }
    return 2 * larger > lines;
}

// The white between a text and the nearest of the others in its columns
int whiteTo(const TextList& others, const LATextRgn& text) {
    int white = INT_MAX;
    for (const LATextRgn* other : others)
        if (other != &text && sharedWidth(*other, text) > 1)
            white = std::min(white, std::max({text.top - other->bottom, other->top - text.bottom, 1}));
    return white;
}

// Where a heading reaches into the rows above, in the column where it is least
int height(const Seam& seam) {
    if (const int white = seam.below.top - seam.above.bottom; white >= 0) return white;
    const auto whiteAbove = [&](const LATextRgn* text) { return whiteTo(seam.upper, *text); };
    return std::ranges::min(seam.lower | std::views::transform(whiteAbove));
}

// The number of a section, an item or an equation is no column of its own.
std::vector<TextList> columnsOf(const TextList& texts) { return sideBySide(textsThat(texts, &LATextRgn::isWide)); }

// How high it may be. Running text goes on in the same columns below where short notices would begin a new row. A
// column that has ended leaves the others to run on; more columns than above begin something new.
int mostHeight(const Seam& seam, int lineGap) {
    constexpr int emptyLines = 3, emptyLinesInColumns = 6, fewestLines = 6;
    const std::vector<TextList> above = columnsOf(seam.upper), below = columnsOf(seam.lower);
    const auto isLong = [](const LATextRgn* text) { return text->lineCount >= fewestLines; };
    const bool areLevel = seam.endsLevel() && startTogether(seam.starts); // as verses side by side
    const auto isRunning = [&](const TextList& column) {
        return areLevel ? std::ranges::any_of(column, isLong) : linesOf(column) >= fewestLines;
    };
    const TextList goingOn = seam.upper + textsThat(seam.lower, isLong);
    if (std::ranges::count_if(above, isRunning) > 1 && columnsOf(goingOn).size() > 1)
        return emptyLinesInColumns * lineGap;
    // Columns under one headline look like one, but not at their ends.
    const bool areMore =
        above.size() > 1 && above.size() < below.size() && sideBySide(seam.ends()).size() < below.size();
    return areMore ? lineGap : emptyLines * lineGap;
}

bool hasTextBelowText(const Seam& seam) {
    return std::ranges::any_of(seam.lower, [&](const LATextRgn* below) {
        return std::ranges::any_of(seam.upper, [&](const LATextRgn* above) { return sharedWidth(*above, *below) > 0; });
    });
}

// It fills the head of a column that goes on below it.
bool hasPictureBeside(LA& la, const Seam& seam) {
    const auto isColumn = [](const LATextRgn* text) { return text->isWide && text->lineCount > 1; };
    const TextList beside = textsThat(seam.upper, isColumn), below = textsThat(seam.lower, isColumn);
    return std::ranges::any_of(la.regions.pictures(), [&](const LAPicRgn& picture) {
        const auto standsBeside = [&](const LATextRgn* text) {
            return sharedHeight(picture, *text) > 0 && sharedWidth(picture, *text) <= 0;
        };
        const auto goesOn = [&](const LATextRgn* text) { return 2 * sharedWidth(picture, *text) > text->width(); };
        return std::ranges::any_of(beside, standsBeside) && std::ranges::any_of(below, goesOn);
    });
}

// Columns go on below a quotation.
bool hasQuotation(const LA& la, const Seam& seam) {
    return std::ranges::any_of(la.regions.text, [&](const LATextRgn* text) {
        const int middle = text->verticalSum() / 2;
        return text->inset.isStrong && middle > seam.above.bottom && middle < seam.below.top;
    });
}

// In each column that goes on, a picture as wide as the column fills the room below the text, and leaves as much white
// as in the others. In a catalogue, read row by row, texts are short or end at different heights.
bool hasPicturesInColumns(const LA& la, const Seam& seam, const TextList& below, int lineGap) {
    constexpr int fewestLines = 10, emptyLines = 4;
    std::vector<int> whites;
    for (const TextList& texts : seam.columns) {
        const Box column = extentOf(texts);
        const auto isHere = [&](const LATextRgn* text) { return sharedWidth(*text, column) > 0; };
        const TextList before = textsThat(seam.upper, isHere), after = textsThat(below, isHere);
        if (before.empty() || after.empty()) continue;
        BlockedColumns filled; // rows
        for (const LAPicRgn& picture : la.regions.allPictures)
            if (4 * sharedWidth(picture.found, column) > 3 * std::max(Box_Width(picture.found), Box_Width(column)))
                filled.add(picture.found.top, picture.found.bottom);
        const int first = extentOf(before).bottom, last = extentOf(after).top, rows = filled.count(first, last);
        if (linesOf(before) < fewestLines || rows == 0) return false;
        whites.push_back(last - first - rows);
    }
    if (whites.size() < 2) return false;
    const auto [least, most] = std::ranges::minmax(whites);
    return most <= emptyLines * lineGap && most - least <= lineGap;
}

// Columns begin level below the white, and one of them had ended long before: it waited for the next row, as on pages
// from the web. Where another ends with a single line, this may be the heading of what goes on below it. A footnote
// begins beside larger print.
bool hasWaited(const LA& la, const Seam& seam, int lineGap) {
    constexpr int level = 5, emptyLines = 2;
    const TextList starts = textsThat(seam.starts, &LATextRgn::isWide);
    if (sideBySide(starts).size() < 2 || height(seam) <= lineGap) return false;
    const auto [small, large] = std::ranges::minmax(starts | std::views::transform(&LATextRgn::textSize));
    if (4 * small <= 3 * large) return false;
    const TextList texts = textsThat(seam.upper, [](const LATextRgn* text) { return text->lineCount > 1; });
    int least = INT_MAX, most = 0;
    for (const LATextRgn* text : starts) {
        int picture = INT_MAX;
        for (const LAPicRgn& each : la.regions.allPictures)
            if (each.found.bottom <= text->top && sharedWidth(each.found, *text) > 0)
                picture = std::min(picture, text->top - each.found.bottom);
        const int white = std::min(whiteTo(seam.upper, *text), picture);
        if (white == INT_MAX || std::abs(text->top - starts.front()->top) > level) return false;
        least = std::min({least, whiteTo(texts, *text), picture});
        most = std::max(most, white);
    }
    return most - least > emptyLines * lineGap;
}

// A gutter runs through it, or all is one column.
bool goesOn(LA& la, const Seam& seam, const TextList& below, int lineGap) {
    if (hasQuotation(la, seam)) return true;
    // Only the ends show the columns: a headline may stand over them, and a table across the page below.
    const bool isTangled = !isStack(seam.upper) || hasPictureBeside(la, seam);
    const size_t columns =
        isTangled ? sideBySide(seam.ends() + seam.starts, seam.upper + seam.lower).size() : seam.columns.size();
    if (!hasTextBelowText(seam) || (columns < 2 && !isStack(seam.upper + seam.lower))) return false;
    if (hasHeadlinesOverColumns(seam) || startsArticle(seam) || isRowOfItsOwn(la, seam.upper, below) ||
        isRuled(la, seam) || hasWaited(la, seam, lineGap))
        return false;
    return height(seam) <= mostHeight(seam, lineGap) || areFootnotes(seam.upper, below) ||
           hasPicturesInColumns(la, seam, below, lineGap);
}

// A line close over the next text of its column goes with that, even where other columns have their white elsewhere.
void lowerHeadings(TextRows& rows, int lineGap) {
    constexpr int muchMore = 4, closeLines = 2, fewLines = 2;
    TextList above;
    for (size_t row = 0; row + 1 < rows.size(); ++row) {
        above = above + rows[row];
        if (sideBySide(rows[row] + rows[row + 1]).size() < 2) continue; // it stands over all
        const auto isHeading = [&](const LATextRgn* text) {
            const int white = whiteTo(rows[row + 1], *text), whiteAbove = whiteTo(above, *text);
            return text->lineCount <= fewLines && white <= closeLines * lineGap && whiteAbove < INT_MAX &&
                   std::min(whiteAbove, text->top - text->space.top) > muchMore * white;
        };
        const auto headings = std::stable_partition(rows[row].begin(), rows[row].end(), std::not_fn(isHeading));
        rows[row + 1].insert(rows[row + 1].end(), headings, rows[row].end());
        rows[row].erase(headings, rows[row].end());
    }
    std::erase_if(rows, [](const TextList& row) { return row.empty(); });
}

// Below all else in its row, a headline stands over the next one.
void lowerHeadlines(TextRows& rows) {
    for (size_t row = 0; row + 1 < rows.size(); ++row) {
        const auto isHeadline = [](const LATextRgn* text) { return text->type == TextType::Headline; };
        const TextList texts = textsThat(rows[row], std::not_fn(isHeadline));
        if (texts.empty()) continue;
        const int end = extentOf(texts).bottom;
        const auto isLast = [&](const LATextRgn* text) { return isHeadline(text) && text->top > end; };
        std::ranges::copy_if(rows[row], std::back_inserter(rows[row + 1]), isLast);
        std::erase_if(rows[row], isLast);
    }
}

} // namespace

void mergeBands(LA& la, TextRows& rows, int lineGap) {
    lowerHeadings(rows, lineGap);
    const auto joinNext = [&](size_t row) {
        rows[row] = rows[row] + rows[row + 1];
        rows.erase(rows.begin() + row + 1);
    };
    for (size_t upper = 0; upper + 1 < rows.size();) {
        const size_t lower = upper + 1;
        if (lower + 1 < rows.size() && rows[lower].size() == 1 &&
            startsArticle({rows[upper], rows[lower] + rows[lower + 1]}))
            joinNext(lower);
        TextList below;
        for (size_t next = lower; next < rows.size(); ++next) below = below + rows[next];
        if (goesOn(la, {rows[upper], rows[lower]}, below, lineGap))
            joinNext(upper);
        else
            ++upper;
    }
    lowerHeadlines(rows);
}
