// Pages as PostScript and PDF, seen by Ghostscript.

#include "bridge/module/ByteStreams.h"
#include "classify/languages/CharTables.h"
#include "engine/ObjectTable.h"
#include "engine/Parameters.h"
#include "host/CodePages.h"
#include "output/pdf/PdfFile.h"
#include "output/records/PageRecords.h"
#include "pagetext/PageTextModel.h"
#include "pipeline/EnginePage.h"
#include "tools/MadeUpWords.h"
#include "tools/TemporaryFolder.h"

#include <cstdlib>
#include <fstream>
#include <iterator>

namespace {

// Sets up a page with a picture zone and a text zone, turns made-up words into page records and
// has D_GetPageText write them as PostScript or as the content of a PDF page. The tests either
// search what was written for drawing commands and positions, or let Ghostscript read the words
// back. PostScript goes to it as it is, while PDF content is first put into a document by PdfFile.
// A test with words of its own emits them in place of those of SetUp and has to call
// D_PreparePageText again before it writes. Parameters stay set for the later writings of a test,
// so their order matters.
class PrintedDocuments : public EnginePage {
protected:
    void SetUp() override {
        EnginePage::SetUp();
        image = {.width = 1200, .height = 900, .bytesPerRow = 152};
        // 1200 columns fill 150 bytes, and a row has 152. 0x3C blackens the middle four dots of
        // each eight, so that a picture cut from the page is not blank.
        image.rows.assign(size_t(image.bytesPerRow) * size_t(image.height), 0x3C);
        load(image);
        const AttrEntry picture{.id = ObjectAttribute::Class, .value = Select::Picture};
        Outline place;
        place.rects = {{.left = 600, .top = 300, .right = 1100, .bottom = 800}};
        ASSERT_GT(D_CreateRegion(Select::NewHandle, {&picture, 1}, &place), 0);
        const int zone = addZone({{.left = 50, .top = 50, .right = 1100, .bottom = 250}});
        Eng_SetParam(Param::BoxesInPixels, 1);
        Eng_SetState(State::CodePage, WindowsPage::Western);
        words.startLine(zone, 100);
        // Parentheses and backslashes have a meaning of their own within strings of PostScript and
        // PDF, and a percent sign starts a comment outside them, so these words only come back
        // whole if they are escaped properly.
        words.addWord("f(x)", 100, 800);
        // The last argument, 100 against 800 for the others, makes this the one unsure word of the
        // page.
        words.addWord("\\\xE9t\xE9%", 300, 100);
        words.startLine(zone, 200);
        words.addWord("caf\xC9", 100, 800);
        emitPageRecords(words);
        ASSERT_EQ(D_PreparePageText(), Result::Ok);
    }

    static std::string written(int format) {
        // The text is collected in a new buffer by each call, under the parameters and the page
        // model of that moment, so a test can change either between two calls and compare the
        // results.
        CIoBufferObj text;
        EXPECT_GT(D_GetPageText(*text.callbacks(), format, 1), 0);
        return std::string(text.bytes());
    }

    // What Ghostscript reads in the document, without white space. It must have nothing to complain of.
    static std::string readBack(const std::string& document) {
        const TemporaryFolder folder;
        const std::string file = folder / "document", text = file + ".txt", complaints = file + ".log";
        std::ofstream(file, std::ios::binary) << document;
        const std::string command = "gs -q -dNOPAUSE -dBATCH -dSAFER -sDEVICE=";
        EXPECT_EQ(std::system((command + "txtwrite -o " + text + ' ' + file + " >" + complaints + " 2>&1").c_str()), 0);
        // The second run goes through the whole document again without making output. It appends
        // to the log that the first run began, so the complaints of both are seen.
        EXPECT_EQ(std::system((command + "nullpage " + file + " >>" + complaints + " 2>&1").c_str()), 0);
        EXPECT_EQ(contentOf(complaints), "");
        std::string found = contentOf(text);
        std::erase_if(found, [](char c) { return c == ' ' || c == '\n' || c == '\r'; });
        return found;
    }

    static std::string contentOf(const std::string& path) {
        std::ifstream file(path, std::ios::binary);
        // A file that cannot be opened reads as empty.
        return {std::istreambuf_iterator<char>(file), {}};
    }

    hostara::BitImage image;
    MadeUpWords words;
};

}

