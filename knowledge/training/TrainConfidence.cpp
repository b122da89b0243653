// Trains the network that tells how far a reading can be trusted, and says how well it does on pages that it has not
// seen. Works through pages printed in the learnt fonts, as they come out of printer and scanner.
// TEXT is some megabytes of running English, such as the sayings in the package fortunes.
//   train_confidence --fonts FILE --data DIR [--pages N] TEXT... > ConfidenceWeights.h

#include "FontList.h"
#include "NetworkSource.h"
#include "NetworkTrainer.h"
#include "Parallel.h"
#include "RandomNumbers.h"
#include "RunProgram.h"
#include "bridge/Quorvex.h"
#include "classify/networks/IntegerNetwork.h"
#include "host/HostSettings.h"
#include "host/Utf8.h"
#include "text/WordChunk.h"
#include "tools/PrintedPage.h"
#include "tools/ScannedPage.h"
#include "tools/TextDistance.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <fstream>
#include <iostream>
#include <iterator>

// The engine asks for the features of each final reading. Here it asks us, and we write them down.
#define Wd_ReadingFeatures readingFeaturesOf
#include "lines/confidence/ConfidenceFeatures.cpp"
#undef Wd_ReadingFeatures

namespace {

struct Judged {
    Box box;
    ConfidenceInput input;
};
std::vector<Judged> judged;

}

void Wd_ReadingFeatures(const SChunk& chunk, const Guess& guess, ConfidenceInput& input) {
    readingFeaturesOf(chunk, guess, input);
    judged.push_back({chunk.box, input});
}

