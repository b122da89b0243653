/*
 * Writes what surrounds the text of a page: style sheet, navigation bar, link to the other form
 * and picture elements. File names and directories come from parameters through textOf and are
 * joined by pathOf. Both give an empty string for what is not set, and the writers take that as a
 * sign to leave out the link or the whole element.
 */
#include "engine/Interaction.h"
#include "engine/Parameters.h"
#include "output/OutputDocument.h"
#include "output/html/HtmlBlocks.h"
#include "output/html/HtmlText.h"

namespace {

// The class names tie this sheet to the code that writes tables, columns and pictures, so a name
// has to change in both. The two style*= rules look for the side in the style attribute, where the
// float is set, and drop the margin at the outer edge. flow-root makes a page enclose its floating
// pictures.
constexpr std::string_view ownStyle = R"(
body { margin: 2em auto; max-width: 50em; padding: 0 1em; line-height: 1.3 }
p, pre, h1, h2, h3 { margin: 0; font: inherit }
.apart, .ruled { margin-top: .8em }
sup, sub { line-height: 0 }
table { border-collapse: collapse; max-width: 100% }
img { display: block; max-width: 100%; margin: .8em 0 }
.beside { max-width: 65%; margin: 0 1em }
.beside[style*=right] { margin-right: 0 }
.beside[style*=left] { margin-left: 0 }
.below { clear: both }
td { padding: .1em .8em .1em 0; vertical-align: top }
.apart > td { padding-top: .9em }
.below-rule > td { border-top: 1px solid }
.leader { overflow: hidden }
.leader + td { padding-left: .3em }
.leader::after { content: " . . . . . . . . . . . . . . . . . . . . . . . . . . . . . . . . . . . . . . . . . . . . . . . .";
  display: inline-block; width: 0; white-space: pre; word-spacing: .5em }
.ruled td { border: 1px solid; padding: .1em .5em }
.columns td { padding-right: 2em }
.page { margin: auto; display: flow-root }
.page + .page { border-top: 1px solid #bbb; margin-top: 2em; padding-top: 2em }
)";

std::string directory() { return textOf(Param::HtmlDirectory); }

// The name of a file. A blank, a quote or a number sign would end the URL.
std::string inUrl(std::string_view name) {
    constexpr std::string_view digits = "0123456789ABCDEF",
                               plain = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-._~/";
    std::string url;
    for (const char c : name) {
        // Anything not plain becomes a percent sign and two hex digits for each byte: "a b#" turns
        // into "a%20b%23". A slash stays, so a name may contain directories. The casts matter
        // where char is signed, as a byte above 127 would give a negative index.
        if (plain.find(c) != plain.npos)
            url += c;
        else
            url.append({'%', digits[uint8_t(c) >> 4], digits[uint8_t(c) & 15]});
    }
    return url;
}

void writeCell(const std::string& file, const std::string& button) {
    const HtmlElement cell("td");
    std::string image = "<img src=\"" + pathOf(directory(), button + ".gif") + "\" alt=\"" + button + "\">";
    // Without a file the button is a picture with no link.
    if (!file.empty()) image = "<a href=\"" + file + "\">" + image + "</a>";
    putMarkup(image);
}

} // namespace

std::string textOf(Param parameter) {
    const char* text = Eng_GetParamText(parameter);
    return text ? text : "";
}

// No file gives an empty path even if there is a directory, so callers can test the result to see
// whether there is anything to link to.
std::string pathOf(const std::string& directory, const std::string& file) {
    return directory.empty() || file.empty() ? file : directory + '/' + file;
}

void writeStyleSheet() {
    putMarkup("<meta charset=\"utf-8\">\n<meta name=\"generator\" content=\"Quorvex\">\n");
    const std::string sheet = textOf(Param::HtmlStyleSheet);
    // writeBody tells HtmlStyles about the same parameter, so with the caller's sheet fonts are
    // named by class and not described in place.
    if (!sheet.empty()) return putMarkup("<link rel=\"stylesheet\" href=\"" + pathOf(directory(), sheet) + "\">\n");
    const HtmlElement style("style");
    putMarkup(ownStyle);
}

void writeLinkToOtherForm(bool isPlaced) {
    // The way back to the text uses HtmlFirstDirectory, the way to the placed form the usual
    // directory.
    const std::string file = isPlaced ? pathOf(textOf(Param::HtmlFirstDirectory), textOf(Param::HtmlFile))
                                      : pathOf(directory(), textOf(Param::HtmlPlacedFile));
    if (file.empty()) return;
    const HtmlElement link("a", attribute("href", file));
    putMarkup(isPlaced ? "As text" : "As printed");
}

void writePicture(const ZoneEntry& region, const std::string& style) {
    if (!Eng_IsPageTextWanted()) return;
    std::string url;
    // The name of a region goes before the caller's function for URLs. If neither gives one, no
    // element is written.
    if (!region.name.empty())
        url = pathOf(directory(), inUrl(region.name) + ".jpg");
    else if (Out_Document().pictureUrl)
        url = Out_Document().pictureUrl(region);
    if (!url.empty()) putMarkup("<img src=\"" + url + "\" alt=\"\"" + attribute("style", style) + ">\n");
}

void Html_EmitNavigationBar(bool isPlaced) {
    const HtmlDocument& document = Out_Document().html;
    const std::string next = textOf(isPlaced ? Param::HtmlNextPlacedFile : Param::HtmlNextFile);
    const std::string& previous = isPlaced ? document.previousPlacedFile : document.previousFile;
    if (next.empty() && previous.empty()) return;
    // The count is 2 while the second page is written, and the page before it is looked for in
    // HtmlFirstDirectory. Placed forms use the usual directory throughout.
    const bool followsFirst = !isPlaced && document.pages == 2;
    const HtmlElement table("table", attribute("class", "navigation")), row("tr");
    writeCell(pathOf(directory(), textOf(Param::HtmlIndexFile)), "index");
    // Without a page before, the path is empty and the button is blank and has no link, but the
    // cell stays, so the number keeps its place.
    writeCell(pathOf(followsFirst ? textOf(Param::HtmlFirstDirectory) : directory(), previous),
              previous.empty() ? "but-blank" : "but-prev");
    {
        const HtmlElement cell("td");
        putMarkup(std::to_string(document.pages));
    }
    writeCell(pathOf(directory(), next), next.empty() ? "but-blank" : "but-next");
}
