#pragma once

// The page image at the scales that its parts are looked for at.

#include "pipeline/PassSettings.h"

// Every pixel of the large image stands for any ink on the page. The two small images, a quarter of its size, hold
// areas that are printed on, and areas that are full of ink.
struct ReducedPage {
    Bitmap large, printed, dense;
};

// The page at the large scale. Each halving makes ink of four pixels that have at least so much of it.
struct InkOfFour {
    int first, next, last; // coarse pages are halved less often: the last ones count
};
Bitmap reducedToLarge(const Bitmap& page, const ReductionShifts&, InkOfFour least);

// Reduces the page image. When it is full of specks they go first, from the page image too.
ReducedPage Pg_ReducePage(const PassSettings&);

// Takes specks of dirt out of the page image when there are many, or when the settings ask for it. True when it did.
bool Pg_CleanSpeckles(Bitmap& page, const ReducedPage&, const PassSettings&);
