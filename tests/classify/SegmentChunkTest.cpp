/*
 * Covers the chunk as a holder of fragments, the measures and rasters made from it, and the
 * cursors that walk chunks and words. Fragments come from the fixture's ink and are hung on a
 * chunk as combs, and the chunk's box then limits what profiles and rasters see. The cursor tests
 * link plain arrays by hand and need no pools.
 */
#include "classify/DrawnInk.h"
#include "classify/PoolsForTests.h"
#include "classify/RasterText.h"
#include "imaging/rects/RectList.h"
#include "text/ChunkCursor.h"
#include "text/ChunkProfiles.h"
#include "text/ChunkRaster.h"
#include "text/TextLine.h"
#include "text/WordChunk.h"

using Rows = std::vector<std::string>;

class SegmentChunks : public WithPools {
protected:
    Ink ink;
    // The list must not be empty. The box stays that of the first fragment, since appending a comb
    // does not widen it, so a test that needs more room sets the box itself.
    SChunk* chunkOf(const std::vector<ScanFragment*>& fragments) {
        SChunk* chunk = Sc_NewFromFragment(fragments[0]);
        for (size_t i = 1; i < fragments.size(); ++i) Sc_AppendComb(chunk, fragments[i]);
        return chunk;
    }
};

TEST_F(SegmentChunks, CombsComeAndGo) {
    ScanFragment *a = ink.fragment({"##"}, 0, 0), *b = ink.fragment({"##"}, 10, 0), *c = ink.fragment({"##"}, 20, 0);
    // The flag has to be set before the chunk is made, because the chunk takes it over from its
    // fragments.
    a->flags = FragFlag::FreedFromStroke;
    SChunk* chunk = chunkOf({a, b, c});
    EXPECT_TRUE(chunk->flags & Chunk::FreedFromStroke);
    EXPECT_TRUE(Sc_RemoveComb(chunk, a));
    EXPECT_FALSE(Sc_RemoveComb(chunk, a));
    EXPECT_EQ(chunk->combs->item, b);

    SChunk* part = Sc_Alloc();
    // Right edges are inclusive. The box shares just column 20 with c, and that is enough for an
    // overlap, while b ends at column 11.
    part->box = {.left = 19, .top = 0, .right = 20, .bottom = 5};
    Sc_CollectOverlaps(part, chunk);
    ASSERT_TRUE(part->combs);
    EXPECT_EQ(part->combs->item, c);
    EXPECT_FALSE(part->combs->next);

    // Of the two remaining fragments b touches the box at column 10 and c starts at 20, so c is
    // pruned.
    chunk->box = {.left = 5, .top = 0, .right = 10, .bottom = 0};
    Sc_PruneCombs(chunk);
    EXPECT_EQ(chunk->combs->item, b);
    EXPECT_FALSE(chunk->combs->next);
    part->pieces = 2;
    Sc_FreeCombs(part);
    Sc_ResetBox(part);
    EXPECT_TRUE(isEmpty(part->box));
    EXPECT_EQ(part->pieces, 2);
    chunk->next = part;
    // A chunk holds one raster at a time, and a second request is refused.
    EXPECT_TRUE(Sc_NewRaster(part, 3, 3));
    EXPECT_FALSE(Sc_NewRaster(part, 3, 3));
    Sc_DestroyChain(chunk);
    EXPECT_EQ(Sc_NewFromFragment(nullptr), nullptr);
}

TEST_F(SegmentChunks, MeasuresOfInk) {
    SChunk* stroke = chunkOf({ink.fragment({"..#..", "..#.."}, 100)});
    // The ink is in column 2 of the box, so its middle lies 2.5 columns from the left edge, given
    // in tenths. The page column 100 plays no part.
    EXPECT_EQ(Sc_InkCentroidX(stroke), 25);
    EXPECT_EQ(stroke->ink, 2);
    SChunk* two = chunkOf({ink.fragment({"..#.."}, 100), ink.fragment({"..#.."}, 100, 1)});
    two->box.bottom = 1;
    // The same ink in two fragments gives the same distance, with a minus sign.
    EXPECT_EQ(Sc_InkCentroidX(two), -25);
    SChunk* block = chunkOf({ink.fragment(Rows(10, "##########"))});
    Sc_EstimateStrokeWidth(block);
    EXPECT_EQ(block->strokeWidth, 10);
    // Three stems of three pixels under a bar.
    Rows m(20, "###....###....###");
    // The bar fills two of twenty rows. In the other eighteen the runs are three pixels wide, and
    // the bar must not pull the estimate up.
    m[0] = m[1] = "#################";
    SChunk* letter = chunkOf({ink.fragment(m)});
    Sc_EstimateStrokeWidth(letter);
    EXPECT_EQ(letter->strokeWidth, 3);
    for (SChunk* chunk : {stroke, two, block, letter}) Sc_Destroy(chunk);
}

