// Trains the network that judges letters as they stand in their words, and says how well it does on pages that it has
// not seen. Works through pages printed tightly in the learnt fonts, as screens, printers and scanners make them, and
// learns from every piece that the engine cuts out of their words. WORDS is a list of English words, such as
// american-english in /usr/share/dict.
//   train_placed_letters --fonts FILE --data DIR [--pages N] [--further] [--threads N] WORDS > PlacedLetterWeights.h
// Takes some two hours of processor time and 3 GB of memory. The same engine and fonts give the same network.
// With --further, the network that this is built with learns on. The present weights are a mean of such: 7 parts of the
// earlier network and 3 of two that learnt on from it read better than any one of them.

#include "FontList.h"
#include "LetterPress.h"
#include "NetworkSource.h"
#include "NetworkTrainer.h"
#include "Parallel.h"
#include "RandomNumbers.h"
#include "RunProgram.h"
#include "bridge/Quorvex.h"
#include "classify/networks/IntegerNetwork.h"
#include "classify/networks/PlacedLetterWeights.h"
#include "engine/PageGeometry.h"
#include "host/HostSettings.h"
#include "host/Utf8.h"
#include "lines/segmentation/ReadingInPlace.h"
#include "text/SChunk.h"
#include "tools/PrintedPage.h"
#include "tools/ScannedPage.h"

#include <algorithm>
#include <climits>
#include <cmath>
#include <cstdio>
#include <fstream>
#include <functional>
#include <iostream>
#include <iterator>
#include <set>
#include <stdexcept>

#include <sys/wait.h>
#include <unistd.h>

namespace {

// A piece of ink that the engine asked about. The box is in the engine's pixels, and its right and
// bottom are still part of the piece.
struct Seen {
    Box box;
    double scale; // the engine's pixels for one of the page
    PlacedFeatures features;
};
// The engine calls Wc_JudgeInPlace with no word of the page at hand, so readPage leaves here what
// the call needs. All three have to be set before the engine starts, and isScrap refers to a
// PageTruth that must live until it is done.
std::vector<Seen> seen;
int pageDpi;
std::function<bool(const Seen&)> isScrap; // by the text that was printed

}

// The engine asks for its judgement of each piece. Here we write down what it would go by, and spare it the reading of
// those that are no letters.
std::optional<PlacedChances> Wc_JudgeInPlace(const PlacedFeatures& features, const Box& box) {
    // Scraps are written down as well, since readPage learns from both kinds. Only they get an
    // answer, with all of the chance in the last place; for letters and unclear pieces the empty
    // answer leaves the judgement to the engine.
    seen.push_back({box, double(Eng_Page().xDpi) / pageDpi, features});
    if (!isScrap(seen.back())) return std::nullopt;
    PlacedChances chances{};
    chances.back() = 1000;
    return chances;
}

namespace maker {

namespace {

using namespace hostara;

// English has few accents, but other languages are read, too.
struct AccentedLetters {
    char16_t plain;
    std::u16string_view forms;
};
// Three places go by this table: the text gets its accents from it, withoutAccent leads them back
// to the plain letter, and hasAllLetters demands every form of a font. A form added here can
// therefore shut out fonts.
constexpr AccentedLetters accentedLetters[] = {{u'a', u"àáâäãå"}, {u'e', u"èéêë"}, {u'i', u"ìíîï"}, {u'o', u"òóôöõ"},
                                               {u'u', u"ùúûü"},   {u'c', u"ç"},    {u'n', u"ñ"},    {u'A', u"ÀÁÂÄÅ"},
                                               {u'E', u"ÈÉÊ"},    {u'O', u"ÓÔÖ"},  {u'U', u"ÚÛÜ"}};

std::u16string_view formsOf(char16_t plain) {
    const auto found = std::ranges::find(accentedLetters, plain, &AccentedLetters::plain);
    return found == std::end(accentedLetters) ? std::u16string_view{} : found->forms;
}

// The network learns é as e. Letters that are in no row come back as they are.
int withoutAccent(char16_t letter) {
    for (const AccentedLetters& one : accentedLetters)
        if (one.forms.find(letter) != one.forms.npos) return one.plain;
    return letter;
}

// Keeps references only, so the words and the random numbers have to outlive it. The list must not
// be empty, as word() picks from it without looking.
class TextMaker {
public:
    TextMaker(const std::vector<std::string>& words, RandomNumbers& random) : words(words), random(random) {}

