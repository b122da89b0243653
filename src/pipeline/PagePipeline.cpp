/*
 * Takes the page image through one pass that leaves rulings and regions with the page.
 * Pg_RunPagePipeline makes the settings and a PagePass, whose run() calls the steps in a fixed
 * order, because they share PassImages and take ink from its large image: pictures go first, then
 * rulings, and text is sought in what remains. A page of plain print alone goes from onlyPrint
 * straight to finishPlainPage. needsOtherPass can end a pass before any rulings are recorded or
 * regions made. The result is 0 unless makeRegions returns a failure.
 */
#include "engine/EngineState.h"
#include "engine/ImagePools.h"
#include "engine/ObjectTable.h"
#include "engine/PageImage.h"
#include "engine/Parameters.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/rects/BoxSize.h"
#include "pipeline/PageTests.h"
#include "pipeline/PassFlags.h"
#include "pipeline/PassImages.h"
#include "pipeline/PipelineHooks.h"
#include "pipeline/lightprint/DarkGround.h"
#include "pipeline/lightprint/InvertedAreas.h"
#include "pipeline/outlines/OutlinePainting.h"
#include "pipeline/pictures/FixedPageObjects.h"
#include "pipeline/pictures/LinesInPictures.h"
#include "pipeline/pictures/Music.h"
#include "pipeline/pictures/PictureCandidates.h"
#include "pipeline/pictures/PictureMask.h"
#include "pipeline/pictures/Signatures.h"
#include "pipeline/regions/ObjectPainting.h"
#include "pipeline/regions/RegionMasks.h"
#include "pipeline/regions/RegionObjects.h"
#include "pipeline/regions/RegionSearch.h"
#include "pipeline/rulings/BarCodes.h"
#include "pipeline/rulings/RulingRecording.h"
#include "pipeline/tables/RuledCells.h"
#include "pipeline/wholepage/PlainPrint.h"
#include "pipeline/wholepage/RunClass.h"

#include <utility>

namespace {

// One pass over the page image, from its reduction to the objects that stay with the page.
struct PagePass {
    const uint32_t flags;
    const PassSteps steps;
    const PassSettings& settings;
    // Initialized from flags, so it has to be declared after it.
    const bool findsRegions = flags & RunFlag::FindRegions;
    PassImages images = {};
    Bitmap ink = {};             // the page at the middle scale, where something may be light on dark
    Bitmap inkWithPictures = {}; // at the large scale
    // The staves and bar codes are found at the start of run() and kept until finishPage makes
    // pictures of them.
    RectList staves = {}, barCodes = {}, rulingRects = {};

    int run() {
        if (findsRegions) Pg_PaintMarkedZones();
        // Music and bar codes are sought in the full page image before it is reduced, so that any
        // change made there shows at the smaller scales, too.
        if (findsRegions) staves = takeMusic(Eng_PageImage());
        if (findsRegions) barCodes = takeBarCodes(Eng_PageImage());
        images.page = Pg_ReducePage(settings);
        Eng_CheckCancelWithPoll();
        findInvertedAreas();
        if (const std::optional<PlainPrint> print = onlyPrint()) return finishPlainPage(*print);
        if (findsRegions) cutLinesFromPen(Eng_PageImage());
        if (flags == RunFlag::SearchInverted && steps == PassSteps::All && !images.inverted) return 0;
        findPictures();
        Eng_CheckCancel();
        findRulings();
        Eng_CheckCancelWithPoll();
        // Not a failure, hence 0: the caller learns of the turn from the stored orientation, or of
        // the other pass from needsRerun.
        if (needsOtherPass()) return 0;
        makePageObjects();
        Eng_CheckCancel();
        recordRulings();
        measurePrint();
        findText();
        Eng_CheckCancelWithPoll();
        return finishPage();
    }

    // Known when it is all that this pass looks for and there is nothing else on the page.
    std::optional<PlainPrint> onlyPrint() const {
        // All three of these flags must be set, and beside them only those in printTests may be.
        // With TopBand added, for example, the page takes the long way. An orientation test skips
        // these conditions but accepts only print that is upright.
        constexpr uint32_t regions = RunFlag::FindRegions | RunFlag::FindDrawings | RunFlag::SearchInverted;
        constexpr uint32_t printTests = RunFlag::Measure | PassFlag::FaxLine;
        const bool isOrientationTest = steps == PassSteps::OrientationTest;
        const bool hasLightPrint = images.inverted && !Bm_IsEmpty(images.inverted);
        const bool findsMore = (flags & ~printTests) != regions || !Obj_Handles(Select::Any).empty() || hasLightPrint;
        if (findsMore && !isOrientationTest) return std::nullopt;
        const std::optional<PlainPrint> print = findPlainPrint(images.page.large, settings);
        return print && (print->isUpright || !isOrientationTest) ? print : std::nullopt;
    }

