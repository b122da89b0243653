#include "lines/proofreading/Proof.h"

#include "classify/languages/CharTables.h"
#include "engine/PageImage.h"
#include "engine/Rulings.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/rects/BoxSize.h"
#include "lines/PageLore.h"
#include "lines/chunking/ChunkingSteps.h"
#include "lines/proofreading/LikelyTexts.h"
#include "pipeline/text/PrintLines.h"
#include "text/ChunkReadings.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"
#include "text/Signs.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float agreed = 0.3F;      // of ink: the network has read the same
constexpr float nearlyAgreed = 2;   // or had little against it
constexpr size_t longestWord = 400; // frames or letters: what goes on and on without a blank is a pattern

Sequel sequelOf(const WordChunk& word) {
    const TextLine* below = word.line->next;
    const WordChunk* next = word.next ? word.next : below ? below->firstWord : nullptr;
    if (!next || next->region != word.region) return Sequel::Other;
    if (!word.next && word.box.right + 2 * Box_Width(next->box) < below->box.right) return Sequel::End;
    if (isOneOf("il", firstCharacter(next->schunks))) return Sequel::Other; // maybe an I
    return beginsWith(next->schunks, Char::Small)     ? Sequel::Small
           : beginsWith(next->schunks, Char::Capital) ? Sequel::Capital
                                                      : Sequel::Other;
}

const SChunk* before(const WordChunk& word) { return word.prev ? lastChunk(*word.prev) : nullptr; }

// What stands alone behind a number and looks like l: the litre, as in "2 l", or an I behind a year.
bool mayBeLitre(const WordChunk& word) {
    const SChunk* letter = word.schunks;
    return letter && isOneOf("lLI1", firstCharacter(letter)) && !beginsWith(letter->next, Char::Letter | Char::Digit) &&
           (beginsWith(before(word), Char::Digit) || isOneOf("\xBC\xBD", firstCharacter(before(word))));
}

Spelling spellingFor(Words words, const LineAlphabet& alphabet) {
    Spelling spelling(pageLore().pageWords, sequelOf(*words.back()));
    for (WordChunk* word : words) {
        if (mayBeLitre(*word)) spelling.alsoKnow("l");
        if (mayBeLitre(*word) && !beginsWith(before(*word), Char::Digit)) spelling.expectLitre(); // "1½ l"
        if (isKnownWord(*word)) spelling.alsoKnow(FirstReading(Words(&word, 1), alphabet).text);
    }
    return spelling;
}

// Between old-style figures the network takes many a point for a dash, but dashes are flat.
bool makesDashOfPoint(std::string_view text, const std::vector<int>& origins, const FirstReading& first) {
    for (size_t i = 0; i < text.size(); ++i) {
        const SChunk* chunk = text[i] == '-' && origins[i] >= 0 ? first.letters[size_t(origins[i])].chunk : nullptr;
        if (chunk && isReadAs(*chunk, '.') && 3 * Box_Width(chunk->box) < 4 * Box_Height(chunk->box)) return true;
    }
    return false;
}

// By how far it rises above their feet: a p is tall, too.
bool isTallerThanSmallLetters(const SChunk& capital, const WordChunk& word) {
    bool hasSmall = false;
    for (const SChunk& small : chunksOf(word)) {
        if (!isOneOf("aemnr", firstCharacter(&small))) continue;
        const int height = std::min(topToBottom(capital.box), small.box.bottom - capital.box.top);
        if (4 * height < 5 * topToBottom(small.box)) return false;
        hasSmall = true;
    }
    return hasSmall;
}

// It has met few words like "SaaS", but the height of such an S tells it from an s.
bool makesSmallOfCapital(std::string_view text, const std::vector<int>& origins, const FirstReading& first) {
    constexpr int likely = 300; // else dirt may make it tall
    for (size_t i = 0; i < text.size(); ++i) {
        if (origins[i] < 0 || !Lang_CharHasFlags(uint8_t(text[i]), Char::Small)) continue;
        const FirstLetter& letter = first.letters[size_t(origins[i])];
        if (Lang_CaseTwin(uint8_t(text[i])) == uint8_t(first.text[size_t(origins[i])]) &&
            bestScore(*letter.chunk) > likely && isTallerThanSmallLetters(*letter.chunk, *letter.word))
            return true;
    }
    return false;
}

