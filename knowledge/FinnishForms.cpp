/*
 * Makes the inflected forms of a Finnish word from its spelling alone. Inflection picks stems by
 * the ending of the word, first as if it were a noun, then as if it were a verb; weak() and
 * strong() fit the consonants of a stem, and add() hangs endings on it and collects the results.
 * Where the spelling leaves several patterns open, the rules try them side by side, so the list
 * also holds forms that don't exist and may hold one twice. Words must come in small letters.
 */
#include "FinnishForms.h"

#include <algorithm>

namespace maker {

namespace {

using Text = std::u32string;
using View = std::u32string_view;

// e and i go with either group, so they don't decide the vowels of the endings.
constexpr View vowels = U"aeiouyäö", backVowels = U"aou";

bool isVowel(char32_t letter) { return vowels.find(letter) != View::npos; }

// Consonants that weaken before a closed syllable: kk to k, t to d.
struct Grade {
    View strong, weak;
};
// The first match counts, so double and paired consonants stand before single ones: kukka must
// meet kk before k to become kuka.
constexpr Grade grades[] = {{U"kk", U"k"},  {U"pp", U"p"},  {U"tt", U"t"},  {U"nk", U"ng"}, {U"nt", U"nn"},
                            {U"mp", U"mm"}, {U"lt", U"ll"}, {U"rt", U"rr"}, {U"ht", U"hd"}, {U"lk", U"l"},
                            {U"rk", U"r"},  {U"k", U""},    {U"p", U"v"},   {U"t", U"d"}};

// The consonants before the last vowel or vowels, in the other grade. The same
// word when nothing changes.
Text inGrade(const Text& stem, View Grade::*from, View Grade::*to) {
    // Finds where the last vowels begin: in katu that is 3, so the front is kat, and t to d gives
    // kadu.
    size_t end = stem.size();
    while (end > 0 && isVowel(stem[end - 1])) --end;
    const bool isLong = stem.size() > end + 1 && stem[end] == stem[end + 1]; // maa, kuu: they never change
    if (end < 2 || isLong) return stem;
    const View front = View(stem).substr(0, end);
    // After these pairs nothing changes: posti stays posti.
    if (front.ends_with(U"st") || front.ends_with(U"sk") || front.ends_with(U"tk") || front.ends_with(U"sp"))
        return stem;
    // A single k weakens to nothing. On the way back that empty string would match every front, so
    // it is skipped.
    for (const Grade& grade : grades)
        if (!(grade.*from).empty() && front.ends_with(grade.*from))
            return Text(front.substr(0, end - (grade.*from).size())) + Text(grade.*to) + stem.substr(end);
    return stem;
}
// Both directions are the same search, with the columns of the table swapped.
Text weak(const Text& stem) { return inGrade(stem, &Grade::strong, &Grade::weak); }
Text strong(const Text& stem) { return inGrade(stem, &Grade::weak, &Grade::strong); }

// Likewise where an e will follow.
Text strongFront(const Text& front) {
    Text stem = strong(front + U'e');
    stem.pop_back();
    return stem;
}

class Inflection {
public:
    explicit Inflection(View word) : word(word), forms{Text(word)} {
        // The last vowel that belongs to a group decides, so työmaa takes a. Where there is none,
        // as in vesi, the endings get front vowels.
        const size_t back = word.find_last_of(backVowels), front = word.find_last_of(U"äöy");
        isBack = back != View::npos && (front == View::npos || back > front);
    }

    std::vector<Text> run() {
        if (word.size() > 2) {
            inflectAsNoun();
            inflectAsVerb();
        }
        // Gives the list away, so run() is good for one call.
        return std::move(forms);
    }

private:
    Text word;
    // Begins with the word itself; all else is appended.
    std::vector<Text> forms;
    bool isBack;

    bool endsWith(View ending) const { return word.ends_with(ending); }
    Text without(size_t letters) const { return word.substr(0, word.size() - letters); }

    // Endings are written with a and o; words of front vowels have ä and ö.
    void add(const Text& stem, std::initializer_list<View> endings) {
        for (const View ending : endings) {
            Text form = stem;
            // Only the ending is adapted: ssa after kylä becomes ssä. A stem that is built with a
            // or o must bring the right vowel along.
            for (const char32_t letter : ending)
                form += isBack           ? letter
                        : letter == U'a' ? U'ä'
                        : letter == U'o' ? U'ö'
                        : letter == U'u' ? U'y'
                                         : letter;
            forms.push_back(std::move(form));
        }
    }