TEST_F(PrintedDocuments, HoldTheWordsInPostScript) {
    // Behind the label of the block, and without the marks behind its paragraphs
    const auto wordsIn = [](const std::string& document) {
        std::string text = readBack(document);
        // This takes out each 1, also one within a word, so the words of the page must not contain
        // any.
        std::erase(text, '1');
        return text;
    };
    const std::string first = written(OutputFormat::PostScript), all = "f(x)\\été%cafÉ";
    EXPECT_EQ(wordsIn(first), "2-2T" + all);
    Eng_SetParam(Param::ZonePictures, 1);
    // The later writing is read behind the first one, so the result starts with the label and
    // words of the first. With ZonePictures set the second brings its words without a label.
    EXPECT_EQ(wordsIn(first + written(OutputFormat::PostScript)), "2-2T" + all + all);
    Eng_SetParam(Param::FitWords, 1);
    Eng_SetParam(Param::WordPictures, 1); // the word that is not sure is one
    EXPECT_EQ(wordsIn(first + written(OutputFormat::PostScript)), "2-2T" + all + "f(x)cafÉ");
    for (TextBlockRecord* block = Out_PageModel().blocks.first; block; block = block->next)
        block->codePage = WindowsPage::Cyrillic; // all words are pictures, the marks behind lines are not
    // Without ZonePictures the label comes back, and it is all that is left to read of the second
    // writing.
    Eng_SetParam(Param::ZonePictures, 0);
    EXPECT_EQ(wordsIn(first + written(OutputFormat::PostScript)), "2-2T" + all + "2-2T");
}

TEST_F(PrintedDocuments, DrawCheckBoxesAndUnderlinesInPostScript) {
    MadeUpWords marked;
    marked.startLine(Obj_Handles(Select::ZonesInOrder).front(), 100);
    WordChunk& box = marked.addWord("o", 100);
    box.schunks->guesses->marks |= Mark::TickedBox;
    // The word and its piece each have a box, and both must end at the same column.
    box.box.right = box.schunks->box.right = 129;
    marked.addWord("paid", 200).wordFlags |= Word::Underlined;
    emitPageRecords(marked);
    ASSERT_EQ(D_PreparePageText(), Result::Ok);
    Eng_SetParam(Param::ZonePictures, 1);
    const std::string document = written(OutputFormat::PostScript);
    // The box was read as an o, but it is drawn and not written, so only the other word is found
    // as text.
    EXPECT_EQ(readBack(document), "paid");
    // The search starts at the first page, so that a match in what stands before it does not
    // count. Without a page the start is npos, and nothing is found.
    for (const char* drawing : {"rectstroke", "rlineto stroke", "rectfill"})
        EXPECT_NE(document.find(drawing, document.find("%%Page:")), document.npos) << drawing;
}

// It was read with the letters beside its head, and stands on the line below them.
TEST_F(PrintedDocuments, ShowADropCapitalAsLargeAsItIs) {
    MadeUpWords opening;
    opening.startLine(Obj_Handles(Select::ZonesInOrder).front(), 100);
    WordChunk& word = opening.addWord("Then", 100);
    word.passFlags |= Pass::DropCapital;
    // The line stands at 100. The base of the word, its box and the box of its piece all go down
    // by 60 pixels, to the foot of the large letter.
    word.baseRow = word.box.bottom = word.schunks->box.bottom = 160;
    opening.addWord("they", 200);
    emitPageRecords(opening);
    ASSERT_EQ(D_PreparePageText(), Result::Ok);
    Eng_SetParam(Param::ZonePictures, 1);
    Eng_SetParam(Param::FitWords, 1);
    const std::string document = written(OutputFormat::PostScript);
    // A pixel is 0.24 points here: column 100 becomes 24, and the 60 pixels between the two
    // baselines become 14.4, the step from -24.2 to -38.6. The rest of the word follows in size 10
    // at the height of its line.
    for (const char* part : {"31 /_Courier F\n24 -38.6 moveto\n(T)", "10 /_Courier F\n28.3 -24.2 moveto\n(hen)"})
        EXPECT_NE(document.find(part), document.npos) << part;
    Eng_SetParam(Param::PdfMode, PdfMode::InvisibleText); // there it is found in its line
    const std::string searched = written(OutputFormat::Pdf);
    // The capital shares one string with the rest of its word, at -24.2 and not at -38.6, so that
    // a search for the word finds it.
    EXPECT_NE(searched.find("24 -24.2 Td\n[(Then )"), searched.npos) << searched;
}