namespace maker {

namespace {

using namespace hostara;

char16_t plainForm(char16_t character) {
    switch (character) {
    case u'’':
    case u'‘': return u'\'';
    case u'“':
    case u'”': return u'"';
    case u'–':
    case u'—': return u'-';
    }
    return character;
}

std::u16string withoutSpaces(const std::string& text) {
    std::u16string letters;
    for (const char16_t character : hostara::fromUtf8(text))
        if (character > u' ') letters += plainForm(character);
    return letters;
}

struct Reading {
    ConfidenceInput input;
    bool isRight;
};

// A chunk is right when all letters in its box are.
std::vector<Reading> readPage(const PrintedPage& printed, const BitImage& image) {
    judged.clear();
    Page* page = newPage(image);
    page->languages[0] = 1;
    Zone whole;
    whole.box = {0, 0, image.width, image.height};
    page->zones.push_back(whole);
    LetterContainer letters;
    const uint32_t result = QuorvexRec(page, nullptr, nullptr, nullptr, &letters, 0, 0);
    deletePage(page);
    if (result != HostResult::Ok) return {};

    std::u16string read;
    for (const Letter& letter : letters.letters()) read += plainForm(letter.code);
    const std::u16string text = withoutSpaces(printed.text);
    const std::vector<bool> isRight = rightLetters(text, read);
    // A page in ruins teaches nothing.
    if (std::ranges::count(isRight, true) * 10 < std::ssize(text) * 6) return {};

    std::vector<Reading> readings;
    for (const Judged& one : judged) {
        bool hasLetters = false, areRight = true;
        for (size_t i = 0; i < read.size(); ++i) {
            const Letter& letter = letters.letters()[i];
            const int x = letter.left + letter.width / 2, y = letter.top + letter.height / 2;
            if (x < one.box.left || x > one.box.right || y < one.box.top || y > one.box.bottom) continue;
            hasLetters = true;
            areRight = areRight && isRight[i];
        }
        if (hasLetters) readings.push_back({one.input, areRight});
    }
    return readings;
}

// How many of the errors are among the readings that the network trusts least.
void report(Network& network, const std::vector<Reading>& readings) {
    std::vector<std::pair<int, bool>> byTrust, byScore;
    for (const Reading& reading : readings) {
        Nn_Evaluate(reading.input, network);
        byTrust.push_back({network.results[0], reading.isRight});
        byScore.push_back({reading.input[0], reading.isRight});
    }
    const auto errors = std::ranges::count(readings, false, &Reading::isRight);
    std::fprintf(stderr, "%zu readings, %.2f %% wrong.\n", readings.size(), 100.0 * errors / readings.size());
    for (auto [name, order] : {std::pair("network", &byTrust), {"score alone", &byScore}}) {
        std::ranges::sort(*order);
        std::fprintf(stderr, "%s:", name);
        for (const int percent : {1, 2, 5, 10, 20}) {
            const auto end = order->begin() + std::ssize(*order) * percent / 100;
            const auto found = std::count_if(order->begin(), end, [](const auto& one) { return !one.second; });
            std::fprintf(stderr, "  %.1f %% of the errors among the %d %% most doubted", 100.0 * found / errors,
                         percent);
        }
        std::fprintf(stderr, "\n");
    }
}

int run(int count, char** arguments) {
    std::string fontList, text;
    int pages = 500;
    for (int i = 1; i < count; ++i) {
        const std::string argument = arguments[i];
        if (argument == "--fonts" && i + 1 < count) {
            fontList = arguments[++i];
        } else if (argument == "--data" && i + 1 < count) {
            setDataDirectory(arguments[++i]);
        } else if (argument == "--pages" && i + 1 < count) {
            pages = std::atoi(arguments[++i]);
        } else {
            std::ifstream file(argument);
            text.append(std::istreambuf_iterator<char>(file), {});
        }
    }
    std::vector<std::string> words;
    for (size_t start = 0; start < text.size();) {
        const size_t end = std::min(text.find_first_of(" \n\t", start), text.size());
        if (end > start) words.push_back(text.substr(start, end - start));
        start = end + 1;
    }
    constexpr size_t wordsOnPage = 260;
    const std::vector<FontEntry> fonts = fontsFor(readFontList(fontList), FontUse::Train);
    if (words.size() <= wordsOnPage || fonts.empty()) {
        std::cerr << "train_confidence --fonts FILE --data DIR [--pages N] TEXT...\n";
        return 2;
    }

    setSetting("Kernel.Ocr.QVR.WordSearch", "0"); // it asks for the features of readings that are not final
    constexpr int partForTrial = 6;               // one page in six
    RandomNumbers random(7);
    std::vector<Reading> learnt, trial;
    for (int number = 0; number < pages; ++number) {
        constexpr int resolutions[] = {150, 200, 300, 300, 300, 400};
        const size_t first = size_t(random.below(int(words.size() - wordsOnPage)));
        std::string passage;
        for (size_t i = first; i < first + wordsOnPage; ++i) passage += words[i] + ' ';
        const FontEntry& font = fonts[size_t(random.below(int(fonts.size())))];
        const double points = random.between(7, 14);
        const int dpi = resolutions[random.below(int(std::size(resolutions)))];
        const PrintedPage printed = printPage(passage, {.font = font.path, .points = points, .dpi = 2 * dpi});
        const ScanWear wear{random.between(0, 0.5), random.between(0, 0.22), random.between(0.3, 0.7),
                            unsigned(number)};
        const std::vector<Reading> readings = readPage(printed, scannedPage(printed.image, wear));
        std::vector<Reading>& place = number % partForTrial == 0 ? trial : learnt;
        place.insert(place.end(), readings.begin(), readings.end());
        std::fprintf(stderr, "\r%d pages, %zu readings", number + 1, learnt.size() + trial.size());
    }
    QuorvexQuit();
    std::fprintf(stderr, "\n");

    // Errors are rare: they count more, or the network would trust everything.
    constexpr int weightOfErrors = 8;
    Examples examples{int(ConfidenceInput().size())};
    for (const Reading& reading : learnt)
        for (int i = 0; i < (reading.isRight ? 1 : weightOfErrors); ++i) examples.add(reading.input, reading.isRight);
    Network network = trainNetwork(examples, {.hidden = 16, .outputs = 1, .passes = 20});
    report(network, trial);
    std::cout << sourceOf(network, "Made by \"train_confidence\".");
    return 0;
}

}

}

int main(int count, char** arguments) { return maker::runProgram(count, arguments, maker::run); }
