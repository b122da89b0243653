/*
 * Writes one page as a complete HTML document: head, navigation bars and, between them, the body.
 * writeBody measures the page with HtmlStyles and gives it to writePlacedPage or to a FlowingPage,
 * which takes blocks from the front in reading order and puts in the pictures as they fall due.
 * pictures_ shrinks as they are written, and finish writes what is left, so that a picture for
 * which no text was found still comes out. Html_WritePage also keeps the page count and the file
 * names that the bars of later pages need.
 */
#include "engine/Interaction.h"
#include "engine/Parameters.h"
#include "format/LineSpans.h"
#include "format/LineWalkers.h"
#include "imaging/rects/BoxSize.h"
#include "output/NumberedLines.h"
#include "output/OutputDocument.h"
#include "output/OutputFormat.h"
#include "output/PageBlocks.h"
#include "output/PageTitle.h"
#include "output/PageUnits.h"
#include "output/PageWriters.h"
#include "output/html/ColumnSets.h"
#include "output/html/HtmlBlocks.h"
#include "output/html/HtmlText.h"
#include "output/html/LineEndHyphens.h"
#include "output/html/SideNotes.h"
#include "output/html/TextAround.h"
#include "output/records/PageRecords.h"

#include <algorithm>
#include <climits>
#include <optional>
#include <vector>

namespace {

// Blocks in reading order, with the pictures between them.
class FlowingPage {
public:
    FlowingPage(const PageContext& page, const HtmlStyles& styles) : page_(page), styles_(styles) {
        for (const ZoneEntry& picture : page.zoneEntries) pictures_.push_back(&picture);
    }

    void write(Blocks blocks) {
        const TextBlockRecord* before = nullptr;
        while (!blocks.empty() && Eng_IsPageTextWanted()) {
            // Numbered lines are tried first, and a table is taken only if there are none. From
            // here on blocks must hold just the text that is yet to come, because the tests for
            // pictures look in it for text that should go before them.
            const Blocks numbered = takeNumberedLines(blocks), table = numbered.empty() ? takeTable(blocks) : numbered;
            const TextBlockRecord& block = *table[0];
            writePicturesBelow(before, block, blocks);
            // A picture of lower order still waits while text to come begins above it in its
            // column. A caption brings its picture at once, whatever the order.
            writePictures([&](const ZoneEntry& picture) {
                return (picture.order < block.zoneSequence && !hasTextAbove(picture, blocks)) ||
                       isCaptionOf(block, picture);
            });
            // A table is written in one go, so the text around a picture has to end before it. In
            // running text writeText sees to this at each paragraph.
            if (block.zoneRecord) leavePicturesAbove(block.text.top);
            before = &block;
            if (!numbered.empty())
                writeNumberedLines(numbered, styles_);
            else if (block.zoneRecord)
                writeGridTable(table, styles_);
            else
                writeText(*table[0], blocks);
        }
    }

    // Columns that belong together stand beside each other.
    void writeColumnSets() {
        for (const ColumnSet& set : columnSetsOf(page_)) {
            if (set.columns.size() == 1) {
                writeColumn(set.columns[0]);
                continue;
            }
            int width = 0; // without the white between them
            for (const PageColumn& column : set.columns) width += column.width;
            const HtmlElement table("table", attribute("class", "columns")), row("tr");
            for (const PageColumn& column : set.columns) {
                // Columns of 600 and 400 get 60% and 40%. The 1 keeps widths of 0 from dividing by
                // zero.
                const int percent = 100 * column.width / std::max(width, 1);
                const HtmlElement cell("td", attribute("style", "width:" + std::to_string(percent) + '%'));
                writeColumn(column);
            }
        }
    }

    void finish() {
        writePictures([](const ZoneEntry&) { return true; });
    }

private:
    void writeColumn(const PageColumn& column) {
        // The list of the column replaces that of the page, and finish empties it, so nothing
        // passes to the next column. If there are no columns at all, the list from the constructor
        // remains and the finish in writeBody writes it.
        pictures_ = column.pictures;
        write(column.blocks);
        finish();
    }