// It may pass for a drop capital, which stands at its own height.
TEST_F(PrintedDocuments, RaiseTheNumberOfAFootnoteOnce) {
    MadeUpWords note;
    note.startLine(Obj_Handles(Select::ZonesInOrder).front(), 100);
    WordChunk& number = note.addWord("1", 100);
    number.passFlags |= Pass::DropCapital;
    // The foot of the number lies 14 pixels above the line at 100, which is about 3.4 points.
    number.baseRow = number.box.bottom = number.schunks->box.bottom = 86;
    note.addWords("See the minutes", 130);
    emitPageRecords(note);
    ASSERT_EQ(D_PreparePageText(), Result::Ok);
    Eng_SetParam(Param::ZonePictures, 1);
    Eng_SetParam(Param::FitWords, 1);
    const std::string document = written(OutputFormat::PostScript);
    // The line itself is at -24.2, so the number is raised by 3.5 points. Raised as a drop capital
    // and again as a footnote number it would end up near -17.
    EXPECT_NE(document.find("24 -20.7 moveto\n(1)"), document.npos);
}

// It would be printed upon the line below.
TEST_F(PrintedDocuments, KeepSmallPrintBesideALargeNameAtItsHeight) {
    MadeUpWords letterhead;
    letterhead.startLine(Obj_Handles(Select::ZonesInOrder).front(), 100);
    letterhead.addWords("Harlow and Pike", 100);
    // Only the base of this word is moved, 20 pixels above that of its line.
    letterhead.addWord("Solicitors", 800).baseRow = 80;
    emitPageRecords(letterhead);
    ASSERT_EQ(D_PreparePageText(), Result::Ok);
    Eng_SetParam(Param::ZonePictures, 1);
    Eng_SetParam(Param::FitWords, 1);
    const std::string document = written(OutputFormat::PostScript);
    // Column 800 gives 192 points, and 20 pixels give the 4.8 points between -24.2 and -19.4. The
    // column of the other word is left open.
    for (const char* part : {" -24.2 moveto\n(Pike)", "192 -19.4 moveto\n(Solicitors)"})
        EXPECT_NE(document.find(part), document.npos) << document.substr(document.find("%%Page:"));
}

TEST_F(PrintedDocuments, ShowTheRulesOfTablesButNoLeaderTwice) {
    Eng_SetParam(Param::ZonePictures, 1);
    PageContext& page = Out_PageModel();
    // The baseline of a line is counted from the origin of its block, while rulings have positions
    // on the page.
    const int baseline = page.blocks.first->originY + page.blocks.first->lines.first->baseline;
    for (const auto& [y, isDrawn] : {std::pair(baseline + 20, true), {baseline, false}}) {
        // A ruling on the baseline itself passes for a leader, which the text already has. The
        // same ruling 20 pixels lower is drawn.
        page.rulings = {{.x = 200, .y = y, .length = 100, .thickness = 3, .horizontal = true, .inText = true}};
        EXPECT_EQ(written(OutputFormat::PostScript).find("lineto stroke") != std::string::npos, isDrawn);
    }
}

// A scan may show them as long upright rulings.
TEST_F(PrintedDocuments, LeaveOutTheEdgesOfThePaperInPostScript) {
    // A ruling is given by its middle: 860 pixels about row 450 reach from 20 to 880 on a page 900
    // high. Column 20 lies left of the text zone, which begins at 50, and column 250 lies within
    // it.
    const PageRuling beside{.x = 20, .y = 450, .length = 860, .thickness = 3},
        within{.x = 250, .y = 450, .length = 860, .thickness = 3},
        marksLines{.x = 800, .y = 130, .length = 90, .thickness = 3},
        across{.x = 600, .y = 20, .length = 1160, .thickness = 3, .horizontal = true};
    for (const auto& [rulings, areDrawn] :
         {std::pair(std::deque{beside}, false), {{within}, true}, {{marksLines}, true}, {{beside, across}, true}}) {
        Out_PageModel().rulings = rulings;
        // This tells only whether something is drawn, not which ruling. A ticked box would match
        // too, by its rlineto stroke, so the page must have none.
        EXPECT_EQ(written(OutputFormat::PostScript).find("lineto stroke") != std::string::npos, areDrawn);
    }
}

