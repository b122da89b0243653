#include "tools/MadeUpWords.h"

#include "lines/flow/Lines.h"

namespace {
constexpr int letterWidth = 18, letterPitch = 20, letterHeight = 30;
}

void MadeUpWords::startLine(int region, int baseRow) {
    TextLine& record = lineRecords_.emplace_back();
    record.box = {.left = 0, .top = baseRow - letterHeight + 1, .right = 2000, .bottom = baseRow};
    lines_.push_back({region, baseRow, &record, {}});
}

WordChunk& MadeUpWords::newWord(int left, int right) {
    Line& line = lines_.back();
    WordChunk& word = words_.emplace_back();
    word.box = {.left = left, .top = line.baseRow - letterHeight + 1, .right = right, .bottom = line.baseRow};
    word.line = line.record;
    word.region = line.region;
    word.baseRow = line.baseRow;
    line.words.push_back(&word);
    return word;
}

WordChunk& MadeUpWords::addWord(std::string_view text, int left, int score, int font) {
    WordChunk& word = newWord(left, left + int(text.size()) * letterPitch - (letterPitch - letterWidth) - 1);
    word.fontNumber = font;
    word.confidence = score;
    SChunk** link = &word.schunks;
    for (const char letter : text) {
        SChunk& chunk = chunks_.emplace_back();
        chunk.box = {.left = left, .top = word.box.top, .right = left + letterWidth - 1, .bottom = word.box.bottom};
        left += letterPitch;
        if (letter != unreadLetter) {
            chunk.guesses = &readings_.emplace_back();
            chunk.guesses->score = score;
            chunk.guesses->name[0] = uint8_t(letter);
        }
        *link = &chunk;
        link = &chunk.next;
    }
    return word;
}

void MadeUpWords::addWords(std::string_view text, int left, int font) {
    for (size_t start = 0, end = 0; end != text.npos; start = end + 1) {
        end = text.find(' ', start);
        const std::string_view word = text.substr(start, end - start);
        addWord(word, left, 800, font);
        left += letterPitch * int(word.size()) + letterPitch / 2;
    }
}

WordChunk& MadeUpWords::addLeader(char character, int left, int right) {
    WordChunk& word = newWord(left, right);
    word.wordFlags = Word::Leader;
    word.schunks = &chunks_.emplace_back();
    word.schunks->guesses = &readings_.emplace_back();
    word.schunks->guesses->name[0] = uint8_t(character);
    return word;
}

Supply MadeUpWords::next(WordChunk*& word, int& region) {
    if (line_ == lines_.size()) return Supply::PageEnd;
    const Line& line = lines_[line_];
    if (word_ == line.words.size()) {
        line_++;
        word_ = 0;
        return Supply::LineEnd;
    }
    word = line.words[word_++];
    region = line.region;
    return Supply::Delivered;
}
