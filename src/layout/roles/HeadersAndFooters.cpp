/*
 * Finds short texts at the head and foot of the page, gives them their types, and joins them.
 * findHeadersAndFooters tests texts singly, then keepOneLine turns back those that miss the line
 * found by headerLine or footerLine. joinHeaderFooterPieces works by the thirds that
 * setHeaderFooterPositions stores, so that has to run first, while joinHeaderFooterRuns goes from
 * left to right without them. headersFootersToText takes the types back.
 */
#include "layout/order/VerticalNeighbours.h"
#include "layout/regions/RegionGeometry.h"
#include "layout/regions/RegionJoining.h"
#include "layout/roles/RegionRoles.h"

#include <algorithm>
#include <cstdlib>
#include <limits>

namespace {

constexpr int mostHeight = 71, sameLine = 35;

// Part of the page's typical text size, in percent of five times the mean.
bool isSmallText(const LA& la, const LATextRgn& text, int percent) {
    // The limit is rounded: 24 percent of 200 is 48.
    return text.textSize <= (la.stats.typicalTextSize() * percent + 50) / 100;
}

// The first and last lines of a column have the next column beside them.
bool isBesideColumn(const LA& la, const LATextRgn& text) {
    constexpr int fewestLines = 4;
    // A text does not find itself here, because the callers admit two lines at most and the other
    // must have four.
    return text.isWide && std::ranges::any_of(la.regions.text, [&](const LATextRgn* other) {
               return other->isWide && other->lineCount >= fewestLines && sharedHeight(*other, text) > 0;
           });
}

// More than a line's height of white is above it and below it.
bool standsApart(const LA& la, const LATextRgn& text) {
    const auto isClose = [&](const LATextRgn& above, const LATextRgn& below) {
        // A line's height is the text's height shared among its lines, so two lines in 60 rows
        // need more than 30 rows of white.
        return below.top - above.bottom <= text.height() / text.lineCount && isBelowNeighbour(above, below);
    };
    return !isBesideColumn(la, text) && std::ranges::none_of(la.regions.text, [&](const LATextRgn* other) {
        return isClose(*other, text) || isClose(text, *other);
    });
}

bool mayBeHeader(const LA& la, const LATextRgn& text) {
    constexpr int headOfPage = 254;
    // standsApart walks the page's texts, so the cheap tests come before it.
    return text.height() <= mostHeight && text.links.above.empty() && text.lineCount == 1 &&
           text.top - la.stats.contentTop() <= headOfPage && isSmallText(la, text, 24) && standsApart(la, text);
}

// As its caption does
bool followsPicture(LA& la, const LATextRgn& text) {
    return std::ranges::any_of(la.regions.pictures(), [&](const LAPicRgn& picture) {
        return text.top - picture.bottom <= text.height() / text.lineCount && isBelowNeighbour(picture, text);
    });
}

const LATextRgn* nextAbove(const LATextRgn& text) {
    // Of the texts above, the one that ends lowest is nearest. Null means that nothing is above.
    const auto lowest = std::ranges::max_element(text.links.above, {}, &LATextRgn::bottom);
    return lowest == text.links.above.end() ? nullptr : *lowest;
}

// It begins where its column does, and the white above it is that between other paragraphs.
bool isLastParagraph(const LATextRgn& text) {
    constexpr int slack = 5;
    const LATextRgn* lower = nextAbove(text);
    if (!lower || !text.isWide || std::abs(text.left - lower->left) > slack) return false;
    const int white = text.top - lower->bottom;
    // Goes up the column text by text until one gap matches: with 20 rows of white above the text,
    // a gap of 23 higher up makes it a paragraph like the others. Gaps above narrow texts are
    // passed over, but the walk goes on beyond them.
    while (const LATextRgn* upper = nextAbove(*lower)) {
        if (lower->isWide && std::abs(lower->top - upper->bottom - white) <= slack) return true;
        lower = upper;
    }
    return false;
}

bool mayBeFooter(LA& la, const LATextRgn& text) {
    // Footers may be larger than headers and have two lines, which lets in captions and short last
    // paragraphs; the last two tests keep these out.
    return text.height() <= mostHeight && text.links.below.empty() && text.lineCount <= 2 &&
           isSmallText(la, text, 35) && standsApart(la, text) && !followsPicture(la, text) && !isLastParagraph(text);
}

TextList textsOfType(const LA& la, TextType type) {
    return textsThat(la.regions.text, [&](const LATextRgn* text) { return text->type == type; });
}

// Where the first header stands, or just above the other text.
int headerLine(const LA& la) {
    // The start value leaves room for the caller to add sameLine without overflow when the page
    // has no text to lower it.
    int line = std::numeric_limits<int>::max() - sameLine;
    // Other text sets the line sameLine above its top: body text from row 60 gives 25, so a header
    // must start before row 60. Time stamps have no say.
    for (const LATextRgn* text : la.regions.text)
        if (text->type == TextType::Header)
            line = std::min(line, text->top);
        else if (text->type != TextType::TimeStamp)
            line = std::min(line, std::max(text->top - sameLine, 0));
    return line;
}

// Where the lowest text ends, or clearly below the second lowest block.
int footerLine(const LA& la) {
    constexpr int blockHeight = 114, belowBlocks = 71;
    int lowest = 0, lowestBlock = 0, secondBlock = 0;
    for (const LATextRgn* text : la.regions.text) {
        if (text->type == TextType::TimeStamp) continue;
        lowest = std::max(lowest, text->bottom);
        if (text->type == TextType::Footer || text->height() < blockHeight) continue;
        // The second block is updated first, as it needs the old value of the lowest one. Two
        // columns that both end at 900 give 971, so a text ending at 920 is no footer: it would
        // have to reach 936. With a single block this stays 0.
        secondBlock = std::max(secondBlock, std::min(lowestBlock, text->bottom + belowBlocks));
        lowestBlock = std::max(lowestBlock, text->bottom + belowBlocks);
    }
    return std::max(lowest, secondBlock);
}

// Only one line of texts of about one height is left.
void keepOneLine(const LA& la, TextType type, auto isOnLine) {
    TextList kept;
    for (LATextRgn* text : textsOfType(la, type)) {
        if (isOnLine(*text))
            kept.push_back(text);
        else
            text->setTextType(TextType::Text);
    }
    if (kept.empty()) return;
    // The lowest text sets the measure: beside one 20 high, 40 may stay and 45 becomes text again.
    const int lowestHeight = (*std::ranges::min_element(kept, {}, &LATextRgn::height))->height();
    for (LATextRgn* text : kept)
        if (text->height() > 2 * lowestHeight) text->setTextType(TextType::Text);
}

void joinInto(LA& la, const TextList& texts) {
    LATextRgn* target = nullptr;
    // After a refusal the refused text becomes the target, so the run goes on from there.
    for (LATextRgn* text : texts)
        if (!target || !joinRegions(la, *target, *text)) target = text;
}

constexpr TextType headerAndFooter[] = {TextType::Header, TextType::Footer};

} // namespace

