/*
 * Reads templates from text and checks what they leave behind: fonts, averages, and kept
 * descriptions of paragraphs and tables. errorOf turns the outcome into a number, 0 for success or
 * the code of the error thrown, so that good and bad texts are tested in the same way.
 */
#include "format/FormatTemplate.h"
#include "engine/EngineErrors.h"
#include "format/FuzzyAverages.h"
#include "format/paragraphs/ParagraphStyles.h"
#include "format/tables/TabStyles.h"
#include "pagetext/FontTable.h"
#include "tools/PageSession.h"

#include <string>

namespace {

constexpr std::string_view header = "VERSION=FA.11.0\nname=letters\nEND\n";

// A record stands behind those it names: the average uses font 7, the paragraph average 1, and the
// relation table 13.
constexpr std::string_view knowledge = R"(# one font, one kind of paragraph, one of tables
font
id=7
name=<UN-NAMED>
colw=2000
lineht=41
ptsize=10
endfont
permfztype=1
permfz
id=1
font=7
count=3
mn=20
mx=22
xavg=63
endpermfz
endpermfztype
pgwd=2100
ppd
ppdfz=0 1 0 0 0 0
primfont=7
inst=3
compid=12
endppd
tpd
tabstop
ts=0
tstype=1
leader=46 0
tsmxtancur=0
tsmxtacur=5
dtsmxccncur=0
dtsmxcccur=9
dtsmxrtncur=0
dtsmxrtcur=4
maxnextcol=0
maxbetweenncur=-1
maxbetweencur=7
lfcol=100
rtcol=300
compid=13
endtpd
relation
ntpds=1
reltpd=13
ncols=1
lfedge=100
rtedge=300
endrelation
end
)";

int errorOf(const std::string& text) {
    // Empties the chains first, so that averages and descriptions from an earlier text cannot
    // affect this one.
    Fa_ResetChains();
    try {
        Fa_ReadTemplate(text);
        return 0;
    } catch (const EngineFatalError& error) {
        return error.code;
    }
}

}

TEST_F(PageSession, TemplatesBringKnowledgeOfEarlierDocuments) {
    ASSERT_EQ(errorOf(std::string(header) + std::string(knowledge)), 0);
    EXPECT_EQ(Fa_Font(7).pointSize, 10);
    const PpdRecord* paragraph = keptParagraphs();
    ASSERT_NE(paragraph, nullptr);
    EXPECT_EQ(paragraph->id, 12);
    // The average comes back from its sum and count: 63 / 3 = 21.
    EXPECT_EQ(Fa_RoundedMean(*paragraph->slots[Measure::FirstLeft]), 21);
    const TpdRecord* table = keptTable(13);
    ASSERT_NE(table, nullptr);
    EXPECT_EQ(table->columns[0]->widths.withNext[0], 7);
    EXPECT_EQ(table->columns[0]->leader[0], '.');
    // One more than 13, the highest compid read, so that new descriptions do not take a number in
    // use.
    EXPECT_EQ(nextKeptId(), 14);
}

TEST_F(PageSession, TextsThatAreNoTemplatesAreRefused) {
    // A header with nothing behind it is accepted, while one without its END line is refused
    // below.
    EXPECT_EQ(errorOf(std::string(header)), 0);
    EXPECT_EQ(errorOf("VERSION=FA.11.1\nEND\n"), TemplateError::OtherVersion);
    for (const std::string body : {"unknown=1", "font\nid=1001", "font\nid=3\ncolw=5", "ppd\nppdfz=0 1 0 0 0 0\nendppd",
                                   "permfztype=8", "permfztype=0\npermfz\nid=2\nendpermfz", "tpd\nlfcol=1\nendtpd"})
        EXPECT_EQ(errorOf(std::string(header) + body + '\n'), TemplateError::BadLine) << body;
    EXPECT_EQ(errorOf("VERSION=FA.11.0\n"), TemplateError::BadLine);
}
