#pragma once

// What the page texts of a session share: the document's name, and which opening records the next text must bring.

#include <cstdint>
#include <functional>
#include <string>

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

// Places in the text of an HTML page, for a sentence that goes on from page to page. 0: there is none.
struct HtmlSeam {
    size_t hyphen = 0, end = 0;        // of the page's last words, when they end no sentence
    size_t restStart = 0, restEnd = 0; // a first paragraph that starts inside a sentence
    bool hasText = false;              // more than a header was written
};

// HTML pages name their neighbours.
struct HtmlDocument {
    HtmlSeam seam;
    int pages = 0;
    std::string previousFile, previousPlacedFile;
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
