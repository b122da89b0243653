// Until the layout is analysed: regions are read in the order of the white cuts between them, a white column before a
// white row.

#include "layout/order/ReadingOrder.h"

#include <algorithm>

namespace {

using Side = int Box::*;

// Sorts the texts and gives the place of the widest white between them; the end when there is none.
TextList::iterator widestCut(TextList& texts, Side start, Side end) {
    std::ranges::stable_sort(texts, {}, [start](const LATextRgn* text) { return text->*start; });
    int reached = texts.front()->*end, widest = 0;
    auto cut = texts.end();
    for (auto next = texts.begin() + 1; next != texts.end(); ++next) {
        const int white = (*next)->*start - reached;
        if (white > widest) widest = white, cut = next;
        reached = std::max(reached, (*next)->*end);
    }
    return cut;
}

TextList inOrder(TextList texts) {
    if (texts.size() < 2) return texts;
    auto cut = widestCut(texts, &Box::left, &Box::right);
    if (cut == texts.end()) cut = widestCut(texts, &Box::top, &Box::bottom);
    if (cut == texts.end()) return texts;
    TextList first = inOrder({texts.begin(), cut});
    const TextList rest = inOrder({cut, texts.end()});
    first.insert(first.end(), rest.begin(), rest.end());
    return first;
}

} // namespace

void buildReadingOrder(LA& la) {
    for (LATextRgn* text : inOrder(la.regions.text)) la.regions.appendToOrder(*text);
}
