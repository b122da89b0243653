#pragma once

// Shows the words of a page, each at its own place.

#include "output/PrintedWords.h"
#include "output/WordPlaces.h"

#include <span>
#include <string>
#include <utility>

struct PostScriptSettings {
    bool zonePictures; // and nothing of how the page was understood
    bool fitsWords, wordPictures;
};

class PostScriptWords {
public:
    explicit PostScriptWords(const PostScriptSettings& settings) : settings_(settings) {}

    void writeBlock(TextBlockRecord&);

private:
    void writeWord(const PageLine&, const PrintedWord&);
    void writeWithDropCapital(const PageLine&, const PrintedWord&);
    void writeCharacters(std::span<const PrintedCharacter>, const FontTableEntry&, const PaperPlace&);
    bool isShownAsPicture(const TextBlockRecord&, const WordValues&) const;

    const PostScriptSettings& settings_;
    std::pair<double, std::string> font_; // size and name, as the reader has them
};