// Raised figures are small for the network. A degree sign is round, and hardly half as high as a figure.
bool makesDegreeOfFigure(std::string_view text, const std::vector<int>& origins, const FirstReading& first) {
    for (size_t i = 1; i < text.size(); ++i) {
        if (uint8_t(text[i]) != Sign::Degree || origins[i] < 1) continue;
        const SChunk *ring = first.letters[size_t(origins[i])].chunk,
                     *before = first.letters[size_t(origins[i]) - 1].chunk;
        if (ring && beginsWith(before, Char::Digit) &&
            (!isRound(ring->box) || 9 * Box_Height(ring->box) > 5 * Box_Height(before->box)))
            return true;
    }
    return false;
}

// It has seen few minutes and feet behind figures: 15' would become 151.
bool makesFigureOfMark(std::string_view text, const std::vector<int>& origins, const FirstReading& first) {
    for (size_t i = 0; i < text.size(); ++i) {
        if (!Lang_CharHasFlags(uint8_t(text[i]), Char::Digit) || origins[i] < 1) continue;
        const size_t at = size_t(origins[i]);
        const SChunk* before = first.letters[at - 1].chunk;
        if (isOneOf("'\xB0", uint8_t(first.text[at])) && beginsWith(before, Char::Digit) &&
            5 * Box_Height(first.letters[at].chunk->box) < 3 * Box_Height(before->box))
            return true;
    }
    return false;
}

// The serif at the foot of an L looks like one before a figure: "L29" would become "L.29".
bool makesPointOfFoot(std::string_view text, const std::vector<int>& origins, const FirstReading& first) {
    for (size_t i = 0; (i = text.find("L.", i)) != text.npos; ++i) {
        const int foot = origins[i];
        if (i + 2 < text.size() && Lang_CharHasFlags(uint8_t(text[i + 2]), Char::Digit) && foot >= 0 &&
            origins[i + 2] == foot + 1 && first.text[size_t(foot)] == 'L')
            return true;
    }
    return false;
}

// "iPhones": it has seldom met an i before a capital, but no ¡ is as high as one.
bool turnsI(std::string_view text, const std::vector<int>& origins, const FirstReading& first) {
    if (Lang_CodePage() != WindowsPage::Western) return false;
    for (size_t i = 0; i < text.size(); ++i) {
        const SChunk* chunk = text[i] == '\xA1' && origins[i] >= 0 ? first.letters[size_t(origins[i])].chunk : nullptr;
        if (chunk && isReadAs(*chunk, 'i') && beginsWith(chunk->next, Char::Capital) &&
            8 * (chunk->box.top - chunk->next->box.top) < Box_Height(chunk->box))
            return true;
    }
    return false;
}

// Between numbers it takes many a long one for a blank: "30%—40%".
bool makesBlankOfDash(const std::vector<int>& origins, const FirstReading& first) {
    const auto isOfNumber = [](const SChunk* chunk) { return chunk && !beginsWith(chunk, Char::Letter); };
    for (size_t i = 1; i + 1 < first.text.size(); ++i) {
        const SChunk* dash = first.text[i] == '-' ? first.letters[i].chunk : nullptr;
        if (dash && isOfNumber(first.letters[i - 1].chunk) && isOfNumber(first.letters[i + 1].chunk) &&
            Box_Width(dash->box) > 4 * Box_Height(dash->box) && std::ranges::find(origins, int(i)) == origins.end())
            return true;
    }
    return false;
}

// It takes many a list of numbers for thousands: "101, 104". Typed commas have white on both sides.
bool joinsNumbers(const std::vector<int>& origins, const FirstReading& first) {
    for (size_t i = 2; i + 1 < first.text.size(); ++i) {
        if (first.text[i] != ' ' || first.text[i - 1] != ',' || std::ranges::find(origins, int(i)) != origins.end())
            continue;
        const SChunk *before = first.letters[i - 2].chunk, *behind = first.letters[i + 1].chunk;
        const Box& comma = first.letters[i - 1].chunk->box;
        const int white = behind->box.left - comma.right;
        if (beginsWith(before, Char::Digit) && beginsWith(behind, Char::Digit) && 3 * white > Box_Height(behind->box) &&
            2 * white > 3 * (comma.left - before->box.right))
            return true;
    }
    return false;
}

// A ruling close below the letters looks like one.
bool makesUnderscoreOfRuling(std::string_view text, const FirstReading& first) {
    if (!text.ends_with('_') || first.text.ends_with('_')) return false;
    const Box& box = first.letters.back().word->box;
    const int height = Box_Height(box);
    return std::ranges::any_of(Eng_GetHorizontalRulings(), [&](const RulingRecord& ruling) {
        return std::abs(ruling.box.top - box.bottom) < height / 2 && ruling.box.left < box.left &&
               ruling.box.right > box.right + height;
    });
}

