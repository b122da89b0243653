#pragma once

// The second reading of a passage, and the choice between the two.

#include "lines/proofreading/FigurePlaces.h"
#include "lines/proofreading/FrameChances.h"
#include "lines/proofreading/OtherLooks.h"
#include "lines/proofreading/Passage.h"
#include "lines/proofreading/Rewriting.h"

#include <optional>

// A text for some frames
struct Choice {
    std::string text;
    float ofInk, cost; // by the network alone, and by all
};

// Of ink that nobody has read. In the listing of a program, brackets and quotation marks stand on lines of their own.
enum class Expected { Words, SignsOfPrograms };

class Proof {
public:
    // The alphabet and the list of words must stay.
    Proof(Words, Words row, const LineScale&, const LineAlphabet&, FigurePlaces = {});

    // Words that are read otherwise are gone afterwards, and others stand in their place.
    void settle();
    // Whether the network is sure of a number, whatever was read before.
    bool showsNumber() const;
    // For a word that only stands for ink which nobody has read. False: the network is not sure either, and it stays.
    bool fillIn(Expected) const;

private:
    Words words;
    Passage passage;
    FigurePlaces figures;
    const LineAlphabet& alphabet;
    std::vector<Frame> frames;
    std::optional<OtherLooks> otherLooks; // when they are first needed

    std::optional<size_t> frameOfBlank(const WordChunk& before, const WordChunk& behind) const;
    void settleWords(Words, size_t firstFrame, size_t endFrame);
    Choice bestOf(std::vector<Choice>, size_t firstFrame, size_t endFrame);
    void addLetters(const Choice&, size_t firstFrame, size_t endFrame, std::vector<NewLetter>&) const;
};
