#pragma once

#include "classify/referencelines/ReferenceLines.h"
#include "engine/Memory.h"
#include "engine/MemoryPools.h"
#include "lines/flow/TemplateStore.h"
#include "text/ReadingList.h"
#include "text/SegmentChunk.h"

#include <gtest/gtest.h>

// The record pools of chunks, and a check that a test leaves nothing behind.
class WithPools : public testing::Test {
protected:
    void SetUp() override {
        Mem_Startup(-1, 0);
        Mpd_RegisterPools();
        Sc_RegisterPools();
        Lex_RegisterGuessPool();
        Est_RegisterPools();
    }
    void TearDown() override {
        EXPECT_EQ(Mem_LiveCountOfKind(Lifetime::Page | Lifetime::Recognition), 0);
        Mem_DestroyAll();
    }
};
