/*
 * Finds how few pixels differ when given text, or a word of the lexicon, is laid over the ink. The
 * constructor gathers what can be placed; findPlaces then tells where one letter can end when it
 * stands behind a given column. misfitOf and findWord both build on it from left to right, keeping
 * the lowest costs by end column, and add the ink that is left uncovered at the end. places and
 * placeAt are scratch space that each findPlaces call reuses.
 */
#include "lines/search/InkFitting.h"

#include "imaging/bitmap/BitCounts.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"

#include <algorithm>
#include <climits>
#include <utility>

namespace {

constexpr int overhang = 8;       // columns that a letter may reach over the word's end
constexpr int deepestOverlap = 4; // columns that letters which touch may share

bool isCapital(uint8_t code) { return Lang_CharHasFlags(code, Char::Capital); }

}

InkFitting::InkFitting(const LetterPictures& known, const InkColumns& ink, const SChunk* first, const SChunk* end)
    : word(ink), inkBefore{0} {
    // Columns with 3, 5 and 0 pixels give 0, 3, 8, 8. The total is then repeated, so that a letter
    // may end up to eight columns beyond the ink with nothing missed.
    for (const uint64_t column : word.columns) inkBefore.push_back(inkBefore.back() + countPixels(column));
    inkBefore.resize(inkBefore.size() + overhang, inkBefore.back());
    placeAt.assign(inkBefore.size(), -1);
    for (const LetterPicture& picture : known.all())
        if (picture.scale == word.scale)
            pictures[picture.code].push_back({&picture, std::vector<int>(word.columns.size(), -1)});

    for (const SChunk* chunk = first; chunk != end; chunk = chunk->next) {
        const int start = word.columnAt(chunk->box.left), after = word.columnAt(chunk->box.right) + 1;
        // A chunk's own reading costs a share of its ink that grows as the score falls: of 50
        // pixels, 6 at a score of 1000 and 21 at 700.
        const int pixels = inkBefore[size_t(after)] - inkBefore[size_t(start)];
        for (const Guess& reading : readingsOf(*chunk))
            if (isOneCharacter(reading) && pictures[reading.name[0]].empty())
                ownReadings.push_back(
                    {reading.name[0], start, after, pixels * (1120 - std::min(reading.score, 1000)) / 1000});
    }
    for (int code = 1; code < 256; ++code) {
        const bool isOwn = std::ranges::find(ownReadings, code, &OwnReading::code) != ownReadings.end();
        if (Lang_CharHasFlags(code, Char::Letter) && (isOwn || !pictures[size_t(code)].empty()))
            letters.push_back(uint8_t(code));
    }
}

// The ways in which the letter may stand behind what ends at the column, the best one for each end.
void InkFitting::findPlaces(uint8_t code, int from) {
    places.clear();
    const auto add = [&](int end, int misfit) {
        int& place = placeAt[size_t(end)];
        if (place < 0) {
            place = int(places.size());
            places.push_back({end, misfit});
        } else {
            places[size_t(place)].misfit = std::min(places[size_t(place)].misfit, misfit);
        }
    };
    const int width = word.width();
    int next = from; // ink
    while (next < width && !word.columns[size_t(next)]) ++next;
    // With ink right at column 10 the letter may start from 6 to 11; if the ink only comes at 13,
    // from 12 to 14.
    const int first = next > from ? next - 1 : std::max(from - deepestOverlap, 0), last = std::min(next + 1, width - 1);
    for (int start = first; start <= last; ++start) {
        const int skipped = start > next ? inkBefore[size_t(start)] - inkBefore[size_t(next)] : 0;
        for (const OwnReading& own : ownReadings)
            if (own.code == code && own.start == start && own.end > from) add(own.end, own.misfit + skipped);
        for (Picture& picture : pictures[code]) {
            const int end = start + picture.letter->width();
            // Each letter has to end farther right than the one before, or findWord would add to
            // lists it has already gone through.
            if (end <= from || end >= int(inkBefore.size())) continue;
            int& misfit = picture.misfits[size_t(start)];
            // Measured once for each picture and start, whatever letter stands before.
            if (misfit < 0) misfit = picture.letter->misfit(word, start);
            add(end, misfit + skipped);
        }
    }
    // The next call counts on finding -1 everywhere, and only these entries were changed.
    for (const Placed& placed : places) placeAt[size_t(placed.end)] = -1;
}

