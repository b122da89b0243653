#pragma once

// What the page texts of a session share: the document's name, and which opening records the next text must bring.

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <unordered_set>

struct ZoneEntry;

namespace Due {
enum {
    ShortPage = 0x2,
    FormattedPage = 0x4,
    Page = 0x8,
    EveryPage = 0xF,
    ShortHeader = 0x20,
    FormattedHeader = 0x40,
    Header = 0x80,
    Prolog = 0x100,
    Everything = 0xFFF
};
}

// Marks in the text of an HTML page, for whoever joins pages: a sentence may go on from one to the next.
namespace HtmlSeam {
inline constexpr std::string_view end = "<!--to the next page-->";       // a hyphen behind it divides the last word
inline constexpr std::string_view start = "<!--from the page before-->"; // in the paragraph with the rest
}

// HTML pages name their neighbours.
struct HtmlDocument {
    int pages = 0, textWidth = 0; // of the widest page so far
    bool hasSeams = false;        // its pages will be joined
    std::string previousFile, previousPlacedFile;
    std::unordered_set<std::string> words; // of the pages so far, in small letters
};

struct OutputDocument {
    std::string name;
    uint32_t due = 0;
    int pdfObjects = 0;   // written so far
    std::u16string title; // of a PDF
    std::string language; // its tag, as "en". Empty: unknown, or several
    HtmlDocument html;
    // The URL of a picture that the caller has given no name. None: it is not shown.
    std::function<std::string(const ZoneEntry&)> pictureUrl;
    // A PDF shows the scan. The page that was read may have that column so many rows lower. None: it is the scan.
    std::function<int(int column)> rowsLowered;
};

OutputDocument& Out_Document();
