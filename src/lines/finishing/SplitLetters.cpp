#include "lines/finishing/ReadingDecisions.h"

#include "classify/DottedStem.h"
#include "classify/languages/WordVerification.h"
#include "imaging/rects/BoxSize.h"
#include "imaging/rects/BoxUnion.h"
#include "text/Ranges.h"
#include "text/ReadingList.h"
#include "text/SegmentChunk.h"

#include <algorithm>
#include <string_view>
#include <vector>

namespace {

// What the parts of a letter read as when it is cut, or its thin strokes are lost.
struct SplitLetter {
    char left, right, whole;
};
constexpr SplitLetter splitLetters[] = {{'r', 'i', 'n'}, {'l', 'i', 'h'}, {'i', 'i', 'n'}, {'i', 'i', 'u'},
                                        {'r', 'n', 'm'}, {'n', 'i', 'm'}, {'i', 'n', 'm'}, {'t', 'n', 'm'},
                                        {'v', 'v', 'w'}, {'c', 'l', 'd'}, {'r', 'r', 'n'}};

// A stem without a dot is a part of some letter.
bool isBareStem(const SChunk& chunk) { return isReadAs(chunk, 'i') && lacksDot(chunk); }

bool mayBeOne(const SChunk& left, const SChunk& right) {
    if (isReadAs(left, 'i') && !isBareStem(left)) return false;
    const bool areBothTall = 10 * Box_Height(right.box) > 9 * Box_Height(left.box);
    if (isReadAs(left, 'l') && areBothTall) return false;
    return isBareStem(right) || isBareStem(left) || (left.flags & Chunk::RightCutInInk && isReadAs(right, 'n'));
}

// A place where two chunks may be one letter.
struct Joint {
    SChunk* left;
    char whole;
};

// An unknown word that is so long doesn't become a known one by chance.
bool isLongAndUnknown(const WordChunk& word) {
    constexpr int fewest = 6;
    return !(word.passFlags & Pass::InLexicon) && std::ranges::count_if(chunksOf(word), [](const SChunk& chunk) {
                                                      return beginsWith(&chunk, Char::Small);
                                                  }) >= fewest;
}

std::vector<Joint> jointsOf(const WordChunk& word) {
    const bool takesAll = isLongAndUnknown(word);
    std::vector<Joint> joints;
    for (SChunk& left : chunksOf(word)) {
        if (!left.next || !left.guesses || (!takesAll && !mayBeOne(left, *left.next))) continue;
        for (const SplitLetter& split : splitLetters)
            if (isReadAs(left, split.left) && isReadAs(*left.next, split.right)) joints.push_back({&left, split.whole});
    }
    return joints;
}

// The word with these joints closed, until this ends or for good.
class ClosedJoints {
public:
    explicit ClosedJoints(std::vector<Joint> joints) : joints(std::move(joints)) {
        for (const Joint& joint : this->joints) {
            names.push_back(joint.left->guesses->name[0]);
            rights.push_back(joint.left->next);
            joint.left->next = joint.left->next->next;
            joint.left->guesses->name[0] = uint8_t(joint.whole);
        }
    }
    ~ClosedJoints() {
        for (size_t i = joints.size(); i-- > 0 && !areKept;) {
            joints[i].left->next = rights[i];
            joints[i].left->guesses->name[0] = names[i];
        }
    }
    ClosedJoints(const ClosedJoints&) = delete;

    void keep() {
        areKept = true;
        for (size_t i = 0; i < joints.size(); ++i) {
            Box_Union(joints[i].left->box, rights[i]->box);
            Sc_Destroy(rights[i]);
        }
    }

private:
    std::vector<Joint> joints;
    std::vector<uint8_t> names;
    std::vector<SChunk*> rights;
    bool areKept = false;
};

bool joinIfKnown(WordChunk& word, const std::vector<Joint>& joints) {
    ClosedJoints closed(joints);
    if (!word.schunks->next) return false; // any letter is known
    if (!(Lex_CheckWordCopy(&word, Visit::Last) & Pass::InLexicon)) return false;
    closed.keep();
    return true;
}

// All joints that share no chunk.
std::vector<Joint> separate(const std::vector<Joint>& joints) {
    std::vector<Joint> chosen;
    for (const Joint& joint : joints)
        if (chosen.empty() || (chosen.back().left != joint.left && chosen.back().left->next != joint.left))
            chosen.push_back(joint);
    return chosen;
}

} // namespace

// 1st and 11th, whose digits may look like letters.
void readOrdinal(WordChunk& word) {
    std::vector<SChunk*> stems;
    SChunk* chunk = word.schunks;
    while (beginsWith(chunk, Char::Sign)) chunk = chunk->next;
    // Old-style figures have the shapes of small letters.
    if (chunk && chunk->next && (isBareStem(*chunk) || isReadAs(*chunk, '1')) && isReadAs(*chunk->next, 'o')) {
        SChunk* after = chunk->next->next;
        if (after && after->next && isReadAs(*after, 't') && isReadAs(*after->next, 'h') && !after->next->next) {
            Lex_SetGuessCode(chunk->guesses, '1');
            Lex_SetGuessCode(chunk->next->guesses, '0');
        }
        return;
    }
    for (; chunk && (isReadAs(*chunk, '1') || isReadAs(*chunk, 'l') || isBareStem(*chunk)); chunk = chunk->next)
        stems.push_back(chunk);
    const bool isOrdinal = chunk && chunk->next &&
                           ((stems.size() == 1 && isReadAs(*chunk, 's') && isReadAs(*chunk->next, 't')) ||
                            (stems.size() == 2 && isReadAs(*chunk, 't') && isReadAs(*chunk->next, 'h')));
    if (!isOrdinal) return;
    const SChunk* after = chunk->next->next;
    if (after && !beginsWith(after, Char::Sign)) return;
    for (SChunk* stem : stems) Lex_SetGuessCode(stem->guesses, '1');
}

void joinSplitLetters(WordChunk& word) {
    const std::vector<Joint> joints = jointsOf(word);
    if (joints.empty()) return;
    const std::vector<Joint> most = separate(joints);
    if (joinIfKnown(word, most)) return;
    for (const Joint& joint : joints)
        if (joints.size() > 1 && joinIfKnown(word, {joint})) return;
}
