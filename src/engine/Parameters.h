#pragma once

// Recognition parameters, by name: what the host asks for. What the engine finds out stands in PageGeometry.

#include "engine/AttrEntry.h"

enum class Param {
    SmallestType = 1,
    LargestType,
    JoinedBlocksSkew = 7, // the largest skew, in 1/32768 of a full turn, that is left while blocks are joined
    LargestSkew,          // the same otherwise, and for low resolutions
    SkewConfidence,       // that a measured skew must exceed
    WordSearch,
    WeakConfidence,
    HighestConfidence = 13,
    LowestConfidence,
    SuspectBelow = LowestConfidence, // in plain text: a mark stands before characters of less confidence
    SequenceLimit,
    Mode,
    Reread,
    HostPolls,
    JoinBlocks,
    PlainHeaders = 21,
    CallerZones, // the zones are the caller's and not found by the page pipeline
    ReducedLayout,
    HeadlinesStay,
    DefaultFormat,
    LineEnds,
    WriteWithheld,
    WriteConfidence,
    WriteWordBoxes,
    WriteCharBoxes,
    BoxesInPixels,
    RewriteLines = 35,
    KeepEmptyBlocks,
    MarkFields = KeepEmptyBlocks, // in plain text: each block stands between two marks
    ZonePictures,                 // PostScript shows the page with its pictures, and not how it was understood
    FitWords,                     // in PostScript: to the width of their boxes
    WordPictures,                 // in PostScript: words that were read badly are shown as the page has them
    PdfMode,
    PdfLeastConfidence, // words below it are shown as the page has them
    PdfFiguresOnly,     // words of letters too
    SingleOpen = 44,
    SingleClose,
    DoubleOpen,
    DoubleClose,
    DecimalSign,
    DocumentName = 50,
    // Of HTML pages in files of their own. Directories are without a slash at the end.
    HtmlDirectory,
    HtmlFirstDirectory, // of the document's first page; seen from placed pages, of all flowing ones
    HtmlFile,
    HtmlNextFile,
    HtmlPlacedFile, // the same page with everything in its place
    HtmlNextPlacedFile,
    HtmlTitle,
    HtmlIndexFile = 59,
    HtmlStyleSheet, // with classes f0, f1 and on for the fonts
    SuspectSign = 62,
    UnreadSign,
    QuarterScores = 64,
    JoinByBands = 66,
    ExcludeMargins = 68, // text zones go that reach into a margin with noise of the page's edges
    MarginWidth,         // 1/100 inch
    CheckZones,
    ReadYen = 71,
    LineFinder,
    Articles,    // which columns belong together is looked for where text doesn't lie neatly in them
    Proofreading // doubtful words are read again by the line network
};

// Values of Param::LineFinder: how lines are found in a region
enum class LineFinder { ByLook, ByGroups, BySizes };

// Values of Param::LineEnds; all others: both
namespace LineBreak {
enum { LineFeed = 1, CarriageReturn };
}

// Values of Param::Mode
namespace ReadingMode {
enum {
    ByResolution = 1, // not kept: asks for poor print when the resolution is low
    Ordinary,
    PoorPrint // coarse, dotted, thin or ragged: fewer letters come out clearly, so more is tried
};
}

// Values of Param::PdfMode
namespace PdfMode {
enum {
    Text,
    TextAndWordPictures,
    InvisibleText, // for a page that shows its scan
    Nothing
};
}

int Eng_GetParam(Param);
void Eng_SetParam(Param, int);
const char* Eng_GetParamText(Param); // null: not set

bool readsPoorPrint(); // asked for or found

int Eng_SetParamEntry(const AttrEntry&);
void Eng_SetParamDefaults();
