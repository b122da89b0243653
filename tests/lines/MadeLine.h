/*
 * Sets up a blank page and builds text lines on it without any recognition, so that tests can
 * change boxes and guesses before they run a pass. newLine makes the current line, addWord appends
 * words to it with chunks of fixed sizes, and text reads it back. The functions share line and
 * region, so a test must keep its own pointer to an earlier line before it calls newLine again.
 */
#pragma once

// Lines of text made by hand: their words are read, their images released.

#include "classify/languages/LanguageSets.h"
#include "engine/ObjectTable.h"
#include "imaging/rects/BoxUnion.h"
#include "lines/LineReader.h"
#include "lines/flow/Lines.h"
#include "text/ReadingList.h"
#include "text/SegmentChunk.h"
#include "text/Words.h"

#include <cstring>
#include <string>

constexpr int letterWidth = 20, letterHeight = 30, baseRow = 500, letterPitch = 24;

class MadeLine : public LineReader {
protected:
    void SetUp() override {
        LineReader::SetUp();
        startPage({.width = 2000, .height = 1000, .bytesPerRow = 250, .rows = std::vector<uint8_t>(250000)});
        region = Obj_Handles(Select::ZonesInOrder).front();
        newLine();
    }

    void newLine() {
        line = Ln_New();
        line->metrics = {.wordSpace = 10, .upperWordSpace = 12, .charWidth = letterWidth, .charHeight = letterHeight};
    }

    // One chunk for each character. Unread are '?', a letter, and '~', a stroke of a quotation mark.
    WordChunk* addWord(const std::string& text, int left, uint32_t passFlags = 0) {
        WordChunk* word = Wc_NewRaw();
        word->region = region;
        word->passFlags = passFlags;
        word->baseRow = baseRow;
        word->wordFlags = Word::TextSized | Word::BesideText;
        Lang_SelectRegionCharSet(word);
        // end points to the link that the next chunk will fill, so the first chunk needs no case
        // of its own.
        SChunk** end = &word->schunks;
        for (const char character : text) {
            SChunk* chunk = *end = Sc_Alloc();
            chunk->box = boxOf(character, left);
            if (character != '?' && character != '~')
                Lex_InsertGuess(chunk, std::string(1, character).c_str(), nullptr, 700);
            // Right edges are inclusive: a letter at 100 ends at 119, and the next one starts at
            // 123, behind three white columns.
            left = chunk->box.right + letterPitch - letterWidth;
            end = &chunk->next;
        }
        Wc_BoxFromSChunks(word);
        word->prev = line->lastWord;
        (line->lastWord ? line->lastWord->next : line->firstWord) = word;
        line->lastWord = word;
        word->line = line;
        Box_Union(line->box, word->box);
        return word;
    }

    std::string text() const {
        std::string all;
        for (const WordChunk* word = line->firstWord; word; word = word->next) {
            if (!all.empty()) all += ' ';
            for (const SChunk* chunk = word->schunks; chunk; chunk = chunk->next)
                all += chunk->guesses ? readingText(*chunk->guesses) : "?";
        }
        return all;
    }

    TextLine* line = nullptr;
    int region = 0;

private:
    static Box boxOf(char character, int left) {
        // Rows are inclusive: the letters fill rows 471 to 500, the high strokes 471 to 480. A
        // comma has no case here, so it gets the box of a full letter.
        const int top = baseRow - letterHeight + 1;
        if (std::strchr("'\"~\x91", character)) return {.left = left, .top = top, .right = left + 3, .bottom = top + 9};
        if (character == '-') return {.left = left, .top = baseRow - 12, .right = left + 9, .bottom = baseRow - 10};
        if (character == '.') return {.left = left, .top = baseRow - 4, .right = left + 4, .bottom = baseRow};
        return {.left = left, .top = top, .right = left + letterWidth - 1, .bottom = baseRow};
    }
};
