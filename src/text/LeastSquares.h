#pragma once

// The straight line that lies nearest to a row of values.

struct FittedLine {
    double start, slope;
    double at(int place) const { return start + slope * place; }
};

class LeastSquares {
public:
    void add(int place, double value) {
        count += 1;
        x += place;
        y += value;
        xx += double(place) * place;
        xy += place * value;
    }
    bool isEmpty() const { return count == 0; }
    // Level for values at one place. Asks for at least one.
    FittedLine line() const {
        const double spread = count * xx - x * x, slope = spread > 0 ? (count * xy - x * y) / spread : 0;
        return {(y - slope * x) / count, slope};
    }

private:
    double count = 0, x = 0, y = 0, xx = 0, xy = 0;
};
