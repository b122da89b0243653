#pragma once

// What lives for one recognition run, and goes with it.

#include "classify/CandidateMemory.h"
#include "lines/PageLore.h"
#include "lines/finder/InkSetAside.h"
#include "lines/flow/GroupIterator.h"
#include "lines/flow/Supply.h"
#include "lines/flow/WordPasses.h"
#include "lines/proofreading/Gleaning.h"
#include "text/LetterGrid.h"
#include "text/TextLine.h"

#include <functional>
#include <map>

// From line candidates to words.
struct WordFeed {
    std::function<Supply()> source;          // delivers one candidate through Ln_NewLineWithWordchunk, or says why not
    Supply sourceAnswer = Supply::Delivered; // kept until the raw lines before it are fed
    bool sourceIsFinished = false;
    // How far the source has come: the region that it delivers, and its lowest row so far.
    int sourceRegion = 0, deliveredBottom = 0;
    TextLine* rawLines = nullptr;
    int lastRowOfDots = 0; // where it began
    int maxBottom = 0, rawLinesTaken = 0;
    int linesInParts = 0; // see TextLine::partOf
    InkSetAside setAside; // of all regions
    LinesAbove above;     // the last ones
};

// From words to finished words.
struct WordReading {
    Supply feedAnswer = Supply::Delivered; // the last one
    int wordsTakenWhenLow = -1;
};

// From finished words to lines that leave.
struct LineDriver {
    TextLine* line = nullptr;     // being handed out; it still owns the words that wait
    TextLine* finished = nullptr; // waits while lines are gleaned above it
    bool endWasReported = false;
    Supply passAnswer = Supply::Delivered; // why no more words come, until that is reported
    int lastRegion = 0;
    std::map<int, Gleaning> gleanings; // by region
    int looksInVain = 0;               // of these, one after the other
    int linesOfSpecks = 0;             // that left lately, less those of text
};

// Whether the page is upside down.
struct TurnVote {
    int upright = 0, turned = 0;     // letters that the lines show as they stand, and upside down
    int bandTop = 0, bandBottom = 0; // lines beyond them may be torn: they don't vote
    bool hasBand = false;
};

// Whoever reads regions makes one, asks Ln_NextRecognisedLine for their words until PageEnd, and drops it.
// There is one at a time; reading, cutting and correcting words need it.
class RecognitionRun {
public:
    explicit RecognitionRun(ObjectSource& regions);
    ~RecognitionRun();
    RecognitionRun(const RecognitionRun&) = delete;
    RecognitionRun& operator=(const RecognitionRun&) = delete;

    TurnVote vote;
    GroupIterator candidates;
    WordFeed feed;
    WordReading reading;
    LineDriver driver;
    CandidateMemory candidateMemory;
    PageLore lore;
    // None, unless somebody wants to see
    StepObserver observer;
    std::function<void(const Box& print, const char* as)> lossObserver;

    template<class Run> void step(const WordStepName& name, WordChunk*& word, Run run) {
        if (observer)
            observer(name, word, run);
        else
            run();
    }

    // Whoever drops print tells what it was taken for.
    void lost(const Box& print, const char* as) const {
        if (lossObserver) lossObserver(print, as);
    }
};

RecognitionRun& currentRun();
