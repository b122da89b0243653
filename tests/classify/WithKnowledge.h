/*
 * Starts the engine for tests that read real shapes and shuts it down after each one. SetUp loads
 * the shapes, chooses a page and only then opens a run, and TearDown takes these down in the
 * opposite order.
 */
#pragma once

// The engine with its Latin letter shapes, ready for a page of any resolution.

#include "bridge/module/ByteStreams.h"
#include "classify/PoolsForTests.h"
#include "classify/languages/KnowledgeFile.h"
#include "classify/languages/LanguageSets.h"
#include "control/ModuleHooks.h"
#include "engine/EngineState.h"
#include "engine/PageImage.h"
#include "engine/Parameters.h"
#include "lines/flow/RecognitionRun.h"

#include <optional>

class WithKnowledge : public WithPools {
protected:
    void SetUp() override {
        Mem_Startup(-1, 0);
        Eng_RegisterModulePools();
        Eng_SetParamDefaults();
        Lang_Startup();
        CIoFileObj shapes;
        ASSERT_TRUE(shapes.Open(KNOWLEDGE_DIR "/latin1.shp", FileMode::Read));
        ASSERT_EQ(Lang_LoadShapeFile(*shapes.callbacks()), 0);
        choosePage(300);
        run.emplace(noRegions);
    }
    void TearDown() override {
        // The run ends first, while the languages and the engine state it was opened on still
        // stand.
        run.reset();
        Lang_Shutdown();
        Eng_ResetState();
        WithPools::TearDown();
    }

    void choosePage(int dpi) {
        PageGeometry& page = Eng_EditPage();
        page.xDpi = page.yDpi = page.givenXDpi = page.givenYDpi = dpi;
        ASSERT_EQ(Eng_StartPageModules(dpi, dpi), 0);
    }

private:
    // Returns 0 at once, so the run gets no object to work through.
    struct NoRegions final : ObjectSource {
        int next() override { return 0; }
    };
    NoRegions noRegions;
    std::optional<RecognitionRun> run;
};
