/*
 * Reads the frames in order and keeps a few likely beginnings of texts, each with the chances of
 * all its ways added up. For each frame, Search builds `next` from `kept`, first with the texts as
 * they are and then with one character more, cuts it down and swaps the two. Spelling weighs in as
 * soon as a text grows, so it also decides which beginnings survive.
 */
#include "lines/proofreading/LikelyTexts.h"

#include <algorithm>
#include <cmath>

namespace {

// A text as far as the frames have been read, with the chances of all ways to spread it there. What its
// spelling costs is taken off these.
struct Beginning {
    std::string text;
    float ofSpelling;
    float inLast = 0, behindLast = 0; // by whether the last frame is still its last character's

    float chance() const { return inLast + behindLast; }
};

class Search {
public:
    explicit Search(const Spelling& spelling) : spelling(spelling) {}

    void read(const Frame& frame) {
        next.clear();
        const float between = frame.chanceOf(noCharacter);
        for (const Beginning& one : kept) {
            const float staying = one.text.empty() ? 0 : one.inLast * frame.chanceOf(uint8_t(one.text.back()));
            // Entries stand in `next` at the same places as in `kept`; extend relies on that for
            // repeated blanks.
            next.push_back({one.text, one.ofSpelling, staying, one.chance() * between});
        }
        for (const Beginning& one : kept)
            for (const auto [code, chance] : frame.likely())
                if (code != noCharacter && one.chance() * chance > hopeless) extend(one, char(code), chance);
        keepLikeliest();
    }

    std::vector<std::string> texts() {
        std::vector<std::string> texts;
        for (Beginning& one : kept) {
            while (one.text.ends_with(' ')) one.text.pop_back();
            // Without their blanks, "a" and "a " are the same; the likelier place stays.
            if (std::ranges::find(texts, one.text) == texts.end()) texts.push_back(one.text);
        }
        return texts;
    }

private:
    static constexpr size_t mostKept = 16;
    static constexpr float hopeless = 1e-4F;
    const Spelling& spelling;
    std::vector<Beginning> kept{{"", 0, 0, 1}}, next; // the likeliest has a chance of 1

    void extend(const Beginning& one, char code, float chance) {
        if (code == ' ' && (one.text.empty() || one.text.back() == ' ')) { // one blank is as good as several
            // Only from behind the last character: a blank that goes on is already counted in
            // `staying`.
            next[size_t(&one - kept.data())].behindLast += one.behindLast * chance;
            return;
        }
        const std::string text = one.text + code;
        auto same = std::ranges::find(next, text, &Beginning::text);
        if (same == next.end()) same = next.insert(same, {text, spelling.costOf(text, false)});
        // A doubled letter needs a frame between, or "l" drawn out would become "ll".
        const float before = one.text.ends_with(code) ? one.behindLast : one.chance();
        // Takes off only what the new character adds to the spelling: from 2 to 3, the chance is
        // multiplied by e^-1, about 0.37.
        same->inLast += before * chance * std::exp(one.ofSpelling - same->ofSpelling);
    }

    void keepLikeliest() {
        std::ranges::sort(next, [](const Beginning& a, const Beginning& b) {
            return a.chance() != b.chance() ? a.chance() > b.chance() : a.text < b.text;
        });
        const float best = next.front().chance();
        while (next.size() > mostKept || next.back().chance() < best * hopeless) next.pop_back();
        // Brings the best back to 1, which `hopeless` in read is measured against, and prevents
        // underflow.
        for (Beginning& one : next) {
            one.inLast /= best;
            one.behindLast /= best;
        }
        kept.swap(next);
    }
};

}

std::vector<std::string> likelyTexts(Frames frames, const Spelling& spelling) {
    Search search(spelling);
    for (const Frame& frame : frames) search.read(frame);
    return search.texts();
}