std::optional<int> InkFitting::misfitOf(std::string_view text) {
    std::vector<int> least(inkBefore.size(), INT_MAX);
    // Empty text therefore costs all of the ink.
    least[0] = 0;
    for (const char letter : text) {
        std::vector<int> next(least.size(), INT_MAX);
        for (int from = 0; from < int(least.size()); ++from) {
            if (least[size_t(from)] == INT_MAX) continue;
            findPlaces(uint8_t(letter), from);
            for (const Placed& placed : places) {
                int& known = next[size_t(placed.end)];
                known = std::min(known, least[size_t(from)] + placed.misfit);
            }
        }
        // A fresh list for each letter makes sure that every letter of the text is used once.
        least = std::move(next);
    }
    int best = INT_MAX;
    for (int end = 0; end < int(least.size()); ++end)
        if (least[size_t(end)] != INT_MAX) best = std::min(best, least[size_t(end)] + missed(end));
    return best == INT_MAX ? std::nullopt : std::optional(best);
}

void InkFitting::keep(const Beginning& next, std::vector<Beginning>& list) {
    constexpr size_t most = 25;
    Beginning* worst = nullptr;
    for (Beginning& other : list) {
        // Beginnings at the same place in the lexicon with the same last letter can go on in the
        // same ways, so the cheaper one is enough.
        if (other.cursor.position == next.cursor.position && other.code == next.code) {
            if (next.misfit < other.misfit) other = next;
            return;
        }
        if (!worst || other.misfit > worst->misfit) worst = &other;
    }
    if (list.size() < most)
        list.push_back(next);
    else if (next.misfit < worst->misfit)
        *worst = next;
}

InkFitting::Found InkFitting::findWord(const LexCursor& lexicon, const OtherHalves& halves, bool inCapitals,
                                       int limit) {
    Found found{{}, limit};
    LexCursor start = lexicon;
    if (!Lex_StepText(halves.before, start)) return found;
    const int fewestLetters = inCapitals ? 6 : 2; // short ones are abbreviations that no lexicon knows
    beginnings.assign(inkBefore.size(), {});
    beginnings[0].push_back({start, 0, 0, 0, 0, 0});
    for (int end = 0; end < int(beginnings.size()); ++end) {
        std::vector<Beginning>& list = beginnings[size_t(end)];
        // Sorted before anything refers to an entry by its index, and unchanged afterwards, as
        // spelt follows these indexes back. extend also relies on the order to stop at the limit.
        std::ranges::stable_sort(list, {}, &Beginning::misfit);
        for (int i = 0; i < int(list.size()); ++i) {
            const Beginning& word = list[size_t(i)];
            const int misfit = word.misfit + missed(end);
            if (word.letters >= fewestLetters && misfit < found.misfit && Lex_IsWord(halves.after, word.cursor))
                found = {spelt(end, i), misfit};
        }
        for (const uint8_t code : letters)
            if (isCapital(code) == inCapitals || (end == 0 && isCapital(code))) extend(code, end, found.misfit);
    }
    return found;
}

// Puts the letter behind all beginnings that end at the column.
void InkFitting::extend(uint8_t code, int end, int limit) {
    const int slack = ink() / 4;
    bool isPlaced = false;
    const std::vector<Beginning>& list = beginnings[size_t(end)];
    for (int i = 0; i < int(list.size()) && list[size_t(i)].misfit < limit; ++i) {
        const Beginning& before = list[size_t(i)];
        LexCursor cursor = before.cursor;
        if (!Lex_StepChar(code, cursor)) continue;
        // The places depend on letter and column only, so one search serves all beginnings here.
        if (!std::exchange(isPlaced, true)) findPlaces(code, end);
        for (const Placed& placed : places) {
            const int misfit = before.misfit + placed.misfit;
            // A good word fits well from the start.
            const int64_t bound = int64_t(limit) * (inkBefore[size_t(placed.end)] + slack);
            // With 400 pixels of ink and a limit of 80, a beginning that covers 100 may differ in
            // up to 40: 80 * (100 + 100) / 400.
            if (misfit < limit && int64_t(misfit) * ink() <= bound)
                keep({cursor, misfit, before.letters + 1, code, i, end}, beginnings[size_t(placed.end)]);
        }
    }
}

std::string InkFitting::spelt(int end, int index) const {
    std::string text;
    while (end > 0) {
        const Beginning& last = beginnings[size_t(end)][size_t(index)];
        text += char(last.code);
        end = last.beforeEnd;
        index = last.before;
    }
    std::ranges::reverse(text);
    return text;
}
