#pragma once

// Putting the page's regions into columns, tables and their order.

void La_AnalysePage();
void Pg_RunSecondLayout();
void Zone_CheckPageZones(); // may change Param::JoinByBands for the analysis that follows
