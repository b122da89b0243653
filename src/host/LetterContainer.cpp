#include "host/LetterContainer.h"

namespace hostara {

void LetterContainer::addLetter(const Letter& letter) { letters_.push_back(letter); }

void LetterContainer::addSpace(int, int count, bool) { separators_.push_back({letters_.size(), count}); }

void LetterContainer::addLineEnd() {
    if (!letters_.empty()) letters_.back().flags |= LetterFlag::EndsLine;
    separators_.push_back({letters_.size(), 0});
}

std::u16string LetterContainer::text() const {
    std::u16string text;
    auto separator = separators_.begin();
    for (size_t i = 0; i <= letters_.size(); ++i) {
        bool lineEnded = false;
        for (; separator != separators_.end() && separator->after == i; ++separator) {
            lineEnded |= separator->spaces == 0;
            text += separator->spaces ? std::u16string(size_t(separator->spaces), u' ') : u"\n";
        }
        // A word that goes on after the hyphen has no line end of its own, but the line ends there all the same.
        const bool hyphenEndedLine =
            i > 0 && letters_[i - 1].code == u'-' && (letters_[i - 1].flags & LetterFlag::EndsLine);
        if (hyphenEndedLine && !lineEnded) text += u'\n';
        if (i < letters_.size()) text += letters_[i].code;
    }
    return text;
}

}
