#include "lines/proofreading/FigurePlaces.h"

#include "classify/languages/CharTables.h"
#include "engine/Rulings.h"
#include "imaging/Median.h"
#include "imaging/rects/BoxSize.h"
#include "lines/PageLore.h"
#include "text/ChunkReadings.h"
#include "text/Ranges.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <iterator>
#include <string_view>

namespace {

bool isFigure(char code) { return Lang_CharHasFlags(uint8_t(code), Char::Digit); }

bool isMark(char code) { return isOneOf(".,:-/", uint8_t(code)); }

// Of two characters, one is a figure, and the other looks like one at least.
bool areOfNumber(char left, char right) {
    constexpr std::string_view twins = "IlLO";
    return (isFigure(left) && (isFigure(right) || twins.find(right) != twins.npos)) ||
           (isFigure(right) && twins.find(left) != twins.npos);
}

// "," of "1,234" and "$12,345", and 0 of what has no thousands
char markOfThousands(std::string_view number) {
    constexpr std::string_view figures = "0123456789";
    number.remove_prefix(std::min(number.find_first_of(figures), number.size()));
    const size_t mark = number.find_last_not_of(figures);
    const bool hasThousands = mark != number.npos && mark + 4 == number.size() && number[0] != '0' &&
                              std::ranges::all_of(number, [](char code) { return isFigure(code) || isMark(code); });
    return hasThousands ? number[mark] : 0;
}

// A mark by itself shows what it is, at least when it has a tail. One that touches a figure is as those before.
char expectedMarkOfThousands(const FirstReading& first) {
    if (!markOfThousands(first.text)) return pageLore().thousands.mark();
    const Box& mark = first.letters[first.text.size() - 4].chunk->box;
    return 2 * Box_Height(mark) > 3 * Box_Width(mark) ? ',' : 0;
}

bool isWideFigure(const SChunk* chunk) { return beginsWith(chunk, Char::Digit) && !isReadAs(*chunk, '1'); }

constexpr size_t enough = 3; // of them tell a distance

// Some faces give each figure a width of its own. Far wider are those with a mark or a blank behind them.
bool areAlike(std::vector<int> widths) {
    if (widths.size() < enough) return false;
    const int usual = medianOf(widths), most = (usual + 9) / 10;
    std::erase_if(widths, [&](int width) { return 4 * usual <= 3 * width; });
    const auto isUsual = [&](int width) { return std::abs(width - usual) <= most; };
    return 4 * std::ranges::count_if(widths, isUsual) >= 3 * std::ssize(widths);
}

void addShares(std::vector<int>& measures, const std::vector<float>& shares, int unit) {
    for (const float share : shares) measures.push_back(int(std::lround(share * float(unit))));
}

// What the page has taught before helps where a line has few figures. It is kept as shares of some unit.
void addKnown(std::vector<int>& measures, std::vector<float>& onPage, int unit, bool teaches) {
    const size_t own = measures.size();
    if (own < enough) addShares(measures, onPage, unit);
    for (size_t i = 0; i < own && teaches; ++i) onPage.push_back(float(measures[i]) / float(unit));
}

}

FigurePlaces::FigurePlaces(Words line, bool isSettled) {
    const int capitalHeight = line.empty() ? 0 : int(scaleOf(line).capitalHeight);
    if (!capitalHeight) return;
    std::vector<int> distances, heights;
    for (const WordChunk* word : line)
        for (const SChunk& chunk : chunksOf(*word)) {
            if (isWideFigure(&chunk)) heights.push_back(Box_Height(chunk.box));
            if (isWideFigure(&chunk) && isWideFigure(chunk.next))
                distances.push_back(chunk.next->box.left - chunk.box.left);
        }
    height = heights.empty() ? capitalHeight : medianOf(heights);
    std::vector<int> onPage = distances;
    addShares(onPage, pageLore().figurePitches, capitalHeight);
    addKnown(distances, pageLore().figurePitches, capitalHeight, isSettled);
    if (!areAlike(distances)) distances = onPage; // touching figures are cut badly: other lines may tell better
    if (!areAlike(distances)) return;
    pitch = medianOf(distances);
    measureOnes(line, isSettled);
    compareWithLetters(line, isSettled);
}

// Letters that are thin or wide elsewhere tell most. In a line or two, as many may stand so by chance.
void FigurePlaces::compareWithLetters(Words line, bool isSettled) {
    constexpr int enoughPairs = 12;
    const auto isThinOrWide = [](const SChunk& chunk) { return isOneOf("filrtmwIMW", firstCharacter(&chunk)); };
    int pairs = 0, alike = 0;
    for (const WordChunk* word : line)
        for (const SChunk& left : chunksOf(*word)) {
            if (!beginsWith(&left, Char::Letter) || !beginsWith(left.next, Char::Letter)) continue;
            if (!isThinOrWide(left) && !isThinOrWide(*left.next)) continue;
            ++pairs;
            alike += 8 * std::abs(centreColumn(left.next->box) - centreColumn(left.box) - pitch) <= pitch + 4;
        }
    auto& typed = pageLore().typed;
    if (isSettled) {
        typed.pairs += pairs;
        typed.alike += alike;
    }
    if (const LetterGrid& grid = line.front()->line->metrics.grid) typed.pitch = int(std::lround(grid.pitch));
    const bool isTypedPage = 5 * typed.alike >= 4 * typed.pairs; // some grids are chance, too
    if (typed.pairs >= enoughPairs && isTypedPage) typed.pitch = pitch;
    isTyped = isTypedPage && 2 * alike >= pairs && std::abs(pitch - typed.pitch) <= 1 + pitch / 32;
}

