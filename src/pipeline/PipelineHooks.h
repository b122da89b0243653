#pragma once

// What the control of the engine calls in the page pipeline. The page is Eng_Page() and Eng_PageImage(). Results are 0
// or a failure that Eng_MapIpStatus knows.

#include <cstdint>

void Pg_ClearZoneFlags(); // objects have changed: run sets are stale

// A new page image has come, or the page was turned: forget what was measured of the old one.
void Pg_EnableObjectRunSets();
void Pg_ResetSkewState();
void Pg_ResetPageMeasure();
void Pg_ResetFragmentMeasureCount();
int Pg_GetFragmentMeasureCount(); // text lines that were measured on the page; -1: none was yet
int Pg_InitPageDescriptor();      // the label map, from the page's size and resolution

// Letting go of images. Nothing to let go of is no failure.
void Pg_FreeReducedPageImage();
void Pg_FreeSpecialObjectMasks();
void Pg_ReleasePageDescriptor();

// Shows the dark grounds that have light print on them (lightprint/DarkGround.h).
void Pg_CreateReducedPageImage();
bool Pg_HasReducedPageImage();

// One pass over the page image. The flags select among all its steps.
enum class PassSteps { All, OrientationTest };
int Pg_RunPagePipeline(uint32_t flags, PassSteps);
int Pg_InvertPageImage();
int Pg_ProcessPageBands(); // thickens thin print

// Measures the tilt of the page, once, when RunFlag::MeasureSkew or Straighten asks for it; the latter levels it, too.
void Pg_Deskew(uint32_t flags);
bool Pg_DeskewPending();

// Turning by quarters and halves, through Eng_TurnedPageImage.
int Pg_OrientInputImage(uint32_t flags); // an engine code
void Obj_RotateBoxes180();               // a half turn: outlines and areas of objects follow
void Pg_FinishPageSetup();               // after a half turn: objects and rulings follow
void Pg_SetOrientationFlag();
void Pg_ClearOrientationFlag();
bool Pg_GetOrientationFlag(); // the page is known to stand upright

int Pg_FindFacingPages(); // the column between two pages that lie side by side; 0 without

int Pg_TestInverted(bool& isInverted); // whether all of the page is light on dark

// How ragged the edges of the print are (PageTests.h): whether a pass has asked, and got an answer.
bool Pg_PageMeasureCached();
bool Pg_PageMeasureNonZero();

int Pg_BuildObjectLabelMap(); // the exact area of every object, where it is stale

// The fragments of the page's objects, after these were turned.
void Pg_MeasureFragmentObjects();
int Pg_RunSetFrameHeight(); // the rows of the frame that objects' run sets lie in
