// Spelling dictionaries that list stems, and rules for what may stand before and behind them.
#pragma once

#include <string>
#include <vector>

namespace maker {

enum class AffixUse {
    All,
    Short // suffixes of few letters, and none together with a prefix: some languages have too many forms for a lexicon
};

// The stems with each prefix and suffix that they allow; of several suffixes only the first. `path` names the .dic
// file; the rules lie beside it, in the .aff file.
std::vector<std::u32string> readAffixDictionary(const std::string& path, AffixUse);

}
