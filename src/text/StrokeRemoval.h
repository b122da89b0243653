#pragma once

// Straight strokes that letters touch, or that are thin fragments of their own, go to the lists of rules.

struct ScanFragment;

enum class StrokeCourse { Level, Upright };

// Takes a straight stroke out of a fragment: then the fragment is gone and `pieces` holds the ink that touched it.
bool Ln_ScanRegionForRules(ScanFragment*, StrokeCourse, ScanFragment*& pieces);

// Makes a stroke of a thin fragment, which is gone afterwards.
void Ln_FragmentToRule(ScanFragment*, StrokeCourse);
