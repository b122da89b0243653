#include "bridge/PageDelivery.h"
#include "bridge/PageLanguages.h"
#include "bridge/SidewaysWords.h"
#include "bridge/UprightPage.h"
#include "control/EngineApi.h"
#include "engine/ObjectTable.h"
#include "engine/PageGeometry.h"
#include "engine/Parameters.h"
#include "format/LineWalkers.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "imaging/scaling/BitmapTurning.h"

#include <algorithm>
#include <climits>
#include <string_view>
#include <utility>

using hostara::BitImage;

namespace {

enum class LinesRun { Up, Down };

// The lines below each other, level
struct LevelPage {
    BitImage image;
    std::vector<Box> places;
};

LevelPage levelPage(const Bitmap& page, const std::vector<Box>& lines, LinesRun direction) {
    const int rim = Eng_Page().yDpi / 4;
    LevelPage level;
    int width = 0, y = rim;
    for (const Box& line : lines) {
        const int height = Box_Width(line);
        level.places.push_back({.left = rim, .top = y, .right = rim + Box_Height(line) - 1, .bottom = y + height - 1});
        width = std::max(width, Box_Height(line) + 2 * rim);
        y += 2 * height;
    }
    Bitmap print = Bm_Create(width, y + rim);
    for (size_t i = 0; i < lines.size(); ++i) {
        const Bitmap line = partOf(page, lines[i]),
                     turned = direction == LinesRun::Up ? Bm_RotateOrtho1(line) : Bm_RotateOrtho2(line);
        Bm_CopyRect(turned, wholeOf(turned), print, {level.places[i].left, level.places[i].top});
    }
    level.image = toHost(print, Eng_Page().xDpi, Eng_Page().yDpi);
    return level;
}

void blankLine(LevelPage& level, size_t line) {
    const Box& place = level.places[line];
    BitImage& image = level.image;
    const auto rows = image.rows.begin();
    std::fill(rows + ptrdiff_t(place.top) * image.bytesPerRow, rows + ptrdiff_t(place.bottom + 1) * image.bytesPerRow,
              0);
}

// From the level page to the place on the page
Box placeOf(const Box& letter, const Box& level, const Box& line, LinesRun direction) {
    const Box part = movedBy(letter, -level.left, -level.top);
    if (direction == LinesRun::Up)
        return {.left = line.left + part.top,
                .top = line.bottom - part.right,
                .right = line.left + part.bottom,
                .bottom = line.bottom - part.left};
    return {.left = line.right - part.bottom,
            .top = line.top + part.left,
            .right = line.right - part.top,
            .bottom = line.top + part.right};
}

using WordsOfLine = std::vector<InsertedWord>;

std::vector<WordsOfLine> readLines(const LevelPage& level, const std::vector<Box>& lines, LinesRun direction) {
    std::vector<WordsOfLine> read(lines.size());
    if (!giveImage(level.image)) return read;
    setLanguagesOfZones();
    const bool isRead =
        D_PrepareRecognize(ReadingMode::ByResolution) >= 0 && D_Recognize({}, LearntLetters::Forgotten) >= 0;
    if (!isRead) return read;
    for (const TextBlockRecord* block = Out_PageModel().blocks.first; block; block = block->next)
        for (const PageLine* line = Fa_FirstLine(block); line; line = Fa_NextLine(line)) {
            LineWord part = firstWordOf(*line);
            do {
                if (part.lastChar < part.firstChar) continue;
                InsertedWord word;
                word.letters.assign(block->chars.begin() + part.firstChar, block->chars.begin() + part.lastChar + 1);
                word.confidence = valuesOf(part, *line).confidence;
                const int row = centreRow(word.letters.front().box);
                const auto place = std::ranges::find_if(
                    level.places, [&](const Box& box) { return box.top <= row && row <= box.bottom; });
                if (place == level.places.end()) continue;
                const size_t index = size_t(place - level.places.begin());
                for (PageChar& letter : word.letters) {
                    letter.box = placeOf(letter.box, *place, lines[index], direction);
                    Box_Union(word.box, letter.box);
                }
                read[index].push_back(std::move(word));
            } while (moveToNextWord(*line, part));
        }
    D_DeleteRegions(allRegions);
    D_EndPage();
    return read;
}

int countLetters(const WordsOfLine& words) {
    size_t letters = 0;
    for (const InsertedWord& word : words) letters += word.letters.size();
    return int(letters);
}

int meanConfidence(const WordsOfLine& words) {
    int sum = 0;
    for (const InsertedWord& word : words)
        for (const PageChar& letter : word.letters) sum += letter.confidence;
    return words.empty() ? 0 : sum / countLetters(words);
}

// The smallest text or table that it reaches into, by half a letter or more. 0: there is none
int regionOf(const Box& text) {
    int best = 0;
    const auto size = [](int handle) {
        const Box& box = Obj_At(handle)->outline.box;
        return int64_t(Box_Width(box)) * Box_Height(box);
    };
    for (const int handle : Obj_Handles(Select::ZonesInOrder))
        if (const Box& box = Obj_At(handle)->outline.box;
            Obj_At(handle)->type != ObjectType::Chained && 2 * sharedRows(text, box) > Box_Width(text) &&
            2 * sharedColumns(text, box) > Box_Width(text) && (!best || size(handle) < size(best)))
            best = handle;
    return best;
}

// Raised marks of notes behind the words are too small to be read.
void dropUnreadEnds(WordsOfLine& words) {
    constexpr int least = 400;
    const int letters = countLetters(words);
    for (InsertedWord& word : words)
        while (!word.letters.empty() && std::min(word.letters.back().confidence, meanConfidence({word})) < least)
            word.letters.pop_back();
    std::erase_if(words, [](const InsertedWord& word) { return word.letters.empty(); });
    if (2 * countLetters(words) <= letters) words.clear();
}

bool areSideBySide(const Box& zone, const Box& text, int apart) {
    return 2 * sharedRows(zone, text) > Box_Height(text) && -sharedColumns(zone, text) < apart;
}

constexpr int leastConfidence = 650; // of 1000

// A column of zeros in close lines reads well on its side, too, and few letters may look like others.
bool areOnTheirSide(const WordsOfLine& words) {
    constexpr int likely = 800, fewest = 3, few = 8;
    constexpr std::string_view alikeOnTheirSide = "0Oo+xX*-1lI|NZz.,:";
    int letters = 0;
    for (const InsertedWord& word : words)
        for (const PageChar& letter : word.letters)
            letters += alikeOnTheirSide.find(char(letter.code)) == alikeOnTheirSide.npos;
    return letters >= fewest && meanConfidence(words) >= (countLetters(words) < few ? likely : leastConfidence);
}

// The line and those close by: a head may have two.
Box textAround(const Box& line, const std::vector<Box>& lines) {
    const auto belongs = [&](const Box& text, const Box& other) {
        return !Box_Contains(text, other) && 2 * sharedRows(text, other) > Box_Height(other) &&
               -sharedColumns(text, other) < std::max(Box_Width(line), Box_Width(other));
    };
    Box text = line;
    const auto next = [&] {
        return std::ranges::find_if(lines, [&](const Box& other) { return belongs(text, other); });
    };
    for (auto other = next(); other != lines.end(); other = next()) Box_Union(text, *other);
    return text;
}

// "Downloaded from ...", beside all that the page tells
bool isStampOnMargin(const Box& text) {
    Box print;
    for (const int handle : Obj_Handles(Select::ZonesInOrder)) Box_Union(print, Obj_At(handle)->outline.box);
    return 3 * Box_Height(text) > Eng_Page().height && sharedColumns(text, print) < 0;
}

// Titles stand above what they tell about, or on its left.
int orderBesideNearest(const Box& text) {
    int nearest = INT_MAX, order = 1;
    for (const int handle : Obj_Handles(Select::ZonesInOrder)) {
        const Box& box = Obj_At(handle)->outline.box;
        const int distance = std::max(0, -sharedRows(text, box)) + std::max(0, -sharedColumns(text, box));
        if (Obj_At(handle)->type == ObjectType::Chained || distance >= nearest) continue;
        nearest = distance;
        const bool isBefore = text.left < box.left || text.bottom < centreRow(box);
        order = Obj_At(handle)->order + !isBefore;
    }
    return order;
}

int orderOf(int region) { return region ? Obj_At(region)->order : 0; }

// Heads of columns stand side by side and make one line, of the last region that they reach: long ones may begin beside
// what stands above the table.
void alignHeads(std::vector<InsertedWord>& words) {
    const auto joins = [](InsertedWord& word, const InsertedWord& other) {
        if (!areSideBySide(other.text, word.text, Eng_Page().xDpi)) return false;
        const int top = std::min(word.text.top, other.text.top), bottom = std::max(word.text.bottom, other.text.bottom),
                  region = orderOf(other.region) > orderOf(word.region) ? other.region : word.region;
        const bool changes = top < word.text.top || bottom > word.text.bottom || region != word.region;
        word.text.top = top;
        word.text.bottom = bottom;
        word.region = region;
        return changes;
    };
    for (bool changes = true; changes;) {
        changes = false;
        for (InsertedWord& word : words)
            for (const InsertedWord& other : words) changes |= joins(word, other);
    }
}

}

