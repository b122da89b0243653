#pragma once

// What lines tells the host's hook besides progress.
namespace HostReport {
enum { LowMemory = 4, NoCells = 5 };
}
