#pragma once

// Pages as they come from a scanner when nobody looked how they lay.

#include "host/HostPage.h"

hostara::BitImage turned(const hostara::BitImage&, int quarters);   // clockwise
hostara::BitImage tilted(const hostara::BitImage&, double degrees); // clockwise; the image grows
hostara::BitImage negative(const hostara::BitImage&);
hostara::BitImage sideBySide(const hostara::BitImage& left, const hostara::BitImage& right);
