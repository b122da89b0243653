/*
 * Builds the table of character records that tells, for each code of a script, its kind, its
 * looks, its partners and what else its picture could mean. measureLetters first prints the
 * letters in many fonts and condenses the results into one look per code. describeCharacters then
 * hands these looks and the alphabet to a Describer, which goes through the codes and joins the
 * measurements with the fixed character sets below. The records share one list of variant strings
 * and refer to it by index, so that list may grow but must keep its order.
 */
#include "CharacterBook.h"

#include "LetterPress.h"
#include "Parallel.h"
#include "Pictures.h"
#include "Samples.h"
#include "classify/languages/CharLookups.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace maker {

namespace {

constexpr std::u32string_view currencySigns = U"$¢£¤¥€";
// A character that is neither letter nor digit is enabled only if it stands here.
constexpr std::u32string_view commonSigns = U"!\"#$%&'()*+,-./:;<=>?@[]_“”‘’–—•§¶©®™°£€¢…«»½¼„‚·¡¿₤№†~|{}\\^¥±×≠≤≥";

struct CharacterSet {
    uint32_t bit;
    std::u32string_view characters;
};

// A character collects the bits of all the sets that it is in. The hyphen, for example, is in six
// of them: InsideWord, Hyphen, StandsAlone, FollowsDigit, ListMark and Leader.
const CharacterSet flagSets[] = {
    {Char::OpensWord, U"([{<«»“”‘’„‚¿¡\"'#$¢£¤¥€"},
    {Char::ClosesWord, U".,;:!?)]}>«»“”‘’\"'%°™®…"},
    {Char::InsideWord, U"'’-.,/&@:$()[]?=_#*+≠≤≥"}, // brackets and the signs of codes and addresses, too
    {Char::Hyphen, U"-"},
    {Char::StandsAlone, U"&+=§¶©•*-–—<>$¢£¤¥€≠≤≥"},
    {Char::FollowsDigit, U"0123456789.,:/-%°'"},
    {Char::Numeric, U"0123456789$¢£¤¥€%‰#"},
    {Char::EndsSentence, U".!?…"},
    {Char::ListMark, U"•*-–+>»"},
    {Char::Digit, U"0123456789"},
    {Char::Shifts, U"0123456789abcdehmnorst"},
    {Char::Leader, U"._-=*~+•"},
    {Char::GreekVowel, U"ΑΕΗΙΟΥΩ"},
};

// These hold plain letters for the most part; attributesOf works out for an accented letter what
// follows from its accent and its base.
const CharacterSet attributeSets[] = {
    {Look::Stacked, U"ij:;!?=%≤≥іј"},
    {Look::Flat, U".,-–—_·~"},
    {Look::Thin, U"fijlrtıIІіјι"},
    {Look::ExtraWide, U"—%@…™‰"},
    {Look::Turns, U"osxznudpbqHINOSXZMWl01689-=.:•+/\\|"},
    {Look::SingleStroke, U"/1Iilı|Іі"},
};

// What a letter's strokes say of slant and serifs. Letters of other scripts count as the Latin ones that they look
// like.
const CharacterSet metricSets[] = {
    {0x1, U"BDEFHIKLMNPRTbdhiklmnpqru14"},
    {0x2, U"HINOTXilosxz08"},
    {0x4, U"BDEFHKLMNPRbhkmnpr"},
    {0x8, U"HMNdqu"},
    {0x10, U"HIKMNUVWXYbdhiklmnpruvwy"},
    {0x20, U"AFHIKMNPRTXYfhiklmnpqrx"},
    {0x40, U"adhilmntu"},
    {0x80, U"HMNUhmnuw"},
};

// Letters whose picture can be taken for a digit, such as O for 0 or S for 5.
constexpr std::u32string_view likeDigits = U"OolISsBZzbgq";

struct Handler {
    std::u32string_view characters;
    ShapeHandler handler;
};
// A character should stand in one entry only, since a later match replaces an earlier one. Those
// in none keep the handler of a new record.
const Handler handlers[] = {{U"lI1", ShapeHandler::Stroke}, {U"i", ShapeHandler::DottedI},
                            {U"sS", ShapeHandler::S},       {U"'’", ShapeHandler::Apostrophe},
                            {U",", ShapeHandler::Comma},    {U"c", ShapeHandler::C},
                            {U"e", ShapeHandler::E}};

struct TwoForOne {
    char32_t letter;
    std::vector<std::u32string_view> pairs;
};
// The letter on the left can be the picture of any of its pairs: what looks like m may be r and n
// that touch. Pairs that a script cannot write are dropped by addVariant, so the Cyrillic ones do
// no harm elsewhere.
const TwoForOne twoForOne[] = {{U'm', {U"rn", U"in"}}, {U'd', {U"cl"}},       {U'h', {U"li"}}, {U'n', {U"ri"}},
                               {U'w', {U"vv"}},        {U'k', {U"lc"}},       {U'U', {U"LI"}}, {U'H', {U"II"}},
                               {U'ы', {U"ьi", U"ьI"}}, {U'Ы', {U"Ьi", U"ЬI"}}};

// What an underline leaves of letters that hang into it.
constexpr std::pair<char32_t, std::u32string_view> cutForms[] = {
    {U'v', U"y"}, {U'u', U"y"}, {U'n', U"p"}, {U'a', U"gq"}, {U'o', U"gq"}, {U'i', U"j"}, {U'O', U"Q"}, {U'.', U","}};

// Accented letters by accent: positions in an accent group.
struct Accent {
    // Counts from 1, because 0 means no accent in AccentedLetter. makeAccentGroups subtracts 1 for
    // the index.
    int position;
    // The two strings run in step: the base of a letter stands at the same index. A letter added
    // to one needs its base at that place in the other.
    std::u32string_view letters, bases; // small letters; a capital has the same accent
};
const Accent accents[] = {
    {1, U"áéíóúýćńśźĺŕѓќ", U"aeiouycnszlrгк"},
    {2, U"őű", U"ou"},
    {3, U"ăğйў", U"agиу"},
    {4, U"čďěňřšťžľ", U"cdenrstzl"},
    {5, U"çşţģķļņŗ", U"cstgklnr"},
    {6, U"żėġ", U"zeg"}, // a dot is a dot
    {7, U"àèìòùѐѝ", U"aeiouеи"},
    {8, U"âêîôû", U"aeiou"},
    {9, U"åů", U"au"},
    {10, U"ąęįų", U"aeiu"},
    {11, U"ãñõ", U"ano"},
    {13, U"άέήίόύώ", U"αεηιουω"},
    {14, U"āēīōūΐΰ", U"aeiouιυ"},
    {15, U"äëïöüÿϊϋёї", U"aeiouyιυеі"},
};
// The same position as that of the dotted letters in the table above, so that i takes its place
// beside them in an accent group.
constexpr int dotOfI = 6;
// Small letters only; attributesOf looks a capital up by its small form.
constexpr std::u32string_view tallAccents = U"áéíóúýćńśźĺŕѓќőűčěňřšžàèìòùâêîôûåůãñõ";

struct AccentedLetter {
    char32_t base;
    int position; // 0: no accent
};

// Splits a letter into its base and the position of its accent. For É the small é is found at
// index 1 of the first entry, the base there is e, and the capital form gives E with position 1.
AccentedLetter partsOf(char32_t letter) {
    // The dotted i is its own base although it has an accent position. Callers that ask whether
    // the base differs from the letter therefore treat it as plain.
    if (letter == U'i' || letter == U'і') return {letter, dotOfI};
    // Handled before the table, which has neither i nor this capital in it.
    if (letter == U'İ') return {U'I', dotOfI};
    const bool capital = isCapital(letter);
    const char32_t small = capital ? otherCaseOf(letter) : letter;
    for (const Accent& accent : accents) {
        const size_t place = accent.letters.find(small);
        if (place != std::u32string_view::npos) {
            const char32_t base = accent.bases[place];
            return {capital ? otherCaseOf(base) : base, accent.position};
        }
    }
    return {letter, 0};
}

bool contains(std::u32string_view set, char32_t letter) { return set.find(letter) != std::u32string_view::npos; }

uint32_t bitsOf(std::span<const CharacterSet> sets, char32_t letter) {
    uint32_t bits = 0;
    for (const CharacterSet& set : sets)
        if (contains(set.characters, letter)) bits |= set.bit;
    return bits;
}

// The Latin letter with the same picture, else the letter.
char32_t latinTwin(Script script, char32_t letter) {
    // Such a character needs no twin, so it comes back as it is, digits and signs included.
    if (letter < 0x80) return letter;
    for (const std::u32string& picture : sharedPictures(script)) {
        if (picture.find(letter) == std::u32string::npos) continue;
        // The twin must agree in being a capital or not, or a small letter could inherit the
        // strokes and the width of a capital.
        for (char32_t twin : picture)
            if (twin < 0x80 && isCapital(twin) == isCapital(letter)) return twin;
    }
    return letter;
}

// Builds one book for one script. It holds references to the alphabet and the looks, which must
// outlive it.
class Describer {
public:
    Describer(Script script, const Alphabet& alphabet, const std::map<int, LetterLook>& looks)
        : script(script), alphabet(alphabet), looks(looks) {}