TEST_F(SegmentChunks, ProfilesAndRasters) {
    SChunk* chunk = chunkOf({ink.fragment({".#.#", ".#.#", "..##"}, 10, 50), ink.fragment({"##"}, 13, 51)});
    const std::vector<InkExtent> columns = Blob_ColumnExtremes(*chunk), rows = Blob_RowExtremes(*chunk);
    ASSERT_EQ(columns.size(), 4u);
    EXPECT_FALSE(columns[0].hasInk());
    // The lists are indexed from the edge of the box, but the extents are page coordinates. Index
    // 2 is column 12, whose only ink is in row 52.
    EXPECT_EQ(columns[2].min, 52);
    EXPECT_EQ(columns[3].min, 50);
    EXPECT_EQ(columns[3].max, 52);
    EXPECT_EQ(rows[1].max, 13); // cut at the box
    EXPECT_EQ(rows[2].min, 12);

    ByteRaster raster;
    Blob_RenderSChunk(*chunk, raster);
    EXPECT_EQ(textOf(raster), (Rows{".#.#", ".#.#", "..##"}));
    // Each comb draws with its number in the list, and the later one overwrites the shared pixel.
    EXPECT_EQ(raster.row(1)[3], 2);
    // The first fragment has six pixels. The second adds the one at column 13, as column 14 lies
    // outside the box.
    EXPECT_EQ(chunk->ink, 7); // the shared pixel counts for both
    Sc_Destroy(chunk);

    std::vector<ScanFragment*> many;
    for (int i = 0; i < 300; ++i) many.push_back(ink.fragment({"#"}, i));
    // A stray fragment is not drawn but still uses up its number, so the fragment at index 254 has
    // label 255. The next label would not fit in a byte, and its pixel stays blank.
    many[7]->flags = FragFlag::Stray;
    Blob_RenderItems({.left = 0, .top = 0, .right = 299, .bottom = 0}, many, raster);
    EXPECT_EQ(raster.pixels[6], 7);
    EXPECT_EQ(raster.pixels[7], 0);
    EXPECT_EQ(raster.pixels[254], 255);
    EXPECT_EQ(raster.pixels[255], 0);
}

TEST(ChunkCursors, ChunksComeOutOfTheirWord) {
    SChunk chunks[3] = {};
    WordChunk word{};
    word.schunks = linkChunks(std::array{&chunks[0], &chunks[1], &chunks[2]});
    ChunkCursor cursor{&word};
    for (SChunk& chunk : chunks) {
        ASSERT_EQ(Blob_CursorNextSChunk(cursor), &chunk);
        if (&chunk != &chunks[1]) {
            // Taking out the chunk just returned must not lose the way to the next one. The middle
            // chunk stays and becomes the whole list.
            EXPECT_EQ(Blob_CursorUnlinkSChunk(cursor), &chunk);
        }
    }
    EXPECT_EQ(Blob_CursorNextSChunk(cursor), nullptr);
    EXPECT_EQ(word.schunks, &chunks[1]);
    EXPECT_EQ(chunks[1].next, nullptr);
}

TEST(ChunkCursors, UnlinkingKeepsTheWalkGoing) {
    // The first, middle and last word are taken in turn, since each case mends other links: the
    // line's first word, the neighbours' links or the line's last word.
    for (int taken = 0; taken < 3; ++taken) {
        WordChunk words[3] = {};
        TextLine line{};
        line.firstWord = &words[0];
        line.lastWord = &words[2];
        for (int i = 0; i < 3; ++i) {
            words[i].next = i < 2 ? &words[i + 1] : nullptr;
            words[i].prev = i ? &words[i - 1] : nullptr;
        }
        WordCursor cursor{&line};
        std::vector<int> seen;
        while (WordChunk* word = Blob_CursorNextWordChunk(cursor)) {
            seen.push_back(int(word - words));
            if (seen.back() != taken) continue;
            EXPECT_EQ(Blob_CursorUnlinkWordChunk(cursor), word);
            // The word is already out, so a second call at the same place has nothing to unlink.
            EXPECT_EQ(Blob_CursorUnlinkWordChunk(cursor), nullptr);
        }
        EXPECT_EQ(seen, (std::vector<int>{0, 1, 2}));
        EXPECT_EQ(line.firstWord, &words[taken == 0]);
        EXPECT_EQ(line.lastWord, &words[taken == 2 ? 1 : 2]);
        // With word 1 taken, word 2 must point back to word 0. With word 0 taken it still points
        // to word 1, and with word 2 taken word 1 is last and points to word 0.
        EXPECT_EQ(line.lastWord->prev, &words[taken == 1 ? 0 : line.lastWord - words - 1]);
    }
}
