/*
 * Turns blank pixels into ink where their surroundings match a pattern. A family is a list of
 * steps, and a step holds up to three patterns. Bm_DirectionalFill goes through the chosen family
 * once a round, and addMatches carries out each selected step on the destination itself, so every
 * step sees what the earlier ones added.
 */
#include "imaging/bitmap/DirectionalFill.h"

#include "imaging/bitmap/BitmapCreation.h"
#include "imaging/bitmap/BitmapOperations.h"
#include "imaging/bitmap/Morphology.h"
#include "imaging/bitmap/RasterOperations.h"
#include "imaging/bitmap/StructuringElement.h"

#include <array>
#include <cstddef>

namespace {

// Blank pixels that become ink, by where ink lies around them (and blank across from it).
constexpr BuiltinPattern inkAbove{6}, inkBelow{21}, inkLeft{16}, inkRight{11};
constexpr BuiltinPattern aboveAndRight{4}, aboveAndLeft{5}, belowAndRight{19}, belowAndLeft{20};
constexpr BuiltinPattern leftAndAbove{14}, leftAndBelow{15}, rightAndAbove{9}, rightAndBelow{10};
constexpr BuiltinPattern cornerTopLeft{7}, cornerTopRight{12}, cornerBottomLeft{17}, cornerBottomRight{22};
constexpr BuiltinPattern noPattern{0};

using Step = std::array<BuiltinPattern, 3>; // unused places hold noPattern
using Family = std::array<Step, 8>;

// Family 1 is the first entry. Families 1 to 4 have four steps and leave the other places empty;
// family 5 has eight. Families 3 and 5 begin with inkRight, so there the odd steps include
// inkRight and inkLeft.
constexpr Family families[] = {
    {{{inkAbove}, {inkLeft}, {inkBelow}, {inkRight}}},
    {{{inkAbove, aboveAndRight, aboveAndLeft},
      {inkLeft, leftAndAbove, leftAndBelow},
      {inkBelow, belowAndRight, belowAndLeft},
      {inkRight, rightAndAbove, rightAndBelow}}},
    {{{inkRight, cornerTopRight},
      {inkBelow, cornerBottomRight},
      {inkLeft, cornerBottomLeft},
      {inkAbove, cornerTopLeft}}},
    {{{inkAbove, cornerTopLeft, cornerTopRight},
      {inkLeft, cornerBottomLeft, cornerTopLeft},
      {inkBelow, cornerBottomRight, cornerBottomLeft},
      {inkRight, cornerTopRight, cornerBottomRight}}},
    {{{inkRight},
      {inkBelow},
      {inkLeft},
      {inkAbove},
      {cornerTopRight},
      {cornerBottomRight},
      {cornerBottomLeft},
      {cornerTopLeft}}},
};

void addMatches(Bitmap& image, const Step& step, Bitmap& matches, Bitmap& allMatches) {
    // An image combined with itself by Xor is blank, which wipes the matches of the step before.
    Bm_RasterOp(allMatches, allMatches, RasterCode::Xor);
    for (BuiltinPattern pattern : step) {
        if (pattern == noPattern) break;
        Bm_ErodeStrel(image, matches, builtinPattern(pattern));
        Bm_RasterOp(matches, allMatches, RasterCode::Or);
    }
    // The image changes only after all patterns of the step were tried, so they all look at the
    // same ink and their order does not matter.
    Bm_RasterOp(allMatches, image, RasterCode::Or);
}

}

int Bm_DirectionalFill(const Bitmap& source, Bitmap& destination, int kind, int family, int steps, int rounds) {
    constexpr int onlyKind = 3;
    if (source.data != destination.data) Bm_CopyWords(source, destination);
    if (kind != onlyKind || family < 1 || family > int(std::size(families))) return -1;
    Bitmap matches = Bm_Clone(destination, false), allMatches = Bm_Clone(destination, false);
    for (int round = 0; round < rounds; ++round)
        for (size_t i = 0; i < families[family - 1].size(); ++i) {
            const Step& step = families[family - 1][i];
            // Steps count from 1 but i from 0, so i = 0 and i = 2 are the odd ones.
            int group = i % 2 == 0 ? FillSteps::Odd : FillSteps::Even;
            if (step[0] != noPattern && steps & group) addMatches(destination, step, matches, allMatches);
        }
    return 0;
}