    std::string text(int count) {
        std::string result;
        // Counts pieces, not words: one piece may be a date, some initials or two words joined.
        // About one in eleven ends its line.
        for (int i = 0; i < count; ++i) result += next() + (random.below(11) ? ' ' : '\n');
        return result;
    }

private:
    const std::vector<std::string>& words;
    RandomNumbers& random;

    std::string word() { return words[size_t(random.below(int(words.size())))]; }
    // Characters that are repeated in the set are drawn more often, as the comma in `ends`.
    std::string some(std::string_view characters, int count) {
        std::string result;
        for (int i = 0; i < count; ++i) result += characters[size_t(random.below(int(characters.size())))];
        return result;
    }
    std::string number(int digits) { return some("0123456789", digits); }

    std::string next() {
        constexpr std::string_view capitals = "ABCDEFGHIJKLMNOPQRSTUVWXYZ", small = "abcdefghijklmnopqrstuvwxyz",
                                   ends = ",,,...;:!?-";
        const auto upTo = [&](int most) { return 1 + random.below(most); };
        // Drawn before the kind is known, and dropped by the kinds that need no word. About one
        // word in twelve goes through accented().
        std::string result = random.below(12) ? word() : accented(word());
        // Numbers from 23 to 29 have no case and leave the word as it is. They and the capitalised
        // words reach the last line, where one in five gets a mark; the other kinds return at
        // once.
        switch (random.below(30)) {
        case 0: return number(upTo(8));
        case 1: return number(upTo(2)) + '/' + number(upTo(2)) + '/' + number(4);
        case 2: return "$" + number(upTo(3)) + some(",.", 1) + number(upTo(3));
        case 3: return '(' + some(capitals, 1 + upTo(4)) + (random.below(2) ? '.' + some(capitals, 1) : "") + ')';
        case 4: return some("ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789-/&", 3 + upTo(5));
        case 5: return some(small, 1 + upTo(8));
        case 6: return '"' + result + '"';
        case 7: return '(' + result + ')';
        case 8: return result + some("--/'.@&", 1) + word();
        case 9: return number(upTo(3)) + some("-.:/%", 1) + (random.below(2) ? number(upTo(4)) : word());
        case 10:
        case 11:
        // Works byte by byte, which is fine for accented words, too: upperCase leaves the bytes of
        // é alone, so "né" becomes "Né".
        case 12: std::ranges::transform(result, result.begin(), upperCase); return result;
        case 13:
        case 14:
        case 15: result = capitalised(result); break;
        case 16: return result + some("@#$%&*+<=>[]_|!?", 1);
        case 17: return initials(upTo(3));
        case 18: return initials(upTo(2)) + capitalised(result);
        case 19: return capital() + some(small, upTo(2)) + some("..,;:", 1);
        case 20: return '(' + some(capitals, 1 + upTo(4)) + '.' + some(capitals, upTo(2)) + some("),", 1);
        case 21: return capital() + some(thin, 1) + result;
        case 22: return besideThin(upTo(4));
        }
        return random.below(5) ? result : result + some(ends, 1);
    }

    static constexpr std::string_view thin = "iiillltfrj";
    // Thin letters get lost in wide ones that they touch.
    std::string besideThin(int count) {
        std::string result;
        // Wide and thin letters take turns, so a count of 3 gives six letters, such as "miklof".
        for (int i = 0; i < count; ++i) result += some("abcdeghkmnopqsuvwxyzAKLRXZ", 1) + some(thin, 1);
        return result;
    }

    std::string capital() { return some("ABCDEFGHIJKLMNOPQRSTUVWXYZ", 1); }
    // With or without blanks.
    std::string initials(int count) {
        // Chosen once for the whole row, so it reads "J. K. " or "J.K." but never a mixture. The
        // blank at the end also parts the initials from a name that follows.
        const std::string_view end = random.below(2) ? ". " : ".";
        std::string result;
        for (int i = 0; i < count; ++i) (result += capital()) += end;
        return result;
    }

    std::string accented(const std::string& plain) {
        std::string result;
        // A byte is a letter here, because run() takes only words of plain ASCII. Of the letters
        // that have accented forms, about one in three gets one.
        for (const char letter : plain) {
            const std::u16string_view forms = formsOf(char16_t(letter));
            if (forms.empty() || random.below(3))
                result += letter;
            else
                result += toUtf8(std::u16string(1, forms[size_t(random.below(int(forms.size())))]));
        }
        return result;
    }

