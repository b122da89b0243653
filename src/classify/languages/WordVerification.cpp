/*
 * Looks up the readings of a word in the active lexicons, weighs the spelling found there against
 * the scores of the ink, and notes the outcome in the word. Lex_VerifyWord does the work: it picks
 * the chunks that spell the word, bounds the search, lets the settling steps correct the found
 * readings, and has judge turn them into a Verdict. Its result goes through writeResult into the
 * word, and with apply the chunks are reordered or marked too. FoundWord passes through these
 * steps by reference, so each sees what the earlier ones changed. Lex_FindWordInLexicons stands
 * apart and merely follows the top readings through the loaded lexicons.
 */
#include "classify/languages/WordVerification.h"

#include "classify/languages/LanguageSets.h"
#include "classify/languages/LexiconSearch.h"
#include "classify/languages/WordCategories.h"
#include "engine/EngineState.h"
#include "engine/RegionObject.h"
#include "imaging/rects/BoxSize.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"
#include "text/SChunk.h"
#include "text/WordChunk.h"

#include <algorithm>

namespace {

// A word beyond these limits stays unsearched in Lex_VerifyWord. 64 chunks still pass, while a
// text that could reach 64 characters does not.
constexpr size_t mostChunks = 64;
constexpr int longestText = 64;

// A chunk without readings counts as neither lowered nor raised, so it is not removed from the
// spelling and later stops the search as unread.
bool isLowered(const SChunk* chunk) { return chunk->guesses && chunk->guesses->marks & Mark::Lowered; }
bool isShifted(const SChunk* chunk) {
    return isLowered(chunk) || (chunk->guesses && chunk->guesses->marks & Mark::Raised);
}

// The chunks that spell the word: the marks of footnotes and powers only follow its letters, and indices stand beside
// them. What is raised elsewhere is rather a misread quotation mark or apostrophe.
std::vector<SChunk*> spellingChunks(const WordChunk& word) {
    std::vector<SChunk*> chunks;
    // The pointers lead to the word's own chunks, so what is moved or marked through them changes
    // the word.
    for (SChunk& chunk : chunksOf(word)) chunks.push_back(&chunk);
    const auto isLetter = [](const SChunk* chunk) {
        return chunk->guesses && !isShifted(chunk) && startsWith(*chunk->guesses, Char::Letter | Char::Digit);
    };
    const auto firstLetter = std::ranges::find_if(chunks, isLetter);
    // Without a plain letter or digit there is nothing the marks could belong to, so the whole
    // word is kept as it is.
    if (firstLetter == chunks.end()) return chunks;
    // base() turns the last letter's reverse position into the place just behind it, so the first
    // removal touches the tail alone. That leaves firstLetter valid for the second one, which
    // drops lowered chunks between the letters as well: H, lowered 2, O becomes "HO". A raised
    // chunk between letters stays.
    const auto behindLetters = std::find_if(chunks.rbegin(), chunks.rend(), isLetter).base();
    chunks.erase(std::remove_if(behindLetters, chunks.end(), isShifted), chunks.end());
    chunks.erase(std::remove_if(firstLetter, chunks.end(), isLowered), chunks.end());
    return chunks;
}

int lengthOf(const Guess& reading) { return int(nameOf(reading).size()); }

// Only neighbours count: "iPhone" has the fault, but in "x-Ray" the hyphen clears afterSmall. An
// unread chunk is passed over and leaves the state as it was.
bool hasCapitalBehindSmallLetter(const std::vector<SChunk*>& chunks) {
    bool afterSmall = false;
    for (const SChunk* chunk : chunks) {
        if (!chunk->guesses) continue;
        if (afterSmall && startsWith(*chunk->guesses, Char::Capital)) return true;
        afterSmall = startsWith(*chunk->guesses, Char::Small);
    }
    return false;
}

// Every chunk can be a digit or a mark, and one is no mark.
bool mayBeNumber(const std::vector<SChunk*>& chunks) {
    constexpr uint32_t digitLike = Char::Numeric | Char::Digit;
    // Any reading of a chunk will do here, not just the best one. An empty list is no number, as
    // any_of then fails.
    return std::ranges::all_of(chunks,
                               [](auto* chunk) { return findReadingThatStarts(*chunk, digitLike | Char::Sign); }) &&
           std::ranges::any_of(chunks, [](auto* chunk) { return findReadingThatStarts(*chunk, digitLike); });
}

// So many readings of every chunk that the search ends in time.
int readingsThatCanBeTried(const std::vector<SChunk*>& chunks, bool doubtsUnknownWords) {
    // With ten chunks of five readings each and the lower limit, three readings make 59049
    // combinations and four make 1048576, so 3 is returned. The higher limit allows four, since
    // five would make 9765625. The list must not be empty, because the largest count is read from
    // it.
    const int64_t limit = doubtsUnknownWords ? 4194304 : 262144;
    std::vector<int> counts;
    for (const SChunk* chunk : chunks) counts.push_back(int(std::ranges::distance(readingsOf(*chunk))));
    const int most = *std::ranges::max_element(counts);
    for (int tried = 1; tried < most; ++tried) {
        int64_t product = 1;
        // Cutting the product down to the limit at each step keeps it from overflowing, however
        // many chunks follow.
        for (const int count : counts) product = std::min(limit, product * std::min(count, tried + 1));
        if (product >= limit) return tried;
    }
    return most;
}

// Adds up the longest reading of each chunk, which no combination of readings can exceed.
int longestTextOf(const std::vector<SChunk*>& chunks) {
    int length = 0;
    for (const SChunk* chunk : chunks) {
        int longest = 0;
        for (const Guess& reading : readingsOf(*chunk)) longest = std::max(longest, lengthOf(reading));
        length += longest;
    }
    return length;
}

// The chunk with which a second part begins, as in "DeWitt"; -1: the word has one part.
int Lex_OpenCaseBreak(const std::vector<SChunk*>& chunks) {
    enum { Before, FirstPart, SecondPart } place = Before;
    int length = 0, secondPart = -1;
    for (size_t i = 0; i < chunks.size(); ++i) {
        const Guess& reading = *chunks[i]->guesses;
        if (startsWith(reading, Char::Sign | Char::Digit)) {
            // A sign or digit restarts the count but not the place, so in "De-Witt" the W finds
            // length 0 and the word stays in one part.
            length = 0;
        } else if (startsWith(reading, Char::Capital)) {
            if (place == FirstPart) {
                if (length < 2) return -1;
                secondPart = int(i);
            }
            // A capital that follows a second part still too short begins a new first part.
            place = place == FirstPart ? SecondPart : FirstPart;
            length = 1;
        } else {
            if (!startsWith(reading, Char::Small) || place == Before) return -1;
            length += lengthOf(reading);
            if (place == SecondPart && length >= 3) return secondPart;
        }
    }
    return -1;
}

// A missing neighbour has no categories, and the sign of the member is dropped before its bits are
// used.
uint32_t categoriesOf(const WordChunk* word) { return word ? uint32_t(std::abs(word->lexiconCategories)) : 0; }

uint32_t wantedCategories(const LexiconSet& set) {
    return set.mode == LexiconMode::OfLanguages ? Category::Ordinary : 0;
}

enum class Verdict { Unknown, Weak, Accepted };

// Whether the word has another reading than the best one, and one that trails it so much.
bool readsOtherwise(const std::vector<SChunk*>& chunks, const FoundWord& found, int lead) {
    for (size_t i = 0; i < chunks.size(); ++i)
        if (found.readings[i] != chunks[i]->guesses && found.readings[i]->score + lead <= chunks[i]->guesses->score)
            return true;
    return false;
}

// "Galt" is no "Gait": a stroke that was read so surely has not lost its dot.
bool isBareStroke(const SChunk& chunk, const Guess& found) {
    // With two pieces or more the chunk may well have its dot, so the found i is then not held
    // against the word.
    constexpr int sure = 800;
    return &found != chunk.guesses && nameOf(found) == "i" && chunk.pieces < 2 && bestScore(chunk) >= sure;
}

// "106": beside a digit these letters are digits, however clear they look.
bool isDigitOfNumber(const SChunk& chunk, const std::vector<SChunk*>& chunks, const FoundWord& found) {
    const bool looksAlike = isReadAs(chunk, 'l') || isReadAs(chunk, 'I') || isReadAs(chunk, 'O');
    return looksAlike && found.categories & Category::AnyNumeric &&
           std::ranges::any_of(chunks, [](const SChunk* other) { return beginsWith(other, Char::Digit); });
}

// Names look like words, and any digits are a number: neither says anything against a clear letter. "Frick", "$2.5B".
bool hidesClearLetter(const std::vector<SChunk*>& chunks, const FoundWord& found) {
    constexpr int clear = 650, clearLead = 200;
    for (size_t i = 0; i < chunks.size(); ++i) {
        if (isDigitOfNumber(*chunks[i], chunks, found)) continue;
        // A best score of 700 outweighs a found reading of 480, as 680 is needed, but not one of
        // 520, which asks for 720. Below 650 a lead proves nothing, however large it is.
        const bool isLed = bestScore(*chunks[i]) >= std::max(clear, found.readings[i]->score + clearLead);
        if (isLed || isBareStroke(*chunks[i], *found.readings[i])) return true;
    }
    return false;
}

// "O. Henry" and "T. S. Eliot": between names one digit and a stop is rather an initial that looks the same.
bool hidesInitial(const WordChunk& word, const std::vector<SChunk*>& chunks, const FoundWord& found) {
    // The start of a line serves as well as a name on the left, but a capitalized word must
    // follow. Lex_VerifyWord then drops the number "0." and leaves the letter on top.
    return chunks.size() == 2 && found.categories & Category::AnyNumeric && beginsWith(chunks[0], Char::Capital) &&
           isReadAs(*chunks[1], '.') && word.next && beginsWith(word.next->schunks, Char::Capital) &&
           (!word.prev || beginsWith(word.prev->schunks, Char::Capital | Char::Sign));
}

// Nobody divides by nothing: "1/0" is I/O.
void settleInputOutput(const std::vector<SChunk*>& chunks, FoundWord& found) {
    if (!found.isFound() || chunks.size() != 3 || nameOf(*found.readings[1]) != "/" || !isReadAs(*chunks[2], "O"))
        return;
    Guess* input = Lex_FindGuessByName(chunks[0], "I");
    if (!input || nameOf(*found.readings[0]) != "1" || nameOf(*found.readings[2]) != "0") return;
    found.readings = {input, found.readings[1], chunks[2]->guesses};
    found.categories = Category::Ordinary;
}

// "1'234.50", as the Swiss write it: the lexicon would rather have the mark for dirt.
void keepMarksOfThousands(const std::vector<SChunk*>& chunks, FoundWord& found) {
    if (!found.isFound() || !(found.categories & Category::AnyNumeric)) return;
    const auto isDigit = [&](size_t i) { return i < chunks.size() && startsWith(*found.readings[i], Char::Digit); };
    for (size_t i = 1; i < chunks.size(); ++i) {
        const bool isMark = isReadAs(*chunks[i], "'") || isReadAs(*chunks[i], "\x92");
        // Exactly three digits must follow: in "1'234.50" the stop ends the group, whereas
        // "1'2345" keeps what the lexicon chose. isDigit answers false past the end, so the look
        // ahead needs no other bounds.
        if (isMark && isDigit(i - 1) && isDigit(i + 1) && isDigit(i + 2) && isDigit(i + 3) && !isDigit(i + 4))
            found.readings[i] = chunks[i]->guesses;
    }
}

// "1011" looks like "loll", but no o is as tall as an l.
void settleTallRings(const std::vector<SChunk*>& chunks, FoundWord& found) {
    constexpr int same = 10; // equal pictures score a few points apart
    // Works on a copy, so that each early return leaves the found word untouched.
    std::vector<Guess*> readings = found.readings;
    int lowestRing = 0, tallestStroke = 0;
    for (size_t i = 0; i < readings.size(); ++i) {
        if (!startsWith(*readings[i], Char::Letter)) continue;
        const int height = Box_Height(chunks[i]->box);
        // The shape is taken from the letter before the next step replaces it by a digit reading,
        // which may be null.
        if (Lang_CharShapeClass(readings[i]->name[0], Shape::Top) == Shape::TopX)
            lowestRing = lowestRing ? std::min(lowestRing, height) : height;
        else
            tallestStroke = std::max(tallestStroke, height);
        readings[i] = findReadingThatStarts(*chunks[i], Char::Digit);
        // Each letter must have a digit reading within 10 points of its chunk's best score; a
        // single one without it ends the attempt.
        if (!readings[i] || readings[i]->score + same < bestScore(*chunks[i])) return;
    }
    // The lowest ring must reach 15/16 of the tallest stroke: beside a stroke of 32 a ring of 30
    // passes and one of 29 does not. Without both kinds there is nothing to compare.
    if (!lowestRing || !tallestStroke || 16 * lowestRing < 15 * tallestStroke) return;
    found.readings = std::move(readings);
    found.categories = Category::Numeric;
}

// The tests run from the strongest objection to the weakest, and each later visit drops some of
// them. Changes to the flags of found reach writeResult, as it gets the same object.
Verdict judge(const WordChunk& word, const std::vector<SChunk*>& chunks, FoundWord& found, Visit visit) {
    if (!found.isFound()) return Verdict::Unknown;
    const uint32_t neighbours = categoriesOf(word.prev) | categoriesOf(word.next);
    // A neighbour that goes with all words excuses an unwanted one, which would otherwise be
    // doubtful at the first visit.
    if (!(found.categories & Category::AnyNumeric) && neighbours & Category::GoesWithAll)
        found.flags &= ~LexFlag::Unwanted;
    constexpr int dearest = 100; // for each character; beyond it the letters rather spell an unknown word
    // Four characters may cost up to 400 together; 401 makes the word weak.
    if (found.cost > dearest * found.length) return Verdict::Weak;
    if (hidesClearLetter(chunks, found)) return Verdict::Weak;
    // Any letter and any digit is known, so that says nothing against the ink, nor against the number I.
    const int clearLead = visit == Visit::Last && !isReadAs(*chunks[0], 'I') ? 50 : 0;
    // At the last visit a best score of 700 beats a found 640, since 690 is still no more than
    // 700, but not a found 660. With a lead of 0 another reading that scores no better than the
    // best is enough.
    if (found.length < 2 && readsOtherwise(chunks, found, clearLead)) return Verdict::Weak;
    if (visit == Visit::Last) return Verdict::Accepted;
    if (visit == Visit::Again) return found.flags & LexFlag::CaseFault ? Verdict::Weak : Verdict::Accepted;
    // In words of four characters or more, many signs or an odd letter are forgiven at the first
    // visit. Any other flag, and any number, has to wait for a later one.
    const uint32_t harmless = found.length > 3 ? LexFlag::ManySigns | LexFlag::OddLetter : 0;
    const bool isDoubtful = found.flags & ~harmless || found.categories & Category::AnyNumeric;
    return isDoubtful ? Verdict::Weak : Verdict::Accepted;
}

// The reading must belong to this chunk. It is detached before it is linked in front, or the list
// would run in a circle.
void moveToTop(SChunk& chunk, Guess* reading) {
    if (reading == chunk.guesses) return;
    Sc_DetachGuess(&chunk, reading);
    reading->next = chunk.guesses;
    // The new top takes over at least the former best score, so that the list stays ordered: 640
    // put above 700 becomes 700.
    reading->score = std::max(reading->score, chunk.guesses->score);
    chunk.guesses = reading;
}

void putFoundReadingsOnTop(const std::vector<SChunk*>& chunks, const FoundWord& found) {
    for (size_t i = 0; i < chunks.size(); ++i) moveToTop(*chunks[i], found.readings[i]);
}

// Short words with a letter out of place were perhaps cut wrongly, and so were brackets with nothing between them.
void markForAnotherLook(WordChunk& word, const std::vector<SChunk*>& chunks, const FoundWord& found) {
    bool isMarked = false;
    const auto mark = [&](SChunk* chunk, uint32_t flag) {
        chunk->flags |= flag;
        isMarked = true;
    };
    if (!found.isFound()) {
        for (size_t i = 1; i < chunks.size(); ++i)
            if (chunks[i]->guesses->name[0] == ')' && chunks[i - 1]->guesses->name[0] == '(')
                mark(chunks[i], Chunk::TryJoin);
    } else if (found.length < 3 && found.flags & (LexFlag::CaseFault | LexFlag::OddLetter)) {
        // After an accepted verdict the found readings already stand on top, so the kind is tested
        // on them and not on the former best ones.
        const uint32_t kind = found.categories & Category::AnyNumeric ? Char::Digit : Char::Letter;
        for (SChunk* chunk : chunks)
            if (startsWith(*chunk->guesses, kind)) mark(chunk, Chunk::Reclassify);
    }
    if (isMarked) word.wordFlags |= Word::ChunkAgain;
}

void writeResult(WordChunk& word, const FoundWord& found, Verdict verdict) {
    // Unknown leaves the values that Lex_VerifyWord set at its start. A weak find adds its
    // categories and a pass flag, but the word keeps LexFlag::NotAccepted.
    if (verdict == Verdict::Unknown) return;
    word.lexiconCategories = int(found.categories);
    if (verdict == Verdict::Weak) {
        word.passFlags |= Pass::FoundWeakly;
        return;
    }
    word.lexiconSignature = found.signature;
    word.lexiconFlags = found.flags;
    // A word known by nothing but the last resort gets its signature and flags, yet does not count
    // as being in the lexicon.
    if (found.categories & ~uint32_t(Category::LastResort)) word.passFlags |= Pass::InLexicon;
    if (found.categories & Category::AnyNumeric) word.passFlags |= Pass::Numeric;
}

// A line of dots and the like reads as what leads the eye.
void preferLeaderReading(SChunk& chunk) {
    Guess* leader = findReadingThatStarts(chunk, Char::Leader);
    if (!leader || leader == chunk.guesses) return;
    // With 700 on top and the leader at 500, the readings ahead lose 201 and the first lands at
    // 499. Otherwise moveToTop would lift the leader to 700, a score it has not earned.
    const int lowered = chunk.guesses->score - leader->score + 1;
    for (Guess* guess = chunk.guesses; guess != leader; guess = guess->next)
        guess->score = std::max(guess->score - lowered, 0);
    moveToTop(chunk, leader);
}

}

