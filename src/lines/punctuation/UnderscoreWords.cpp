#include "engine/PageImage.h"
#include "engine/RuleLists.h"
#include "engine/Rulings.h"
#include "fragments/ScanFragment.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "lines/punctuation/PunctuationSteps.h"
#include "lines/punctuation/UnderStrokes.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"
#include "text/SegmentChunk.h"
#include "text/Words.h"

#include <algorithm>
#include <vector>

namespace {

constexpr int mostCharacters = 100;

// The rows that the stroke covers between two columns.
Box strokeBox(const RuleSegment& rule, int left, int right) {
    const int a = Ln_RuleRowAt(rule, left), b = Ln_RuleRowAt(rule, right), half = rule.thickness / 2;
    const int bottom = std::max(a, b) + half;
    return {.left = left, .top = std::min(std::min(a, b) - half, bottom - 1), .right = right, .bottom = bottom};
}

SChunk* underscore(const Box& box) {
    constexpr int score = 400;
    SChunk* chunk = Sc_Alloc();
    chunk->box = box;
    Lex_InsertGuess(chunk, "_", nullptr, score, Evidence::Filled);
    return chunk;
}

void insertBetween(TextLine& line, WordChunk* left, WordChunk* word, WordChunk* right) {
    word->line = &line;
    word->prev = left;
    word->next = right;
    (left ? left->next : line.firstWord) = word;
    (right ? right->prev : line.lastWord) = word;
    line.box.left = std::min(line.box.left, word->box.left);
    line.box.right = std::max(line.box.right, word->box.right);
}

// A word of underscores along the part of the stroke between two words, of which one may be missing. A leader is one
// character, however long. Null: there is no room.
WordChunk* Ln_NewUnderscoreWord(RuleSegment& rule, TextLine& line, WordChunk* left, WordChunk* right, bool asLeader) {
    const int from = left ? std::max(rule.x1, left->box.right + 1) : rule.x1;
    const int to = right ? std::min(rule.x2, right->box.left - 1) : rule.x2;
    const int pitch = line.metrics.wordSpace / 2 + line.metrics.charWidth;
    int leastLength = pitch / 2;
    if (left && right) leastLength = std::min(leastLength, right->box.left - left->box.right);
    if (to <= from || to - from < leastLength || !Lang_CharIsEnabled('_')) return nullptr;
    const int count = asLeader || pitch < 1 ? 1 : (pitch / 2 + to - from) / pitch;
    if (count < 1 || count > mostCharacters) return nullptr;

    const WordChunk& model = left ? *left : *right;
    WordChunk* word = Wc_NewRaw();
    word->box = strokeBox(rule, from, to);
    word->underline = &rule;
    word->passFlags = model.passFlags;
    word->wordFlags = asLeader ? Word::Leader : 0;
    word->region = model.region;
    word->fontNumber = model.fontNumber;
    word->baseRow = model.baseRow;
    SChunk** end = &word->schunks;
    for (int i = 0; i < count; ++i) {
        const auto border = [&](int place) { return from + (to - from + 1) * place / count; };
        *end = underscore(strokeBox(rule, border(i), border(i + 1) - 1));
        end = &(*end)->next;
    }
    insertBetween(line, left, word, right);
    rule.flags |= RuleFlag::Underline;
    return word;
}

void join(WordChunk* word, WordChunk* neighbour) { Wc_JoinTwoKeepFont(word, neighbour); }

// What is written beside a line to write on is read by itself.
bool isWritten(const WordChunk& word) {
    return std::ranges::any_of(chunksOf(word), [](auto& chunk) { return beginsWith(&chunk, Char::Letter); });
}

// A piece of a broken ruling between two rows, which goes on below the letters. Lines to write on end beside them.
bool isOfBrokenRuling(const RuleSegment& rule, const TextLine& line) {
    const Bitmap& page = Eng_PageImage();
    return std::ranges::any_of(wordsOf(line), [&](const WordChunk& word) {
        const int row = Ln_RuleRowAt(rule, centreColumn(word.box)), half = rule.thickness / 2 + 1;
        if (word.underline || row - half <= word.box.bottom) return false;
        if (Eng_IsRulingBetween(strokeBox(rule, rule.x1, rule.x2), word.box)) return false; // the edge of a cell
        int64_t ink = 0, width = 0;
        for (const SChunk& letter : chunksOf(word)) {
            if (!beginsWith(&letter, Char::Letter | Char::Digit)) continue; // a slash may touch a line to write on
            const Box below{
                .left = letter.box.left, .top = row - half, .right = letter.box.right, .bottom = row + half};
            ink += Bm_CountPixels(partOf(page, clipped(below, wholeOf(page))));
            width += Box_Width(letter.box);
        }
        return 3 * ink > width * rule.thickness;
    });
}

// Another line stands on it. What lies beside its end, as a speck does, is no label of a line to write on.
bool isOfAnotherLine(const RuleSegment& rule, const TextLine& line) {
    return rule.flags & RuleFlag::Underline &&
           std::ranges::none_of(wordsOf(line), [&](const WordChunk& word) { return word.underline == &rule; });
}

// Lays one stroke against the gaps between the words of a line, from left to right.
class GapFilling {
public:
    GapFilling(TextLine& line, RuleSegment& rule) : line_(line), rule_(rule) {}