    CharacterBook describe() {
        makeAccentGroups();
        // Codes below firstSign have no character behind them, so these marks get records of their
        // own kind.
        for (int code : {1, 2, 4, 5}) book.records.push_back(markRecord(code));
        // Codes without a character are left out, and so are the space, the no-break space (A0)
        // and the soft hyphen (AD).
        for (int code = firstSign; code < 256; ++code)
            if (const char32_t letter = unicodeOf(script, uint8_t(code));
                letter && letter != U' ' && letter != 0xA0 && letter != 0xAD)
                book.records.push_back(recordOf(uint8_t(code), letter));
        // Ligatures follow the characters, with codes counted up from firstLigature.
        for (size_t i = 0; i < ligatures().size(); ++i) book.records.push_back(ligatureRecord(int(i)));
        // Moves the book out and leaves the member without its contents, so describe serves for
        // one call on each object.
        return std::move(book);
    }

private:
    uint8_t code(char32_t letter) const { return codeOf(script, letter); }
    bool isLatin(char32_t letter) const { return letter < 0x80 && (isCapital(letter) || isSmall(letter)); }
    // Foreign are the letters that the alphabet lists as such and, where it says so for Latin, A
    // to Z in both cases.
    bool isForeign(char32_t letter) const {
        return contains(alphabet.foreignLetters, letter) || (alphabet.latinIsForeign && isLatin(letter));
    }
    bool isLetter(char32_t letter) const { return isCapital(letter) || isSmall(letter); }
    // Unaccented Latin letters and digits are enabled in every script, other letters only if the
    // alphabet knows them as its own or as foreign.
    bool isEnabled(char32_t letter) const {
        if (letter < 0x80 && (isLetter(letter) || contains(U"0123456789", letter))) return true;
        if (isLetter(letter)) return contains(alphabet.letters, letter) || contains(alphabet.foreignLetters, letter);
        return contains(commonSigns, letter);
    }
    // Tells whether the alphabet has a letter made from this base and an accent. The i, which is
    // its own base, does not count as such a form of itself.
    bool hasOwnAccentedForm(char32_t base) const {
        return std::ranges::any_of(alphabet.letters, [&](char32_t letter) {
            const AccentedLetter parts = partsOf(letter);
            return parts.base == base && letter != base;
        });
    }

