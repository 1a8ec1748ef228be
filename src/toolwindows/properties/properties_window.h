#pragma once

#include "gui/application/gui_timer.h"
#include "score/selection/common_properties.h"
#include "toolwindows/properties/property_section.h"
#include "toolwindows/vellomar_tool_window.h"

#include <memory>
#include <vector>

class HouseStyle;

// Shows the properties of what is selected, or of what the tool in use will create, and sets them.
// Its sections open and close; the window is as high as they are.
class PropertiesWindow : public VellomarToolWindow,
                         public PropertySectionParent,
                         private TimerCallback {
public:
    explicit PropertiesWindow(ToolWindowHost& host);
    ~PropertiesWindow() override;

    void Show() override;
    bool StaysDuringPlayback() const override { return false; }
    void SavePlacement(TreeNode& node) const override;
    void LoadPlacement(const TreeNode& node) override;

    void ActiveViewChanged(ScoreView* view) override;
    void PropertiesChanged() override { UpdateSoon(); }
    void ToolChanged(const Tool&) override { UpdateSoon(); }
    void FinishTyping() override { ApplyTyped(); }
    void ViewChanged(ScoreView& view, const EditContext* edit) override;
    void TextEditStarted(ScoreView&, ScoreViewText&) override { UpdateSoon(); }
    void TextEditEnded(ScoreView&, ScoreViewText&) override { UpdateSoon(); }
    void TextFormatChanged(ScoreView&, ScoreViewText&) override { UpdateSoon(); }
    void ViewModeChanged(ScoreView&, int) override { UpdateSoon(); }

    bool OnCommand(int id, int code, HWND control) override;
    void OnPaint(WindowPaintSurface& surface) override;

private:
    void SectionPressed(PropertySection& section) override;
    void ApplyTyped() override;
    bool HandleFieldKey(KeyCode key) override;
    void OnTimer(GuiTimer* timer) override;

    // Layout.
    void FitToScreen(const PropertySection* spared);
    void Arrange();

    // Showing.
    void UpdateSoon();
    void ShowValues();
    void ShowControl(const PropertyControl& control, CommonProperties::State state,
                     const ItemCreateSpec& value);
    void ShowField(const PropertyControl& control, CommonProperties::State state,
                   const ItemCreateSpec& value);
    void ShowStave();
    void ShowEditedText();
    ItemCreateSpec GetValue(int property, CommonProperties::State& state) const;
    PropertySection& GetSection(int control) const;

    // Changing.
    bool CanChange() const;
    void ApplyControl(int id);
    bool ApplyToStave(int id);
    bool ApplyToEditedText(int id);
    ItemCreateSpec ReadControl(const PropertyControl& control) const;
    void Apply(const ItemCreateSpec& value);

    std::vector<std::unique_ptr<PropertySection>> sections_;
    std::unique_ptr<CommonPropertiesSearch> search_;
    CommonProperties shown_;
    OwnedTimer updating_;               // while an update is due
    OwnedTimer typing_;                 // since the last key in a field
    int typedField_ = 0;                // its text is not in the score yet; 0: none
    bool isFilling_ = false;            // controls change by themselves
    const HouseStyle* house_ = nullptr; // whose styles the lists show
};
