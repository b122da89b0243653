#pragma once

// Names a part of the page text: a block (kind 1) or a zone entry (kind 2).
struct BlockSelection {
    int objectId, kind;
};
