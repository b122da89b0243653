/*
 * Owns the learnt letters and the readings seen for them, in up to eight tables that differ in
 * resolution or mode. Mpd_RegisterPools has to run first; Mpd_SelectStore then chooses the current
 * table, on which nearly everything else works without naming it. Letters hang in lists by width,
 * and each holds a list of its readings. Mpd_EndPage thins out the table and saves the support of
 * what remains, so that Mpd_ReleasePage can return to that state. Mpd_EndSession empties all
 * tables.
 */
#include "lines/learning/LearntLetters.h"

#include "engine/EngineState.h"
#include "engine/Memory.h"
#include "imaging/rects/BoxSize.h"
#include "lines/flow/TemplateStore.h"
#include "lines/fonts/FontRecords.h"
#include "lines/learning/LetterMatches.h"
#include "text/SChunk.h"

#include <algorithm>
#include <cstring>
#include <string_view>
#include <utility>
#include <vector>

namespace {

constexpr int mostLetters = 800; // that a finished page leaves behind

// `uses` is one clock for all tables. It starts at 0 and touch raises it before use, which leaves
// a lastUse of 0 free to mean "not seen on a finished page".
struct Store {
    std::array<LetterTable, 8> tables{};
    size_t current = 0;
    RecordPool<MpdRecord> letters{};
    RecordPool<AlterEntry> readings{};
    uint32_t uses = 0;
};
Store store;

// `link` is the pointer that leads to the entry, be it the list head or a `next`, so one
// assignment unhooks it. The entry must belong to the current table, whose count goes down.
void removeReading(AlterEntry*& link) {
    store.readings.give(std::exchange(link, link->next));
    --letterTable().readings;
}

// Readings and picture are given back before the record that points to them. The count of
// templates mirrors the one in addLetter.
void removeLetter(MpdRecord*& link) {
    MpdRecord* letter = std::exchange(link, link->next);
    while (letter->alters) removeReading(letter->alters);
    Mpd_FreeTemplate(letter->image);
    store.letters.give(letter);
    Eng_Count(State::Templates, -1);
}

// `use` may change a letter but must not remove it, because its `next` is read afterwards.
template<class Use> void forEachLetter(Use use) {
    for (MpdRecord*& bucket : letterTable().buckets)
        for (MpdRecord* letter = bucket; letter; letter = letter->next) use(*letter);
}

// After a removal the link already leads to the next letter, so it moves on only past letters that
// stay.
template<class Condition> void removeLetters(Condition condition) {
    for (MpdRecord*& bucket : letterTable().buckets)
        for (MpdRecord** link = &bucket; *link;)
            if (condition(**link))
                removeLetter(*link);
            else
                link = &(*link)->next;
}

// Letters that lose all their readings go with them.
template<class Condition> void removeReadings(Condition condition) {
    // The condition is called once for each entry and may change it; Mpd_ReleasePage relies on
    // that.
    forEachLetter([&](MpdRecord& letter) {
        for (AlterEntry** link = &letter.alters; *link;)
            if (condition(**link))
                removeReading(*link);
            else
                link = &(*link)->next;
    });
    removeLetters([](const MpdRecord& letter) { return !letter.alters; });
}

// Of letters that were read alike, weak evidence goes.
void dropWeakDoubles() {
    constexpr int weak = 30;
    std::vector<AlterEntry*> all;
    forEachLetter([&](MpdRecord& letter) {
        for (AlterEntry* entry = letter.alters; entry; entry = entry->next) all.push_back(entry);
    });
    // Doubles are entries with the same name and slant. Sorted by falling confidence, the first of
    // each group has no equal before it and stays, however weak. Of 70, 40 and 20 only the 20
    // goes; of 25 and 10 the 25 stays.
    const auto order = [](const AlterEntry* entry) {
        return std::pair(std::string_view(reinterpret_cast<const char*>(entry->name)), entry->slant);
    };
    std::ranges::stable_sort(all, [&](const AlterEntry* a, const AlterEntry* b) {
        return order(a) != order(b) ? order(a) < order(b) : a->confidence > b->confidence;
    });
    std::vector<const AlterEntry*> doomed;
    for (size_t i = 1; i < all.size(); ++i)
        if (order(all[i - 1]) == order(all[i]) && all[i]->confidence < weak) doomed.push_back(all[i]);
    // Sorted by address for the binary search. The pointers are only compared from here on, since
    // entries vanish while the list is in use.
    std::ranges::sort(doomed);
    removeReadings([&](const AlterEntry& entry) { return std::ranges::binary_search(doomed, &entry); });
}

// Letters of which nobody is sure go first, then those that were not used for long.
void dropUnusedLetters() {
    constexpr int sure = 60;
    std::vector<std::pair<bool, uint32_t>> ages;
    const auto ageOf = [](const MpdRecord& letter) {
        uint32_t lastUse = 0;
        for (const AlterEntry* entry = letter.alters; entry; entry = entry->next)
            lastUse = std::max(lastUse, entry->lastUse);
        // False sorts before true, so unsure letters count as older than all sure ones. The entry
        // at the head, the one added last, decides about sureness. Each letter must have a reading
        // here, which dropWeakDoubles ensures by running first.
        return std::pair(letter.alters->confidence >= sure, lastUse);
    };
    forEachLetter([&](MpdRecord& letter) { ages.push_back(ageOf(letter)); });
    if (ages.size() < mostLetters) return;
    // Of 1000 letters, the 201 oldest go and 799 stay. Letters exactly as old as the first one
    // kept stay too.
    const auto firstKept = ages.begin() + ptrdiff_t(ages.size() - mostLetters + 1);
    std::ranges::nth_element(ages, firstKept);
    removeLetters([&, oldest = *firstKept](const MpdRecord& letter) { return ageOf(letter) < oldest; });
}

} // namespace