    // Cases of one number: of the stem in closed syllables, and in open ones.
    void addCases(const Text& closed, const Text& open) {
        // With the stems kadu and katu this gives kadussa, but katuna.
        add(closed, {U"ssa", U"sta", U"lla", U"lta", U"lle", U"ksi", U"tta"});
        add(open, {U"na", U"nsa", U"ni", U"mme"});
    }
    void addSingular(const Text& closed, const Text& open) {
        add(closed, {U"n", U"t"});
        addCases(closed, open);
        // Doubles the last vowel before n, as in katuun, so the stem must not be empty.
        forms.push_back(open + open.back() + U'n');
    }
    void addPlural(const Text& closed, const Text& open) {
        addCases(closed, open);
        // Endings of several declensions together; a given stem suits only some of them.
        add(open, {U"in", U"hin", U"en", U"a", U"ta", U"den", U"tten", U"siin"});
    }

    // Nouns whose stem ends in the vowel that the word ends in, or in e instead
    // of i.
    void inflectVowelStem(const Text& stem) {
        const Text closed = weak(stem);
        addSingular(closed, stem);
        add(stem, {U"a", U"ta"});
        const char32_t last = stem.back();
        const Text front = stem.substr(0, stem.size() - 1), closedFront = closed.substr(0, closed.size() - 1);
        // Before the plural i, a final a is either dropped or turned into o. Both are made for
        // every such word: koira needs koirissa, kala needs kaloissa.
        if (last == U'a' || last == U'ä') {
            addPlural(closedFront + U'i', front + U'i');
            const Text o(1, isBack ? U'o' : U'ö');
            addPlural(closedFront + o + U'i', front + o + U'i');
            add(front + o, {U"ja", U"jen"});
        } else if (last == U'i') {
            // The i becomes e before the plural i: risti, risteissä.
            addPlural(closedFront + U"ei", front + U"ei");
            add(front + U'e', {U"ja"});
            add(stem, {U"en"});
        } else if (last == U'e') {
            addPlural(closedFront + U'i', front + U'i');
        } else {
            addPlural(closed + U'i', stem + U'i');
            add(stem, {U"ja", U"jen"});
        }
    }

    // Nouns whose stem is longer than the word: all in one grade.
    void inflectLongStem(const Text& stem) {
        addSingular(stem, stem);
        add(stem, {U"seen"});
        // The plural i takes the place of the last vowel: ihmise gives ihmisissä.
        const Text plural = stem.substr(0, stem.size() - 1) + U'i';
        addPlural(plural, plural);
    }

    void inflectAsNoun() {
        const Text a(1, isBack ? U'a' : U'ä');
        // ihminen: ihmisen, ihmistä.
        if (endsWith(U"nen")) {
            inflectLongStem(without(3) + U"se");
            add(without(3) + U"s", {U"ta", U"ten"});
        } else if (endsWith(U"s")) {
            add(word, {U"ta", U"ten"});
            // Words in s follow different patterns, and the ending doesn't settle which, so they
            // are tried in turn: vastaus needs vastauksen, totuus needs totuuden, rikas needs
            // rikkaan.
            inflectLongStem(without(1) + U"kse");
            if (endsWith(U"uus") || endsWith(U"yys")) {
                addSingular(without(1) + U"de", without(1) + U"te");
                add(without(1), {U"tta"});
                addPlural(without(1) + U"ksi", without(1) + U"ksi");
            }
            const Text open = strong(without(1));
            inflectLongStem(open + open.back());
        } else if (endsWith(U"ton") || endsWith(U"tön")) {
            // The stem has to be chosen here, as add() adapts endings only: työtön gives
            // työttömän.
            inflectLongStem(without(3) + (isBack ? U"ttoma" : U"ttömä"));
            add(word, {U"ta"});
        } else if (endsWith(U"in")) {
            // The longer stem has the strong grade: soitin, soittimen.
            inflectLongStem(strong(without(1)) + U"me");
            add(word, {U"ta"});
        } else if (endsWith(U"e")) {
            // osoite: osoitteen with the strong grade, but osoitetta from the word as it stands.
            inflectLongStem(strong(word) + U"e");
            add(word, {U"tta"});
        } else if (isVowel(word.back())) {
            inflectVowelStem(word);
            // A final i may stay or turn into e, so both stems are used: risti needs ristin, kivi
            // needs kiven.
            if (endsWith(U"i")) inflectVowelStem(without(1) + U"e");
            // vesi: veden, vetenä, vettä.
            if (endsWith(U"si")) {
                addSingular(without(2) + U"de", without(2) + U"te");
                add(without(2), {U"tta"});
            }
            // kieli: kieltä.
            if (endsWith(U"i")) add(without(1), {U"ta"});
        } else {
            // After other consonants an i is put in as the stem vowel: stadion, stadionin.
            inflectVowelStem(word + U"i");
        }
    }

