#include "lines/flow/Lines.h"

#include "engine/EngineState.h"
#include "engine/LayoutRecord.h"
#include "engine/RegionObject.h"
#include "imaging/rects/BoxSize.h"
#include "lines/confidence/WordConfidence.h"
#include "lines/finder/WordPlacement.h"
#include "lines/flow/LaterPasses.h"
#include "lines/flow/RecognitionRun.h"
#include "lines/flow/RegionLines.h"
#include "lines/flow/WordFeed.h"
#include "lines/flow/WordPasses.h"
#include "lines/fonts/FontRecords.h"
#include "lines/proofreading/FirstReading.h"
#include "lines/proofreading/Proofreading.h"
#include "lines/punctuation/PunctuationSteps.h"
#include "text/PendingWords.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"
#include "text/SegmentChunk.h"
#include "text/Signs.h"
#include "text/Words.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

namespace {

LineDriver& driver() { return currentRun().driver; }

// Several letters taken for one may read as nothing but a mark that has no place there. Beside others they are print,
// and proofreading reads them if no reading is left. They are broader than high; narrow pieces are mostly dirt.
void forgetMisplacedMarks(WordChunk& word) {
    const auto isRead = [](const SChunk& chunk) { return firstCharacter(&chunk) > CharCode::WordFiller; };
    if (std::ranges::none_of(chunksOf(word), isRead)) return;
    for (SChunk& chunk : chunksOf(word))
        if (chunk.guesses && !firstCharacter(&chunk) && 2 * Box_Height(chunk.box) > Box_Height(word.box) &&
            Box_Width(chunk.box) > Box_Height(chunk.box))
            Sc_FreeGuesses(&chunk);
}

void dropUnreadChunks(WordChunk* word) {
    for (SChunk** link = &word->schunks; *link;) {
        SChunk* chunk = *link;
        if (chunk->guesses && firstCharacter(chunk) <= CharCode::WordFiller) {
            *link = std::exchange(chunk->next, nullptr);
            Sc_Destroy(chunk);
        } else {
            link = &chunk->next;
        }
    }
}

void destroyWordAndEmptyLine(WordChunk* word) {
    TextLine* line = word->line;
    const int region = word->region;
    Wc_Destroy(word);
    if (!line) return;
    if (line->firstWord) {
        Ln_AdoptWords(line);
    } else {
        unlinkFiledLine(*line, region);
        Ln_FreeLine(line);
    }
}

// Puts a finished word into its line. A word of which nothing was read goes.
void placeWord(WordChunk* word) {
    forgetMisplacedMarks(*word);
    dropUnreadChunks(word);
    if (!word->schunks) {
        currentRun().lost(word->box, "dirt");
        destroyWordAndEmptyLine(word);
        return;
    }
    if (!(word->wordFlags & Word::Leader)) Wc_BoxFromSChunks(word);
    TextLine* line = word->line;
    if (!line || !line->estimate) Ln_EnsureLineData(word, ReferenceNeed::Any);
    // A finished word may have moved to another line, but is never joined there.
    if (line && !line->firstWord) Ln_FreeLine(line);
    if (!(word->line->flags & LineFlag::Filed)) fileLine(*word->line);
    Wc_ReleaseImages(word);
}

bool isReady(const RegionObject& region) {
    return region.firstLine && !Wc_RegionHasWordBefore(region.handle, region.firstLine->box.bottom);
}

// Only the first region that is not finished yet is asked: regions end in reading order.
bool findEmptyRegion(int& region) {
    for (RegionObject* zone : zonesInOrder()) {
        if (zone->flags & ObjectFlag::Finished) continue;
        if (zone->firstLine || !(zone->flags & ObjectFlag::WordTaken) ||
            Wc_RegionHasWordBefore(zone->handle, zone->outline.box.bottom)) {
            return false;
        }
        zone->flags |= ObjectFlag::Finished;
        region = zone->handle;
        return true;
    }
    return false;
}

// Reads words until a line is complete. Null: no more words for now, see driver().passAnswer.
RegionObject* readUntilLineIsReady() {
    for (;;) {
        WordChunk* word = nullptr;
        const Supply code = Wd_WordByWordPass(word);
        if (!word) {
            driver().passAnswer = code;
            return nullptr;
        }
        driver().lastRegion = word->region;
        placeWord(word);
        RegionObject* region = Obj_At(driver().lastRegion);
        if (region && isReady(*region)) return region;
    }
}

RegionObject* findReadyRegion() {
    for (RegionObject* zone : zonesInOrder()) {
        if (isReady(*zone)) return zone;
    }
    return driver().passAnswer != Supply::Delivered ? nullptr : readUntilLineIsReady();
}

int sumOverChunks(const TextLine& line, int (*valueOf)(const SChunk&)) {
    int sum = 0;
    for (const WordChunk& word : wordsOf(line))
        for (const SChunk& chunk : chunksOf(word)) sum += valueOf(chunk);
    return sum;
}

bool isLetterOrDigit(const SChunk& chunk) { return beginsWith(&chunk, Char::Letter | Char::Digit); }

// Lines of specks hardly ever show two letters or digits side by side.
bool hasWord(const TextLine& line) {
    for (const WordChunk& word : wordsOf(line))
        for (const SChunk& chunk : chunksOf(word))
            if (chunk.next && isLetterOrDigit(chunk) && isLetterOrDigit(*chunk.next)) return true;
    return false;
}

// Where noise isn't proofread, many of its lines seem to have words, but hardly ever one that is known.
bool hasKnownWord(const TextLine& line) {
    constexpr int fewestLetters = 3;
    return std::ranges::any_of(wordsOf(line), [](const WordChunk& word) {
        return isKnownWord(word) && Wc_CountSChunks(&word) >= fewestLetters;
    });
}

// As high as another letter or digit of its line, on the same base
bool standsAsLettersDo(const SChunk& sign, const TextLine& line) {
    const int slack = std::max(Box_Height(sign.box) / 10, 1);
    for (const WordChunk& word : wordsOf(line))
        for (const SChunk& chunk : chunksOf(word))
            if (&chunk != &sign && isLetterOrDigit(chunk) && std::abs(chunk.box.top - sign.box.top) <= slack &&
                std::abs(chunk.box.bottom - sign.box.bottom) <= slack)
                return true;
    return false;
}

// Dirt well apart from the text looks like a mark or a bare stroke, but the reader is not sure of it. A star or a
// bullet may begin a paragraph, and a row of a table may begin or end with a 1.
bool isStray(const WordChunk& word, const WordChunk* neighbour) {
    constexpr int doubtful = 200; // of 1000
    const SChunk* sign = word.schunks;
    if (!neighbour || !sign || sign->next || word.wordFlags & Word::Leader || bestScore(*sign) >= doubtful ||
        isReadAs(*sign, '*') || isReadAs(*sign, char(Sign::Bullet)))
        return false;
    const int gap = std::max(word.box.left - neighbour->box.right, neighbour->box.left - word.box.right);
    return gap > 4 * word.line->metrics.wordSpace && gap > word.line->metrics.charHeight &&
           (!isLetterOrDigit(*sign) ||
            (Lang_CharHasAttr(firstCharacter(sign), Look::SingleStroke) && !standsAsLettersDo(*sign, *word.line)));
}

void dropStraysAtEnds(TextLine& line) {
    const auto drop = [](WordChunk* word) {
        currentRun().lost(word->box, "not believed");
        Wc_Destroy(word);
    };
    while (line.firstWord && isStray(*line.firstWord, line.firstWord->next)) drop(line.firstWord);
    while (line.lastWord && isStray(*line.lastWord, line.lastWord->prev)) drop(line.lastWord);
}

// Now and then a line of noise looks like text. Only where several do, it has ended.
void countSpecks(bool isText) {
    constexpr int worthOfText = 5, most = 60;
    int& specks = driver().linesOfSpecks;
    specks = isText ? std::max(specks - worthOfText, 0) : std::min(specks + 1, most);
}

// A faint 1 is hardly more than a stroke, but the only entry of a cell and as high as capitals.
bool isEntryOfCell(const WordChunk& word) {
    const std::shared_ptr<LayoutRecord>& layout = Obj_At(word.region)->layout;
    const FontRecord* font = Font_At(word.fontNumber);
    if (!layout || !(layout->values.flags & LayoutFlag::Cell) || !font || word.next || word.schunks->next) return false;
    const int capital = font->capHeight.mean;
    return isLetterOrDigit(*word.schunks) && 10 * std::abs(Box_Height(word.box) - capital) <= capital;
}

// Check boxes may have a row for themselves. A QR code has two squares like them side by side.
bool isRowOfBoxes(const TextLine& line) {
    const auto isBox = [](const SChunk& chunk) {
        return int(chunk.guesses && chunk.guesses->marks & (Mark::CheckBox | Mark::TickedBox));
    };
    return sumOverChunks(line, isBox) > 2;
}

// Strokes of drawings, notes of music and signatures leave letters that nobody would believe. Such a line loses its
// words, also when proofreading has left no more than a few of them.
void keepWhatIsBelieved(TextLine& line) {
    constexpr int believable = 100; // of 1000
    const int chunks = sumOverChunks(line, [](const SChunk&) { return 1; });
    Wd_ScoreLineConfidence(line);
    Ln_ProofreadingPass(line);
    Ln_JoinDropCapital(line);
    const bool isBelieved = sumOverChunks(line, bestScore) > believable * chunks || isRowOfBoxes(line) ||
                            (line.firstWord && isEntryOfCell(*line.firstWord));
    countSpecks(isBelieved && (isProofread() ? hasWord(line) : hasKnownWord(line)));
    if (isBelieved) return dropStraysAtEnds(line);
    if (line.firstWord) currentRun().lost(line.box, "not believed");
    while (line.firstWord) Wc_Destroy(line.firstWord);
}

TextLine* takeFinished(TextLine& line, int region) {
    Ln_PunctuationPass(line);
    for (WordChunk& word : wordsOf(line)) Font_RecheckWord(&word);
    keepWhatIsBelieved(line);
    unlinkFiledLine(line, region);
    return &line;
}

// A line that was read in parts leaves as one.
void joinParts(TextLine& line, const RegionObject& region) {
    for (TextLine* other = line.partOf ? region.firstLine : nullptr; other;) {
        TextLine* next = other->next;
        if (other->partOf == line.partOf) {
            takeFinished(*other, region.handle);
            while (WordChunk* word = other->firstWord) Ln_PlaceWordInLine(*word, line);
            Ln_FreeLine(other);
        }
        other = next;
    }
    if (line.partOf) Ln_AdoptWords(&line);
}

Gleaning& gleaningOf(const RegionObject& region) {
    return driver().gleanings.try_emplace(region.handle, region).first->second;
}

// Takes the next complete line out of its region. One that has no words left goes.
Supply finishNextLine() {
    RegionObject* owner = findReadyRegion();
    // After a stop the lines of the last region still leave.
    if (!owner && driver().passAnswer == Supply::PageEnd) owner = Obj_At(driver().lastRegion);
    if (!owner || !owner->firstLine) return driver().passAnswer;
    Ln_JoinPieces(*owner);
    if (driver().passAnswer != Supply::PageEnd && !isReady(*owner)) return Supply::Delivered;
    TextLine* line = takeFinished(*owner->firstLine, owner->handle);
    joinParts(*line, *owner);
    gleaningOf(*owner).complete(*line);
    if (line->firstWord)
        driver().finished = line;
    else
        Ln_FreeLine(line);
    return Supply::Delivered;
}

TextLine* finishedLineOrOneAbove() {
    const TextLine& line = *driver().finished;
    TextLine* above = gleaningOf(*Obj_At(line.firstWord->region)).lineAbove(line);
    return above ? above : std::exchange(driver().finished, nullptr);
}

// A mark or a single letter doesn't show that a region holds text.
void countText(const TextLine& line) {
    if (sumOverChunks(line, [](const SChunk& chunk) { return int(isLetterOrDigit(chunk)); }) < solidCharactersOfText)
        return;
    for (const WordChunk& word : wordsOf(line)) countCharacters(word);
}

TextLine* lineBelowAllOthers() {
    for (const RegionObject* zone : zonesInOrder())
        if (TextLine* line = gleaningOf(*zone).lineBelowAll()) {
            countText(*line);
            return line;
        }
    return nullptr;
}

// Delivered does not say that there is a line yet.
Supply takeNextLine(int& region) {
    const Supply code = driver().finished ? Supply::Delivered : finishNextLine();
    if (driver().finished) driver().line = finishedLineOrOneAbove();
    if (code == Supply::PageEnd) driver().line = lineBelowAllOthers();
    if (driver().line) region = driver().line->firstWord->region;
    if (driver().line || code == Supply::Delivered) return Supply::Delivered;
    return std::exchange(driver().passAnswer, Supply::Delivered);
}

WordChunk* handOutWord(TextLine& line) {
    WordChunk* word = line.firstWord;
    line.firstWord = word->next;
    if (word->next)
        word->next->prev = nullptr;
    else
        line.lastWord = nullptr;
    word->next = word->prev = nullptr;
    return word;
}

void endCurrentLine() {
    if (driver().line) Ln_FreeLine(driver().line);
    driver().line = nullptr;
    driver().endWasReported = false;
}

} // namespace

bool Wc_RegionHasWordBefore(int region, int row) {
    return Wc_FeedHasWordBefore(region, row) || Wd_PendingHasWordBefore(region, row);
}

Supply Ln_NextRecognisedLine(WordChunk*& word, int& region) {
    word = nullptr;
    if (driver().line && !driver().line->firstWord && !driver().endWasReported) {
        driver().endWasReported = true;
        return Supply::LineEnd;
    }
    if (driver().endWasReported) endCurrentLine();
    if (!driver().line && !driver().finished && findEmptyRegion(region)) return Supply::EmptyRegion;
    while (!driver().line) {
        const Supply code = takeNextLine(region);
        if (code == Supply::PageEnd) {
            Ln_ReleaseRegionLines();
            if (RegionObject* last = Obj_At(region)) last->flags |= ObjectFlag::Finished;
        }
        if (code != Supply::Delivered) return code;
    }
    word = handOutWord(*driver().line);
    return Supply::Delivered;
}
