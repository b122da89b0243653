#pragma once

// Chooses among the ways to see a band as columns.

#include "layout/articles/ArticleColumns.h"

// The one that leaves the least over: by area, or by lines where texts are long. There is at least one.
LAArticle rankArticleCandiate(std::vector<LAArticle>, bool useArea);

// Columns that are too many to be running text, or too many texts as tall as these beside them
bool isImplausible(const LAArticle&, int pageWidth);
