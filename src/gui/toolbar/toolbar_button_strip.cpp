#include "gui/toolbar/toolbar_button_strip.h"

#include "graphics/graphic_surface.h"
#include "gui/default_font.h"
#include "gui/screen.h"
#include "gui/tips/tool_tip_control.h"
#include "gui/toolbar/bitmap_button.h"
#include "gui/toolbar/embedded_toolbar_owner.h"
#include "platform/rectangles.h"
#include "platform/window.h"

#include <algorithm>
#include <utility>

namespace {

constexpr int kLeastItemWidth = 41;
constexpr int kDropDownWidth = 12;

} // namespace

ToolbarButtonStrip::ToolbarButtonStrip(EmbeddedToolbarOwner& owner, ToolTipControl& toolTip)
    : owner_(owner), toolTip_(toolTip), normalWidth_(kLeastItemWidth), wideWidth_(kLeastItemWidth) {
}

ToolbarButtonStrip::~ToolbarButtonStrip() = default;

template <class Value>
void ToolbarButtonStrip::Change(Value& value, Value wanted) {
    if (value == wanted) return;
    value = wanted;
    Layout();
}

void ToolbarButtonStrip::AddItem(const ToolbarItem& item) {
    items_.push_back(std::make_unique<ToolbarItem>(item));
    Layout();
}

void ToolbarButtonStrip::OwnControl(std::unique_ptr<GuiControlWindow> control) {
    ownedControls_.push_back(std::move(control));
}

void ToolbarButtonStrip::RemoveItem(int command) {
    ToolbarItem* const item = FindItem(command);
    if (!item) return;
    if (item == hot_) EndHot();
    if (item == pressed_) pressed_ = nullptr;
    toolTip_.RemoveTool(static_cast<int>(items_.size()) - 1); // Layout renews the others
    std::erase_if(ownedControls_, [=](auto& each) { return each.get() == item->control; });
    std::erase_if(items_, [=](auto& each) { return each.get() == item; });
    Layout();
}

ToolbarItem* ToolbarButtonStrip::FindItem(int command) {
    for (const auto& item : items_)
        if (item->kind == ToolbarItem::kButton && item->command == command) return item.get();
    return nullptr;
}

void ToolbarButtonStrip::SetItemEnabled(int command, bool isEnabled) {
    ToolbarItem* const item = FindItem(command);
    if (!item || std::exchange(item->isEnabled, isEnabled) == isEnabled) return;
    if (auto* const button = dynamic_cast<BitmapButton*>(item->control))
        button->SetEnabled(isEnabled);
    else if (item->control)
        item->control->Enable(isEnabled);
    else
        Invalidate(item);
}

void ToolbarButtonStrip::SetItemChecked(int command, bool isChecked) {
    ToolbarItem* const item = FindItem(command);
    if (!item) return;
    if (!isChecked) item->isPressed = false;
    if (auto* const button = dynamic_cast<BitmapButton*>(item->control))
        button->SetDown(isChecked);
    else if (std::exchange(item->isChecked, isChecked) != isChecked)
        Invalidate(item);
}

void ToolbarButtonStrip::ShowControls(bool isShown) {
    for (const auto& item : items_) {
        if (!item->control) continue;
        if (isShown)
            item->control->Show();
        else
            item->control->Hide();
    }
}

void ToolbarButtonStrip::SetItemWidths(int normal, int wide) {
    if (normal == normalWidth_ && wide == wideWidth_) return;
    normalWidth_ = normal;
    wideWidth_ = wide;
    Layout();
}

void ToolbarButtonStrip::SetHeights(int normal, int large) {
    const int extra = owner_.ExtraHeightA() + owner_.ExtraHeightB() + owner_.TopBorder();
    if (normal + extra == normalHeight_ && large + extra == largeHeight_) return;
    normalHeight_ = normal + extra;
    largeHeight_ = large + extra;
    owner_.SetBarHeight(GetHeight(isLarge_));
    Layout();
}

void ToolbarButtonStrip::GrowHeights(int height) {
    if (height <= normalHeight_ && height <= largeHeight_) return;
    normalHeight_ = std::max(normalHeight_, height);
    largeHeight_ = std::max(largeHeight_, height);
    owner_.SetBarHeight(GetHeight(isLarge_));
}

void ToolbarButtonStrip::SetOrigin(int x, int y) {
    if (x == originX_ && y == originY_) return;
    originX_ = x;
    originY_ = y;
    Layout();
}

void ToolbarButtonStrip::SetRightEdge(int x) {
    Change(rightEdge_, x);
}

void ToolbarButtonStrip::SetLargeMode(bool isLarge) {
    Change(isLarge_, isLarge);
}

void ToolbarButtonStrip::SetBackground(const GuiBitmap& background) {
    background_ = background;
    owner_.InvalidateAll();
}

