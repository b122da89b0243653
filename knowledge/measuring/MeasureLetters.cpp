// Says how many single letters of fonts that nothing was learnt from the engine reads right.
//   measure_letters [--fonts FILE] [--data DIR] [--each] [--least PERCENT] SHAPES [LANGUAGE]
// for example: measure_letters latin1 english. `--each` also lists what is taken for what. Fails when fewer than
// PERCENT are right.
// A letter counts as right when its picture is: size and place on the line tell o from O, and are not asked here.

#include "FontList.h"
#include "LetterPress.h"
#include "Pictures.h"
#include "RunProgram.h"
#include "ShapeSets.h"
#include "bridge/module/ByteStreams.h"
#include "classify/Reclassification.h"
#include "classify/languages/CharLookups.h"
#include "classify/languages/KnowledgeFile.h"
#include "classify/languages/LanguageSets.h"
#include "classify/networks/NetworkVerdict.h"
#include "engine/MemoryPools.h"
#include "engine/Parameters.h"
#include "fragments/PageLimitSetup.h"
#include "text/ReadingList.h"
#include "text/SegmentChunk.h"
#include "text/WordChunk.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <iostream>
#include <map>
#include <stdexcept>

namespace maker {

namespace {

struct Wear {
    const char* name;
    double points;
    int dpi;
    Impression (*print)(double points, int dpi, RandomNumbers&);
};

// Between the sizes and resolutions that are learnt from.
const Wear wears[] = {
    {"8.5 pt, 235 dpi", 8.5, 235, officePrint},       {"10.5 pt, 235 dpi", 10.5, 235, officePrint},
    {"9.5 pt, 300 dpi", 9.5, 300, officePrint},       {"11.5 pt, 300 dpi", 11.5, 300, officePrint},
    {"13 pt, 400 dpi", 13, 400, officePrint},         {"8.5 pt, 145 dpi", 8.5, 145, officePrint},
    {"11 pt, 200 dpi, coarse", 11, 200, coarsePrint},
};

struct Counts {
    int letters = 0, byTemplates = 0, byAll = 0, amongThree = 0;
    void add(const Counts& other) {
        letters += other.letters, byTemplates += other.byTemplates;
        byAll += other.byAll, amongThree += other.amongThree;
    }
};

void load(const std::string& directory, const std::string& file, int (*loader)(const IoCallbacks&)) {
    CIoFileObj stream;
    if (!stream.Open(directory + "/" + file, FileMode::Read) || loader(*stream.callbacks()) < 0)
        throw std::runtime_error("cannot load " + directory + "/" + file);
}

void startEngine() {
    Mem_Startup(-1, 0);
    Sc_RegisterPools();
    Lex_RegisterGuessPool();
    Eng_SetParamDefaults();
    Lang_Startup();
}

class Measurement {
public:
    Measurement(Script script, bool listsMistakes) : script(script), listsMistakes(listsMistakes) {}

    void measure(const FontEntry& font) {
        LetterPress press(font);
        for (size_t wear = 0; wear < std::size(wears); ++wear) {
            Ln_GroupingPageLimits(wears[wear].dpi, wears[wear].dpi);
            RandomNumbers random(977 * wear + std::hash<std::string>()(font.path));
            for (int code = '!'; code < 256; ++code) {
                const char32_t letter = unicodeOf(script, uint8_t(code));
                if (!letter || !Lang_CharIsEnabled(code) || !press.has(letter)) continue;
                const auto printed = press.print(
                    std::u32string(1, letter), wears[wear].print(wears[wear].points, wears[wear].dpi, random), random);
                if (!printed) continue;
                const Counts counts = judge(*printed, code);
                byWear[wear].add(counts);
                byFont[std::filesystem::path(font.path).stem()].add(counts);
                (code < 128 ? ascii : others).add(counts);
            }
        }
    }

