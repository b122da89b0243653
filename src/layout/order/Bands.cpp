#include "layout/order/Bands.h"

#include "layout/articles/WeightedMedian.h"
#include "layout/order/Quotations.h"
#include "layout/regions/RegionGeometry.h"

#include <algorithm>
#include <climits>

namespace {

// White rows that are higher part lines.
int gapWithinBand(const LA& la) {
    constexpr float partOfLine = 0.85f;
    std::vector<WeightedValue> pitches;
    for (const LATextRgn* text : la.regions.text)
        if (text->type == TextType::Text)
            pitches.push_back({float(text->height()) / float(text->lineCount), float(text->lineCount)});
    return int(weightedMedian(pitches) * partOfLine);
}

// The running text of the first column is smaller than what stands beside it, and has less than half as much room. How
// far its lines reach says little: those of a list end anywhere.
bool beginWithNotes(const std::vector<TextList>& columns) {
    constexpr int fewestLines = 3, smaller = 95; // percent
    TextList notes, beside;
    for (const TextList& column : columns)
        for (LATextRgn* text : column)
            if (text->isBodyText() && text->lineCount >= fewestLines)
                (&column == &columns.front() ? notes : beside).push_back(text);
    if (notes.empty() || beside.empty()) return false;
    const auto size = [](const TextList& texts) { return std::ranges::max(texts, {}, &LATextRgn::textSize)->textSize; };
    const int room = extentOf(beside).left - extentOf(notes).left;
    return 2 * room < std::ranges::min(beside, {}, &LARgn::width)->width() &&
           size(notes) * 100 <= size(beside) * smaller;
}

// Columns, and articles of several: a ruling amid the texts shows that those above it belong together, as those below.
std::vector<TextList> articlesSideBySide(LA& la, const TextList& texts) {
    constexpr int slack = 20;
    const std::vector<TextList> columns = sideBySide(texts);
    std::vector<TextList> articles;
    for (const TextList& column : columns) {
        const auto joins = [&](const LARulingRgn& ruling) {
            const auto isAmid = [&](const TextList& list) {
                const Box extent = extentOf(list);
                return sharedWidth(extent, ruling) > slack && extent.top < ruling.top && extent.bottom > ruling.bottom;
            };
            return isAmid(articles.back()) && isAmid(column);
        };
        if (articles.empty() || std::ranges::none_of(la.regions.horizontalRulings, joins)) articles.emplace_back();
        articles.back().insert(articles.back().end(), column.begin(), column.end());
    }
    return articles.size() > 1 ? articles : columns;
}

// Nothing stands beside another, at most something narrow.
bool isColumnOfText(const TextList& texts) { return isStack(textsThat(texts, &LATextRgn::isWide)); }

// In reading order
std::vector<TextList> cutIntoBands(LA& la, const TextList& texts, int lineGap) {
    std::vector<TextList> parts = rowsOf(la, texts);
    mergeBands(la, parts, lineGap);
    const bool areColumns = parts.size() == 1;
    if (areColumns) parts = articlesSideBySide(la, texts);
    if (parts.size() < 2) return parts;
    const bool hasNotes = areColumns && beginWithNotes(parts);
    if (hasNotes) std::ranges::rotate(parts, parts.begin() + 1);
    std::vector<TextList> bands;
    bool wasColumn = false;
    for (const TextList& part : parts) {
        const bool isColumn = areColumns && isColumnOfText(part);
        if (isColumn && wasColumn && !(hasNotes && &part == &parts.back())) {
            bands.back().insert(bands.back().end(), part.begin(), part.end());
        } else if (isColumn) {
            bands.push_back(part);
        } else {
            const std::vector<TextList> pieces = cutIntoBands(la, part, lineGap);
            bands.insert(bands.end(), pieces.begin(), pieces.end());
        }
        wasColumn = isColumn;
    }
    return bands;
}

} // namespace

void findBands(LA& la) {
    TextList texts, atMargin;
    std::vector<std::pair<LATextRgn*, const LATextRgn*>> others; // go with the band of a text
    for (LATextRgn* text : la.regions.text) {
        text->band = -1;
        if (!text->standsInBand()) continue;
        if (const LATextRgn* around = textAroundQuotation(la, *text)) {
            others.push_back({text, around});
            text->setTextType(TextType::Inset);
            text->inset.isStrong = true;
        } else if (const TextList numbered = numberedBy(la.regions.text, *text); !numbered.empty()) {
            others.push_back({text, numbered.front()});
        } else if (text->atRightMargin && text->width() < 2 * text->height()) {
            atMargin.push_back(text);
        } else {
            texts.push_back(text);
        }
    }
    la.bandCount = 0;
    if (la.regions.body().empty()) return;
    for (const TextList& band : cutIntoBands(la, texts, gapWithinBand(la))) {
        for (LATextRgn* text : band) text->band = la.bandCount;
        ++la.bandCount;
    }
    for (const auto& [other, text] : others) other->band = text->band;
    // Up the right margin may stand where the page comes from. It goes with the first band that reaches as far down.
    for (LATextRgn* note : atMargin) {
        note->band = la.bandCount - 1;
        for (const LATextRgn* text : texts)
            if (text->bottom >= note->bottom) note->band = std::min(note->band, text->band);
    }
}
