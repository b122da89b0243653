// Two threads of a host, under the thread sanitizer: one writes documents, the other one reads letters and ends the
// engine. Each may be refused while the other has it, and then tries again.

#include "bridge/PageDocument.h"
#include "bridge/Quorvex.h"
#include "host/HostSettings.h"
#include "host/PnmImage.h"
#include "host/Thresholding.h"
#include "pages/EnglishPage.h"

#include <cstdio>
#include <cstdlib>
#include <thread>
#include <utility>

using namespace hostara;

namespace {

constexpr int times = 3;

void check(uint32_t result) {
    if (result == HostResult::Ok) return;
    if (result == HostResult::PageFailed) return std::this_thread::yield();
    std::fprintf(stderr, "HostResult 0x%08x\n", result);
    std::exit(1);
}

void writeDocuments(const BitImage& image) {
    for (size_t written = 0; written < times;) {
        const OwnedPage page = englishPage(image);
        Page* next = page.get();
        check(readDocument([&] { return std::exchange(next, nullptr); }, {}, [&](std::string_view) { ++written; }));
    }
}

void readLetters(const BitImage& image) {
    for (int read = 0; read < times;) {
        const OwnedPage page = englishPage(image);
        LetterContainer letters;
        check(QuorvexRec(page.get(), nullptr, nullptr, nullptr, &letters, 0, 0));
        read += !letters.text().empty();
        check(QuorvexQuit());
    }
}

}

int main(int, char** arguments) {
    setDataDirectory(KNOWLEDGE_DIR);
    const BitImage image = toBlackAndWhite(readPnm(arguments[1]), 300);
    std::thread other(writeDocuments, image);
    readLetters(image);
    other.join();
}
