/*
 * Holds the settings and the data directory in one object for the whole program, made with its
 * defaults at first use. Values are kept as text and turned into numbers when they are asked for.
 * Nothing here locks, so callers must keep changes apart from reads in other threads.
 */
#include "host/HostSettings.h"

#include <charconv>
#include <filesystem>
#include <map>

namespace hostara {

namespace {

struct Settings {
    // std::less<> lets a string_view be looked up without making a string of it.
    std::map<std::string, std::string, std::less<>> values{{"Kernel.Ocr.QVR.Memorysize", "536870912"},
                                                           {"Kernel.Ocr.QVR.RecognizeYen", "1"},
                                                           {"Kernel.Ocr.QVR.WordSearch", "1"},
                                                           {"Kernel.Ocr.QVR.Proofreading", "1"},
                                                           {"Kernel.Ocr.QVR.LineFinder", "0"},
                                                           {"Kernel.Ocr.QVR.Articles", "0"},
                                                           {"spelling", "1"},
                                                           {"substitutions", "1"},
                                                           {"typographic-quotes", "1"},
                                                           {"qvx_save_tavo", ""},
                                                           {"qvx_debug_logfile", ""},
                                                           {"qvx_correct_char_baseline", "1"},
                                                           {"qvx_exact_hyphen_box", "1"}};
    std::string dataDirectory = ".";
};

Settings& settings() {
    static Settings all;
    return all;
}

}

void setSetting(std::string key, std::string value) { settings().values[std::move(key)] = std::move(value); }

// True also for a key whose value is empty, which settingText does not tell from an unknown one.
bool isSetting(std::string_view key) { return settings().values.contains(key); }

std::string settingText(std::string_view key) {
    const auto found = settings().values.find(key);
    return found == settings().values.end() ? std::string() : found->second;
}

int settingInt(std::string_view key, int otherwise) {
    const std::string text = settingText(key);
    int value = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    // The whole text must be a number in the range of int: "12" gives 12, but "12a", " 12" and an
    // empty text give `otherwise`.
    return error == std::errc() && end == text.data() + text.size() ? value : otherwise;
}

std::string dataDirectory() { return settings().dataDirectory; }
void setDataDirectory(std::string directory) { settings().dataDirectory = std::move(directory); }

std::string dataBesideProgram() {
    // The link leads to the running program, so /opt/bin/reader gives /opt/bin/knowledge. Throws
    // when the link cannot be read. The data directory stays as it is.
    return std::filesystem::read_symlink("/proc/self/exe").replace_filename("knowledge").string();
}

}
