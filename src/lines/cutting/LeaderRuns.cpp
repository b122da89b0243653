#include "engine/PageGeometry.h"
#include "fragments/PageLimits.h"
#include "fragments/RunScanner.h"
#include "fragments/ScanFragment.h"
#include "imaging/rects/BoxSize.h"
#include "lines/cutting/WordCutting.h"

#include <algorithm>
#include <cstdlib>
#include <utility>
#include <vector>

namespace {

struct Candidate {
    ScanFragment *first, *last;
    int dotsAfterFirst = 0, allowance = 0;
};

int slackOf(const ScanFragment& fragment) { return std::max(Box_Height(fragment.box) / 2, 4); }

// Some may have run together: they are as low as the others.
bool isDotLike(const ScanFragment& fragment, const ScanFragment& dot) {
    const int slack = slackOf(fragment);
    return fragment.loops == 0 && topToBottom(fragment.box) <= pageLimits().smallestTextHeight &&
           std::min(std::abs(Box_Width(fragment.box) - Box_Width(dot.box)),
                    std::abs(Box_Height(fragment.box) - Box_Height(dot.box))) <= slack;
}

bool isNextDot(const Candidate& run, const ScanFragment& fragment) {
    return isDotLike(fragment, *run.first) && std::abs(fragment.box.top - run.last->box.top) < slackOf(fragment) &&
           fragment.box.left - run.last->box.right < Eng_Page().xDpi / 4;
}

// The upper point of a colon before the leader, whose lower one looks like a dot of it.
ScanFragment* upperPoint(const Candidate& run, ScanFragment& fragment) {
    const Box &first = run.first->box, &other = fragment.box;
    if (run.dotsAfterFirst > 0 || sharedColumns(first, other) <= 0 || !isDotLike(fragment, *run.first)) return nullptr;
    return other.top < first.top ? &fragment : run.first;
}

// A digit fits between widely set dots, and the point behind it looks like one more. Dots below a text run on under its
// letters.
bool isLetter(const Candidate& run, const ScanFragment& fragment) {
    const Box& dot = run.last->box;
    return Box_Height(fragment.box) >= 4 * Box_Height(dot) && Box_Width(fragment.box) >= 2 * Box_Width(dot) &&
           topToBottom(fragment.box) > pageLimits().smallestTextHeight && fragment.box.bottom - dot.bottom < 4;
}

// Tiny dots may be missing from the scan: then the length counts.
int dotsThatFit(const Candidate& run, int pitch) {
    const Box& first = run.first->box;
    const bool isTiny = Box_Width(first) < 6 && Box_Height(first) < 6;
    if (run.dotsAfterFirst == 0 || !isTiny || pitch <= 0) return 0;
    return (pitch / 2 + run.last->box.left - first.right) / pitch;
}

LeaderRun marked(const Candidate& run) {
    for (ScanFragment* fragment = run.first;; fragment = fragment->next) {
        fragment->flags |= FragFlag::InLeader;
        if (fragment == run.last) break;
    }
    return {run.first, run.last};
}

} // namespace

LeaderRun Wc_FindLeaderRun(ScanFragment* start) {
    if (!start) return {};
    start->flags &= ~FragFlag::InLeader;
    Candidate run{start, start};
    int pitch = 0;
    for (ScanFragment* fragment = start->next; fragment; fragment = fragment->next) {
        fragment->flags &= ~FragFlag::InLeader;
        if (isNextDot(run, *fragment)) {
            const int gap = fragment->box.left - run.last->box.right, step = leftToRight(fragment->box) + gap;
            run.last = fragment;
            ++run.dotsAfterFirst;
            run.allowance = topToBottom(fragment->box) + 2 * gap;
            pitch = pitch > 0 ? std::min(pitch, step) : step;
        } else if (ScanFragment* point = upperPoint(run, *fragment)) {
            run = {point, point};
        } else if (fragment->box.right > run.last->box.right + run.allowance || isLetter(run, *fragment)) {
            if (run.dotsAfterFirst >= 4 || dotsThatFit(run, pitch) >= 5) return marked(run);
            run = {fragment, fragment};
        }
    }
    return run.dotsAfterFirst >= 4 ? marked(run) : LeaderRun{};
}

void Wc_DropDottedRulings(ScanFragment*& first) {
    constexpr int fewestLetters = 2;
    while (const LeaderRun run = Wc_FindLeaderRun(first)) {
        std::vector<ScanFragment*> dots{run.first};
        int letters = 0;
        for (ScanFragment* fragment = run.first; fragment != run.last; fragment = fragment->next) {
            ScanFragment& next = *fragment->next;
            if (isNextDot({run.first, dots.back()}, next))
                dots.push_back(&next);
            else
                letters += topToBottom(next.box) > pageLimits().smallestTextHeight;
        }
        if (letters < fewestLetters) return;
        auto dot = dots.begin();
        for (ScanFragment** link = &first; dot != dots.end();) {
            if (*link != *dot) {
                link = &(*link)->next;
                continue;
            }
            ScanFragment* dropped = *link;
            *link = std::exchange(dropped->next, nullptr);
            Frag_DestroyFragment(dropped);
            ++dot;
        }
    }
}