    void makeAccentGroups() {
        // Ordered by the code of the base, so the groups come out sorted.
        std::map<uint8_t, ConfusionEntry> groups;
        for (int code = 32; code < 256; ++code) {
            const char32_t letter = unicodeOf(script, uint8_t(code));
            const AccentedLetter parts = partsOf(letter);
            const uint8_t base = this->code(parts.base);
            // Left out are empty codes, letters without an accent, and letters whose base the
            // script has no code for.
            if (!letter || !parts.position || !base) continue;
            ConfusionEntry& group = groups[base];
            group.key = base;
            // For the base e, é with position 1 goes to member 0 and è with position 7 to member
            // 6. The plain i lands in its own group, at member 5.
            group.members[parts.position - 1] = uint8_t(code);
        }
        for (const auto& [base, group] : groups) book.accentGroups.push_back(group);
    }

    static CharInfo markRecord(int code) {
        CharInfo record{code};
        record.name = std::string(1, char(code));
        // Only the two piece marks are enabled, and the left one is stored under the right one.
        const bool joins = code == CharCode::PieceLeft || code == CharCode::PieceRight;
        if (joins) record.flags = Char::Enabled;
        if (code == CharCode::PieceLeft) record.storedAs[0] = CharCode::PieceRight;
        return record;
    }

