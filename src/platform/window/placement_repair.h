#pragma once

#include "platform/window/window_tree.h"

namespace platform {

// Notes how a window looks before its place, order or visibility changes; afterwards keeps the
// pixels that stay right and invalidates what is new or uncovered.
class PlacementRepair {
public:
    explicit PlacementRepair(WindowNode& window);
    void Finish(UINT flags); // SWP flags of the change

private:
    void FinishTopLevel(UINT flags);
    void FinishChild(UINT flags);
    bool MustRepaintAll(UINT flags) const;

    WindowNode& window_;
    bool wasShown_;
    RECT frame_; // of the window, as it was
    RECT client_;
    Region visible_; // on the surface, of a child
    POINT origin_{};
};

} // namespace platform