// It takes those of "C++" for one.
bool joinsPluses(std::string_view text, const std::vector<int>& origins, const FirstReading& first) {
    const auto stays = [&](size_t i) {
        const auto place = std::ranges::find(origins, int(i));
        return place != origins.end() && text[size_t(place - origins.begin())] == '+';
    };
    for (size_t i = 0; (i = first.text.find("++", i)) != first.text.npos; ++i)
        if (stays(i) != stays(i + 1)) return true;
    return false;
}

// It has never seen the raised point of "£2·50".
bool losesRaisedPoint(std::string_view text, const std::vector<int>& origins, const FirstReading& first) {
    const auto isSureFigure = [](const SChunk* chunk) {
        constexpr int sure = 850;
        return beginsWith(chunk, Char::Digit) && bestScore(*chunk) > sure;
    };
    const SChunk* before = nullptr;
    for (size_t i = 0; i < first.text.size(); ++i) {
        const SChunk* chunk = first.letters[i].chunk;
        if (!chunk) continue;
        const bool isRaisedPoint = firstCharacter(chunk) == Sign::MiddleDot && isSureFigure(before) &&
                                   isSureFigure(chunk->next) && Box_Height(chunk->box) < 2 * Box_Width(chunk->box);
        before = chunk;
        const auto place = std::ranges::find(origins, int(i));
        if (isRaisedPoint && (place == origins.end() || text[size_t(place - origins.begin())] != '.')) return true;
    }
    return false;
}

// Broken letters may look like one, but not beside whole ones.
bool isClearColon(const SChunk& colon, const SChunk& before, const SChunk& behind) {
    constexpr int clear = 800, likely = 200;
    const std::vector<Box> points = piecesOf(partOf(Eng_PageImage(), colon.box));
    return std::min(bestScore(before), bestScore(behind)) > clear && bestScore(colon) > likely && points.size() == 2 &&
           std::ranges::all_of(points, isRound);
}

// It has seen few between letters: "w:type" would become w.type, or witype.
bool losesColon(std::string_view text, const std::vector<int>& origins, const FirstReading& first) {
    for (size_t i = 1; i + 1 < first.text.size(); ++i) {
        const SChunk *before = first.letters[i - 1].chunk, *behind = first.letters[i + 1].chunk;
        if (first.text[i] != ':' || !beginsWith(before, Char::Letter) || !beginsWith(behind, Char::Letter)) continue;
        const auto place = std::ranges::find(origins, int(i));
        const bool stays = place != origins.end() && text[size_t(place - origins.begin())] == ':';
        if (!stays && isClearColon(*first.letters[i].chunk, *before, *behind)) return true;
    }
    return false;
}

bool touchesNext(const FirstReading& first, size_t i) {
    const SChunk *chunk = first.letters[i].chunk,
                 *next = i + 1 < first.letters.size() ? first.letters[i + 1].chunk : nullptr;
    return chunk && next && next->box.left <= chunk->box.right + 1;
}

// An old-style 1 has the serifs of an I, and often touches the next one. Small capitals, which have them, too, stand
// beside letters no taller.
bool isOldOne(const FirstReading& first, size_t i) {
    const SChunk& one = *first.letters[i].chunk;
    const auto isNoTaller = [&](size_t beside) {
        const SChunk* chunk = beside < first.letters.size() ? first.letters[beside].chunk : nullptr;
        return beginsWith(chunk, Char::Letter) && 4 * Box_Height(chunk->box) < 5 * Box_Height(one.box);
    };
    return isReadAs(one, '1') && one.flags & Chunk::SerifEnds && !isNoTaller(i - 1) && !isNoTaller(i + 1);
}

