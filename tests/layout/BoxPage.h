#pragma once

// A page of nothing but boxes, for layout analysis. It keeps what it is told, and joins blocks when it may.

#include "layout/page/PageAccessTable.h"

#include <map>
#include <string>

struct BoxPage : PageAccessTable {
    struct Block {
        Box box;
        int lines = 1, size = 15, kind = LayoutKind::Text;
        bool isMarked = false, isText = false, isSlanted = false, isBold = false, endsShort = false, isSetIn = false;
        LayoutValues values{};
    };
    Box page;
    std::map<int, Block> blocks;
    std::vector<PagePicture> pictures;
    std::vector<PageRule> rulings;
    bool joinsBlocks = false, joinsLists = true;

    std::vector<int> order;                 // as written last
    std::map<int, std::vector<int>> joined; // what went into a block, in the order of joining

    Box GetPageBox() override { return page; }
    std::vector<PageBlock> Blocks() override;
    std::vector<PageRule> Rulings() override { return rulings; }
    std::vector<PagePicture> Pictures() override { return pictures; }
    std::optional<Box> GetRegionBox(int block) override;
    bool IsMarkedBlock(int block) override { return blocks[block].isMarked; }
    bool IsTextBlock(int block) override { return blocks[block].isText; }
    void SetTextBlock(int block, bool isText) override { blocks[block].isText = isText; }
    int GetBlockKind(int block) override { return blocks[block].kind; }
    void SetBlockKind(int block, int kind) override { blocks[block].kind = kind; }
    LayoutValues* GetBlockValues(int block) override { return &blocks[block].values; }
    TextLook GetBlockFontInfo(int block) override;
    int GetBlockLineCount(int block) override { return blocks[block].lines; }
    std::vector<PageWord> Words(int block) override; // ten in a line, one in a headline
    bool JoinBlocks(int first, int second) override;
    bool JoinBlockList(std::span<const int>) override;
    void SetReadingOrder(std::span<const int> ids) override { order.assign(ids.begin(), ids.end()); }
};

Box boxOf(int left, int top, int right, int bottom);

// A sheet of 210 by 297 mm.
Box a4Page();

// Draws a page: each letter is one text, in the rows and columns in which it stands, a small one a line in small print,
// and each digit a headline. # is a picture, = a ruling across. A character is 4 mm wide; a row is 10 mm high and holds
// two lines of text, or a headline.
BoxPage drawnPage(const std::vector<std::string>& rows);

// The letters and digits of a drawn page as they are read.
std::string readingOrder(BoxPage&);
