#include "LetterPress.h"

#include "SteadyMath.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>
#include <vector>

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

namespace maker {

namespace {

constexpr int margin = 5; // pixels of paper around the ink, room for blur and spread

struct GreyImage {
    int width, height;
    std::vector<float> ink; // 0 to 1
};

// One pass of a normal distribution along rows (step 1) or columns (step width). The paper around the ink is wide
// enough that no ink comes from one row into the next.
void blurAlong(GreyImage& image, int step, const std::vector<float>& kernel) {
    const int reach = int(kernel.size()) - 1, size = int(image.ink.size());
    std::vector<float> before(size_t(size + 2 * reach * step));
    std::ranges::copy(image.ink, before.begin() + reach * step);
    const float* middle = before.data() + reach * step;
    for (float& ink : image.ink) ink *= kernel[0];
    for (int k = 1; k <= reach; ++k)
        for (int i = 0; i < size; ++i)
            image.ink[i] = image.ink[i] + kernel[k] * middle[i - k * step] + kernel[k] * middle[i + k * step];
}

void blur(GreyImage& image, double deviation) {
    if (deviation < 0.1) return;
    const int reach = std::min(margin - 1, int(deviation * 3) + 1);
    std::vector<float> kernel;
    double total = 0;
    for (int k = 0; k <= reach; ++k) {
        kernel.push_back(float(steadyExp(-0.5 * k * k / (deviation * deviation))));
        total += k ? 2 * kernel[k] : kernel[k];
    }
    for (float& weight : kernel) weight = float(weight / total);
    blurAlong(image, 1, kernel);
    blurAlong(image, image.width, kernel);
}

struct Piece {
    std::vector<int> pixels;
};

std::vector<Piece> piecesOf(const ByteRaster& image) {
    std::vector<Piece> pieces;
    std::vector<uint8_t> seen(image.pixels.size());
    for (int start = 0; start < int(image.pixels.size()); ++start) {
        if (!image.pixels[start] || seen[start]) continue;
        Piece piece{{start}};
        seen[start] = 1;
        for (size_t i = 0; i < piece.pixels.size(); ++i) {
            const int x = piece.pixels[i] % image.width, y = piece.pixels[i] / image.width;
            for (int ny = std::max(y - 1, 0); ny <= std::min(y + 1, image.height - 1); ++ny)
                for (int nx = std::max(x - 1, 0); nx <= std::min(x + 1, image.width - 1); ++nx) {
                    const int next = ny * image.width + nx;
                    if (!image.pixels[next] || seen[next]) continue;
                    seen[next] = 1;
                    piece.pixels.push_back(next);
                }
        }
        pieces.push_back(std::move(piece));
    }
    return pieces;
}

// Takes away the specks that the page cleaning takes away too. Gives the number of pieces left.
int dropSpecks(ByteRaster& image) {
    const std::vector<Piece> pieces = piecesOf(image);
    size_t largest = 0;
    for (const Piece& piece : pieces) largest = std::max(largest, piece.pixels.size());
    const size_t smallestKept = std::max<size_t>(largest / 40, largest > 20 ? 3 : 1);
    int kept = 0;
    for (const Piece& piece : pieces) {
        if (piece.pixels.size() >= smallestKept) {
            ++kept;
            continue;
        }
        for (int pixel : piece.pixels) image.pixels[pixel] = 0;
    }
    return kept;
}

// Crops to the ink. `baseline` is the row on which the letters stand.
std::optional<PrintedLetter> cropped(const ByteRaster& image, int baseline, int pieces) {
    int left = image.width, right = -1, top = image.height, bottom = -1;
    for (int y = 0; y < image.height; ++y)
        for (int x = 0; x < image.width; ++x)
            if (image.pixels[size_t(y) * image.width + x]) {
                left = std::min(left, x), right = std::max(right, x);
                top = std::min(top, y), bottom = std::max(bottom, y);
            }
    if (right < 0) return std::nullopt;
    PrintedLetter letter{{right - left + 1, bottom - top + 1, {}}, baseline - top, baseline - bottom - 1, pieces};
    letter.raster.pixels.reserve(size_t(letter.raster.width) * letter.raster.height);
    for (int y = top; y <= bottom; ++y) {
        const uint8_t* row = &image.pixels[size_t(y) * image.width];
        letter.raster.pixels.insert(letter.raster.pixels.end(), row + left, row + right + 1);
    }
    return letter;
}

}

struct LetterPress::Face {
    FT_Library library = nullptr;
    FT_Face face = nullptr;

