#pragma once

// The engine as its host drives it. The order of a page:
//
//   D_StartupIcr (once), D_StartSession, D_SetPage, D_ReadPageImage, D_CreateRegion for every zone,
//   D_PrepareRecognize, D_Recognize, D_PreparePageText, D_GetPageText, D_DeleteRegions, D_EndPage, D_EndSession,
//   D_ShutdownIcr (once)
//
// Every call returns 0 or more, or a Result. A call that comes at the wrong time returns Result::NotNow and changes
// nothing. After a fatal error (no memory, a broken invariant) all calls do so, until D_ShutdownIcr and a new start.
//
// The module asks for a part of this only. The rest is for other hosts, and tests keep it whole: coded page images,
// runs of the page pipeline with their own flags (PassFlags.h) and every output format. A host that has the engine in
// it may do two things more between these calls: after D_StartSession tell it what earlier documents taught about
// formats, by Fa_ReadTemplate (FormatTemplate.h), and before D_PreparePageText change the recognised page, by
// pageModelAccess(Out_PageModel()) (PageModelAccess.h). What these throw is an EngineFatalError.

#include "engine/AttrEntry.h"
#include "engine/IoCallbacks.h"
#include "engine/RegionObject.h"
#include "output/BlockSelection.h"
#include "output/OutputFormat.h"
#include "output/records/InsertedWords.h"
#include "pipeline/input/ImageKind.h"

#include <span>
#include <vector>

// Entries: StartupOption. When it fails the engine is shut down again and may be started anew.
int D_StartupIcr(std::span<const AttrEntry> options);
// Ends everything, whatever state the engine is in; Result::NotNow tells that it was not idle.
int D_ShutdownIcr();

int D_StartSession();
int D_EndSession();

inline constexpr int highestDpi = 32767; // of a page, and 1 is the lowest

// What the image stream of a page holds
struct PageSetup {
    int kind = ImageKind::PlainRows;
    int xDpi, yDpi;
    int xOffset, yOffset; // of the image on its page: 0, as it shows all of it
    int height, width;
    int rowBytes;     // of the stream
    int rowsPerStrip; // 0: not in strips
    bool lowBitFirst; // the leftmost pixel is in the lowest bit
    int number = 1;
};
int D_SetPage(const PageSetup&);

namespace StreamFlag {
enum { ImageComplete = 0x1, StripComplete = 0x2 };
}
// 0: the image is complete. Above 0: so many bytes of it are still missing; call again with more.
int D_ReadPageImage(const IoCallbacks&, int& streamFlags);

// A run of the page pipeline with its own flags, for callers that want regions, turning or straightening.
int D_ProcessPageImage(int runFlags);
int D_FindFacingPages(); // the column between two pages that the image shows side by side; 0: it shows one

// Takes a ReadingMode (Parameters.h).
int D_PrepareRecognize(int mode);
enum class LearntLetters { Kept, Forgotten }; // for the pages to come
// Into the text. Result::Cancelled after a stop
int D_Recognize(std::vector<InsertedWord> = {}, LearntLetters = LearntLetters::Kept);
int D_Interrupt(); // asks for a stop; heard in D_ProcessPageImage, from D_PrepareRecognize to the end of
                   // D_Recognize, and while page text is prepared or written, which is lost then

int D_PreparePageText(); // Result::Cancelled after a stop

// Takes an OutputFormat. Without a selection the whole page. Returns the count of bytes written, or
// Result::NoPageText when there was nothing to write, as in the plain text of a blank page, or after a stop.
int D_GetPageText(const IoCallbacks&, int format, int pageNumber, std::span<const BlockSelection> selection = {});

int D_EndPage();

// Returns the handle. Selector: Select::NewHandle or a handle.
int D_CreateRegion(int selector, std::span<const AttrEntry>, const Outline*);
inline constexpr int allRegions = -777;
int D_DeleteRegions(int selector);       // or allRegions
int D_CreatePageRegion(int objectClass); // over the whole page

int D_SetParameters(std::span<const AttrEntry>); // entries: Param; stops at the first that is refused
