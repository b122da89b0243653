#include "engine/PageGeometry.h"
#include "lines/fonts/FontStore.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <vector>

namespace {

constexpr int unknownHeight = 30;  // pixels
constexpr int unknownWidth = 2540; // micrometres
constexpr int micrometresPerInch = 25400;

// The page's fonts in order; text fonts end at the first free number.
template<class Use> void forEachFont(int from, Use use) {
    for (int number = from; number < firstTextFont || fontAt(number); ++number)
        if (FontRecord* font = fontAt(number)) use(number, *font);
}

// Heights that nobody has seen follow from those that were.
void completeHeights(FontRecord& font) {
    if (font.capHeight.mean <= 0) {
        if (font.xHeight.mean > 0) {
            font.capHeight.mean = (font.xHeight.mean * 145 + 50) / 100;
        } else {
            if (font.descenderHeight.mean <= 0) addSample(font.descenderHeight, unknownHeight);
            addSample(font.capHeight, font.descenderHeight.mean);
        }
    }
    if (font.xHeight.mean <= 0) font.xHeight.mean = (font.capHeight.mean * 69 + 50) / 100;
    if (font.descenderHeight.mean <= 0) font.descenderHeight.mean = font.capHeight.mean;
}

int sizeInPixels(const FontRecord& font) {
    const int64_t byX = (font.xHeight.sum * 206 + 50) / 100, byCap = (font.capHeight.sum * 145 + 50) / 100;
    return int((byX + byCap) / (font.xHeight.count + font.capHeight.count));
}

int characterWidth(const FontRecord& font) {
    if (majority(font.fixedPitch) > 0 && font.typedPitch.count > 0)
        return font.typedPitch.mean * micrometresPerInch / (64 * Eng_Page().xDpi);
    int count = font.wideWidth.count + font.normalWidth.count;
    int64_t sum = font.wideWidth.sum + (font.normalWidth.sum * 11 + 5) / 10;
    if (count <= 0) {
        count = font.thinWidth.count;
        sum = (font.thinWidth.sum * 18 + 5) / 10;
    }
    if (count <= 0) return unknownWidth;
    const int64_t mean = (sum + count / 2) / count;
    const int width = int((mean * 11 + 5) / 10 * micrometresPerInch / Eng_Page().xDpi);
    return width > 0 ? width : unknownWidth;
}

// The width as measured, in percent of what fonts of this size and kind have.
int widthRatio(const FontRecord& font) {
    const bool isFixed = majority(font.fixedPitch) > 0, isSerif = font.flags & FontFlag::Serif;
    const int wide = isFixed ? 62 : isSerif ? 69 : 59, normal = isFixed ? 54 : isSerif ? 43 : 41;
    const int64_t expected =
        (int64_t(font.wideWidth.count) * wide + int64_t(font.normalWidth.count) * normal) * font.size;
    if (expected <= 0) return 100;
    const int64_t measured = (font.wideWidth.sum + font.normalWidth.sum) * 10000 + expected / 2;
    const float ratio = float(measured) / float(expected) * float(Eng_Page().yDpi) / float(Eng_Page().xDpi);
    return std::clamp(int(ratio), 50, 200);
}

void derive(FontRecord& font) {
    completeHeights(font);
    font.size = sizeInPixels(font);
    font.flags = majority(font.serif) > 0 ? FontFlag::Serif : FontFlag::Sans;
    font.charWidth = characterWidth(font);
    const bool isFixed = majority(font.fixedPitch) > 0;
    font.pitch = isFixed ? (font.charWidth / 2 + micrometresPerInch) / font.charWidth : 0;
    font.widthRatio = widthRatio(font);
    font.flags |= majority(font.italic) > 0 ? FontFlag::Italic : FontFlag::Upright;
    if (isFixed) font.flags |= FontFlag::FixedPitch;
    std::strcpy(font.faceName, isFixed ? "C" : font.flags & FontFlag::Serif ? "T" : "H");
}

void convertToPoints(FontRecord& font) {
    constexpr int smallest = 4, pointsPerInch = 72;
    const int dpi = Eng_Page().yDpi;
    font.size = std::max((std::abs(font.size) * pointsPerInch + dpi / 2) / dpi, smallest);
}

struct Usual {
    int64_t value;
    int letters;
};

// What half of the text's letters don't exceed, so that bold ones don't change it. Headlines have no say in that.
template<class Measure> Usual ofText(Measure measure) {
    constexpr int headlinesPerInch = 4; // 18 points
    std::vector<Usual> fonts;
    int letters = 0;
    forEachFont(1, [&](int, const FontRecord& font) {
        if (headlinesPerInch * font.size >= Eng_Page().yDpi || !font.weight.count) return;
        fonts.push_back({measure(font), font.weight.count});
        letters += font.weight.count;
    });
    std::ranges::sort(fonts, {}, &Usual::value);
    int upToHere = 0;
    for (const Usual& font : fonts)
        if (2 * (upToHere += font.letters) >= letters) return {font.value, letters};
    return {};
}

// In percent. Strokes are measured in whole pixels, and those of few letters may be thick by chance.
int leastLead(const FontRecord& font) {
    constexpr int usual = 17, ofOneLetter = 60;
    return usual + ofOneLetter / std::max(font.weight.count, 1);
}

// Small capitals and old-style figures pass for capitals of a smaller type, but have the strokes of their text.
bool mayBeLowLetters(const FontRecord& font) { return font.capHeight.count > 2 * font.xHeight.count; }

// Bold is what stands out from the text of the page; small type is cut sturdier. Strokes that are thicker by less than
// a pixel may only lie otherwise on the scanner's grid. Only a notice of few words may be bold throughout: its stems
// are thicker than a tenth of the type size.
void findBoldFonts() {
    constexpr int noticeLength = 100 /*letters*/, pixel = 1024, nearlyPixel = 800;
    const int64_t usualSize = ofText([](const FontRecord& font) { return int64_t(font.size); }).value;
    const auto boldnessAt = [&](const FontRecord& font, int64_t size) {
        return 3 * int64_t(pixel) * strokeWidth(font) / (2 * size + std::max<int64_t>(size, usualSize));
    };
    const Usual usual = ofText([&](const FontRecord& font) { return boldnessAt(font, font.size); });
    forEachFont(1, [&](int, FontRecord& font) {
        const int64_t size = mayBeLowLetters(font) ? std::max<int64_t>(font.size, usualSize) : font.size;
        const int64_t boldness = boldnessAt(font, size), lead = boldness - usual.value;
        const bool standsOut =
            100 * lead >= leastLead(font) * usual.value && strokeWidth(font) * lead >= nearlyPixel * boldness;
        const bool isThick = usual.letters < noticeLength && boldness >= pixel * pixel / 10;
        if (usual.letters > 0 && (standsOut || isThick)) font.flags |= FontFlag::Bold;
    });
}

// A typewriter has but one type: a few words that look bolder or slanted were struck harder, or crookedly. A manual may
// have much typescript beside its print.
void levelTypewriting() {
    constexpr int few = 25; // letters; a letterhead has more
    constexpr uint32_t style = FontFlag::Upright | FontFlag::Italic | FontFlag::Bold;
    const FontRecord* main = nullptr;
    forEachFont(firstTextFont, [&](int, const FontRecord& font) {
        if (!main || font.weight.count > main->weight.count) main = &font;
    });
    if (!main || !(main->flags & FontFlag::FixedPitch)) return;
    forEachFont(firstTextFont, [&](int, FontRecord& font) {
        if (font.weight.count < few && majority(font.fixedPitch) >= 0)
            font.flags = (font.flags & ~style) | (main->flags & style);
    });
}

// Few letters are easily misjudged: "answer" has next to no ends that tell sans from serif, and figures stand evenly in
// any type. So they take the face of the page's main type, when size, slant and weight are the same, as do letters that
// disagree among themselves.
void settleDoubtfulFaces() {
    constexpr int rare = 5 /*of the main type's letters, one in so many*/, surelyFixed = 15, many = 100 /*letters*/;
    constexpr uint32_t face = FontFlag::Serif | FontFlag::Sans | FontFlag::FixedPitch;
    forEachFont(firstTextFont, [](int, FontRecord& font) {
        const int lead = std::abs(font.serif.yes - font.serif.no);
        const bool isClear = 2 * lead > font.serif.total;
        if (font.fixedPitch.yes >= surelyFixed || (isClear && lead >= many)) return;
        const FontRecord* main = &font;
        forEachFont(firstTextFont, [&](int, const FontRecord& other) {
            const bool isAlike = std::abs(other.size - font.size) <= 1 && !((other.flags ^ font.flags) & ~face);
            if (isAlike && other.serif.total > main->serif.total) main = &other;
        });
        if (main == &font || (isClear && main->serif.total < rare * font.serif.total)) return;
        font.flags = (font.flags & ~face) | (main->flags & face);
        font.pitch = main->pitch;
        font.widthRatio = main->widthRatio;
        std::strcpy(font.faceName, main->faceName);
    });
}

void findBaseFonts() {
    forEachFont(firstTextFont, [](int number, FontRecord& font) {
        if (font.baseFont >= 1) return;
        font.baseFont = number;
        forEachFont(number + 1, [&](int, FontRecord& other) {
            if (other.baseFont < 1 && other.size == font.size && other.flags == font.flags) other.baseFont = number;
        });
    });
}

} // namespace

void prepareFonts() {
    forEachFont(1, [](int, FontRecord& font) { derive(font); });
    findBoldFonts();
    forEachFont(1, [](int, FontRecord& font) { convertToPoints(font); });
    levelTypewriting();
    settleDoubtfulFaces();
    findBaseFonts();
}
