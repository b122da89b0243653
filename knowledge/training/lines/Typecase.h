// The fonts of the line network's training, and single letters printed with them.
#pragma once

#include "FontList.h"
#include "Sheet.h"

#include <memory>
#include <vector>

struct FT_FaceRec_;
struct FT_LibraryRec_;

namespace maker {

enum class Printer { Press, Typewriter, Till };

// A font as one line has it. Lengths in pixels.
struct Type {
    FT_FaceRec_* face;
    float capitalHeight, widening, lean, inkSpread;
    int dotsPerEm = 0; // 0: drawn smoothly
    float dotSize = 1; // of the distance between dots
    bool isStruckTwice = false, hasOldFigures = false;

    bool has(char32_t letter) const;
    bool hasFixedPitch() const;
    float em() const;
    float kerning(char32_t left, char32_t right) const;
    float advance(char32_t letter) const;
};

// Where and how hard a letter is struck.
struct Strike {
    float x, baseline;
    float strength = 1, fading = 0; // the strength changes by so much from the letter's middle to its top
};

void strike(Sheet&, const Type&, char32_t letter, const Strike&);

// One for each thread.
class Typecase {
public:
    explicit Typecase(const std::vector<FontEntry>&);

    // Common faces come more often than rare ones, upright ones more often than slanted ones.
    Type anyType(Printer, float capitalHeight, Dice&) const;

private:
    struct Choice {
        FT_FaceRec_* face;
        double weightSoFar;
    };
    std::shared_ptr<FT_LibraryRec_> library; // owns the faces
    std::vector<Choice> smooth, serifs, typewriters, fixed, dotted;
};

}
