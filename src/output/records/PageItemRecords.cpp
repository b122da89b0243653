/*
 * Turns the fonts and ruled lines of a page into records and hands them straight to the receiver
 * of the page model. Measures in pixels become tenths of a millimetre on the way, with separate
 * conversions across and down. Horizontal rulings go out before vertical ones and share one count
 * with them; those left out take no number, so the sequence has no holes.
 */
#include "output/records/PageItemRecords.h"

#include "engine/Rulings.h"
#include "output/records/PageRecordReceiver.h"
#include "output/records/PixelsToTenths.h"

#include <cstring>

void sendFont(int number, const FontRecord& font) {
    constexpr int condensed = 80, extended = 140, headlineSize = 20;
    const bool isSerif = font.flags & FontFlag::Serif, isBold = font.flags & FontFlag::Bold,
               isItalic = font.flags & FontFlag::Italic;
    // A name that fills the whole array has no closing zero, so the length is bounded.
    std::string name(font.faceName, strnlen(font.faceName, sizeof font.faceName));
    if (!name.empty()) {
        // The first case wins: a font without serifs of size 24 gets 'C' even at a width ratio of
        // 150, where one with serifs gets 'E'.
        if (font.widthRatio < condensed || (font.size >= headlineSize && !isSerif))
            name += 'C';
        else if (font.widthRatio > extended)
            name += 'E';
    }
    const char style = isBold ? (isItalic ? 'T' : 'B') : isItalic ? 'I' : 'R';
    const char pitch = font.flags & FontFlag::FixedPitch ? 'F' : 'V';
    ReceiveTavoRecord(Record::Font{.number = number,
                                   .name = name,
                                   .style = style,
                                   .face = isSerif ? 'q' : 's',
                                   .width = font.charWidth,
                                   .pitch = pitch,
                                   .capHeight = tenthsDown(font.capHeight.mean),
                                   .descenderHeight = tenthsDown(font.descenderHeight.mean),
                                   .xHeight = tenthsDown(font.xHeight.mean),
                                   .pointSize = font.size,
                                   .widthRatio = font.widthRatio});
}

namespace {

struct RulingsOfPage {
    std::span<const RulingRecord> rulings;
    char direction;
    int shortest;
};

int sendRulingsOf(const RulingsOfPage& page, int sequence) {
    const bool isHorizontal = page.direction == 'H';
    for (const RulingRecord& ruling : page.rulings) {
        const Box& box = ruling.box;
        const int length = isHorizontal ? box.right - box.left : box.bottom - box.top;
        if (ruling.underText || length <= page.shortest) continue;
        // A gap of 0 is a single line and counts as solid, even if it is marked as dotted.
        const char style = ruling.gap == 0 ? 's' : ruling.isDotted ? 't' : 'd';
        ReceiveTavoRecord(Record::Ruling{.x = tenthsAcross((box.left + box.right) / 2),
                                         .y = tenthsDown((box.top + box.bottom) / 2),
                                         .direction = page.direction,
                                         .length = isHorizontal ? tenthsAcross(length) : tenthsDown(length),
                                         .style = style,
                                         .thickness = tenthsDown(ruling.thickness),
                                         .gap = tenthsDown(ruling.gap),
                                         .sequence = sequence++,
                                         .inText = Eng_IsInText(ruling, isHorizontal)});
    }
    return sequence;
}

} // namespace

void sendRulings(Point extent) {
    // The limit is a hundredth of the page: on 2480 pixels it is 24, so a ruling of 24 is left out
    // and one of 25 is sent.
    const int next = sendRulingsOf({Eng_GetHorizontalRulings(), 'H', extent.x / 100}, 0);
    sendRulingsOf({Eng_GetVerticalRulings(), 'V', extent.y / 100}, next);
}
