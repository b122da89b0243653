// Shows why a page is read as it is: the readings of every word after each pass, as text, and as a picture with boxes.

#include "control/ModuleHooks.h"
#include "control/Recognition.h"
#include "engine/ObjectTable.h"
#include "engine/PageImage.h"
#include "engine/Parameters.h"
#include "host/CodePages.h"
#include "host/HostSettings.h"
#include "host/LanguageNames.h"
#include "host/Utf8.h"
#include "imaging/bitmap/BitCounts.h"
#include "imaging/components/ConnectedComponents.h"
#include "lines/flow/Lines.h"
#include "lines/flow/RecognitionRun.h"
#include "lines/flow/WordPasses.h"
#include "pipeline/regions/MergingSteps.h"
#include "programs/Numbers.h"
#include "programs/PageView.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"
#include "text/Words.h"

#include <algorithm>
#include <cstdio>
#include <iostream>
#include <map>
#include <optional>
#include <stdexcept>
#include <utility>

using namespace hostara;

namespace {

constexpr const char* usage = R"(Usage: steps [OPTION]... PAGE [PICTURE]
Shows how the engine reads a page: the line candidates, the readings of every word after each pass that changed them,
the words as they leave, and print that is lost, with what it was taken for. Boxes are left,top,right,bottom on the page
as the engine has it, which may be enlarged.

  --at X,Y           only what stands at this place of PAGE, as `recognise --letters` prints it
  --language NAME    english when not given
  --dpi N            guessed from the page when not given

PICTURE is a PPM file to write: candidates green, words blue, letter pieces red.
)";

// The first file is the page, the second the picture to write. The place is given in pixels of the
// file, and showSteps turns it into one of the prepared page.
struct Options {
    std::vector<std::string> files;
    int language = 0, dpi = 0; // dpi 0: not known
    std::optional<Point> place;
};

constexpr Colour green{0, 170, 0}, blue{60, 60, 255}, red{255, 60, 60};

// The page is shown three times as large, so that boxes fit around letters.
constexpr int scale = 3;

Picture pictureOf(const BitImage& page) {
    Picture picture(page.width * scale, page.height * scale);
    for (int y = 0; y < picture.height; ++y) {
        const uint8_t* row = page.rows.data() + size_t(y / scale) * page.bytesPerRow;
        // Eight pixels to a byte, the leftmost in the highest bit. For x = 30 the page's pixel is
        // 10, which is bit 5 of byte 1.
        for (int x = 0; x < picture.width; ++x)
            if (row[x / scale / 8] >> (7 - x / scale % 8) & 1) picture.dot(x, y, {120, 120, 120});
    }
    return picture;
}

// Right and bottom belong to the box, so they go to the last of the three pixels: a box from 4 to
// 4 becomes 12 to 14.
Box enlarged(const Box& box) {
    return {.left = box.left * scale,
            .top = box.top * scale,
            .right = box.right * scale + scale - 1,
            .bottom = box.bottom * scale + scale - 1};
}

class AllZones final : public ObjectSource {
public:
    // Handle 0 tells the engine that there are no more zones.
    int next() override { return position < zones.size() ? zones[position++] : 0; }
    // Taken when the object is made, so regions have to be found by then.
    const std::vector<int> zones = Obj_Handles(Select::ZonesInOrder);

private:
    size_t position = 0;
};

std::string boxText(const Box& box) {
    char text[80];
    std::snprintf(text, sizeof text, "%d,%d,%d,%d", box.left, box.top, box.right, box.bottom);
    return text;
}

std::string utf8(const Guess& guess) {
    std::u16string text;
    for (const char code : nameOf(guess)) {
        // Unread guesses keep this sign, one for each character of their name. The others are
        // looked up in the code page of the page's languages; the cast keeps codes above 127 from
        // turning negative.
        char16_t character = unreadCharacter;
        if (!isUnread(guess)) toUnicode(pageLanguages().codePage, uint8_t(code), character);
        text += character;
    }
    return toUtf8(text);
}

// Lists the lines as proposed for a zone, so it is called before the run has read them.
void showCandidates(int zone, Picture& picture) {
    const auto groups = Grp_GetRegionFragmentGroups(zone);
    for (const FragmentGroupRecord& line : groups->records) {
        std::printf("candidate %s, %zu fragments, %zu words\n", boxText(line.box).c_str(), line.main.size(),
                    line.wordStarts.size());
        picture.frame(enlarged(line.box), green);
    }
}

// The best readings of every chunk, with their scores.
std::string readingsOf(const WordChunk& word) {
    constexpr int shown = 4;
    std::string text;
    for (const SChunk& chunk : chunksOf(word)) {
        text += " [";
        int count = 0;
        // Follows the list from its head and stops after four. Two guesses give " [a 12 o 30]",
        // and a chunk without guesses " []", so that the brackets still count the chunks.
        for (const Guess* guess = chunk.guesses; guess && count < shown; guess = guess->next, ++count)
            text += (count ? " " : "") + utf8(*guess) + " " + std::to_string(guess->score);
        text += "]";
    }
    return text;
}