    static std::string capitalised(std::string word) {
        word[0] = upperCase(word[0]);
        return word;
    }
    static char upperCase(char letter) { return letter >= 'a' && letter <= 'z' ? char(letter - 'a' + 'A') : letter; }
};

// Tells by the printed text what a piece of ink is. The print has twice the page's resolution.
class PageTruth {
public:
    // Measured in pixels of the print. Up to a type size of 16 the floor of 0.8 holds and gives
    // 1.6; a size of 42 gives 2 * 2.1 = 4.2.
    PageTruth(const PrintedPage& page, double typeSize) : tolerance(2 * std::max(0.8, 0.05 * typeSize)) {
        for (const LetterOnPage& letter : page.letters) {
            // The letters have to come in reading order. A long step back to the left begins a new
            // line; a short one, as when a letter reaches under the one before, does not.
            if (lines.empty() || letter.ink.left < lines.back().letters.back().ink.left - 200) lines.emplace_back();
            Line& line = lines.back();
            line.letters.push_back(letter);
            line.top = std::min(line.top, letter.ink.top);
            line.bottom = std::max(line.bottom, letter.ink.bottom);
        }
    }

    // The class of the letter whose ink begins and ends where the piece does.
    int classOf(const Seen& piece) const {
        // The middle is half of this sum, and the print has twice the resolution, so the two
        // factors cancel out. A box from 40 to 59 at scale 1 has its middle at row 100 of the
        // print.
        const double middle = (piece.box.top + piece.box.bottom + 1) / piece.scale;
        const auto line = std::ranges::find_if(
            lines, [=](const Line& candidate) { return middle >= candidate.top && middle <= candidate.bottom; });
        // A piece between the lines is neither learnt as a letter nor as a scrap.
        if (line == lines.end()) return unclear;
        // The last column belongs to the piece, hence the 1: columns 10 to 19 at scale 1 reach
        // from 20 to 40 in the print.
        const double left = 2 * piece.box.left / piece.scale, right = 2 * (piece.box.right + 1) / piece.scale;
        double nearest = 1e9;
        size_t found = 0;
        for (size_t i = 0; i < line->letters.size(); ++i) {
            const double distance = distanceTo(line->letters, i, left, right);
            if (distance < nearest) nearest = distance, found = i;
        }
        // Has to come before the tolerance is looked at: a piece can fit a wide letter well and
        // still have swallowed the thin one beside it.
        if (holdsNeighbour(line->letters, found, left, right)) return noLetter;
        if (nearest <= tolerance) return placedClassOf(withoutAccent(line->letters[found].code));
        // Near misses are left out, as either answer might teach something wrong. With a tolerance
        // of 1.6, these are the distances above 1.6 and below 2.88.
        return nearest < 1.8 * tolerance ? unclear : noLetter;
    }

private:
    struct Line {
        std::vector<LetterOnPage> letters{}; // from left to right
        // Such that the first letter sets both.
        int top = INT_MAX, bottom = 0;
    };
    // Below zero, by which readPage knows that there is nothing to learn.
    static constexpr int unclear = -2;
    std::vector<Line> lines;
    const double tolerance;

    // Whether most of what a neighbour has to itself lies in the piece, too: often just a point. Those that mostly lie
    // over or under the letter don't tell.
    static bool holdsNeighbour(const std::vector<LetterOnPage>& letters, size_t i, double left, double right) {
        const PixelRect& ink = letters[i].ink;
        const auto isHeld = [](const PixelRect& neighbour, double ownWidth, double heldWidth) {
            // More than half of the neighbour must stand clear of the letter, and more than two
            // thirds of that part must be in the piece. A neighbour from 100 to 110 beside a
            // letter that begins at 108 has 8 to itself: a piece from 102 holds 6 of them and has
            // it, one from 103 holds 5 and has not.
            return 2 * ownWidth > neighbour.right - neighbour.left && 3 * heldWidth > 2 * ownWidth;
        };
        if (i > 0) {
            const PixelRect& before = letters[i - 1].ink;
            // What both letters cover belongs to neither alone, so the neighbour's own part ends
            // where the letter begins.
            const double end = std::min(before.right, ink.left);
            if (isHeld(before, end - before.left, end - left)) return true;
        }
        if (i + 1 == letters.size()) return false;
        const PixelRect& after = letters[i + 1].ink;
        const double start = std::max(after.left, ink.right);
        return isHeld(after, after.right - start, right - start);
    }

