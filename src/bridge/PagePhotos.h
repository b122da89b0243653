#pragma once

#include "bridge/PagePreparation.h"

struct ZoneEntry;

// Without the white at its sides
hostara::PixelRect placeOnScan(const ZoneEntry& picture, const hostara::BitImage& scan, const PagePreparation&);

// The dark around a sheet or a book and the marks in its corners are no pictures of the page: they leave the page
// text.
void leaveOutScannerBed(const hostara::BitImage& scan, const PagePreparation&);

// In black and white a photo is a blot. Where the engine found one the dots of the scan come in, on the engine's page
// and on the scan itself. Its region grows to its pale parts and gives an image of greys. Drawings stay black and
// white, as the scan has them.
void showPhotos(hostara::BitImage& scan, const PagePreparation&);
