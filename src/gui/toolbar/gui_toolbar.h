#pragma once

#include "gui/toolbar/bitmap_button.h"
#include "gui/toolbar/embedded_toolbar_owner.h"

class ToolbarButtonStrip;
class ToolbarOwner;
class ToolTipControl;

// A row of buttons and other controls. Items are named by the commands that they run.
class GuiToolbar : public EmbeddedToolbarOwner, public CustomControl, public BitmapButtonCallback {
public:
    GuiToolbar(EventWindow* parent, int id);
    ~GuiToolbar() override;

    void SetOwner(ToolbarOwner* owner) { toolbarOwner_ = owner; }
    ToolbarOwner* GetOwner() const { return toolbarOwner_; }

    // The control stays the caller's.
    void AddControl(GuiControlWindow* control, const String& label = String());
    struct PictureIds {
        int normal;
        int pressed;
        int disabled;
        int hot;
    };
    // `labelId`: a text shown as the button's tip, -1 for none.
    void AddBitmapButton(int command, const PictureIds& pictures, int labelId, bool isEnabled,
                         BitmapButton::Kind kind = BitmapButton::kPush);
    void SetTip(int command, const String& tip); // of a control
    void AddPlainItem(int command, const String& label, bool isToggle, bool hasDropDown,
                      bool isWide);
    void AddSeparator();
    void RemoveItem(int command);

    void EnableItem(int command, bool isEnabled);
    bool IsItemEnabled(int command) const;
    void SetItemChecked(int command, bool isChecked);
    bool HasItem(int command) const;
    bool GetItemRect(int command, RECT& place) const;

    void SetItemWidths(int normal, int wide);
    void SetHeights(int normal, int large);
    void SetOrigin(int x, int y);
    void SetRightEdge(int x);
    void SetLargeMode(bool isLarge);
    void SetBackground(const GuiBitmap& background);
    void ShowControls(bool isShown);
    void MeasureItemWidths();
    using CustomControl::GetHeight;
    int GetHeight(bool isLarge) const;

    virtual bool NotifyReleased(int command);
    virtual bool NotifyPressed(int command);

    // --- For the strip ---
    void InvalidateItemRect(const RECT& rectangle, bool erase) override;
    void InvalidateAll() override;
    void CaptureMouse() override;
    void ReleaseMouse() override;
    bool IsPointOverControl(POINT client) override;
    bool ItemCommand(int command, bool isDropDown) override;
    bool ItemReleased(int command) override { return NotifyReleased(command); }
    bool ItemPressed(int command) override { return NotifyPressed(command); }
    void SetBarHeight(int height) override;
    int ControlSpacing() override { return 0; }
    bool DrawsBorderLines() override { return false; }
    int TopBorder() override { return 0; }
    int LeftBorder() override { return 0; }
    int ExtraHeightA() override { return 0; }
    int ExtraHeightB() override { return 0; }

    void Hide() override;
    void OnPaint(WindowPaintSurface& surface) override;
    void OnMouseDown(int button, KeyCode modifiers, int x, int y) override;
    void OnMouseUp(int button, KeyCode modifiers, int x, int y) override;
    void OnMouseDoubleClick(int button, KeyCode modifiers, int x, int y) override;
    void OnMouseMove(int button, KeyCode modifiers, int x, int y) override;
    bool OnCommand(int id, int code, HWND control) override;
    void ButtonPressed(BitmapButton* button) override;
    void ButtonReleased(BitmapButton* button) override;

private:
    std::unique_ptr<ToolTipControl> tips_;
    std::unique_ptr<ToolbarButtonStrip> strip_;
    ToolbarOwner* toolbarOwner_ = nullptr;
};