    void writeText(TextBlockRecord& block, Blocks behind) {
        const SideNotes notes(notesBeside(block, behind), styles_);
        // Holds the text in a narrower box while there are side notes. It has to outlive the call
        // below, which writes the paragraphs into it.
        std::optional<HtmlElement> text;
        if (!notes.areNone()) text.emplace("div", attribute("style", notes.styleOfText()));
        // The order matters: the first call may start a picture with text around it, and the
        // second decides whether this very paragraph begins below that picture. With a baseline at
        // 1000 and a pitch of 40 the row is 980, so a picture that ends at 980 or higher is left
        // behind.
        Html_WriteBlock(block, styles_, behind, [&](const PageLine& first, const PageLine& last) {
            writePicturesAbove(first, last, behind);
            leavePicturesAbove(baselineOnPage(first) - linePitch(block) / 2);
            notes.writeDownTo(last);
        });
    }

    // Beside a text it stands in a column of its own, which the window has no room for.
    void show(const ZoneEntry& picture) const {
        // Some text of the page shares rows with the picture but no columns.
        bool isBesideText = false;
        for (const TextBlockRecord* block = page_.blocks.first; block; block = block->next)
            isBesideText |= Fa_FirstLine(block) && sharedRows(block->text, picture.box) > 0 &&
                            sharedColumns(block->text, picture.box) <= 0;
        constexpr int slight = 50; // tenths of a millimetre
        // Beside text, or less than 5 mm from the left of the frame, the picture gets a width but
        // no margin.
        const int width = picture.box.right - picture.box.left, left = picture.box.left - page_.frame.left;
        writePicture(picture,
                     isBesideText || left < slight ? styles_.length("width", width) : styles_.place(left, width));
    }

    // Text that is yet to come begins above it in its column.
    static bool hasTextAbove(const ZoneEntry& picture, Blocks blocks) {
        return std::ranges::any_of(blocks, [&](const TextBlockRecord* block) {
            return Fa_FirstLine(block) && block->text.top < picture.box.top &&
                   sharedColumns(block->text, picture.box) > 0;
        });
    }

    // Those that stand above the paragraph in its column, or where no other text is to come, and those that it runs
    // around. Their captions move with them.
    void writePicturesAbove(const PageLine& first, const PageLine& last, Blocks behind) {
        const Box& column = first.block->text;
        // The test itself writes the picture, and its result then takes it off the list. What it
        // calls must not change pictures_, since erase_if is going through it.
        std::erase_if(pictures_, [&](const ZoneEntry* picture) {
            const Box& place = picture->box;
            if (!sideInText(*picture, page_).empty()) {
                // Due once its top is above the middle of the paragraph. With baselines from 1000
                // to 1200, a top at 1050 is due now, while one at 1150 waits for a later
                // paragraph.
                const bool isDue = 2 * place.top < baselineOnPage(first) + baselineOnPage(last);
                if (isDue) showWithCaptions(*picture);
                return isDue;
            }
            if (place.bottom > baselineOnPage(first)) return false;
            // It waits if text to come stands in its columns but not in this one; that text will
            // bring it.
            const bool isInOtherColumn =
                sharedColumns(column, place) <= 0 && std::ranges::any_of(behind, [&](const TextBlockRecord* block) {
                    return Fa_FirstLine(block) && sharedColumns(block->text, place) > 0 &&
                           sharedColumns(block->text, column) <= 0;
                });
            if (isInOtherColumn) return false;
            showWithCaptions(*picture);
            return true;
        });
    }

    // Those at the foot of the column that ends here, before the text goes on in the next one
    void writePicturesBelow(const TextBlockRecord* column, const TextBlockRecord& next, Blocks behind) {
        // The column ends only where the next text shares no columns with the last. Before the
        // first block there is nothing to end.
        if (!column || !Fa_FirstLine(&next) || sharedColumns(column->text, next.text) > 0) return;
        std::erase_if(pictures_, [&](const ZoneEntry* picture) {
            const Box& place = picture->box;
            const bool isBelow = column->text.bottom <= place.top && sharedColumns(column->text, place) > 0 &&
                                 sharedColumns(next.text, place) <= 0 && !hasTextAbove(*picture, behind);
            if (isBelow) showWithCaptions(*picture);
            return isBelow;
        });
    }

