/*
 * Walks the source folders for a file younger than the stamp of the last build and, if there is
 * one, replaces the process by the script. The stamp is removed first, then the variable is
 * cleared, and only then does execv start the script with the same arguments.
 */
#include "programs/start/NewerSources.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <ftw.h>
#include <string>
#include <system_error>
#include <unistd.h>
#include <utility>

namespace {

constexpr const char* sources[] = {"src", "knowledge", "tools", "packages", "CMakeLists.txt"};

auto timeOf(const struct stat& file) { return std::pair(file.st_mtim.tv_sec, file.st_mtim.tv_nsec); }

bool hasNewerSources(const std::filesystem::path& project, const std::filesystem::path& stamp) {
    // Static, so that isNewer can reach it without a capture; only then does the lambda turn into
    // the plain function pointer nftw wants.
    static struct stat built;
    const auto isNewer = [](const char*, const struct stat* file, int kind, FTW*) -> int {
        // With FTW_NS the file's times are not filled in. A true result ends the walk at once.
        return kind != FTW_NS && timeOf(*file) > timeOf(built);
    };
    constexpr int openFolders = 8;
    // A stamp that can't be found counts as outdated. A source that can't be walked gives -1, and
    // so counts as not newer.
    return stat(stamp.c_str(), &built) != 0 || std::ranges::any_of(sources, [&](const char* source) {
               return nftw((project / source).c_str(), isNewer, openFolders, FTW_PHYS) > 0;
           });
}

}

void backToScriptIfOutdated(char** arguments) {
    constexpr const char* variable = "QUORVEX_BUILT";
    const char* targets = std::getenv(variable);
    if (!targets) return;
    const std::filesystem::path folder = std::filesystem::read_symlink("/proc/self/exe").parent_path();
    const std::filesystem::path stamp = folder / ("stamp " + std::string(targets)), project = folder.parent_path();
    if (!hasNewerSources(project, stamp)) return;
    std::error_code refusal;
    std::filesystem::remove(stamp, refusal);
    if (refusal) {
        std::fputs("recognise: the program is older than its sources, and you may not build it here\n", stderr);
        return;
    }
    unsetenv(variable);
    execv((project / "recognise").c_str(), arguments);
    // Reached only when execv fails, as it does not return otherwise.
    throw std::system_error(errno, std::generic_category(),
                            "the program is out of date, and its script does not start");
}
