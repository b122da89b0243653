/*
 * Writes margin notes at the left or right as floats next to their text. styleOfText makes the
 * room and writeDownTo moves the floats out into it, so both have to use the same width.
 */
#include "output/html/SideNotes.h"

#include "format/LineWalkers.h"
#include "output/PageUnits.h"
#include "output/html/HtmlBlocks.h"
#include "output/html/HtmlText.h"

std::string SideNotes::styleOfText() const { return styles_.length("margin-" + side_, notes_.width); }

void SideNotes::writeDownTo(const PageLine& line) const {
    for (TextBlockRecord* note : notes_.blocks) {
        const int bottom = endOfNotesBeside(line, *note);
        if (!hasPartsAbove(bottom, *note)) continue;
        // Of a width of 300 with a gap of 40, the note gets 280.
        const int room = notes_.width - notes_.gap / 2; // the rest is for a browser's wider letters
        const HtmlElement element("div", attribute("style", "float:" + side_ + ";clear:" + side_ + ';' +
                                                                styles_.length("width", room) +
                                                                styles_.length("margin-" + side_, -notes_.width)));
        writeNotesAbove(bottom, *note, styles_);
    }
}
