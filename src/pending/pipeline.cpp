// Without the page pipeline there are no masks, rulings or areas, and no page is turned or straightened.

#include "engine/control/EngineResult.h"
#include "engine/control/PageGeometry.h"
#include "engine/control/RegionObject.h"
#include "imaging/RunListOperations.h"
#include "pipeline/DarkGround.h"
#include "pipeline/ObjectArea.h"
#include "pipeline/PageImageReader.h"
#include "pipeline/PipelineHooks.h"

#include <algorithm>

void Pg_ResetSkewState() {}
void Pg_ResetPageMeasure() {}
void Pg_ResetFragmentMeasureCount() {}
void Pg_ResetBandSearch() {}
int Pg_ProcessPageBands() { return -1; }
void Pg_Deskew(uint32_t) {}
bool Pg_DeskewPending() { return false; }
int Pg_OrientInputImage(uint32_t) { return Result::Failure; }
int Pg_FinishPageSetup() { return 0; }
void Pg_SetOrientationFlag() {}
void Pg_ClearOrientationFlag() {}
bool Pg_GetOrientationFlag() { return true; }
int Pg_TestInverted(bool& isInverted) {
    isInverted = false;
    return 0;
}
bool Pg_PageMeasureCached() { return false; }
bool Pg_PageMeasureNonZero() { return false; }
void Pg_MeasureFragmentObjects() {}