    CharInfo recordOf(uint8_t code, char32_t letter) {
        CharInfo record{code};
        record.name = std::string(1, char(code));
        const AccentedLetter parts = partsOf(letter);
        const char32_t partner = otherCaseOf(script, letter);
        // 0 stands for a character without another case.
        record.otherCase = partner ? this->code(partner) : 0;

        record.flags = bitsOf(flagSets, letter);
        const char32_t picture = pictureOf(script, letter);
        // Characters that look the same are learnt under one of them; this points to that one.
        if (picture != letter) record.storedAs[0] = this->code(picture);
        const bool isAccentApart = hasAccentInFront(letter) || record.flags & Char::GreekVowel;
        // Gives a base and its accented forms the same key: é gets the code of e, and e gets its
        // own if the alphabet has a letter such as é. A plain letter without such relatives gets
        // none. Greek capitals are kept out, since their accent stands in front and not above.
        if (!isAccentApart && (parts.base != letter || hasOwnAccentedForm(letter)))
            record.lookAlikeKey = this->code(parts.base);

        // The three kinds exclude each other, and a digit gets none of them, as its own flag came
        // from the sets above.
        if (isCapital(letter))
            record.flags |= Char::Capital;
        else if (isSmall(letter))
            record.flags |= Char::Small;
        else if (!(record.flags & Char::Digit))
            record.flags |= Char::Sign;
        if (isEnabled(letter)) record.flags |= Char::Enabled;
        if (isForeign(letter)) record.flags |= Char::Foreign;

        // Letters of other scripts are judged by the Latin letter that looks the same, so that the
        // table of strokes needs Latin letters only.
        const char32_t twin = latinTwin(script, parts.base);
        record.attributes = attributesOf(letter, code, parts);
        // Accented letters say nothing of slant and serifs. The i keeps its bits because it counts
        // as its own base.
        record.metrics = parts.base != letter ? 0 : bitsOf(metricSets, twin);
        // A letter that none of the fonts had was never measured; its shape class and pieces stay
        // as a new record has them.
        if (const auto look = looks.find(code); look != looks.end()) {
            record.shapeClass = look->second.shapeClass;
            record.pieces = look->second.pieces;
        }
        // Small letters with something above them are accepted at both heights, whatever was
        // measured. This has to follow the attributes, which it reads, and the look, which would
        // overwrite it.
        const bool dotsOrAccentAbove = record.attributes & Look::Stacked && record.flags & Char::Small;
        if (dotsOrAccentAbove || letter == U't' || letter == U'@') record.shapeClass |= Shape::TopCap | Shape::TopX;
        // They reach less below the baseline than letters do.
        if (letter == U'$' || letter == U'§' || letter == U'¶') record.shapeClass |= Shape::OnBase | Shape::Descends;

        for (const auto& [characters, handler] : handlers)
            if (contains(characters, letter)) record.handler = handler;
        // These stand behind the loop so that they win over it.
        if (script == Script::Western && letter == U'é') record.handler = ShapeHandler::AcuteE;
        if (script == Script::Western && letter == U'ì') record.handler = ShapeHandler::GraveI;
        // Maps a capital to its small letter and leaves everything else as it is, so A and a share
        // one code. It needs the flags and otherCase to be set.
        record.caselessCode = record.flags & Char::Capital && record.otherCase ? record.otherCase : code;
        addVariants(record, letter, picture);
        return record;
    }

