#pragma once

struct ScanFragment;

// A row of equal dots, as between a title and its page number. Its fragments carry FragFlag::InLeader.
struct LeaderRun {
    ScanFragment *first = nullptr, *last = nullptr;
    explicit operator bool() const { return first; }
};

// The first run at or after the fragment. Older marks from there to its end are taken off.
LeaderRun Wc_FindLeaderRun(ScanFragment* start);
