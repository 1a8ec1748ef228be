#pragma once

#include "score/painting/page_geometry.h"

class DrawnRegionList;
class MusicPainter;

// Hears of what a painter draws for readers, as boxes on the page, so that signs that come later
// can keep clear of it.
class InkListener {
public:
    virtual void AddInk(const PageRect& box) = 0;

protected:
    ~InkListener() = default;
};

// The box around all that is drawn.
class InkBox : public InkListener {
public:
    void AddInk(const PageRect& box) override;
    bool IsEmpty() const { return box_.left > box_.right; }
    const PageRect& Get() const { return box_; }

private:
    PageRect box_{INT32_MAX, INT32_MIN, INT32_MIN, INT32_MAX};
};

// While it lasts, a painter tells the listener of its ink; null is for what no sign has to avoid. A
// painter that only draws records nothing that clicks could find; one that only measures doesn't
// even draw.
class InkScope {
public:
    enum class Use { Draw, OnlyDraw, Measure };
    InkScope(MusicPainter& painter, InkListener* listener, Use use = Use::Draw);
    ~InkScope();
    InkScope(const InkScope&) = delete;
    InkScope& operator=(const InkScope&) = delete;

private:
    MusicPainter& painter_;
    InkListener* listener_; // all three: as before
    DrawnRegionList* regions_;
    bool onlyMeasures_;
};
