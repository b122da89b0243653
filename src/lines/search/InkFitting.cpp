#include "lines/search/InkFitting.h"

#include "text/Ranges.h"
#include "text/ReadingList.h"

#include <algorithm>
#include <bit>
#include <climits>

namespace {

constexpr int overhang = 8; // columns that a letter may reach over the word's end

bool step(std::string_view text, LexCursor& cursor) {
    return std::ranges::all_of(text, [&](char letter) { return Lex_StepChar(uint8_t(letter), cursor); });
}

}

bool isInLexicon(const LexCursor& lexicon, std::string_view text) {
    LexCursor cursor = lexicon;
    return step(text, cursor) && Lex_WordCategories(cursor);
}

InkFitting::InkFitting(const LetterPictures& known, const InkColumns& ink, const SChunk* first, const SChunk* end)
    : word(ink), inkBefore{0} {
    for (const uint64_t column : word.columns) inkBefore.push_back(inkBefore.back() + std::popcount(column));
    inkBefore.resize(inkBefore.size() + overhang, inkBefore.back());
    for (const LetterPicture& picture : known.all())
        if (picture.scale == word.scale)
            pictures[picture.code].push_back({&picture, std::vector<int>(word.columns.size(), -1)});

    for (const SChunk* chunk = first; chunk != end; chunk = chunk->next) {
        const int start = word.columnAt(chunk->box.left), after = word.columnAt(chunk->box.right) + 1;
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

// Calls use(Placed) for all ways in which the letter may stand behind what ends at the column.
template<class Use> void InkFitting::place(uint8_t code, int from, Use use) {
    const int width = word.width();
    int next = from; // ink
    while (next < width && !word.columns[size_t(next)]) ++next;
    const int first = next > from ? next - 1 : std::max(from - 2, 0), last = std::min(next + 1, width - 1);
    for (int start = first; start <= last; ++start) {
        const int skipped = start > next ? inkBefore[size_t(start)] - inkBefore[size_t(next)] : 0;
        for (const OwnReading& own : ownReadings)
            if (own.code == code && own.start == start && own.end > from) use(Placed{own.end, own.misfit + skipped});
        for (Picture& picture : pictures[code]) {
            const int end = start + picture.letter->width();
            if (end <= from || end >= int(inkBefore.size())) continue;
            int& misfit = picture.misfits[size_t(start)];
            if (misfit < 0) misfit = picture.letter->misfit(word, start);
            use(Placed{end, misfit + skipped});
        }
    }
}

std::optional<int> InkFitting::misfitOf(std::string_view text) {
    std::vector<int> least(inkBefore.size(), INT_MAX);
    least[0] = 0;
    for (const char letter : text) {
        std::vector<int> next(least.size(), INT_MAX);
        for (int from = 0; from < int(least.size()); ++from) {
            if (least[size_t(from)] == INT_MAX) continue;
            place(uint8_t(letter), from, [&](const Placed& placed) {
                int& known = next[size_t(placed.end)];
                known = std::min(known, least[size_t(from)] + placed.misfit);
            });
        }
        least = std::move(next);
    }
    int best = INT_MAX;
    for (int end = 0; end < int(least.size()); ++end)
        if (least[size_t(end)] != INT_MAX) best = std::min(best, least[size_t(end)] + missed(end));
    return best == INT_MAX ? std::nullopt : std::optional(best);
}

InkFitting::Found InkFitting::findWord(const LexCursor& lexicon, const OtherHalves& halves, int limit) {
    constexpr size_t most = 25;
    Found found{{}, limit};
    LexCursor start = lexicon;
    if (!step(halves.before, start)) return found;
    for (const bool inCapitals : {false, true}) {
        const int fewestLetters = inCapitals ? 6 : 3; // short ones are abbreviations that no lexicon knows
        beginnings.assign(inkBefore.size(), {});
        beginnings[0].push_back({start, 0, 0, 0, 0, 0});
        for (int end = 0; end < int(beginnings.size()); ++end) {
            std::vector<Beginning>& list = beginnings[size_t(end)];
            std::ranges::stable_sort(list, {}, &Beginning::misfit);
            if (list.size() > most) list.resize(most);
            for (int i = 0; i < int(list.size()) && list[size_t(i)].misfit < found.misfit; ++i) {
                const Beginning& word = list[size_t(i)];
                if (word.letters >= fewestLetters && word.misfit + missed(end) < found.misfit &&
                    isInLexicon(word.cursor, halves.after))
                    found = {spelt(end, i), word.misfit + missed(end)};
                extend(end, i, inCapitals, found.misfit);
            }
        }
    }
    return found;
}

void InkFitting::extend(int end, int index, bool inCapitals, int limit) {
    const Beginning before = beginnings[size_t(end)][size_t(index)];
    for (const uint8_t code : letters) {
        const bool isCapital = Lang_CharHasFlags(code, Char::Capital);
        if (isCapital != inCapitals && (before.letters > 0 || !isCapital)) continue;
        LexCursor cursor = before.cursor;
        if (!Lex_StepChar(code, cursor)) continue;
        place(code, end, [&](const Placed& placed) {
            const int misfit = before.misfit + placed.misfit;
            // A good word fits well from the start.
            if (misfit >= limit || 3 * misfit > inkBefore[size_t(placed.end)] + limit) return;
            std::vector<Beginning>& list = beginnings[size_t(placed.end)];
            const Beginning next{cursor, misfit, before.letters + 1, code, index, end};
            const auto same = std::ranges::find_if(list, [&](const Beginning& other) {
                return other.cursor.position == cursor.position && other.code == code;
            });
            if (same == list.end())
                list.push_back(next);
            else if (misfit < same->misfit)
                *same = next;
        });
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
