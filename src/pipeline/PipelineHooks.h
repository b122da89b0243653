#pragma once

// What the control of the engine calls in the page pipeline.

void Pg_ClearZoneFlags(); // objects have changed: run sets and grouping limits are stale