    uint32_t attributesOf(char32_t letter, int code, const AccentedLetter& parts) const {
        uint32_t bits = bitsOf(attributeSets, letter);
        // Positions 5 and 10 are the cedilla and the ogonek. They hang below the letter, so it
        // does not count as stacked.
        const bool accentBelow = parts.position == 5 || parts.position == 10;
        if (parts.position && !accentBelow) bits |= Look::Stacked;
        const char32_t small = isCapital(letter) ? otherCaseOf(letter) : letter;
        if (contains(tallAccents, small)) bits |= Look::TallAccent;
        // The width is given once only: these two classes are settled by the sets, and the rest of
        // the method must not add a second class.
        if (bits & (Look::Thin | Look::ExtraWide)) return bits;
        const char32_t base = latinTwin(script, parts.base);
        // An accent does not make a thin letter wider: í is thin because i is.
        if (bitsOf(attributeSets, base) & Look::Thin) return bits | Look::Thin;
        constexpr double wideSmallLetter = 1.3; // x heights
        const auto look = looks.find(code);
        const bool isWide = isCapital(letter)
                                ? letter != U'J'
                                : isSmall(letter) && look != looks.end() && look->second.width > wideSmallLetter;
        if (look != looks.end() && look->second.overhangsRight && contains(U"frTVWYFP/", letter))
            bits |= Look::OverhangsRight;
        return bits | (isWide ? Look::Wide : Look::NormalWidth);
    }

    // Adds a text that the picture of the record could stand for. The first flag marks this
    // variant, the second is collected for the record as a whole.
    void addVariant(CharInfo& record, std::u32string_view text, uint32_t flag, uint32_t recordFlag) {
        const std::string coded = inCodePage(script, text);
        // The code page has one byte for a character, so a different length means that the script
        // cannot write the text, and the variant is dropped without notice.
        if (coded.size() != text.size()) return;
        auto found = std::ranges::find(book.variantStrings, coded);
        // Each string is kept once, however many records use it. Appending may move the list, so
        // the iterator is taken anew afterwards.
        if (found == book.variantStrings.end()) {
            book.variantStrings.push_back(coded);
            found = book.variantStrings.end() - 1;
        }
        // An index stays right while the list grows, where a pointer would not.
        record.variants.push_back({int(found - book.variantStrings.begin()), flag});
        record.variantKinds |= recordFlag;
    }

    void addVariants(CharInfo& record, char32_t letter, char32_t picture) {
        // A picture is learnt under its first character; the others come in from here.
        if (picture == letter)
            for (const std::u32string& shared : sharedPictures(script)) {
                // Only the first character of a shared picture carries the others; their own
                // records point back to it through storedAs.
                if (shared[0] != letter) continue;
                for (char32_t other : shared.substr(1)) {
                    // The other case of the letter is already known from otherCase, so a flag is
                    // enough and no string is stored.
                    if (other == otherCaseOf(letter))
                        record.variantKinds |= Variant::OtherCase;
                    else
                        addVariant(record, std::u32string(1, other), Variant::SamePicture, Variant::SamePicture);
                }
            }
        // The second half of the letter yery; the engine puts the two together.
        if (letter == U'І') addVariant(record, U"i", Variant::SamePicture, Variant::SamePicture);
        // In slanted Cyrillic print т looks like m, п like n and и like u. In scripts without
        // these letters addVariant drops them.
        constexpr std::pair<char32_t, std::u32string_view> slantedForms[] = {{U'm', U"т"}, {U'n', U"п"}, {U'u', U"и"}};
        for (const auto& [latin, cyrillic] : slantedForms)
            if (letter == latin) addVariant(record, cyrillic, Variant::SamePicture, Variant::SamePicture);
        if (contains(U"lI1", letter)) record.variantKinds |= Variant::Strokes;
        if (contains(likeDigits, letter)) record.variantKinds |= Variant::LikeDigit;
        for (const TwoForOne& entry : twoForOne)
            if (entry.letter == letter)
                for (std::u32string_view pair : entry.pairs)
                    addVariant(record, pair, Variant::TwoCharacters, Variant::TwoCharacters);
        // A v may be a y that lost its tail, and an a may have been g or q, each added as a
        // variant of its own. Where Latin letters are foreign this is left out.
        for (const auto& [rest, wholes] : cutForms)
            if (letter == rest && !alphabet.latinIsForeign)
                for (char32_t whole : wholes)
                    addVariant(record, std::u32string(1, whole), Variant::CutPieces, Variant::CutPieces);
        // In Turkish the capital of i keeps the dot, so the two cases differ in little but size.
        if (letter == U'İ' || (letter == U'i' && script == Script::Turkish)) record.variantKinds |= Variant::OtherCase;
        // Lets words with a printed apostrophe be found under the straight one.
        if (letter == U'’') addVariant(record, U"'", Variant::ForLexicon, Variant::ForLexicon);
        const AccentedLetter parts = partsOf(letter);
        // Capitals are often printed without their accents, so a word with É may also be looked up
        // with E.
        if (parts.position && isCapital(letter))
            addVariant(record, std::u32string(1, parts.base), Variant::ForLexicon, Variant::ForLexicon);
    }

