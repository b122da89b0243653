/*
 * Gives regions their roles in a fixed order, building the neighbour lists again before captions
 * because pairing and header detection come in between.
 */
#include "layout/order/VerticalNeighbours.h"
#include "layout/regions/SingleFlow.h"
#include "layout/roles/RegionRoles.h"

void runRegionSteps(LA& la) {
    markAboveAndBelow(la);
    buildNeighbourLists(la);
    markSideNeighbours(la);
    pairPictures(la);
    if (!la.hasShortText) {
        findHeadersAndFooters(la);
        setHeaderFooterPositions(la);
    }
    buildNeighbourLists(la);
    findCaptions(la);
    findFrameInsets(la);
    computeTextStats(la);
}
