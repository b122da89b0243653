#pragma once

// The page as the engine's objects hold it: zones are blocks. What has no place in an object goes into its
// LayoutRecord.

#include "layout/page/PageAccessTable.h"

#include <memory>

std::unique_ptr<PageAccessTable> objectTableAccess(); // gives every zone a LayoutRecord
