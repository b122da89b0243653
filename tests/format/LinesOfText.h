/*
 * Turns strings into a page of recognised words and runs the page analysis on it, for tests that
 * care about where things stand. blockOf places words by their index in the string, and columnAt
 * turns a position in the finished block back into such an index. isTyped and scoreOfDashes are
 * read while the words are made, so a test must set them before it calls blockOf.
 */
#pragma once

// A block of lines as they stand in the code of a test: every sign and every blank is a character wide. More than
// three dots are a leader.

#include "classify/languages/CharLookups.h"
#include "control/EngineApi.h"
#include "output/records/PageRecords.h"
#include "tools/PageSession.h"

class LinesOfText : public PageSession {
protected:
    static constexpr int characterWidth = 20, lineDistance = 40, leftEdge = 100; // pixels

    LinesOfText() {
        for (int code = '0'; code <= '9'; code++) activeChars[code].flags = Char::Digit;
        activeChars['$'].flags = Char::Numeric | Char::StandsAlone;
        for (int code = 'A'; code <= 'Z'; code++) {
            activeChars[code].flags = Char::Capital;
            activeChars[code - 'A' + 'a'].flags = Char::Small;
        }
    }
    ~LinesOfText() override {
        for (ActiveChar& character : activeChars) character = {};
    }

    enum class BlockIs { Text, Cell };

    // An empty line only takes room.
    TextBlockRecord& blockOf(const std::vector<std::string>& lines, BlockIs kind = BlockIs::Text) {
        MadeUpWords words;
        // Typed characters are 4 * 20 / 5 = 16 pixels wide and others the full 20, while their
        // places stay 20 apart in both cases.
        words.fonts[1].charWidth = (isTyped ? 4 : 5) * characterWidth / 5 * 25400 / dpi;
        words.fonts[1].size = 8;
        if (isTyped) words.fonts[1].flags |= FontFlag::FixedPitch;
        int row = 200;
        for (const std::string& line : lines) {
            row += lineDistance;
            size_t start = line.find_first_not_of(' ');
            // An empty line has moved the row on but starts no line, so the indices of lines leave
            // it out.
            if (start != line.npos) words.startLine(zone_, row);
            while (start != line.npos) {
                // The last word has no blank behind it; find then gives npos, which is cut to the
                // size of the line.
                const size_t end = std::min(line.find(' ', start), line.size());
                const std::string word = line.substr(start, end - start);
                const int left = leftEdge + characterWidth * int(start);
                // Up to three dots remain a word, so an ellipsis is no leader. The right edge
                // given is the last pixel inside, hence the - 1.
                if (word.size() > 3 && word.find_first_not_of('.') == word.npos)
                    words.addLeader('.', left, leftEdge + characterWidth * int(end) - 1);
                else
                    words.addWord(word, left, word == "-" ? scoreOfDashes : 800, 1);
                start = line.find_first_not_of(' ', end);
            }
        }
        emitPageRecords(words);
        TextBlockRecord& block = *Out_PageModel().blocks.first;
        // The zone record has to be there before the page text is prepared, because the analysis
        // runs in that call.
        if (kind == BlockIs::Cell) block.zoneRecord = &Out_PageModel().zoneRecords.emplace_back();
        EXPECT_EQ(D_PreparePageText(), 0);
        return block;
    }

    // The column of text at a position
    static int columnAt(const TextBlockRecord& block, int position) {
        // Adding 127, half of 254, rounds to the nearest pixel. Half a character is then added, so
        // pixels 310 to 329 all give column 11, whose exact place is 100 + 11 * 20 = 320.
        const int pixels = ((position + block.originX) * dpi + 127) / 254;
        return (pixels - leftEdge + characterWidth / 2) / characterWidth;
    }

    int scoreOfDashes = 800; // that stand alone
    bool isTyped = false;

private:
    int zone_ = addZone(leftEdge, 100, 1990, 2900);
};
