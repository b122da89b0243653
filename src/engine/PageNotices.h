#pragma once

// Rooms above the ground keep what they measured of the page's image and objects. Whoever starts the engine hands in
// what is to be forgotten, or done, when these change.

struct PageNotices {
    void (*objectsChanged)() = [] {}; // an outline is new, or an object is gone
    void (*imageTurned)() = [] {};
};
PageNotices& Eng_PageNotices();
