#pragma once

// Running averages of measures, and the chains on which those of kept descriptions are shared.

#include "format/FormatRecords.h"

int Fa_RoundedMean(const FuzzyAverage&); // -2 without samples
int Fa_MeanInItemUnits(const FuzzyAverage&);

void Fa_AddSample(int value, FuzzyAverage&);
// Adds the sample to a shared average of that font near the value; makes one when there is none.
FuzzyAverage* Fa_AddFuzzySample(int value, int kind, int font);
// For a slot of a paragraph. A slot that the value does not fit is replaced.
void Fa_AddDescriptionSample(int value, PpdRecord&, int slot);
// For the right edges of ragged lines: the line's end, and where the next line's first word would have ended.
void Fa_AddGutterSample(int nearValue, int farValue, PpdRecord&);
void Fa_AddTabSample(int value, TpdRecord&); // the distance of rows
void Fa_NewTabSample(int value, TpdRecord&, int column, int key);

FuzzyAverage* Fa_FindFuzzy(int kind, int value, int font);
FuzzyAverage* Fa_FindMatchingFuzzy(const FuzzyAverage&);
// In a slot of the block's paragraphs, else of the kept ones
FuzzyAverage* Fa_FindCompatibleSlot(const FuzzyAverage*, int slot, const TextBlockRecord&);

bool AreItemsFontCompatible(const FuzzyAverage*, const FuzzyAverage*); // null is compatible with all
bool Fa_NearRange(int value, const FuzzyAverage&);
struct Gutter {
    int low, high;
};
Gutter Fa_GutterRange(const FuzzyAverage&);
bool Fa_GutterNear(Gutter, const FuzzyAverage&);

void Fa_MergeFuzzy(FuzzyAverage& from, FuzzyAverage& into); // from is freed
FuzzyAverage* Fa_KeepFuzzy(FuzzyAverage*);                  // the shared average that takes its place
// The shared ones by number, from 1 on, as long as none was added by samples
int addSharedAverage(const FuzzyAverage&);         // its number
FuzzyAverage* sharedAverage(int kind, int number); // null: there is none

void Fa_FreeFuzzyRecord(FuzzyAverage&);
void Fa_FreeFuzzyAverages();

// A description lets go of an average; the last one frees it.
void Fa_DropSlot(FuzzyAverage*& average, bool isKept);
// A description that is being kept, or merged into a kept one, hands its average over to the session.
void keepAverage(FuzzyAverage*& average);
void mergeAverages(FuzzyAverage*& from, FuzzyAverage*& into);
