#pragma once

// How the fonts of a page look in a browser. Either the caller has a style sheet with a class for each font, f0 and on;
// or size and face are told where they differ from most of the page's text.

#include "output/StandardFonts.h"
#include "pagetext/PageTextModel.h"

#include <string>
#include <vector>

class HtmlStyles {
public:
    HtmlStyles(const PageContext&, bool hasStyleSheet);

    bool hasStyleSheet() const { return hasStyleSheet_; }
    // CSS for a distance across the page, which grows with the browser's text; nothing for next to none.
    std::string length(std::string_view property, int tenthsOfMm) const;
    std::string margin(int left) const;           // a deep one shrinks with the window
    std::string place(int left, int width) const; // it moves to the left before it leaves the window

    int widenTo(int textWidth); // pages of a document begin at one edge; gives the width that it has then
    std::string pageStyle(bool isPlaced) const; // of all that does not say otherwise
    // CSS of a block of text, and its class or nothing.
    std::string blockStyle(int font, bool isCell = false) const;
    std::string blockClass(int font) const;
    std::string sizeWithin(int fontOfBlock, int font) const; // CSS, or nothing where it is the same
    // Names and attributes of the elements, outermost first, that show a font inside of a block that has the other one.
    std::vector<std::string> elementsOf(int font, int fontOfBlock) const;

    // Of its fonts the one that differs least from most text: a bullet or a larger first word says nothing of the rest.
    int fontOf(const PageLine&) const;
    int fontOf(const PageLine&, int firstChar, int lastChar) const;
    int fontOf(const PageLine& first, const PageLine& last) const; // that of most characters
    int headingLevel(const PageLine&) const;                       // 1 or 2; 0: it is none

private:
    int widthOfPage() const { return textWidth_ + int(3 * em_); }
    std::string inRem(int tenthsOfMm) const;
    int percentOfUsual(int font) const;
    int differenceFromUsual(int font) const;

    bool hasStyleSheet_;
    int usualSize_ = 0; // in points
    FontFamily usualFamily_ = FontFamily::Times;
    double em_ = 0;     // the size, in tenths of a millimetre, at which the browser's words are as long as the page's
    int textWidth_ = 0; // of all blocks together
};
