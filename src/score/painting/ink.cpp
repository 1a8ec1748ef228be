/*
 * Widens a box by the ink reported to it, and swaps a painter's listener, region list and
 * measuring state for the life of a scope.
 */
#include "score/painting/ink.h"

#include "score/painting/music_painter.h"

#include <algorithm>

void InkBox::AddInk(const PageRect& box) {
    box_.left = std::min(box_.left, box.left);
    box_.right = std::max(box_.right, box.right);
    box_.bottom = std::min(box_.bottom, box.bottom);
    box_.top = std::max(box_.top, box.top);
}

InkScope::InkScope(MusicPainter& painter, InkListener* listener, Use use)
    : painter_(painter), listener_(painter.ink_), regions_(painter.regions_),
      onlyMeasures_(painter.onlyMeasures_) {
    painter.ink_ = listener;
    if (use != Use::Draw) painter.regions_ = nullptr;
    if (use == Use::Measure) painter.onlyMeasures_ = true;
}

// Scopes may nest, but have to end in reverse order, as each restores what it found.
InkScope::~InkScope() {
    painter_.ink_ = listener_;
    painter_.regions_ = regions_;
    painter_.onlyMeasures_ = onlyMeasures_;
}
