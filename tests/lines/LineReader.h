#pragma once

// An engine that reads an English page up to its lines, without making page text of them.

#include "bridge/PageDelivery.h"
#include "bridge/PageLanguages.h"
#include "bridge/Quorvex.h"
#include "control/EngineApi.h"
#include "control/ModuleHooks.h"
#include "engine/EngineState.h"
#include "engine/Interaction.h"
#include "engine/ObjectSource.h"
#include "engine/ObjectTable.h"
#include "engine/Parameters.h"
#include "host/HostSettings.h"
#include "lines/flow/RecognitionRun.h"
#include "lines/flow/WordFeed.h"

#include <gtest/gtest.h>

#include <memory>
#include <optional>
#include <vector>

class LineReader : public testing::Test {
protected:
    void SetUp() override { hostara::setDataDirectory(KNOWLEDGE_DIR); }
    void TearDown() override {
        endPage();
        QuorvexQuit();
    }

    // Zones are rows of the page; without any the whole page is one.
    void startPage(const hostara::BitImage& image, const std::vector<hostara::PixelRect>& zones = {}) {
        endPage();
        page.reset(hostara::newPage(image));
        page->languages[0] = 1;
        for (const hostara::PixelRect& box : zones) page->zones.emplace_back().box = box;
        if (zones.empty()) page->zones.emplace_back().box = {0, 0, image.width, image.height};
        ASSERT_EQ(QuorvexInit(), HostResult::Ok);
        ASSERT_EQ(D_StartSession(), 0);
        ASSERT_TRUE(QVX_SetUpLanguages(*page) && giveImage(page->image) && SetRegionIntoQuorvex(*page) > 0);
        ASSERT_EQ(D_PrepareRecognize(ReadingMode::ByResolution), 0);
        zoneSource.handles = Obj_Handles(Select::ZonesInOrder);
        zoneSource.position = 0;
        run.emplace(zoneSource);
    }

    // Its words and lines stay until the page ends.
    void endRun() { run.reset(); }

    void endPage() {
        if (!page) return;
        Eng_SetInteractionHook(nullptr);
        endRun();
        Grp_ClearAllRegionGroups();
        Eng_FinishRecognition(RunEnd::Failure);
        D_DeleteRegions(allRegions);
        EXPECT_EQ(D_EndPage(), 0);
        EXPECT_EQ(D_EndSession(), 0);
        page.reset();
    }

private:
    struct Zones final : ObjectSource {
        std::vector<int> handles;
        size_t position = 0;
        int next() override { return position < handles.size() ? handles[position++] : 0; }
    };
    struct PageDeleter {
        void operator()(hostara::Page* page) const { hostara::deletePage(page); }
    };
    std::unique_ptr<hostara::Page, PageDeleter> page;
    Zones zoneSource;
    std::optional<RecognitionRun> run;
};
