#include "layout/order/ColumnStrips.h"
#include <algorithm>
#include <numeric>

namespace {

class Fitting {
public:
    Fitting(LA& la, int band, std::vector<ColumnStrip>& strips) : la_(la), band_(band), strips_(strips) {}

    void run() {
        dropNarrowest();
        shrink();
        separate();
        moveInside();
    }

private:
    static constexpr int gap = 20;

    int widths() const {
        return std::accumulate(strips_.begin(), strips_.end(), 0,
                               [](int sum, const ColumnStrip& strip) { return sum + strip.width; });
    }
    int nextLeft(size_t column) const { return strips_[column - 1].left + strips_[column - 1].width + gap; }
    int contentRight() const { return la_.stats.contentRight(); }
    int excessPercent() const;
    void dropNarrowest();
    void shrink();
    void separate();
    void moveInside();

    LA& la_;
    int band_;
    std::vector<ColumnStrip>& strips_;
};

int Fitting::excessPercent() const {
    constexpr int most = 75;
    const int total = widths(), excess = strips_[0].left + total + gap * (int(strips_.size()) - 1) - contentRight();
    return excess < 1 ? 0 : int(std::min<int64_t>((int64_t{excess} * 100 + total / 2) / total, most));
}

void Fitting::dropNarrowest() {
    constexpr int mostShrinking = 20; // percent
    while (strips_.size() >= 2 && excessPercent() > mostShrinking) {
        const auto narrowest = std::ranges::min_element(strips_, {}, &ColumnStrip::width);
        const int column = int(narrowest - strips_.begin());
        if (column == 0) strips_[1].left = strips_[0].left;
        strips_.erase(narrowest);
        for (LATextRgn* text : la_.regions.text)
            if (text->band == band_ && text->column >= column) text->column = std::max(text->column - 1, 0);
    }
}

void Fitting::shrink() {
    const int percent = excessPercent();
    if (percent == 0) return;
    for (size_t column = 0; column < strips_.size(); ++column) {
        strips_[column].width = strips_[column].width * (100 - percent) / 100;
        if (column > 0) strips_[column].left = nextLeft(column);
    }
}

void Fitting::separate() {
    for (size_t column = 1; column < strips_.size(); ++column)
        strips_[column].left = std::max(strips_[column].left, nextLeft(column));
}

void Fitting::moveInside() {
    int overrun = strips_.back().left + strips_.back().width - contentRight() - 1;
    if (overrun < 1) return;
    int moved = 0;
    for (size_t column = 1; column < strips_.size(); ++column) {
        moved = std::min(overrun, strips_[column].left - nextLeft(column));
        strips_[column].left -= moved;
    }
    overrun -= moved;
    strips_[0].left = std::max(strips_[0].left - overrun, 0);
    separate();
}

} // namespace

void fitColumns(LA& la, int band, std::vector<ColumnStrip>& strips) { Fitting(la, band, strips).run(); }
