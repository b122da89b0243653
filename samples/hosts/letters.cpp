// Reads a page with the module, and prints its letters with their boxes, their styles and what else they could be.

#include "bridge/Quorvex.h"
#include "host/HostSettings.h"
#include "host/LanguageNames.h"
#include "host/Thresholding.h"
#include "host/Utf8.h"

#include <cstdio>
#include <exception>
#include <utility>

using namespace hostara;

namespace {

// The scan may lie in memory as well: GreyImage{width, height, pixels}.
uint32_t readLetters(PnmImage scan, LetterContainer& letters) {
    constexpr int dpi = 300;
    // The scan is moved in, so the caller's pixels are not copied for this call.
    Page* page = newPage(toBlackAndWhite(std::move(scan), dpi));
    if (!page) return HostResult::NoPage;
    page->languages[size_t(*languageNumber("english"))] = 1;
    // One zone over the whole image, so the caller need not know where the text stands.
    Zone whole;
    whole.box = {0, 0, page->image.width, page->image.height};
    page->zones.push_back(whole);
    // No word list, no progress: see Quorvex.h.
    const uint32_t result = QuorvexRec(page, nullptr, nullptr, nullptr, &letters, 0, 0);
    // The page is made here and must be deleted here, whatever the result. The letters outlive it
    // in the caller's container.
    deletePage(page);
    return result;
}

// Codes are single UTF-16 units, each passed on as a text of length 1. The alternatives follow on
// the same line, which the last call ends.
void print(const Letter& letter) {
    std::printf("%s at %d,%d, %dx%d%s%s, doubt %d", toUtf8({&letter.code, 1}).c_str(), letter.left, letter.top,
                letter.width, letter.height, letter.style & LetterStyle::Bold ? ", bold" : "",
                letter.style & LetterStyle::Italic ? ", italic" : "", letter.doubt);
    for (const char16_t other : letter.alternatives) std::printf(" or %s", toUtf8({&other, 1}).c_str());
    std::puts("");
}

}

int main(int count, char** arguments) {
    if (count != 2) {
        std::fputs("Usage: letters PAGE\n", stderr);
        return 1;
    }
    setDataDirectory(KNOWLEDGE_DIR);
    try {
        LetterContainer letters;
        const uint32_t result = readLetters(readPnm(arguments[1]), letters);
        // Comes after the only page. The letters are printed later, so they must not depend on the
        // module still running.
        QuorvexQuit();
        if (result != HostResult::Ok)
            std::fprintf(stderr, "letters: the page is not read: HostResult 0x%08x%s\n", result,
                         result == HostResult::NoLanguages ? ", a language file is missing or damaged" : "");
        // Runs after a failure too, and prints whatever the container holds then.
        for (const Letter& letter : letters.letters()) print(letter);
        return result != HostResult::Ok;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "letters: %s\n", error.what());
        return 1;
    }
}