// Without a place all is wanted.
using Place = std::optional<Point>;

bool isWanted(const Place& place, const Box& box) {
    // All four sides belong to the box.
    return !place || (place->x >= box.left && place->x <= box.right && place->y >= box.top && place->y <= box.bottom);
}

void showLoss(const Place& place, const Box& print, const char* as) {
    if (isWanted(place, print)) std::printf("lost, %s: %s\n", as, boxText(print).c_str());
}

bool isInRegion(const Place& place, int zone) {
    // Tests the rectangles of the outline and not the box round them, so a place in a notch of the
    // region is outside it.
    return std::ranges::any_of(Obj_At(zone)->outline.rects, [&](const Box& part) { return isWanted(place, part); });
}

// Tells when a pass changes what a word reads as.
class ReadingsWatch {
public:
    explicit ReadingsWatch(const Place& place) : place(place) {}

    // The first look notes what the word read as before the step, so that a change made elsewhere
    // is not put down to this step. The word is a reference because the step may set another chunk
    // in its place, and the second look must start from that one.
    void operator()(const WordStepName& step, WordChunk*& word, const std::function<void()>& run) {
        tellAll({step.stage, "before"}, word);
        run();
        tellAll(step, word);
    }

private:
    // Steps may change all words that follow in the line.
    void tellAll(const WordStepName& step, const WordChunk* word) {
        // Goes to the end of the chain, even where the word it starts with is not wanted.
        for (; word; word = word->next)
            if (isWanted(place, word->box)) tell(step, *word);
    }

    void tell(const WordStepName& step, const WordChunk& word) {
        // A box not met before gets an empty entry, so the word's first readings are printed. A
        // word whose box changes counts as a new one.
        std::string& last = lastReadings[boxText(word.box)];
        std::string readings = readingsOf(word);
        // Keeps passes without effect silent; a "before" line thus appears only when the readings
        // differ from those told last.
        if (readings == last) return;
        std::printf("%s, %s: word %s%s\n", step.stage, step.name, boxText(word.box).c_str(), readings.c_str());
        last = std::move(readings);
    }

    Place place;
    std::map<std::string, std::string> lastReadings; // by the word's box
};

void showWord(const WordChunk& word) {
    // Joins the first guess of each chunk, with a question mark where there is none.
    std::string text;
    for (const SChunk& chunk : chunksOf(word)) text += chunk.guesses ? utf8(*chunk.guesses) : "?";
    const char* known = word.passFlags & Pass::InLexicon ? ", known" : "";
    std::printf("left as \"%s\"%s: word %s%s\n", text.c_str(), known, boxText(word.box).c_str(),
                readingsOf(word).c_str());
}

// Makes a full recognition run with two observers attached, and fetches the words until the page
// ends. What the passes do is printed by the observers while the next word is fetched; the words
// as they leave are shown here.
void readZones(const Place& place, Picture& picture) {
    AllZones source;
    // Only a note: the reading goes on, since print outside all regions may still be reported as
    // lost.
    if (std::ranges::none_of(source.zones, [&](int zone) { return isInRegion(place, zone); }))
        std::puts("in no text region");
    // Optional, so that the run can be ended by hand before Eng_FinishRecognition, and not at the
    // end of the function.
    std::optional<RecognitionRun> run(source);
    // Both observers must be in place before the first word is fetched, or its passes would go
    // unseen.
    run->observer = ReadingsWatch(place);
    run->lossObserver = [&](const Box& print, const char* as) { showLoss(place, print, as); };
    // With a place given, the candidates are left out of both the list and the picture.
    if (!place)
        for (const int zone : source.zones) showCandidates(zone, picture);
    for (;;) {
        WordChunk* word = nullptr;
        int region = 0;
        const Supply supply = Ln_NextRecognisedLine(word, region);
        if (supply == Supply::PageEnd) break;
        // No word does not mean the end; only PageEnd stops the loop.
        if (!word) continue;
        if (isWanted(place, word->box)) showWord(*word);
        // The picture gets all words, also when a place limits what is printed.
        picture.frame(enlarged(word->box), blue);
        for (const SChunk* chunk = word->schunks; chunk; chunk = chunk->next) picture.frame(enlarged(chunk->box), red);
        // Last, because the frames above still walk through the word's chunks.
        Wc_Destroy(word);
    }
    run.reset();
    Eng_FinishRecognition(RunEnd::Failure);
}

// Where a place of the scan lies on the prepared page.
Point prepared(Point place, const PagePreparation& preparation) {
    // The shifts are counted in columns and rows of the scan, so they are added before the
    // scaling. With a shift of 3 at column 10 and a scale of 2 both ways, 10,20 becomes 20,46. The
    // cast turns a negative column into a huge one, which fails the test.
    if (size_t(place.x) < preparation.shifts.size()) place.y += preparation.shifts[size_t(place.x)];
    return {place.x * preparation.across, place.y * preparation.down};
}