    // The index is the place in the list of ligatures and fixes the code, so the two must stay in
    // step.
    CharInfo ligatureRecord(int index) {
        CharInfo record{firstLigature + index};
        const std::u32string& text = ligatures()[index];
        record.name = inCodePage(script, text);
        record.flags = Char::Enabled | Char::Small;
        // Ligatures are not measured in the fonts; width and shape class are the same for all of
        // them.
        record.attributes = Look::Wide;
        record.shapeClass = Shape::TopCap | Shape::OnBase;
        // Hides the table of the same name above. Ligatures that are not listed here keep the
        // handler of a new record.
        const Handler handlers[] = {{U"fi", ShapeHandler::LigatureFi},
                                    {U"fl", ShapeHandler::LigatureFl},
                                    {U"ffi", ShapeHandler::LigatureFfi},
                                    {U"ffl", ShapeHandler::LigatureFfl}};
        for (const auto& [name, handler] : handlers)
            if (text == name) record.handler = handler;
        // The text itself as a variant is what leads from the single code back to its letters.
        addVariant(record, text, Variant::SamePicture, Variant::SamePicture);
        return record;
    }

    Script script;
    const Alphabet& alphabet;
    const std::map<int, LetterLook>& looks;
    CharacterBook book;
};

// Heights over the baseline, in x heights, told as the engine tells them.
uint32_t shapeClassOf(double top, double bottom, double capitalHeight) {
    // Expects top and bottom divided by the x height. With capitals at 1.4 the limit between the
    // upper two classes is 1.2, so an h at 1.45 is TopCap, an e at 1.02 TopX, a hyphen at 0.6
    // TopBelowX and a comma at 0.2 TopLow.
    uint32_t bits = 0;
    if (top > (1 + capitalHeight) / 2)
        bits |= Shape::TopCap;
    else if (top > 0.88)
        bits |= Shape::TopX;
    else if (top > 0.4)
        bits |= Shape::TopBelowX;
    else
        bits |= Shape::TopLow;
    const bool isComma = top <= 0.4; // else a full stop could be one
    // A bottom at -0.2 means different things: for a comma it is a full descent, while a letter
    // such as a J at -0.2 falls into the next case and may stand in either place.
    if (bottom < -0.35 || (isComma && bottom < -0.12))
        bits |= Shape::Descends;
    else if (bottom < -0.12)
        bits |= Shape::OnBase | Shape::Descends; // short feet, tails and hooks
    else if (bottom < 0.15)
        bits |= Shape::OnBase;
    else
        bits |= Shape::AboveBase;
    return bits;
}

// Needs at least one value, as it reads the entry that it finds. On a tie the smallest value wins,
// because the map is sorted and the first maximum is taken.
template<class Value> Value mostFrequent(const std::vector<Value>& values) {
    std::map<Value, int> counts;
    for (const Value& value : values) ++counts[value];
    return std::ranges::max_element(counts, {}, [](const auto& entry) { return entry.second; })->first;
}

}

const std::vector<std::u32string>& ligatures() {
    // The place in this list fixes the code of a ligature. A new one belongs at the end, or the
    // codes of those behind it would shift.
    static const std::vector<std::u32string> all{U"ff", U"fi", U"fl", U"ffi", U"ffl", U"th", U"he",
                                                 U"an", U"er", U"en", U"ti",  U"it",  U"ry", U"rt",
                                                 U"ty", U"tt", U"ra", U"st",  U"al",  U"nd", U"rv"};
    return all;
}

