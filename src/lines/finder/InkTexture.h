#pragma once

// Tells letters from textures: dithered grounds, cloth, crumpled paper.

struct ScanFragment;

struct RunShapeStats {
    int runs = 0, gaps = 0;
    float meanRun = 0, meanGap = 0;
    int gapChanges = 0;     // rows with another number of gaps than the row before
    int largestGapsSum = 0; // of the two largest gaps in each row
};
RunShapeStats Ln_RunShapeStats(const ScanFragment&);

bool Ln_IsTexture(ScanFragment&);
