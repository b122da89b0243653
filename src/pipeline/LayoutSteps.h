#pragma once

// The analysis of the layout, which stands above the pipeline and is handed in by whoever starts the engine. Without
// one regions keep the order in which they were found.

struct Outline;

struct LayoutSteps {
    void (*analysePage)(bool joinsByBands) = [](bool) {};
    void (*runSecondLayout)() = [] {};
    bool (*checkZones)() = [] { return false; }; // whether the analysis that follows joins by bands
    bool (*hasText)(const Outline&) = [](const Outline&) { return true; }; // its ink stands in lines
};
LayoutSteps& Pg_LayoutSteps();