bool hasAccentInFront(char32_t letter) { return contains(U"ΆΈΉΊΌΎΏ", letter); }

std::map<int, LetterLook> measureLetters(Script script, const std::vector<FontEntry>& fonts) {
    // One map for each font, made before the work begins, so that the parallel calls write to
    // separate places and need no lock.
    std::vector<std::map<int, LetterLook>> byFont(fonts.size());
    inParallel(int(fonts.size()), [&](int font) {
        LetterPress press(fonts[font]);
        RandomNumbers noWear(0);
        constexpr Impression clean{100};
        const auto x = press.print(U"x", clean, noWear), capital = press.print(U"H", clean, noWear);
        // A font without x or H has no scale to measure by. Its map stays empty, and the votes
        // below go on without it.
        if (!x || !capital) return;
        // All sizes are divided by this, which makes fonts of different build comparable.
        const double xHeight = x->top;
        for (int code = firstSign; code < 256; ++code) {
            const char32_t letter = unicodeOf(script, uint8_t(code));
            if (!letter || !press.has(letter)) continue;
            const auto printed = press.print(std::u32string(1, letter), clean, noWear);
            if (!printed) continue;
            byFont[font][code] = {
                shapeClassOf(printed->top / xHeight, printed->bottom / xHeight, capital->top / xHeight),
                printed->pieces, printed->raster.width / xHeight, printed->raster.height / xHeight,
                press.overhang(letter) > 0};
        }
    });
    std::map<int, LetterLook> looks;
    for (int code = firstSign; code < 256; ++code) {
        // Tops and bottoms are collected apart, so that fonts which differ in one still agree on
        // the other.
        std::vector<uint32_t> tops, bottoms;
        std::vector<int> pieces;
        std::vector<double> widths, heights;
        // A letter overhangs if it does so in more than half of the fonts that have it: 3 of 5 are
        // enough, 2 of 4 are not.
        int overhangs = 0;
        for (const auto& measured : byFont) {
            const auto found = measured.find(code);
            if (found == measured.end()) continue;
            tops.push_back(found->second.shapeClass & Shape::Top);
            bottoms.push_back(found->second.shapeClass & Shape::Bottom);
            pieces.push_back(found->second.pieces);
            widths.push_back(found->second.width);
            heights.push_back(found->second.height);
            overhangs += found->second.overhangsRight;
        }
        // No font has this letter, so it gets no look. Going on would ask for the most frequent of
        // no values.
        if (tops.empty()) continue;
        // Sorted to take the middle value, which one odd font cannot pull away as it could an
        // average. Of four values it is the third.
        std::ranges::sort(widths);
        std::ranges::sort(heights);
        // Where a quarter of the fonts stand otherwise (f, J, Q, the comma), both places are right.
        const auto common = [](const std::vector<uint32_t>& classes, std::initializer_list<uint32_t> possible) {
            // Starts from the most frequent class and adds those that at least a quarter of the
            // fonts have. If 6 of 8 commas stand on Descends and 2 on OnBase, then 2 * 4 >= 8
            // holds and both bits are set. The count compares whole values, so a class with both
            // bits counts for neither alone.
            uint32_t bits = mostFrequent(classes);
            for (uint32_t one : possible)
                if (std::ranges::count(classes, one) * 4 >= std::ssize(classes)) bits |= one;
            return bits;
        };
        const uint32_t shapeClass =
            common(tops, {Shape::TopCap, Shape::TopX}) | common(bottoms, {Shape::OnBase, Shape::Descends});
        looks[code] = {shapeClass, mostFrequent(pieces), widths[widths.size() / 2], heights[heights.size() / 2],
                       overhangs * 2 > int(tops.size())};
    }
    return looks;
}

CharacterBook describeCharacters(Script script, const Alphabet& alphabet, const std::map<int, LetterLook>& looks) {
    // The Describer lives just for this call, so its references to the arguments stay valid, and
    // the book is moved out before it goes.
    return Describer(script, alphabet, looks).describe();
}

}