TEST_F(PrintedDocuments, ShowInPostScriptWhereTheColumnsOfABandLie) {
    const auto linesIn = [](const std::string& document) {
        int count = 0;
        // Each search starts one character behind the last match, or it would find the same one
        // for ever.
        for (size_t at = 0; (at = document.find("stroke\n", at + 1)) != std::string::npos;) ++count;
        return count;
    };
    const std::string plain = written(OutputFormat::PostScript);
    LayoutValues& layout = Out_PageModel().blocks.first->layout;
    layout.flags &= ~LayoutFlag::OrderStart;
    const int without = linesIn(written(OutputFormat::PostScript));
    layout.flags |= LayoutFlag::OrderStart;
    layout.points = {{50, 400}, {450, 900}};
    const std::string noted = written(OutputFormat::PostScript);
    // The two pairs of column edges, 50 to 400 and 450 to 900, make four strokes more than a block
    // that does not start a band.
    EXPECT_EQ(linesIn(noted), without + 4);
    // The words do not matter here; readBack itself checks that Ghostscript accepts the drawing.
    readBack(plain + noted);
}

TEST_F(PrintedDocuments, HoldTheWordsInPdf) {
    for (const int mode : {PdfMode::Text, PdfMode::TextAndWordPictures, PdfMode::InvisibleText}) {
        Eng_SetParam(Param::PdfMode, mode);
        std::string document;
        // PdfFile hands out the document in pieces. It is complete only after finish(), so nothing
        // may be read before that.
        PdfFile file([&](std::string_view piece) { document += piece; });
        file.addPage(image, written(OutputFormat::Pdf), hostara::CodePage::Western);
        file.finish();
        EXPECT_EQ(readBack(document), "f(x)\\été%cafÉ");
    }
}

// Their text lies invisible below the picture.
TEST_F(PrintedDocuments, ShowUnsureWordsOfPdfAsThePageHasThem) {
    PageContext& page = Out_PageModel();
    // Neither the inverted block nor the ruling may add a picture of its own or give Ghostscript a
    // reason to complain.
    page.blocks.first->isInverted = true;
    page.rulings.push_back({.x = 500, .y = 300, .length = 400, .thickness = 3, .horizontal = true});
    Eng_SetParam(Param::PdfMode, PdfMode::TextAndWordPictures);
    // The limit lies between the confidences of the words, 100 and 800, so just one falls below it
    // and the text has to hold exactly one inline image.
    Eng_SetParam(Param::PdfLeastConfidence, 500);
    const std::string text = written(OutputFormat::Pdf);
    EXPECT_TRUE(text.find("BI /W") != text.npos && text.find("BI /W") == text.rfind("BI /W")) << text;
    std::string document;
    PdfFile file([&](std::string_view piece) { document += piece; });
    file.addPage(image, text, hostara::CodePage::Western);
    file.finish();
    EXPECT_EQ(readBack(document), "f(x)\\été%cafÉ");
}

TEST_F(PrintedDocuments, HoldTheDotsOfContents) {
    MadeUpWords contents;
    contents.startLine(addZone({{.left = 50, .top = 400, .right = 590, .bottom = 500}}), 480);
    contents.addWord("Trade", 100);
    contents.addLeader('.', 230, 400);
    contents.addWord("17", 420);
    emitPageRecords(contents);
    ASSERT_EQ(D_PreparePageText(), Result::Ok);
    Eng_SetParam(Param::PdfMode, PdfMode::InvisibleText);
    std::string document;
    PdfFile file([&](std::string_view piece) { document += piece; });
    file.addPage(image, written(OutputFormat::Pdf), hostara::CodePage::Western);
    file.finish();
    Eng_SetParam(Param::ZonePictures, 1);
    Eng_SetParam(Param::FitWords, 1);
    // The number of dots is left open: at least four must follow the title at once, and two must
    // stand right before the page number, which ends the text.
    for (const std::string& text : {readBack(document), readBack(written(OutputFormat::PostScript))})
        EXPECT_TRUE(text.find("Trade....") != text.npos && text.ends_with("..17")) << text;
}

TEST_F(PrintedDocuments, HoldLettersOfOtherScripts) {
    std::string document;
    PdfFile file([&](std::string_view piece) { document += piece; });
    // The same bytes go on three pages, and the code page alone decides what they are: C4 is Д, Δ
    // or Ä. The space before the 9 is needed, since the compiler would otherwise take the digit
    // into the escape.
    const std::string_view text = "stream\nBT /F9 10 Tf 20 -50 Td (\xC4\xEE\xEC 9\xF3) Tj ET\nendstream";
    file.addPage(image, text, hostara::CodePage::Cyrillic);
    file.addPage(image, text, hostara::CodePage::Greek);
    file.addPage(image, text, hostara::CodePage::Western);
    file.finish();
    EXPECT_EQ(readBack(document), "Дом9уΔξμ9σÄîì9ó");
}
