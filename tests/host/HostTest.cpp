/*
 * Checks the parts of the host that bring data in and text out: pages made from images, code
 * pages, PNM files, UTF-8, language names, the text of recognised letters and the word list. The
 * tests share no state. Those that need files write them into a temporary folder of their own and
 * read them back through the code under test.
 */
#include "host/CodePages.h"
#include "host/LanguageNames.h"
#include "host/LetterContainer.h"
#include "host/PnmImage.h"
#include "host/Thresholding.h"
#include "host/Utf8.h"
#include "host/WordChecker.h"
#include "tools/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <fstream>

using namespace hostara;

TEST(HostPage, PadsRowsAndRefusesWhatItCannotHold) {
    // Ten pixels need two bytes per row, and the page widens each row to four. Rows and dots must
    // be padded row by row: appending all zeros at the end would leave the second row, 0x80 0x40,
    // at the wrong offset.
    BitImage image{10, 2, 300, 300, 2, 1, {0xFF, 0xC0, 0x80, 0x40}, {1, 2, 3, 4}};
    Page* page = newPage(image);
    ASSERT_TRUE(page);
    EXPECT_EQ(page->image.bytesPerRow, 4);
    EXPECT_EQ(page->image.rows, (std::vector<uint8_t>{0xFF, 0xC0, 0, 0, 0x80, 0x40, 0, 0}));
    EXPECT_EQ(page->image.dots, (std::vector<uint8_t>{1, 2, 0, 0, 3, 4, 0, 0}));
    EXPECT_EQ(checkPage(page), page);
    deletePage(page);
    // The page is gone, so its address is a mere value here: checkPage has to answer null without
    // reading through it.
    EXPECT_EQ(checkPage(page), nullptr);

    // A pointer to the member lets one body shorten first the rows, then the dots, to three bytes
    // where two rows of two need four.
    for (std::vector<uint8_t> BitImage::*rows : {&BitImage::rows, &BitImage::dots}) {
        BitImage lacking = image;
        (lacking.*rows).pop_back();
        EXPECT_EQ(newPage(lacking), nullptr);
    }
    EXPECT_EQ(newPage(BitImage{}), nullptr);
    // The 5000 bytes do hold 40000 pixels, so the width alone is the reason to refuse this image.
    EXPECT_EQ(newPage(BitImage{40000, 1, 300, 300, 5000, 1, std::vector<uint8_t>(5000)}), nullptr);
    const GreyImage lacksRows{10, 2, std::vector<uint8_t>(10)};
    EXPECT_EQ(newPage(toBlackAndWhite(lacksRows, 300)), nullptr);
}

TEST(CodePages, ConvertBothWays) {
    struct {
        int page;
        uint8_t code;
        char16_t character;
    } const known[] = {{CodePage::Western, 0xE9, u'é'},  {CodePage::Western, 0x93, u'“'},
                       {CodePage::Central, 0xB3, u'ł'},  {CodePage::Turkish, 0xFD, u'ı'},
                       {CodePage::Greek, 0xE1, u'α'},    {CodePage::Baltic, 0xE0, u'ą'},
                       {CodePage::Central, 0x18, u'½'},  {CodePage::Turkish, 0xBD, u'½'},
                       {CodePage::Cyrillic, 0xFF, u'я'}, {CodePage::Cyrillic, 'A', u'A'}};
    for (const auto& [page, code, character] : known) {
        char16_t found = 0;
        uint8_t back = 0;
        EXPECT_TRUE(toUnicode(page, code, found));
        EXPECT_EQ(found, character);
        EXPECT_TRUE(fromUnicode(character, page, back));
        EXPECT_EQ(back, code);
    }
    char16_t unused = 0;
    EXPECT_FALSE(toUnicode(CodePage::Western, 0x81, unused));
    EXPECT_FALSE(toUnicode(1, 'A', unused));
}

