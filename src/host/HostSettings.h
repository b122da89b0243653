#pragma once

// Settings by name, and where the knowledge files lie. Not to be changed while another thread reads a page.

#include <string>
#include <string_view>

namespace hostara {

// Settings that the recognition module reads. What is not set has the default that stands here. Those that begin with
// qvx_ concern letters only, no texts and documents.
//   Kernel.Ocr.QVR.Memorysize     memory for the engine in bytes                              536870912
//   Kernel.Ocr.QVR.RecognizeYen   1: a Y with two bars is read as the yen sign                1
//   Kernel.Ocr.QVR.WordSearch     1: unknown words are looked for once more when all is read  1
//   Kernel.Ocr.QVR.Proofreading   0: doubtful words are not read again by the line network    1
//   Kernel.Ocr.QVR.LineFinder     1, 2: the usual way to find lines, the other; 0: as it fits 0
//   Kernel.Ocr.QVR.Articles       1: columns that overlap are put together to articles, but   0
//                                 not where the host gives zones
//   spelling                      1: language files and their word lists are used             1
//   substitutions                 1: likely characters may replace doubtful ones              1
//   typographic-quotes            1: curved quotes stay; 0: they become straight ones         1
//   qvx_save_tavo                 file that takes the page text of each page                  none
//   qvx_debug_logfile             file that takes the warnings of the page-text reader        none
//   qvx_correct_char_baseline     1: baselines follow the letters                             1
//   qvx_exact_hyphen_box          1: hyphens at line ends are measured in the image           1
void setSetting(std::string key, std::string value);
bool isSetting(std::string_view key);

// `otherwise` is the answer for a key without a value, and for a value that is no number.
int settingInt(std::string_view key, int otherwise);
std::string settingText(std::string_view key);

std::string dataDirectory();
void setDataDirectory(std::string directory);
std::string dataBesideProgram(); // the knowledge files that were built together with the running program

}
