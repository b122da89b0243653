/*
 * Writes a PDF of scanned pages with the recognised text, piece by piece through a callback.
 * addPage() writes the image and content streams at once and notes their offsets, while small
 * objects are collected in memory. finish() adds the page tree, catalogue and title, writes the
 * collected objects as one compressed stream and ends with the table of where each object lies.
 * Fonts and code pages are made when first used and shared by later pages.
 */
#include "output/pdf/PdfFile.h"

#include "host/CodePages.h"
#include "imaging/runs/RunExtraction.h"
#include "output/StandardFonts.h"
#include "output/images/RowCoder.h"
#include "output/pdf/Deflate.h"
#include "output/pdf/PdfWords.h"

#include <algorithm>
#include <charconv>

using namespace hostara;

namespace {

// These numbers are taken from the start, so pages can name their parent before the page tree is
// written; finish() fills the three in.
constexpr int catalogue = 1, pageTree = 2, information = 3; // objects
constexpr int firstCode = 0x20, lastCode = 0xFF;

// What the engine puts around the operators counts objects in its own way.
std::string_view operatorsOf(std::string_view streamObject) {
    constexpr std::string_view start = "stream\n", end = "endstream";
    // The end is sought from the back, so the same word inside the operators does not cut them
    // short. Without an end the page gets no operators.
    const size_t first = streamObject.find(start), last = streamObject.rfind(end);
    return last == streamObject.npos ? std::string_view()
                                     : streamObject.substr(first + start.size(), last - first - start.size());
}

std::string points(int pixels, int dpi) {
    char digits[32];
    // 72 points to the inch: 2480 pixels at 300 dpi are 595.20. to_chars writes a decimal point
    // whatever the locale, as PDF needs it.
    const auto end = std::to_chars(digits, std::end(digits), pixels * 72.0 / dpi, std::chars_format::fixed, 2);
    return {digits, end.ptr};
}

std::string reference(int object) { return std::to_string(object) + " 0 R"; }

std::string hex(char16_t character) {
    constexpr std::string_view digits = "0123456789ABCDEF";
    std::string text;
    // Always four digits, highest first; for one-byte codes characterMap() cuts off the first two.
    for (int shift = 12; shift >= 0; shift -= 4) text += digits[character >> shift & 15];
    return text;
}

std::string faxCoded(const BitImage& image) {
    std::string coded;
    const auto coder = newRowCoder(ImageCoding::FaxTwoDimensional, image.width, coded);
    // The whole image is one strip.
    coder->startStrip();
    for (int y = 0; y < image.height; y++) {
        RowRuns ink;
        Ip_AllRuns2(image.rows.data() + size_t(y) * size_t(image.bytesPerRow), 0, image.width - 1, 0, ink);
        coder->addRow(ink);
    }
    coder->endStrip();
    return coded;
}

struct CodedScan {
    std::string entries, data;
};

CodedScan codedScan(const BitImage& scan) {
    const std::string columns = std::to_string(scan.width), rows = std::to_string(scan.height);
    // K -1 tells the reader that the rows are coded in two dimensions, matching the coding in
    // faxCoded(); the two must change together.
    CodedScan coded{"/Filter/CCITTFaxDecode/DecodeParms<</K -1/Columns " + columns + "/Rows " + rows + ">>",
                    faxCoded(scan)};
    if (scan.dots.empty()) return coded;
    std::string pixels; // photos in dots are too restless for a fax
    // Just the bytes that the width needs are taken, 126 for 1001 pixels, since a PDF image has no
    // further padding between rows.
    for (int y = 0; y < scan.height; y++)
        pixels.append(reinterpret_cast<const char*>(&scan.rows[size_t(y) * size_t(scan.bytesPerRow)]),
                      size_t(scan.width + 7) / 8);
    std::string packed = deflated(pixels);
    // The scan marks ink with 1, while in DeviceGray 1 is white, so the Decode entry turns the
    // values round. The fax filter yields black as 0 by default and needs no such entry.
    return packed.size() < coded.data.size() ? CodedScan{"/Decode[1 0]/Filter/FlateDecode", std::move(packed)} : coded;
}

// Calls use(code, character) for the characters that a code page has beside ASCII.
template<class Use> void forEachOwnCharacter(int codePage, Use&& use) {
    // Codes for which toUnicode() reports no character are left out, so glyph names and character
    // map have the same gaps.
    for (int code = 0x80; code <= lastCode; code++)
        if (char16_t character; toUnicode(codePage, uint8_t(code), character)) use(code, character);
}

std::string glyphNames(int codePage) {
    std::string names = "<< /BaseEncoding /WinAnsiEncoding /Differences [";
    forEachOwnCharacter(
        codePage, [&](int code, char16_t character) { names += std::to_string(code) + "/uni" + hex(character) + ' '; });
    return names + "] >>";
}

std::string characterMap(int codePage) {
    std::string map = "/CIDInit /ProcSet findresource begin 12 dict begin begincmap\n"
                      "/CIDSystemInfo << /Registry (Adobe) /Ordering (UCS) /Supplement 0 >> def\n"
                      "/CMapName /Adobe-Identity-UCS def /CMapType 2 def\n"
                      "1 begincodespacerange <00> <FF> endcodespacerange\n"
                      "1 beginbfrange <20> <7E> <0020> endbfrange\n";
    // Gathered first, because each section starts with the number of its lines.
    std::vector<std::string> lines;
    forEachOwnCharacter(codePage, [&](int code, char16_t character) {
        lines.push_back('<' + hex(char16_t(code)).substr(2) + "> <" + hex(character) + ">\n");
    });
    // The format allows no more in one section. With 128 characters there are two, of 100 and 28.
    constexpr size_t most = 100; // in a section
    for (size_t first = 0; first < lines.size(); first += most) {
        const size_t count = std::min(most, lines.size() - first);
        map += std::to_string(count) + " beginbfchar\n";
        for (size_t i = first; i < first + count; i++) map += lines[i];
        map += "endbfchar\n";
    }
    return map + "endcmap CMapName currentdict /CMap defineresource pop end end\n";
}

std::string widths(const StandardFont& font) {
    std::string list = "[";
    // One width for each code from FirstChar to LastChar; font() writes the same two constants.
    for (int code = firstCode; code <= lastCode; code++) list += std::to_string(widthOf(font, uint8_t(code))) + ' ';
    return list + ']';
}

}

