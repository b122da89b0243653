// A whole host program: it loads the module, hands it a page with one zone, and prints the letters that come back.

#include "bridge/Quorvex.h"
#include "host/HostSettings.h"
#include "host/LanguageNames.h"
#include "host/LargePages.h"
#include "host/PnmImage.h"
#include "host/Thresholding.h"
#include "host/Utf8.h"

#include <cstdio>
#include <exception>

using namespace hostara;

namespace {

constexpr int dpi = 300;

// Letters go into the caller's container, so that they can still be printed after the page is
// deleted here. The status comes back unchanged for main to explain.
uint32_t readLetters(const char* path, LetterContainer& letters) {
    Page* page = newPage(toBlackAndWhite(readPnm(path), dpi));
    if (!page) return HostResult::NoPage;
    page->languages[size_t(*languageNumber("english"))] = 1;
    Zone whole;
    // Right and bottom lie outside a zone, so width and height themselves take in the last column
    // and row.
    whole.box = {0, 0, page->image.width, page->image.height};
    page->zones.push_back(whole);
    // No word list, no progress: see Quorvex.h.
    const uint32_t result = QuorvexRec(page, nullptr, nullptr, nullptr, &letters, 0, 0);
    // Reached on success and on failure alike, because the result was kept first.
    deletePage(page);
    return result;
}

}

int main(int count, char** arguments) {
    if (count != 2) {
        std::fprintf(stderr, "Usage: letters PAGE\nPrints the letters of an English page, scanned at %d dpi.\n", dpi);
        return 1;
    }
    growHeapInLargePages();
    try {
        setDataDirectory(dataBesideProgram());
        LetterContainer letters;
        const uint32_t result = readLetters(arguments[1], letters);
        // The engine ends before anything is printed; what follows needs only the result and the
        // container.
        QuorvexQuit();
        if (result == HostResult::NotStarted)
            std::fprintf(stderr, "letters: are the knowledge files in %s?\n", dataDirectory().c_str());
        else if (result != HostResult::Ok)
            std::fprintf(stderr, "letters: the page is not read (0x%08x, see HostResult)\n", result);
        // Also runs after a failure, and then prints whatever the container holds.
        for (const Letter& letter : letters.letters())
            std::printf("%s at %d,%d, doubt %d\n", toUtf8({&letter.code, 1}).c_str(), letter.left, letter.top,
                        letter.doubt);
        // The comparison gives exit status 0 for a page that was read and 1 otherwise.
        return result != HostResult::Ok;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "letters: %s\n", error.what());
        return 1;
    }
}