    void run() {
        previousFoot_ = footOf(*line_.firstWord);
        for (WordChunk* word = line_.firstWord; word; word = word->next) {
            if (Ln_RejectRule(word->region, rule_, line_)) continue;
            const Foot foot = footOf(*word);
            const Foot between{(foot.bottom + previousFoot_.bottom) / 2, (foot.base + previousFoot_.base) / 2};
            const int row = Ln_RuleRowAt(rule_, (previousRight_ + word->box.left) / 2);
            const bool crossesGap = rule_.x1 < word->box.left && rule_.x2 > previousRight_;
            if (crossesGap && (isMarked(word) || isMarked(previous_) || isAtFoot(row, between)))
                word = fillBefore(word);
            previous_ = word;
            previousRight_ = word->box.right;
            previousFoot_ = foot;
        }
        if (previous_) fillAfterLast();
    }

private:
    struct Foot {
        int bottom, base; // with and without what hangs below the line
    };

    TextLine& line_;
    RuleSegment& rule_;
    const int letterWidth_ = line_.metrics.charWidth, near_ = letterWidth_ / 2;
    WordChunk* previous_ = nullptr;
    int previousRight_ = 0;
    Foot previousFoot_{};

    bool isMarked(const WordChunk* word) const { return word && word->underline == &rule_; }
    Foot footOf(const WordChunk& word) const {
        const int bottom = std::min(word.box.bottom, line_.box.bottom);
        return {bottom, word.baseRow > word.box.top ? std::min(bottom, word.baseRow) : bottom};
    }
    bool isAtFoot(int row, const Foot& foot) const {
        return row > foot.base - line_.metrics.charHeight / 6 && row < foot.base + underStrokeReach(line_);
    }

    // Answers the word that now stands after the gap.
    WordChunk* fillBefore(WordChunk* word) {
        const int left = rule_.x1 - previousRight_, right = word->box.left - rule_.x2;
        if (left <= -near_ && right <= -near_) return word; // the line under both
        if (left < near_ && right < near_) return bridge(word);
        WordChunk* touched = left < near_ ? previous_ : right < near_ ? word : nullptr;
        if (touched && takesUnderline(*touched)) underline(rule_, *touched);
        if (left <= -near_ || right <= -near_) return word;
        WordChunk* underscores = Ln_NewUnderscoreWord(rule_, line_, previous_, word, false);
        if (underscores && left < near_ && previous_ && !isWritten(*previous_))
            join(previous_, underscores);
        else if (underscores && right < near_ && !isWritten(*word))
            join(word, underscores);
        return word;
    }

    // The stroke reaches from word to word: it underlines both, joins them as one name, or is a line to write on.
    WordChunk* bridge(WordChunk* word) {
        if ((word->wordFlags | (previous_ ? previous_->wordFlags : 0)) & Word::Underlined) return word;
        const bool isNarrow = previous_ && word->box.left - previousRight_ < 3 * letterWidth_;
        WordChunk* underscores = isNarrow ? Ln_NewUnderscoreWord(rule_, line_, previous_, word, false) : nullptr;
        if (!underscores) {
            Ln_NewUnderscoreWord(rule_, line_, previous_, word, true);
            return word;
        }
        join(previous_, underscores);
        join(previous_, word);
        return previous_;
    }

    // A stroke that only touches a word is the rest of its underline, or a number's total line.
    static bool takesUnderline(const WordChunk& word) {
        return word.wordFlags & Word::Underlined || word.passFlags & Pass::Numeric;
    }

    void fillAfterLast() {
        const int row = Ln_RuleRowAt(rule_, previousRight_), left = rule_.x1 - previousRight_;
        if (rule_.x2 - previousRight_ <= near_ || !isAtFoot(row, previousFoot_) ||
            Ln_RejectRule(previous_->region, rule_, line_))
            return;
        if (left < near_ && takesUnderline(*previous_)) {
            underline(rule_, *previous_);
        } else if (left > -near_) {
            WordChunk* underscores = Ln_NewUnderscoreWord(rule_, line_, previous_, previous_->next, false);
            if (underscores && left < near_ && !isWritten(*previous_)) join(previous_, underscores);
        }
    }
};

// The heads of a table have a stroke each, and some strokes have theirs in the line above. Lines to write on have their
// labels beside them.
bool areHeads(const TextLine& line, const std::vector<RuleSegment*>& strokes) {
    int heads = 0;
    for (const WordChunk& word : wordsOf(line)) {
        if (!beginsWith(word.schunks, Char::Letter | Char::Digit)) continue;
        const int middle = centreColumn(word.box);
        const auto isBelow = [&](const RuleSegment* rule) { return rule->x1 <= middle && middle <= rule->x2; };
        if (std::ranges::none_of(strokes, isBelow)) return false;
        heads++;
    }
    return heads > 1;
}

} // namespace

void Ln_MakeUnderscoreWords(TextLine& line) {
    const Box extent = line.box;
    std::vector<RuleSegment*> strokes;
    for (RuleSegment* rule = Ln_HorizontalStrokes(); rule; rule = rule->next) {
        const bool isNear = extent.top < rule->y1 && rule->y1 < extent.bottom + underStrokeReach(line);
        if (isNear && !(rule->flags & FragFlag::Cut)) strokes.push_back(rule);
    }
    if (areHeads(line, strokes)) return;
    std::erase_if(strokes, [&](const RuleSegment* rule) {
        return isOfAnotherLine(*rule, line) || isOfBrokenRuling(*rule, line);
    });
    for (RuleSegment* rule : strokes) GapFilling(line, *rule).run();
}
