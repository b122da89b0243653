/*
 * Turns the words that a supply delivers into page records and passes them on to the receiver.
 * emitPageRecords opens the page and lets the supply drive: a delivered word goes through
 * emitWord, which finds its zone or table cell, opens a line or sends a space, and then sends the
 * word. All steps share one global emitter, which remembers for each zone what later records need.
 * The page stays open after the last word: Out_ResetPageEmitter sends the page end from the skew
 * and extent gathered here, and only then clears the emitter.
 */
#include "output/records/PageRecords.h"

#include "classify/languages/WordCategories.h"
#include "classify/referencelines/LineSlope.h"
#include "classify/referencelines/ReferenceLines.h"
#include "engine/EngineState.h"
#include "engine/Parameters.h"
#include "engine/Rulings.h"
#include "imaging/rects/BoxSize.h"
#include "lines/finishing/ReadingDecisions.h"
#include "lines/flow/Lines.h"
#include "lines/fonts/FontRecords.h"
#include "output/records/InsertedWords.h"
#include "output/records/PageItemRecords.h"
#include "output/records/PageRecordReceiver.h"
#include "output/records/PixelsToTenths.h"
#include "output/records/WordSupply.h"
#include "pagetext/FontTable.h"
#include "pagetext/ZoneChains.h"
#include "text/PendingWords.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"
#include "text/SChunk.h"
#include "text/Words.h"

#include <algorithm>
#include <array>
#include <climits>
#include <map>
#include <optional>
#include <utility>

