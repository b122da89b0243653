#pragma once

// The analysis of the layout, which stands above the pipeline and is handed in by whoever starts the engine. Without
// one regions keep the order in which they were found.

struct Outline;

struct LayoutSteps {
    void (*analysePage)() = [] {};
    void (*runSecondLayout)() = [] {};
    void (*checkZones)() = [] {}; // may change Param::JoinByBands for the analysis that follows
    bool (*hasText)(const Outline&) = [](const Outline&) { return true; }; // its ink stands in lines
};
LayoutSteps& Pg_LayoutSteps();
