#include "gui/controls/gui_list_box.h"

#include "gui/controls/list_box_callback.h"
#include "gui/surfaces/window_surface.h"
#include "platform/controls.h"
#include "platform/window.h"

#include <vector>

namespace {

LPARAM ToParameter(const String& text) {
    return reinterpret_cast<LPARAM>(text.Chars());
}

} // namespace

GuiListBox::GuiListBox(EventWindow* dialog, ListBoxCallback* callback, int id)
    : GuiControlWindow(dialog, id), callback_(callback) {
    SetToolTip(true);
}

GuiListBox::GuiListBox(EventWindow* parent, ListBoxCallback* callback, int id, int x, int y,
                       int width, int height)
    : GuiControlWindow(parent, id, NoWindowYet()), callback_(callback) {
    CreateControl(u"LISTBOX", String(),
                  WS_CHILD | WS_VISIBLE | WS_BORDER | WS_TABSTOP | LBS_NOINTEGRALHEIGHT |
                      LBS_NOTIFY,
                  x, y, width, height);
    SetToolTip(true);
}

LRESULT GuiListBox::Ask(UINT message, int index, LPARAM parameter) const {
    return SendMessage(handle_, message, static_cast<WPARAM>(index), parameter);
}

int GuiListBox::AddString(const String& text) {
    return static_cast<int>(Ask(LB_ADDSTRING, 0, ToParameter(text)));
}

int GuiListBox::InsertString(const String& text, int index) {
    return static_cast<int>(Ask(LB_INSERTSTRING, index, ToParameter(text)));
}

int GuiListBox::AddStringSorted(const String& text) {
    int index = 0;
    while (index < GetCount() && !(text < GetText(index)))
        ++index;
    return InsertString(text, index);
}

void GuiListBox::DeleteString(int index) {
    Ask(LB_DELETESTRING, index);
}

void GuiListBox::Clear() {
    Ask(LB_RESETCONTENT);
}

int GuiListBox::GetCount() const {
    return static_cast<int>(Ask(LB_GETCOUNT));
}

String GuiListBox::GetText(int index) const {
    const LRESULT length = Ask(LB_GETTEXTLEN, index);
    if (length <= 0) return String();
    std::vector<WChar> text(static_cast<size_t>(length) + 1);
    Ask(LB_GETTEXT, index, reinterpret_cast<LPARAM>(text.data()));
    return String(text.data());
}

void GuiListBox::SetItemData(int index, intptr_t value) {
    Ask(LB_SETITEMDATA, index, value);
}

intptr_t GuiListBox::GetItemData(int index) const {
    return Ask(LB_GETITEMDATA, index);
}

int GuiListBox::FindString(const String& text) const {
    return static_cast<int>(Ask(LB_FINDSTRINGEXACT, -1, ToParameter(text)));
}

int GuiListBox::ItemFromPoint(POINT client) const {
    const auto answer =
        static_cast<uintptr_t>(Ask(LB_ITEMFROMPOINT, 0, MAKELPARAM(client.x, client.y)));
    return HIWORD(answer) ? -1 : LOWORD(answer);
}

int GuiListBox::GetSelection() const {
    return static_cast<int>(Ask(LB_GETCURSEL));
}

void GuiListBox::SetSelection(int index) {
    Ask(LB_SETCURSEL, index);
}

int GuiListBox::SelectString(const String& text) {
    const int found = FindString(text);
    if (found >= 0) SetSelection(found);
    return found;
}

String GuiListBox::GetSelectedText() const {
    const int selected = GetSelection();
    return selected >= 0 ? GetText(selected) : String();
}

void GuiListBox::SelectRange(int first, int last) {
    Ask(LB_SELITEMRANGEEX, first, last);
}

void GuiListBox::SetItemSelected(int index, bool isSelected) {
    Ask(LB_SETSEL, isSelected, index);
    if (isSelected && index >= 0) Ask(LB_SETCARETINDEX, index); // the keyboard goes on from there
}

int GuiListBox::GetSelectedCount() const {
    return static_cast<int>(Ask(LB_GETSELCOUNT));
}

TVArray<int> GuiListBox::GetSelectedItems() const {
    TVArray<int> items(GetCount());
    const LRESULT count =
        Ask(LB_GETSELITEMS, items.Count(), reinterpret_cast<LPARAM>(items.begin()));
    items.Resize(static_cast<int>(count));
    return items;
}

bool GuiListBox::OnParentCommand(int code) {
    if (!callback_) return true;
    if (code == LBN_SELCHANGE) callback_->OnListSelectionChanged(this);
    if (code == LBN_DBLCLK) callback_->OnListDoubleClicked(this);
    if (code == LBN_SETFOCUS) callback_->OnListGotFocus(this);
    if (code == LBN_KILLFOCUS) callback_->OnListLostFocus(this);
    return true;
}

String GuiListBox::GetToolTipText(POINT client) {
    const int item = ItemFromPoint(client);
    if (item < 0) return String();
    RECT place{};
    Ask(LB_GETITEMRECT, item, reinterpret_cast<LPARAM>(&place));
    const String text = GetText(item);
    WindowSurface surface(handle_);
    const int width = GuiFont(GetFont()).MeasureStringWidth(surface, text);
    return width > place.right - place.left ? text : String();
}
