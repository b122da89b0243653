#pragma once

// Words as recognition would hand them out, without a page that they were read from.

#include "lines/fonts/FontRecord.h"
#include "output/records/WordSupply.h"
#include "text/Guess.h"
#include "text/SChunk.h"
#include "text/TextLine.h"
#include "text/WordChunk.h"

#include <deque>
#include <map>
#include <string_view>
#include <vector>

inline constexpr char unreadLetter = 2;

class MadeUpWords final : public WordSupply {
public:
    void startLine(int region, int baseRow);
    // Letters of 18 by 30 pixels on the line's base row, two pixels apart. An unread letter has no reading.
    WordChunk& addWord(std::string_view text, int left, int score = 800, int font = 0);
    void addWords(std::string_view text, int left, int font = 0); // with blanks of ten pixels between them
    WordChunk& addLeader(char character, int left, int right);

    Supply next(WordChunk*& word, int& region) override;
    void release(WordChunk*) override { released++; }
    void prepareFonts() override {}
    const FontRecord* font(int number) override { return fonts.contains(number) ? &fonts[number] : nullptr; }

    std::map<int, FontRecord> fonts;
    int released = 0;

private:
    struct Line {
        int region, baseRow;
        TextLine* record;
        std::vector<WordChunk*> words;
    };
    WordChunk& newWord(int left, int right);

    std::deque<TextLine> lineRecords_;
    std::deque<WordChunk> words_;
    std::deque<SChunk> chunks_;
    std::deque<Guess> readings_;
    std::vector<Line> lines_;
    size_t line_ = 0, word_ = 0;
};
