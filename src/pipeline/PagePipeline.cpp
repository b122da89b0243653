#include "engine/control/Interaction.h"
#include "engine/control/PageImage.h"
#include "imaging/BitmapOperations.h"
#include "imaging/ImageSteps.h"
#include "pipeline/FixedPageObjects.h"
#include "pipeline/ObjectPainting.h"
#include "pipeline/PageReduction.h"
#include "pipeline/PassFlags.h"
#include "pipeline/PictureCandidates.h"
#include "pipeline/PictureMask.h"
#include "pipeline/PictureShaping.h"
#include "pipeline/PipelineHooks.h"
#include "pipeline/RulingRecording.h"
#include "pipeline/RunClass.h"

namespace {

// One pass over the page image, from its reduction to the objects that stay with the page.
class PagePass {
public:
    PagePass(uint32_t flags, const PassSettings& settings) : flags(flags), settings(settings) {}

    int run() {
        reduced = Pg_ReducePage(settings);
        Eng_CheckCancelWithPoll();
        findPictures();
        findRulings();
        Eng_CheckCancelWithPoll();
        makePageObjects();
        recordRulings();
        Eng_CheckCancelWithPoll();
        if (hasPictures) Pg_MaskPairStep(pictures, rulings, {}, settings);
        Pg_ClassifyRunHistogram(Eng_PageImage(), pictures, settings.shifts, flags & PassFlag::DropPictureInk);
        Eng_SetPageReuse();
        return 0;
    }

private:
    void findPictures() {
        pictures = Pg_SegmentPageMasks(reduced.dense, reduced.printed, settings, !(flags & RunFlag::FindRegions));
        hasPictures = bool(pictures);
        if (!pictures) pictures = Pg_CreateLevelBitmap(1);
        if (hasPictures) remove(reduced.large, doubled(pictures));
    }

    void findRulings() {
        rulings = Pg_MaskReductionStep(reduced.large, settings);
        Pg_ApplyMarkedObjectsToMasks();
        if (hasPictures) {
            Pg_RefineMaskPair(pictures, rulings);
            remove(reduced.large, doubled(pictures));
        }
        if (!Bm_IsEmpty(rulings.vertical)) rulingRects = Pg_ConfirmVerticalRulings(rulings, reduced.large, settings);
        remove(reduced.large, doubled(united(rulings.vertical, rulings.horizontal)));
    }

    // What is to be read light on dark holds no rulings.
    void Pg_ApplyMarkedObjectsToMasks() {
        Bitmap marked = blankLike(rulings.vertical);
        Pg_PaintObjectsWhere(marked, settings.shifts.x, settings.shifts.y, Pg_IsMarkedObject);
        remove(rulings.vertical, marked);
        remove(rulings.horizontal, marked);
    }

    void makePageObjects() {
        Pg_RecreatePageObject2501(rulings, rulingRects, settings.shifts);
        Pg_CreateSpecialObjects(Pg_FindCandidateAreas(rulings, settings), pictures, settings.shifts);
    }

    // Very many rulings are the pattern of a drawing or a form: their crossings belong to the pictures.
    void recordRulings() {
        constexpr int mostRulings = 50;
        if (Pg_RecordRulings(rulings, settings.shifts) <= mostRulings) return;
        add(pictures, takeCrossings(rulings));
        Pg_RecordRulings(rulings, settings.shifts);
    }

    const uint32_t flags;
    const PassSettings& settings;
    ReducedPage reduced;
    Bitmap pictures;
    bool hasPictures = false;
    RulingMasks rulings;
    RectList rulingRects;
};

} // namespace

int Pg_RunPagePipeline(uint32_t flags, uint32_t mode) {
    const bool hasMarks = Pg_CountObjects(Pg_IsMarkedObject) || Pg_CountObjects(Pg_IsMarked2Zone);
    if (flags == RunFlag::SearchInverted && mode == 0 && !hasMarks) return 0;
    const auto settings = Pg_SetResolutionParams(flags);
    if (!settings) return -1;
    return PagePass(flags, *settings).run();
}
