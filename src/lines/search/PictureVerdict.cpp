#include "imaging/bitmap/BitCounts.h"
#include "lines/search/LetterPictures.h"
#include "text/ChunkReadings.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"

#include <algorithm>
#include <bit>
#include <climits>
#include <cstdlib>
#include <utility>
#include <vector>

namespace {

using Columns = std::vector<uint64_t>;

constexpr int room = 2; // blank columns beside a letter

// What a letter's pictures show, and how surely.
struct Likeness {
    int misfit = INT_MAX; // pixels that differ from the nearest one
    int prints = 0;       // of about this size
};

uint64_t rowsOf(const Columns& columns) {
    uint64_t rows = 0;
    for (const uint64_t column : columns) rows |= column;
    return rows;
}
int footOf(const Columns& columns) { return std::countr_zero(rowsOf(columns) | uint64_t{1} << 63); }
int heightOf(const Columns& columns) { return std::bit_width(rowsOf(columns)) - footOf(columns); }

InkColumns withRoom(InkColumns ink, int room) {
    ink.columns.insert(ink.columns.begin(), size_t(room), 0);
    ink.columns.insert(ink.columns.end(), size_t(room), 0);
    return ink;
}

// Where both fit best: a worn foot may make one a pixel lower, and the blank columns beside the letter leave room for
// wider pictures.
int misfitOf(const InkColumns& letter, const LetterPicture& picture) {
    int least = INT_MAX;
    const int up = footOf(picture.shape()) - footOf(letter.columns);
    for (int shift = up - 1; shift <= up + 1; ++shift) {
        InkColumns shifted = withRoom(letter, std::max(picture.width() - letter.width(), 0));
        for (uint64_t& column : shifted.columns) column = shift > 0 ? column << shift : column >> -shift;
        const int ink = shifted.countInk();
        int covered = 0;
        for (int end = 1; end <= shifted.width(); ++end) {
            covered += countPixels(shifted.columns[size_t(end - 1)]);
            const int start = end - picture.width();
            if (start < 0) continue;
            least = std::min(least, picture.misfit(shifted, start) + ink - covered);
            covered -= countPixels(shifted.columns[size_t(start)]);
        }
    }
    return least;
}

Likeness likeness(const InkColumns& letter, uint8_t code, const LetterPictures& pictures) {
    const int height = heightOf(letter.columns);
    Likeness found;
    for (const LetterPicture& picture : pictures.all()) {
        if (picture.code != code || picture.scale != letter.scale) continue;
        if (12 * std::abs(heightOf(picture.shape()) - height) > height + 12) continue;
        found.prints += picture.prints();
        found.misfit = std::min(found.misfit, misfitOf(letter, picture));
    }
    return found;
}

bool isLetterOrDigit(const Guess& reading) {
    return isOneCharacter(reading) && startsWith(reading, Char::Letter | Char::Digit);
}

bool isRival(const Guess& other, const Guess& best) {
    constexpr int farthest = 100;
    return &other != &best && isLetterOrDigit(other) && other.score >= best.score - farthest;
}

// How much less the ink may differ from another letter's pictures: in 100 of what it differs from those of the one that
// was read, and how much more these must differ, in 100 of the ink.
struct Demand {
    int ofMisfit, ofInk;
};
constexpr Demand ofUnknown{50, 5}, ofKnown{25, 15};

// The reading about as good as the best whose pictures look clearly more like the chunk; null: none.
Guess* readingThatLooksLike(const InkColumns& letter, const SChunk& chunk, const LetterPictures& pictures,
                            Demand demand) {
    constexpr int few = 3, many = 10, printsOfOther = 2;
    const Likeness read = likeness(letter, chunk.guesses->name[0], pictures);
    // Few prints don't show by how much a stroke's width varies.
    const int gap =
        std::max(letter.countInk() * demand.ofInk / 100, read.prints < many ? heightOf(letter.columns) * 5 / 4 : 0);
    if (read.prints < few || read.misfit < gap) return nullptr;
    // What differs by more than a quarter of its ink is another letter.
    int least = std::min({read.misfit * demand.ofMisfit / 100, read.misfit - gap, letter.countInk() / 4});
    Guess* better = nullptr;
    for (Guess* other = chunk.guesses->next; other; other = other->next) {
        if (!isRival(*other, *chunk.guesses)) continue;
        const Likeness found = likeness(letter, other->name[0], pictures);
        if (found.prints < printsOfOther || found.misfit > least) continue;
        least = found.misfit - 1;
        better = other;
    }
    return better;
}

// Their pictures may differ less from each other than from those of another face: known words keep theirs.
bool isStroke(const Guess& reading) { return isOneCharacter(reading) && isOneOf("Ili", reading.name[0]); }

// Those of 4, 4½ and 4.5
bool endsNumber(const SChunk& chunk) {
    return beginsWith(&chunk, Char::Digit) || isOneOf("\xBC\xBD", firstCharacter(&chunk));
}

// The thin 1 of the next number may still be read as an l, too.
bool isText(const WordChunk& word) {
    return beginsWith(word.schunks, Char::Letter) &&
           (word.schunks->next ? !beginsWith(word.schunks->next, Char::Digit)
                               : !isOneOf("Il", firstCharacter(word.schunks)));
}

// The litre, as in "2 l of", "½ l milk" and "0.5l beer": any digits are a number, so nothing else speaks for it. Two
// strokes side by side are rather 11, or an n in pieces. In tables, where no word follows, it is a 1.
void readLitre(WordChunk& word, const LetterPictures& pictures) {
    if (!word.next || !isText(*word.next)) return;
    const SChunk* before = word.prev ? lastChunk(*word.prev) : nullptr;
    for (SChunk& chunk : chunksOf(word)) {
        const SChunk* number = std::exchange(before, &chunk);
        const bool isAlone = &chunk == word.schunks;
        if (!number || !endsNumber(*number) || !isOneOf("1Il", firstCharacter(&chunk)) ||
            beginsWith(chunk.next, Char::Letter | Char::Digit) || (!isAlone && isReadAs(*number, '1')))
            continue;
        const InkColumns letter = withRoom(inkOf(word, &chunk, chunk.next), room);
        const auto misfitOf = [&](uint8_t code) { return likeness(letter, code, pictures).misfit; };
        const int misfit = misfitOf('l');
        if (misfit > letter.countInk() / 16 || misfit >= misfitOf(isAlone ? 'I' : '1')) continue;
        Lex_SetGuessCode(chunk.guesses, 'l');
        chunk.guesses->evidence |= Evidence::Settled | Evidence::SeldomMet;
    }
}

} // namespace