// Whether letters of this kind are missing in a word while all else of it stays. Pieces of broken ones touch or change
// when they become one, and those of rulings are taller. Old-style ones also become small letters: Fr for F1, 20n for
// 2011.
bool losesWhole(uint32_t kind, size_t begin, size_t end, std::string_view text, const std::vector<int>& origins,
                const FirstReading& first) {
    constexpr int unlikely = 100;
    int tallestKept = 0, tallestLost = 0;
    bool losesOldOne = false;
    for (size_t i = begin; i < end; ++i) {
        const SChunk* chunk = first.letters[i].chunk;
        const auto place = std::ranges::find(origins, int(i));
        const char now = place == origins.end() ? 0 : text[size_t(place - origins.begin())];
        const int height = Box_Height(chunk->box);
        if ((!now || Lang_CharHasFlags(uint8_t(now), Char::Small)) && isOldOne(first, i)) {
            losesOldOne = true;
            continue;
        }
        if (now) {
            if (now != first.text[i] && !(now == 'o' && first.text[i] == '0')) return false;
            tallestKept = std::max(tallestKept, height);
            continue;
        }
        const bool isPiece = touchesNext(first, i) || (i && touchesNext(first, i - 1));
        const bool isOfKind = beginsWith(chunk, kind) && bestScore(*chunk) > unlikely; // not a ₹
        if (isPiece || !isOfKind) return false;
        tallestLost = std::max(tallestLost, height);
    }
    return losesOldOne || (2 * tallestLost > tallestKept && 8 * tallestLost <= 9 * tallestKept);
}

// It leaves out many a 1 of small raised numbers, and the I of "M&IE". Blanks may move past a figure: "191 1had".
bool drops(uint32_t kind, std::string_view text, const std::vector<int>& origins, const FirstReading& first) {
    const auto count = [=](std::string_view in) {
        return std::ranges::count_if(in, [=](char code) { return Lang_CharHasFlags(uint8_t(code), kind); });
    };
    if (count(text) >= count(first.text)) return false;
    for (size_t begin = 0, end; begin < first.text.size(); begin = end + 1) {
        end = std::min(first.text.find(' ', begin), first.text.size());
        if (losesWhole(kind, begin, end, text, origins, first)) return true;
    }
    return false;
}

// The cheapest text, and those that come close to it.
std::vector<Choice> closeTexts(const FirstReading& first, Frames frames, Spelling spelling, const NumberMarks& marks,
                               float ofFirstInk) {
    constexpr float close = 3.5F, ofLostMark = 8, ofOddMark = 3;
    const auto costOfSpelling = [&](std::string_view text) {
        return spelling.costOf(text, true) + (marks.isOddAmongThousands(text) ? ofOddMark : 0);
    };
    std::vector<std::string> texts = likelyTexts(frames, spelling);
    if (spelling.askPartner(texts)) texts = likelyTexts(frames, spelling);
    std::vector<Choice> choices{{first.text, ofFirstInk, ofFirstInk + costOfSpelling(first.text)}};
    float least = choices[0].cost;
    for (const std::string& text : texts) {
        const float ofInk = costOfText(text, frames), ofWords = ofInk + costOfSpelling(text);
        if (text == first.text || ofWords > least + close + ofLostMark * float(marks.missed)) continue;
        const Changes changes = first.changesTo(text);
        if (makesDashOfPoint(text, changes.origins, first) || makesDegreeOfFigure(text, changes.origins, first) ||
            makesFigureOfMark(text, changes.origins, first) || makesPointOfFoot(text, changes.origins, first) ||
            makesBlankOfDash(changes.origins, first) || makesSmallOfCapital(text, changes.origins, first) ||
            joinsNumbers(changes.origins, first) || losesRaisedPoint(text, changes.origins, first) ||
            losesColon(text, changes.origins, first) || joinsPluses(text, changes.origins, first) ||
            drops(Char::Digit, text, changes.origins, first) || drops(Char::Capital, text, changes.origins, first) ||
            makesUnderscoreOfRuling(text, first) || turnsI(text, changes.origins, first))
            continue;
        const int marksLost = marks.missedBy(text, changes.origins) - marks.missed;
        if (ofFirstInk < agreed && marks.missed && marksLost >= 0) continue;
        choices.push_back({text, ofInk, ofWords + changes.cost + ofLostMark * float(marksLost)});
        least = std::min(least, choices.back().cost);
    }
    std::erase_if(choices, [&](const Choice& one) { return one.cost > least + close; });
    return choices;
}

// Where the network hesitates over any letter, all of them are less sure: it may be no text at all.
int confidenceOf(float chance, const Choice& choice) {
    constexpr float highest = 900;
    return std::max(1, int(highest * chance * std::exp(-4 * choice.ofInk / float(choice.text.size()))));
}