void findHeadersAndFooters(LA& la) {
    for (LATextRgn* text : la.regions.text)
        if (text->isPlainText() && mayBeHeader(la, *text)) text->setTextType(TextType::Header);
    // The line depends on the types just given, so it can be found only after the whole pass.
    const int headers = headerLine(la);
    keepOneLine(la, TextType::Header, [&](const LATextRgn& text) { return text.top < headers + sameLine; });
    // Headers that were turned back are plain text again and may still become footers.
    for (LATextRgn* text : la.regions.text)
        if (text->isPlainText() && mayBeFooter(la, *text)) text->setTextType(TextType::Footer);
    const int footers = footerLine(la);
    keepOneLine(la, TextType::Footer, [&](const LATextRgn& text) {
        // A wide text of two lines looks like body text, so it must reach the footer line itself,
        // while others may end up to sameLine above it.
        return text.bottom >= footers - sameLine && (text.lineCount == 1 || !text.isWide || text.bottom >= footers);
    });
}

void setHeaderFooterPositions(LA& la) {
    for (TextType type : headerAndFooter)
        for (LATextRgn* text : textsOfType(la, type)) text->third = la.stats.third(*text);
}

void headersFootersToText(LA& la) {
    for (TextType type : headerAndFooter)
        for (LATextRgn* text : textsOfType(la, type)) text->setTextType(TextType::Text);
}

void joinHeaderFooterRuns(LA& la) {
    for (TextType type : headerAndFooter) {
        joinInto(la, collectRegionsOfType(la, type));
        computeTextStats(la);
    }
}

void joinHeaderFooterPieces(LA& la) {
    for (TextType type : headerAndFooter)
        for (int third = 1; third <= 3; ++third) {
            // A third of 0, from before the positions were set, matches none of the three, and
            // such a text is left unjoined.
            const auto isPiece = [&](const LATextRgn* text) { return text->type == type && text->third == third; };
            joinToFirst(la, fromTop(textsThat(la.regions.text, isPiece)));
        }
    computeTextStats(la);
}

TextList collectRegionsOfType(LA& la, TextType type) {
    TextList texts = textsOfType(la, type);
    const bool fromTop = type == TextType::Caption || type == TextType::Inset;
    std::ranges::stable_sort(texts, {}, [&](const LATextRgn* text) {
        // Rows weigh four times as much as columns: a text 10 rows lower still comes first if it
        // lies more than 40 columns farther left. Equal texts keep their order.
        return fromTop ? 4 * text->verticalSum() + text->horizontalSum() : text->left;
    });
    for (LATextRgn* text : texts) text->orderStart = true;
    return texts;
}
