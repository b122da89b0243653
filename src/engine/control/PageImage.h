#pragma once

// The image of the page that is being read.

#include "engine/control/PageGeometry.h"

PageGeometry& Eng_EditPage(); // for whoever brings a page in or turns it
