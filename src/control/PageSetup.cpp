/*
 * Sets up a page and fills its image from a stream that may arrive in pieces. D_SetPage checks the
 * setup, forgets the last page, creates an empty bitmap and starts the modules; D_ReadPageImage is
 * then called until the image is complete. Between these calls input holds the format and how far
 * the reading has come. A positive result is the number of bytes still missing, 0 means complete,
 * and a negative one is a failure that discards the image.
 */
#include "control/EngineApi.h"
#include "control/ModuleHooks.h"
#include "control/PageRun.h"
#include "engine/ApiGuard.h"
#include "engine/EngineResult.h"
#include "engine/EngineState.h"
#include "engine/ImagePools.h"
#include "engine/ObjectTable.h"
#include "engine/PageImage.h"
#include "engine/Parameters.h"
#include "engine/RuleLists.h"
#include "fragments/RegionGroups.h"
#include "imaging/bitmap/BitmapCreation.h"
#include "output/records/PageRecords.h"
#include "pipeline/PipelineHooks.h"
#include "pipeline/input/ImageKind.h"
#include "pipeline/input/PageImageReader.h"

#include <algorithm>
#include <cstring>
#include <limits>

namespace {

constexpr int largestSide = 32000;

struct ImageInput {
    PageImageFormat format{};
    PageImageProgress progress;
};

ImageInput input;

bool isWithin(int value, int lowest, int highest) { return value >= lowest && value <= highest; }

// A kind of 0 passes here, so that setPage can answer it with NoImageKind instead of BadArgument.
// rowsPerStrip may be 0 as well, which readPageImage takes as one strip for the whole page.
bool isSound(const PageSetup& setup) {
    return isWithin(setup.width, 1, largestSide) && isWithin(setup.height, 1, largestSide) &&
           isWithin(setup.xDpi, 1, highestDpi) && isWithin(setup.yDpi, 1, highestDpi) && setup.xOffset == 0 &&
           setup.yOffset == 0 && isWithin(setup.rowsPerStrip, 0, setup.height) &&
           isWithin(setup.kind, 0, ImageKind::RowsUpwards) && setup.rowBytes >= setup.width / 8;
}

void forgetLastPage() {
    Obj_DeletePageRegions(Select::Zone);
    Obj_DeletePageRegions(Select::Picture);
    Out_ResetPageModel();
    Eng_ResetPageWork();
    Eng_ClearPageRegionSuppression();
    Ln_FreeRuleLists();
    Eng_ReleasePageImage();
    Eng_ClearFlags(Engine::PageSet | Engine::ReadingImage | Engine::PageRun | Engine::LayoutValid);
    Eng_SetState(State::Orientation, 0);
    Eng_SetState(State::Inverted, 0);
    Eng_SetState(State::RunClass, 0);
}

// The image outlives the runs, whose levels are emptied one after the other.
void makePageImage(const PageSetup& setup) {
    const ImageLevelScope level(ImageLevel::Engine);
    Eng_SetPageImage(Bm_Create(setup.width, setup.height));
    PageGeometry& page = Eng_EditPage();
    page.number = setup.number;
    page.xDpi = page.givenXDpi = setup.xDpi;
    page.yDpi = page.givenYDpi = setup.yDpi;
    input = {{setup.kind, setup.rowBytes, setup.rowsPerStrip, setup.lowBitFirst}, {}};
}

// Both refusals come before forgetLastPage, so a bad setup leaves the last page as it was. PageSet
// is raised only after every step has succeeded.
int setPage(const PageSetup& setup) {
    if (!isSound(setup)) return Result::BadArgument;
    if (setup.kind == 0) return Result::NoImageKind;
    forgetLastPage();
    makePageImage(setup);
    Eng_SetParam(Param::Mode, ReadingMode::Ordinary);
    if (const int failure = Eng_StartPageModules(setup.xDpi, setup.yDpi)) return failure;
    Eng_NewPageImage();
    Grp_PageSetup();
    Eng_SetFlags(Engine::PageSet);
    return Result::Ok;
}

// With 100 rows of 50 bytes, 40 rows stored and 20 bytes of the next one read, 60 * 50 - 20 = 2980
// bytes are missing. The product is taken in 64 bits because a tall page with long rows can exceed
// an int.
int64_t missingBytes() {
    const int rows = Eng_PageImage().height - input.progress.rowsStored;
    return int64_t(rows) * input.format.rowBytes - input.progress.bytesOfRow;
}

// The stream ended early: the page ends with its last whole row.
void cutPageImage(int rows) {
    Bitmap& image = Eng_PageImage();
    const int missing = image.height - rows;
    if (missing == 0) return;
    const size_t bytesPerRow = image.bytesPerRow;
    // Rows that come upwards fill the bitmap from its end. With 70 of 100 rows stored, rows 30 to
    // 99 move to 0 to 69; the ranges overlap, hence memmove. Rows 70 to 99 are then cleared.
    if (input.format.kind == ImageKind::RowsUpwards) std::memmove(image.row(0), image.row(missing), rows * bytesPerRow);
    std::memset(image.row(rows), 0, missing * bytesPerRow);
    // The cut rows stay in the buffer and are counted as margin from now on.
    image.margins.bottom += missing;
    image.height = rows;
    Eng_EditPage().height = Eng_EditPage().rows.height = rows;
}

int finishPageImage() {
    if (input.progress.rowsStored == 0) return Result::ImageIsEmpty;
    cutPageImage(input.progress.rowsStored);
    // Only now, because cutPageImage still needs the format's kind.
    input = {};
    Eng_SetFlags(Engine::HasImage);
    Eng_ClearFlags(Engine::PageSet | Engine::ReadingImage);
    return Pg_InitPageDescriptor() ? int(Result::NoMemory) : int(Result::Ok);
}

int readPageImage(const IoCallbacks& io, int& streamFlags) {
    PageImageProgress& progress = input.progress;
    // The last strip is used up, or this is the first call: a new strip begins.
    if (progress.rowsLeftInStrip == 0)
        progress.rowsLeftInStrip = input.format.rowsPerStrip ? input.format.rowsPerStrip : Eng_PageImage().height;
    const int64_t missingBefore = missingBytes();
    if (const int failure = Pg_ReadPageImage(Eng_PageImage(), input.format, progress, io)) return failure;
    const int64_t missing = missingBytes();
    if (progress.rowsLeftInStrip == 0) streamFlags |= StreamFlag::StripComplete;
    // The end counts only when this call brought no byte. If a call reads 1000 of 2980 bytes and
    // meets the end, it returns 1980; the next one reads nothing and finishes the page with the
    // rows it has.
    const bool hasEnded = missing == missingBefore && io.isEnd(io.context);
    // The count is capped at the largest int, so it stays positive and can't be taken for a
    // failure.
    if (missing > 0 && !hasEnded) return int(std::min<int64_t>(missing, std::numeric_limits<int>::max()));
    streamFlags |= StreamFlag::ImageComplete;
    return finishPageImage();
}

} // namespace

int D_SetPage(const PageSetup& setup) {
    return guardedCall(Api::SetPage, [&] { return setPage(setup); });
}

int D_ReadPageImage(const IoCallbacks& io, int& streamFlags) {
    if (Eng_GetState(State::Flags) & Engine::HasImage) return Result::ImageIsComplete;
    return guardedCall(Api::ReadPageImage, [&] {
        streamFlags = 0;
        Eng_SetFlags(Engine::ReadingImage);
        const int result = readPageImage(io, streamFlags);
        // The bitmap is gone after a failure, so reading can't be resumed; D_SetPage has to create
        // a new one.
        if (result < 0) {
            input = {};
            Eng_ReleasePageImage();
            Eng_ClearFlags(Engine::PageSet | Engine::ReadingImage);
        }
        return result;
    });
}