void ToolbarButtonStrip::MeasureItemWidths() {
    int wide = std::max(wideWidth_, kLeastItemWidth);
    for (const auto& item : items_)
        if (item->kind == ToolbarItem::kButton && !item->control)
            wide = std::max(wide, GetDefaultGuiFont().GetExtent(item->label).width);
    SetItemWidths(std::max(normalWidth_, kLeastItemWidth), wide);
}

int ToolbarButtonStrip::PlainItemWidth(const ToolbarItem& item) const {
    const int width = isLarge_ && item.isWide ? wideWidth_ : normalWidth_;
    return width + 1 + (item.hasDropDown ? kDropDownWidth : 0);
}

void ToolbarButtonStrip::PlaceControl(ToolbarItem& item, int left) {
    const int height = GetHeight(isLarge_) - owner_.TopBorder();
    item.control->SetPosition(left, originY_ + height / 2 - item.control->GetHeight() / 2);
}

void ToolbarButtonStrip::Layout() {
    int x = owner_.LeftBorder();
    const int top = owner_.TopBorder();
    const int bottom = GetHeight(isLarge_) + 1;
    for (int i = 0; i < static_cast<int>(items_.size()); ++i) {
        ToolbarItem& item = *items_[i];
        toolTip_.RemoveTool(i);
        item.place = {x, top, x + 1, bottom};
        if (item.kind == ToolbarItem::kSeparator) {
            item.place.right = x + 2;
        } else if (item.control) {
            item.place.right = x + item.control->GetWidth() + owner_.ControlSpacing();
            PlaceControl(item, x + originX_);
        } else {
            item.place.right = x + PlainItemWidth(item);
            if (!isLarge_) toolTip_.AddTool(i, item.place, item.label);
        }
        x = item.place.right;
    }
    if (rightEdge_ && !items_.empty() && items_.back()->control)
        PlaceControl(*items_.back(), rightEdge_ - items_.back()->control->GetWidth());
    hot_ = nullptr;
    owner_.InvalidateAll();
}

void ToolbarButtonStrip::Invalidate(const ToolbarItem* item) {
    if (item) owner_.InvalidateItemRect(item->place, true);
}

ToolbarItem* ToolbarButtonStrip::ItemAt(POINT at) {
    at = {at.x - originX_, at.y - originY_};
    for (const auto& item : items_)
        if (item->kind == ToolbarItem::kButton && !item->control && item->isEnabled &&
            platform::Contains(item->place, at))
            return item.get();
    return nullptr;
}

void ToolbarButtonStrip::MouseDown(POINT at) {
    isTracking_ = true;
    pressed_ = ItemAt(at);
    if (!pressed_) return;
    pressed_->isPressed = true;
    owner_.ItemPressed(pressed_->command);
    Invalidate(pressed_);
    owner_.CaptureMouse();
}

void ToolbarButtonStrip::MouseUp(POINT at) {
    hot_ = nullptr;
    isTracking_ = false;
    ToolbarItem* const item = std::exchange(pressed_, nullptr);
    owner_.ReleaseMouse();
    if (!item) return;
    item->isPressed = false;
    Invalidate(item);
    const int command = item->command; // which may remove the item
    if (item == ItemAt(at)) {
        if (item->isToggle) item->isChecked = true;
        const int x = at.x - originX_;
        owner_.ItemCommand(command, item->hasDropDown && x > item->place.right - kDropDownWidth);
    }
    owner_.ItemReleased(command);
}

void ToolbarButtonStrip::MouseMove(POINT at) {
    if (isTracking_) return;
    if (!owner_.IsPointOverControl(at)) return EndHot();
    ToolbarItem* const item = ItemAt(at);
    if (item == hot_) return;
    EndHot();
    hot_ = item;
    if (!item) return;
    Invalidate(item);
    owner_.CaptureMouse();
}

void ToolbarButtonStrip::EndHot() {
    if (!hot_) return;
    Invalidate(std::exchange(hot_, nullptr));
    owner_.ReleaseMouse();
}

void ToolbarButtonStrip::Paint(GraphicSurface& surface, const RECT& area, const RECT& client) {
    const GuiColor shadow = GetSystemColour(COLOR_BTNSHADOW);
    const GuiColor highlight = GetSystemColour(COLOR_BTNHIGHLIGHT);
    const auto drawRow = [&](int y, GuiColor colour) {
        surface.FillRect(RECT{0, y, client.right, y + 1}, colour);
    };
    if (background_.GetHandle())
        surface.TileBitmap(background_, area, {0, 0});
    else
        surface.FillRect(area, GetSystemColour(COLOR_BTNFACE));
    if (owner_.DrawsBorderLines()) {
        drawRow(0, shadow);
        drawRow(1, highlight);
        drawRow(client.bottom - 1, shadow);
    }
    for (const auto& item : items_) {
        const RECT& place = item->place;
        if (item->kind != ToolbarItem::kSeparator || !platform::Overlap(place, area)) continue;
        surface.FillRect(RECT{place.left, place.top, place.left + 1, place.bottom}, shadow);
        surface.FillRect(RECT{place.left + 1, place.top, place.left + 2, place.bottom}, highlight);
    }
}
