/*
 * Compares the measurements of a word with those of a font, one feature at a time. Heights and
 * stroke widths are compared by percent difference, slant, pitch and serifs by the majorities of
 * their votes. The functions keep no state and leave both records unchanged, so they can be called
 * in any order.
 */
#include "lines/fonts/FontSteps.h"
#include "lines/fonts/FontStore.h"

#include <algorithm>
#include <cstdlib>

namespace {

constexpr int agreement = 200;

// 0 when one of them is not known.
int Font_PercentDifference(int64_t a, int64_t b) { return a && b ? int(std::abs(a - b) * 100 / std::min(a, b)) : 0; }

// All heights as those of capitals. 0: none.
int64_t overallHeight(const FontRecord& font, bool withDescenders) {
    // Capitals count 100 and x-heights 145, which brings both to one scale: a capital of 30 and an
    // x-height of 20 give (3000 + 2900) / 2, or 2950.
    int64_t sum = int64_t(font.capHeight.mean) * font.capHeight.count * 100 +
                  int64_t(font.xHeight.mean) * font.xHeight.count * 145;
    int count = font.capHeight.count + font.xHeight.count;
    if (withDescenders) {
        sum += int64_t(font.descenderHeight.mean) * font.descenderHeight.count * 100;
        count += font.descenderHeight.count;
    }
    return count ? sum / count : 0;
}

bool Font_CompareOverallHeight(const FontRecord& measured, const FontRecord& font) {
    constexpr int furthest = 30;
    // Descenders come in only if one side has neither capitals nor x-heights, and then on both
    // sides. If a height is still unknown, the difference is 0 and the fonts pass as compatible.
    const bool withDescenders = !overallHeight(measured, false) || !overallHeight(font, false);
    return Font_PercentDifference(overallHeight(measured, withDescenders), overallHeight(font, withDescenders)) <=
           furthest;
}

int compareVotes(const FontVotes& a, const FontVotes& b) { return agreement * majority(a) * majority(b); }

} // namespace

int Font_CompareRecords(const FontRecord& measured, const FontRecord& font, Tolerance tolerance) {
    int64_t differences = 0;
    int letters = 0;
    // Each kind of height weighs as much as the smaller of its two counts. With 3 common capitals
    // 10 percent apart and 2 common x-heights 20 apart, the mean is 70 / 5, or 14, which is within
    // the usual limit.
    for (FontStat FontRecord::*height : {&FontRecord::capHeight, &FontRecord::descenderHeight, &FontRecord::xHeight}) {
        const FontStat &ours = measured.*height, &theirs = font.*height;
        const int common = std::min(ours.count, theirs.count);
        differences += int64_t(common) * Font_PercentDifference(ours.mean, theirs.mean);
        letters += common;
    }
    // Without a common kind of height, the rough comparison can contradict but not confirm.
    if (letters < 1) return Font_CompareOverallHeight(measured, font) ? 0 : -agreement;

    const int limit = tolerance == Tolerance::Wide ? 30 : 15, difference = int(differences / letters);
    if (difference < limit) return agreement;
    // At the usual limit of 15, a difference of 18 gives -20, and 45 or more gives -200. Exactly
    // 15 would give 0, which means no evidence, so it becomes 1 and still fits.
    const int result = (limit - difference) * 100 / limit;
    return result ? std::max(result, -agreement) : 1;
}

int Font_CompareSlant(const FontRecord& measured, const FontRecord& font) {
    return compareVotes(measured.italic, font.italic);
}

int Font_ComparePitch(const FontRecord& measured, const FontRecord& font) {
    // An undecided pitch counts as agreement.
    return compareVotes(measured.fixedPitch, font.fixedPitch) < 0 ? -agreement : agreement;
}

int Font_CompareClass(const FontRecord& measured, const FontRecord& font, int serifs) {
    const int theirs = majority(font.serif);
    // A lead below half the word's serif total says nothing: with a total of 9, a lead of 3 is
    // ignored and 4 counts.
    if (!serifs || !theirs || std::abs(serifs) < measured.serif.total / 2) return 0;
    return (serifs > 0) == (theirs > 0) ? agreement : -agreement;
}

int Font_CompareWeight(const FontRecord& measured, const FontRecord& font, bool isRepair) {
    constexpr int surelyInk = 1500, furthest = 23;
    if (measured.weight.mean < surelyInk && font.weight.mean < surelyInk) return 0;
    const int difference = Font_PercentDifference(strokeWidth(measured), strokeWidth(font));
    if (difference > furthest) return -agreement;
    // In a repair, closer strokes earn more, up to 100: a difference of 10 percent gives 100 * 13
    // / 23, or 56.
    return isRepair ? agreement / 2 * (furthest - difference) / furthest : 0;
}
