/*
 * Checks how memory is handed out and taken back: by pools of records, by general blocks and
 * tables, by the ArenaHeap and by the image pools with their levels. Pools have a kind, and
 * resetting or destroying a kind acts on the pools made with it. Most tests write a mark into the
 * memory and look for it later, so overlapping or lost blocks show up. The pools are global, so
 * tests give back or reset what they took.
 */
#include "engine/Memory.h"
#include "engine/ArenaHeap.h"
#include "engine/EngineErrors.h"
#include "engine/EngineResult.h"
#include "engine/ImagePools.h"
#include "engine/MemoryPools.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>
#include <limits>
#include <memory>
#include <random>
#include <vector>

namespace {

constexpr int testKind = 0x100000;

struct Record {
    int values[9];
};

TEST(Memory, RecordsStartEmptyAlignedAndGoWithTheirPool) {
    RecordPool<Record> pool;
    pool.create("test records", testKind, 7);
    std::vector<Record*> records;
    for (int i = 0; i < 100; i++) {
        records.push_back(pool.take());
        // A Record is 36 bytes with ints of 4, no multiple of 16, so the pool has to pad its
        // records to keep the later ones aligned.
        ASSERT_EQ(reinterpret_cast<uintptr_t>(records.back()) % 16, 0u);
        ASSERT_EQ(std::count(std::begin(records.back()->values), std::end(records.back()->values), 0), 9);
        std::fill_n(records.back()->values, 9, i);
    }
    // Half of the records go back, and those between them must still hold their own number. A free
    // list that wrote past its record would show here.
    for (int i = 0; i < 100; i += 2) pool.give(records[i]);
    for (int i = 1; i < 100; i += 2) EXPECT_EQ(records[i]->values[8], i);
    EXPECT_EQ(Mem_LiveCountOfKind(testKind), 50);
    // A reset ends the records but keeps the pool, which can still hand out new ones. Destroying
    // the kind ends the pool itself, and its old id then yields null.
    Mem_ResetKind(testKind);
    EXPECT_EQ(Mem_LiveCountOfKind(testKind), 0);
    pool.give(pool.take());
    Mem_DestroyKind(testKind);
    EXPECT_EQ(Mem_PoolAllocFixed(pool.id), nullptr);
}

TEST(Memory, AResetEndsRecordsThatOwnSomething) {
    const auto owned = std::make_shared<int>();
    RecordPool<std::shared_ptr<int>> pool;
    pool.create("test owners", testKind, 3);
    // Ten copies bring the use count to 11. It falls back to 1 only if destroying the pool runs
    // the destructors of the records that are still living.
    for (int i = 0; i < 10; i++) *pool.take() = owned;
    Mem_DestroyPool(pool.id);
    EXPECT_EQ(owned.use_count(), 1);
}

TEST(Memory, VisitorsMayFreeWhatTheyVisit) {
    const int pool = Mem_CreatePool("visited", testKind, {.elementSize = 12, .perBlock = 4});
    // No pointer is kept; the visitor alone reaches the elements. Ten of them in blocks of 4 leave
    // the third block half empty, and its free places must not be visited.
    for (int i = 0; i < 10; i++) Mem_PoolAllocFixed(pool);
    int visits = 0;
    Mem_ForEachElement(pool, [&](void* element) {
        visits++;
        // The walk has to find its way on without reading the element it has just passed out.
        Mem_Free(element);
    });
    EXPECT_EQ(visits, 10);
    EXPECT_EQ(Mem_LiveCount(pool), 0);
    Mem_DestroyPool(pool);
}

TEST(Memory, ImpossibleSizesAreFatalAndNeverWrapRound) {
    // With a size_t of 64 bits, twice this number is 2 to the power of 64 plus 2, which would wrap
    // round to a request for 2 bytes.
    const size_t half = std::numeric_limits<size_t>::max() / 2 + 2;
    EXPECT_THROW(Mem_Calloc(half, 2), EngineFatalError);
    EXPECT_THROW(Mem_Alloc(std::numeric_limits<size_t>::max() - 8), EngineFatalError);
    EXPECT_EQ(Mem_AllocNonFatal(std::numeric_limits<size_t>::max() - 40), nullptr);
}

TEST(Memory, ReallocKeepsTheContents) {
    char* text = static_cast<char*>(Mem_Alloc(100));
    std::strcpy(text, "kept");
    text = static_cast<char*>(Mem_Realloc(text, 5000));
    EXPECT_STREQ(text, "kept");
    text = static_cast<char*>(Mem_Realloc(text, 30));
    EXPECT_STREQ(text, "kept");
    Mem_Free(text);
}

TEST(Memory, PersistentBlocksOutliveThePageAlsoWhenTheyGrow) {
    char* text = static_cast<char*>(Mem_AllocPersistent(100));
    std::strcpy(text, "kept");
    text = static_cast<char*>(Mem_Realloc(text, 5000));
    // The block that Mem_Realloc made must be persistent like the old one. Had it come from the
    // page's memory, this reset would end it.
    Mem_ResetKind(Lifetime::Page);
    EXPECT_TRUE(Mem_IsPoolElement(text));
    EXPECT_STREQ(text, "kept");
    Mem_Free(text);
    EXPECT_FALSE(Mem_IsPoolElement(nullptr));
}

TEST(Memory, TablesHaveEmptyRowsOfTheirOwn) {
    for (const auto& [rows, columns] : {std::pair{1, 1}, {3, 5}, {40, 7}}) {
        auto** table = static_cast<int64_t**>(Mem_Alloc2D(rows, columns, sizeof(int64_t)));
        for (int row = 0; row < rows; row++) {
            EXPECT_EQ(std::count(table[row], table[row] + columns, 0), columns);
            std::fill_n(table[row], columns, row + 1);
        }
        // The check waits until the last row is filled. Rows that shared cells would by now hold
        // the number of a later row.
        for (int row = 0; row < rows; row++)
            EXPECT_EQ(std::count(table[row], table[row] + columns, row + 1), columns) << rows << " x " << columns;
        Mem_Free(table);
    }
    // The product is 2 to the power of 66, beyond a size_t of 64 bits.
    EXPECT_THROW(Mem_Alloc2D(1 << 30, 1 << 30, 64), EngineFatalError);
}

TEST(Memory, StartRefusesAReserveThatTheBudgetCannotHold) {
    EXPECT_EQ(Mem_Startup(100, 100), Result::BadArgument);
    EXPECT_EQ(Mem_Startup(0, 0), Result::BadArgument);
    EXPECT_EQ(Mem_Startup(-1, 1000), Result::Ok);
    EXPECT_FALSE(Mem_BudgetLow());
}

TEST(ArenaHeap, BlocksNeverOverlapAndJoinAgain) {
    struct Piece {
        unsigned char* memory;
        size_t size;
        unsigned char mark;
    };
    ArenaHeap heap;
    // This makes the heap hold enough for the whole test: at most 100 pieces of at most 900 bytes
    // live at once, 90000 in all.
    heap.give(heap.take(200000));
    const size_t held = heap.heldBytes();
    std::mt19937 random(1);
    std::vector<Piece> pieces;
    for (int step = 0; step < 20000; step++) {
        if (pieces.size() < 100 && random() % 2) {
            const size_t size = 1 + random() % 900;
            pieces.push_back({static_cast<unsigned char*>(heap.take(size)), size, static_cast<unsigned char>(step)});
            std::memset(pieces.back().memory, pieces.back().mark, size);
        } else if (!pieces.empty()) {
            // Swapping with the last piece lets a random one go without moving the rest, so memory
            // is given back in no particular order.
            std::swap(pieces[random() % pieces.size()], pieces.back());
            const Piece piece = pieces.back();
            ASSERT_EQ(std::count(piece.memory, piece.memory + piece.size, piece.mark), long(piece.size));
            heap.give(piece.memory);
            pieces.pop_back();
        }
    }
    for (const Piece& piece : pieces) heap.give(piece.memory);
    // This fits into what the heap already holds only if the freed pieces have joined into one
    // again. Otherwise heldBytes would grow.
    void* nearlyAll = heap.take(199000);
    EXPECT_EQ(heap.heldBytes(), held);
    heap.give(nearlyAll);
    heap.take(300000);
    EXPECT_GT(heap.heldBytes(), held);
    heap.releaseAll();
}

TEST(ImagePools, AResetEmptiesTheLevelAndShorterOnes) {
    int saved, pushed;
    for (int level : {ImageLevel::Page, ImageLevel::Run, ImageLevel::Step, ImageLevel::Recognition}) {
        Mem_SelectPoolLevel(level, &saved);
        Mem_AllocCurrent(100);
        Mem_SetCurrentPool(saved);
    }
    Mem_PushStackPool(&pushed);
    Mem_AllocCurrent(100);
    Mem_PopStackPool(pushed);
    EXPECT_EQ(Mem_GetCurrentPool(), pushed);
    // The reset takes Run and the shorter Step with it. Page lives longer and keeps its block, and
    // Recognition stands apart, which is why it gets a reset of its own at the end.
    Mem_ResetPoolLevel(ImageLevel::Run);
    EXPECT_EQ(Mem_LiveCountOfLevel(ImageLevel::Page), 1);
    EXPECT_EQ(Mem_LiveCountOfLevel(ImageLevel::Run), 0);
    EXPECT_EQ(Mem_LiveCountOfLevel(ImageLevel::Step), 0);
    EXPECT_EQ(Mem_LiveCountOfLevel(ImageLevel::Recognition), 1);
    Mem_ResetPoolLevel(ImageLevel::Engine);
    Mem_ResetPoolLevel(ImageLevel::Recognition);
}

} // namespace
