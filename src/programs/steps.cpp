// Shows what each station makes of a page: line candidates, words, and the readings of every piece, as text and as a
// picture with boxes.

#include "bridge/PageDelivery.h"
#include "bridge/PageLanguages.h"
#include "bridge/PageZones.h"
#include "bridge/Quorvex.h"
#include "control/EngineApi.h"
#include "control/ModuleHooks.h"
#include "control/Recognition.h"
#include "engine/ObjectTable.h"
#include "engine/Parameters.h"
#include "host/HostSettings.h"
#include "host/LanguageNames.h"
#include "host/PnmImage.h"
#include "host/Thresholding.h"
#include "lines/Lines.h"
#include "lines/RecognitionRun.h"
#include "lines/WordPasses.h"
#include "text/ReadingList.h"
#include "text/SChunk.h"
#include "text/Words.h"

#include <cstdio>
#include <cstring>
#include <fstream>
#include <iostream>
#include <utility>

using namespace hostara;

namespace {

constexpr const char* usage = R"(Usage: steps [--language NAME] PAGE DPI [PICTURE]
Prints the line candidates of a page (English by default), the readings of every word after each pass that changed them,
and the words as they leave. PICTURE is a PPM file to write:
candidates green, words blue, letter pieces red.
)";

struct Colour {
    uint8_t red, green, blue;
};
constexpr Colour green{0, 170, 0}, blue{60, 60, 255}, red{255, 60, 60};

// The page, three times as large, so that boxes fit around letters.
class Picture {
public:
    explicit Picture(const BitImage& page) : width(page.width * scale), height(page.height * scale) {
        pixels.resize(size_t(width) * height, Colour{255, 255, 255});
        for (int y = 0; y < height; ++y) {
            const uint8_t* row = page.rows.data() + size_t(y / scale) * page.bytesPerRow;
            for (int x = 0; x < width; ++x) {
                if (row[x / scale / 8] >> (7 - x / scale % 8) & 1) at(x, y) = {120, 120, 120};
            }
        }
    }

    void frame(const Box& box, Colour colour) {
        const int left = box.left * scale, right = box.right * scale + scale - 1;
        const int top = box.top * scale, bottom = box.bottom * scale + scale - 1;
        for (int x = left; x <= right; ++x) dot(x, top, colour), dot(x, bottom, colour);
        for (int y = top; y <= bottom; ++y) dot(left, y, colour), dot(right, y, colour);
    }

    void write(const char* path) const {
        std::ofstream file(path, std::ios::binary);
        file << "P6\n" << width << ' ' << height << "\n255\n";
        file.write(reinterpret_cast<const char*>(pixels.data()), std::streamsize(pixels.size() * sizeof(Colour)));
    }

private:
    static constexpr int scale = 3;
    Colour& at(int x, int y) { return pixels[size_t(y) * width + x]; }
    void dot(int x, int y, Colour colour) {
        if (x >= 0 && x < width && y >= 0 && y < height) at(x, y) = colour;
    }
    int width, height;
    std::vector<Colour> pixels;
};

class OneZone final : public ObjectSource {
public:
    explicit OneZone(int handle) : handle(handle) {}
    int next() override { return std::exchange(handle, 0); }

private:
    int handle;
};

std::string boxText(const Box& box) {
    char text[80];
    std::snprintf(text, sizeof text, "[%d..%d x %d..%d]", box.left, box.right, box.top, box.bottom);
    return text;
}

void showCandidates(int zone, Picture& picture) {
    const auto groups = Grp_GetRegionFragmentGroups(zone);
    for (const FragmentGroupRecord& line : groups->records) {
        std::printf("candidate %s rows %d..%d, %zu fragments, %zu words, %zu small\n", boxText(line.box).c_str(),
                    line.topRow, line.bottomRow, line.main.size(), line.wordStarts.size(), line.shortList.size());
        picture.frame(line.box, green);
    }
}

// One station of a word: what it reads as after a pass, when the pass changed that.
std::string describeReadings(const WordChunk& word) {
    constexpr int shown = 4;
    std::string text;
    for (const SChunk* chunk = word.schunks; chunk; chunk = chunk->next) {
        text += "  ";
        int count = 0;
        for (const Guess* guess = chunk->guesses; guess && count < shown; guess = guess->next, ++count)
            text += readingText(*guess) + (":" + std::to_string(guess->score)) + " ";
    }
    return text;
}

