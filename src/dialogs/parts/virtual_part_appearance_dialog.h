#pragma once

#include "document/part_appearance.h"

#include <cstdint>
#include <vector>

class GuiWindow;
class Score;

// Changes the look of one or more parts, as one step that can be undone.
class VirtualPartAppearanceDialog {
public:
    VirtualPartAppearanceDialog(GuiWindow* parent, Score& score, std::vector<int32_t> parts);

    bool Run(); // false: cancelled

private:
    bool HasAllParts() const;
    void Apply() const;

    GuiWindow* const parent_;
    Score& score_;
    const std::vector<int32_t> parts_;
    std::vector<PartAppearance> before_; // by part, as the next ones
    std::vector<PartAppearance> looks_;
};