    void report() const {
        std::printf("%-34s %8s %10s %10s %10s\n", "", "letters", "templates", "all", "best 3");
        for (const auto& [name, counts] : byFont) print(name, counts);
        for (size_t i = 0; i < std::size(wears); ++i) print(wears[i].name, byWear[i]);
        print("ASCII", ascii);
        print("others", others);
        print("all", all());
        if (!listsMistakes) return;
        std::vector<std::pair<int, std::string>> sorted;
        for (const auto& [what, count] : mistakes) sorted.push_back({-count, what});
        std::ranges::sort(sorted);
        for (const auto& [count, what] : sorted) std::printf("%4d %s\n", -count, what.c_str());
    }

    double percentRight() const { return 100.0 * all().byAll / all().letters; }

private:
    Script script;
    bool listsMistakes;
    std::map<std::string, Counts> byFont;
    Counts byWear[std::size(wears)], ascii, others;
    std::map<std::string, int> mistakes;

    Counts all() const {
        Counts sum = ascii;
        sum.add(others);
        return sum;
    }

    static void print(const std::string& name, const Counts& counts) {
        const double hundredth = std::max(counts.letters, 1) / 100.0;
        std::printf("%-34s %8d %9.2f%% %9.2f%% %9.2f%%\n", name.c_str(), counts.letters, counts.byTemplates / hundredth,
                    counts.byAll / hundredth, counts.amongThree / hundredth);
    }

    char32_t picture(int code) const { return pictureOf(script, unicodeOf(script, uint8_t(code))); }

    Counts judge(const PrintedLetter& printed, int code) {
        ByteRaster raster = printed.raster;
        SChunk chunk{};
        chunk.box = wholeOf(raster);
        chunk.raster = &raster;
        chunk.pieces = printed.pieces;
        Counts counts{1};
        CandidateList list;
        if (Tm_MatchTwice(list, &chunk, nullptr, Visit::First))
            counts.byTemplates = list.candidates.front().code < CharCode::FirstLigature &&
                                 picture(list.candidates.front().code) == picture(code);
        WordChunk word{}; // of this letter alone
        word.box = chunk.box;
        Cls_Reclassify(&chunk, &word, Visit::First);
        int place = 0;
        std::vector<char32_t> seen;
        for (const Guess* guess = chunk.guesses; guess; guess = guess->next) {
            const char32_t shape = guess->name[1] ? 0 : picture(guess->name[0]);
            if (std::ranges::count(seen, shape)) continue;
            seen.push_back(shape);
            if (shape == picture(code)) {
                counts.byAll = place == 0;
                counts.amongThree = place < 3;
                break;
            }
            ++place;
        }
        if (!counts.byAll)
            ++mistakes[std::string(1, char(code)) + " as " + (chunk.guesses ? readingText(*chunk.guesses) : "nothing")];
        Sc_FreeGuesses(&chunk);
        return counts;
    }
};

int run(int count, char** arguments) {
    std::string fontList = "fonts.txt", directory = ".";
    bool listsMistakes = false;
    double least = 0;
    std::vector<std::string> names;
    for (int i = 1; i < count; ++i) {
        const std::string argument = arguments[i];
        if (argument == "--fonts" && i + 1 < count)
            fontList = arguments[++i];
        else if (argument == "--data" && i + 1 < count)
            directory = arguments[++i];
        else if (argument == "--least" && i + 1 < count)
            least = std::atof(arguments[++i]);
        else if (argument == "--each")
            listsMistakes = true;
        else
            names.push_back(argument);
    }
    const auto set = std::ranges::find(shapeSets(), names.empty() ? "" : names[0], &ShapeSet::name);
    if (set == shapeSets().end() || names.size() > 2) {
        std::cerr << "measure_letters [--fonts FILE] [--data DIR] [--each] [--least PERCENT] SHAPES [LANGUAGE]\n";
        return 2;
    }
    startEngine();
    load(directory, names[0] + ".shp", Lang_LoadShapeFile);
    if (names.size() == 2) load(directory, names[1] + ".lng", Lang_LoadLanguageFile);
    Measurement measurement(set->script, listsMistakes);
    for (const FontEntry& font : fontsFor(readFontList(fontList), FontUse::HeldOut)) measurement.measure(font);
    measurement.report();
    return measurement.percentRight() < least;
}

}

}

int main(int count, char** arguments) { return maker::runProgram(count, arguments, maker::run); }
