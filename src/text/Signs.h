#pragma once

// Signs that have the same code in all code pages.

namespace Sign {
enum { Bullet = 0x95, Dash = 0x97, SoftHyphen = 0xAD, Degree = 0xB0 };
}
