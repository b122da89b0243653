#include "lines/proofreading/Gleaning.h"

#include "classify/languages/LanguageSets.h"
#include "engine/EngineState.h"
#include "engine/RegionObject.h"
#include "fragments/PageLimits.h"
#include "imaging/rects/BoxSize.h"
#include "lines/finishing/ReadingDecisions.h"
#include "lines/flow/LaterPasses.h"
#include "lines/flow/Lines.h"
#include "lines/flow/RecognitionRun.h"
#include "lines/proofreading/PrintPlaces.h"
#include "lines/proofreading/Proof.h"
#include "lines/proofreading/Proofreading.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"
#include "text/SegmentChunk.h"
#include "text/Words.h"

#include <algorithm>
#include <climits>
#include <utility>

namespace {

using WordList = std::vector<WordChunk*>;

WordList listOf(const TextLine& line) {
    WordList words;
    for (WordChunk& word : wordsOf(line)) words.push_back(&word);
    return words;
}

int meanConfidence(Words words) {
    int sum = 0, count = 0;
    for (const WordChunk* word : words)
        for (const SChunk& chunk : chunksOf(*word)) {
            sum += bestScore(chunk);
            ++count;
        }
    return sum / std::max(count, 1);
}

bool hasOnlyStrokes(const TextLine& line) {
    const auto isStroke = [](const SChunk& chunk) {
        return Lang_CharHasAttr(firstCharacter(&chunk), Look::SingleStroke);
    };
    return std::ranges::all_of(wordsOf(line),
                               [&](const WordChunk& word) { return std::ranges::all_of(chunksOf(word), isStroke); });
}

// A word of one unread chunk stands for the ink while it is read.
WordChunk* standIn(const Box& letters, TextLine& line, int region) {
    WordChunk* word = Wc_NewRaw();
    word->line = &line;
    word->region = region;
    word->baseRow = letters.bottom;
    word->schunks = Sc_Alloc();
    word->box = word->schunks->box = letters;
    Ln_PlaceWordInLine(*word, line);
    return word;
}

// On a page of print, one look in 40 finds something. Dirt has ink without end, and gives nothing.
bool isHopeless() {
    constexpr int most = 120;
    return currentRun().driver.looksInVain > most;
}

// `letters` reaches from the top of capitals to the baseline. False: the line has got no words.
bool readInto(TextLine& line, const Box& letters, int region, Expected expected = Expected::Words) {
    constexpr float usualPitch = 0.7F, fixedPitch = 0.95F, usualWidth = 0.65F; // of the capitals' height
    const float height = float(Box_Height(letters));
    if (!isProofreadSize(height) || 3 * Box_Width(letters) < Box_Height(letters)) return false;
    if (!line.metrics.charWidth) line.metrics.charWidth = int(usualWidth * height); // which tells dashes apart
    WordChunk* word = standIn(letters, line, region);
    const Words words(&word, 1);
    Lang_SelectRegionCharSet(word);
    const LineScale scale{height, height * (expected == Expected::Words ? usualPitch : fixedPitch)};
    int& inVain = currentRun().driver.looksInVain;
    ++inVain;
    if (Proof(words, words, scale, currentAlphabet()).fillIn(expected)) {
        inVain = 0;
        return true;
    }
    Wc_Destroy(word);
    return false;
}

// Small letters look like capitals where none is tall, or so few that their tops hardly count as ink. If they can't be
// read as such, they are read as small ones, unless these would reach above the first row that was looked at: it may
// have cut taller letters.
bool readAtEitherSize(TextLine& line, Box letters, int firstRow, int region) {
    if (readInto(line, letters, region)) return true;
    letters.top -= Box_Height(letters) / 2;
    return letters.top >= firstRow && readInto(line, letters, region);
}

// With most of its rows and most of its columns.
bool liesIn(const Box& box, const Box& other) {
    return 2 * sharedRows(box, other) > topToBottom(box) && 2 * sharedColumns(box, other) > leftToRight(box);
}

// The parts of a band in whose columns none of the boxes stands.
std::vector<Box> freeParts(Box band, std::vector<Box> boxes) {
    std::ranges::sort(boxes, {}, &Box::left);
    std::vector<Box> parts;
    const auto addUpTo = [&](int right) {
        if (right - band.left >= Box_Height(band))
            parts.push_back({.left = band.left, .top = band.top, .right = right, .bottom = band.bottom});
    };
    for (const Box& box : boxes) {
        addUpTo(box.left - 1);
        band.left = std::max(band.left, box.right + 1);
    }
    addUpTo(band.right);
    return parts;
}

void addWordBoxes(const TextLine& line, std::vector<Box>& boxes) {
    for (const WordChunk& word : wordsOf(line)) boxes.push_back(word.box);
}

void settleNewWords(TextLine& line) {
    Ln_AdoptWords(&line);
    for (WordChunk& word : wordsOf(line))
        if (!word.fontNumber) Font_RecheckWord(&word);
}

// read(line) fills a new line, and says whether its words take the place of the old ones.
bool replaceWords(TextLine& line, const WordList& old, auto read) {
    TextLine* fresh = Ln_New();
    const bool isBetter = !old.empty() && read(*fresh);
    if (isBetter) {
        for (WordChunk* word : old) Wc_Destroy(word);
        while (fresh->firstWord) Ln_PlaceWordInLine(*fresh->firstWord, line);
        settleNewWords(line);
    }
    Ln_FreeLineWithWords(fresh);
    return isBetter;
}

// In the place of the line's words in these columns, if it is believed far more than they are.
bool readBetter(TextLine& line, const Box& letters, int firstRow, int region) {
    constexpr int lead = 150;
    WordList old = listOf(line);
    std::erase_if(old, [&](const WordChunk* word) { return sharedColumns(word->box, letters) < 0; });
    return replaceWords(line, old, [&](TextLine& fresh) {
        return readAtEitherSize(fresh, letters, firstRow, region) &&
               meanConfidence(listOf(fresh)) > meanConfidence(old) + lead;
    });
}

}

