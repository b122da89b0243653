#pragma once

// Whether an area of ink is a drawing or text, by the small pieces of ink in it.

#include "imaging/components/ComponentRecords.h"
#include "pipeline/PassImages.h"

// Middle scale. Rulings are no part of what is judged.
struct DrawingGround {
    Bitmap rulings;
    Bitmap ink;        // of all that is on the page
    Bitmap candidates; // ink that may be of drawings
    Bitmap blocked;    // text, and light print on dark
};

enum class PictureKind { Text, Drawing, Mixed }; // Mixed: to be cut up, and judged anew

PictureKind Pg_ClassifyCandidate(const CcrComponent& area, const DrawingGround&, const PassSettings&);

// Takes away what isn't made of lines of text.
void Pg_KeepTextBlocks(Bitmap& areas, const PassSettings&);
