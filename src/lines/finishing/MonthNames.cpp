#include "lines/finishing/MonthNames.h"

#include "text/Ranges.h"
#include "text/ReadingList.h"

#include <algorithm>
#include <string>
#include <string_view>

bool isMonth(const WordChunk* word) {
    constexpr std::string_view months[] = {"January", "February", "March",     "April",   "May",      "June",
                                           "July",    "August",   "September", "October", "November", "December"};
    constexpr size_t shortest = 3;
    std::string text;
    if (word)
        for (const SChunk& chunk : chunksOf(*word))
            if (beginsWith(&chunk, Char::Letter)) text += nameOf(*chunk.guesses);
    return text.size() >= shortest && std::ranges::any_of(months, [&](auto month) { return month.starts_with(text); });
}
