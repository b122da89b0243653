/*
 * Damages a sheet of ink and turns it into a black and white image, as worn print or a poor scan
 * would show it. addRubbish, hollowOut and addSurroundings change a sheet in place, with
 * Sheet::fill as the shared brush. scanned works on its own copy: it bends, fades and blurs the
 * ink, adds grain and compares it with a threshold, and only then puts dots, halved rows and
 * streaks on the finished pixels. noiseLike feeds the bending, the fading, the mottle and the
 * grain. Wear scales the blur, the fading and the grain; at 0 these and the bending drop out.
 */
#include "Sheet.h"

#include <algorithm>
#include <cmath>

namespace maker {

namespace {

// Smooth noise around 0 with a deviation near 1, whose spots are so wide and high.
Sheet noiseLike(const Sheet& sheet, float spotWidth, float spotHeight, Dice& dice) {
    // The random start and the right-hand neighbour need knots beyond the width: 100 columns with
    // spots of 30 give 6 knots, places stay below 4.4, and knots 4 and 5 are the last ones read.
    Sheet knots(int(float(sheet.width) / spotWidth) + 3, int(float(sheet.height) / spotHeight) + 3);
    for (float& knot : knots.ink) knot = dice.from(-2.2, 2.2);
    // The knots are first blended along x, into one row for each row of knots, and these rows then
    // along y.
    Sheet rows(sheet.width, knots.height), noise(sheet.width, sheet.height);
    const float firstX = dice.from(0, 1), firstY = dice.from(0, 1);
    for (int y = 0; y < knots.height; ++y)
        for (int x = 0; x < sheet.width; ++x) {
            const float place = firstX + float(x) / spotWidth, *knot = knots.row(y) + int(place);
            rows.row(y)[x] = knot[0] + (place - float(int(place))) * (knot[1] - knot[0]);
        }
    for (int y = 0; y < sheet.height; ++y) {
        const float place = firstY + float(y) / spotHeight, share = place - float(int(place));
        const float *above = rows.row(int(place)), *below = above + sheet.width;
        for (int x = 0; x < sheet.width; ++x) noise.row(y)[x] = above[x] + share * (below[x] - above[x]);
    }
    return noise;
}

// Sheets have paper all around, so ink that would pass from one row's end into the next row is none.
void blurAlong(Sheet& sheet, int step, float deviation) {
    // Below this even the nearest neighbour would weigh less than 0.0004.
    if (deviation < 0.25F) return;
    // The sums read from this untouched copy, or ink already spread would spread again.
    const std::vector<float> sharp = sheet.ink;
    const int size = int(sharp.size());
    float total = 1;
    // A step of 1 blurs along the rows, a step of the sheet's width along the columns. For a
    // deviation of 1, the distances 1 to 3 weigh 0.61, 0.14 and 0.01, and total comes to 2.51.
    for (int distance = 1; float(distance) < 2.6F * deviation + 0.5F && distance * step < size; ++distance) {
        const float weight = std::exp(-0.5F * float(distance * distance) / (deviation * deviation));
        const size_t shift = size_t(distance * step);
        for (size_t i = shift; i < sharp.size(); ++i) sheet.ink[i] += weight * sharp[i - shift];
        for (size_t i = shift; i < sharp.size(); ++i) sheet.ink[i - shift] += weight * sharp[i];
        total += 2 * weight;
    }
    for (float& ink : sheet.ink) ink /= total;
}

// No two faces draw a letter alike, and no line is quite level.
Sheet bent(const Sheet& sheet, float size, Dice& dice) {
    const float spot = size * dice.from(0.35, 0.9), reach = size * dice.from(0.005, 0.028);
    const Sheet across = noiseLike(sheet, spot, spot, dice), down = noiseLike(sheet, spot, spot, dice);
    // At either end a wide line is off by the drawn share of the size. Counting at least 8 sizes
    // as the width keeps short lines from tilting steeply.
    const float slope = dice.around(0.06) * size / std::max(float(sheet.width), 8 * size) * 2;
    Sheet result(sheet.width, sheet.height);
    for (int y = 0; y < sheet.height; ++y)
        for (int x = 0; x < sheet.width; ++x) {
            // Each pixel of the result looks up where it comes from, which leaves no holes. The
            // 1.01 keeps the neighbours to the right and below inside: at a width of 100, the last
            // pair of columns read is 98 and 99.
            const float fromX = std::clamp(float(x) + reach * across.row(y)[x], 0.0F, float(sheet.width) - 1.01F);
            const float fromY = std::clamp(float(y) + reach * down.row(y)[x] + slope * float(x - sheet.width / 2), 0.0F,
                                           float(sheet.height) - 1.01F);
            const float *near = sheet.row(int(fromY)) + int(fromX), right = fromX - float(int(fromX));
            const float upper = near[0] + right * (near[1] - near[0]);
            const float lower = near[sheet.width] + right * (near[sheet.width + 1] - near[sheet.width]);
            result.row(y)[x] = upper + (fromY - float(int(fromY))) * (lower - upper);
        }
    return result;
}

void fade(Sheet& sheet, float spotWidth, float spotHeight, float depth, Dice& dice) {
    const Sheet noise = noiseLike(sheet, spotWidth, spotHeight, dice);
    // Multiplying leaves blank paper blank, and a depth of 0 changes nothing.
    for (size_t i = 0; i < sheet.ink.size(); ++i) sheet.ink[i] *= std::clamp(1 - depth * noise.ink[i], 0.0F, 1.25F);
}

// Grey or coloured print in an image of black and white: a pattern of white dots lies over it.
void dither(ByteRaster& image, float size, Dice& dice) {
    constexpr int ranks[4][4] = {{0, 8, 2, 10}, {12, 4, 14, 6}, {3, 11, 1, 9}, {15, 7, 13, 5}};
    // Each rank from 0 to 15 stands once in a tile, so white tells how many of 16 dots are
    // cleared: 4 takes ranks 0 to 3, a quarter of the ink.
    const int white = 1 + dice.below(7), dot = size > 28 && dice.percent(40) ? 2 : 1, shift = dice.below(8);
    const bool isEven = dice.percent(60);
    for (int y = 0; y < image.height; ++y)
        for (int x = 0; x < image.width; ++x)
            if ((isEven ? ranks[y / dot % 4][(x + shift) / dot % 4] : dice.below(16)) < white) image.row(y)[x] = 0;
}

// A fax of the usual kind sends one row for two.
void halveRows(ByteRaster& image, Dice& dice) {
    // Kind 0 keeps the ink of both rows of a pair; the others repeat the upper row, and what only
    // the lower one had is lost. The height stays the same.
    const int kind = dice.below(3);
    for (int y = dice.below(2); y + 1 < image.height; y += 2)
        for (int x = 0; x < image.width; ++x) {
            uint8_t &upper = image.row(y)[x], &lower = image.row(y + 1)[x];
            upper = lower = kind == 0 ? upper | lower : upper;
        }
}

// Dust on a scanner, a crease, a nozzle that is dry: a thin white line along the print, or lines of any colour across.
void addStreaks(ByteRaster& image, const LinePlace& place, Dice& dice) {
    const auto anyWidth = [&] { return 1 + int(place.capitalHeight * dice.from(0, 0.11)); };
    if (dice.percent(55)) {
        const int top = int(place.baseline - place.capitalHeight * dice.from(0, 1));
        // Fills whole rows in one run, so the rows from top on must lie inside the image, even
        // when top is at the baseline.
        std::fill_n(image.row(top), anyWidth() * image.width, 0);
        return;
    }
    for (int streaks = 1 + dice.below(2); streaks > 0; --streaks) {
        // Cut off at the right edge, or the run would go on in the next row.
        const int left = dice.below(image.width), width = std::min(anyWidth(), image.width - left);
        const bool isBlack = dice.percent(50);
        for (int y = 0; y < image.height; ++y) std::fill_n(image.row(y) + left, width, isBlack);
    }
}

// A pale word across the page, as "DRAFT", comes as slanting bands of single dots.
void addWatermark(ByteRaster& image, float size, Dice& dice) {
    const float grey = dice.from(0.08, 0.3), period = size * dice.from(3, 12), band = period * dice.from(0.25, 0.8);
    // The 20 periods keep the sum below positive where lean is negative. Otherwise fmod would give
    // a negative rest, which counts as inside the band.
    const float lean = dice.around(0.8), shift = period * (20 + dice.from(0, 1));
    // Spreads rounding errors with one row of memory: owed[x] is what earlier pixels passed on to
    // column x. Of each error 45% goes to the right, 30% straight down and 25% down to the left,
    // so the dots add up to about the wanted grey. The extra element takes what the last column
    // passes on.
    std::vector<float> owed(size_t(image.width) + 1);
    for (float& error : owed) error = dice.around(0.2);
    for (int y = 0; y < image.height; ++y)
        for (size_t x = 0; x < size_t(image.width); ++x) {
            const bool isInBand = std::fmod(shift + float(x) + lean * float(y), period) < band;
            const float wanted = owed[x] + (isInBand ? grey : 0), error = wanted - (wanted > 0.5F);
            image.row(y)[x] |= wanted > 0.5F;
            owed[x + 1] += 0.45F * error;
            // Assigned, not added: the old value is used up, and from here on the element belongs
            // to the next row.
            owed[x] = 0.3F * error;
            if (x > 0) owed[x - 1] += 0.25F * error;
        }
}

// How dark the middle of the usual stroke is.
float inkLevel(const Sheet& sheet) {
    // An average in which dark pixels weigh far more than pale edges: one pixel of 1 and one of
    // 0.5 give 1.0625 / 1.125, about 0.94. The tiny start value avoids dividing 0 by 0 on a blank
    // sheet.
    double squares = 1e-9, cubes = 0;
    for (const float ink : sheet.ink) {
        squares += ink * ink * ink;
        cubes += ink * ink * ink * ink;
    }
    return std::max(0.05F, float(cubes / squares));
}

// Of pale print only the middles of the strokes are left.
float anyThreshold(float inkLevel, float wear, Dice& dice) {
    if (wear < 0.4F && dice.percent(10)) return inkLevel * dice.from(0.7, 0.98);
    // With wear, the threshold lies around 0.53 of the ink level, up to 0.3 to either side at a
    // wear of 1.
    return wear > 0 ? inkLevel * (0.53F + (0.1F + 0.2F * wear) * dice.from(-1, 1)) : dice.from(0.25, 0.55);
}

void addNeighbour(Sheet& sheet, const Sheet& line, int rowsDown, Dice& dice) {
    // The columns wrap around by this shift, so the neighbour does not repeat the letters straight
    // above or below themselves.
    const int shift = dice.below(sheet.width);
    // Only rows that have a source are visited: with 60 rows and rowsDown at -20, rows 0 to 39
    // take from 20 to 59.
    for (int y = std::max(0, rowsDown); y < std::min(sheet.height, sheet.height + rowsDown); ++y)
        for (int x = 0; x < sheet.width; ++x)
            sheet.row(y)[x] = std::max(sheet.row(y)[x], line.row(y - rowsDown)[(x + shift) % sheet.width]);
}

void addRuling(Sheet& sheet, float row, float size, Dice& dice) {
    const float width = float(sheet.width), thickness = size * dice.from(0.03, 0.11), slope = dice.around(0.003);
    const float left = dice.percent(50) ? 0 : dice.from(0, 0.7) * width;
    const float right = dice.percent(50) ? width : left + dice.from(0.15, 0.7) * width;
    // A dash as long as its period makes a solid line: where one piece ends at 10.3 and the next
    // begins, fill adds 0.3 and 0.7 to the same pixel.
    const float period = size * dice.from(0.25, 0.9), dash = period * (dice.percent(70) ? 1 : dice.from(0.3, 0.85));
    for (float x = left; x < right; x += period) sheet.fill(x, row + slope * x, x + dash, row + slope * x + thickness);
}

// Of a button, a field or a cell, close around the words.
void addFrame(Sheet& sheet, const LinePlace& place, Dice& dice) {
    // Unpacked by position, so this depends on the order of the fields in LinePlace.
    const auto [baseline, size] = place;
    const float thick = size * dice.from(0.04, 0.12), room = size * dice.from(0.15, 0.6);
    const float left = size * dice.from(0, 0.15), right = float(sheet.width) - size * dice.from(0.1, 0.25);
    const float top = baseline - size - room - thick, bottom = baseline + room;
    for (const float y : {top, bottom}) sheet.fill(left, y, right + thick, y + thick);
    for (const float x : {left, right}) sheet.fill(x, top, x + thick, bottom);
}

// The dots of a tint behind the print, or of dirt all over.
void addDottedGround(Sheet& sheet, float size, Dice& dice) {
    const float step = size * dice.from(0.14, 0.45), side = std::min(step * dice.from(0.2, 0.45), size * 0.13F);
    // A shift of half a step sets each row of dots between those of the row before; without it
    // they form a square grid.
    const float disorder = dice.percent(60) ? 0 : step * dice.from(0.1, 0.6), shift = dice.percent(50) ? 0 : step / 2;
    const double percent = dice.percent(60) ? 100 : dice.from(10, 90);
    float first = dice.from(0, step);
    for (float y = dice.from(0, step); y < float(sheet.height); y += step, first = std::fmod(first + shift, step))
        for (float x = first; x < float(sheet.width); x += step) {
            const float left = x + dice.around(disorder), top = y + dice.around(disorder);
            if (dice.percent(percent)) sheet.fill(left, top, left + side, top + side);
        }
}

void addPenStroke(Sheet& sheet, float size, Dice& dice) {
    float x = dice.from(0, sheet.width), y = dice.from(0, sheet.height), heading = dice.from(0, 6.3);
    // The heading turns by the same angle at each step of one pixel, so the stroke is an arc of a
    // circle.
    const float bend = dice.around(1) / size, half = size * dice.from(0.02, 0.06);
    for (int steps = int(size * dice.from(0.5, 4)); steps > 0; --steps) {
        sheet.fill(x - half, y - half, x + half, y + half, 0.6F);
        x += std::cos(heading);
        y += std::sin(heading += bend);
    }
}

// Loops as a quick hand makes them, which are no letters.
void addScribble(Sheet& sheet, const LinePlace& place, float left, float right, Dice& dice) {
    const float size = place.capitalHeight, half = size * dice.from(0.02, 0.07), lean = dice.from(-0.2, 0.9);
    const float slope = dice.around(0.08), middle = place.baseline - size * dice.from(0, 0.8),
                stride = dice.from(0.03, 0.2);
    // The pen circles with phase, about 157 steps to a loop, while x moves on. across and down are
    // the loop's present half width and half height. Each step closes 3% of their gap to the
    // wanted values, so loops change size without a jump.
    float phase = 0, across = 0, down = 0, wantedAcross = 0, wantedDown = 0;
    for (float x = left; x < right; x += stride * size * 0.04F, phase += 0.04F) {
        // wantedDown is 0 only at the first step, which forces a first draw. Later ones come about
        // every 67 steps.
        if (dice.percent(1.5) || wantedDown == 0) {
            wantedAcross = size * dice.upTo(0.6);
            wantedDown = size * dice.from(0.1, 1.2);
        }
        across += 0.03F * (wantedAcross - across);
        down += 0.03F * (wantedDown - down);
        const float rise = down * std::sin(phase), y = middle - rise + slope * (x - left);
        const float column = std::clamp(x + across * std::cos(phase) + lean * rise, left, right);
        sheet.fill(column - half, y - half, column + half, y + half, 0.7F);
    }
}

void addBlot(Sheet& sheet, float x, float y, float halfWidth, float halfHeight) {
    for (float row = -halfHeight; row < halfHeight; ++row) {
        // Half the width of an ellipse at this row. Rounding could push the value under the root
        // below 0. Taking off 0.3 of row in the next line leans the blot to the right at its top.
        const float half = halfWidth * std::sqrt(std::max(0.0F, 1 - row * row / (halfHeight * halfHeight)));
        sheet.fill(x - half - 0.3F * row, y + row, x + half - 0.3F * row, y + row + 1);
    }
}

void addMusic(Sheet& sheet, const LinePlace& place, float left, float right, Dice& dice) {
    const float size = place.capitalHeight, gap = size * dice.from(0.25, 0.8), thin = size * dice.from(0.03, 0.08);
    const float top = place.baseline - size * dice.from(0, 2.5);
    // Starting at 5 leaves out the five lines, and the notes stand alone.
    for (int line = dice.percent(60) ? 0 : 5; line < 5; ++line)
        sheet.fill(left, top + float(line) * gap, right, top + float(line) * gap + thin);
    for (float x = left + gap; x < right - gap; x += gap * dice.from(1.6, 5)) {
        // Heads sit on the lines or between them, from half a gap above the first to half a gap
        // below the fifth. With way at 1 the stem stands on the right and goes up, with -1 on the
        // left and down.
        const float y = top + gap * float(dice.below(11) - 1) / 2, way = dice.percent(50) ? 1 : -1;
        const float stem = x + way * 0.6F * gap, tip = y - way * gap * dice.from(2, 3.5);
        addBlot(sheet, x, y, 0.65F * gap, 0.48F * gap);
        sheet.fill(stem - thin / 2, std::min(y, tip), stem + thin / 2, std::max(y, tip));
        if (dice.percent(25))
            sheet.fill(stem, tip - gap / 5, std::min(right, stem + gap * dice.from(0.6, 3)), tip + gap / 5);
    }
}

// Parts of photos, stamps and the scanner's bed.
void addMottle(Sheet& sheet, float size, float left, float right, Dice& dice) {
    // The higher least is, the fewer spots pass it and the more paper stays blank.
    const float spot = size * dice.from(0.08, 0.5), least = dice.from(-0.3, 1.4);
    const Sheet fine = noiseLike(sheet, spot * dice.factor(2), spot * dice.factor(2), dice);
    const Sheet coarse = noiseLike(sheet, size, size, dice);
    for (int y = 0; y < sheet.height; ++y)
        for (int x = std::max(0, int(left)); x < std::min(sheet.width, int(right)); ++x)
            if (fine.row(y)[x] + 0.5F * coarse.row(y)[x] > least) sheet.row(y)[x] = 1;
}

// Bar codes and hatching.
void addBars(Sheet& sheet, const LinePlace& place, float left, float right, Dice& dice) {
    const float size = place.capitalHeight, unit = size * dice.from(0.03, 0.12);
    const float top = place.baseline - size * dice.from(0.7, 2), bottom = place.baseline + size * dice.upTo(1);
    // width is set inside this call and then used by the loop's step, so a gap of 1 to 3 units
    // follows each bar.
    for (float x = left, width; x < right; x += width + unit * float(1 + dice.below(3)))
        sheet.fill(x, top, x + (width = unit * float(1 + dice.below(4))), bottom);
}

}

void addRubbish(Sheet& sheet, const LinePlace& place, float left, float right, Dice& dice) {
    const int kind = dice.below(100);
    if (kind < 35) return addScribble(sheet, place, left, right, dice);
    if (kind < 60) return addMusic(sheet, place, left, right, dice);
    // Bars need a stretch of at least two capital heights; a narrower one gets mottle instead.
    if (kind < 92 || right - left < 2 * place.capitalHeight)
        return addMottle(sheet, place.capitalHeight, left, right, dice);
    addBars(sheet, place, left, right, dice);
}

void Sheet::fill(float left, float top, float right, float bottom, float strength) {
    for (int y = std::max(0, int(top)); y < height && float(y) < bottom; ++y) {
        // Ink is added by the area covered: a fill from 2.5 to 4 across a full row gives column 2
        // half the strength and column 3 all of it. The loops cut off what lies outside the sheet,
        // so shapes may reach over its edges.
        const float ofRow = strength * (std::min(bottom, float(y + 1)) - std::max(top, float(y)));
        for (int x = std::max(0, int(left)); x < width && float(x) < right; ++x) {
            const float covered = std::min(right, float(x + 1)) - std::max(left, float(x));
            row(y)[x] = std::min(1.0F, row(y)[x] + ofRow * covered);
        }
    }
}

void hollowOut(Sheet& sheet, float size, Dice& dice) {
    Sheet wider = sheet;
    const float reach = size * dice.from(0.025, 0.06);
    blurAlong(wider, 1, reach);
    blurAlong(wider, sheet.width, reach);
    // The blurred copy, raised eightfold, is full ink wherever at least an eighth has spread, and
    // the last factor takes the letter itself out again. What stays is a dark rim around white
    // strokes.
    for (size_t i = 0; i < sheet.ink.size(); ++i)
        sheet.ink[i] = std::clamp(8 * wider.ink[i], 0.0F, 1.0F) * (1 - sheet.ink[i]);
}

void addSurroundings(Sheet& sheet, const LinePlace& place, Dice& dice) {
    const auto [baseline, size] = place;
    // Copied before anything is added, so that the second neighbour does not bring the first one
    // along.
    const Sheet line = sheet;
    const int leading = int(size * dice.from(1.3, 2));
    if (dice.percent(55)) addNeighbour(sheet, line, -leading, dice);
    if (dice.percent(55)) addNeighbour(sheet, line, leading, dice);
    if (dice.percent(8)) addRuling(sheet, baseline + size * dice.from(0, 0.45), size, dice);
    if (dice.percent(5)) addRuling(sheet, baseline - size * dice.from(1.0, 1.4), size, dice);
    if (dice.percent(0.7)) addRuling(sheet, baseline - size * dice.from(0, 1), size, dice);
    if (dice.percent(1.5)) addRuling(sheet, baseline - size * dice.from(0.3, 0.55), size, dice); // struck out
    if (dice.percent(4)) {
        const float x = dice.percent(50) ? size * dice.from(0, 0.2) : float(sheet.width) - size * dice.from(0.1, 0.3);
        sheet.fill(x, 0, x + size * dice.from(0.04, 0.12), float(sheet.height));
    }
    if (dice.percent(1.5)) addFrame(sheet, place, dice);
    if (dice.percent(4)) addDottedGround(sheet, size, dice);
    if (dice.percent(3)) addPenStroke(sheet, size, dice);
    for (int specks = dice.percent(22) ? 1 + int(dice.upTo(2.5 * sheet.width / size)) : 0; specks > 0; --specks) {
        const float x = dice.from(0, sheet.width), y = dice.from(0, sheet.height);
        const float side = size * (0.03F + dice.upTo(0.13));
        sheet.fill(x, y, x + side * dice.factor(1.5), y + side * dice.factor(1.5));
    }
}

ByteRaster scanned(Sheet sheet, const LinePlace& place, float wear, Dice& dice) {
    const float size = place.capitalHeight;
    if (wear > 0 && dice.percent(65)) sheet = bent(sheet, size, dice);
    if (dice.percent(45)) fade(sheet, size * 0.13F, size * 0.13F, wear * dice.from(0, 0.5), dice); // rough paper
    if (dice.percent(12)) fade(sheet, size * 0.08F, size * 9, wear * dice.from(0.2, 0.7), dice);   // a worn print head
    const float blur = size * wear * dice.from(0.02, 0.085) + (wear > 0 ? 0.3F : 0);
    blurAlong(sheet, 1, blur * dice.factor(1.25));
    blurAlong(sheet, sheet.width, blur * dice.factor(1.25));
    // Measured after the blur, which makes thin strokes paler, so that the threshold fits the ink
    // that is left. The fade after it is not made up for and shows as uneven print.
    const float level = inkLevel(sheet);
    if (dice.percent(50))
        fade(sheet, size * dice.from(0.4, 3), size * dice.from(0.4, 2), wear * dice.from(0, 0.3), dice);
    const float threshold = anyThreshold(level, wear, dice);
    const float spot = dice.from(1, 1 + size * 0.09);
    // The noise stays within 2.2 of 0, so with this cap the grain reaches at most 0.99 of the
    // threshold and cannot blacken blank paper by itself.
    const float grain = std::min(wear * level * dice.from(0, 0.17), threshold * 0.45F);
    const Sheet noise = noiseLike(sheet, spot, spot, dice);
    ByteRaster image{sheet.width, sheet.height, std::vector<uint8_t>(sheet.ink.size())};
    for (size_t i = 0; i < sheet.ink.size(); ++i) image.pixels[i] = sheet.ink[i] + grain * noise.ink[i] > threshold;
    // Clearing dots comes before the watermark, whose own single dots would otherwise be thinned
    // out as well. Streaks come last and cross everything.
    if (wear < 0.5F && dice.percent(8)) dither(image, size, dice);
    if (wear < 0.6F && dice.percent(3)) addWatermark(image, size, dice);
    if (wear < 0.7F && size > 17 && dice.percent(4)) halveRows(image, dice);
    if (dice.percent(4)) addStreaks(image, place, dice);
    return image;
}

}