    // Letters that reach over one another may be parted anywhere between.
    static double distanceTo(const std::vector<LetterOnPage>& letters, size_t i, double left, double right) {
        // Nothing between a and b, in whichever order they come; outside, the way to the nearer of
        // them.
        const auto farFrom = [](double place, double a, double b) {
            return std::max({std::min(a, b) - place, place - std::max(a, b), 0.0});
        };
        const PixelRect& ink = letters[i].ink;
        // If the letter begins at 50 and the one before ends at 54, a cut from 50 to 54 is exact,
        // and one at 57 is 3 off.
        const double before = i && letters[i - 1].ink.right > ink.left ? letters[i - 1].ink.right : ink.left;
        const double after =
            i + 1 < letters.size() && letters[i + 1].ink.left < ink.right ? letters[i + 1].ink.left : ink.right;
        // The worse side counts, so a piece that fits at one end only is no match.
        return std::max(farFrom(left, ink.left, before), farFrom(right, after, ink.right));
    }
};

// Goes through a file from one process to another as plain bytes, so it must hold no pointers and
// nothing that owns memory.
struct Learnt {
    PlacedFeatures features;
    int code;
};

std::vector<Learnt> readPage(const PageTruth& truth, const BitImage& image) {
    seen.clear();
    pageDpi = image.xDpi;
    isScrap = [&](const Seen& piece) { return truth.classOf(piece) == noLetter; };
    Page* page = newPage(image);
    page->languages[0] = 1;
    Zone whole;
    whole.box = {0, 0, image.width, image.height};
    page->zones.push_back(whole);
    LetterContainer letters;
    const uint32_t result = QuorvexRec(page, nullptr, nullptr, nullptr, &letters, 0, 0);
    // Comes before the result is looked at, so that a failed page is freed, too.
    deletePage(page);
    if (result != HostResult::Ok) return {};
    std::vector<Learnt> learnt, scraps;
    std::set<std::array<int, 4>> known;
    for (const Seen& piece : seen) {
        const Box& box = piece.box;
        // The engine may ask about the same box again. Only the first time counts, or such pieces
        // would weigh more than others.
        if (!known.insert({box.left, box.top, box.right, box.bottom}).second) continue;
        const int code = truth.classOf(piece);
        if (code >= 0) (code == noLetter ? scraps : learnt).push_back({piece.features, code});
    }
    // With more scraps the network takes worn letters for some. Ruined pages give masses of them. The letters of a page
    // are much alike: more pages teach more than all of them.
    const size_t letterCount = learnt.size(), kept = std::min(7 * scraps.size() / 10, letterCount);
    // Takes them evenly from the whole page: of 1000 scraps beside 300 letters, 300 are kept,
    // namely 0, 3, 6, 10 and so on. Without scraps nothing is kept, and the division is never
    // reached.
    for (size_t i = 0; i < kept; ++i) learnt.push_back(scraps[i * scraps.size() / kept]);
    constexpr size_t part = 2;
    // Every second one moves to the front. Reading is never behind writing, so nothing is
    // overwritten before its turn: of 7, those at 0, 2 and 4 stay.
    for (size_t i = 0; i < learnt.size() / part; ++i) learnt[i] = learnt[i * part];
    learnt.resize(learnt.size() / part);
    return learnt;
}

bool hasAllLetters(const FontEntry& font) {
    LetterPress press(font);
    // From ! to ~, the same range that run() allows in words. The text also draws digits and marks
    // from it.
    for (char32_t letter = U'!'; letter < 127; ++letter)
        if (!press.has(letter)) return false;
    for (const AccentedLetters& one : accentedLetters)
        for (const char16_t letter : one.forms)
            if (!press.has(letter)) return false;
    return true;
}

// The same number gives the same page.
std::vector<Learnt> learnPage(int number, const std::vector<FontEntry>& fonts, const std::vector<std::string>& words) {
    constexpr int resolutions[] = {145, 180, 200, 235, 300}, wordsOnPage = 40;
    RandomNumbers random{uint64_t(number)};
    const int dpi = resolutions[random.below(int(std::size(resolutions)))];
    const FontEntry& font = fonts[size_t(random.below(int(fonts.size())))];
    // Odd pages are rough: they have smaller type, more wear and sometimes the unevenness of a
    // typewriter.
    const bool isRough = number % 2;
    // Even in the logarithm, so that small type comes more often: half of the rough pages lie
    // below about 22 pixels, the root of 12 * 42. At 180 dpi, 30 pixels are 12 points.
    const double typeSize = isRough ? std::exp(random.between(std::log(12.0), std::log(42.0))) : random.between(14, 42),
                 points = typeSize * 72 / dpi; // in pixels and points
    // Letters are never set wider than usual. What is drawn above zero becomes zero, which leaves
    // about one page in five with normal spacing.
    const double space = std::min(random.between(-0.12, 0.03), 0.0);
    const bool isFromScreen = random.below(3) == 0;
    const bool isTyped = isRough && font.strokes == Strokes::Slab && random.below(2);
    const PrintedPage printed =
        printPage(TextMaker(words, random).text(wordsOnPage), {.font = font.path,
                                                               .points = points,
                                                               .dpi = 2 * dpi,
                                                               .letterSpace = space * points,
                                                               .hasOldStyleDigits = random.below(6) == 0,
                                                               .unevenness = isTyped ? 0.03 * points : 0,
                                                               .letterGrid = isFromScreen ? 2 : 0});
    const ScanWear wear{random.between(0, 0.6),
                        random.between(0, 0.15),
                        random.between(0.27, 0.66),
                        unsigned(number),
                        isRough ? random.between(0, 0.3) : 0,
                        int(typeSize / 2)};
    // The PageTruth lives until readPage returns, as long as isScrap is in use.
    return readPage(PageTruth(printed, typeSize), scannedPage(printed.image, wear));
}

// The network as it was built in. Its last two vectors have a place for each class, as many as
// run() asks of a new network, so report() can take either.
Network presentNetwork() {
    return {{layerOf(hiddenScale, bytesOf<hiddenBiases>, bytesOf<hiddenWeights>),
             layerOf(outputScale, bytesOf<outputBiases>, bytesOf<outputWeights>)},
            std::vector<uint16_t>(noLetter + 1),
            std::vector<int16_t>(noLetter + 1)};
}

void report(Network& network, const Examples& trial) {
    int letters = 0, right = 0, scraps = 0, seenAsScraps = 0, lost = 0;
    for (int i = 0; i < trial.count(); ++i) {
        Nn_Evaluate(trial.example(i), network);
        // The class with the highest result wins, and of equals the first.
        const int best = int(std::ranges::max_element(network.results) - network.results.begin());
        const int code = trial.classes[size_t(i)];
        if (code == noLetter) {
            ++scraps;
            seenAsScraps += best == noLetter;
        } else {
            ++letters;
            // A letter is right, lost or taken for another. Of 1000 with 950 right and 20 lost, 30
            // were misread.
            right += best == code;
            lost += best == noLetter;
        }
    }
    std::fprintf(stderr, "%.2f %% of %d letters right, %.2f %% taken for none; %.2f %% of %d others seen.\n",
                 100.0 * right / letters, letters, 100.0 * lost / letters, 100.0 * seenAsScraps / scraps, scraps);
}

// The engine reads one page at a time, so others are read by further processes.
class PageReaders {
public:
    PageReaders(int pages, const std::vector<FontEntry>& fonts, const std::vector<std::string>& words) {
        for (int reader = 0; reader < threadCount; ++reader) {
            // Opened before the fork, so that parent and child hold the same file.
            files.push_back(std::tmpfile());
            if (!files.back()) throw std::runtime_error("no room for the pages");
            readers.push_back(fork());
            if (readers.back() != 0) continue;
            // The readers deal out the pages in turn: of four, the second reads 1, 5, 9 and so on.
            // next() counts on this order.
            for (int number = reader; number < pages; number += threadCount) {
                const std::vector<Learnt> learnt = learnPage(number, fonts, words);
                const size_t count = learnt.size();
                std::fwrite(&count, sizeof count, 1, files.back());
                std::fwrite(learnt.data(), sizeof(Learnt), count, files.back());
                if (reader == 0) std::fprintf(stderr, "\r%d pages", number + 1);
            }
            // _exit writes no buffers out, so the pages have to be flushed first. A normal exit
            // would also write what the child has inherited in the parent's buffers.
            std::fflush(files.back());
            _exit(0);
        }
        for (size_t reader = 0; reader < readers.size(); ++reader) {
            int status = 0;
            // Waits for every reader before the first page is handed out. A reader that failed or
            // crashed ends the whole run, as its pages would be missing.
            if (waitpid(readers[reader], &status, 0) < 0 || status != 0)
                throw std::runtime_error("a page can't be read");
            // The position in the file is shared with the child, which has left it at the end.
            std::rewind(files[reader]);
        }
        std::fprintf(stderr, "\n");
    }
    ~PageReaders() {
        // Closing also removes the temporary files.
        for (std::FILE* file : files) std::fclose(file);
    }

