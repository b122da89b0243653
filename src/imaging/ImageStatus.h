#pragma once

// What operations on images answer instead of 0 when they did nothing.

namespace ImageStatus {
enum { BadArgument = -1, NoMemory = -2, SizesDiffer = -3, TooSmall = -7, Refused = -8, NoPath = -12 };
}
