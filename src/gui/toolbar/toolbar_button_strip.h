#pragma once

#include "core/text/utf16_string.h"
#include "graphics/gui_bitmap.h"
#include "platform/types.h"

#include <memory>
#include <vector>

class EmbeddedToolbarOwner;
class GraphicSurface;
class GuiControlWindow;
class ToolTipControl;

// One place of a toolbar: a control, a separator, or an area that acts as a button.
struct ToolbarItem {
    enum Kind { kButton, kSeparator };

    Kind kind = kButton;
    int command = 0;
    String label; // its tip
    GuiControlWindow* control = nullptr;
    bool isToggle = false;    // a click checks it
    bool hasDropDown = false; // an arrow at its right end
    bool isWide = false;      // in large mode
    bool isEnabled = true;
    bool isPressed = false;
    bool isChecked = false; // without a control, which knows it itself
    RECT place{};
};

// The items of a toolbar: lays them out in a row and follows the mouse over them.
class ToolbarButtonStrip {
public:
    ToolbarButtonStrip(EmbeddedToolbarOwner& owner, ToolTipControl& toolTip);
    ~ToolbarButtonStrip();
    ToolbarButtonStrip(const ToolbarButtonStrip&) = delete;
    ToolbarButtonStrip& operator=(const ToolbarButtonStrip&) = delete;

    void AddItem(const ToolbarItem& item);
    void OwnControl(std::unique_ptr<GuiControlWindow> control);
    void RemoveItem(int command);
    ToolbarItem* FindItem(int command);
    void SetItemEnabled(int command, bool isEnabled);
    void SetItemChecked(int command, bool isChecked);
    void ShowControls(bool isShown);

    // A change of these lays the strip out again.
    void SetItemWidths(int normal, int wide);
    void SetHeights(int normal, int large);
    void GrowHeights(int height);
    void SetOrigin(int x, int y);
    void SetRightEdge(int x); // where the last control ends; 0: after the others
    void SetLargeMode(bool isLarge);
    void SetBackground(const GuiBitmap& background);
    int GetHeight(bool isLarge) const { return isLarge ? largeHeight_ : normalHeight_; }
    void MeasureItemWidths();

    void Layout();
    void Paint(GraphicSurface& surface, const RECT& area, const RECT& client);
    void MouseDown(POINT at);
    void MouseUp(POINT at);
    void MouseMove(POINT at);
    void EndHot();

private:
    template <class Value>
    void Change(Value& value, Value wanted);
    int PlainItemWidth(const ToolbarItem& item) const;
    void PlaceControl(ToolbarItem& item, int left);
    ToolbarItem* ItemAt(POINT at);
    void Invalidate(const ToolbarItem* item);

    EmbeddedToolbarOwner& owner_;
    ToolTipControl& toolTip_;
    std::vector<std::unique_ptr<GuiControlWindow>> ownedControls_;
    std::vector<std::unique_ptr<ToolbarItem>> items_;
    ToolbarItem* hot_ = nullptr;
    ToolbarItem* pressed_ = nullptr;
    bool isTracking_ = false;
    bool isLarge_ = false;
    int normalWidth_ = 0;
    int wideWidth_ = 0;
    int normalHeight_ = 0;
    int largeHeight_ = 0;
    int originX_ = 0;
    int originY_ = 0;
    int rightEdge_ = 0;
    GuiBitmap background_;
};