Gleaning::Gleaning(const RegionObject& zone) : zone(zone), nextRow(INT_MIN) {}

void Gleaning::complete(TextLine& line) {
    if (!isProofread()) return;
    dropWhatWasGleaned(line);
    if (!line.firstWord || isHopeless()) return;
    Ln_AdoptWords(&line); // the rows of those that it has lost are free
    if (3 * Box_Height(line.box) < 2 * typedHeight &&
        hasOnlyStrokes(line)) // the strokes of quotation marks pass for small letters
        replaceWords(line, listOf(line), [&](TextLine& fresh) { return readSigns(fresh, line.box); });
    readWeakWordsAfresh(line);
    fillGaps(line);
    std::erase_if(taken, [&](const Box& box) { return box.bottom < line.box.top - Box_Height(line.box); });
    addWordBoxes(line, taken);
}

void Gleaning::dropWhatWasGleaned(TextLine& line) const {
    for (WordChunk* word : listOf(line))
        if (std::ranges::any_of(gleaned, [&](const Box& box) { return liesIn(word->box, box); })) Wc_Destroy(word);
}

void Gleaning::readWeakWordsAfresh(TextLine& line) {
    constexpr int weak = 450;
    if (line.groupStats.isRowOfSigns || meanConfidence(listOf(line)) >= weak) return;
    const ZoneInk ink(zone.handle);
    Box area = grownBy(line.box, Box_Height(line.box));
    area.top = std::max({area.top, std::min(nextRow, line.box.top), ink.box().top});
    const int middle = centreRow(line.box);
    for (const Box& band : bandsIn(ink, area))
        if (band.top <= middle && middle <= band.bottom)
            for (const Box& stretch : stretchesIn(ink, band))
                if (readBetter(line, letterRowsOf(ink, stretch), area.top, zone.handle)) gleaned.push_back(stretch);
}

void Gleaning::fillGaps(TextLine& line) {
    std::vector<Box> others = taken;
    for (const TextLine* other = zone.firstLine; other; other = other->next) addWordBoxes(*other, others);
    const WordList words = listOf(line);
    const std::vector<const SChunk*> measures = measuresOf(words);
    const int height = int(scaleOf(words).capitalHeight);
    if (words.size() > 1 && (line.metrics.grid || line.metrics.pitchClass == Pitch::Fixed)) typedHeight = height;
    const auto onTheLine = [&](Box box) {
        box.bottom = baseRowNear(box, measures);
        box.top = box.bottom + 1 - height;
        return box;
    };
    std::erase_if(others, [&](const Box& box) {
        return sharedRows(box, line.box) < 0 ||
               3 * sharedRows(box, onTheLine(box)) < std::min(topToBottom(box), height);
    });
    addWordBoxes(line, others);
    const ZoneInk ink(zone.handle);
    const size_t before = gleaned.size();
    for (const Box& part : freeParts(onTheLine(zone.outline.box), others))
        for (const Box& stretch : stretchesIn(ink, onTheLine(part)))
            if (readInto(line, onTheLine(stretch), zone.handle)) gleaned.push_back(stretch);
    if (gleaned.size() == before) return;
    settleNewWords(line);
    Ln_ProofreadLine(line); // a new word may be a piece of an old one
}

// They don't show how large the print is, but all begin about where its capitals do.
bool Gleaning::readSigns(TextLine& line, Box ink) const {
    constexpr int mostSigns = 3; // or it is smaller print, which looks like quotation marks up there
    if (2 * Box_Height(ink) > 3 * typedHeight || Box_Width(ink) > mostSigns * typedHeight) return false;
    ink.bottom = ink.top + typedHeight;
    ink.left -= typedHeight / 4;
    ink.right += typedHeight / 4;
    return readInto(line, ink, zone.handle, Expected::SignsOfPrograms);
}

TextLine* Gleaning::lineAbove(const TextLine& line) {
    if (!isProofread()) return nullptr;
    TextLine* above = lineAbove(line.box.top);
    if (!above) nextRow = std::max(nextRow, line.box.bottom + 1);
    return above;
}

// Where the first reader finds no letter on trial, this one decides whether there is print.
TextLine* Gleaning::lineBelowAll() {
    const int onTrial = Eng_GetState(State::ObjectAlone);
    if (onTrial && (onTrial != zone.handle || Eng_GetState(State::SolidCharacters))) return nullptr;
    return lineAbove(INT_MAX);
}

TextLine* Gleaning::lineAbove(int row) {
    if (!hasSecondReader() || isHopeless()) return nullptr;
    const ZoneInk ink(zone.handle);
    if (nextRow < row) {
        Box area = ink.box();
        area.top = firstRow = std::max(area.top, std::exchange(nextRow, row));
        area.bottom = std::min(area.bottom, row - 1);
        bands = bandsIn(ink, area);
        std::ranges::reverse(bands);
    }
    while (!bands.empty()) {
        const Box band = bands.back();
        bands.pop_back();
        if (Box_Height(band) < pageLimits().smallestTextHeight) continue;
        TextLine* line = Ln_New();
        for (const Box& stretch : stretchesIn(ink, band))
            if (readAtEitherSize(*line, letterRowsOf(ink, stretch), firstRow, zone.handle) || readSigns(*line, stretch))
                gleaned.push_back(stretch);
        if (line->firstWord) {
            settleNewWords(*line);
            return line;
        }
        Ln_FreeLine(line);
    }
    return nullptr;
}
