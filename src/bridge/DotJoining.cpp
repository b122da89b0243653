#include "bridge/DotJoining.h"

#include "control/EngineApi.h"
#include "engine/ImagePools.h"
#include "engine/PageImage.h"
#include "engine/RunControl.h"
#include "imaging/bitmap/BitmapMeasures.h"
#include "imaging/bitmap/ImageSteps.h"
#include "imaging/bitmap/StructuringElement.h"

#include <algorithm>
#include <vector>

namespace {

// How high the ink stands, on the average, in percent of the distance
int heightOfDots(int distance) {
    constexpr int longest = 20; // dots that touch make up whole strokes
    std::vector<uint32_t> counts(size_t(longest * distance));
    Bm_RunHistogram2(Eng_PageImage(), counts);
    int64_t ink = 0, runs = 0;
    for (size_t height = 1; height < counts.size(); height++) {
        ink += int64_t(height) * counts[height];
        runs += counts[height];
    }
    return int(100 * ink / std::max<int64_t>(runs * distance, 1));
}

void changePage(Bitmap (*change)(const Bitmap&, const Strel&)) {
    const ImageLevelScope level(ImageLevel::Engine);
    Eng_SetPageImage(change(Eng_PageImage(), fixedElement(FixedElement::Square2)));
}

}

bool joinDots(int distance) {
    constexpr int fine = 50, touching = 110;
    const int height = heightOfDots(distance);
    if (height > touching) { // to widen these would fill the letters
        changePage(closed);
        return true;
    }
    if (height <= fine) changePage(dilated); // the engine closes small gaps only
    if (D_ProcessPageImage(RunFlag::Measure) != 0) return false;
    // Its own test leaves bold print of dots, and such among rulings, as it is.
    return Eng_Page().isDottedPrint || D_ProcessPageImage(RunFlag::Thicken) == 0;
}
