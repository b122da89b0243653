#pragma once

// Printers with needles make their letters of dots.

namespace hostara {

struct BitImage;

// From one dot to the next, in pixels. Both 0: the print is not made of dots, or they run together.
struct DotDistance {
    int across = 0, down = 0;
};

DotDistance dotDistance(const BitImage&);

}
