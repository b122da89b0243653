#pragma once

// What the line steps note down on a fragment, in its sizeClass and its mark.

namespace SizeClass {
enum {
    None = 0,
    Short = 6,
    Narrow = 7,
    Upright = 8,
    Wide = 9,
    TallInitial = 10, // taller than its line, at the start of it
    BesideLines = 11, // right of the lines, and left out
    TallStroke = 12,  // left out
    FreedFromStroke = 14
};
}

namespace FragmentMark {
enum {
    None = 0,
    ShortHead = 1,
    Head = 2, // of a cluster: ink above or below one another, like an i and its dot
    WordStart = 4,
    Member = 5, // of a cluster
    Stray = 5   // among the short fragments: lies in a row of specks between two lines
};
}