    // The lines are one region.
    int finishPlainPage(const PlainPrint& print) {
        if (steps == PassSteps::OrientationTest) {
            Pg_StoreOrientation(PageOrientation::Upright);
            return 0;
        }
        // The steps that make these masks are skipped on this way, but needsOtherPass and
        // finishPage read them, so blank ones stand in at the middle scale.
        for (Bitmap* mask :
             {&images.text, &images.headlines, &images.pictures, &images.rulings.horizontal, &images.rulings.vertical})
            *mask = Pg_CreateLevelBitmap(1);
        if (needsOtherPass()) return 0;
        Pg_PaintRectList({grownBy(print.box, 2)}, images.text, fromLarge);
        images.isOneBlock = true;
        return finishPage();
    }

    void findInvertedAreas() {
        const bool hasMarked = Pg_CountObjects(Pg_IsMarkedObject), hasSearched = Pg_CountObjects(Pg_IsMarked2Zone);
        if (findsRegions) Pg_CreateReducedPageImage();
        // makePageObjects needs this image when there is light print but no search for regions.
        // Light print is then looked for only if hasSearched, so the image has been made by that
        // time.
        if (hasMarked || hasSearched || findsRegions) ink = halved(images.page.large);
        if (hasMarked) Pg_BuildObjectMaskImage(ink);
        if (!(flags & RunFlag::SearchInverted) || !(findsRegions || hasSearched)) return;
        images.inverted = Pg_HalfScaleAnalysis(images.page, ink, settings);
        if (images.inverted) Pg_FilterReducedImage(images.inverted);
    }

    void findPictures() {
        images.pictures = Pg_SegmentPageMasks(images.page.dense, images.page.printed, settings, !findsRegions);
        if (images.pictures) {
            if (findsRegions) Pg_CombineReducedMasks(images.pictures, images.page.large);
            takeLines(images.pictures, images.lines, settings);
        } else {
            images.pictures = Pg_CreateLevelBitmap(1);
        }
        // The painting has to stay on the left of the "or": on the right it would be skipped
        // whenever the mask already holds ink.
        images.hasPictures = Pg_PaintType14Regions(images.pictures) || !Bm_IsEmpty(images.pictures);
        if (!images.hasPictures) return;
        // Copied before the pictures are removed, since makePageObjects gives back from it the ink
        // of components that prove to be text. The mask is doubled because the large scale is
        // twice the middle one.
        inkWithPictures = copyOf(images.page.large);
        remove(images.page.large, doubled(images.pictures));
    }

    void findRulings() {
        images.rulings = Pg_MaskReductionStep(images.page.large, settings, findsRegions);
        Pg_ApplyMarkedObjectsToMasks();
        if (images.hasPictures) {
            // Rulings that lie wholly in or close around pictures become part of them. The
            // pictures grow by this, so they are removed from the large image a second time.
            Pg_RefineMaskPair(images.pictures, images.rulings);
            remove(images.page.large, doubled(images.pictures));
        }
        if (!Bm_IsEmpty(images.rulings.horizontal)) takeTextOffRulings(images.rulings.horizontal, settings.shifts);
        if (!Bm_IsEmpty(images.rulings.vertical) || !Bm_IsEmpty(images.rulings.horizontal))
            rulingRects = Pg_ConfirmVerticalRulings(images.rulings, images.page.large, settings);
        const Bitmap all = united(images.rulings.vertical, images.rulings.horizontal);
        remove(images.page.large, doubled(all));
        if (findsRegions) images.rulings.ink = inkOfRulings(all);
    }

    // What is to be read light on dark holds no rulings.
    void Pg_ApplyMarkedObjectsToMasks() {
        const Bitmap marked = Pg_PaintObjectsWhere(Pg_IsMarkedObject);
        remove(images.rulings.vertical, marked);
        remove(images.rulings.horizontal, marked);
    }

    // True ends the pass. A page that is turned needs no further question, and an orientation test
    // stops here whatever it finds. An upright page goes on to the test for dotted letters, which
    // is made only with Measure and is the only one to ask for a rerun.
    bool needsOtherPass() {
        constexpr uint32_t orientationSteps = RunFlag::TestOrientation | RunFlag::CorrectOrientation;
        if (flags & orientationSteps || steps == PassSteps::OrientationTest) {
            const bool isTurned = Pg_TestOrientation(images.page.large);
            if (isTurned || steps == PassSteps::OrientationTest) return true;
        }
        if (!(flags & RunFlag::Measure) || !Pg_ComponentStatistics(images.pictures)) return false;
        Eng_RunControl().needsRerun = true;
        return true;
    }

    void makePageObjects() {
        Pg_RecreatePageObject2501(images.rulings, rulingRects, settings.shifts);
        if (images.inverted && !findsRegions) Pg_PaintPageAndMask(images.inverted, ink, settings);
        if (findsRegions) Pg_ClassifyComponents(images, settings);
        const bool findsDrawings = flags & RunFlag::FindDrawings;
        const WhiteGround ground = Pg_WhiteRunLevels(images.rulings, settings, findsDrawings);
        // The analysis runs even if hasPictures is already true, as "|=" does not skip its right
        // side.
        if (findsDrawings) images.hasPictures |= Pg_AnalyseMaskComponents(images, ground, settings);
        Pg_CreateSpecialObjects(inverted(ground.areas), images.pictures, settings.shifts);
        if (images.solidText) remove(images.pictures, images.solidText);
        if (!images.printInPictures) return;
        remove(images.pictures, images.printInPictures);
        // findPictures took this ink off the large image together with the pictures. Only what
        // lies under the mask of print comes back, in time for findText to read it.
        add(images.page.large, common(inkWithPictures, doubled(images.printInPictures)));
    }