    // Of one page after the other.
    std::vector<Learnt> next() {
        // With four files, page 5 is the second record of file 1. Each call moves on, so pages
        // come only once and in order, and no more of them than were asked for.
        std::FILE* file = files[size_t(page++) % files.size()];
        size_t count = 0;
        // The count stays 0 if it can't be read, so the vector stays empty. A disk that ran full
        // shows here, as a record that breaks off.
        bool isWhole = std::fread(&count, sizeof count, 1, file) == 1;
        std::vector<Learnt> learnt(count);
        isWhole = isWhole && std::fread(learnt.data(), sizeof(Learnt), count, file) == count;
        if (!isWhole) throw std::runtime_error("no room for the pages");
        return learnt;
    }

private:
    std::vector<std::FILE*> files;
    std::vector<pid_t> readers;
    int page = 0;
};

int run(int count, char** arguments) {
    std::string fontList;
    std::vector<std::string> words;
    int pages = 12000;
    bool learnsOn = false;
    for (int i = 1; i < count; ++i) {
        const std::string argument = arguments[i];
        if (argument == "--fonts" && i + 1 < count) {
            fontList = arguments[++i];
        } else if (argument == "--data" && i + 1 < count) {
            setDataDirectory(arguments[++i]);
        } else if (argument == "--pages" && i + 1 < count) {
            pages = std::atoi(arguments[++i]);
        } else if (argument == "--further") {
            learnsOn = true;
        } else if (argument == "--threads" && i + 1 < count) {
            setThreadCount(std::atoi(arguments[++i]));
        } else {
            std::ifstream file(argument);
            // Words with other characters are passed over; the accents are put in later, by
            // TextMaker.
            for (std::string word; file >> word;)
                if (std::ranges::all_of(word, [](char c) { return c > ' ' && c < 127; })) words.push_back(word);
        }
    }
    std::vector<FontEntry> fonts = fontsFor(readFontList(fontList), FontUse::Train);
    std::erase_if(fonts, [](const FontEntry& font) { return !hasAllLetters(font); });
    if (words.empty() || fonts.empty()) {
        std::cerr << "train_placed_letters --fonts FILE --data DIR [--pages N] [--further] [--threads N] WORDS\n";
        return 2;
    }

    constexpr int partForTrial = 12; // one page in twelve
    Examples examples{placedFeatures}, trial{placedFeatures};
    // Reads all pages before it returns. The data directory and the number of threads must be set
    // by now, as the readers inherit them.
    PageReaders readers(pages, fonts, words);
    // Pages 0, 12, 24 and so on are for trial. As a page depends on its number alone, the same
    // fonts and words give the same trial each time.
    for (int page = 0; page < pages; ++page)
        for (const Learnt& one : readers.next()) (page % partForTrial ? examples : trial).add(one.features, one.code);
    Network present = presentNetwork();
    // Judged on the same trial pages as the new network, so the two lines can be compared.
    if (learnsOn) report(present, trial);
    Network network = trainNetwork(
        examples,
        {.hidden = 192, .outputs = noLetter + 1, .passes = learnsOn ? 6 : 7, .start = learnsOn ? &present : nullptr});
    report(network, trial);
    // Only the source goes to the standard output, which becomes the header. Progress and reports
    // go to stderr.
    std::cout << sourceOf(network, "Made by \"train_placed_letters\".");
    return 0;
}

}

}

int main(int count, char** arguments) { return maker::runProgram(count, arguments, maker::run); }
