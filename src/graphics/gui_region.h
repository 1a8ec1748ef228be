#pragma once

#include "platform/types.h"

#include <memory>

class Surface;

// An area in device pixels. Copies share one record.
class GuiRegion {
public:
    GuiRegion(); // empty
    explicit GuiRegion(const RECT& rectangle);
    GuiRegion(HRGN region, bool isOwned); // takes it over
    // No region at all: as a clip it lets everything be drawn.
    static GuiRegion None();
    static GuiRegion CopyOf(HRGN region);

    HRGN GetHandle() const; // null for none
    RECT GetBounds() const; // all zeros when empty
    void Offset(int dx, int dy);
    bool Intersects(const RECT& rectangle) const;
    // The point is in the surface's logical units.
    bool Contains(const Surface& surface, POINT point) const;
    bool operator==(const GuiRegion&) const = default; // the same record

private:
    struct Record;
    explicit GuiRegion(std::shared_ptr<Record> record);
    std::shared_ptr<Record> record_;
};
