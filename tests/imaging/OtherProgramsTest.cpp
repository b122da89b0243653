// The same operations done by SciPy and netpbm give the same pixels, on print and on noise.
#include "RandomImages.h"

#include "imaging/bitmap/LineMorphology.h"
#include "imaging/bitmap/Morphology.h"
#include "imaging/bitmap/SeedFill.h"
#include "imaging/bitmap/StructuringElement.h"
#include "imaging/components/ConnectedComponents.h"
#include "imaging/scaling/BitmapTurning.h"
#include "imaging/scaling/Scaling.h"
#include "tools/PrintedPage.h"
#include "tools/TemporaryFolder.h"

#include <cstdlib>
#include <fstream>

namespace {

// Binary PBM packs eight pixels into a byte, leftmost in the highest bit, and starts each row on a
// new byte, so rows can be written as they lie in memory. Only the bytes that hold pixels are
// written: 42 for a width of 333, without the rest of the row's padding.
void writePbm(const std::string& path, const Bitmap& bitmap) {
    std::ofstream file(path, std::ios::binary);
    file << "P4\n" << bitmap.width << ' ' << bitmap.height << '\n';
    for (int y = 0; y < bitmap.height; ++y)
        file.write(reinterpret_cast<const char*>(bitmap.row(y)), (bitmap.width + 7) / 8);
}

// Writes a line for each component with its left, top, width, height and pixel count, in the order
// of the reports.
void writeComponents(const std::string& path, const Bitmap& bitmap) {
    std::ofstream file(path);
    int code;
    Ip_BoundBoxes1(
        imageRows(bitmap), {Connectivity::Eight},
        [&](const FoundComponent& found) {
            file << found.left << ' ' << found.top << ' ' << found.width << ' ' << found.height << ' ' << found.pixels
                 << '\n';
            return 0;
        },
        code);
}

// Needs the Liberation Serif font at this exact path. The running number makes each sentence
// differ from the others.
Bitmap printedPage() {
    std::string text;
    for (int i = 0; i < 60; ++i) text += "Sphinx of black quartz, judge my " + std::to_string(i) + " vows! ";
    const PrintedPage page =
        printPage(text, {"/usr/share/fonts/truetype/liberation2/LiberationSerif-Regular.ttf", 11, 300, 4});
    return Bm_NewFromRows(page.image.width, page.image.height, {}, page.image.rows.data(), page.image.bytesPerRow);
}

// Writes the source, the seed and every result into one temporary folder, then lets the other
// programs work from those files. All files are complete by then, since each stream is closed when
// its writing function returns.
void checkWithOtherPrograms(const Bitmap& source) {
    const TemporaryFolder folder;
    Bitmap seed = Bm_Clone(source, false);
    Bm_ErodeStrel(source, seed, fixedElement(FixedElement::Square4));
    writePbm(folder / "source.pbm", source);
    writePbm(folder / "seed.pbm", seed);
    writeComponents(folder / "components.txt", source);
    // Gives the operation a bitmap like the source and writes whatever it holds afterwards.
    // Operations whose result has another size, such as halving and turning, assign a new bitmap
    // to it. The name becomes the file name, so it has to agree with the names looked up later.
    const auto write = [&](const char* name, const std::function<void(Bitmap&)>& operation) {
        Bitmap result = Bm_Clone(source, false);
        operation(result);
        writePbm(folder / (name + std::string(".pbm")), result);
    };
    const auto fill = [&](Bitmap& result, int mode) {
        // Each fill gets its own copy of the source as mask, so nothing a fill does to the mask
        // can reach the source or the next fill.
        Bitmap mask = Bm_Clone(source, true);
        Bm_SeedFill(seed, mask, result, mode);
    };
    write("erodeSquare", [&](Bitmap& to) { Bm_ErodeStrel(source, to, fixedElement(FixedElement::Square3)); });
    write("dilateDisc", [&](Bitmap& to) { Bm_DilateStrel(source, to, fixedElement(FixedElement::Disc6)); });
    write("closeLine", [&](Bitmap& to) { Bm_CloseLineH(source, to, 40); });
    write("openColumn", [&](Bitmap& to) { Bm_OpenLineV(source, to, 9); });
    write("matchCorner", [&](Bitmap& to) { Bm_ErodeStrel(source, to, builtinPattern(BuiltinPattern{4})); });
    write("fill4", [&](Bitmap& to) { fill(to, FillMode::Connected4); });
    write("fill8", [&](Bitmap& to) { fill(to, FillMode::Connected8); });
    write("holes4", [&](Bitmap& to) { Bm_SeedFillFrom(source, to, FillMode::Connected4); });
    write("holes8", [&](Bitmap& to) { Bm_SeedFillFrom(source, to, FillMode::Connected8); });
    write("halved", [&](Bitmap& to) {
        // Integer division drops an odd last column or row: a width of 333 gives 166.
        to = Bm_Create(source.width / 2, source.height / 2);
        Bm_ThreshReduce2(source, to, 2);
    });
    write("clockwise", [&](Bitmap& to) { to = Bm_RotateOrtho1(source); });
    write("counterclockwise", [&](Bitmap& to) { to = Bm_RotateOrtho2(source); });

    // The distribution's own Python, which its packages belong to.
    EXPECT_EQ(std::system(("/usr/bin/python3 checkWithScipy.py " + folder.path()).c_str()), 0);
    for (const auto& [name, option] : {std::pair{"clockwise", "-cw"}, {"counterclockwise", "-ccw"}}) {
        const std::string turn = std::string("pamflip ") + option + ' ' + folder / "source.pbm";
        // The shell passes on the status of the last command in a pipe, which is cmp, and cmp
        // gives 0 only for identical bytes, header included. If pamflip fails and prints nothing,
        // cmp finds a difference, so that fails the check too.
        EXPECT_EQ(std::system((turn + " | cmp - " + folder / name + ".pbm").c_str()), 0) << name;
    }
}

}

TEST(OtherPrograms, AgreeOnPrint) { checkWithOtherPrograms(printedPage()); }

TEST(OtherPrograms, AgreeOnNoise) {
    RandomImages images;
    // 333 leaves bits unused at the end of a row, while 640 fills whole 32-bit words. The
    // temporary image lives until the call has returned, which matters when its bitmap is a view
    // into its block.
    for (int width : {333, 640}) checkWithOtherPrograms(images.any(width, 400).bitmap);
}
