/*
 * Merges a list of separately read words into the stream of another word supply, which it wraps.
 * next() looks one step ahead: before that step goes out, it gives the inserted words that belong
 * before it, either within the current line or as lines of their own with a LineEnd after them.
 * Words leave the list as they are delivered, but their chunks stay in this object, so the
 * caller's pointers to them hold as long as it lives.
 */
#include "output/records/InsertedWords.h"

#include "engine/ObjectTable.h"
#include "imaging/rects/BoxSize.h"

#include <algorithm>
#include <utility>

namespace {

int orderOf(int region) {
    const RegionObject* object = Obj_At(region);
    return object ? object->order : 0;
}

}

WithInsertedWords::WithInsertedWords(WordSupply& words, std::vector<InsertedWord> inserted)
    : words_(words), inserted_(std::move(inserted)) {
    // Words of one text share its left edge, and a stable sort keeps them in the order given.
    std::ranges::stable_sort(inserted_, {}, [](const InsertedWord& word) { return word.text.left; });
}

bool WithInsertedWords::isBesideLine(const InsertedWord& word) const {
    // A line from row 100 to 140 has its middle at 120: a text from 90 to 130 is beside it, one
    // from 125 is not.
    const int middle = (line_->top + line_->bottom) / 2;
    return word.region == line_->region && word.text.top <= middle && middle <= word.text.bottom;
}

const InsertedWord* WithInsertedWords::nextInLine() const {
    const auto comesNow = [&](const InsertedWord& word) {
        // When the step ahead is no word, as at the line's end, the rest beside the line comes out
        // whatever its column.
        return isBesideLine(word) && (ahead_->code != Supply::Delivered || line_->isInserted ||
                                      centreColumn(word.text) < ahead_->word->box.left);
    };
    const auto found = std::ranges::find_if(inserted_, comesNow);
    return found == inserted_.end() ? nullptr : &*found;
}

// The highest one that stands above the line to come
const InsertedWord* WithInsertedWords::nextBeforeLine() const {
    const InsertedWord* first = nullptr;
    for (const InsertedWord& word : inserted_) {
        if (ahead_->code == Supply::Delivered) {
            const int order = orderOf(word.region), orderAhead = orderOf(ahead_->region);
            const bool isAbove = word.region == ahead_->region && word.text.bottom < centreRow(ahead_->word->box);
            if (order >= orderAhead && !isAbove) continue;
        }
        const auto place = [](const InsertedWord& one) { return std::pair(orderOf(one.region), one.text.top); };
        // At equal places the leftmost stays, as the list is sorted by left.
        if (!first || place(word) < place(*first)) first = &word;
    }
    return first;
}

Supply WithInsertedWords::deliver(const InsertedWord& inserted, WordChunk*& word, int& region) {
    WordChunk& made = made_.emplace_back();
    made.box = inserted.box;
    if (!line_->isInserted) { // a level word would stand there, and in that cell of a table
        made.box.top = line_->top;
        made.box.bottom = line_->bottom;
    }
    made.baseRow = line_->baseRow;
    made.confidence = inserted.confidence;
    made.fontNumber = font_;
    made.region = region = inserted.region;
    SChunk** link = &made.schunks;
    for (const PageChar& letter : inserted.letters) {
        SChunk& chunk = chunks_.emplace_back();
        chunk.box = letter.box;
        chunk.guesses = &readings_.emplace_back();
        chunk.guesses->score = letter.confidence;
        chunk.guesses->name[0] = letter.code;
        *link = &chunk;
        link = &chunk.next;
    }
    word = &made;
    // The parameter refers into this list, so it is erased only after its last use.
    inserted_.erase(inserted_.begin() + (&inserted - inserted_.data()));
    return Supply::Delivered;
}

Supply WithInsertedWords::next(WordChunk*& word, int& region) {
    if (!ahead_) {
        WordChunk* next = nullptr;
        const Supply code = words_.next(next, region_);
        ahead_ = {code, next, region_};
        if (next) font_ = next->fontNumber;
    }
    if (!line_ && (ahead_->code == Supply::Delivered || ahead_->code == Supply::PageEnd)) {
        if (const InsertedWord* first = nextBeforeLine()) {
            // The text's own rows make the line, so the text stands beside it and at least this
            // word is delivered.
            line_ = {first->region, first->text.top, first->text.bottom, first->text.bottom, true};
        } else if (ahead_->code == Supply::Delivered) {
            const Box& box = ahead_->word->box;
            line_ = {ahead_->region, box.top, box.bottom, ahead_->word->baseRow, false};
        }
    }
    if (line_) {
        if (const InsertedWord* inserted = nextInLine()) return deliver(*inserted, word, region);
        if (line_->isInserted) {
            line_.reset();
            return Supply::LineEnd;
        }
    }
    // Taking the step out makes the next call fetch a new one.
    const Step step = *std::exchange(ahead_, std::nullopt);
    if (step.code == Supply::LineEnd) line_.reset();
    word = step.word;
    region = step.region;
    return step.code;
}

void WithInsertedWords::release(WordChunk* word) {
    const bool isOwn = std::ranges::any_of(made_, [&](const WordChunk& made) { return &made == word; });
    if (!isOwn) words_.release(word);
}
