#pragma once

enum class ZonesFrom {
    Host,  // in the host's order; without any the page is left unread
    Engine // it finds them and puts them in reading order. The page is turned upright first, its image with it
};
