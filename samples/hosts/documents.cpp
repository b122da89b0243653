// Reads pages and writes them as one web page. The engine finds the texts, tables and pictures on them by itself.

#include "bridge/PageDocument.h"
#include "bridge/Quorvex.h"
#include "host/HostSettings.h"
#include "host/LanguageNames.h"
#include "host/PageScan.h"

#include <cstdio>
#include <exception>
#include <memory>
#include <stdexcept>

using namespace hostara;

namespace {

using OwnedPage = std::unique_ptr<Page, decltype(&deletePage)>;

// The owner takes the page at once, so that it is also deleted when an exception leaves this
// function.
OwnedPage pageOf(const char* path) {
    constexpr int dpi = 300;
    OwnedPage page(newPage(scanOf(readPnm(path), dpi, dpi, ScanFor::Showing)), deletePage);
    if (!page) throw std::runtime_error("an image is refused");
    page->languages[size_t(*languageNumber("english"))] = 1;
    return page;
}

// The piece need not end in a zero, so its size is passed along.
void print(std::string_view piece) { std::fwrite(piece.data(), 1, piece.size(), stdout); }

}

int main(int, char** arguments) {
    setDataDirectory(KNOWLEDGE_DIR);
    OwnedPage page(nullptr, deletePage);
    // Stepping first skips the program's name, and the null that ends the arguments ends the
    // document. The page stays owned out here: the pointer handed over is good only until the next
    // call, which replaces and deletes it.
    const auto nextPage = [&]() -> Page* {
        if (!*++arguments) return nullptr;
        page = pageOf(*arguments);
        return page.get();
    };
    try {
        const uint32_t result = readDocument(nextPage, {.format = DocumentFormat::Html}, print);
        if (result != HostResult::Ok)
            std::fprintf(stderr, "documents: a page is not read: HostResult 0x%08x%s\n", result,
                         result == HostResult::NoLanguages ? ", a language file is missing or damaged" : "");
        // True becomes the exit status 1, as for an exception.
        return result != HostResult::Ok;
    } catch (const std::exception& error) { // a file is no page
        std::fprintf(stderr, "documents: %s\n", error.what());
        return 1;
    }
}