namespace {

// What was sent of a zone. Its last word and line are gone by the time that the line ends.
struct ZoneText {
    // hasReading stays set once a word with a reading has come, so only unread words at the head
    // of a zone are dropped.
    bool hasReading = false, lineIsOpen = false, hasDropCapital = false;
    int font = -1, zoneId = 0;
    int lastRight = 0;
    // In pixels. baseline belongs to the open line and is empty between lines; lastBaseline is
    // that of the line before and keeps the next one below it.
    std::optional<int> baseline, lastBaseline;
};

struct Emitter {
    std::map<int, ZoneText> zones; // by handle
    int currentZone = 0;           // 0: none
    bool underlineIsOpen = false;
    int nextItem = 0; // counts lines, spaces and leaders
    std::array<bool, highestFont + 1> fontUsed{};
    Point extent{}; // the page, or what reaches beyond it
    int skewSum = 0, skewCount = 0;
    WordOptions options{};
};
Emitter emitter;

void toggleUnderline() {
    ReceiveTavoRecord(Record::Marker{'U', {}});
    emitter.underlineIsOpen = !emitter.underlineIsOpen;
}

void openPage() {
    emitter.skewSum = emitter.skewCount = 0;
    emitter.extent = {Eng_Page().width, Eng_Page().height};
    sendPageStart();
}

// Runs whenever a line opens and again at the page end, so a font first used within a line has its
// record sent after the font change that names it. A font without a record is passed over.
void sendUsedFonts(WordSupply& supply) {
    supply.prepareFonts();
    for (int number = 1; number <= highestFont; number++) {
        if (!emitter.fontUsed[size_t(number)]) continue;
        if (const FontRecord* font = supply.font(number)) sendFont(number, *font);
    }
}

void changeFont(ZoneText& zone, const WordChunk& word, WordSupply& supply) {
    const int number = word.fontNumber;
    if (number == zone.font || number < 1 || number > highestFont || !supply.font(number)) return;
    zone.font = number;
    emitter.fontUsed[size_t(number)] = true;
    ReceiveTavoRecord(Record::FontChange{number});
}

// Where the line's reference lines are unknown, its words tell. A drop capital leads them astray, as it stands on a
// later line.
void noteLine(ZoneText& zone, const WordChunk& word, int zoneLeft) {
    int confidence = 0, row = 0;
    if (!zone.hasDropCapital && word.line && word.line->estimate)
        row = Est_ValueAt(RefLine::Base, *word.line->estimate, zoneLeft, confidence);
    // A row from the reference lines replaces what stood before. Failing that, the first word's
    // base row stays for the line, but after a drop capital each word replaces it, so the last
    // word counts.
    if (confidence > 0)
        zone.baseline = row;
    else if (!zone.baseline || zone.hasDropCapital)
        zone.baseline = word.baseRow;
}

// Sums slopes as 10000 / divisor, because divisors cannot be averaged directly: 100 and 300 give
// 100 + 33 = 133, mean 66, and pageSkew turns that back into 10000 / 66 = 151 before its clamp.
// Lines whose slope is not known well enough do not count.
void noteSkew(const TextLine* line) {
    if (!line || !line->estimate || line->estimate->level < SlopeLevel::Known) return;
    const int divisor = line->estimate->divisor;
    emitter.skewSum += divisor ? 10000 / divisor : noSkew;
    emitter.skewCount++;
}

// Leaves the line closed while no word of the zone has had a reading, and emitWord then drops the
// word. Once one has, unread words open lines too.
void startLine(ZoneText& zone, const RegionObject& object, const WordChunk& word, WordSupply& supply) {
    if (!zone.hasReading) {
        zone.hasReading = hasReading(word);
        if (!zone.hasReading) return;
    }
    sendUsedFonts(supply);
    const int zoneLeft = object.outline.box.left;
    ReceiveTavoRecord(Record::LineStart{.zone = object.handle,
                                        .zoneLeft = tenthsAcross(zoneLeft),
                                        .indent = tenthsAcross(word.box.left - zoneLeft),
                                        .item = emitter.nextItem++});
    zone.lineIsOpen = true;
    zone.hasDropCapital = word.passFlags & Pass::DropCapital;
    if (zone.hasDropCapital) {
        const Box box = tenthsOf(word.box);
        const int kind = word.passFlags & Pass::JoinedToCapital ? LineBoxKind::WordGoesOn : LineBoxKind::OwnWord;
        ReceiveTavoRecord(Record::DropCapital{.box = {box}, .kind = kind});
    }
    noteSkew(word.line);
}

void sendSpace(const ZoneText& zone, const WordChunk& word) {
    ReceiveTavoRecord(Record::Space{.left = tenthsAcross(zone.lastRight),
                                    .width = tenthsAcross(std::max(word.box.left - zone.lastRight, 1)),
                                    .item = emitter.nextItem++});
}

void endLine(int handle) {
    const auto found = emitter.zones.find(handle);
    if (found == emitter.zones.end() || !found->second.lineIsOpen) return;
    ZoneText& zone = found->second;
    if (emitter.underlineIsOpen) toggleUnderline();
    const Box& box = Obj_At(handle)->outline.box;
    // An open line has a baseline, as noteLine runs for the word that opened it. Baselines in a
    // zone must go down the page: after one at 500, a line found at 498 is sent as 501.
    const int baseline = std::max(*zone.baseline, zone.lastBaseline.value_or(INT_MIN) + 1);
    ReceiveTavoRecord(Record::LineEnd{.zoneRight = tenthsAcross(box.right),
                                      .toRight = tenthsAcross(box.right - zone.lastRight),
                                      .baseline = tenthsDown(baseline)});
    emitter.extent = {std::max(emitter.extent.x, zone.lastRight), std::max(emitter.extent.y, baseline)};
    zone.lastBaseline = baseline;
    zone.baseline.reset();
    zone.lineIsOpen = false;
}

void sendWord(ZoneText& zone, const RegionObject& object, const WordChunk& word, WordSupply& supply) {
    sendWordBox(word, emitter.options);
    if (word.wordFlags & Word::Leader) {
        changeFont(zone, word, supply);
        sendLeader(word, emitter.nextItem++);
        return;
    }
    if (zone.zoneId != object.handle) {
        zone.zoneId = object.handle;
        ReceiveTavoRecord(Record::BlockStart{object.handle});
        if (object.type == ObjectType::Chained) ReceiveTavoRecord(Record::InGrid{});
    }
    changeFont(zone, word, supply);
    if (word.lexiconCategories & (Category::Foreign | Category::Figures))
        ReceiveTavoRecord(
            Record::WordKind{word.lexiconCategories & Category::Foreign ? WordKind::Foreign : WordKind::Figures});
    // In a zone that doubts unknown words, a word without any lexicon category is sent with
    // confidence 0; the option marksWithheld then decides what sendCharacters is told about it.
    const bool isWithheld = object.lexiconUse == LexiconUse::DoubtUnknownWords && word.lexiconCategories == 0;
    ReceiveTavoRecord(Record::WordConfidence{isWithheld ? 0 : sentConfidence(word)});
    sendCharacters(word, !isWithheld || emitter.options.marksWithheld, emitter.options);
}

// Tests the middle of the word, not its whole box: a width of 21 gives (105 + 5) / 10 = 11 to go
// back from the right edge. A middle on the border counts as outside.
bool Out_WordInside(const RegionObject& object, const WordChunk& word) {
    const Box& box = word.box;
    const int x = box.right - (Box_Width(box) * 5 + 5) / 10;
    const int y = box.bottom - (Box_Height(box) * 5 + 5) / 10;
    const Box& outer = object.outline.box;
    return outer.left < x && x < outer.right && outer.top < y && y < outer.bottom;
}

// The cell of the table that holds the word, else the nearest
const RegionObject* cellOf(const RegionObject& table, const WordChunk& word) {
    const std::vector<const RegionObject*> cells = chainOf(table);
    // A cell that holds the word's middle scores -1 and beats even a cell at distance 0 that the
    // word merely overlaps. Otherwise the gaps add up: -4 shared rows and -3 shared columns give
    // 7. The first cell wins a tie.
    const auto nearest = std::ranges::min_element(cells, {}, [&](const RegionObject* cell) {
        const Box& box = cell->outline.box;
        const int distance = std::max(-sharedRows(word.box, box), 0) + std::max(-sharedColumns(word.box, box), 0);
        return Out_WordInside(*cell, word) ? -1 : distance;
    });
    return nearest == cells.end() ? nullptr : *nearest;
}

// Words outside of text zones and tables carry their underlines.
void followUnderline(const WordChunk& word, bool mayOpen) {
    const bool isLeader = word.wordFlags & Word::Leader, isUnderlined = word.wordFlags & Word::Underlined;
    const bool change = emitter.underlineIsOpen ? !isLeader && !isUnderlined : mayOpen && !isLeader && isUnderlined;
    if (change) toggleUnderline();
}

void emitWord(const WordChunk& word, int region, WordSupply& supply) {
    const RegionObject* object = Obj_At(region);
    if (!object) return;
    const bool inTable = isTable(*object), inText = isPlainText(*object) || inTable;
    if (inTable) {
        object = cellOf(*object, word);
        if (!object) return;
    }
    if (object->handle != emitter.currentZone) {
        endLine(emitter.currentZone);
        emitter.currentZone = object->handle;
        if (inTable) sendGrid(region);
    }
    ZoneText& zone = emitter.zones[object->handle];
    // Two calls around the space keep it out of an underline that ends or begins here: the first
    // can only close one, the second can open one. Between two underlined words nothing is sent,
    // so that space stays underlined.
    if (!inText) followUnderline(word, false);
    if (zone.lineIsOpen)
        sendSpace(zone, word);
    else
        startLine(zone, *object, word, supply);
    if (!zone.lineIsOpen) return;
    noteLine(zone, word, object->outline.box.left);
    if (!inText) followUnderline(word, true);
    sendWord(zone, *object, word, supply);
    zone.lastRight = word.box.right;
}

// Rulings wait until now because they are sent with the extent, which can grow with each line that
// ends. The page itself is not closed here.
void endPage(WordSupply& supply) {
    Eng_MarkLinesOnRulings();
    sendRulings(emitter.extent);
    sendUsedFonts(supply);
}

int pageSkew() {
    const int mean = emitter.skewCount ? emitter.skewSum / emitter.skewCount : 0;
    const int skew = mean ? std::clamp(10000 / mean, -noSkew, noSkew) : 0;
    return skew ? skew : noSkew;
}

class RecognisedWords final : public WordSupply {
public:
    Supply next(WordChunk*& word, int& region) override {
        const Supply code = Ln_NextRecognisedLine(word, region);
        if (word) Wd_CollapseUnreadWord(word);
        return code;
    }
    void release(WordChunk* word) override {
        Wc_ForgetCurrent(word);
        Wc_Destroy(word);
    }
    void prepareFonts() override { Font_PrepareRecords(); }
    const FontRecord* font(int number) override { return Font_At(number); }
};

} // namespace