// Removing letters does not narrow the range again. Too wide a range costs a search some time but
// hides no letter.
void SizeRange::widen(int size) {
    least = std::min(least, size);
    most = std::max(most, size);
}

LetterTable& letterTable() { return store.tables[store.current]; }
// Width 37 falls into bucket 9; everything from 396 upwards shares the last one, 99.
int bucketOf(int width) { return std::min(width / LetterTable::widthOfBucket, LetterTable::bucketCount - 1); }

void touch(AlterEntry& entry) { entry.lastUse = ++store.uses; }

// The chunk must have its image by now. The letter gets a copy, so the chunk may free its own. It
// has no readings yet, and the next removeReadings would drop it if the caller added none.
MpdRecord& addLetter(const SChunk& chunk) {
    MpdTemplate* image = keptCopy(*chunk.image);
    MpdRecord* letter = store.letters.take();
    letter->image = image;
    letter->height = Box_Height(chunk.box);
    letter->width = Box_Width(chunk.box);
    letter->pieces = chunk.pieces;
    LetterTable& table = letterTable();
    letter->next = std::exchange(table.buckets[size_t(bucketOf(letter->width))], letter);
    table.heights.widen(letter->height);
    table.widths.widen(letter->width);
    Eng_Count(State::Templates, 1);
    return *letter;
}

AlterEntry& addReading(MpdRecord& letter, const Guess& reading) {
    // The weight limits the distance at which a learnt score has sunk to its minimum. It starts
    // beyond the other limits in scoreOfLearnt and counts only after addDoubt has lowered it.
    constexpr int firstWeight = 750;
    AlterEntry* entry = store.readings.take();
    entry->weight = firstWeight;
    entry->slant = reading.codePair.slant;
    std::memcpy(entry->name, reading.name, sizeof entry->name);
    entry->next = std::exchange(letter.alters, entry);
    ++letterTable().readings;
    ++letterTable().readingsAdded;
    return *entry;
}

AlterEntry* findReading(const MpdRecord& letter, const Guess& reading) {
    for (AlterEntry* entry = letter.alters; entry; entry = entry->next)
        if (entry->slant == reading.codePair.slant &&
            !std::strcmp(reinterpret_cast<const char*>(entry->name), reinterpret_cast<const char*>(reading.name)))
            return entry;
    return nullptr;
}

AlterEntry* Wd_FindAlterEntry(const Guess& reading) {
    return reading.source ? findReading(*reading.source, reading) : nullptr;
}

// Without a sure hit confidence ends at 59, with one it starts at 60, so no number of lexicon
// words outweighs a search. One lexicon hit gives 32, two give 34; one sure hit gives 60, two give
// 64.
int learntConfidence(const AlterEntry& entry) {
    if (!entry.sureHits) return std::clamp((entry.hits + 15) * 2 + entry.unsureHits - entry.misses, 0, 59);
    const int ofSure = entry.sureHits > 1 ? (entry.sureHits + 14) * 4 : 60;
    return std::clamp(ofSure + entry.hits * 2 + entry.unsureHits - entry.misses, 60, 100);
}

// Grows with each reading added and stays put when readings are removed, so equal stamps don't
// prove an unchanged table.
uint32_t Mpd_Stamp() { return letterTable().readingsAdded; }

int Mpd_RegisterPools() {
    // Resetting comes first, as it would also wipe out pools created before it.
    store = {};
    Mpd_RegisterTemplatePools();
    store.letters.create("document mpd", Lifetime::Document | Lifetime::Persistent, 100);
    store.readings.create("document alter", Lifetime::Document | Lifetime::Persistent, 100);
    return 0;
}

// Prefers the table of this resolution and mode, then one without readings. False means that all
// eight are taken; the table chosen before then stays current.
bool Mpd_SelectStore(int xDpi, int yDpi, int mode) {
    const auto fits = [&](const LetterTable& table) {
        return table.xDpi == xDpi && table.yDpi == yDpi && table.mode == mode;
    };
    auto found = std::ranges::find_if(store.tables, fits);
    if (found == store.tables.end())
        found = std::ranges::find_if(store.tables, [](const LetterTable& table) { return table.readings == 0; });
    if (found == store.tables.end()) return false;
    store.current = size_t(found - store.tables.begin());
    // An empty table may still carry size ranges and a stamp from earlier use, which must not leak
    // into the new one.
    if (!fits(*found)) {
        *found = {};
        found->xDpi = xDpi;
        found->yDpi = yDpi;
        found->mode = mode;
    }
    return true;
}

void Mpd_EndPage() {
    Font_SaveRecords();
    // Thinning comes before saving: removeReadings also clears out letters without readings, and
    // only what survives needs a saved state.
    dropWeakDoubles();
    dropUnusedLetters();
    forEachLetter([](MpdRecord& letter) {
        for (AlterEntry* entry = letter.alters; entry; entry = entry->next) entry->ofFinishedPages = *entry;
    });
}

// What was learnt on pages before is again as they left it.
void Mpd_ReleasePage() {
    Font_RestoreRecords();
    removeReadings([](AlterEntry& entry) {
        // Entries added since the last finished page have a saved lastUse of 0 and go. Others get
        // their old counters back, but readings dropped meanwhile do not return.
        static_cast<LetterSupport&>(entry) = entry.ofFinishedPages;
        return entry.lastUse == 0;
    });
}

void Mpd_EndSession() {
    Font_ClearTables();
    // The current index itself is the loop variable because the removal works on letterTable().
    // Letters go back to their pools before the table forgets them.
    for (store.current = 0; store.current < store.tables.size(); ++store.current) {
        removeLetters([](const MpdRecord&) { return true; });
        letterTable() = {};
    }
    store.current = 0;
}
