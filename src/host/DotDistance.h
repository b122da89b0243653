#pragma once

// Printers with needles make their letters of dots.

namespace hostara {

struct BitImage;

// Rows from one dot to the next below it. 0: the print is not made of dots, or they run together.
int dotDistance(const BitImage&);

}