// Makes places for the three fixed objects, so the first new one gets number 4.
PdfFile::PdfFile(Write write) : write_(std::move(write)), objects_(information) {}

void PdfFile::write(std::string_view text) {
    write_(text);
    // Offsets in the table of objects come from this count, so whatever goes into the file has to
    // pass through here.
    written_ += text.size();
}

int PdfFile::newObject() {
    objects_.emplace_back();
    // Object numbers start at 1, so number n has its place at n - 1. The place is still blank:
    // addStream() or collect() has to fill it.
    return int(objects_.size());
}

// Small objects wait for the end of the file, where they are packed together.
void PdfFile::collect(int number, std::string_view content) {
    // Counted from 1, so that 0 can mean an object written on its own.
    objects_[size_t(number) - 1].collected = ++collectedCount_;
    // Number and offset within the collected text; the offset must be taken before the content is
    // appended.
    collectedNumbers_ += std::to_string(number) + ' ' + std::to_string(collected_.size()) + ' ';
    collected_.append(content) += '\n';
}

int PdfFile::addObject(std::string_view content) {
    const int number = newObject();
    collect(number, content);
    return number;
}

int PdfFile::addText(std::string_view text) { return addStream("/Filter/FlateDecode", deflated(text)); }

int PdfFile::addStream(std::string_view entries, std::string_view data) {
    const int number = newObject();
    // Taken before the first byte of the object is written. Streams go out directly, as PDF does
    // not allow them inside a stream of objects.
    objects_.back().offset = written_;
    write(std::to_string(number) + " 0 obj\n<</Length " + std::to_string(data.size()));
    write(entries);
    write(">>stream\n");
    // The line break that follows is not part of Length.
    write(data);
    write("\nendstream\nendobj\n");
    return number;
}

const PdfFile::CodePage& PdfFile::codePage(int number) {
    const auto found = std::ranges::find(codePages_, number, &CodePage::number);
    if (found != codePages_.end()) return *found;
    CodePage page{.number = number};
    // The Western page keeps 0 for both objects, which is no object's number; font() then names
    // WinAnsiEncoding instead.
    if (number != hostara::CodePage::Western) {
        page.encoding = addObject(glyphNames(number));
        page.toUnicode = addText(characterMap(number));
    }
    return codePages_.emplace_back(page);
}

int PdfFile::font(size_t standardFont, int codePageNumber) {
    const auto isIt = [&](const Font& font) {
        return font.standardFont == standardFont && font.codePage == codePageNumber;
    };
    // One object for each pair of font and code page, however many pages use it.
    if (const auto found = std::ranges::find_if(fonts_, isIt); found != fonts_.end()) return found->object;
    const auto& [name, font] = standardFonts[standardFont];
    std::string entries = "<< /Type /Font /Subtype /Type1 /BaseFont /" + std::string(name);
    if (const CodePage& page = codePage(codePageNumber); page.encoding)
        entries += " /Encoding " + reference(page.encoding) + " /ToUnicode " + reference(page.toUnicode) +
                   " /FirstChar " + std::to_string(firstCode) + " /LastChar " + std::to_string(lastCode) + " /Widths " +
                   widths(font);
    else
        entries += " /Encoding /WinAnsiEncoding";
    return fonts_.emplace_back(Font{standardFont, codePageNumber, addObject(entries + " >>")}).object;
}

