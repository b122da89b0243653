// The products that the line network's training spends its time on. Built for the processor that it runs on.
#pragma once

#include <cstddef>
#include <new>
#include <vector>

namespace maker {

// Rows of 16 cells begin with a line of the cache.
template<class Value> struct Aligned {
    using value_type = Value;
    static constexpr std::align_val_t line{64};
    Value* allocate(size_t count) { return static_cast<Value*>(::operator new(count * sizeof(Value), line)); }
    void deallocate(Value* values, size_t) { ::operator delete(values, line); }
    bool operator==(const Aligned&) const = default;
};

struct Table {
    int rows = 0, columns = 0;
    std::vector<float, Aligned<float>> cells;

    Table() = default;
    Table(int rows, int columns) { reset(rows, columns); }
    void reset(int newRows, int newColumns) { cells.assign(size_t(rows = newRows) * size_t(columns = newColumns), 0); }
    float* row(int y) { return cells.data() + size_t(y) * size_t(columns); }
    const float* row(int y) const { return cells.data() + size_t(y) * size_t(columns); }
};

Table turned(const Table&); // rows for columns

// target += left x right; the columns of the right one are a multiple of 32.
void addProduct(const Table& left, const Table& right, Table& target);
// The same, with the left one turned.
void addTurnedProduct(const Table& left, const Table& right, Table& target);

}