    ~Face() {
        if (face) FT_Done_Face(face);
        if (library) FT_Done_FreeType(library);
    }
};

LetterPress::LetterPress(const FontEntry& font) : face(std::make_unique<Face>()) {
    if (FT_Init_FreeType(&face->library)) throw std::runtime_error("FreeType does not start");
    if (FT_New_Face(face->library, font.path.c_str(), 0, &face->face) ||
        FT_Select_Charmap(face->face, FT_ENCODING_UNICODE))
        throw std::runtime_error("the font " + font.path + " is damaged");
}

LetterPress::~LetterPress() = default;
LetterPress::LetterPress(LetterPress&&) noexcept = default;

bool LetterPress::has(char32_t letter) const { return FT_Get_Char_Index(face->face, letter) != 0; }

double LetterPress::overhang(char32_t letter) const {
    if (FT_Load_Glyph(face->face, FT_Get_Char_Index(face->face, letter), FT_LOAD_NO_SCALE)) return 0;
    const FT_Glyph_Metrics& metrics = face->face->glyph->metrics;
    return double(metrics.horiBearingX + metrics.width - metrics.horiAdvance) / face->face->units_per_EM;
}

namespace {

// The outlines of the letters as they lie on the paper
class LaidOutlines {
public:
    explicit LaidOutlines(FT_Library library) : library(library) {}
    ~LaidOutlines() {
        for (FT_Outline& outline : outlines) FT_Outline_Done(library, &outline);
    }
    LaidOutlines(const LaidOutlines&) = delete;
    LaidOutlines& operator=(const LaidOutlines&) = delete;

    void add(const FT_Outline& design, double penX, const Impression& how) {
        FT_Outline outline;
        FT_Outline_New(library, FT_UInt(design.n_points), design.n_contours, &outline);
        outlines.push_back(outline);
        FT_Outline_Copy(&design, &outlines.back());
        const FT_Pos spread = FT_Pos(how.inkSpread * 64);
        if (spread) {
            FT_Outline_Embolden(&outlines.back(), spread);
            FT_Outline_Translate(&outlines.back(), -spread / 2, -spread / 2);
        }
        FT_Outline_Translate(&outlines.back(), FT_Pos(penX * 64), FT_Pos(how.shiftY * 64));
        const double turn = how.turn, fall = 1 - turn * turn / 2; // angles are small
        FT_Matrix matrix{FT_Fixed(fall * how.widening * 65536), FT_Fixed((how.lean - turn) * 65536),
                         FT_Fixed(turn * how.widening * 65536), FT_Fixed(fall * 65536)};
        FT_Outline_Transform(&outlines.back(), &matrix);
        FT_BBox own;
        FT_Outline_Get_CBox(&outlines.back(), &own);
        box = {std::min(box.xMin, own.xMin), std::min(box.yMin, own.yMin), std::max(box.xMax, own.xMax),
               std::max(box.yMax, own.yMax)};
    }

    // On paper whose lower left corner lies at this pixel; false when one can't be drawn.
    bool drawOn(GreyImage& paper, int left, int bottom) {
        std::vector<uint8_t> coverage(paper.ink.size());
        for (FT_Outline& outline : outlines) {
            std::fill(coverage.begin(), coverage.end(), 0);
            FT_Outline_Translate(&outline, -left * 64, -bottom * 64);
            FT_Bitmap target{unsigned(paper.height),
                             unsigned(paper.width),
                             paper.width,
                             coverage.data(),
                             256,
                             FT_PIXEL_MODE_GRAY,
                             0,
                             nullptr};
            if (FT_Outline_Get_Bitmap(library, &outline, &target)) return false;
            for (size_t i = 0; i < coverage.size(); ++i)
                paper.ink[i] = std::max(paper.ink[i], float(coverage[i]) / 255);
        }
        return true;
    }

