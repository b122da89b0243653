#pragma once

// Texts that were read apart from the lines of the page, as those that stand on their side. Each joins the first line
// of its region that it stands beside; those above a line stand before it, side by side.

#include "output/records/WordSupply.h"
#include "pagetext/PageTextModel.h"
#include "text/Guess.h"
#include "text/SChunk.h"
#include "text/TextLine.h"
#include "text/WordChunk.h"

#include <deque>
#include <optional>
#include <vector>

struct InsertedWord {
    Box box;
    std::vector<PageChar> letters;
    int confidence = 0;
    Box text;       // that it belongs to: these words stay together
    int region = 0; // handle
};

class WithInsertedWords final : public WordSupply {
public:
    WithInsertedWords(WordSupply& words, std::vector<InsertedWord> inserted);

    Supply next(WordChunk*& word, int& region) override;
    void release(WordChunk*) override;
    void prepareFonts() override { words_.prepareFonts(); }
    const FontRecord* font(int number) override { return words_.font(number); }

private:
    struct Step {
        Supply code;
        WordChunk* word;
        int region;
    };
    struct Line {
        int region, top, bottom, baseRow;
        bool isInserted;
    };
    bool isBesideLine(const InsertedWord&) const;
    const InsertedWord* nextInLine() const;
    const InsertedWord* nextBeforeLine() const;
    Supply deliver(const InsertedWord&, WordChunk*& word, int& region);

    WordSupply& words_;
    std::vector<InsertedWord> inserted_;
    std::optional<Step> ahead_;
    int region_ = 0, font_ = 0; // of the words that are not inserted
    std::optional<Line> line_;
    std::deque<WordChunk> made_;
    std::deque<SChunk> chunks_;
    std::deque<Guess> readings_;
};