std::vector<InsertedWord> readSidewaysWords(const Bitmap& page, std::vector<Box>& lines) {
    constexpr int sure = 850;
    const LevelPage up = levelPage(page, lines, LinesRun::Up);
    LevelPage down = levelPage(page, lines, LinesRun::Down);
    // Numbers of an axis and heads of columns stand alike, and together they are enough to tell.
    const auto wordsBeside = [&](size_t line, const std::vector<WordsOfLine>& read) {
        WordsOfLine words;
        for (size_t i = 0; i < lines.size(); ++i)
            if (areSideBySide(lines[i], lines[line], up.image.xDpi))
                words.insert(words.end(), read[i].begin(), read[i].end());
        return words;
    };
    const std::vector<WordsOfLine> readUp = readLines(up, lines, LinesRun::Up);
    std::vector<size_t> doubtful;
    for (size_t i = 0; i < lines.size(); ++i)
        if (meanConfidence(wordsBeside(i, readUp)) >= sure)
            blankLine(down, i);
        else
            doubtful.push_back(i);
    std::vector<WordsOfLine> read = readUp;
    std::vector<int> places; // the first line of a text that runs down is on its right
    for (const Box& line : lines) places.push_back(line.left);
    if (!doubtful.empty()) {
        const std::vector<WordsOfLine> readDown = readLines(down, lines, LinesRun::Down);
        for (const size_t i : doubtful) {
            if (meanConfidence(wordsBeside(i, readDown)) <= meanConfidence(wordsBeside(i, readUp))) continue;
            read[i] = readDown[i];
            places[i] = -lines[i].right;
        }
    }
    for (WordsOfLine& words : read) dropUnreadEnds(words);
    std::vector<size_t> order;
    for (size_t i = 0; i < lines.size(); ++i)
        if (meanConfidence(read[i]) >= leastConfidence && areOnTheirSide(wordsBeside(i, read))) order.push_back(i);
    std::ranges::stable_sort(order, {}, [&](size_t i) { return places[i]; });
    std::vector<Box> sureLines;
    for (const size_t i : order) sureLines.push_back(lines[i]);
    std::vector<InsertedWord> words;
    for (const size_t i : order)
        for (InsertedWord& word : read[i]) {
            word.text = textAround(lines[i], sureLines);
            words.push_back(std::move(word));
        }
    lines = std::move(sureLines);
    return words;
}

void findRegionsOf(std::vector<InsertedWord>& words) {
    std::erase_if(words, [](const InsertedWord& word) { return isStampOnMargin(word.text); });
    for (InsertedWord& word : words) word.region = regionOf(word.text);
    alignHeads(words);
    for (InsertedWord& word : words) {
        if (word.region) continue;
        Box zone = word.text; // with those beside it, as the heads of a table
        for (const InsertedWord& other : words)
            if (!other.region && areSideBySide(zone, other.text, Eng_Page().xDpi)) Box_Union(zone, other.text);
        const int handle = addZone({zone}, orderBesideNearest(zone));
        for (InsertedWord& other : words)
            if (!other.region && Box_Contains(zone, other.text)) other.region = handle;
    }
}
