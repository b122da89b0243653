#pragma once

// Specks of dirt that cover a page.

#include "pipeline/wholepage/PageReduction.h"

// Takes the specks out of the page image when there are many, or when the settings ask for it. True when it did.
bool Pg_CleanSpeckles(Bitmap& page, const ReducedPage&, const PassSettings&);
