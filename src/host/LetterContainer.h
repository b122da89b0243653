#pragma once

// The letters of a recognised page, with the spaces and line ends between them.

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <vector>

namespace hostara {

namespace LetterFlag {
enum { EndsLine = 0x1, EndsWord = 0x4, EndsPage = 0x10 };
}

namespace LetterStyle {
enum {
    Upright = 0x1,
    Italic = 0x2,
    Regular = 0x4,
    Bold = 0x8,
    Sans = 0x10,
    Serif = 0x20,
    Variable = 0x40,
    FixedPitch = 0x80
};
}

inline constexpr char16_t unreadCharacter = 0xFFFD;

// Sizes and places are in pixels.
struct Letter {
    int left = 0, top = 0, width = 0, height = 0;
    int size = 0;     // the height of capitals in its type
    int baseline = 0; // the row below it
    int zone = 0;     // its place in Page::zones
    char16_t code = 0;
    // 0 is certain, 100 the worst, unreadDoubt unread. unconfirmedWord is added while no dictionary confirmed its word.
    int doubt = 0;
    std::vector<char16_t> alternatives;
    int spaces = 0;      // 0: a container keeps spaces between its letters
    unsigned style = 0;  // LetterStyle
    unsigned flags = 0;  // LetterFlag
    int dictionary = -1; // the dictionary that has its word
};

inline constexpr int unreadDoubt = 127, unconfirmedWord = 0x80;

class LetterContainer {
public:
    void addLetter(const Letter& letter);
    void addSpace(int x, int count, bool underlined);
    void addLineEnd(); // the last letter ends its line
    static void addAlternative(Letter& letter, char16_t character) { letter.alternatives.push_back(character); }

    std::span<Letter> letters() { return letters_; }
    std::span<const Letter> letters() const { return letters_; }

    // The page as printed, in lines.
    std::u16string text() const;

private:
    struct Separator {
        size_t after; // number of letters before it
        int spaces;   // 0: a line end
    };
    std::vector<Letter> letters_;
    std::vector<Separator> separators_;
};

}