void Lex_VerifyWord(WordChunk* word, Visit visit, bool apply) {
    constexpr uint32_t formerResult = Pass::FoundWeakly | Pass::Numeric | Pass::InLexicon | Pass::MaybeNumeric;
    // Results of an earlier visit are wiped first, so that a word no longer found does not keep
    // them. Other pass flags stay.
    word->passFlags = (word->passFlags & ~formerResult) | Pass::LexiconDone;
    word->lexiconCategories = 0;
    const std::vector<SChunk*> chunks = spellingChunks(*word);
    word->lexiconFlags = LexFlag::NotAccepted;
    if (hasCapitalBehindSmallLetter(chunks)) word->lexiconFlags |= LexFlag::CaseFault;
    if (chunks.empty()) word->lexiconFlags |= LexFlag::NotSearched;

    const LexiconSet* set = Lex_ActiveSet();
    const bool hasUnread = std::ranges::any_of(chunks, [](const SChunk* chunk) { return !chunk->guesses; });
    // The steps below rely on this: readingsThatCanBeTried needs a chunk, and Lex_OpenCaseBreak a
    // reading in each. The word leaves with LexFlag::NotAccepted set.
    if (!set || chunks.empty() || hasUnread || chunks.size() > mostChunks || longestTextOf(chunks) >= longestText)
        return;

    // Without a region the lower limit of combinations applies.
    const RegionObject* region = Obj_At(word->region);
    const SearchedWord searched{.chunks = chunks,
                                .readingsPerChunk = readingsThatCanBeTried(
                                    chunks, region && region->lexiconUse == LexiconUse::DoubtUnknownWords),
                                .secondPart = visit == Visit::Last ? Lex_OpenCaseBreak(chunks) : -1,
                                .wantedCategories = wantedCategories(*set)};
    FoundWord found = Lex_SearchWordInSet(searched, *set, visit);
    const bool isInLexicon = found.isFound();
    if (!isInLexicon && !Eng_GetState(State::HasLexicon)) {
        found.categories = found.signature = 1; // without a lexicon every word is as good as known
        found.length = int(chunks.size());
        found.cost = 0;
        // The later steps expect one reading for each chunk, in the same order.
        for (const SChunk* chunk : chunks) found.readings.push_back(chunk->guesses);
    }

    // These corrections come before the verdict, so that judge weighs the readings that would be
    // put on top.
    settleInputOutput(chunks, found);
    settleTallRings(chunks, found);
    keepMarksOfThousands(chunks, found);
    const bool isInitial = hidesInitial(*word, chunks, found);
    const Verdict verdict = isInitial ? Verdict::Unknown : judge(*word, chunks, found, visit);
    writeResult(*word, found, verdict);
    // An initial is left out here, or its likeness to a digit would bring back the number just
    // refused.
    if (verdict == Verdict::Unknown && !isInitial && mayBeNumber(chunks)) word->passFlags |= Pass::MaybeNumeric;
    if (!apply) return;
    // The order matters: markForAnotherLook tests the top readings.
    if (verdict == Verdict::Accepted) putFoundReadingsOnTop(chunks, found);
    markForAnotherLook(*word, chunks, found);
}

