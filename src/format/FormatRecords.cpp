/*
 * Holds the records of format analysis, one pool for each sort, and empties them in two ways. For
 * a page, entries, references and tab sets go entirely, descriptions and averages only if they are
 * not kept. A full reset takes everything. Records are taken through one function, which notes
 * that there is something to free.
 */
#include "format/FormatRecords.h"

#include "engine/Memory.h"
#include "engine/MemoryPools.h"
#include "format/FuzzyAverages.h"
#include "format/paragraphs/ParagraphStyles.h"
#include "format/tables/RelationTables.h"
#include "format/tables/TabStyles.h"

namespace {

constexpr int formatRecord = Lifetime::Persistent | Lifetime::Format;

struct Pools {
    RecordPool<PpdRecord> paragraphs;
    RecordPool<TpdRecord> tables;
    RecordPool<TpdColumn> columns;
    RecordPool<FuzzyAverage> averages;
    // Of the page's blocks
    RecordPool<BlockEntry> entries;
    RecordPool<PpdRef> references;
    RecordPool<TabSet> tabSets;
    RecordPool<TabSetArray> tabSetArrays;
    // Set by the first record taken. It stays set when a page is freed, since kept records may
    // still be there.
    bool areInUse;
};
Pools pools{};

template<class T> T* take(RecordPool<T>& pool) {
    pools.areInUse = true;
    return pool.take();
}

template<class T, class Test> void giveWhere(RecordPool<T>& pool, Test test) {
    Mem_ForEachElement(pool.id, [&](void* element) {
        T* record = static_cast<T*>(element);
        // The test runs while the record is still valid, so it can also free what hangs on it, as
        // is done for tables.
        if (test(*record)) pool.give(record);
    });
}

template<class... Pool> void resetAll(const Pool&... pool) { (Mem_ResetPool(pool.id), ...); }

// Columns have no mark of their own for being kept, so their table decides for them.
void giveColumns(const TpdRecord& table) {
    for (TpdColumn* column : table.columns) pools.columns.give(column);
}

} // namespace

void Fa_CreatePools() {
    pools.paragraphs.create("ppd", formatRecord, 60);
    pools.tables.create("tpd", formatRecord, 50);
    pools.averages.create("fuzzy average", formatRecord, 100);
    pools.columns.create("tpdcol", formatRecord, 100);
    pools.entries.create("block entry", formatRecord, 100);
    pools.references.create("ppd reference", formatRecord, 100);
    pools.tabSets.create("tab set", formatRecord, 20);
    pools.tabSetArrays.create("tab set array", formatRecord, 20);
}

FuzzyAverage* Fa_NewFuzzyAverage() { return take(pools.averages); }
PpdRecord* Fa_NewPpd() { return take(pools.paragraphs); }
TpdRecord* Fa_NewTpd() { return take(pools.tables); }
TpdColumn* Fa_NewTpdCol() { return take(pools.columns); }
PpdRef* Fa_NewPpdRef() { return take(pools.references); }
BlockEntry* Fa_NewBlockEntry() { return take(pools.entries); }
TabSet* Fa_NewTabSet() { return take(pools.tabSets); }
TabSetArray* Fa_NewTabSetArray() { return take(pools.tabSetArrays); }

void Fa_FreePageRecords() {
    if (!pools.areInUse) return;
    resetAll(pools.entries, pools.references, pools.tabSets, pools.tabSetArrays);
    giveWhere(pools.tables, [](const TpdRecord& table) {
        if (!table.isKept) giveColumns(table);
        return !table.isKept;
    });
    giveWhere(pools.paragraphs, [](const PpdRecord& paragraph) { return !paragraph.isKept; });
    // Below 0 the average is on no chain. One that is on a chain stays, even with a count of 0.
    giveWhere(pools.averages, [](const FuzzyAverage& average) { return average.keptRefs < 0; });
}

void Fa_ResetChains() {
    // The chains run through records of the pools, so they are emptied before the pools are, and
    // even when no record was taken.
    Fa_FreeFuzzyAverages();
    Fa_FreePpdList();
    Fa_FreeTpdList();
    Fa_FreeRelations();
    if (!pools.areInUse) return;
    resetAll(pools.entries, pools.references, pools.tabSets, pools.tabSetArrays, pools.paragraphs, pools.tables,
             pools.columns, pools.averages);
    pools.areInUse = false;
}
