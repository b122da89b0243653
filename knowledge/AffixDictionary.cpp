/*
 * Spells out a dictionary of stems into the words that its affix rules allow. The rules are read
 * completely first, line by line, into groups of affixes that are found by their flag. Then each
 * dictionary line is split into a stem and its flags, the flags lead to the groups, and every
 * affix whose condition fits the stem gives a word to the caller's callback. The order within the
 * rule file matters, since the kind of flags and the aliases must be known before the lines that
 * use them.
 */
#include "AffixDictionary.h"

#include "TextDecoder.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <map>
#include <optional>
#include <sstream>
#include <stdexcept>

namespace maker {

namespace {

using Flags = std::vector<int>;

// The letters that a stem must end or begin with: one entry for each place.
struct Place {
    std::u32string letters;
    bool isExcluded; // any but these
    // With isExcluded the test is turned round. An empty excluded set therefore allows every
    // letter, which is how a dot in a condition is stored.
    bool allows(char32_t letter) const { return (letters.find(letter) != std::u32string::npos) != isExcluded; }
};

// Turns a condition into one entry per letter of the stem: "[^aeiou]y" gives two places, the first
// for anything but a vowel, the second for y alone.
std::vector<Place> placesOf(const std::u32string& condition) {
    std::vector<Place> places;
    for (size_t i = 0; i < condition.size(); ++i) {
        if (condition[i] == U'.') {
            places.push_back({U"", true});
        } else if (condition[i] != U'[') {
            places.push_back({condition.substr(i, 1), false});
        } else {
            // A bracket that is never closed reaches to the end of the condition.
            const size_t end = std::min(condition.find(U']', i), condition.size());
            // The bool counts as 0 or 1 in the next line and so skips the ^. For "[^ab]" at 0 the
            // end is 4, and the letters are the 2 from position 2.
            const bool isExcluded = condition.substr(i + 1, 1) == U"^";
            places.push_back({condition.substr(i + 1 + isExcluded, end - i - 1 - isExcluded), isExcluded});
            i = end;
        }
    }
    return places;
}

struct Affix {
    std::u32string taken, added; // from and to the stem
    std::vector<Place> condition;
    Flags flags;

    // Gives the stem with this suffix, or nothing if it does not fit. The condition is tested on
    // the stem before anything is taken off: with y taken, ies added and "[^aeiou]y" as condition,
    // party gives parties, but day gives nothing.
    std::optional<std::u32string> behind(std::u32string_view stem) const {
        // At least one letter must remain when the taken ones are gone. The stem must also be as
        // long as the condition, or the subtraction in the next line would wrap round.
        if (!stem.ends_with(taken) || stem.size() < std::max(condition.size(), taken.size() + 1)) return std::nullopt;
        const std::u32string_view end = stem.substr(stem.size() - condition.size());
        if (!std::ranges::equal(condition, end, &Place::allows)) return std::nullopt;
        return std::u32string(stem.substr(0, stem.size() - taken.size())) + added;
    }
    // The mirror image of behind: letters are taken and tested at the beginning of the stem.
    std::optional<std::u32string> before(std::u32string_view stem) const {
        if (!stem.starts_with(taken) || stem.size() < std::max(condition.size(), taken.size() + 1)) return std::nullopt;
        if (!std::ranges::equal(condition, stem.substr(0, condition.size()), &Place::allows)) return std::nullopt;
        return added + std::u32string(stem.substr(taken.size()));
    }
};

struct AffixGroup {
    bool isPrefix = false, combines = false; // with affixes of the other side
    std::vector<Affix> affixes;
};

std::vector<std::string> wordsIn(const std::string& line) {
    std::istringstream stream(line);
    return {std::istream_iterator<std::string>(stream), {}};
}

class AffixRules {
public:
    // The encoding is looked up in a pass of its own through the file, because the affixes are
    // already decoded while the second pass reads them.
    AffixRules(const std::string& path, AffixUse use) : path(path), use(use), decode(encodingOf(path)) {
        std::ifstream file(path);
        for (std::string line; std::getline(file, line);) {
            const std::vector<std::string> words = wordsIn(line);
            // The tests below all use the second word, so shorter lines, empty ones among them,
            // have to be left out here.
            if (words.size() < 2) continue;
            if (words[0] == "FLAG") flagsAreNumbers = words[1] == "num";
            if (words[0] == "AF") readAlias(words[1]);
            if (words[0] == "SFX" || words[0] == "PFX") readAffix(words);
            // Only the first flag of the line counts. It is read by listedFlags and not flagsOf,
            // since a flag stands here itself and not the number of an alias.
            if (words[0] == "NEEDAFFIX") needsAffix = listedFlags(words[1]).at(0);
            if (words[0] == "ONLYINCOMPOUND" || words[0] == "FORBIDDENWORD")
                unusable.push_back(listedFlags(words[1]).at(0));
        }
    }