    FT_BBox box{32767 * 64, 32767 * 64, -32767 * 64, -32767 * 64}; // around all, in parts of 64 to a pixel

private:
    FT_Library library;
    std::vector<FT_Outline> outlines;
};

ByteRaster scanned(const GreyImage& paper, const Impression& how, RandomNumbers& wear) {
    ByteRaster image{paper.width, paper.height, std::vector<uint8_t>(paper.ink.size())};
    for (size_t i = 0; i < paper.ink.size(); ++i) {
        const bool isDoubtful = std::abs(paper.ink[i] - how.threshold) < how.noise * RandomNumbers::beyondNormal;
        if (how.noise > 0 && !isDoubtful) wear.skipNormals(1);
        image.pixels[i] = paper.ink[i] + (isDoubtful ? how.noise * wear.normal() : 0) > how.threshold;
    }
    return image;
}

}

std::optional<PrintedLetter> LetterPress::print(std::u32string_view text, const Impression& how, RandomNumbers& wear) {
    FT_Set_Char_Size(face->face, 0, FT_F26Dot6(how.emSize * 64), 72, 72);
    LaidOutlines outlines(face->library);
    double penX = how.shiftX;
    for (char32_t letter : text) {
        const FT_UInt glyph = FT_Get_Char_Index(face->face, letter);
        if (!glyph || FT_Load_Glyph(face->face, glyph, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP)) return std::nullopt;
        if (face->face->glyph->outline.n_points == 0) return std::nullopt;
        outlines.add(face->face->glyph->outline, penX, how);
        penX += double(face->face->glyph->linearHoriAdvance) / 65536 + how.letterGap;
    }

    const FT_BBox& box = outlines.box;
    const int left = int(box.xMin >> 6) - margin, bottom = int(box.yMin >> 6) - margin;
    const int width = int(box.xMax >> 6) + 1 + margin - left, height = int(box.yMax >> 6) + 1 + margin - bottom;
    if (box.yMax - box.yMin >= 2 * 64 * how.mostRows) { // what loses half of its height is none anyway
        if (how.noise > 0) wear.skipNormals(width * height);
        return std::nullopt;
    }
    GreyImage paper{width, height, std::vector<float>(size_t(width) * height)};
    if (!outlines.drawOn(paper, left, bottom)) return std::nullopt;
    blur(paper, how.blur);
    ByteRaster image = scanned(paper, how, wear);
    const int pieces = dropSpecks(image);
    std::optional<PrintedLetter> letter = cropped(image, height + bottom, pieces);
    // A light print may leave no more than a speck, which would pass for any letter.
    const auto isLost = [](int printed, FT_Pos drawn) { return 2 * 64 * printed < drawn; };
    if (letter &&
        (isLost(letter->raster.width, box.xMax - box.xMin) || isLost(letter->raster.height, box.yMax - box.yMin)))
        return std::nullopt;
    return letter;
}

namespace {

Impression anyPrint(double points, int dpi, RandomNumbers& random) {
    Impression how{points * dpi / 72};
    how.turn = random.between(-0.016, 0.016);
    how.widening = random.between(0.95, 1.05);
    how.shiftX = random.between(0, 1);
    how.shiftY = random.between(0, 1);
    return how;
}

}

Impression officePrint(double points, int dpi, RandomNumbers& random) {
    Impression how = anyPrint(points, dpi, random);
    // Many pages never were paper: their edges are as sharp as the pixels.
    if (random.below(4) == 0) {
        how.turn = 0;
        how.widening = 1;
        return how;
    }
    how.blur = random.between(0.35, 0.9);
    how.noise = random.between(0, 0.1);
    how.threshold = random.between(0.33, 0.67);
    // Toner spreads by up to a hundredth of an inch's tenth part; thin originals lose as much.
    how.inkSpread = random.between(-0.0008, 0.0012) * dpi;
    return how;
}

Impression coarsePrint(double points, int dpi, RandomNumbers& random) {
    Impression how = anyPrint(points, dpi, random);
    how.blur = random.between(0.5, 1.2);
    how.noise = random.between(0.1, 0.25);
    how.threshold = random.between(0.25, 0.7);
    how.inkSpread = random.between(-0.002, 0.003) * dpi;
    return how;
}

}
