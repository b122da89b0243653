#pragma once

// What the page texts of a session share: the document's name, and which opening records the next text must bring.

#include <cstdint>
#include <string>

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

struct OutputDocument {
    std::string name;
    uint32_t due = 0;
};

OutputDocument& Out_Document();
