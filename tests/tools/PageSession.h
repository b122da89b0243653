#pragma once

// An engine with a page of 2000 by 3000 pixels, from the first record to the page text and the host's letters.

#include "engine/AttrEntry.h"
#include "host/HostPage.h"
#include "host/LetterContainer.h"
#include "output/BlockSelection.h"
#include "tools/MadeUpWords.h"

#include <gtest/gtest.h>

#include <span>
#include <string>
#include <vector>

class PageSession : public testing::Test {
protected:
    static constexpr int dpi = 300;

    PageSession();
    ~PageSession() override;

    int addZone(int left, int top, int right, int bottom); // its handle
    // A zone with a cell between each two bounds. All have a border at their left, those of the first row above them.
    int addTable(const std::vector<int>& columnBounds, const std::vector<int>& rowBounds);
    void recognise(MadeUpWords&); // and prepares the text
    static std::string text(int format = 1, std::span<const BlockSelection> = {});
    hostara::LetterContainer lettersOf(const std::string& text) const;

    hostara::Page* page;
};
