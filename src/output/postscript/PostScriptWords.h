#pragma once

// Shows the words of a page, each at its own place.

#include "output/PrintedWords.h"

struct PostScriptSettings {
    bool zonePictures; // and nothing of how the page was understood
    bool fitsWords, wordPictures;
};

class PostScriptWords {
public:
    explicit PostScriptWords(const PostScriptSettings& settings) : settings_(settings) {}

    void writeBlock(TextBlockRecord&);

private:
    void writeWord(const TextBlockRecord&, const PrintedWord&);
    bool isShownAsPicture(const TextBlockRecord&, const WordValues&) const;

    const PostScriptSettings& settings_;
    int font_ = unset; // as the reader has it
};