// The network takes many a Greek or Russian abbreviation for Latin letters.
std::string inOneAlphabet(const Choice& choice, Frames frames, const LineAlphabet& alphabet) {
    constexpr float sure = 5; // of each letter, as in "HTTP"
    const std::string own = alphabet.inOwnLetters(choice.text);
    const bool isLatin = own == choice.text || costOfText(own, frames) - choice.ofInk > sure * float(own.size());
    return isLatin ? choice.text : own;
}

// How much the network may hesitate over a word that nobody else has seen. Rubbish seldom spells a known one.
float worthOf(std::string_view word, const Spelling& spelling) {
    constexpr float ofLetter = 0.2F, ofKnownLetter = 0.45F;
    constexpr ptrdiff_t mostLetters = 12; // a chain of ornaments is a long number
    const auto isLetter = [](char code) { return Lang_CharHasFlags(uint8_t(code), Char::Letter | Char::Digit); };
    const bool isKnown = word.size() > 1 && spelling.costOf(word, true) == 0;
    return float(std::min(std::ranges::count_if(word, isLetter), mostLetters)) * (isKnown ? ofKnownLetter : ofLetter);
}

float worthInProgram(std::string_view word) {
    constexpr float ofSign = 0.6F;
    return ofSign *
           float(std::ranges::count_if(word, [](char code) { return isOneOf("{}[]()*/\"#@;", uint8_t(code)); }));
}

// Tables have a dash where there is no number, and the first reader takes a stroke so far from words for dirt.
bool isEmptyCell(const WordChunk& ink, const std::vector<NewLetter>& letters) {
    constexpr int likely = 100;
    return letters.size() == 1 && letters[0].code == '-' && letters[0].confidence > likely && ink.prev &&
           ink.box.left - ink.prev->box.right > Box_Height(ink.box) && Box_Width(ink.box) < 2 * Box_Height(ink.box);
}

// The network takes the blank in "34 701" for a point, though there is no ink. Other points may have faded, and a comma
// may stand below the figure that leans over it.
void partThousands(std::vector<NewLetter>& letters, const Passage& passage) {
    const auto isDigit = [](const NewLetter& letter) { return Lang_CharHasFlags(letter.code, Char::Digit); };
    for (size_t i = 1; i + 1 < letters.size(); ++i) {
        const auto before = letters.begin() + ptrdiff_t(i) - 1, behind = before + 2;
        const bool areThousands = isDigit(*before) && std::find_if_not(behind, letters.end(), isDigit) - behind == 3;
        if (!areThousands || !isOneOf(".,", letters[i].code)) continue;
        const int lowest = passage.inkBox(before->column, behind->column).bottom;
        const bool hangs = 12 * (lowest - passage.baseRowAt(letters[i].column)) > passage.capitalHeight();
        if (!(letters[i].code == ',' && hangs) &&
            5 * passage.whiteBetween(before->column, behind->column) >= passage.capitalHeight())
            letters[i].code = ' ';
    }
}

// Two readers that agree are surer than one.
void confirm(Words words, int confidence, const Passage& passage) {
    for (WordChunk* word : words) {
        for (SChunk& chunk : chunksOf(*word)) {
            if (chunk.guesses) chunk.guesses->score = std::max(chunk.guesses->score, confidence);
            passage.markShift(chunk);
        }
        word->confidence = std::max(word->confidence, confidence);
    }
}

}

Proof::Proof(Words words, Words row, const LineScale& scale, const LineAlphabet& alphabet, FigurePlaces figures)
    : words(words), passage(words, row, scale), figures(figures), alphabet(alphabet),
      frames(framesOf(passage.strip(scale), alphabet)) {}

// Between blanks on which both readers agree, words are settled by themselves.
void Proof::settle() {
    size_t firstWord = 0, firstFrame = 0;
    for (size_t end = 1; end <= words.size(); ++end) {
        const std::optional<size_t> blank =
            end < words.size() ? frameOfBlank(*words[end - 1], *words[end]) : frames.size();
        if (!blank || *blank <= firstFrame) continue;
        settleWords(words.subspan(firstWord, end - firstWord), firstFrame, *blank);
        firstWord = end;
        firstFrame = *blank + 1;
    }
}

bool Proof::showsNumber() const {
    constexpr float sure = 1;
    const std::string text = likelyTexts(frames, spellingFor(words, alphabet)).front();
    const auto isDigit = [](char code) { return Lang_CharHasFlags(uint8_t(code), Char::Digit); };
    return !text.empty() && std::ranges::all_of(text, isDigit) && costOfText(text, frames) < sure;
}