    // Calls take(word) for each word of a dictionary line.
    template<class Take> void spellOut(const std::string& line, const Take& take) const {
        // What follows a tab is no part of the entry, and a carriage return would otherwise end up
        // in the stem or its flags.
        const std::string entry = line.substr(0, line.find_first_of("\t\r"));
        const size_t slash = entry.find('/');
        const std::u32string stem = decode(entry.substr(0, slash));
        const Flags flags = slash == std::string::npos ? Flags{} : flagsOf(entry.substr(slash + 1));
        // An unusable stem is dropped together with all its forms.
        if (stem.empty() || isUnusable(flags)) return;
        // A stem that needs an affix is not a word itself, but its forms are still made below.
        if (isWord(flags)) take(stem);
        // The words with a suffix that may also take a prefix. The suffixes have to come first, as
        // the prefixes then go through this list: lock with -ed and un- gives lock, locked, unlock
        // and unlocked.
        std::vector<std::u32string> combining;
        eachGroup(flags, false, [&](const AffixGroup& group, const Affix& affix) {
            const auto word = affix.behind(stem);
            if (!word || !isWord(affix.flags)) return;
            take(*word);
            // With AffixUse::All only; otherwise the list stays empty and no word gets both a
            // prefix and a suffix.
            if (group.combines && use == AffixUse::All) combining.push_back(*word);
        });
        eachGroup(flags, true, [&](const AffixGroup& group, const Affix& affix) {
            if (!isWord(affix.flags)) return;
            // The prefix alone needs a stem that is a word. The words with a suffix, below, are
            // tried whether it is one or not.
            if (const auto word = affix.before(stem); word && isWord(flags)) take(*word);
            if (!group.combines) return;
            for (const std::u32string& longer : combining)
                if (const auto word = affix.before(longer)) take(*word);
        });
    }

private:
    // Throws if no line names an encoding. A file that cannot be opened has no lines and so ends
    // the same way.
    static std::string encodingOf(const std::string& path) {
        std::ifstream file(path);
        for (std::string line; std::getline(file, line);)
            if (const std::vector<std::string> words = wordsIn(line); words.size() > 1 && words[0] == "SET")
                return words[1];
        throw std::runtime_error("the word rules " + path + " are missing or damaged: install packages/knowledge");
    }

    // Where the rules have aliases, the text is a number that counts from 1 and stands for a whole
    // list of flags. Zero, text that is no number and numbers past the last alias give no flags.
    Flags flagsOf(const std::string& text) const {
        if (aliases.empty()) return listedFlags(text);
        const size_t number = size_t(std::atoi(text.c_str()));
        return number >= 1 && number <= aliases.size() ? aliases[number - 1] : Flags{};
    }

    Flags listedFlags(const std::string& text) const {
        Flags flags;
        if (!flagsAreNumbers) {
            // Without numbers each byte is a flag. The cast keeps bytes above 127 positive, so
            // that they equal the keys that readAffix makes in the same way.
            for (const char flag : text) flags.push_back(uint8_t(flag));
            return flags;
        }
        std::istringstream numbers(text);
        for (std::string number; std::getline(numbers, number, ',');) flags.push_back(std::atoi(number.c_str()));
        return flags;
    }