    // Very many rulings are the pattern of a drawing or a form: their crossings belong to the pictures.
    void recordRulings() {
        constexpr int mostRulings = 50;
        // The count is of components in both masks: 50 rulings are left as they are, 51 have their
        // crossings taken.
        if (Pg_RecordRulings(images.rulings, settings.shifts) <= mostRulings) return;
        Bitmap crossings = takeCrossings(images.rulings, images.page.large);
        // The masks have changed. Recording again replaces the first set, because Pg_RecordRulings
        // begins by freeing the rulings.
        Pg_RecordRulings(images.rulings, settings.shifts);
        // Has to come before the crossings are moved into drawings, which leaves nothing here to
        // add.
        add(images.pictures, crossings);
        if (images.drawings)
            add(images.drawings, crossings);
        else
            images.drawings = std::move(crossings);
    }

    // A band that was asked for ends the matter: such a pass does not change isPoorPrint.
    void measurePrint() {
        const bool isAsked = flags & RunFlag::TopBand;
        constexpr uint32_t mayLowerQuality = RunFlag::PageMeasure | PassFlag::MayLowerQuality;
        if (isAsked || flags & (RunFlag::PageMeasure | PassFlag::FaxLine)) Pg_FindTopBand(images, isAsked);
        if (isAsked || !(flags & mayLowerQuality) || readsPoorPrint()) return;
        // Called only if the resolution is not low, which settles the question without measuring.
        // Ragged or unknown edges leave the quality as it is.
        const auto edges = [&] { return Pg_ComputePageMeasure(images.pictures, images.page.large); };
        if (Eng_IsLowResolution() || edges() == PrintEdges::Smooth) Eng_EditPage().isPoorPrint = true;
    }

    // Without a search for regions only the last step runs; it copes with a missing text mask.
    void findText() {
        if (findsRegions) {
            Bitmap middle = halved(printNearLetters(images.page.large, settings));
            Pg_RefineWorkMasks(middle, images.rulings, settings);
            // Filled only where there are drawings; otherwise the picture mask itself is used
            // below and no copy is made.
            Bitmap otherPictures = images.drawings ? without(images.pictures, images.drawings) : Bitmap();
            if (images.hasPictures)
                Pg_HalfScaleMasks(images.drawings ? otherPictures : images.pictures, middle, settings);
            Pg_RunHistogramSegmentation(middle, images, settings);
            joinWordsOfSongs(images, staves);
            partLineNumbers(images, settings);
            partCaption(images, settings);
        }
        if (images.hasPictures) Pg_MaskPairStep(images.pictures, images.rulings, images.text, settings);
    }

    int finishPage() {
        Pg_ClassifyRunHistogram(Eng_PageImage(), images.pictures, settings.shifts, flags & PassFlag::DropPictureInk);
        // Passes that needsOtherPass ends do not get here and leave this unset.
        Eng_RunControl().mayReusePage = true;
        if (findsRegions) {
            const int result = makeRegions(images, flags);
            // makeRegions replaces the zones, so these pictures are made after it. They are made
            // even if it fails, and its result is still the one returned.
            makePicturesOf(staves);
            makePicturesOf(barCodes);
            return result;
        }
        if (flags & PassFlag::MeasureRegions) measureRegions(images.page.large);
        return 0;
    }
};

// Made at the engine's image level, because the copy becomes the page image once the pass is over.
Bitmap copyOfPage() {
    const ImageLevelScope level(ImageLevel::Engine);
    return copyOf(Eng_PageImage());
}

} // namespace

int Pg_RunPagePipeline(uint32_t flags, PassSteps steps) {
    const bool hasMarks = Pg_CountObjects(Pg_IsMarkedObject) || Pg_CountObjects(Pg_IsMarked2Zone);
    // With no marked object or zone, a search for light print alone has nothing to do, and the
    // page is not even reduced.
    if (flags == RunFlag::SearchInverted && steps == PassSteps::All && !hasMarks) return 0;
    PassSettings settings = Pg_SetResolutionParams(flags);
    if (steps == PassSteps::OrientationTest) settings.speckElement = nullptr; // the page image stays as it is
    // The pass holds the settings by reference, so they must outlive it and be complete by now.
    PagePass pass{flags, steps, settings};
    if (flags != RunFlag::Measure) return pass.run();
    Bitmap page = copyOfPage(); // small dots of letters pass for specks
    const int status = pass.run();
    // Put back whatever the status, so that a pass that only measures leaves the page image as it
    // was.
    Eng_SetPageImage(std::move(page));
    return status;
}
