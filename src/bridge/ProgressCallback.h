#pragma once

struct ProgressRecord {
    int kind = 4, percentage = 0;
};

// Hears how far a page is. An answer that is not 0 asks the engine to stop. At 100 percent the page is read, and only
// the pages behind it in a document are left out. The same percentage may come many times. It must not call the module.
using ProgressCallback = int (*)(const ProgressRecord* record, void* context);
