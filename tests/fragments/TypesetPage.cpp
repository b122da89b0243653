/*
 * Builds a one-page PDF in which each line of type has its own colour, has pdftoppm draw it, and
 * reads the line numbers back from the colours. addLine and addText append drawing commands to the
 * page's content; render puts a rotation before them, writes the file, runs the program and
 * decodes the picture. Rendering leaves the page unchanged, so one page can be drawn at several
 * resolutions and angles. pdftoppm has to be on the search path, otherwise render throws.
 */
#include "fragments/TypesetPage.h"
#include "tools/TemporaryFolder.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <numbers>
#include <stdexcept>

namespace {

// A4 in whole points. Tests that work out the pixel row of a baseline count from the same 842.
constexpr int pageWidth = 595, pageHeight = 842;

// Latin 1
const char* const words[] = {"the",
                             "of",
                             "and",
                             "river",
                             "\xC9mile",
                             "fig.",
                             "type;",
                             "jumping",
                             "12,450",
                             "quay",
                             "na\xEFve",
                             "gar\xE7on",
                             "in",
                             "it",
                             "\xDC"
                             "bung",
                             "a",
                             "letter",
                             "press,",
                             "(printed",
                             "1884)",
                             "from",
                             "which",
                             "under",
                             "illegal",
                             "fjord",
                             "\xC5rhus",
                             "sk\xE5l!",
                             "why?",
                             "by",
                             "\"quoted\"",
                             "to",
                             "minimum",
                             "i",
                             "Gypsy",
                             "ma\xF1"
                             "ana",
                             "hill",
                             "low-lying",
                             "ink.",
                             "Zephyr",
                             "se\xF1or:"};

// Parentheses delimit a PDF string and the backslash escapes, so each gets a backslash in front.
std::string escaped(const std::string& text) {
    std::string result;
    for (char c : text) {
        if (c == '(' || c == ')' || c == '\\') result += '\\';
        result += c;
    }
    return result;
}

// Whatever goes beyond 199 characters is cut off silently. Text of free length, such as the line
// in addLine, is therefore joined on outside.
std::string formatted(const char* format, auto... values) {
    char text[200];
    std::snprintf(text, sizeof text, format, values...);
    return text;
}

void writePdf(const std::filesystem::path& path, const std::string& content) {
    const auto font = [](const char* name) {
        return formatted("<</Type/Font/Subtype/Type1/BaseFont/%s/Encoding/WinAnsiEncoding>>", name);
    };
    // An object's number is its place in this array, counted from 1, and the references such as 4
    // 0 R rely on it. Objects 5 to 7 are the fonts F1 to F3, in the order of TypesetPage::Font.
    const std::string objects[] = {"<</Type/Catalog/Pages 2 0 R>>",
                                   "<</Type/Pages/Kids[3 0 R]/Count 1>>",
                                   formatted("<</Type/Page/Parent 2 0 R/MediaBox[0 0 %d %d]/Contents 4 0 R"
                                             "/Resources<</Font<</F1 5 0 R/F2 6 0 R/F3 7 0 R>>>>>>",
                                             pageWidth, pageHeight),
                                   "<</Length " + std::to_string(content.size()) + ">>stream\n" + content +
                                       "\nendstream",
                                   font("Times-Roman"),
                                   font("Times-Bold"),
                                   font("Helvetica")};
    // Binary mode keeps line ends as written, so the offsets in the table stay true.
    std::ofstream file(path, std::ios::binary);
    file << "%PDF-1.4\n";
    int number = 0;
    // Eight entries: the free one for number 0 and the seven objects. Another object means
    // changing the 8 here and in the trailer. Each entry has to be exactly 20 bytes long, hence
    // the blank before the line end.
    std::string table = "xref\n0 8\n0000000000 65535 f \n";
    for (const std::string& object : objects) {
        // The offset must be taken before the object is written, as it points at the object's
        // number.
        table += formatted("%010d 00000 n \n", int(file.tellp()));
        file << ++number << " 0 obj\n" << object << "\nendobj\n";
    }
    const auto tableStart = file.tellp();
    file << table << "trailer<</Root 1 0 R/Size 8>>\nstartxref\n" << tableStart << "\n%%EOF\n";
}

// A line's number stands in its colour: the sixteens in green, the ones in blue. Steps of 17 can be told apart in the
// letters' soft edges too.
constexpr int shades = 16, shadeStep = 17;

// Printer and scanner make strokes a little wider: what covers a third of its pixel is ink.
uint8_t lineOfColour(const uint8_t* redGreenBlue) {
    const int red = redGreenBlue[0], cover = 255 - red;
    // Returning here for paper also keeps cover from being 0 in the division below.
    if (cover < 85) return 0;
    const auto shade = [&](int channel) {
        return ((redGreenBlue[channel] - red) * 255 / cover + shadeStep / 2) / shadeStep;
    };
    return uint8_t(shade(1) * shades + shade(2));
}

TypesetImage readLineNumbers(const std::filesystem::path& path) {
    std::ifstream file(path, std::ios::binary);
    std::string kind;
    int largest = 0;
    TypesetImage image;
    file >> kind >> image.width >> image.height >> largest;
    // Exactly one white space character parts the header from the pixels. Skipping more could
    // swallow pixel bytes that look like blanks.
    file.get();
    std::vector<uint8_t> colours(size_t(image.width) * image.height * 3);
    // A missing file leaves width and height at 0, so it ends here as well.
    if (colours.empty() || !file.read(reinterpret_cast<char*>(colours.data()), colours.size()))
        throw std::runtime_error("pdftoppm (package poppler-utils) gave no page");
    image.lines.resize(colours.size() / 3);
    for (size_t i = 0; i < image.lines.size(); ++i) image.lines[i] = lineOfColour(&colours[3 * i]);
    return image;
}

}

