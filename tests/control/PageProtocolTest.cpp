/*
 * Drives the engine through its control calls in the order a host makes them, and checks that
 * calls at the wrong time are refused and that a failed or stopped page does not spoil the next
 * one. The usual path is in runPage: session, page setup, image, region, preparation, recognition,
 * text, then the way back down. Image bytes come from a vector and text goes into a string,
 * through callbacks that keep a pointer to their source or sink. The engine's state is global, so
 * the fixture starts it before a test and shuts it down after; the tests outside the fixture do
 * their own starting and cleaning up.
 */
#include "control/EngineApi.h"
#include "engine/ApiGuard.h"
#include "engine/EngineResult.h"
#include "engine/EngineState.h"
#include "engine/ImagePools.h"
#include "engine/Interaction.h"
#include "engine/Memory.h"
#include "engine/ObjectTable.h"
#include "engine/PageImage.h"
#include "engine/Parameters.h"
#include "engine/Rulings.h"
#include "engine/RunControl.h"
#include "engine/StartupOptions.h"
#include "imaging/rects/Box.h"
#include "imaging/runs/RunListOperations.h"
#include "pipeline/PipelineHooks.h"
#include "pipeline/wholepage/PageLevels.h"
#include "tools/FailingMemory.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <string>
#include <vector>

namespace {

// The callbacks keep a pointer to this object, so it must stay in place for as long as they are
// used. The position survives between reads: a second D_ReadPageImage on the same source goes on
// where the first one stopped.
struct ByteSource {
    std::vector<uint8_t> bytes;
    size_t position = 0;