// Half a place is that of the figure beside it.
void FigurePlaces::measureOnes(Words line, bool isSettled) {
    std::vector<int> before, behind;
    for (const WordChunk* word : line)
        for (const SChunk& left : chunksOf(*word)) {
            if (!left.next) break;
            const int distance = centreColumn(left.next->box) - centreColumn(left.box);
            if (4 * distance >= 5 * pitch) continue; // there is a mark between them
            if (isReadAs(*left.next, '1') && isWideFigure(&left)) before.push_back(distance - pitch / 2);
            if (isReadAs(left, '1') && isWideFigure(left.next)) behind.push_back(distance - pitch / 2);
        }
    addKnown(before, pageLore().beforeOnes, pitch, isSettled);
    addKnown(behind, pageLore().behindOnes, pitch, isSettled);
    // A side that nothing tells is no wider than the other leaves it.
    const auto sideOf = [&](const std::vector<int>& measured, const std::vector<int>& other) {
        if (!measured.empty()) return medianOf(measured);
        return std::min(pitch / 2, other.empty() ? pitch : pitch - medianOf(other));
    };
    one = {.before = sideOf(before, behind), .behind = sideOf(behind, before)};
}

// The white behind a 1 looks like a blank in "1.5", too.
bool isPointBehindOne(const SChunk& one, const SChunk& point) {
    return isReadAs(one, '1') && isOneOf(".,", firstCharacter(&point)) && beginsWith(point.next, Char::Digit) &&
           5 * (centreColumn(point.next->box) - centreColumn(one.box)) <= 7 * Box_Height(one.box);
}

bool FigurePlaces::areOfOneNumber(const SChunk& left, const SChunk& right) const {
    if (isPointBehindOne(left, right)) return !Eng_IsRulingBetween(left.box, right.box);
    const bool isBehindOne = isReadAs(left, '1'), isBeforeOne = isReadAs(right, '1');
    const bool areLevel = 3 * std::abs(right.box.bottom - left.box.bottom) < Box_Height(left.box);
    if (!one.behind || !(isBehindOne || isBeforeOne) || !areLevel || !beginsWith(&left, Char::Digit) ||
        !beginsWith(&right, Char::Digit) || Eng_IsRulingBetween(left.box, right.box))
        return false;
    const int places = (isBehindOne ? one.behind : pitch / 2) + (isBeforeOne ? one.before : pitch / 2);
    return 5 * (centreColumn(right.box) - centreColumn(left.box) - places) <= pitch;
}

bool FigurePlaces::goOnBehind(const SChunk& figure, const SChunk& mark, const SChunk& next) const {
    return isTyped && beginsWith(&figure, Char::Digit) && beginsWith(&next, Char::Digit) &&
           isMark(char(firstCharacter(&mark))) && !Eng_IsRulingBetween(figure.box, next.box) &&
           5 * (centreColumn(next.box) - centreColumn(figure.box)) <= 11 * pitch;
}

bool FigurePlaces::holdMark(const Box& left, const Box& right) const {
    const int heightHere = std::min(Box_Height(left), Box_Height(right));
    const bool areLarge = 5 * heightHere > 6 * height; // among smaller ones
    const int place = areLarge ? pitch * heightHere / height : pitch;
    // A thin 1 stands in the middle of its place.
    const auto startOf = [&](const Box& figure) {
        return std::min(figure.left, centreColumn(figure) - 9 * place / 20);
    };
    if (5 * (startOf(right) - startOf(left)) <= 6 * place) return false;
    Box white = right;
    white.left = left.right + 1;
    white.right = right.left - 1;
    return 3 * Box_Width(white) < place || !isBlank(white); // but "12 345"
}

NumberMarks FigurePlaces::marksIn(const FirstReading& first, bool isLikely) const {
    const std::string& text = first.text;
    const auto boxOf = [&](size_t i) -> const Box& { return first.letters[i].chunk->box; };
    const auto standsApart = [&](size_t i) {
        return boxOf(i - 1).right < boxOf(i).left && boxOf(i).right < boxOf(i + 1).left;
    };
    NumberMarks marks{.ofThousands = expectedMarkOfThousands(first)};
    for (size_t i = 0; i + 1 < text.size(); ++i) {
        const bool isRead = i + 2 < text.size() && isMark(text[i + 1]);
        const size_t next = isRead ? i + 2 : i + 1;
        if (!areOfNumber(text[i], text[next])) continue;
        const bool isClear = isRead && (isLikely || pageLore().hasOldFigures()) && standsApart(i + 1);
        if (!isClear && !(pitch && holdMark(boxOf(i), boxOf(next)))) continue;
        marks.figures.push_back(int(i));
        marks.missed += !isRead;
    }
    return marks;
}

int NumberMarks::missedBy(std::string_view text, const std::vector<int>& origins) const {
    return int(std::ranges::count_if(figures, [&](int figure) {
        // A figure that was read together with its mark may be the origin of either.
        const size_t place = size_t(std::ranges::find(origins, figure) - origins.begin());
        return std::ranges::none_of(text.substr(std::min(place, text.size()), 2), isMark);
    }));
}

bool NumberMarks::isOddAmongThousands(std::string_view text) const {
    const char mark = markOfThousands(text);
    return mark && ofThousands && mark != ofThousands;
}

void learnThousands(const TextLine& line) {
    for (const WordChunk& word : wordsOf(line)) {
        std::string text;
        for (const SChunk& chunk : chunksOf(word)) text += char(firstCharacter(&chunk));
        if (const char mark = markOfThousands(text); isOneOf(".,", uint8_t(mark))) pageLore().thousands.learn(mark);
    }
}
