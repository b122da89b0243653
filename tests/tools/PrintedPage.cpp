#include "tools/PrintedPage.h"

#include "host/Utf8.h"

#include <ft2build.h>
#include FT_FREETYPE_H

#include <cmath>
#include <memory>
#include <stdexcept>
#include <vector>

namespace {

using hostara::BitImage;

class Face {
public:
    explicit Face(const TypeSetting& setting) {
        if (FT_Init_FreeType(&library) || FT_New_Face(library, setting.font.c_str(), 0, &face))
            throw std::runtime_error("can't read the font " + setting.font);
        FT_Set_Char_Size(face, 0, std::lround(setting.points * 64), setting.dpi, setting.dpi);
    }
    ~Face() { FT_Done_FreeType(library); }
    Face(const Face&) = delete;

    double width(const std::u16string& word) {
        double sum = 0;
        for (const char16_t letter : word) sum += advance(letter);
        return sum;
    }

    double advance(char16_t letter) {
        FT_Set_Transform(face, nullptr, nullptr);
        if (FT_Load_Char(face, letter, FT_LOAD_NO_HINTING)) throw std::runtime_error("the font lacks a letter");
        return face->glyph->linearHoriAdvance / 65536.0;
    }

    void print(char16_t letter, double x, int baseline, BitImage& image) {
        FT_Vector shift{std::lround((x - std::floor(x)) * 64), 0};
        FT_Set_Transform(face, nullptr, &shift);
        if (FT_Load_Char(face, letter, FT_LOAD_NO_HINTING | FT_LOAD_RENDER | FT_LOAD_TARGET_MONO))
            throw std::runtime_error("the font lacks a letter");
        const FT_GlyphSlot glyph = face->glyph;
        for (unsigned row = 0; row < glyph->bitmap.rows; ++row) {
            const uint8_t* pixels = glyph->bitmap.buffer + int(row) * glyph->bitmap.pitch;
            const int y = baseline - glyph->bitmap_top + int(row);
            for (unsigned column = 0; column < glyph->bitmap.width; ++column) {
                const int place = int(x) + glyph->bitmap_left + int(column);
                if (!(pixels[column / 8] >> (7 - column % 8) & 1)) continue;
                if (place < 0 || place >= image.width || y < 0 || y >= image.height) continue;
                image.rows[size_t(y) * image.bytesPerRow + place / 8] |= 0x80 >> place % 8;
            }
        }
    }

private:
    FT_Library library = nullptr;
    FT_Face face = nullptr;
};

std::vector<std::u16string> brokenLines(const std::u16string& text, Face& face, double width) {
    std::vector<std::u16string> lines(1);
    double x = 0;
    std::u16string word;
    const auto endWord = [&] {
        if (word.empty()) return;
        const double wordWidth = face.width(word), space = lines.back().empty() ? 0 : face.advance(u' ');
        if (space > 0 && x + space + wordWidth > width) {
            lines.emplace_back();
            x = 0;
        } else if (space > 0) {
            lines.back() += u' ';
            x += space;
        }
        lines.back() += word;
        x += wordWidth;
        word.clear();
    };
    for (const char16_t letter : text) {
        if (letter != u' ' && letter != u'\n') {
            word += letter;
            continue;
        }
        endWord();
        if (letter == u'\n' && !lines.back().empty()) {
            lines.emplace_back();
            x = 0;
        }
    }
    endWord();
    if (lines.back().empty()) lines.pop_back();
    return lines;
}

}

PrintedPage printPage(const std::string& text, const TypeSetting& setting) {
    Face face(setting);
    const double width = setting.widthInches * setting.dpi;
    const std::vector<std::u16string> lines = brokenLines(hostara::fromUtf8(text), face, width);
    const double leading = setting.points * setting.leading * setting.dpi / 72;
    const int margin = setting.dpi / 2;

    PrintedPage page;
    BitImage& image = page.image;
    image.xDpi = image.yDpi = setting.dpi;
    image.width = int(width) + 2 * margin;
    image.height = int(leading * double(lines.size())) + 2 * margin;
    image.bytesPerRow = (image.width + 7) / 8;
    image.rows.resize(size_t(image.bytesPerRow) * image.height);
    double baseline = margin + leading * 0.8;
    for (const std::u16string& line : lines) {
        double x = margin;
        for (const char16_t letter : line) {
            face.print(letter, x, int(baseline), image);
            x += face.advance(letter);
        }
        baseline += leading;
        page.text += hostara::toUtf8(line) + '\n';
    }
    return page;
}
