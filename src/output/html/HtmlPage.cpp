#include "engine/Parameters.h"
#include "format/LineWalkers.h"
#include "output/OutputDocument.h"
#include "output/OutputFormat.h"
#include "output/PageBlocks.h"
#include "output/PageRecords.h"
#include "output/PageWriters.h"
#include "output/TextCharacters.h"
#include "output/html/HtmlBlocks.h"
#include "output/html/HtmlPageParts.h"
#include "output/html/HtmlPlacedPage.h"
#include "output/html/HtmlText.h"

#include <climits>

namespace {

// Blocks in reading order, with the pictures between them.
class FlowingPage {
public:
    FlowingPage(const PageContext& page, const HtmlStyles& styles)
        : styles_(styles), pictures_(page.zoneEntries.begin(), page.zoneEntries.end()) {}

    void write(Blocks blocks) {
        while (!blocks.empty()) {
            const Blocks table = takeTable(blocks);
            writePicturesBefore(table[0]->zoneSequence);
            if (table[0]->zoneRecord)
                writeGridTable(table, styles_);
            else
                Html_WriteBlock(*table[0], styles_);
        }
    }

    // Columns that belong together stand beside each other.
    void writeColumnSets(Blocks blocks) {
        while (!blocks.empty()) {
            Blocks set = takeGroup(
                blocks, [](const auto&, const auto& block) { return !(block.layout.flags & LayoutFlag::OrderStart); });
            if (set[0]->layout.points.size() < 2) {
                write(set);
                continue;
            }
            const HtmlElement table("table", attribute("class", "columns")), row("tr");
            while (!set.empty()) {
                const HtmlElement column("td");
                write(takeGroup(set, [](const auto& first, const auto& block) {
                    return first.layout.columnIndex == block.layout.columnIndex;
                }));
            }
        }
    }

    void finish() { writePicturesBefore(INT_MAX); }

private:
    void writePicturesBefore(int order) {
        for (; nextPicture_ < pictures_.size() && pictures_[nextPicture_].order < order; nextPicture_++)
            writePicture(pictures_[nextPicture_]);
    }

    const HtmlStyles& styles_;
    std::vector<ZoneEntry> pictures_;
    size_t nextPicture_ = 0;
};

// That of the caller, or the first line.
void writeTitle(const PageContext& page) {
    const std::string title = textOf(Param::HtmlTitle);
    if (!title.empty()) return putMarkup(title);
    const TextBlockRecord* block = page.blocks.first;
    while (block && !Fa_FirstLine(block)) block = block->next;
    if (!block) return putMarkup("Page " + std::to_string(Out_Document().html.pages));
    const PageLine& line = *Fa_FirstLine(block);
    const WhiteMarkup* gap = line.markup.first;
    for (int i = line.firstChar; i <= line.lastChar; i++) {
        for (; gap && gap->charIndex <= i; gap = gap->next) putCharacter(u' ');
        putCharacter(Txt_CodePageToUnicode(block->chars[size_t(i)].code, block->codePage));
    }
}

void writeBody(const PageContext& page, int format) {
    const HtmlStyles styles(page, !textOf(Param::HtmlStyleSheet).empty());
    const std::vector<TextBlockRecord*> blocks = blocksOf(page);
    const bool isPlaced = format == OutputFormat::HtmlPlaced;
    const HtmlElement element("div", attribute("class", "page") + attribute("style", styles.pageStyle(isPlaced)));
    if (isPlaced) return writePlacedPage(page, styles);
    FlowingPage flow(page, styles);
    if (format == OutputFormat::Html)
        flow.write(blocks);
    else
        flow.writeColumnSets(blocks);
    flow.finish();
}

} // namespace

void Html_WritePage(PageContext& page, std::span<const BlockSelection>) {
    const int format = Out_Format();
    const bool isPlaced = format == OutputFormat::HtmlPlaced;
    HtmlDocument& document = Out_Document().html;
    if (!isPlaced) document.pages++; // the placed form of a page follows the flowing one
    if (Eng_GetParam(Param::RewriteLines)) Out_SetWriteMode();
    putMarkup("<!DOCTYPE html>\n");
    const HtmlElement html("html");
    {
        const HtmlElement head("head");
        {
            const HtmlElement title("title");
            writeTitle(page);
        }
        writeStyleSheet();
    }
    const HtmlElement body("body");
    Html_EmitNavigationBar(isPlaced);
    if (format == OutputFormat::HtmlWithPlacedPage) writePlacedLink();
    writeBody(page, format);
    Html_EmitNavigationBar(isPlaced);
    if (format == OutputFormat::HtmlWithPlacedPage) return;
    document.previousFile = textOf(Param::HtmlFile);
    document.previousPlacedFile = textOf(Param::HtmlPlacedFile);
}