    // Present, past and conditional from stems in closed and open syllables.
    void addTenses(const Text& closed, const Text& open, const Text& closedPast, const Text& openPast) {
        const Text a(1, isBack ? U'a' : U'ä');
        // The first pair holds the stems of the present, the second those of the past. puhu gives
        // puhun and puhuvat; the empty ending keeps the bare stem, as in puhui.
        for (const auto& [weakStem, strongStem] : {std::pair(closed, open), {closedPast, openPast}}) {
            add(weakStem, {U"n", U"t", U"mme", U"tte"});
            add(strongStem, {U"", U"vat", U"mme", U"tte"});
        }
        // The last vowel is doubled for the third person: puhuu.
        forms.push_back(open + open.back());
        forms.push_back(closed);
        add(open, {U"va", U"van", U"massa", U"masta", U"maan", U"malla", U"matta", U"minen", U"misen", U"mista", U"ja",
                   U"jan", U"jat"});
        // A final e or i gives way to the i of the conditional: tule gives tulisi, but puhu gives
        // puhuisi.
        const bool endsInE = open.back() == U'e' || open.back() == U'i';
        add(endsInE ? open.substr(0, open.size() - 1) : open, {U"isi", U"isin", U"isit", U"isimme", U"isivat"});
    }
    void addParticiples(const Text& active, const Text& passive) {
        add(active, {U"ut", U"eet", U"een"});
        // The endings come with and without a t of their own, since forms differ in it: puhut
        // gives both puhuttu and puhutaan.
        add(passive,
            {U"u", U"ut", U"tu", U"ttu", U"tiin", U"iin", U"taan", U"aan", U"tava", U"ava", U"taisiin", U"aisiin"});
    }

    void inflectAsVerb() {
        // Nouns in a or ä get past this too. kala then fits no branch below and gains nothing,
        // while maa is inflected like a verb as well.
        if (!endsWith(U"a") && !endsWith(U"ä")) return;
        const Text base = without(1);
        // The branches look at the last two letters.
        if (base.size() < 2) return;
        const char32_t last = base.back(), before = base[base.size() - 2];
        if (isVowel(last)) { // puhua, kirjoittaa
            const Text closed = weak(base), front = base.substr(0, base.size() - 1);
            const Text closedFront = closed.substr(0, closed.size() - 1);
            // These vowels are dropped before the i of the past: kirjoittaa, kirjoitin. Others
            // stay: puhui.
            const bool dropsVowel = last == U'a' || last == U'ä' || last == U'e' || last == U'i';
            addTenses(closed, base, (dropsVowel ? closedFront : closed) + U'i', (dropsVowel ? front : base) + U'i');
            // The past with oi: antaa gives annoin and antoi.
            addTenses(closed, base, closedFront + (isBack ? U"oi" : U"i"), front + (isBack ? U"oi" : U"i"));
            if (front.ends_with(U"t")) { // lentää: lensi
                const Text past = front.substr(0, front.size() - 1) + U"si";
                addTenses(closed, base, past, past);
            }
            addParticiples(base + U'n', closed + U't');
            // The a turns into e in the passive: kirjoitettu.
            if (last == U'a' || last == U'ä') addParticiples(base + U'n', closedFront + U"et");
            add(base, {U"essa", U"kaa"});
        } else if (last == U'd') { // syödä, voida
            const Text stem = base.substr(0, base.size() - 1);
            // The first of the two vowels is dropped: syö gives söi, juo gives joi.
            const Text past = stem.substr(0, stem.size() - 2) + stem.back() + (stem.back() == U'i' ? U"" : U"i");
            addTenses(stem, stem, past, past);
            addParticiples(stem + U'n', stem + U't');
            add(stem, {U"dessa", U"kaa"});
        } else if (last == before || base.ends_with(U"st")) { // tulla, mennä, nousta
            const Text stem = base.substr(0, base.size() - 1);
            // The stem is used as it stands and in the strong grade. Where that changes nothing,
            // as with nous, the same forms are added twice.
            for (const Text& front : {stem, strongFront(stem)})
                addTenses(front + U'e', front + U'e', front + U'i', front + U'i');
            // nousta doubles its s, as in noussut, but keeps the t in noustu; tulla has ll in
            // tullut and tullaan alike.
            addParticiples(last == U't' ? stem + U's' : stem + last, stem + last);
            add(stem, {U"kaa"});
        } else if (last == U't' && isVowel(before)) { // haluta, valita, vanheta
            const Text stem = base.substr(0, base.size() - 1), a(1, isBack ? U'a' : U'ä');
            // The infinitive has the weak grade, other forms the strong one: tavata gives tapaan
            // and tapasi from tapa. The participle below stays with the weak stem: tavannut.
            for (const Text& open : {stem, strong(stem)}) {
                addTenses(open + a, open + a, open + U"si", open + U"si");
                // vanheta: vanhenen, vanheni.
                addTenses(open + U"ne", open + U"ne", open + U"ni", open + U"ni");
            }
            // valita: valitsen, valitsi.
            if (before == U'i') addTenses(stem + U"tse", stem + U"tse", stem + U"tsi", stem + U"tsi");
            addParticiples(stem + U'n', stem + U't');
            add(stem, {U"kaa"});
        }
    }
};

} // namespace

std::vector<std::u32string> finnishForms(std::u32string_view word) { return Inflection(word).run(); }

} // namespace maker
