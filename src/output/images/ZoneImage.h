#pragma once

// The image of a zone or another region as coded bytes, strip by strip. Of its box only what belongs to the region
// shows; the rest is white.

#include "imaging/rects/BoxSize.h"
#include "output/images/RowCoder.h"
#include "pipeline/regions/ObjectArea.h"

#include <optional>

struct RegionObject;

class ZoneImage {
public:
    ZoneImage(const RegionObject&, ObjectArea, int coding);

    int width() const { return width_; } // of the coded image
    int height() const { return height_; }
    int bitsPerPixel() const { return greyFactor_ ? 4 : 1; }

    std::string encodeStrip(); // empty behind the last one

private:
    int sourceWidth() const { return Box_Width(box_); }
    int sourceHeight() const { return Box_Height(box_); }
    RowRuns inkOfRow(int zoneRow) const;
    // The rows from the next one up to the end
    void addBlackAndWhite(int end, std::string& coded) const;
    void addGrey(int end, std::string& coded) const;

    ObjectArea area_;
    Box box_;
    int coding_, stripRows_, width_, height_;
    int greyFactor_ = 0; // pixels across for a sample of 4 bits; 0: black and white
    int nextRow_ = 0;
};

// Coded as the object's attributes say, or in that coding. None when nothing of the page belongs to it.
std::optional<ZoneImage> EncodeRegionImage(int handle, std::optional<int> coding = {});
