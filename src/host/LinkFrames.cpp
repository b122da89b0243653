#include "host/LinkFrames.h"

#include <algorithm>
#include <cstddef>
#include <cstdlib>
#include <optional>
#include <vector>

namespace hostara {

namespace {

constexpr int narrowest = 10, highest = 200;
constexpr int same = 3;        // a program draws a frame in one grey
constexpr int leastApart = 10; // of the paper's
constexpr int away = 2;        // from soft edges

struct Frame {
    int left, top, right, bottom, thickness;
    uint8_t grey, paper;
};

class FrameSearch {
public:
    explicit FrameSearch(const GreyImage& image) : image(image) {}

    int endOfSide(int x, int y) const { return endFrom(x, y, 1, 0, image.width, greyAt(x, y)); }

    // The pixel lies in the upper side of a frame, anywhere but in its corners.
    std::optional<Frame> at(int x, int y) const {
        const uint8_t grey = greyAt(x, y);
        Frame frame{.left = endFrom(x, y, -1, 0, image.width, grey),
                    .top = endFrom(x, y, 0, -1, highest, grey),
                    .right = endFrom(x, y, 1, 0, image.width, grey),
                    .grey = grey};
        if (frame.right - frame.left < narrowest) return {};
        frame.bottom = endFrom(frame.left, frame.top, 0, 1, highest, grey);
        if (frame.bottom - frame.top < narrowest || !hasAllSides(frame)) return {};
        frame.thickness = thicknessOf(frame);
        const int inner = frame.thickness + away;
        frame.paper = lightGrey(frame, frame.top - away);
        for (const int row : {frame.top + inner, frame.bottom - inner, frame.bottom + away})
            frame.paper = std::min(frame.paper, lightGrey(frame, row));
        const bool isOnPaper = frame.paper >= frame.grey + leastApart; // or it is the ground of light letters
        return isOnPaper && isAroundWord(frame) ? std::optional(frame) : std::nullopt;
    }

private:
    const GreyImage& image;

    uint8_t greyAt(int x, int y) const { return image.pixels[size_t(y) * size_t(image.width) + size_t(x)]; }

    bool goesOn(int x, int y, uint8_t grey) const {
        return x >= 0 && y >= 0 && x < image.width && y < image.height && std::abs(greyAt(x, y) - grey) <= same;
    }

    int endFrom(int x, int y, int across, int down, int most, uint8_t grey) const {
        int steps = 0;
        while (steps < most && goesOn(x + across * (steps + 1), y + down * (steps + 1), grey)) ++steps;
        return across ? x + across * steps : y + down * steps;
    }

    bool hasAllSides(const Frame& frame) const {
        return endFrom(frame.left, frame.top, 1, 0, image.width, frame.grey) == frame.right &&
               endFrom(frame.right, frame.top, 0, 1, highest, frame.grey) == frame.bottom &&
               endFrom(frame.left, frame.bottom, 1, 0, image.width, frame.grey) == frame.right;
    }

    // Of its thickest side. Letters may touch it nearly everywhere.
    int thicknessOf(const Frame& frame) const {
        const int height = frame.bottom - frame.top, width = frame.right - frame.left;
        int left = width, top = height, right = width, bottom = height;
        for (int x = frame.left; x <= frame.right; ++x) {
            top = std::min(top, endFrom(x, frame.top, 0, 1, top, frame.grey) - frame.top);
            bottom = std::min(bottom, frame.bottom - endFrom(x, frame.bottom, 0, -1, bottom, frame.grey));
        }
        for (int y = frame.top; y <= frame.bottom; ++y) {
            left = std::min(left, endFrom(frame.left, y, 1, 0, left, frame.grey) - frame.left);
            right = std::min(right, frame.right - endFrom(frame.right, y, -1, 0, right, frame.grey));
        }
        return std::max({left, top, right, bottom}) + 1;
    }

    // That an eighth of the row is as light as, between its upright sides. Letters stand there, too.
    uint8_t lightGrey(const Frame& frame, int y) const {
        const uint8_t* row = &image.pixels[size_t(std::clamp(y, 0, image.height - 1)) * size_t(image.width)];
        std::vector<uint8_t> greys(row + frame.left, row + frame.right + 1);
        const auto light = greys.end() - std::ssize(greys) / 8 - 1;
        std::ranges::nth_element(greys, light);
        return *light;
    }

