// Drawings: ink that stands apart from the text, and isn't dense enough for a picture.

#include "engine/ObjectTable.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/bitmap/StructuringElement.h"
#include "pipeline/lightprint/DarkBlocks.h"
#include "pipeline/pictures/DrawingJudge.h"
#include "pipeline/pictures/LinesInPictures.h"
#include "pipeline/regions/ObjectPainting.h"
#include "pipeline/regions/RegionSearch.h"

namespace {

CcrObject partsOf(const Bitmap& image) {
    return Ccr_CreateFromBitmap(image, {.connectivity = Connectivity::Eight, .keepsRuns = true});
}

// Broad and high enough for paragraphs
Bitmap Pg_DenseInkBlocks(const Bitmap& ink, const Bitmap& gaps, const PassSettings& settings) {
    const int width = settings.resolution.workXDpi / 2, height = settings.resolution.workYDpi / 2;
    // The corridors are cut after closing, which would otherwise bridge them and join neighbouring
    // columns.
    const Bitmap joined = without(closedH(ink, width / 4), gaps);
    // Only what fills half an inch across is a block. It then serves as a seed: the parts of the
    // joined ink at least an eighth of an inch high that hang together with it are taken too.
    const Bitmap blocks = openedH(closedV(joined, height / 4), width);
    return closedH(connectedTo(openedV(joined, height / 4), blocks, FillMode::Connected8), width);
}

// The candidates with the white in them, and the ink that they run into but for long lines of text
Bitmap Pg_BuildType5Candidates(const DrawingGround& ground, const Bitmap& otherInk, const Bitmap& gaps,
                               const PassSettings& settings) {
    const int wx = settings.resolution.workXDpi, wy = settings.resolution.workYDpi;
    // At half scale wx / 4 pixels stand for half an inch. Closing may run over text and corridors,
    // so both are taken out again afterwards.
    Bitmap areas = doubled(closedV(closedH(halved(ground.candidates), wx / 4), wy / 4));
    remove(areas, ground.blocked);
    remove(areas, gaps);
    const Bitmap beside = without(closedH(otherInk, wx / 8), gaps);
    // Stretches of two inches or more are left out, or an area could spread along a whole line of
    // text.
    add(areas, connectedTo(areas, without(beside, openedH(beside, 2 * wx)), FillMode::Connected8));
    return areas;
}

// Paints the areas judged to be drawings. A mixed one is cut where it is thinner than six pixels,
// and its pieces are judged once more; a piece that is mixed again is left out.
Bitmap chosenDrawings(const Bitmap& areas, const DrawingGround& ground, const PassSettings& settings) {
    Bitmap drawings = blankLike(areas);
    const auto judge = [&](const CcrComponent& area) {
        const PictureKind verdict = Pg_ClassifyCandidate(area, ground, settings);
        if (verdict == PictureKind::Drawing) Ccr_PaintComponent(area, drawings, PaintAt::OwnPlace);
        return verdict;
    };
    const CcrObject found = partsOf(areas);
    for (const CcrComponent& area : found.components) {
        if (judge(area) != PictureKind::Mixed) continue;
        Bitmap whole = blankLike(areas);
        Ccr_PaintComponent(area, whole, PaintAt::OwnPlace);
        const CcrObject pieces = partsOf(opened(whole, fixedElement(FixedElement::Square6)));
        for (const CcrComponent& piece : pieces.components) judge(piece);
    }
    return drawings;
}

} // namespace

// True when drawings were found. They are then part of the pictures, and their ink is gone from
// the page and the rulings. The first two exits leave the images as they were.
bool Pg_AnalyseMaskComponents(PassImages& images, const WhiteGround& white, const PassSettings& settings) {
    const Bitmap rulings = united(images.rulings.horizontal, images.rulings.vertical);
    // The large image has twice the scale of the picture and ruling masks, hence the doubling here
    // and the halving below.
    const Bitmap allInk = united(images.page.large, doubled(united(images.pictures, rulings)));
    const Bitmap ink = halved(images.page.large);
    CandidateInk candidates = Pg_FindCandidateAreas(ink, allInk, white, settings);
    if (Bm_IsEmpty(candidates.ink)) return false;

    constexpr int widest = 25, highest = 30; // of quarters of the large image
    const Bitmap gaps =
        united(whiteCorridorsH(allInk, widest, RasterCode::And), whiteCorridorsV(allInk, highest, RasterCode::And));
    Bitmap otherInk = without(ink, candidates.ink), blocked = Pg_DenseInkBlocks(otherInk, gaps, settings);
    if (images.inverted) add(blocked, images.inverted);
    // Areas grow into otherInk later, so the dense blocks have to leave it first.
    remove(otherInk, blocked);
    // Candidate ink that hangs together with text lines is looked at as blocks. Those that prove
    // to be text change over from the candidates to the blocked ink.
    Bitmap texts = connectedTo(candidates.ink, candidates.textLines, FillMode::Connected8);
    Pg_KeepTextBlocks(texts, settings);
    remove(candidates.ink, texts);
    add(blocked, texts);
    if (Bm_IsEmpty(candidates.ink)) return false;

    DrawingGround ground{.rulings = copyOf(rulings),
                         .ink = united(united(ink, images.pictures), rulings),
                         .candidates = std::move(candidates.ink),
                         .blocked = std::move(blocked)};
    const Bitmap areas = Pg_BuildType5Candidates(ground, otherInk, gaps, settings);
    // Only after the areas are built: rulings may help to join an area, but mustn't count as
    // drawing ink when it is weighed against text.
    remove(ground.candidates, rulings);
    images.drawings = chosenDrawings(areas, ground, settings);
    takeLines(images.drawings, images.lines, settings);
    // Taking out lines of text can use up the drawings. The mask is then reset, which
    // Pg_RegisterFoundRegions takes as no drawings at all.
    if (Bm_IsEmpty(images.drawings)) {
        images.drawings = {};
        return false;
    }
    // The pictures must have the drawings before they are taken from page and rulings, or the same
    // ink would stay in both.
    add(images.pictures, images.drawings);
    remove(images.page.large, doubled(images.pictures));
    remove(images.rulings.horizontal, images.pictures);
    remove(images.rulings.vertical, images.pictures);
    return true;
}

// A picture is a drawing when more than an eighth of it is one.
void Pg_RegisterFoundRegions(const PassImages& images) {
    for (const int picture : Obj_Handles(Select::Picture)) {
        Bitmap area = blankLike(images.pictures);
        Pg_PaintObject(area, picture);
        const int64_t drawn = images.drawings ? Bm_CountPixels(common(area, images.drawings)) : 0;
        // Of 800 picture pixels 101 must be drawn, as exactly an eighth isn't enough. A picture
        // without pixels stays a picture.
        const bool isDrawing = 8 * drawn > Bm_CountPixels(common(area, images.pictures));
        Obj_SetAttr(picture, ObjectAttribute::Type, isDrawing ? ObjectType::Drawing : ObjectType::Picture);
    }
}