void Lex_PassWordCheck(WordChunk*& word, Visit visit) {
    // A leader word skips the lexicon and counts as known. If its first chunk is unread, it takes
    // the ordinary way.
    if (word->wordFlags & Word::Leader && word->schunks && word->schunks->guesses) {
        word->passFlags |= Pass::LexiconDone | Pass::InLexicon;
        preferLeaderReading(*word->schunks);
        return;
    }
    Lex_VerifyWord(word, visit, true);
}

uint32_t Lex_CheckWordCopy(const WordChunk* word, Visit visit, int* result, uint32_t* flags, uint32_t* value) {
    if (!Eng_GetState(State::HasLexicon)) return 0;
    WordChunk copy = *word;
    // Lex_VerifyWord writes a signature only for accepted words, so without this the old one would
    // be handed out for a refused word.
    copy.lexiconSignature = 0;
    Lex_VerifyWord(&copy, visit, false);
    if (result) *result = copy.lexiconCategories;
    if (flags) *flags = copy.lexiconFlags;
    if (value) *value = copy.lexiconSignature;
    return copy.passFlags;
}

void Lex_CheckAnew(WordChunk& word) {
    // Just the one flag is taken over; the lexicon members of the word stay. With no lexicon
    // loaded the answer is 0 and the flag is cleared.
    word.passFlags =
        (word.passFlags & ~uint32_t(Pass::InLexicon)) | (Lex_CheckWordCopy(&word, Visit::Last) & Pass::InLexicon);
}

uint32_t Lex_FindWordInLexicons(const WordChunk* word) {
    for (const LexiconHandle& lexicon : Lex_AllLexicons()) {
        // Each lexicon starts from a fresh cursor, which the steps move along. The chunks are
        // taken as they stand, footnote marks included.
        LexCursor cursor = lexicon.words;
        const auto steps = [&](const SChunk& chunk) {
            return chunk.guesses && Lex_StepName(chunk.guesses->name, cursor);
        };
        if (!std::ranges::all_of(chunksOf(*word), steps)) continue;
        // A spelling that can be followed to its end but has no categories there is no word of
        // this lexicon, so the next one is tried.
        if (const uint32_t categories = Lex_WordCategories(cursor)) return categories;
    }
    return 0;
}
