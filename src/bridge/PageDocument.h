#pragma once

// Documents of read pages. The module doesn't show this, the library quorvex_documents does.

#include "bridge/Quorvex.h"
#include "bridge/ZonesFrom.h"

#include <functional>
#include <string_view>

enum class DocumentFormat { Text, Html, Pdf, PostScript };

struct DocumentReading {
    DocumentFormat format = DocumentFormat::Text;
    ZonesFrom zones = ZonesFrom::Engine;
    ProgressCallback progress = nullptr;
    void* context = nullptr;
    hostara::WordChecker* words = nullptr; // asked for doubtful words; may be null
};

// Reads pages in one session of the engine and makes one document of them. `nextPage` gives null after the last page;
// a page must live until the next call. `write` takes the document piece by piece. Neither can call the module, which
// belongs to the document until its end. Returns a HostResult. When a page fails or `nextPage` throws, the pages before
// it make a whole document.
[[gnu::visibility("default")]] uint32_t readDocument(const std::function<hostara::Page*()>& nextPage,
                                                     const DocumentReading&,
                                                     const std::function<void(std::string_view)>& write);