    // The first line tells how many follow.
    void readAlias(const std::string& text) {
        // Aliases are numbered by the order of their lines, so each must be stored, even one that
        // nothing uses.
        if (hasAliasCount) aliases.push_back(listedFlags(text));
        hasAliasCount = true;
    }

    // A group begins with a line of its own: kind, flag, whether it combines, count. Its affixes follow.
    void readAffix(const std::vector<std::string>& words) {
        if (words.size() < 4) throw std::runtime_error("the word rules " + path + " are damaged");
        const int flag = flagsAreNumbers ? std::atoi(words[1].c_str()) : uint8_t(words[1][0]);
        // The first line with a flag makes the group and is its heading; later lines with that
        // flag are affixes. The heading therefore has to come first.
        const auto [place, isNew] = groups.try_emplace(flag);
        AffixGroup& group = place->second;
        if (isNew) {
            group.isPrefix = words[0] == "PFX";
            group.combines = words[2] == "Y";
            return;
        }
        // The added letters may carry flags of their own behind a slash, as in "ed/AB".
        const size_t slash = words[3].find('/');
        const std::u32string taken = decode(words[2]), added = decode(words[3].substr(0, slash));
        // A lone 0 stands for no letters. Without a fifth word the condition is a dot, which asks
        // for one letter of any kind.
        Affix affix{taken == U"0" ? U"" : taken, added == U"0" ? U"" : added,
                    placesOf(words.size() > 4 ? decode(words[4]) : U"."),
                    slash == std::string::npos ? Flags{} : flagsOf(words[3].substr(slash + 1))};
        // Measured as growth over the letters taken: y to ies grows by 2 and stays, while ness
        // behind a whole stem grows by 4 and is left out for AffixUse::Short.
        constexpr size_t shortLength = 3;
        if (use == AffixUse::All || affix.added.size() <= affix.taken.size() + shortLength)
            group.affixes.push_back(std::move(affix));
    }

    bool isUnusable(const Flags& flags) const { return std::ranges::find_first_of(flags, unusable) != flags.end(); }
    bool isWord(const Flags& flags) const {
        // As long as no NEEDAFFIX line was read, needsAffix is -1, which equals no flag made from
        // a byte.
        return !isUnusable(flags) && std::ranges::find(flags, needsAffix) == flags.end();
    }

    template<class Show> void eachGroup(const Flags& flags, bool isPrefix, const Show& show) const {
        // Goes through the flags in the order of the entry and skips those without a group or with
        // a group of the other side.
        for (const int flag : flags)
            if (const auto group = groups.find(flag); group != groups.end() && group->second.isPrefix == isPrefix)
                for (const Affix& affix : group->second.affixes) show(group->second, affix);
    }

    std::string path;
    AffixUse use;
    TextDecoder decode;
    bool flagsAreNumbers = false, hasAliasCount = false;
    std::vector<Flags> aliases;
    int needsAffix = -1; // the mark of stems that are no words
    Flags unusable;      // of what is never a word by itself
    std::map<int, AffixGroup> groups;
};

}

std::vector<std::u32string> readAffixDictionary(const std::string& path, AffixUse use) {
    // The rules must be complete before the first stem is spelt out. If they cannot be read, the
    // constructor throws and no dictionary is opened.
    const AffixRules rules(std::filesystem::path(path).replace_extension(".aff"), use);
    std::ifstream file(path);
    std::vector<std::u32string> words;
    std::string line;
    // Read only to get past it; the count is not used. Words that several affixes lead to stay in
    // the list as often as they occur.
    std::getline(file, line); // the number of lines
    while (std::getline(file, line)) rules.spellOut(line, [&](const std::u32string& word) { words.push_back(word); });
    return words;
}

}