// Scans the whole image and grows the box around pixels numbered first to last, both included.
// Right and bottom are the last column and row with ink; if no pixel matches, the default box
// comes back.
Box TypesetImage::boxOfLines(int first, int last) const {
    Box box;
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            if (lineAt(x, y) < first || lineAt(x, y) > last) continue;
            box = {.left = std::min(box.left, x),
                   .top = std::min(box.top, y),
                   .right = std::max(box.right, x),
                   .bottom = std::max(box.bottom, y)};
        }
    }
    return box;
}

int TypesetPage::addLine(double x, double baseline, double size, Font font, const std::string& text) {
    // Counted up first, so that numbers start at 1 and 0 stays free for paper. The colours reach
    // to 255, where both shades are 15.
    ++count;
    const auto shade = [](int value) { return value * shadeStep / 255.0; };
    content += formatted("0 %.5f %.5f rg BT /F%d %.2f Tf 1 0 0 1 %.2f %.2f Tm (", shade(count / shades),
                         shade(count % shades), int(font), size, x, baseline);
    content += escaped(text) + ") Tj ET\n";
    return count;
}

// Draws while the baseline is not below lowest: from 700 in steps of 16 down to 480 makes 14
// lines, and 492 is returned. A line ends with the word that reaches the wanted length, so it may
// be longer.
double TypesetPage::addText(double x, double baseline, double size, double leading, Font font, int characters,
                            double lowest) {
    for (; baseline >= lowest; baseline -= leading) {
        std::string line;
        while (int(line.size()) < characters) {
            // The unsigned product wraps around by design of such a generator, whose low bits
            // repeat soon, so the word is picked by the higher ones. The seed starts at 1 on each
            // page, giving 16838 % 40 = 38, Zephyr, and runs on through later calls.
            wordSeed = wordSeed * 1103515245 + 12345;
            line += std::string(line.empty() ? "" : " ") + words[(wordSeed >> 16) % std::size(words)];
        }
        addLine(x, baseline, size, font, line);
    }
    return baseline + leading;
}

TypesetImage TypesetPage::render(int dpi, double degrees) const {
    const double angle = degrees * std::numbers::pi / 180, c = std::cos(angle), s = std::sin(angle);
    const double x = pageWidth / 2.0, y = pageHeight / 2.0;
    // Turns about the middle of the page: the last two numbers shift the page so that its centre
    // stays where it is. At 0 degrees nothing moves.
    const std::string turn =
        formatted("%.6f %.6f %.6f %.6f %.3f %.3f cm\n", c, s, -s, c, x - c * x + s * y, y - s * x - c * y);

    const TemporaryFolder folder;
    const std::string pdf = folder / "page.pdf", image = folder / "page";
    writePdf(pdf, turn + content);
    // With -singlefile the picture is named page.ppm, without a page number, which is the name
    // read below.
    const std::string command = "pdftoppm -singlefile -r " + std::to_string(dpi) + ' ' + pdf + ' ' + image;
    if (std::system(command.c_str()) != 0) throw std::runtime_error("pdftoppm (package poppler-utils) failed");
    return readLineNumbers(image + ".ppm");
}
