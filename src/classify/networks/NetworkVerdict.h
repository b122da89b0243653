#pragma once

// What a network says of the characters that the templates proposed.

#include "classify/templates/TemplateMatcher.h"

#include <optional>

struct SChunk;

// Rescores the list, which must not be empty, by the network of its first candidate, and may add what the network sees.
// The best score afterwards; 0 with an empty list: the picture is no character. Nothing: no network has an opinion.
std::optional<int> Cls_NetReclassify(CandidateList&, SChunk&);