    IoCallbacks callbacks() {
        IoCallbacks io{};
        io.context = this;
        io.read = [](void* buffer, size_t size, size_t count, void* context) {
            auto& source = *static_cast<ByteSource*>(context);
            // Whole items are handed out, as fread does it: with 10 bytes left and items of 4
            // bytes, two items go out and 2 bytes stay behind. The size must not be zero.
            const size_t items = std::min(count, (source.bytes.size() - source.position) / size);
            std::copy_n(source.bytes.begin() + ptrdiff_t(source.position), items * size, static_cast<uint8_t*>(buffer));
            source.position += items * size;
            return items;
        };
        io.isEnd = [](void* context) {
            const auto& source = *static_cast<ByteSource*>(context);
            return int(source.position == source.bytes.size());
        };
        return io;
    }
};

// The sink appends to the caller's string through its address, so the string has to outlive the
// callbacks. It reports the full count as written and is not full at any time, so delivery cannot
// fail here.
IoCallbacks textSink(std::string& text) {
    IoCallbacks io{};
    io.context = &text;
    io.write = [](const void* data, size_t size, size_t count, void* context) {
        static_cast<std::string*>(context)->append(static_cast<const char*>(data), size * count);
        return count;
    };
    io.isFull = [](void*) { return 0; };
    return io;
}

// A width of 203 pixels needs 26 bytes, 25 full ones and 3 bits. The rows have 28, so two bytes of
// padding follow the pixels.
PageSetup smallPage() { return {.xDpi = 300, .yDpi = 300, .height = 100, .width = 203, .rowBytes = 28}; }

// The padding and the bits beyond the width are set as well, which lets a test see whether the
// engine clears them.
std::vector<uint8_t> blackRows(const PageSetup& setup) {
    return std::vector<uint8_t>(size_t(setup.rowBytes) * setup.height, 0xFF);
}

// Regions are described by rectangles in these tests, as wholePage does, so the outline form has
// to be chosen here: it can no longer be changed once a session runs.
int start() {
    const AttrEntry options[] = {{.id = int(StartupOption::OutlineForm), .value = OutlineForm::Rectangles}};
    return D_StartupIcr(options);
}

// The source holds the complete image, so a single read is enough. The stream flags are dropped.
int readImage(const PageSetup& setup) {
    ByteSource source{blackRows(setup)};
    int flags;
    return D_ReadPageImage(source.callbacks(), flags);
}

Outline wholePage(const PageSetup& setup) {
    Outline outline;
    outline.rects = {wholeOf(setup)};
    return outline;
}

// A black page may well yield no text, which counts as success here. Failures lie below Ok and
// pass through the minimum, while a positive result becomes Ok.
int deliverText() {
    std::string text;
    const int result = D_GetPageText(textSink(text), 1, 1);
    return result == Result::NoPageText ? Result::Ok : std::min(result, int(Result::Ok));
}

// The first failure of a whole page, as a host drives it. Ends what it began, with the whole engine when it must. The
// allocation of that number fails, counted from the start of the session.
int runPage(int failingAllocation = 0) {
    const PageSetup setup = smallPage();
    const Outline zone = wholePage(setup);
    ByteSource image{blackRows(setup)};
    const AttrEntry entries[] = {{.id = ObjectAttribute::CharSetSpec, .value = 1},
                                 {.id = ObjectAttribute::Class, .value = Select::Zone}};
    int streamFlags;
    // This comes after the buffers above are built and before the session starts, so the session's
    // own allocations are numbered from 1. Zero lets them all succeed.
    failAllocation(failingAllocation);
    int result = D_StartSession();
    Eng_SetFlags(Engine::HasLanguages); // no shapes are read here
    // Once a step has failed the later ones are skipped, so the first failure is what the caller
    // gets. The minimum turns positive returns, such as the handle from D_CreateRegion, into Ok;
    // otherwise a good handle would stop the page.
    const auto step = [&result](auto call) {
        if (!result) result = std::min(call(), int(Result::Ok));
    };
    step([&] { return D_SetPage(setup); });
    step([&] { return D_ReadPageImage(image.callbacks(), streamFlags); });
    step([&] { return D_CreateRegion(Select::NewHandle, entries, &zone); });
    step([] { return D_PrepareRecognize(ReadingMode::ByResolution); });
    step([] { return D_Recognize(); });
    step([] { return D_PreparePageText(); });
    step([] { return deliverText(); });
    step([] { return D_DeleteRegions(allRegions); });
    // After such a failure the engine is shut down as a whole, and the caller has to start it
    // again before the next page. In the other case page and session must still end with Ok,
    // whichever step failed.
    if (Eng_GetState(State::Flags) & Engine::Failed) {
        D_ShutdownIcr();
        return result;
    }
    EXPECT_EQ(D_EndPage(), Result::Ok);
    EXPECT_EQ(D_EndSession(), Result::Ok);
    return result;
}

// A failed assertion in SetUp keeps the test body from running. TearDown shuts down whatever the
// test left open, so tests may stop in the middle of a page.
class EnginePages : public testing::Test {
protected:
    void SetUp() override { ASSERT_EQ(start(), Result::Ok); }
    void TearDown() override { D_ShutdownIcr(); }
};

TEST_F(EnginePages, OrdinaryPagesAreNeverRefusedAndLeaveNothing) {
    const int refusedBefore = Eng_RefusedCalls();
    // The first page may leave memory that the engine keeps for later ones. It is therefore run
    // before the count is taken, and the next twenty pages must come back to exactly that count.
    ASSERT_EQ(runPage(), Result::Ok);
    const int living = Mem_LiveCountOfKind(0xFFFF);
    for (int page = 0; page < 20; page++) {
        ASSERT_EQ(runPage(), Result::Ok);
        EXPECT_EQ(Mem_LiveCountOfKind(Lifetime::Recognition), 0);
        for (int level = ImageLevel::Acquisition; level <= ImageLevel::Recognition; level++)
            EXPECT_EQ(Mem_LiveCountOfLevel(level), 0);
        EXPECT_EQ(Mem_LiveCountOfKind(0xFFFF), living);
    }
    EXPECT_EQ(Eng_RefusedCalls(), refusedBefore);
}

TEST_F(EnginePages, TheImageArrivesInPiecesAndInWiderRows) {
    PageSetup setup = smallPage();
    setup.rowBytes = 40;
    const std::vector<uint8_t> rows = blackRows(setup);
    D_StartSession();
    ASSERT_EQ(D_SetPage(setup), Result::Ok);
    int flags;
    // The image has 100 rows of 40 bytes, 4000 in all. The first 1010 bytes are 25 rows and 10
    // bytes of the next, so the engine has to resume in the middle of a row.
    ByteSource first{{rows.begin(), rows.begin() + 1010}}, rest{{rows.begin() + 1010, rows.end()}};
    // A positive result is the number of bytes still to come, here 2990. It is no failure, and the
    // flag for a complete image stays unset.
    EXPECT_EQ(D_ReadPageImage(first.callbacks(), flags), 4000 - 1010);
    EXPECT_EQ(flags, 0);
    EXPECT_EQ(D_ReadPageImage(rest.callbacks(), flags), Result::Ok);
    EXPECT_TRUE(flags & StreamFlag::ImageComplete);
    EXPECT_EQ(D_ReadPageImage(rest.callbacks(), flags), Result::ImageIsComplete);
    const Bitmap& image = Eng_PageImage();
    for (int y = 0; y < setup.height; y++) {
        // The 203 pixels fill 25 bytes and the top 3 bits of the next, which makes 0xE0. The
        // source had 0xFF there and in the padding, so the engine must have masked the row.
        ASSERT_EQ(std::count(image.row(y), image.row(y) + 25, 0xFF), 25);
        ASSERT_EQ(image.row(y)[25], 0xE0) << "bits beyond the width stay blank";
        ASSERT_EQ(image.row(y)[26], 0);
    }
}

TEST_F(EnginePages, AStreamThatEndsEarlyGivesAShorterPage) {
    const PageSetup setup = smallPage();
    // Ten rows of 28 bytes and 5 bytes of the eleventh.
    ByteSource source{std::vector<uint8_t>(size_t(setup.rowBytes) * 10 + 5, 0xFF)};
    D_StartSession();
    D_SetPage(setup);
    int flags;
    EXPECT_GT(D_ReadPageImage(source.callbacks(), flags), 0);
    // The source has nothing more to give, so this second read closes the page at the rows that
    // came whole. The 5 odd bytes are wiped, which is why row 10 starts with 0.
    EXPECT_EQ(D_ReadPageImage(source.callbacks(), flags), Result::Ok);
    EXPECT_EQ(Eng_Page().height, 10);
    EXPECT_EQ(Eng_PageImage().row(10)[0], 0);
    EXPECT_EQ(D_EndPage(), Result::Ok);

    PageSetup upwards = setup;
    // The lowest row comes first now, so the ten rows that arrive belong to the bottom of a page
    // of 100. When the page is shortened they must move up to row 0, or the page would show blank
    // rows.
    upwards.kind = ImageKind::RowsUpwards;
    D_SetPage(upwards);
    ByteSource lowestRows{std::vector<uint8_t>(size_t(setup.rowBytes) * 10, 0xFF)};
    D_ReadPageImage(lowestRows.callbacks(), flags);
    EXPECT_EQ(D_ReadPageImage(lowestRows.callbacks(), flags), Result::Ok);
    EXPECT_EQ(Eng_Page().height, 10);
    EXPECT_EQ(Eng_PageImage().row(0)[0], 0xFF) << "the rows that came";
    EXPECT_EQ(D_EndPage(), Result::Ok);

    D_SetPage(setup);
    ByteSource empty;
    // A source without a single byte is refused at the first read. The page is given up with it,
    // so D_SetPage works again without a D_EndPage between.
    EXPECT_EQ(D_ReadPageImage(empty.callbacks(), flags), Result::ImageIsEmpty);
    EXPECT_EQ(D_SetPage(setup), Result::Ok) << "the page can be set up again";
}

TEST_F(EnginePages, UnsoundPagesAreRefused) {
    D_StartSession();
    // Each entry spoils one field of an otherwise sound page, so the refusal can come from that
    // field alone. For the short rows, 203 / 8 - 1 gives 24 bytes, room for 192 pixels.
    const std::pair<const char*, void (*)(PageSetup&)> changes[] = {
        {"no width", [](PageSetup& s) { s.width = 0; }},
        {"too high", [](PageSetup& s) { s.height = 32001; }},
        {"no resolution", [](PageSetup& s) { s.yDpi = 0; }},
        {"absurd resolution", [](PageSetup& s) { s.xDpi = 65536; }},
        {"rows too short", [](PageSetup& s) { s.rowBytes = s.width / 8 - 1; }},
        {"part of a page", [](PageSetup& s) { s.xOffset = 1; }},
        {"unknown kind", [](PageSetup& s) { s.kind = 14; }},
    };
    for (auto [what, change] : changes) {
        PageSetup setup = smallPage();
        change(setup);
        EXPECT_EQ(D_SetPage(setup), Result::BadArgument) << what;
    }
}

TEST_F(EnginePages, AStopEndsTheRunAndTheNextPageIsWhole) {
    const PageSetup setup = smallPage();
    D_StartSession();
    Eng_SetFlags(Engine::HasLanguages);
    D_SetPage(setup);
    readImage(setup);
    // There is nothing to stop yet. From D_PrepareRecognize on a stop is accepted, even before
    // recognition runs, and D_Recognize then returns Cancelled.
    EXPECT_EQ(D_Interrupt(), Result::NotNow);
    ASSERT_EQ(D_PrepareRecognize(ReadingMode::ByResolution), Result::Ok);
    EXPECT_EQ(D_Interrupt(), Result::Ok);
    EXPECT_EQ(D_Recognize(), Result::Cancelled);
    EXPECT_EQ(D_EndPage(), Result::Ok);
    EXPECT_EQ(D_EndSession(), Result::Ok);
    EXPECT_EQ(runPage(), Result::Ok);
}

// With its image.
void beginPage() {
    // The results are not checked, because a caller may have begun the session already, as the
    // next test does.
    D_StartSession();
    Eng_SetFlags(Engine::HasLanguages);
    D_SetPage(smallPage());
    readImage(smallPage());
}

TEST_F(EnginePages, ARunOverTheImageComesBeforeRecognition) {
    D_StartSession();
    EXPECT_EQ(D_ProcessPageImage(RunFlag::Invert), Result::NotNow) << "no image yet";
    beginPage();
    ASSERT_EQ(D_ProcessPageImage(RunFlag::Invert), Result::Ok);
    EXPECT_EQ(Eng_PageImage().row(0)[0], 0) << "it was black";
    EXPECT_EQ(D_PrepareRecognize(ReadingMode::ByResolution), Result::Ok);
    // The second inversion makes the page black again after recognition was prepared. The
    // preparation must hold although the image changed under it.
    EXPECT_EQ(D_ProcessPageImage(RunFlag::Invert), Result::Ok) << "the image may still change";
    EXPECT_EQ(D_Recognize(), Result::Ok);
}

TEST_F(EnginePages, AStopLeavesARunOverTheImage) {
    // They are static so that a hook without captures can reach them. stopAt is 0 during the first
    // run while reports counts from 1, so that run is merely counted and not stopped.
    static int reports, stopAt;
    beginPage();
    Eng_SetInteractionHook([](Interaction) {
        if (++reports == stopAt) {
            EXPECT_EQ(D_Interrupt(), Result::Ok);
        }
    });
    ASSERT_EQ(D_ProcessPageImage(RunFlag::MeasureSkew), Result::Ok);
    const int allReports = reports;
    ASSERT_GT(allReports, 1);
    // The run is repeated with a stop at the first report, then at the second, up to the last one.
    // The count must go back to 0 before each run, or no report would match stopAt.
    for (stopAt = 1; stopAt <= allReports; stopAt++) {
        reports = 0;
        EXPECT_EQ(D_ProcessPageImage(RunFlag::MeasureSkew), Result::Cancelled) << "at report " << stopAt;
    }
    Eng_SetInteractionHook(nullptr);
    // With no run under way the stop is refused, so it cannot linger and cancel the next one.
    EXPECT_EQ(D_Interrupt(), Result::NotNow);
    EXPECT_EQ(D_ProcessPageImage(RunFlag::MeasureSkew), Result::Ok);
    EXPECT_EQ(D_PrepareRecognize(ReadingMode::ByResolution), Result::Ok);
    EXPECT_EQ(D_Recognize(), Result::Ok) << "the stop is forgotten";
}

TEST_F(EnginePages, APageWithoutZonesGetsOneOverAllOfIt) {
    const PageSetup setup = smallPage();
    D_StartSession();
    Eng_SetFlags(Engine::HasLanguages);
    D_SetPage(setup);
    readImage(setup);
    D_PrepareRecognize(ReadingMode::ByResolution);
    ASSERT_EQ(D_Recognize(), Result::Ok);
    ASSERT_EQ(Obj_CountOfClass(Select::Zone), 1);
    // Recognition made this zone itself, and it took handle 1 as the first object. The edges of a
    // box are inclusive: 203 columns by 100 rows end at 202 and 99.
    const Box box = Obj_At(1)->outline.box;
    EXPECT_EQ((std::vector{box.left, box.top, box.right, box.bottom}), (std::vector{0, 0, 202, 99}));
}

TEST_F(EnginePages, ShutdownInTheMiddleOfAPageEndsEverything) {
    D_StartSession();
    D_SetPage(smallPage());
    // The result tells that a session was open, but the shutdown is carried out all the same: no
    // memory is left and a new start succeeds.
    EXPECT_EQ(D_ShutdownIcr(), Result::NotNow) << "it was not idle";
    EXPECT_EQ(Mem_LiveCountOfKind(0xFFFF), 0);
    ASSERT_EQ(start(), Result::Ok);
    EXPECT_EQ(runPage(), Result::Ok);
}

TEST_F(EnginePages, TextFormatsHaveTheirTimes) {
    std::string text;
    const IoCallbacks io = textSink(text);
    EXPECT_EQ(D_GetPageText(io, 1, 1), Result::NotNow) << "no session";
    D_StartSession();
    EXPECT_EQ(D_GetPageText(io, 1, 1), Result::NotNow) << "not prepared";
    D_PreparePageText();
    EXPECT_EQ(D_GetPageText(io, 2, 1), Result::BadArgument);
    EXPECT_EQ(D_GetPageText(io, 111, 1), Result::BadArgument);
    EXPECT_EQ(D_GetPageText(io, 3, 1), Result::BadArgument) << "prepared already";
}

TEST_F(EnginePages, SettingsAreLockedWhileTheyMatter) {
    const AttrEntry outlineForm{.id = int(StartupOption::OutlineForm), .value = OutlineForm::Corners},
        mode{.id = int(Param::Mode), .value = ReadingMode::ByResolution};
    D_StartSession();
    // Startup options are locked as soon as a session runs. Parameters stay open longer, until
    // recognition is prepared.
    EXPECT_EQ(Eng_SetStartupOption(outlineForm), Result::NotNow);
    EXPECT_EQ(D_SetParameters({&mode, 1}), Result::Ok);
    D_SetPage(smallPage());
    readImage(smallPage());
    D_PrepareRecognize(ReadingMode::ByResolution);
    EXPECT_EQ(D_SetParameters({&mode, 1}), Result::NotNow);
    // ByResolution was asked for, but once recognition is prepared the parameter holds the mode
    // that was settled on, Ordinary for this page of 300 dpi.
    EXPECT_EQ(Eng_GetParam(Param::Mode), ReadingMode::Ordinary);
    const AttrEntry unknown{.id = 999};
    // Parameters are locked at this point, yet the unknown id is what gets reported, so ids are
    // checked before the lock.
    EXPECT_EQ(D_SetParameters({&unknown, 1}), Result::UnknownAttribute);
}

TEST_F(EnginePages, CallersCreateOnlyWhatTheyMay) {
    D_StartSession();
    const AttrEntry internalType{.id = ObjectAttribute::Type, .value = ObjectType::TextZone},
        rawImage{.id = ObjectAttribute::ImageCoding, .value = 2};
    EXPECT_EQ(D_CreateRegion(Select::NewHandle, {&internalType, 1}, nullptr), Result::BadArgument);
    EXPECT_EQ(D_CreateRegion(Select::NewHandle, {&rawImage, 1}, nullptr), Result::BadArgument);
    EXPECT_EQ(D_DeleteRegions(0), Result::NoObject);
    const int handle = D_CreateRegion(Select::NewHandle, {}, nullptr);
    // The engine's own setter may do what D_CreateRegion refuses, and so it gives the region a
    // type that callers may not delete.
    Obj_SetAttr(handle, ObjectAttribute::Type, ObjectType::Chained);
    EXPECT_EQ(D_DeleteRegions(handle), Result::ObjectStays);
}

// A region may have a grey image at half, a quarter or an eighth of the page's resolution.
TEST_F(EnginePages, ReducedImagesOfRegionsFitThePage) {
    D_StartSession();
    ASSERT_EQ(D_SetPage(smallPage()), Result::Ok);
    // At 300 dpi, 150 is a half and 75 a quarter. Both axes need the same reduction, so 150 by 75
    // fails, and so does 100, a third. The last case is sound in resolution and fails by its depth
    // of 8.
    const struct {
        int depth, xDpi, yDpi;
        bool isSound;
    } cases[] = {
        {4, 150, 150, true}, {4, 75, 75, true}, {4, 150, 75, false}, {4, 100, 100, false}, {8, 150, 150, false}};
    for (const auto& [depth, xDpi, yDpi, isSound] : cases) {
        const AttrEntry image[] = {{.id = ObjectAttribute::ImageDepth, .value = depth},
                                   {.id = ObjectAttribute::ImageCoding, .value = 8},
                                   {.id = ObjectAttribute::ImageXDpi, .value = xDpi},
                                   {.id = ObjectAttribute::ImageYDpi, .value = yDpi}};
        EXPECT_EQ(D_CreateRegion(Select::NewHandle, image, nullptr) > 0, isSound) << depth << ", " << xDpi;
    }
}

// A start that fails must leave the engine as if it had not been tried, or the later start would
// be answered with NotNow, as the one on a running engine is.
TEST(EngineStart, AFailedStartCanBeRepeated) {
    const AttrEntry tooSmall{.id = int(StartupOption::MemoryBudget), .value = 60000};
    EXPECT_EQ(D_StartupIcr({&tooSmall, 1}), Result::NoMemory);
    const AttrEntry unknown{.id = 77};
    EXPECT_EQ(D_StartupIcr({&unknown, 1}), Result::UnknownAttribute);
    EXPECT_EQ(start(), Result::Ok);
    EXPECT_EQ(start(), Result::NotNow);
    EXPECT_EQ(D_ShutdownIcr(), Result::Ok);
}

TEST(EngineMemory, EveryAllocationOfAPageMayFail) {
    ASSERT_EQ(start(), Result::Ok);
    ASSERT_EQ(runPage(), Result::Ok);
    // The allocations are counted on a second page, because the first may make some that are kept.
    // The pages that fail below also follow a complete page, so their numbering matches this
    // count.
    ASSERT_EQ(runPage(), Result::Ok);
    const int allocations = allocationsSince();
    for (int number = 1; number <= allocations; number++) {
        EXPECT_EQ(runPage(number), Result::NoMemory) << "allocation " << number;
        failAllocation(0);
        // runPage shuts the engine down after a failure that ruined it, and then it has to be
        // started again. If it is still running, start must not be called, since that would give
        // NotNow.
        const bool isStarted = Eng_GetState(State::Flags) & Engine::Ready;
        ASSERT_EQ(isStarted ? int(Result::Ok) : start(), Result::Ok);
        ASSERT_EQ(runPage(), Result::Ok) << "after allocation " << number;
    }
    D_ShutdownIcr();
}

TEST(EngineMemory, EveryAllocationOfTheStartMayFail) {
    int result = Result::NoMemory;
    // How many allocations a start makes is not known beforehand, so the number rises until none
    // is hit. If there were 12, numbers 1 to 12 would give NoMemory and 13 would succeed and end
    // the loop.
    for (int number = 1; result; number++) {
        failAllocation(number);
        result = start();
        failAllocation(0);
        ASSERT_TRUE(result == Result::Ok || result == Result::NoMemory) << "allocation " << number;
    }
    EXPECT_EQ(runPage(), Result::Ok);
    D_ShutdownIcr();
}

TEST(HalfTurn, TakesRulingsAndObjectsAlong) {
    const auto sides = [](const Box& box) { return std::vector{box.left, box.top, box.right, box.bottom}; };
    Eng_EditPage().width = 1000;
    Eng_EditPage().height = 2000;
    Eng_AddHorizontalRuling(10, 110, 50, 3);
    Eng_FlipRulings();
    // A half turn takes x to width - 1 - x and y to height - 1 - y, and left and right change
    // places: 999 - 110 = 889, 999 - 10 = 989, 1999 - 50 = 1949.
    EXPECT_EQ(sides(Eng_GetHorizontalRulings()[0].box), (std::vector{889, 1949, 989, 1949}));

    Outline outline;
    outline.rects = {{.left = 10, .top = 20, .right = 30, .bottom = 40},
                     {.left = 5, .top = 41, .right = 12, .bottom = 60}};
    const int handle = Obj_SetAttrs(Select::NewHandle, {}, &outline);
    Obj_At(handle)->outline.corners = {{10, 20}};
    Obj_At(handle)->runSet =
        std::make_shared<RunList>(Rect_NewRunList({{.left = 10, .top = 5, .right = 30, .bottom = 9}}));
    // Runs count their rows in the reduced map. A shift of 2 makes 500 rows of 2000, so the last
    // row, 9, becomes the first at 499 - 9 = 490. Columns are not reduced: 999 - 30 = 969.
    Pg_LabelMap().yShift = 2;
    Obj_RotateBoxes180();
    Pg_LabelMap().yShift = 0;
    EXPECT_EQ(Obj_At(handle)->runSet->firstRow, 490);
    EXPECT_EQ(Obj_At(handle)->runSet->runs[0].first, 969);
    const Outline& turned = Obj_At(handle)->outline;
    // The box around both rectangles was 5, 20 to 30, 60 and turns as one: 999 - 30, 1999 - 60,
    // 999 - 5 and 1999 - 20.
    EXPECT_EQ(sides(turned.box), (std::vector{969, 1939, 994, 1979}));
    EXPECT_EQ(sides(turned.rects[0]), (std::vector{987, 1939, 994, 1958})); // the lower one is the upper one now
    EXPECT_EQ(std::pair(turned.corners[0].x, turned.corners[0].y), std::pair(989, 1979));
    // Objects, rulings and the page image are global and no shutdown follows here, so the test
    // clears them for the next one.
    Obj_Delete(handle);
    Eng_FreeRulings();
    Eng_ReleasePageImage();
}

TEST(Rulings, KnowTheBand) {
    Eng_SetBandTop(100);
    // A box that ends at 60 lies wholly above the band's top at 100. The next one runs from 90 to
    // 150 and reaches into the band, which is enough to count as inside.
    EXPECT_TRUE(Eng_IsOutsideBand({.left = 0, .top = 20, .right = 10, .bottom = 60}));
    EXPECT_FALSE(Eng_IsOutsideBand({.left = 0, .top = 90, .right = 10, .bottom = 150}));
    Eng_ResetBand();
}

} // namespace
