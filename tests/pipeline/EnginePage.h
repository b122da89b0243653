/*
 * A test fixture starts the engine and a session before each test and shuts the engine down after
 * it. A test then calls load to set the page and stream its image in, addZone to create objects on
 * it, and endPage to recognize and clear up. The page has to be set before its image is read,
 * since that call announces the size and the bytes per row.
 */
#pragma once

// An engine that holds one page, brought in as a host does it.

#include "control/EngineApi.h"
#include "engine/EngineResult.h"
#include "engine/EngineState.h"
#include "engine/PageImage.h"
#include "engine/StartupOptions.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "pipeline/PortionedBytes.h"
#include "tools/PrintedPage.h"

#include <gtest/gtest.h>

inline constexpr const char* serifFont = "/usr/share/fonts/truetype/dejavu/DejaVuSerif.ttf";

class EnginePage : public testing::Test {
protected:
    void SetUp() override { start(OutlineForm::Rectangles); }
    void TearDown() override { D_ShutdownIcr(); }

    // A failed ASSERT leaves only this method, so SetUp is what makes it stop a test.
    void start(int outlineForm) {
        const AttrEntry options[] = {{.id = int(StartupOption::OutlineForm), .value = outlineForm}};
        ASSERT_EQ(D_StartupIcr(options), Result::Ok);
        ASSERT_EQ(D_StartSession(), Result::Ok);
        Eng_SetFlags(Engine::HasLanguages); // no shapes are read here
    }

    // Rows come with so many bytes more than needed, and in portions.
    void load(const hostara::BitImage& image, int bytesMore = 0, size_t portion = SIZE_MAX) {
        const int rowBytes = image.bytesPerRow + bytesMore;
        // Set bits fill the extra bytes of each row, so they would show up as ink if they were
        // taken for pixels.
        std::vector<uint8_t> rows(size_t(rowBytes) * image.height, 0xFF);
        for (int y = 0; y < image.height; y++)
            std::copy_n(image.rows.begin() + ptrdiff_t(y) * image.bytesPerRow, image.bytesPerRow,
                        rows.begin() + ptrdiff_t(y) * rowBytes);
        ASSERT_EQ(D_SetPage({.xDpi = image.xDpi,
                             .yDpi = image.yDpi,
                             .height = image.height,
                             .width = image.width,
                             .rowBytes = rowBytes}),
                  Result::Ok);
        PortionedBytes stream(std::move(rows));
        // The 1 only gets the loop going. A positive result asks for more bytes, and the image has
        // to be finished by the time the last portion is given.
        int flags, result = 1;
        for (stream.given = 0; result > 0 && stream.given < stream.bytes.size();) {
            // Taking the smaller number keeps the default portion of SIZE_MAX from overflowing and
            // hands over everything at once.
            stream.given += std::min(portion, stream.bytes.size() - stream.given);
            result = D_ReadPageImage(stream.callbacks(), flags);
        }
        ASSERT_EQ(result, Result::Ok);
    }

    int addZone(const RectList& rects, int mark = 0) {
        Outline outline;
        outline.rects = rects;
        const AttrEntry entries[] = {{.id = ObjectAttribute::Class, .value = Select::Zone},
                                     {.id = ObjectAttribute::Mark, .value = mark}};
        return D_CreateRegion(Select::NewHandle, entries, &outline);
    }

    // What was prepared for recognition is read first.
    void endPage() {
        D_Recognize();
        EXPECT_EQ(D_DeleteRegions(allRegions), Result::Ok);
        EXPECT_EQ(D_EndPage(), Result::Ok);
    }
};
