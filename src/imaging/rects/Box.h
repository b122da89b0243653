#pragma once

// A box of ink: inclusive pixel positions.

// As made it is empty: bottom lies above top.
struct Box {
    int top = 1, bottom = -1, left, right;
};

// What Box_SetEmpty stores: ready for Box_Union.
inline constexpr Box unionStart{32767, 0, 32767, 0};