std::string PdfFile::fontsOf(std::string_view text, int codePage) {
    std::string entries;
    for (size_t i = 0; i < standardFonts.size(); i++) {
        // The space keeps a name from being found in a longer one that begins with it. Fonts the
        // text does not name are not made.
        const std::string name = pdfFontName(i) + ' ';
        if (text.find(name) != text.npos) entries += name + reference(font(i, codePage)) + ' ';
    }
    return entries;
}

void PdfFile::addPage(const BitImage& scan, std::string_view text, int codePage) {
    // Written with the first page, so a document without pages leaves the output empty.
    if (pages_.empty()) write("%PDF-1.5\n%\xE2\xE3\xCF\xD3\n"); // bytes above 127 tell that it is no text file
    const std::string columns = std::to_string(scan.width), rows = std::to_string(scan.height),
                      width = points(scan.width, scan.xDpi), height = points(scan.height, scan.yDpi);
    const CodedScan coded = codedScan(scan);
    const int image = addStream("/Type/XObject/Subtype/Image/Width " + columns + "/Height " + rows +
                                    "/BitsPerComponent 1/ColorSpace/DeviceGray" + coded.entries,
                                coded.data);
    // An image fills a unit square, so it is stretched to the page size and moved down by the
    // height: the page's top left corner is the origin, as in MediaBox below. q and Q keep this
    // scaling away from the operators that follow.
    const std::string showsScan = "q " + width + " 0 0 " + height + " 0 -" + height + " cm /Scan Do Q\n";
    const int content = addText(showsScan + std::string(operatorsOf(text)));
    const std::string resources =
        "<< /XObject << /Scan " + reference(image) + " >> /Font << " + fontsOf(text, codePage) + ">> >>";
    pages_.push_back(addObject("<< /Type /Page /Parent " + reference(pageTree) + " /MediaBox [0 -" + height + ' ' +
                               width + " 0] /Contents " + reference(content) + " /Resources " + resources + " >>"));
}

void PdfFile::writeCollected() {
    // First is the length of the list of numbers, behind which the contents begin; the offsets
    // noted in collect() count from there. Objects collected after this call would be missing from
    // the file.
    addStream("/Type/ObjStm/N " + std::to_string(collectedCount_) + "/First " +
                  std::to_string(collectedNumbers_.size()) + "/Filter/FlateDecode",
              deflated(collectedNumbers_ + collected_));
}

void PdfFile::writeObjectPlaces() {
    enum { Free, InFile, Collected };
    std::string table;
    // An entry has 1, 4 and 2 bytes, highest byte first, as the W entry below declares.
    const auto add = [&table](int kind, size_t place, int index) {
        table += char(kind);
        for (const int shift : {24, 16, 8, 0}) table += char(place >> shift);
        for (const int shift : {8, 0}) table += char(index >> shift);
    };
    // The stream of collected objects was made last, so the count of objects is its number. Both
    // values must be read before addStream() changes them.
    const size_t stream = objects_.size(), start = written_; // the collected objects came last
    // Object 0, which the table must begin with and which is never used.
    add(Free, 0, 0xFFFF);
    // For a collected object the entry holds the number of the stream and the index in it, for
    // others the offset in the file.
    for (const ObjectPlace& object : objects_)
        object.collected ? add(Collected, stream, object.collected - 1) : add(InFile, object.offset, 0);
    // The table lists itself, too, with the next free number. With 10 objects so far it becomes
    // object 11, and Size is 12, since 0 counts as well.
    add(InFile, start, 0);
    addStream("/Type/XRef/W[1 4 2]/Size " + std::to_string(stream + 2) + "/Root " + reference(catalogue) + "/Info " +
                  reference(information) + "/Filter/FlateDecode",
              deflated(table));
    write("startxref\n" + std::to_string(start) + "\n%%EOF\n");
}

void PdfFile::finish() {
    if (pages_.empty()) return;
    std::string kids;
    for (const int page : pages_) kids += reference(page) + ' ';
    // The page tree can be written only now that the pages are known. The order of the steps below
    // matters: collect the last objects, write them out, then write the table that points to them.
    collect(pageTree, "<</Type/Pages/Count " + std::to_string(pages_.size()) + "/Kids[" + kids + "]>>");
    collect(catalogue, "<</Type/Catalog/Pages " + reference(pageTree) + "/Lang(" + language + ")>>");
    // FEFF marks the title as UTF-16 with the high byte first. In hex, brackets and backslashes
    // need no escapes.
    std::string titleInHex = "FEFF";
    for (const char16_t character : title) titleInHex += hex(character);
    collect(information, "<</Title<" + titleInHex + ">>>");
    writeCollected();
    writeObjectPlaces();
}
