#pragma once

// How the rows of a page image are coded in its stream.

namespace ImageKind {
enum {
    FaxRowsAtBytes = 1, // one-dimensional, every row from a new byte on, no end-of-line codes
    FaxTagged,          // T.4, an end-of-line code and a bit before each row tell whether it is two-dimensional
    FaxOneDimensional,  // T.4
    FaxOneDimensional2, // the same
    FaxTwoDimensional,  // T.6
    PlainRows,
    PlainRows2, // the same
    PackBits,
    Pcx = 11,
    RowsUpwards = 13 // plain, the page's lowest row first
};
}