    void showWithCaptions(const ZoneEntry& picture) {
        const std::string_view side = sideInText(picture, page_);
        const int width = picture.box.right - picture.box.left;
        // Stays open to the end of the function, so that the captions stand inside the floating
        // box with their picture.
        std::optional<HtmlElement> textAround;
        if (side.empty()) {
            show(picture);
        } else {
            const std::string style = styles_.length("width", width);
            textAround.emplace("div", attribute("class", "beside") +
                                          attribute("style", "float:" + std::string(side) + ';' + style));
            writePicture(picture, style);
            endOfPictureBeside_ = picture.box.bottom;
        }
        // Captions may be anywhere on the page, so all blocks are searched. One wider than a
        // floating picture is left to its own turn. They are written without the callback for
        // paragraphs, which would lead back into pictures_ while it is being changed.
        for (TextBlockRecord* block = page_.blocks.first; block; block = block->next)
            if (isCaptionOf(*block, picture) && (!textAround || block->text.right - block->text.left <= width))
                Html_WriteBlock(*block, styles_);
    }

    // Text that begins below them on the page does so here.
    void leavePicturesAbove(int row) {
        // INT_MAX means that no text runs around a picture, and then the row is less and nothing
        // is written. Setting it again below makes one end serve once.
        if (row < endOfPictureBeside_) return;
        putMarkup("<div class=\"below\"></div>\n");
        endOfPictureBeside_ = INT_MAX;
    }

    // Those that are due
    template<class Test> void writePictures(Test isDue) {
        std::erase_if(pictures_, [&](const ZoneEntry* picture) {
            const bool isWritten = isDue(*picture);
            if (isWritten) showWithCaptions(*picture);
            return isWritten;
        });
    }

    const PageContext& page_;
    const HtmlStyles& styles_;
    std::vector<const ZoneEntry*> pictures_; // still to be written
    int endOfPictureBeside_ = INT_MAX;       // while text runs around it
};

// That of the caller, or the page's own
void writeTitle(const PageContext& page) {
    // A title from the parameters comes first, then the one found on the page, then the number,
    // which Html_WritePage has already raised for this page.
    const std::string title = textOf(Param::HtmlTitle);
    if (!title.empty()) return putMarkup(title);
    const std::u16string own = titleOf(page);
    if (own.empty()) return putMarkup("Page " + std::to_string(Out_Document().html.pages));
    for (const char16_t character : own) putCharacter(character);
}

void writeBody(const PageContext& page, int format) {
    HtmlStyles styles(page, !textOf(Param::HtmlStyleSheet).empty());
    // The widest text so far is kept in the document: after a page of 1400, one of 900 is given
    // 1400 too. This has to come before pageStyle, which sets the width of the page.
    Out_Document().html.textWidth = styles.widenTo(Out_Document().html.textWidth);
    const bool isPlaced = format == OutputFormat::HtmlPlaced;
    const HtmlElement element("div", attribute("class", "page") + attribute("style", styles.pageStyle(isPlaced)));
    if (isPlaced) return writePlacedPage(page, styles);
    FlowingPage flow(page, styles);
    if (format == OutputFormat::Html)
        flow.write(blocksOf(page));
    else
        flow.writeColumnSets();
    flow.finish();
}

} // namespace

void Html_WritePage(PageContext& page, std::span<const BlockSelection>) {
    const int format = Out_Format();
    const bool isPlaced = format == OutputFormat::HtmlPlaced;
    HtmlDocument& document = Out_Document().html;
    if (!isPlaced) document.pages++; // the placed form of a page follows the flowing one
    if (Eng_GetParam(Param::RewriteLines)) Out_SetWriteMode();
    learnWords(page);
    putMarkup("<!DOCTYPE html>\n");
    // The elements nest by scope: head ends at its brace, and body and html at the end of the
    // function, in that order.
    const HtmlElement html("html", attribute("lang", Out_Document().language));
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
    if (isPlaced || format == OutputFormat::HtmlWithPlacedPage) writeLinkToOtherForm(isPlaced);
    writeBody(page, format);
    Html_EmitNavigationBar(isPlaced);
    // The placed form of this page is still to come, and its bar needs the files of the page
    // before. They are replaced after that, and after both bars here have read them.
    if (format == OutputFormat::HtmlWithPlacedPage) return;
    document.previousFile = textOf(Param::HtmlFile);
    document.previousPlacedFile = textOf(Param::HtmlPlacedFile);
}
