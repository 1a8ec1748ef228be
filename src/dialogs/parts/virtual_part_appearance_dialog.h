#pragma once

#include "dialogs/parts/part_look_page.h"

#include <cstdint>
#include <vector>

class GuiWindow;
class Score;
class String;
class ScoreViewOwner;
struct HouseStyleImport;

// Changes the look of one or more parts, as one step that can be undone.
class VirtualPartAppearanceDialog : PartLookActions {
public:
    // The owner knows the shortcuts that text styles show; null: none.
    VirtualPartAppearanceDialog(GuiWindow* parent, Score& score, std::vector<int32_t> parts,
                                ScoreViewOwner* owner);

    bool Run(); // false: cancelled

private:
    bool ImportHouseStyle(GuiWindow& page) override;
    void AutoLayout(GuiWindow& page) override;
    void EditTextStyles(GuiWindow& page) override;
    bool ImportIntoParts(GuiWindow& page, const String& name, const HouseStyleImport& choice);
    void ReadLooks();
    bool HasAllParts() const;
    void Apply() const;

    GuiWindow* const parent_;
    Score& score_;
    const std::vector<int32_t> parts_;
    ScoreViewOwner* const owner_;
    std::vector<PartAppearance> before_; // by part, as the next ones
    std::vector<PartAppearance> looks_;
};
