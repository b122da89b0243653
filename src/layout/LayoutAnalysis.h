#pragma once

// Putting the page's regions into columns, tables and their order.

void La_AnalysePage(bool joinsByBands); // or as Param::JoinByBands says
void Pg_RunSecondLayout();              // when all regions are found: takes dirt in the margins off the page
bool Zone_CheckPageZones();             // whether the analysis that follows joins by bands
