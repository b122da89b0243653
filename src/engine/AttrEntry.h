#pragma once

// One setting in a request to the engine.

struct AttrEntry {
    int id, value, length;
    const void* pointer;
};
