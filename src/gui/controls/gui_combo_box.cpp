#include "gui/controls/gui_combo_box.h"

#include "gui/controls/combo_box_callback.h"
#include "gui/default_font.h"
#include "gui/window_procedure.h"
#include "platform/controls.h"
#include "platform/ime.h"
#include "platform/window.h"

#include <utility>
#include <vector>

namespace {

constexpr DWORD kKindStyles[] = {CBS_SIMPLE, CBS_DROPDOWNLIST, CBS_DROPDOWN}; // by Kind
constexpr int kListId = 1000;

bool HasClass(HWND window, const WChar* name) {
    WChar text[32];
    return String(text, GetClassName(window, text, 32)).EqualsNoCase(name);
}

HWND FindField(HWND combo) {
    HWND child = GetWindow(combo, GW_CHILD);
    while (child && !HasClass(child, u"edit"))
        child = GetWindow(child, GW_HWNDNEXT);
    return child;
}

bool IsChoiceInList(UINT message, WPARAM wParam, LPARAM lParam) {
    return message == WM_COMMAND && HIWORD(wParam) == LBN_SELCHANGE && LOWORD(wParam) == kListId &&
           HasClass(reinterpret_cast<HWND>(lParam), u"ComboLBox");
}

} // namespace

GuiComboBox::GuiComboBox(EventWindow* dialog, ComboBoxCallback* callback, int id)
    : SubclassedControl(dialog, id), callback_(callback) {
    Attach();
}

GuiComboBox::GuiComboBox(EventWindow* parent, ComboBoxCallback* callback, int id, int x, int y,
                         int width, int height, bool isSorted, Kind kind)
    : SubclassedControl(parent, id, NoWindowYet()), callback_(callback) {
    CreateControl(u"COMBOBOX", String(),
                  WS_CHILD | WS_VISIBLE | WS_VSCROLL | CBS_AUTOHSCROLL | kKindStyles[kind] |
                      (isSorted ? CBS_SORT : 0),
                  x, y, width, height);
    SetFont(GetDefaultGuiFont());
    Attach();
}

GuiComboBox::~GuiComboBox() {
    LeaveField();
}

void GuiComboBox::Attach() {
    Subclass();
    field_ = FindField(handle_);
    if (!field_) return;
    fieldProcedure_ = reinterpret_cast<WNDPROC>(
        SetWindowLong(field_, GWL_WNDPROC, reinterpret_cast<LONG_PTR>(&FieldProcedure)));
    const HIMC context = ImmGetContext(handle_);
    if (context)
        ImmReleaseContext(handle_, context);
    else
        ImmAssociateContext(field_, nullptr);
}

void GuiComboBox::LeaveField() {
    if (field_ && IsWindow(field_))
        SetWindowLong(field_, GWL_WNDPROC, reinterpret_cast<LONG_PTR>(fieldProcedure_));
    field_ = nullptr;
}

void GuiComboBox::Unsubclass() {
    LeaveField();
    SubclassedControl::Unsubclass();
}

// --- The list

int GuiComboBox::AddString(const String& text) {
    return static_cast<int>(
        SendMessage(handle_, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(text.Chars())));
}

int GuiComboBox::InsertString(const String& text, int index) {
    return static_cast<int>(SendMessage(handle_, CB_INSERTSTRING, static_cast<WPARAM>(index),
                                        reinterpret_cast<LPARAM>(text.Chars())));
}

int GuiComboBox::AddSorted(const String& text) {
    if (GetWindowLong(handle_, GWL_STYLE) & CBS_SORT) return AddString(text);
    int index = 0;
    while (index < GetCount() && !(text < GetItemText(index)))
        ++index;
    return InsertString(text, index);
}

void GuiComboBox::DeleteString(int index) {
    SendMessage(handle_, CB_DELETESTRING, static_cast<WPARAM>(index), 0);
}

void GuiComboBox::Clear() {
    SendMessage(handle_, CB_RESETCONTENT, 0, 0);
}

int GuiComboBox::GetCount() const {
    return static_cast<int>(SendMessage(handle_, CB_GETCOUNT, 0, 0));
}

String GuiComboBox::GetItemText(int index) const {
    const auto item = static_cast<WPARAM>(index);
    const LRESULT length = SendMessage(handle_, CB_GETLBTEXTLEN, item, 0);
    if (length <= 0) return String();
    std::vector<WChar> text(static_cast<size_t>(length) + 1);
    SendMessage(handle_, CB_GETLBTEXT, item, reinterpret_cast<LPARAM>(text.data()));
    return String(text.data());
}

void GuiComboBox::SetItemData(int index, intptr_t value) {
    SendMessage(handle_, CB_SETITEMDATA, static_cast<WPARAM>(index), value);
}

intptr_t GuiComboBox::GetItemData(int index) const {
    return SendMessage(handle_, CB_GETITEMDATA, static_cast<WPARAM>(index), 0);
}