// Ink of the scan that is no longer at its place once the page is cleaned; without a wanted place only how many pieces.
// On a page that was turned nothing is at its place.
void showCleaned(const Place& place, PageInEngine& given) {
    const Bitmap& page = Eng_PageImage();
    if (Eng_Page().skewCorrections) return;
    // Only a view of the scan's memory, without a copy.
    const ImageRows scan{given.scan.rows.data(), given.scan.bytesPerRow, given.scan.width, given.scan.height};
    int pieces = 0, stopped = 0;
    const auto look = [&](const FoundComponent& found) {
        // Both corners are carried over, the second being the first pixel outside. At double width
        // a piece at 5 that is 3 wide runs from 10 to 16, and so ends at column 15.
        const Point first = prepared({found.left, found.top}, given.preparation);
        const Point end = prepared({found.left + found.width, found.top + found.height}, given.preparation);
        const Box box{.left = first.x,
                      .top = first.y,
                      .right = std::min(end.x, page.width) - 1,
                      .bottom = std::min(end.y, page.height) - 1};
        if (!isWanted(place, box)) return 0;
        // A piece counts as gone only when its whole box is empty; a single dot of ink in it is
        // enough to keep it off the list.
        for (int y = box.top; y <= box.bottom; ++y)
            if (inkInRange(page.row(y), box.left, box.right)) return 0;
        if (place) showLoss(place, box, "cleaned away");
        ++pieces;
        return 0;
    };
    Ip_BoundBoxes1(scan, {.connectivity = Connectivity::Eight}, look, stopped);
    if (!place && pieces) std::printf("lost, cleaned away: %d specks\n", pieces);
}

// What this takes off the page must be gone before the engine is.
void findRegions() {
    Bitmap drawnShapes;
    findZones(drawnShapes);
}

// Takes a copy of the options, because the place is replaced by its counterpart on the prepared
// page, which the observers then compare with.
void showSteps(Options options) {
    PageInEngine given = giveToEngine(options.files[0], options.dpi, options.language);
    if (options.place) { // of the pixels that one of the file has become, the last, as boxes may begin there
        const int enlargement = given.scan.enlargement;
        // At enlargement 2 the place 10,20 becomes 21,41.
        const Point place{options.place->x * enlargement + enlargement - 1,
                          options.place->y * enlargement + enlargement - 1};
        options.place = prepared(place, given.preparation);
    }
    // Set before the regions are sought. A region that another one takes is passed over; only one
    // that is dropped is told as lost.
    Pg_MergeWatch() = [&](const char* step, int region, int taker) {
        if (!taker) showLoss(options.place, Obj_At(region)->outline.box, step);
    };
    findRegions();
    showCleaned(options.place, given);
    // The regions are prepared only if the first call succeeds.
    if (D_PrepareRecognize(ReadingMode::ByResolution) != 0 || Eng_PreparePageRegions() != 0)
        throw std::runtime_error("the page can't be read");
    // Drawn from the prepared page, as the boxes are in its pixels and not in those of the file.
    Picture picture = pictureOf(given.page->image);
    readZones(options.place, picture);
    if (options.files.size() > 1) picture.write(options.files[1]);
    QuorvexQuit();
}

Options readOptions(int count, char** arguments) {
    Options options;
    for (int i = 1; i < count; ++i) {
        const std::string_view option = arguments[i];
        if (!option.starts_with("--")) {
            options.files.emplace_back(option);
            continue;
        }
        // Every option here takes a value, so the index moves on once more. A name with a single
        // dash was taken as a file above.
        if (++i == count) throw std::runtime_error("a value is missing");
        const std::string value = arguments[i];
        if (option == "--dpi") {
            options.dpi = toNumber(value, "--dpi");
        } else if (option == "--at") {
            const size_t comma = value.find(',');
            if (comma == std::string::npos) throw std::runtime_error("--at needs X,Y");
            options.place = Point{toNumber(value.substr(0, comma), "--at"), toNumber(value.substr(comma + 1), "--at")};
        } else if (const std::optional<int> language = languageNumber(value); option == "--language" && language) {
            // Reached only for --language with a known name; an unknown name falls through to the
            // same message as an unknown option.
            options.language = *language;
        } else {
            throw std::runtime_error("what is " + std::string(option) + " " + value + "?");
        }
    }
    return options;
}

}

int main(int count, char** arguments) {
    try {
        // The count is tested first, so that arguments[1] is looked at only when it is there. Help
        // is recognised in the first position only.
        if (count < 2 || arguments[1] == std::string_view("--help")) {
            std::cerr << usage;
            return count < 2;
        }
        const Options options = readOptions(count, arguments);
        if (options.files.empty()) throw std::runtime_error("which page?");
        setDataDirectory(dataBesideProgram());
        showSteps(options);
        return 0;
    } catch (const std::exception& error) {
        std::cerr << "steps: " << error.what() << '\n';
        return 1;
    }
}
