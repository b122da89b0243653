#pragma once

// Where a region holds pictures.

#include "fragments/FragmentContainers.h"
#include "fragments/pictures/TextureMeter.h"
#include "imaging/bitmap/Bitmap.h"

#include <span>

class PictureAreas {
public:
    // What the page's search for pictures found in the region, and fields of dots.
    PictureAreas(int region, const OCR::FragmentVector&, int xDpi, int yDpi);
    int64_t pagePixels() const;

    struct Shares {
        int64_t pictures, text; // pixels of the reduced images; they may overlap
    };
    // Keeps the pictures that hold ragged ink or dots, and adds the ragged ink that they touch. A texture belongs to
    // the fragment at its place.
    Shares adjustTo(const OCR::FragmentVector&, std::span<const InkTexture>);

    bool holdCentreOf(const Box& box) const { return isInkAtCentreOf(box, pictures); }
    bool holdAsDot(const FragmentRecord&) const; // one of a field of dots

private:
    Bitmap blank(int scale = 1) const;
    Bitmap painted(const RectList&, int scale = 1) const;
    Bitmap windowOf(const Bitmap& page) const;
    Bitmap fieldsOfDots(const OCR::FragmentVector&) const;
    int usualDot(const OCR::FragmentVector&) const;
    bool isDot(const Box&) const;
    bool isInkAtCentreOf(const Box&, const Bitmap&) const;

    int widestDot, tallestDot, largestDot;
    int columnShift, rowShift, left, top, width, height; // where the images lie on the reduced page
    Bitmap dots, pictures;
};
