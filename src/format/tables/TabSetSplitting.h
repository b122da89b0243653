#pragma once

// Where the upper and the lower lines of a tab set have columns of their own.

#include "format/FormatRecords.h"

// The line from which on the set is another one. Null: it stays whole, though its last lines may have been cut off.
PageLine* Fa_SplitTabSet(TabSet&);
