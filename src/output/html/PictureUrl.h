#pragma once

#include "host/HostPage.h"

#include <string>

// That part of a black-and-white image as a URL that holds it whole, in PNG. Right and bottom lie outside.
std::string pictureUrl(const hostara::BitImage&, hostara::PixelRect);
// The same of a region of the engine's page. Empty when its image has no greys.
std::string greyPictureUrl(int region);
