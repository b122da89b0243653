#include "pipeline/PipelineHooks.h"

void Pg_ClearZoneFlags() {}
