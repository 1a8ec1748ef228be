#include "gui/toolbar/gui_toolbar.h"

#include "core/resources/res_id.h"
#include "gui/surfaces/window_paint_surface.h"
#include "gui/tips/tool_tip_control.h"
#include "gui/toolbar/toolbar_button_strip.h"
#include "gui/toolbar/toolbar_owner.h"
#include "platform/window.h"

GuiToolbar::GuiToolbar(EventWindow* parent, int id)
    : CustomControl(parent, String(), id, 0, 0, parent->GetClientRectangle().right, 0),
      tips_(std::make_unique<ToolTipControl>(this, 0)),
      strip_(std::make_unique<ToolbarButtonStrip>(*this, *tips_)) {
    SetWindowLong(handle_, GWL_STYLE, GetWindowLong(handle_, GWL_STYLE) | WS_CLIPCHILDREN);
}

GuiToolbar::~GuiToolbar() {
    CustomControl::ReleaseMouse();
}

void GuiToolbar::AddControl(GuiControlWindow* control, const String& label) {
    control->SetParentWindow(this);
    ToolbarItem item;
    item.command = control->GetControlId();
    item.label = label;
    item.control = control;
    strip_->AddItem(item);
}

void GuiToolbar::AddBitmapButton(int command, const PictureIds& ids, int labelId, bool isEnabled,
                                 BitmapButton::Kind kind) {
    const auto picture = [](int id) { return GetCachedBitmap(ResId(id)); };
    const ButtonPictures pictures{picture(ids.normal), picture(ids.pressed), picture(ids.disabled),
                                  picture(ids.hot)};
    auto button = std::make_unique<BitmapButton>(this, this, command, 0, 0, kind, pictures);
    ToolbarItem item;
    item.command = command;
    item.control = button.get();
    if (labelId != -1) {
        item.label = ResId(labelId).GetString();
        button->SetText(item.label);
        button->SetToolTip(false);
    }
    strip_->GrowHeights(button->GetHeight());
    strip_->OwnControl(std::move(button));
    strip_->AddItem(item);
    EnableItem(command, isEnabled);
}

void GuiToolbar::SetTip(int command, const String& tip) {
    const ToolbarItem* const item = strip_->FindItem(command);
    if (!item || !item->control) return;
    item->control->SetText(tip);
    item->control->SetToolTip(false);
}

void GuiToolbar::AddPlainItem(int command, const String& label, bool isToggle, bool hasDropDown,
                              bool isWide) {
    ToolbarItem item;
    item.command = command;
    item.label = label;
    item.isToggle = isToggle;
    item.hasDropDown = hasDropDown;
    item.isWide = isWide;
    strip_->AddItem(item);
}

void GuiToolbar::AddSeparator() {
    ToolbarItem item;
    item.kind = ToolbarItem::kSeparator;
    strip_->AddItem(item);
}

void GuiToolbar::RemoveItem(int command) {
    strip_->RemoveItem(command);
}

void GuiToolbar::EnableItem(int command, bool isEnabled) {
    strip_->SetItemEnabled(command, isEnabled);
}

bool GuiToolbar::IsItemEnabled(int command) const {
    const ToolbarItem* const item = strip_->FindItem(command);
    return item && item->isEnabled;
}

void GuiToolbar::SetItemChecked(int command, bool isChecked) {
    strip_->SetItemChecked(command, isChecked);
}

bool GuiToolbar::HasItem(int command) const {
    return strip_->FindItem(command);
}

bool GuiToolbar::GetItemRect(int command, RECT& place) const {
    const ToolbarItem* const item = strip_->FindItem(command);
    place = item ? item->place : RECT{};
    return item;
}

void GuiToolbar::SetItemWidths(int normal, int wide) {
    strip_->SetItemWidths(normal, wide);
}
void GuiToolbar::SetHeights(int normal, int large) {
    strip_->SetHeights(normal, large);
}
void GuiToolbar::SetOrigin(int x, int y) {
    strip_->SetOrigin(x, y);
}
void GuiToolbar::SetRightEdge(int x) {
    strip_->SetRightEdge(x);
}
void GuiToolbar::SetLargeMode(bool isLarge) {
    strip_->SetLargeMode(isLarge);
}
void GuiToolbar::SetBackground(const GuiBitmap& background) {
    strip_->SetBackground(background);
}
void GuiToolbar::ShowControls(bool isShown) {
    strip_->ShowControls(isShown);
}
void GuiToolbar::MeasureItemWidths() {
    strip_->MeasureItemWidths();
}
int GuiToolbar::GetHeight(bool isLarge) const {
    return strip_->GetHeight(isLarge);
}

bool GuiToolbar::NotifyReleased(int command) {
    return toolbarOwner_ && toolbarOwner_->ToolbarItemReleased(this, command);
}

bool GuiToolbar::NotifyPressed(int command) {
    return toolbarOwner_ && toolbarOwner_->ToolbarItemPressed(this, command);
}

void GuiToolbar::InvalidateItemRect(const RECT& rectangle, bool erase) {
    InvalidateRect(handle_, &rectangle, erase);
}

void GuiToolbar::InvalidateAll() {
    Invalidate();
}

void GuiToolbar::CaptureMouse() {
    CustomControl::CaptureMouse();
}

void GuiToolbar::ReleaseMouse() {
    CustomControl::ReleaseMouse();
}

bool GuiToolbar::IsPointOverControl(POINT client) {
    return WindowFromPoint(ClientToScreenPoint(client)) == handle_;
}

bool GuiToolbar::ItemCommand(int command, bool isDropDown) {
    return toolbarOwner_ && toolbarOwner_->ToolbarCommand(this, command, isDropDown);
}

void GuiToolbar::SetBarHeight(int height) {
    SetSize(GetWidth(), height);
}

void GuiToolbar::Hide() {
    strip_->EndHot();
    CustomControl::Hide();
}

void GuiToolbar::OnPaint(WindowPaintSurface& surface) {
    strip_->Paint(surface, surface.GetPaintRect(), GetClientRectangle());
}

void GuiToolbar::OnMouseDown(int button, KeyCode, int x, int y) {
    if (button == kLeftButton) strip_->MouseDown({x, y});
}

void GuiToolbar::OnMouseUp(int button, KeyCode, int x, int y) {
    if (button == kLeftButton) strip_->MouseUp({x, y});
}

// Quick clicks count one by one.
void GuiToolbar::OnMouseDoubleClick(int button, KeyCode modifiers, int x, int y) {
    OnMouseDown(button, modifiers, x, y);
}

void GuiToolbar::OnMouseMove(int, KeyCode, int x, int y) {
    strip_->MouseMove({x, y});
}

// Its buttons' clicks. Other controls tell their own listeners.
bool GuiToolbar::OnCommand(int id, int code, HWND control) {
    return !code && !control && ItemCommand(id, false);
}

void GuiToolbar::ButtonPressed(BitmapButton* button) {
    NotifyPressed(button->GetControlId());
}

void GuiToolbar::ButtonReleased(BitmapButton* button) {
    NotifyReleased(button->GetControlId());
}