std::optional<size_t> Proof::frameOfBlank(const WordChunk& before, const WordChunk& behind) const {
    constexpr float likely = 0.6F;
    const size_t end = std::min(size_t(passage.frameAt(behind.box.left)) + 2, frames.size());
    std::optional<size_t> best;
    float sum = 0;
    for (size_t frame = size_t(std::max(passage.frameAt(before.box.right) - 1, 0)); frame < end; ++frame) {
        sum += frames[frame].chanceOf(' ');
        if (!best || frames[frame].chanceOf(' ') > frames[*best].chanceOf(' ')) best = frame;
    }
    return sum > likely ? best : std::nullopt;
}

Choice Proof::bestOf(std::vector<Choice> choices, size_t firstFrame, size_t endFrame) {
    constexpr float worthOfThreeLooks = 1.4F;
    if (choices.size() == 1) return choices[0];
    if (!otherLooks) otherLooks.emplace(passage, alphabet);
    for (Choice& one : choices)
        one.cost += worthOfThreeLooks * otherLooks->meanCost(one.text, one.ofInk, firstFrame, endFrame) - one.ofInk;
    return *std::ranges::min_element(choices, {}, &Choice::cost);
}

void Proof::settleWords(Words some, size_t firstFrame, size_t endFrame) {
    const Frames own = Frames(frames).subspan(firstFrame, endFrame - firstFrame);
    const FirstReading first(some, alphabet);
    if (first.text.empty() || std::max(own.size(), first.text.size()) > longestWord || first.isBeyondNetwork) return;

    const float ofInk = costOfText(first.text, own);
    const bool mayBeComma = first.text.ends_with('.') && sequelOf(*some.back()) == Sequel::Small;
    const NumberMarks marks = figures.marksIn(first, ofInk < nearlyAgreed);
    Choice best = ofInk < agreed && !mayBeComma && !marks.missed
                      ? Choice{first.text, ofInk}
                      : bestOf(closeTexts(first, own, spellingFor(some, alphabet), marks, ofInk), firstFrame, endFrame);
    if (best.text != first.text) best.text = inOneAlphabet(best, own, alphabet);
    if (best.text == first.text) return confirm(some, confidenceOf(std::exp(-ofInk), best), passage);

    std::vector<NewLetter> letters;
    addLetters(best, firstFrame, endFrame, letters);
    const std::vector<int> origins = first.changesTo(best.text).origins;
    for (size_t i = 0; i < letters.size(); ++i) letters[i].origin = origins[i];
    partThousands(letters, passage);
    Wd_RewriteWords(some, first, letters, passage);
}

void Proof::addLetters(const Choice& choice, size_t firstFrame, size_t endFrame,
                       std::vector<NewLetter>& letters) const {
    const std::vector<PlacedCharacter> places =
        placesOf(choice.text, Frames(frames).first(endFrame).subspan(firstFrame));
    for (size_t i = 0; i < places.size(); ++i)
        letters.push_back({uint8_t(choice.text[i]), -1, passage.columnOf(float(firstFrame) + places[i].frame),
                           confidenceOf(places[i].chance, choice)});
}

bool Proof::fillIn(Expected expected) const {
    constexpr float againstAny = 0.3F, hopeless = 10; // no words behind make up for that
    const Spelling spelling = spellingFor(words, alphabet);
    std::vector<NewLetter> letters;
    float against = againstAny;
    for (size_t first = 0, end = 0; first < frames.size(); first = end + 1) {
        for (end = first; end < frames.size() && frames[end].chanceOf(' ') < 0.5F;) ++end;
        if (end - first > longestWord) return false;
        const Frames own = Frames(frames).first(end).subspan(first);
        const std::vector<std::string> texts = likelyTexts(own, spelling);
        std::string text = texts.front();
        const float ofInk = costOfText(text, own);
        against += ofInk - (expected == Expected::Words ? worthOf(text, spelling) : worthInProgram(text));
        if (against > hopeless) return false;
        // The ink may speak less for the partner's words, but no line is given up for that.
        if (Spelling asked = spelling; asked.askPartner(texts)) text = likelyTexts(own, asked).front();
        if (!text.empty() && !letters.empty()) letters.push_back({' ', -1, passage.columnOf(float(first) - 0.5F)});
        addLetters({text, ofInk}, first, end, letters);
    }
    if (against >= 0 && !isEmptyCell(*words[0], letters)) return false;
    partThousands(letters, passage);
    Wd_RewriteWords(words, FirstReading(words, alphabet), letters, passage);
    return true;
}