void Wd_ReadByPictures(WordChunk& word, const LetterPictures& pictures) {
    readLitre(word, pictures);
    const bool isKnown = word.passFlags & (Pass::InLexicon | Pass::Numeric);
    for (SChunk& chunk : chunksOf(word)) {
        Guess* read = chunk.guesses;
        if (!read || !isLetterOrDigit(*read)) continue;
        if (std::ranges::none_of(readingsOf(chunk), [&](const Guess& other) { return isRival(other, *read); }))
            continue;
        const InkColumns letter = withRoom(inkOf(word, &chunk, chunk.next), room);
        Guess* better = readingThatLooksLike(letter, chunk, pictures, isKnown ? ofKnown : ofUnknown);
        if (!better) continue;
        const bool isNumber = word.passFlags & Pass::Numeric && startsWith(*read, Char::Digit);
        if (isNumber && !startsWith(*better, Char::Digit)) continue; // a thin 1 may look like an l
        const bool lacksPoint = nameOf(*read) == "i" && nameOf(*better) == "l";
        if (isKnown && lacksPoint && &chunk == word.schunks)
            Lex_SetGuessCode(read, 'I'); // lexicons know no case, and took it for an i: "Individuality"
        else if (!isKnown || lacksPoint || !isStroke(*read) || !isStroke(*better))
            Sc_PromoteToFront(&chunk, better);
    }
}
