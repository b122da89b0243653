#pragma once

// What stands around the text of an HTML page. Files and directories are those of the parameters.

#include "engine/Parameters.h"
#include "pagetext/PageTextModel.h"

#include <string>

std::string textOf(Param); // empty when it is not set
std::string pathOf(const std::string& directory, const std::string& file);

void writeStyleSheet(); // or the link to the caller's
void writePlacedLink();
void writePicture(const ZoneEntry&, const std::string& style); // when the caller has one

// Links to the pages before and behind this one. Without any there is no bar.
void Html_EmitNavigationBar(bool isPlaced);