TEST(PnmFile, HoldsOneImageAfterAnother) {
    const TemporaryFolder folder;
    const std::string path = folder / "images.pnm";
    // The stream is a temporary, so the file is closed before PnmFile opens it. Stray bits behind
    // the ninth pixel must be cleared, which makes 0xFF 0x80 of 0xFF 0xFF. The pixels "PP" look
    // like the start of a header and must be told from one by the size. At a maximum of 4, grey 2
    // becomes 2 * 255 / 4 = 127, and the last zero byte counts as the end.
    std::ofstream(path, std::ios::binary) << "P4 9 1\n"
                                          << "\xFF\xFF"
                                          << "P1 # plain\n3 1\n10 1\n"
                                          << "P5 2 1 255\n"
                                          << "PP"
                                          << "P6\n1 1\n65535\n"
                                          << "\xFF\xFF\xFF\xFF\xFF\xFF"
                                          << "P2 2 1 4\n4 2\n"
                                          << '\0';
    PnmFile file(path);
    EXPECT_EQ(std::get<BitImage>(*file.next()).rows, (std::vector<uint8_t>{0xFF, 0x80, 0, 0}));
    EXPECT_EQ(std::get<BitImage>(*file.next()).rows, (std::vector<uint8_t>{0xA0, 0, 0, 0}));
    EXPECT_EQ(std::get<GreyImage>(*file.next()).pixels, (std::vector<uint8_t>{'P', 'P'}));
    EXPECT_EQ(std::get<GreyImage>(*file.next()).pixels, (std::vector<uint8_t>{255}));
    EXPECT_EQ(std::get<GreyImage>(*file.next()).pixels, (std::vector<uint8_t>{255, 127}));
    EXPECT_FALSE(file.next());
    std::ofstream(path) << "P1 1 1\n1\nrubbish";
    PnmFile spoilt(path);
    EXPECT_TRUE(spoilt.next());
    EXPECT_THROW(spoilt.next(), std::runtime_error);
    // Among these, "P4 9 2" needs two rows of two bytes but has three, 2 is no bit of a P1 image,
    // and the P5 header promises about a billion pixels where one follows.
    for (const char* broken :
         {"", "GIF89a", "P4 9", "P4 0 1\n", "P4 9 2\n123", "P1 2 1\n12", "P5 32000 32000 255\n1", "P2 2 1 9\n4"}) {
        std::ofstream(path) << broken;
        EXPECT_THROW(readPnm(path), std::runtime_error) << broken;
    }
}

TEST(PnmFile, TellsHowOtherFilesAreRead) {
    const TemporaryFolder folder;
    // The name is put between single quotes for the shell, where backquotes and $( stay plain
    // characters. A single quote in it has to close the quotes, follow escaped and open them
    // again, hence '\''.
    for (const auto& [start, name, before, quoted, behind] :
         {std::array{"\x89PNG", "page", "convert '", "page", "' pgm:- | ./recognise -"},
          {"%PDF-1.5", "page", "pdftoppm -r 300 -gray '", "page", "' | ./recognise -"},
          {"GIF", "`Ann's` $(date)", "convert '", "`Ann'\\''s` $(date)", "' pgm:- | ./recognise -"}}) {
        const std::string path = folder / name;
        std::ofstream(path) << start;
        try {
            readPnm(path);
            ADD_FAILURE() << start;
        } catch (const std::runtime_error& error) {
            EXPECT_TRUE(std::string_view(error.what()).ends_with(before + (folder / quoted) + behind)) << error.what();
        }
    }
}

TEST(Utf8, KeepsTextAndReplacesRubbish) {
    const std::string text = "Añ – “я” 𝄞";
    EXPECT_EQ(toUtf8(fromUtf8(text)), text);
    // A sequence cut short gives one replacement character, while each byte of the forbidden pair
    // C0 80 gives its own. The z behind them must survive.
    EXPECT_EQ(fromUtf8("a\xC3"), u"a\uFFFD");
    EXPECT_EQ(fromUtf8("\xC0\x80z"), u"\uFFFD\uFFFDz");
}

TEST(LanguageNames, MayHaveCapitalsAndBlanks) {
    EXPECT_EQ(languageNumber(" German"), 1);
    EXPECT_EQ(languageNumber("10"), 10);
    EXPECT_EQ(languageNumber("Germanic"), std::nullopt);
}

TEST(LetterContainer, TextHasSpacesAndLines) {
    LetterContainer letters;
    const auto add = [&](char16_t code, unsigned flags = 0) {
        Letter letter;
        letter.code = code;
        letter.flags = flags;
        letters.addLetter(letter);
    };
    add(u'a');
    letters.addSpace(0, 2, false);
    add(u'b');
    letters.addLineEnd();
    add(u'c');
    // The flag alone breaks the line behind the hyphen; no addLineEnd is called between it and the
    // d.
    add(u'-', LetterFlag::EndsLine);
    add(u'd');
    letters.addLineEnd();
    EXPECT_EQ(letters.text(), u"a  b\nc-\nd\n");
}

TEST(WordListChecker, FindsWordsInAnyUsualForm) {
    const TemporaryFolder folder;
    const std::string path = folder / "words.txt";
    std::ofstream(path) << "\uFEFFhouse\r\nParis \n\nélan\nA4\n";
    WordListChecker words(path);
    const Page page;
    // Small letters of the list may be capitals in the text, but a capital of the list must stay
    // one: "paris" is not found. The byte order mark, the carriage return, the blank behind Paris
    // and the empty line must not become part of a word, nor make the empty word known.
    for (const char16_t* word : {u"house", u"House", u"HOUSE", u"“house,”", u"Paris", u"PARIS", u"ÉLAN", u"(A4)"})
        EXPECT_EQ(words.find(page, 0, word), 0) << toUtf8(word);
    for (const char16_t* word : {u"hous", u"paris", u"1990", u"A5", u""})
        EXPECT_EQ(words.find(page, 0, word), -1) << toUtf8(word);
    EXPECT_THROW(WordListChecker("/nowhere/words"), std::runtime_error);
}
