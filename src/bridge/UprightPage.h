#pragma once

// A page whose zones the engine finds may lie on its side, be tilted or negative.

#include "host/HostPage.h"
#include "imaging/bitmap/Bitmap.h"

#include <optional>

double toRadians(int engineAngle); // as skew corrections are counted

// The page turned by a quarter, straightened, and dark on light. It may still be upside down, which only its letters
// tell. None: nothing is to be done, or there is too little print to tell. Wants a session of the engine; leaves it
// with a page of its own. With a place for it, it tells whether a page that stays as it is may have dotted print.
std::optional<hostara::BitImage> uprightImage(const hostara::BitImage&, bool* mayHaveDots = nullptr);

// Straightens the page only, and its zones follow. False: it stays as it is. The rest is as above.
bool straighten(hostara::Page&, bool* mayHaveDots);

// The two pages that an upright image shows side by side, if any. Leaves the session with a page of its own, too.
struct FacingPages {
    hostara::BitImage left, right;
};
std::optional<FacingPages> facingPages(const hostara::BitImage&);

hostara::BitImage turnedByHalf(const hostara::BitImage&);
hostara::BitImage toHost(const Bitmap&, int xDpi, int yDpi);
