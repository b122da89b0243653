/*
 * Collects straight strokes in two linked lists, one for each direction, and joins pieces as they
 * arrive. Ln_AddRule tests the new stroke against those filed in its list; merge looks first for
 * ends that meet, then for overlap along a common course, and stretches the new stroke in place.
 * The filed record is then unlinked and freed. The lists last until Ln_FreeRuleLists or
 * Ln_RulePageStart empties them.
 */
#include "engine/RuleLists.h"

#include "engine/Memory.h"
#include "engine/PageGeometry.h"

#include <algorithm>
#include <cstdlib>
#include <tuple>
#include <utility>

namespace {

struct RuleLists {
    RuleSegment *vertical = nullptr, *horizontal = nullptr;
    int verticalCount = 0, horizontalCount = 0;
};
RuleLists lists;

// A fortieth of an inch in pixels: 7 at 300 dpi, of which areNear allows twice as much, 14.
int toleranceX() { return Eng_Page().xDpi / 40; }
int toleranceY() { return Eng_Page().yDpi / 40; }

bool areNear(int x1, int y1, int x2, int y2) {
    return std::abs(x1 - x2) <= 2 * toleranceX() && std::abs(y1 - y2) <= 2 * toleranceY();
}

// A stroke seen along its length: from and to lie along it, the others across.
struct Course {
    int from, to, atFrom, atTo, weight;
    int across(int place) const {
        if (to == from) return (atFrom + atTo) / 2;
        // The place may lie beyond the ends; the slope is then carried on. The product is taken in
        // 64 bits so that it can't overflow.
        return atFrom + int(int64_t(atTo - atFrom) * (place - from) / (to - from));
    }
    int middle() const { return (from + to) / 2; }
};

Course courseOf(const RuleSegment& rule) {
    Course course =
        rule.vertical ? Course{rule.y1, rule.y2, rule.x1, rule.x2} : Course{rule.x1, rule.x2, rule.y1, rule.y2};
    // Strokes may run either way, but the overlap test needs from to be the lower end. Each end
    // keeps its own position across.
    if (course.from > course.to) {
        std::swap(course.from, course.to);
        std::swap(course.atFrom, course.atTo);
    }
    course.weight = Ln_RuleWeight(rule);
    return course;
}

void setCourse(RuleSegment& rule, const Course& course) {
    if (rule.vertical)
        std::tie(rule.y1, rule.y2, rule.x1, rule.x2) = std::tie(course.from, course.to, course.atFrom, course.atTo);
    else
        std::tie(rule.x1, rule.x2, rule.y1, rule.y2) = std::tie(course.from, course.to, course.atFrom, course.atTo);
}

bool mergeOverlapping(RuleSegment& rule, const RuleSegment& other) {
    Course course = courseOf(rule);
    const Course filed = courseOf(other);
    const int along = 2 * (rule.vertical ? toleranceY() : toleranceX());
    const int across = rule.vertical ? toleranceX() : toleranceY();
    // A gap counts as negative overlap: at 300 dpi, pieces up to 13 pixels apart can still join.
    if (std::min(course.to, filed.to) - std::max(course.from, filed.from) <= -along) return false;
    const int place = course.middle();
    // Half the weight is added on both sides so that centre lines are compared, and a thick piece
    // can match a thin one.
    if (std::abs(filed.across(place) + filed.weight / 2 - course.across(place) - course.weight / 2) >= across)
        return false;
    if (filed.from < course.from) {
        course.from = filed.from;
        course.atFrom = filed.atFrom;
    }
    if (filed.to > course.to) {
        course.to = filed.to;
        course.atTo = filed.atTo;
    }
    setCourse(rule, course);
    return true;
}

// A slash or a space parts the blanks of a form.
bool areTwoBlanks(const RuleSegment& one, const RuleSegment& other) {
    const int gap = std::max(one.x1, other.x1) - std::min(one.x2, other.x2);
    return one.flags & other.flags & RuleFlag::Blank && 50 * gap > Eng_Page().xDpi;
}

// The new stroke takes over what a filed one adds to it.
bool merge(RuleSegment& rule, const RuleSegment& other) {
    // This must come first: at 300 dpi a gap of 7 pixels parts two blanks, but areNear would
    // bridge it.
    if (areTwoBlanks(rule, other)) return false;
    if (areNear(other.x2, other.y2, rule.x1, rule.y1)) {
        rule.x1 = other.x1;
        rule.y1 = other.y1;
        return true;
    }
    if (areNear(other.x1, other.y1, rule.x2, rule.y2)) {
        rule.x2 = other.x2;
        rule.y2 = other.y2;
        return true;
    }
    return mergeOverlapping(rule, other);
}

void freeList(RuleSegment*& list, int& count) {
    while (list) Mem_Delete(std::exchange(list, list->next));
    count = 0;
}

} // namespace

void Ln_AddRule(RuleSegment* rule) {
    RuleSegment*& list = rule->vertical ? lists.vertical : lists.horizontal;
    int& count = rule->vertical ? lists.verticalCount : lists.horizontalCount;
    // The link is the pointer that leads to the current record, so a record can be taken out
    // without knowing its predecessor. After a removal it stays where it is and already leads to
    // the next record, which is tested against the lengthened stroke.
    for (RuleSegment** link = &list; *link;) {
        RuleSegment* other = *link;
        if (!merge(*rule, *other)) {
            link = &other->next;
            continue;
        }
        *link = other->next;
        rule->flags |= other->flags & RuleFlag::Underline;
        Mem_Delete(other);
        --count;
    }
    const int extent = rule->vertical ? std::abs(rule->x1 - rule->x2) : std::abs(rule->y1 - rule->y2);
    rule->thickness = std::min(rule->thickness, extent + 1);
    rule->next = list;
    list = rule;
    ++count;
}

// This is the list itself and not a copy: a later Ln_AddRule may free records that a caller still
// holds.
RuleSegment* Ln_HorizontalStrokes() { return lists.horizontal; }
int Ln_CountHorizontalStrokes() { return lists.horizontalCount; }
int Ln_CountVerticalStrokes() { return lists.verticalCount; }

int Ln_RuleWeight(const RuleSegment& rule) {
    if (rule.gap == 0) return rule.thickness;
    // With thickness 2 and gap 3, three strokes weigh 12 and two weigh 7.
    return rule.flags & RuleFlag::Double ? 3 * rule.thickness + 2 * rule.gap : 2 * rule.thickness + rule.gap;
}

void Ln_FreeRuleLists() {
    freeList(lists.vertical, lists.verticalCount);
    freeList(lists.horizontal, lists.horizontalCount);
}

void Ln_RulePageStart() { Ln_FreeRuleLists(); }
