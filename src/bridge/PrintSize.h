#pragma once

// Letters of few pixels are read better from an enlarged image. What counts is the print: files often state a wrong
// resolution.

#include "host/HostPage.h"
#include "host/LetterContainer.h"

#include <span>

// Pixels of the enlarged image for one of the original.
struct Enlargement {
    int across = 1, down = 1;
    bool operator==(const Enlargement&) const = default;
};

// What brings the page's usual letters to a good size. Reads the image only.
Enlargement neededEnlargement(hostara::BitImage&);

// The page at a larger size, with its zones; deletePage ends it.
hostara::Page* enlargedPage(const hostara::Page&, Enlargement);

// Brings letters of the enlarged page back to their places on the original.
void placeOnOriginal(std::span<hostara::Letter>, Enlargement);