void GuiComboBox::SetSelection(int index) {
    SendMessage(handle_, CB_SETCURSEL, static_cast<WPARAM>(index), 0);
}

int GuiComboBox::GetSelection() const {
    return static_cast<int>(SendMessage(handle_, CB_GETCURSEL, 0, 0));
}

int GuiComboBox::SelectString(const String& text) {
    const auto found =
        static_cast<int>(SendMessage(handle_, CB_FINDSTRINGEXACT, static_cast<WPARAM>(-1),
                                     reinterpret_cast<LPARAM>(text.Chars())));
    SetSelection(found);
    if (found < 0) SetText(text);
    return found;
}

int GuiComboBox::SelectItemData(intptr_t value) {
    for (int index = 0; index < GetCount(); ++index)
        if (GetItemData(index) == value) return SetSelection(index), index;
    return -1;
}

String GuiComboBox::GetText() const {
    const int selected = GetSelection();
    return selected >= 0 ? GetItemText(selected) : SubclassedControl::GetText();
}

void GuiComboBox::ShowDropDown(bool isShown) {
    SendMessage(handle_, CB_SHOWDROPDOWN, isShown, 0);
}

// --- The field

void GuiComboBox::SetEditSelection(int start, int end) {
    SendMessage(handle_, CB_SETEDITSEL, 0, MAKELPARAM(start, end));
}

void GuiComboBox::GetEditSelection(int& start, int& end) const {
    start = end = -1;
    SendMessage(handle_, CB_GETEDITSEL, reinterpret_cast<WPARAM>(&start),
                reinterpret_cast<LPARAM>(&end));
}

void GuiComboBox::ReplaceEditSelection(const String& text) {
    if (field_) SendMessage(field_, EM_REPLACESEL, TRUE, reinterpret_cast<LPARAM>(text.Chars()));
}

bool GuiComboBox::SuppressNextTextChange() {
    if (isChoosing_) isTextChangeSuppressed_ = true;
    return isChoosing_;
}

// --- Messages

bool GuiComboBox::OnParentCommand(int code) {
    if (!callback_) return true;
    switch (code) {
    case CBN_CLOSEUP:
        callback_->OnComboClosedUp(this);
        break;
    case CBN_SELCHANGE:
        callback_->OnComboSelectionChanged(this);
        break;
    case CBN_SETFOCUS:
        callback_->OnComboGotFocus(this);
        break;
    case CBN_KILLFOCUS:
        callback_->OnComboLostFocus(this);
        break;
    case kEnterPressed:
        callback_->OnComboEnter(this);
        break;
    case CBN_DROPDOWN:
        callback_->OnComboDroppedDown(this);
        break;
    }
    return true;
}

LRESULT GuiComboBox::HandleControlMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_LBUTTONDOWN && !AllowMouseDown()) return 0;
    if (!IsChoiceInList(message, wParam, lParam))
        return SubclassedControl::HandleControlMessage(message, wParam, lParam);
    const HWND window = handle_;
    isChoosing_ = true;
    const LRESULT answer = SubclassedControl::HandleControlMessage(message, wParam, lParam);
    if (IsStillThere(window)) isChoosing_ = isTextChangeSuppressed_ = false;
    return answer;
}

void GuiComboBox::TellEnterPressed() {
    SendMessage(GetParent(handle_), WM_COMMAND,
                MAKELONG(static_cast<WORD>(GetControlId()), kEnterPressed),
                reinterpret_cast<LPARAM>(handle_));
}

bool GuiComboBox::PassesToField(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_KEYDOWN: {
        const HWND window = handle_;
        if (wParam == VK_RETURN) TellEnterPressed();
        return IsStillThere(window) && OnKeyDown(KeyCode::FromKeyMessage(wParam, lParam),
                                                 LOWORD(static_cast<uintptr_t>(lParam)));
    }
    case WM_KEYUP:
        return OnKeyUp(KeyCode::FromKeyMessage(wParam, lParam));
    case WM_CHAR:
        return wParam != u'\r' && OnChar(static_cast<WChar>(wParam)) &&
               !std::exchange(isTextChangeSuppressed_, false);
    case WM_SETTEXT:
        return !std::exchange(isTextChangeSuppressed_, false);
    }
    return true;
}

LRESULT GuiComboBox::HandleFieldMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    const HWND field = field_;
    const WNDPROC procedure = fieldProcedure_;
    if (message == WM_DESTROY) LeaveField();
    if (!PassesToField(message, wParam, lParam)) return 0;
    return CallWindowProc(procedure, field, message, wParam, lParam);
}

LRESULT GuiComboBox::FieldProcedure(HWND field, UINT message, WPARAM wParam, LPARAM lParam) {
    auto* const combo = dynamic_cast<GuiComboBox*>(FindWindowObject(GetParent(field)));
    if (!combo || combo->field_ != field) return CallClassProcedure(field, message, wParam, lParam);
    try {
        return combo->HandleFieldMessage(message, wParam, lParam);
    } catch (...) {
        ShowCaughtException();
        return 0;
    }
}
