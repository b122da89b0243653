#include "output/PageSession.h"

using namespace hostara;

TEST_F(PageSession, WordsBecomeLetters) {
    const int zone = addZone(100, 100, 1900, 1000);
    MadeUpWords words;
    words.startLine(zone, 200);
    words.addWord("One[", 120);
    words.addWord("\"tw;o]", 300);
    words.startLine(zone, 260);
    words.addWord(std::string{'a', unreadLetter}, 120);
    recognise(words);
    const std::string pageText = text();
    EXPECT_EQ(lettersOf(pageText).text(), u"One[ \"tw;o]\na\uFFFD\n") << pageText;
    EXPECT_EQ(words.released, 3);
}
