/*
 * Finds connected components in one pass over rows of runs, looking only at the current row and
 * the one above. For each row the supply fills in the runs, these are joined to the components
 * above, components without a run in the new row are reported, and links are resolved before the
 * two rows change places. Components and runs live in the context's storage, where the places of
 * finished ones are used again, so memory follows the open components rather than the whole image.
 * One variant keeps the runs, the other only boxes and counts.
 */
#include "imaging/components/ConnectedComponents.h"

#include "imaging/LibraryState.h"
#include "imaging/components/ComponentRuns.h"
#include "imaging/rects/BoxUnion.h"

#include <algorithm>
#include <span>
#include <utility>

namespace {

// A component that is still open. Its place in the vector is its identity for the runs of both
// rows, and is given to a new component after this one has ended or was joined to another. All
// four sides of the box are inclusive.
struct Component {
    int joinedTo; // itself, unless it was joined to another one in this row
    int left, top, right, bottom;
    int lastRunInBottomRow; // counted in the row
    // Belongs to row top; the two together are the seed pixel.
    int seedColumn;
    int runCount;
    int64_t pixels;
    RunChain runs;
};

struct Row {
    RowRuns runs;
    std::vector<int> components; // one for each run
};

} // namespace

struct IpCcContext::Storage {
    RunStore runStore;
    std::vector<Component> components;
    // Places in components. Joined ones wait in their own list until no run of the current row
    // names them, and only then become unused.
    std::vector<int> unusedComponents, joinedComponents;
    std::vector<int> untouchedRuns; // of the row above, by their places in it
    Row rows[2];

    // Needed before each extraction, as one that was stopped leaves open components and rows
    // behind. Clearing the vectors keeps their memory for the next use.
    void reset() {
        runStore.reset();
        components.clear();
        unusedComponents.clear();
        joinedComponents.clear();
        for (Row& row : rows) {
            row.runs.clear();
            row.components.clear();
        }
    }
};

// Defined here, where Storage is complete, because the unique_ptr needs the whole type to delete
// it.
IpCcContext::IpCcContext() = default;
IpCcContext::~IpCcContext() = default;

