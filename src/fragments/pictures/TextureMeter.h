#pragma once

// Whether a fragment has the smooth edges of letters or the ragged ones of a picture's dots.

#include "fragments/FragmentHistogram.h"
#include "fragments/FragmentRecord.h"

#include <cstdint>

struct InkTexture {
    int64_t raggedness; // grows with every run that does not continue the ones above and below it
    int64_t ink;        // without the shortest runs
    int strokeWidth;    // the usual length of a run

    bool isSmooth() const { return 7 * raggedness < 5 * ink; }
    bool isRagged() const { return 7 * raggedness > 10 * ink; }
};

class TextureMeter {
public:
    explicit TextureMeter(int xDpi);
    InkTexture measure(const FragmentRecord&);
    const FragHistogram& runLengths() const { return lengths; } // of the last one measured; a run of 1 falls into bin 0

private:
    int profileRuns(const FragmentRecord&, InkTexture&);
    int64_t raggednessOf(const RunList&, int shortest) const;

    int xDpi, largestShift, longRun, widest;
    FragHistogram lengths;
};
