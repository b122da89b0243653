#pragma once

// The recognised page, by its text model. Lengths are as the model holds them.

#include "layout/page/PageAccessTable.h"

#include <memory>

struct PageContext;

std::unique_ptr<PageAccessTable> pageModelAccess(PageContext&);