namespace {

struct Limits {
    int firstRow, rows;
    ComponentChoice choice;
};

// Joins the runs of each row to the components of the row above. At the end of a row no run points to a joined
// component any more, so links never grow longer than one row needs.
template<bool keepsRuns> class Extraction {
public:
    Extraction(IpCcContext::Storage& storage, const Limits& limits) : storage_(storage), limits_(limits) {}

    template<class Supply>
    int run(const Supply& supply, int& supplyCode, const ComponentReport& report, int& reportCode) {
        constexpr int rowsBetweenPolls = 64;
        // One pass more than there are rows. The last one has no runs and asks the supply for
        // none, so whatever reaches the bottom row is left untouched and gets reported.
        for (int i = 0; i <= limits_.rows; i++) {
            // Asks at i = 63, 127 and so on, before the row is fetched.
            if (i % rowsBetweenPolls == rowsBetweenPolls - 1 && Ip_ShouldStop(Ip_State()))
                return IpResult::StoppedByCallback;
            row_ = limits_.firstRow + i;
            current_->runs.clear();
            if (i < limits_.rows && (supplyCode = supply(current_->runs))) return IpResult::StoppedByCallback;
            // The order matters: joining lists the untouched runs of the row above, reporting
            // finds their components through the links, and settling then leaves direct places for
            // the next row to build on.
            joinCurrentRow();
            if ((reportCode = reportFinished(report))) return IpResult::StoppedByCallback;
            settleCurrentRow();
            std::swap(previous_, current_);
        }
        return IpResult::Done;
    }

private:
    void joinCurrentRow() {
        const std::span<const ColumnSpan> above = previous_->runs, runs = current_->runs;
        const int* componentsAbove = previous_->components.data();
        // The connectivity serves as a distance. A run above that ends at column 4 and a run here
        // that starts at column 5 touch with Eight (4 + 1 >= 5) but not with Four (4 >= 5 fails).
        const int reach = limits_.choice.connectivity;
        current_->components.resize(runs.size());
        storage_.untouchedRuns.clear();
        size_t next = 0; // the first run above that none has touched or passed
        for (size_t i = 0; i < runs.size(); i++) {
            const ColumnSpan run = runs[i];
            // The last run above that was passed may reach over several runs of this row, so it is
            // tried again. Those before it end too far left to touch this run.
            int component = next && above[next - 1].last + reach >= run.first ? rootOf(componentsAbove[next - 1]) : -1;
            // Both rows are sorted by column, so next only moves forward and the whole row costs
            // one walk along each.
            for (; next < above.size() && above[next].first <= run.last + reach; next++)
                if (above[next].last + reach < run.first) {
                    // It ends before this run and no earlier run reached it, so nothing later in
                    // the row can touch it either. The list thus grows from left to right, which
                    // gives the reports their order.
                    storage_.untouchedRuns.push_back(int(next));
                } else {
                    const int touched = rootOf(componentsAbove[next]);
                    component = component < 0 ? touched : joined(component, touched);
                }
            if (component < 0) component = newComponent(run);
            addRun(component, run, int(i));
            current_->components[i] = component;
        }
        for (; next < above.size(); next++) storage_.untouchedRuns.push_back(int(next));
    }

    int rootOf(int component) {
        auto& components = storage_.components;
        while (components[component].joinedTo != component) {
            // Each step links a component to its link's link, which halves the path: for 3 to 5 to
            // 8, 3 now points straight to 8.
            components[component].joinedTo = components[components[component].joinedTo].joinedTo;
            component = components[component].joinedTo;
        }
        return component;
    }

    int newComponent(ColumnSpan run) {
        auto& components = storage_.components;
        int place = int(components.size());
        if (storage_.unusedComponents.empty()) {
            components.emplace_back();
        } else {
            place = storage_.unusedComponents.back();
            storage_.unusedComponents.pop_back();
        }
        // Run and pixel counts start at 0 because addRun, which follows at once, counts this first
        // run as well. Everything left from an earlier user of the place is overwritten.
        components[place] = {place, run.first, row_, run.last, row_, 0, run.first, 0, 0, {}};
        return place;
    }

    void addRun(int place, ColumnSpan run, int runInRow) {
        Component& component = storage_.components[place];
        component.left = std::min(component.left, run.first);
        component.right = std::max(component.right, run.last);
        // Rows come from the top down, so the current row is the lowest so far and top needs no
        // update.
        component.bottom = row_;
        component.lastRunInBottomRow = runInRow;
        component.runCount++;
        // Both ends belong to the run: columns 3 to 7 are 5 pixels.
        component.pixels += run.last - run.first + 1;
        if constexpr (keepsRuns) {
            // The count only grows, so a component past the limit never collects runs again.
            // Dropping an already empty chain does nothing.
            if (isTooRagged(component))
                dropRuns(component);
            else
                component.runs.putFirst(storage_.runStore.take(run, row_));
        }
    }

    bool isTooRagged(const Component& component) const { return component.runCount > limits_.choice.mostRuns; }

    // Nobody will see them, and those of a page of noise would take much memory.
    void dropRuns(Component& component) { storage_.runStore.give(std::exchange(component.runs, {})); }

    // The component with more runs takes up the other one.
    int joined(int a, int b) {
        if (a == b) return a;
        auto& components = storage_.components;
        // Swapping the places as well as the roles keeps a as the survivor, which the caller goes
        // on with.
        if (components[a].runCount < components[b].runCount) std::swap(a, b);
        Component& kept = components[a];
        Component& gone = components[b];
        // Must come before the boxes are merged, as it compares the old tops. With equal tops the
        // smaller column wins: 12/40 and 12/30 give seed column 30.
        if (std::pair(gone.top, gone.seedColumn) < std::pair(kept.top, kept.seedColumn))
            kept.seedColumn = gone.seedColumn;
        // Also needs the old bottoms. The run furthest right in the lowest row is the one that
        // will later report the component.
        if (std::pair(gone.bottom, gone.lastRunInBottomRow) > std::pair(kept.bottom, kept.lastRunInBottomRow))
            kept.lastRunInBottomRow = gone.lastRunInBottomRow;
        kept.left = std::min(kept.left, gone.left);
        kept.top = std::min(kept.top, gone.top);
        kept.right = std::max(kept.right, gone.right);
        kept.bottom = std::max(kept.bottom, gone.bottom);
        kept.runCount += gone.runCount;
        kept.pixels += gone.pixels;
        if constexpr (keepsRuns) {
            if (isTooRagged(kept)) {
                dropRuns(kept);
                dropRuns(gone);
            } else {
                // Neither chain can be empty here: each component has had at least one run, and
                // neither was over the limit if their sum is not.
                kept.runs.takeOver(gone.runs);
            }
        }
        // Runs that still name b reach a through rootOf until the row is settled.
        gone.joinedTo = a;
        storage_.joinedComponents.push_back(b);
        return a;
    }

    // A component ends in the row above when it has no run in this one. Its rightmost run there reports it.
    int reportFinished(const ComponentReport& report) {
        for (const int i : storage_.untouchedRuns) {
            const int place = rootOf(previous_->components[i]);
            Component& component = storage_.components[place];
            // The component may go on through another run, or have several untouched runs above.
            // If it has runs 2 and 5 there, run 2 is skipped and run 5 reports it, so it is
            // reported once.
            if (component.bottom == row_ || component.lastRunInBottomRow != i) continue;
            const int code = reportOne(component, report);
            if (code) return code;
            // Only now may the runs be reused, as the report has just been reading them.
            storage_.runStore.give(component.runs);
            storage_.unusedComponents.push_back(place);
        }
        return 0;
    }

    int reportOne(Component& component, const ComponentReport& report) {
        const int width = component.right - component.left + 1;
        const int height = component.bottom - component.top + 1;
        const ComponentChoice& choice = limits_.choice;
        // Too small or too ragged components vanish without a report, and 0 lets the work go on.
        // The run limit holds for boxes alone too.
        if (width < choice.minWidth || height < choice.minHeight || isTooRagged(component)) return 0;
        // Sorting waits until here, so components that are not reported never pay for it.
        if constexpr (keepsRuns) component.runs.putInOrder(component.top, component.bottom);
        return report({component.left, component.top, width, height, component.pixels, component.runCount,
                       component.seedColumn, component.top, component.runs.first});
    }

    void settleCurrentRow() {
        if (storage_.joinedComponents.empty()) return;
        // Runs placed early in the row may name a component that was joined later in it. They must
        // be redirected before its place is free, or they would end up with whichever component
        // gets it next.
        for (int& component : current_->components) component = rootOf(component);
        auto& unused = storage_.unusedComponents;
        unused.insert(unused.end(), storage_.joinedComponents.begin(), storage_.joinedComponents.end());
        storage_.joinedComponents.clear();
    }

    IpCcContext::Storage& storage_;
    const Limits limits_;
    Row* previous_ = &storage_.rows[0];
    Row* current_ = &storage_.rows[1];
    int row_ = 0;
};

// The storage leaves the context while it is in use, so that a report can start another extraction.
template<bool keepsRuns, class Supply>
int extract(IpCcContext& context, const Limits& limits, const Supply& supply, int& supplyCode,
            const ComponentReport& report, int& reportCode) {
    supplyCode = reportCode = 0;
    if (limits.choice.connectivity != Connectivity::Four && limits.choice.connectivity != Connectivity::Eight)
        return IpResult::BadArgument;
    // A nested call with the same context finds null here and makes its own storage.
    auto storage = std::exchange(context.storage, nullptr);
    if (!storage) storage = std::make_unique<IpCcContext::Storage>();
    storage->reset();
    const int result = Extraction<keepsRuns>(*storage, limits).run(supply, supplyCode, report, reportCode);
    // Replaces, and thereby frees, the storage that a nested extraction may have left in the
    // context.
    context.storage = std::move(storage);
    return result;
}

template<bool keepsRuns>
int extractFromImage(const ImagePart& part, const ComponentChoice& choice, const ComponentReport& report,
                     int& reportCode) {
    const ImageRows& image = part.image;
    // Clipping keeps the supply from reading rows outside the image. Counting from box.top and
    // box.left gives the reports image coordinates.
    const Box box = clipped(part.box, wholeOf(image));
    const uint8_t* row = image.first + box.top * image.bytesPerRow;
    // Moves on one row with each call, so it relies on being asked once per row from the top down.
    // It never stops the work, which is why its code is not passed to the caller.
    const auto supply = [&](RowRuns& runs) {
        Ip_AllRuns2(row, box.left, box.right, 0, runs);
        row += image.bytesPerRow;
        return 0;
    };
    IpCcContext context;
    int supplyCode;
    return extract<keepsRuns>(context, {box.top, box.bottom - box.top + 1, choice}, supply, supplyCode, report,
                              reportCode);
}

} // namespace

int Ip_CcRuns2(IpCcContext& context, int firstRow, int rows, const ComponentChoice& choice, const RunSupply& supply,
               int& supplyCode, const ComponentReport& report, int& reportCode) {
    return extract<true>(context, {firstRow, rows, choice}, supply, supplyCode, report, reportCode);
}

// No runs are stored in this variant, so the chain stays empty and the reports carry null for
// runs.
int Ip_BoundBoxes2(IpCcContext& context, int firstRow, int rows, const ComponentChoice& choice, const RunSupply& supply,
                   int& supplyCode, const ComponentReport& report, int& reportCode) {
    return extract<false>(context, {firstRow, rows, choice}, supply, supplyCode, report, reportCode);
}

int Ip_CcRuns1(const ImagePart& part, const ComponentChoice& choice, const ComponentReport& report, int& reportCode) {
    return extractFromImage<true>(part, choice, report, reportCode);
}

int Ip_BoundBoxes1(const ImagePart& part, const ComponentChoice& choice, const ComponentReport& report,
                   int& reportCode) {
    return extractFromImage<false>(part, choice, report, reportCode);
}
