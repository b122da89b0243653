#pragma once

// The steps by which a pass finds the regions of a page that came without zones, or with rough ones.

#include "pipeline/PassImages.h"
#include "pipeline/pictures/PictureCandidates.h"

// Before text is looked for
void Pg_ClassifyComponents(PassImages&, const PassSettings&); // finds print in what passes for pictures
bool Pg_AnalyseMaskComponents(PassImages&, const WhiteGround&,
                              const PassSettings&); // finds drawings, which join the pictures
Bitmap withoutSpecks(const Bitmap& large);
Bitmap printNearLetters(const Bitmap& large, const PassSettings&);
void Pg_RefineWorkMasks(Bitmap& middle, const RulingMasks&, const PassSettings&);
void Pg_HalfScaleMasks(Bitmap& pictures, Bitmap& middle, const PassSettings&);
void Pg_RunHistogramSegmentation(const Bitmap& middle, PassImages&, const PassSettings&); // finds text and headlines

void partLineNumbers(PassImages&, const PassSettings&); // takes them out of the text
void partCaption(PassImages&, const PassSettings&);     // the same with the marks in the caption of a court paper

// Makes objects of the masks. Failures as Eng_MapIpStatus knows them; tooManyRegions when the handles do not reach.
inline constexpr int tooManyRegions = 11;
// Under strong cleaning narrow upright pieces stay by themselves.
int Pg_PageObjectPass(PassImages&, bool isStrong);
void Pg_AddTopBandZone();
void Pg_RegisterFoundRegions(const PassImages&);

// Objects that are there already
void Pg_MergeTouchingRegions();
void Pg_MergeOverlappingRegions();
void Pg_CollectRegionObjects();
// Excludes the zones that reach beyond one of these columns of the page with noise of its edges. The skew is the angle
// by which the page was turned to stand straight.
void Pg_AnalyseRegionGeometry(int skew, int leftLimit, int rightLimit);
void Pg_MeasureFragmentRuns(const Bitmap& large);
