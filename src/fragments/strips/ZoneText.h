#pragma once

struct Outline;

// Whether the ink in an outline stands in lines of text.
bool Zone_CheckZoneText(const Outline&);
