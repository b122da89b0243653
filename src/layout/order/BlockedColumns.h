#pragma once

// Columns of the page in which something stands between two regions.

#include <vector>

class BlockedColumns {
public:
    void add(int first, int last);
    int count(int first, int last) const; // of those from first to last

private:
    struct Span {
        int first, last;
    };
    std::vector<Span> spans_; // from the left, with free columns between them
};