    // One line, as links are: cells and boxes leave more white around theirs. Check boxes hold one mark and are as wide
    // as high.
    bool isAroundWord(const Frame& frame) const {
        const int inner = frame.thickness + 1, left = frame.left + inner, right = frame.right - inner,
                  top = frame.top + inner, bottom = frame.bottom - inner, width = right - left + 1,
                  height = bottom - top + 1;
        if (height < narrowest / 2 || width < 2 || height < 2 * frame.thickness) return false;
        auto columns = std::vector<bool>(size_t(width)), rows = std::vector<bool>(size_t(height));
        for (int x = left; x <= right; ++x)
            if (goesOn(x, top, frame.grey) && endFrom(x, top, 0, 1, height, frame.grey) >= bottom)
                return false; // a ruling parts it
        for (int y = top; y <= bottom; ++y)
            for (int x = left; x <= right; ++x)
                if (greyAt(x, y) + leastApart < frame.grey) columns[size_t(x - left)] = rows[size_t(y - top)] = true;
        const std::vector<int> across = gapsIn(columns), down = gapsIn(rows);
        const bool mayBeCheckBox = 6 * width > 5 * height && 5 * width < 6 * height;
        return 4 * std::max(across.front(), across.back()) <= height + 8 && 6 * std::ranges::max(down) <= height + 12 &&
               (across.size() > 2 || !mayBeCheckBox);
    }

    // Lengths of what is blank: before the ink, between it and behind it. The first and the last may be 0.
    static std::vector<int> gapsIn(const std::vector<bool>& ink) {
        std::vector<int> gaps(1);
        for (size_t i = 0; i < ink.size(); ++i) {
            if (!ink[i])
                ++gaps.back();
            else if (gaps.back() > 0 || gaps.size() == 1)
                gaps.push_back(0);
        }
        return gaps;
    }
};

uint8_t& greyAt(GreyImage& image, int x, int y) { return image.pixels[size_t(y) * size_t(image.width) + size_t(x)]; }

// Whatever is darker stays: letters that touch it.
void remove(const Frame& frame, GreyImage& image) {
    constexpr int soft = 1; // its edges
    const int inner = frame.thickness + soft;
    for (int y = std::max(frame.top - soft, 0); y <= std::min(frame.bottom + soft, image.height - 1); ++y)
        for (int x = std::max(frame.left - soft, 0); x <= std::min(frame.right + soft, image.width - 1); ++x) {
            uint8_t& pixel = greyAt(image, x, y);
            const bool isInside = x >= frame.left + inner && x <= frame.right - inner && y >= frame.top + inner &&
                                  y <= frame.bottom - inner;
            if (!isInside && pixel + same >= frame.grey) pixel = frame.paper;
        }
}

struct Stroke {
    int x = 0, top = 0, bottom = -1;
    int height() const { return bottom - top + 1; }
};

// The longest one of this column beside the frame.
Stroke strokeBeside(const Frame& frame, int x, GreyImage& image) {
    Stroke longest;
    if (x < 0 || x >= image.width) return longest;
    const int end = std::min(frame.bottom + frame.thickness, image.height - 1);
    for (int y = std::max(frame.top - frame.thickness, 0), top = y; y <= end; ++y) {
        if (2 * greyAt(image, x, y) >= frame.paper)
            top = y + 1;
        else if (y - top >= longest.height())
            longest = {x, top, y};
    }
    return longest;
}

// The frame of a link within brackets covers their feet, and the strokes that are left would pass for figures.
// `inwards` is 1 at the frame's left side and -1 at its right side.
void redrawBracket(const Frame& frame, int side, int inwards, GreyImage& image) {
    const int height = frame.bottom - frame.top + 1;
    Stroke stem;
    int top = frame.bottom, bottom = frame.top; // of all that stands between it and the frame
    for (int x = side - inwards; std::abs(x - side) <= height / 6; x -= inwards) {
        const Stroke stroke = strokeBeside(frame, x, image);
        if (stroke.height() <= stem.height()) continue;
        stem = stroke;
        top = std::min(top, stem.top);
        bottom = std::max(bottom, stem.bottom);
    }
    const bool isStraight = 10 * stem.height() >= 9 * (bottom - top + 1); // round brackets bend towards the frame
    const bool isRuling = stem.height() > height + frame.thickness;
    if (3 * stem.height() < 2 * height || !isStraight || isRuling) return;
    const uint8_t ink = greyAt(image, stem.x, (stem.top + stem.bottom) / 2);
    const int thickness = std::max(stem.height() / 20, 1), length = stem.height() / 5;
    for (int row = 0; row < thickness; ++row)
        for (int x = stem.x; std::abs(x - stem.x) < length; x += inwards)
            for (const int y : {stem.top + row, stem.bottom - row})
                greyAt(image, x, y) = std::min(greyAt(image, x, y), ink);
}

}

void removeLinkFrames(GreyImage& image) {
    constexpr int darkest = 20, lightest = 235;
    const FrameSearch search(image);
    for (int y = 1; y < image.height; ++y) {
        const uint8_t *row = &image.pixels[size_t(y) * size_t(image.width)], *above = row - image.width;
        for (int x = narrowest / 2; x + 1 < image.width; x += narrowest / 2) {
            if (row[x] <= darkest || row[x] >= lightest || above[x] <= row[x] + leastApart || row[x] != row[x + 1] ||
                row[x] != row[x - 1])
                continue;
            const int end = search.endOfSide(x, y);
            if (const std::optional<Frame> frame = search.at(x, y)) {
                remove(*frame, image);
                redrawBracket(*frame, frame->left, 1, image);
                redrawBracket(*frame, frame->right, -1, image);
            }
            x = end;
        }
    }
}

}