void emitPageRecords(WordSupply& supply) {
    emitter.options = {Eng_GetParam(Param::LowestConfidence), Eng_GetParam(Param::WriteWithheld) != 0,
                       Eng_GetParam(Param::BoxesInPixels) != 0};
    openPage();
    for (int region = 0;;) {
        WordChunk* word = nullptr;
        const Supply code = supply.next(word, region);
        // After a stop, words that still arrive are released but not sent; the page is given up at
        // the first answer that is not a word. The emitter is reset before the model, so that the
        // page end still finds an open page.
        if (Eng_StopRequested() && code != Supply::Delivered) {
            Out_ResetPageEmitter();
            Out_ResetPageModel();
            return;
        }
        if (code == Supply::PageEnd) {
            endPage(supply);
            return;
        }
        if (code == Supply::Delivered) {
            if (!Eng_StopRequested()) emitWord(*word, region, supply);
            supply.release(word);
        } else if (code == Supply::LineEnd) {
            endLine(emitter.currentZone);
        } else if (code == Supply::EmptyRegion) {
            emitter.currentZone = 0;
        }
    }
}

void Out_EmitPageRecords(std::vector<InsertedWord> inserted) {
    RecognisedWords recognised;
    WithInsertedWords words(recognised, std::move(inserted));
    emitPageRecords(words);
}

void Out_FreeObjectBuffers() { emitter.zones.clear(); }

// The page end takes its skew and text box from the emitter, so the emitter is emptied last. A
// second call sends no page end, since receiving the first closes the page.
void Out_ResetPageEmitter() {
    if (Out_IsPageOpen())
        ReceiveTavoRecord(Record::PageEnd{
            .skew = pageSkew(),
            .text = {
                .left = 0, .top = 0, .right = tenthsAcross(emitter.extent.x), .bottom = tenthsDown(emitter.extent.y)}});
    Eng_ClearFlags(Engine::TextPrepared);
    emitter = {};
}

void Out_ResetEmitter() {
    Out_ResetPageEmitter();
    Out_ResetReceiver();
}

void Out_StartEmitter() {
    Out_ResetEmitter();
    EmitTavoHeader();
}
