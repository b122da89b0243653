/*
 * Fills the LA with regions built from what a PageAccessTable answers. The page's size comes
 * first, then a threshold for bold type drawn from all blocks, and then each block becomes either
 * a text region or a cell of a table region. Rulings and pictures follow and get boxes only. The
 * shorter import of text zones takes size and boxes and leaves out looks, kinds, tables, rulings
 * and pictures.
 */
#include "layout/page/RegionImport.h"

#include <algorithm>

namespace {

// The point size if known, else half the text height: a height of 24 gives 12. With both at -1 the
// half is 0, which is below the smallest size and so becomes 10.
int sizeOf(const TextLook& font) {
    constexpr int smallestSize = 2, usualSize = 10;
    const int size = font.size != -1 ? font.size : font.textHeight / 2;
    return size < smallestSize ? usualSize : size;
}

// How heavy strokes are from which on type counts as bold: a fifth more than the page's mean.
int boldStrokes(PageAccessTable& page) {
    // Strokes are taken as a percentage of the type size, so that large type does not pass for
    // bold, and weighted by lines. A mean of 200 gives a threshold of 240. Without any line the
    // result is 0.
    int64_t sum = 0, lines = 0;
    for (const PageBlock& block : page.Blocks()) {
        const TextLook font = page.GetBlockFontInfo(block.id);
        // Asks whether boldness is known, not whether the type is bold: fonts that tell it
        // themselves need no threshold and stay out of the mean.
        if (font.isBold || font.strokeMeasure == -1) continue;
        const int blockLines = page.GetBlockLineCount(block.id);
        lines += blockLines;
        sum += int64_t{blockLines} * font.strokeMeasure * 100 / sizeOf(font);
    }
    return int(lines ? sum * 120 / 100 / lines : sum);
}

void takeLook(PageAccessTable& page, int boldFrom, LATextRgn& region) {
    const TextLook font = page.GetBlockFontInfo(region.id);
    region.textSize = sizeOf(font);
    region.lineCount = std::max(page.GetBlockLineCount(region.id), 1);
    // A known answer goes before the measured one. Strokes of 26 at size 10 make 260, which is
    // bold from a threshold of 240 on; equal to the threshold is not bold. Needs textSize, set
    // above.
    region.isBold =
        font.isBold.value_or(font.strokeMeasure != -1 && font.strokeMeasure * 100 / region.textSize > boldFrom);
    region.isSlanted = font.isSlanted;
    region.hasFixedPitch = font.hasFixedPitch;
}

// Zones of the caller may have no width.
Box properBox(std::optional<Box> box) {
    // A missing box becomes an empty one, and a right or bottom edge that lies before its opposite
    // is moved onto it.
    if (!box) return Box{};
    box->right = std::max(box->left, box->right);
    box->bottom = std::max(box->top, box->bottom);
    return *box;
}

Box boxOf(PageAccessTable& page, int block) {
    // A marked block counts with the ground around its text, other blocks with the text alone.
    return properBox(page.IsMarkedBlock(block) ? page.GetOuterBox(block) : page.GetBlockBox(block));
}

void takeCaptionOrInset(PageAccessTable& page, LATextRgn& region) {
    // The reference tells the two apart: with a picture it is a caption, without one an inset.
    const int picture = page.GetBlockValues(region.id) ? page.GetBlockValues(region.id)->reference : noReference;
    if (picture == noReference) {
        region.setTextType(TextType::Inset);
        return;
    }
    region.setTextType(TextType::Caption);
    region.inset.owner = picture;
    region.inset.isAbove = page.TestBlockFlag(region.id, LayoutFlag::CaptionAbove);
}

void takeKind(PageAccessTable& page, LATextRgn& region, KindsTaken kinds) {
    const int kind = page.GetBlockKind(region.id);
    if (kind == LayoutKind::Undefined) region.setTextType(TextType::Undefined);
    if (kind == LayoutKind::Headline) region.setTextType(TextType::Headline);
    // With Headlines, captions, insets, headers and footers keep the type that importText gave
    // them.
    if (kinds == KindsTaken::Headlines) return;
    if (kind == LayoutKind::CaptionOrInset) takeCaptionOrInset(page, region);
    if (kind < LayoutKind::Header || kind > LayoutKind::LastFooter) return;
    const bool isFooter = kind >= LayoutKind::Footer;
    region.type = isFooter ? TextType::Footer : TextType::Header;
    // Kinds of headers, and likewise of footers, follow one another, so the distance from the
    // first gives third, counted from 1: Header + 1 gives 2. kindOf in the write-back undoes this.
    region.third = kind - (isFooter ? LayoutKind::Footer : LayoutKind::Header) + 1;
}

void importText(LA& la, PageAccessTable& page, const PageBlock& block, int boldFrom, KindsTaken kinds) {
    // The region is filled completely before it is moved into la.regions; after that the local one
    // must not be used.
    LATextRgn region(block.id, boxOf(page, block.id),
                     block.kind == LayoutKind::TimeStamp ? TextType::TimeStamp : TextType::Text);
    takeLook(page, boldFrom, region);
    region.isMarked = page.IsMarkedBlock(block.id);
    if (page.IsTextBlock(block.id)) region.setTextType(TextType::CellTable);
    if (page.TestBlockFlag(block.id, LayoutFlag::Cell)) region.setTextType(TextType::Cell);
    takeKind(page, region, kinds);
    region.computeLineAlignment(page.Lines(block.id));
    la.regions.addText(std::move(region));
}

void importCell(LA& la, PageAccessTable& page, const PageBlock& block, int boldFrom) {
    // The table region is made when its first cell comes, and later cells find it by number. If
    // the page has no record for it, it starts with an empty box.
    LATableRgn* table = la.regions.tableById(block.zone);
    if (!table)
        table = &la.regions.addTable({block.zone, properBox(page.GetZone(block.zone).value_or(ZoneRecord{}).box)});
    LATextRgn cell(block.id, properBox(page.GetOuterBox(block.id)));
    takeLook(page, boldFrom, cell);
    table->addLines(cell);
    la.regions.cells.emplace_back(cell.id, cell, block.zone);
}

// Turns middle, length and thickness into a box. A horizontal ruling at 500, 100 with length 200
// and thickness 5 goes from 400 to 600 and from 98 to 102: one is taken off across the ruling, not
// along it. Horizontal ones shorter than 80 are dropped, vertical ones of any length kept.
void importRuling(LA& la, const PageRule& rule) {
    constexpr int shortestHorizontal = 80;
    if (rule.isHorizontal && rule.length < shortestHorizontal) return;
    const int width = rule.isHorizontal ? rule.length : rule.thickness;
    const int height = rule.isHorizontal ? rule.thickness : rule.length;
    const int left = rule.x - width / 2, top = rule.y - height / 2;
    const Box box{.left = left,
                  .top = top,
                  .right = left + (rule.isHorizontal ? width : std::max(width - 1, 0)),
                  .bottom = top + (rule.isHorizontal ? std::max(height - 1, 0) : height)};
    if (rule.isHorizontal)
        la.regions.horizontalRulings.emplace_back(RegionClass::HorizontalRuling, rule.id, box);
    else
        la.regions.verticalRulings.emplace_back(RegionClass::VerticalRuling, rule.id, box);
}

void importSize(LA& la, PageAccessTable& page) {
    const Box box = page.GetPageBox();
    // Both edges count, so 0 to 2099 is 2100 wide. The size is at least 1, even for an empty or
    // reversed box.
    la.stats.pageWidth = std::max(box.right - box.left + 1, 1);
    la.stats.pageHeight = std::max(box.bottom - box.top + 1, 1);
}

} // namespace

void La_ImportRegions(LA& la, PageAccessTable& page, KindsTaken kinds) {
    importSize(la, page);
    // Needs all blocks, cells included, and so is worked out before the first region is made.
    const int boldFrom = boldStrokes(page);
    for (const PageBlock& block : page.Blocks())
        if (block.zone == -1)
            importText(la, page, block, boldFrom, kinds);
        else
            importCell(la, page, block, boldFrom);
    for (const PageRule& rule : page.Rulings()) importRuling(la, rule);
    for (const PagePicture& picture : page.Pictures())
        la.regions.allPictures.emplace_back(picture.id, properBox(picture.box));
}

void La_ImportTextZones(LA& la, PageAccessTable& page) {
    importSize(la, page);
    for (const PageBlock& block : page.Blocks()) la.regions.addText({block.id, properBox(page.GetBlockBox(block.id))});
}