class ReadingsWatch {
public:
    void operator()(const WordPassRecord& record, WordChunk*& word, int mode) {
        record.pass(word, mode);
        if (!word) return;
        const std::string readings = describeReadings(*word);
        if (readings == last) return;
        std::printf("after %s, visit %d, %s:%s\n", record.name, mode, boxText(word->box).c_str(), readings.c_str());
        last = readings;
    }

private:
    std::string last;
};

void showReadings(const SChunk& chunk) {
    std::printf("    %s ink %d flags %x:", boxText(chunk.box).c_str(), chunk.ink, chunk.flags);
    for (const Guess* guess = chunk.guesses; guess; guess = guess->next) {
        std::printf(" %.6s", reinterpret_cast<const char*>(guess->name));
        std::printf("(%d, %d, %x/%x)", guess->score, guess->distance, guess->evidence, guess->marks);
    }
    std::printf("\n");
}

void showWord(const WordChunk& word, Picture& picture) {
    std::string text;
    for (const SChunk* chunk = word.schunks; chunk; chunk = chunk->next)
        text += chunk->guesses ? reinterpret_cast<const char*>(chunk->guesses->name) : "?";
    std::printf("  word \"%s\" %s passes %x flags %x confidence %d lexicon %x\n", text.c_str(),
                boxText(word.box).c_str(), word.passFlags, word.wordFlags, word.confidence, word.lexiconFlags);
    picture.frame(word.box, blue);
    for (const SChunk* chunk = word.schunks; chunk; chunk = chunk->next) {
        showReadings(*chunk);
        picture.frame(chunk->box, red);
    }
}

void readZone(int zone, Picture& picture) {
    OneZone source(zone);
    std::optional<RecognitionRun> run(source);
    run->observer = ReadingsWatch();
    showCandidates(zone, picture);
    for (;;) {
        WordChunk* word = nullptr;
        int region = 0;
        const Supply code = Ln_NextRecognisedLine(word, region);
        if (code == Supply::PageEnd) break;
        if (code == Supply::LineEnd) std::printf("line end\n");
        if (!word) continue;
        showWord(*word, picture);
        Wc_Destroy(word);
    }
    run.reset();
    Eng_FinishRecognition(RunEnd::Failure);
}

int showSteps(const BitImage& image, int language, const char* picturePath) {
    Page* page = newPage(image);
    page->languages[size_t(language)] = 1;
    Zone whole;
    whole.box = {0, 0, image.width, image.height};
    page->zones.push_back(whole);
    Picture picture(image);
    const bool isReady = QuorvexInit() == HostResult::Ok && D_StartSession() == 0 && QVX_SetUpLanguages(*page) &&
                         giveImage(page->image) && SetRegionIntoQuorvex(*page) &&
                         D_PrepareRecognize(ReadingMode::ByResolution) == 0 && Eng_RunRegionBookkeeping() == 0;
    if (isReady) {
        for (const int zone : Obj_Handles(Select::ZonesInOrder)) readZone(zone, picture);
        if (picturePath) picture.write(picturePath);
    }
    QuorvexQuit();
    deletePage(page);
    return isReady ? 0 : 1;
}

}

int main(int count, char** arguments) {
    std::optional<int> language = 0;
    if (count > 2 && arguments[1] == std::string_view("--language")) {
        language = languageNumber(arguments[2]);
        arguments += 2, count -= 2;
    }
    if (count < 3 || !language) {
        std::cerr << usage;
        return 1;
    }
    try {
        setDataDirectory(dataBesideProgram());
        const BitImage image = toBlackAndWhite(readPnm(arguments[1]), std::stoi(arguments[2]));
        const int result = showSteps(image, *language, count > 3 ? arguments[3] : nullptr);
        if (result) std::cerr << "steps: the engine does not take the page\n";
        return result;
    } catch (const std::exception& error) {
        std::cerr << "steps: " << error.what() << '\n';
        return 1;
    }
}
