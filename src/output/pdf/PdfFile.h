#pragma once

// A PDF document that is written page by page. Each page shows its scan, with the text that was read invisible upon it.

#include "host/HostPage.h"

#include <functional>
#include <string>
#include <string_view>
#include <vector>

class PdfFile {
public:
    using Write = std::function<void(std::string_view)>;

    explicit PdfFile(Write);

    // The text as the engine writes it (OutputFormat::Pdf), with the bytes of a code page.
    void addPage(const hostara::BitImage& scan, std::string_view text, int codePage);
    void finish(); // behind the last page

    std::u16string title;
    std::string language; // its tag, as "en". Empty: unknown

private:
    struct CodePage {
        int number, encoding, toUnicode; // objects; 0: readers know the code page by name
    };
    struct Font {
        size_t standardFont;
        int codePage, object;
    };

    struct ObjectPlace {
        size_t offset = 0; // in the file
        int collected = 0; // or its place among the collected objects, from 1 on
    };

    void write(std::string_view);
    void collect(int number, std::string_view content);
    void writeCollected(); // as one stream
    void writeObjectPlaces();
    int newObject(); // its number
    int addObject(std::string_view content);
    int addStream(std::string_view entries, std::string_view data);
    int addText(std::string_view);
    const CodePage& codePage(int number);
    int font(size_t standardFont, int codePage);              // its object
    std::string fontsOf(std::string_view text, int codePage); // entries of the page's resources

    Write write_;
    size_t written_ = 0;
    std::vector<ObjectPlace> objects_; // from 1 on
    std::string collected_, collectedNumbers_;
    int collectedCount_ = 0;
    std::vector<int> pages_;
    std::vector<CodePage> codePages_;
    std::vector<Font> fonts_;
};
