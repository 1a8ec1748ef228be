/*
 * Runs a combo box as a field window with an optional edit child and a separate list window, and
 * keeps the three in step. Handle first offers a message to HandleList, which passes item messages
 * on to the list; input, focus and layout come next, and HandleRequest answers what is left. The
 * chosen entry is held in chosen_, apart from the list's current entry, which may wander while the
 * list is open: Choose commits it, Close puts it back. Created makes the parts before it resizes
 * the window, because the resize places them.
 */
#include "platform/controls/combo_box.h"

#include <algorithm>

#include "platform/base.h"
#include "platform/controls.h"
#include "platform/controls/drop_list.h"
#include "platform/controls/font_measure.h"
#include "platform/controls/look.h"
#include "platform/controls/text/text_clipboard.h"
#include "platform/controls/window_text.h"
#include "platform/fonts.h"
#include "platform/gdi.h"
#include "platform/window.h"

namespace platform {

namespace {

constexpr int kFieldPadding = 8; // of height around the text
constexpr int kFewestRows = 3;   // a list given no room for them takes kManyRows
constexpr int kManyRows = 12;

// The list's messages that a combo box has under a name of its own.
struct SameMessage {
    UINT combo;
    UINT list;
};
// HandleList passes wParam and lParam on unchanged, so a pair belongs here only if both messages
// take the same arguments.
constexpr SameMessage kSameMessages[] = {
    {CB_ADDSTRING, LB_ADDSTRING},
    {CB_INSERTSTRING, LB_INSERTSTRING},
    {CB_DELETESTRING, LB_DELETESTRING},
    {CB_RESETCONTENT, LB_RESETCONTENT},
    {CB_GETCOUNT, LB_GETCOUNT},
    {CB_GETLBTEXT, LB_GETTEXT},
    {CB_GETLBTEXTLEN, LB_GETTEXTLEN},
    {CB_GETITEMDATA, LB_GETITEMDATA},
    {CB_SETITEMDATA, LB_SETITEMDATA},
    {CB_FINDSTRING, LB_FINDSTRING},
    {CB_FINDSTRINGEXACT, LB_FINDSTRINGEXACT},
};

} // namespace

DWORD ComboBox::Kind() const {
    return Style() & CBS_TYPEMASK;
}

bool ComboBox::IsSimple() const {
    return Kind() == CBS_SIMPLE;
}

bool ComboBox::IsOwnerDrawn() const {
    return Style() & (CBS_OWNERDRAWFIXED | CBS_OWNERDRAWVARIABLE);
}

// Needs list_ to be a living window, since the object is read from the window's extra bytes.
// HandleList tests IsWindow before it comes here.
DropList& ComboBox::List() const {
    return *Of<DropList>(list_);
}

// No flag is kept: the list's visibility is the state, changed by Drop and Close. The simple kind
// never counts as dropped, though its list is created visible.
bool ComboBox::IsDropped() const {
    return !IsSimple() && IsWindowVisible(list_);
}

// ---- Parts and their places

void ComboBox::Created(const CREATESTRUCT& creation) {
    droppedHeight_ = creation.cy;
    itemHeight_ = FontHeight(Font()) + 1;
    // Has to come before MakeParts, which hands this height to the list.
    if (IsOwnerDrawn()) itemHeight_ = AskRowHeight(ODT_COMBOBOX, itemHeight_);
    MakeParts();
    if (edit_ && creation.lpszName) SetWindowText(edit_, creation.lpszName);
    // The scroll bar that the style asks for is the list's.
    SetWindowLong(Window(), GWL_STYLE, static_cast<LONG_PTR>(Style() & ~WS_VSCROLL));
    // SWP_FRAMECHANGED makes the frame follow the changed style. The full height goes in, and
    // HoldHeight cuts it to the field's on WM_WINDOWPOSCHANGING.
    SetWindowPos(Window(), nullptr, 0, 0, creation.cx, creation.cy,
                 SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE | SWP_FRAMECHANGED);
}

// Only CBS_DROPDOWNLIST gets no edit, so elsewhere a null edit_ stands for that kind.
void ComboBox::MakeParts() {
    if (Kind() != CBS_DROPDOWNLIST) {
        const DWORD scrolls = Style() & CBS_AUTOHSCROLL ? ES_AUTOHSCROLL : 0;
        edit_ = CreateWindowEx(0, u"Edit", nullptr, WS_CHILD | WS_VISIBLE | scrolls, 0, 0, 0, 0,
                               Window(), nullptr, nullptr, nullptr);
        // While the edit has the focus, keys go to it and not to this window. As its filter, this
        // object lends it TakesKey and WantsKeyFromDialog.
        Of<EditControl>(edit_)->SetKeyFilter(this);
    }
    const DWORD inside = WS_CHILD | WS_VISIBLE;
    const DWORD dropped = WS_POPUP;
    // As a pop-up the list is not clipped to the parent and can reach past the frame.
    // WS_EX_NOACTIVATE keeps a click in it from deactivating the frame.
    const DWORD exStyle = IsSimple() ? 0 : WS_EX_TOOLWINDOW | WS_EX_TOPMOST | WS_EX_NOACTIVATE;
    list_ = CreateWindowEx(exStyle, u"ComboLBox", nullptr,
                           (IsSimple() ? inside : dropped) | WS_BORDER | WS_VSCROLL | LBS_NOTIFY, 0,
                           0, 0, 0, Window(), nullptr, nullptr, Window());
    // For a pop-up the menu argument of CreateWindowEx is no child id, so the id is set
    // afterwards. HandleCommand tells the list from the edit by it.
    SetWindowLong(list_, GWL_ID, DropList::kId);
    if (IsOwnerDrawn()) List().SetRowHeight(itemHeight_);
}

void ComboBox::FontChanged() {
    SendMessage(list_, WM_SETFONT, reinterpret_cast<WPARAM>(Font()), TRUE);
    if (edit_) SendMessage(edit_, WM_SETFONT, reinterpret_cast<WPARAM>(Font()), TRUE);
    // The height of owner-drawn rows is the parent's decision and outlasts a change of font.
    if (!IsOwnerDrawn()) itemHeight_ = FontHeight(Font()) + 1;
    List().SetRowHeight(itemHeight_);
    // Passes the remembered full height. The old field height would differ from the new
    // FieldHeight, and HoldHeight would then store it as the height of field and list together.
    SetWindowPos(Window(), nullptr, 0, 0, Client().right, droppedHeight_,
                 SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
    // WM_SIZE comes only if the size changed. In the simple kind the window stays as it is while
    // the field inside it grows or shrinks.
    PlaceParts();
}

// Takes off the 1 that was added to the font height: a font of 16 gives rows of 17 and a field of
// 16 + 8 = 24.
int ComboBox::FieldHeight() const {
    return itemHeight_ - 1 + kFieldPadding;
}

// Only the field's height is the window's; the rest is kept for the list.
void ComboBox::HoldHeight(WINDOWPOS& place) {
    if ((place.flags & SWP_NOSIZE) || IsSimple()) return;
    // A height equal to the field's says nothing about the list. With a field of 24, a resize to
    // 200 stores 200 and leaves the window at 24; a later resize to 24 keeps the 200.
    if (place.cy != FieldHeight()) droppedHeight_ = place.cy;
    place.cy = FieldHeight();
}

// Places the edit inside the frame, and the list only in the simple kind; a dropping list gets its
// place in Drop. The list takes what remains under the field, or 0 if the window is shorter than
// that.
void ComboBox::PlaceParts() {
    const RECT client = Client();
    const int button = IsSimple() ? 0 : kDropButtonWidth;
    if (edit_)
        SetWindowPos(edit_, nullptr, 2, 1, client.right - 3 - button, FieldHeight() - 2,
                     SWP_NOZORDER | SWP_NOACTIVATE);
    if (IsSimple())
        SetWindowPos(list_, nullptr, 0, FieldHeight() + 2, client.right,
                     std::max<int>(client.bottom - FieldHeight() - 2, 0),
                     SWP_NOZORDER | SWP_NOACTIVATE);
}

// Below the field, or above it where the screen ends.
RECT ComboBox::DropPlace() const {
    RECT field;
    GetWindowRect(Window(), &field);
    RECT work;
    SystemParametersInfo(SPI_GETWORKAREA, 0, &work, 0);
    // With a stored height of 200, a field of 24 and rows of 17, 176 / 17 gives 10 rows. A stored
    // height equal to the field gives 0 and so 12 rows.
    int rows = (droppedHeight_ - FieldHeight()) / itemHeight_;
    if (rows < kFewestRows) rows = kManyRows;
    // No more rows than entries, but one row even for an empty list.
    rows = std::clamp(rows, 1, std::max(List().Items().Count(), 1));
    // The 2 is for the border lines at top and bottom: 10 rows of 17 take 172.
    int height = rows * itemHeight_ + 2;
    const int below = work.bottom - field.bottom;
    const int above = field.top - work.top;
    // Goes above only if the list does not fit below and there is more room above. A list of 172
    // with 100 below and 300 above goes above; with only 80 above it stays below, cut to 100.
    const bool isAbove = height > below && above > below;
    height = std::min(height, isAbove ? above : below);
    // The dropped width can only widen the list. Its initial 0 leaves the width of the field.
    const int width = std::max<int>(field.right - field.left, droppedWidth_);
    const int top = isAbove ? field.top - height : field.bottom;
    return {field.left, top, field.left + width, top + height};
}

// ---- Messages

LRESULT ComboBox::HandleList(UINT message, WPARAM wParam, LPARAM lParam, bool& isKnown) {
    const auto* same = std::ranges::find(kSameMessages, message, &SameMessage::combo);
    if (same == std::end(kSameMessages)) return 0;
    if (!IsWindow(list_)) { // when a frame goes, its pop-ups go before its controls
        isKnown = true;
        return CB_ERR;
    }
    const LRESULT result = List().HandleItems(same->list, wParam, lParam, isKnown);
    // A deletion answers the number of entries left, so its index comes from wParam; adding and
    // inserting answer the index of the new entry.
    const int index =
        static_cast<int>(message == CB_DELETESTRING ? static_cast<LRESULT>(wParam) : result);
    switch (message) {
    case CB_RESETCONTENT:
        SetCurrent(-1);
        break;
    case CB_DELETESTRING:
        // The order matters little to the result: after SetCurrent(-1) no valid index is below
        // chosen_. Otherwise, with entry 4 chosen, deleting entry 2 makes it 3.
        if (result >= 0 && index == chosen_) SetCurrent(-1);
        if (result >= 0 && index < chosen_) --chosen_;
        break;
    case CB_ADDSTRING:
    case CB_INSERTSTRING:
        // An entry put at or before the chosen one pushes it down: with 2 chosen, inserting at 2
        // makes it 3. With nothing chosen, -1 is below any valid index and stays.
        if (result >= 0 && index <= chosen_) ++chosen_;
        break;
    }
    return result;
}

// With an edit the focus moves on, and CBN_SETFOCUS is sent when the edit reports EN_SETFOCUS.
// Sending it here too would tell the parent twice.
void ComboBox::TakeFocus() {
    if (edit_) {
        SetFocus(edit_);
        SendMessage(edit_, EM_SETSEL, 0, -1);
        return;
    }
    Redraw();
    NotifyCommand(CBN_SETFOCUS);
}

// The key is null when a dialog asks in general. Enter and Escape are claimed only while the list
// is open; otherwise they stay with the dialog's default and cancel buttons.
LRESULT ComboBox::DialogCode(const MSG* key) const {
    const bool isWanted =
        key && key->message == WM_KEYDOWN && WantsKeyFromDialog(static_cast<int>(key->wParam));
    return DLGC_WANTARROWS | DLGC_WANTCHARS | (isWanted ? DLGC_WANTMESSAGE : 0);
}

LRESULT ComboBox::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    bool isKnown = false;
    const LRESULT result = HandleList(message, wParam, lParam, isKnown);
    if (isKnown) return result;

    const int index = static_cast<int>(wParam);
    switch (message) {
    case WM_GETDLGCODE:
        return DialogCode(reinterpret_cast<const MSG*>(lParam));
    case WM_WINDOWPOSCHANGING:
        HoldHeight(*reinterpret_cast<WINDOWPOS*>(lParam));
        return 0;
    case WM_SIZE:
        PlaceParts();
        Redraw();
        return 0;
    case WM_ENABLE:
        if (edit_) EnableWindow(edit_, wParam != 0);
        Redraw();
        return 0;
    case WM_DESTROY:
        // A dropping list is a pop-up, so it is not among the children destroyed with this window.
        if (!IsSimple()) DestroyWindow(list_);
        return 0;
    case WM_COMMAND:
        HandleCommand(LOWORD(wParam), HIWORD(wParam));
        return 0;
    case WM_CTLCOLOREDIT:
    case WM_CTLCOLORSTATIC:
    case WM_CTLCOLORLISTBOX:
        // The parts ask this window for their colours; the parent decides, and lParam still names
        // the part.
        return SendMessage(Parent(), message, wParam, lParam);
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
        SetFocus(edit_ ? edit_ : Window());
        if (!IsSimple()) IsDropped() ? Close() : Drop();
        return 0;
    case WM_SETFOCUS:
        TakeFocus();
        return 0;
    case WM_KILLFOCUS:
        // TakeFocus moves the focus from this window to the edit, which is no loss for the combo
        // box as a whole. The real loss arrives as EN_KILLFOCUS.
        if (edit_) return 0;
        Close();
        Redraw();
        NotifyCommand(CBN_KILLFOCUS);
        return 0;
    case WM_KEYDOWN:
    case WM_SYSKEYDOWN:
        return TakesKey(index, message == WM_SYSKEYDOWN) ? 0 : Default(message, wParam, lParam);
    case WM_CHAR:
        HandleCharacter(static_cast<WCHAR>(wParam));
        return 0;
    case WM_MOUSEWHEEL:
        if (IsDropped()) return SendMessage(list_, message, wParam, lParam);
        return Default(message, wParam, lParam);
    default:
        return HandleRequest(message, wParam, lParam);
    }
}

// What the owner of the control asks and wants of it.
LRESULT ComboBox::HandleRequest(UINT message, WPARAM wParam, LPARAM lParam) {
    const int index = static_cast<int>(wParam);
    switch (message) {
    case WM_SETTEXT:
        return edit_ ? SendMessage(edit_, message, wParam, lParam) : CB_ERR;
    case WM_GETTEXTLENGTH:
        return static_cast<LRESULT>(Text().size());
    case WM_GETTEXT:
        return CopyOut(Text(), reinterpret_cast<WCHAR*>(lParam), wParam);
    case CB_GETCURSEL:
        return chosen_;
    case CB_SETCURSEL:
        SetCurrent(index);
        // An index out of range clears the choice and answers CB_ERR. So does -1, as it equals
        // CB_ERR. The parent gets no CBN_SELCHANGE for any of this.
        return chosen_ == index ? index : CB_ERR;
    case CB_SELECTSTRING: {
        const int found = List().Items().FindStart(reinterpret_cast<const WCHAR*>(lParam), index);
        if (found >= 0) SetCurrent(found);
        return found;
    }
    case CB_SHOWDROPDOWN:
        wParam ? Drop() : Close();
        return TRUE;
    case CB_GETDROPPEDSTATE:
        return IsDropped();
    case CB_GETEDITSEL:
        return edit_ ? SendMessage(edit_, EM_GETSEL, wParam, lParam) : CB_ERR;
    case CB_SETEDITSEL:
        if (!edit_) return CB_ERR;
        // The macros keep the sign of each half, so an end of -1 still means the end of the text.
        SendMessage(edit_, EM_SETSEL, static_cast<WPARAM>(GET_X_LPARAM(lParam)),
                    GET_Y_LPARAM(lParam));
        return TRUE;
    case CB_LIMITTEXT:
        if (edit_) SendMessage(edit_, EM_LIMITTEXT, wParam, 0);
        return TRUE;
    case CB_GETITEMHEIGHT:
        return itemHeight_;
    case CB_SETITEMHEIGHT:
        // At least 1, because DropPlace divides by it.
        itemHeight_ = std::max(static_cast<int>(lParam), 1);
        List().SetRowHeight(itemHeight_);
        return 0;
    case CB_SETDROPPEDWIDTH:
        return droppedWidth_ = index;
    case CB_GETDROPPEDCONTROLRECT:
        *reinterpret_cast<RECT*>(lParam) = DropPlace();
        return TRUE;
    default:
        return Control::Handle(message, wParam, lParam);
    }
}

// What the parts tell.
void ComboBox::HandleCommand(int id, int code) {
    if (id == DropList::kId) {
        if (code == LBN_SELCHANGE) Choose(List().Current());
        if (code == LBN_DBLCLK) NotifyCommand(CBN_DBLCLK);
        return;
    }
    switch (code) {
    case EN_CHANGE:
        // ShowChosenText is writing the chosen entry's text; going on would forget that very
        // choice.
        if (isSettingText_) return;
        chosen_ = -1; // the text is no entry's any more
        NotifyCommand(CBN_EDITCHANGE);
        return;
    case EN_SETFOCUS:
        Redraw();
        NotifyCommand(CBN_SETFOCUS);
        return;
    case EN_KILLFOCUS:
        Close();
        Redraw();
        NotifyCommand(CBN_KILLFOCUS);
        return;
    }
}

bool ComboBox::WantsKeyFromDialog(int key) const {
    return IsDropped() && (key == VK_RETURN || key == VK_ESCAPE);
}

// Answers whether the key is used up. Both Handle and the edit's key filter rely on this: a key
// that is not taken goes on to its usual handling.
bool ComboBox::TakesKey(int key, bool isAltHeld) {
    const bool isArrow = key == VK_UP || key == VK_DOWN;
    if (!IsSimple() && ((isAltHeld && isArrow) || key == VK_F4)) {
        IsDropped() ? Choose(List().Current()) : Drop();
        return true;
    }
    if (isAltHeld) return false;
    if (IsDropped() && key == VK_RETURN) {
        Choose(List().Current());
        return true;
    }
    if (IsDropped() && key == VK_ESCAPE) {
        Close();
        return true;
    }
    const bool isInText = key == VK_LEFT || key == VK_RIGHT || key == VK_HOME || key == VK_END;
    // These keys move the caret when there is an edit.
    if (edit_ && isInText) return false;
    const int before = List().Current();
    List().Move(key);
    // At either end of the list an arrow moves nothing but is still used up; other keys are left
    // to the caller.
    if (List().Current() == before) return isArrow;
    // With the list closed each move is a choice at once. With it open only the list's entry
    // moves, until Enter, F4 or Alt with an arrow commits it.
    if (!IsDropped()) Choose(List().Current());
    return true;
}

// Letters go to the next entry that starts with them.
void ComboBox::HandleCharacter(WCHAR character) {
    // A space counts only within typing that is under way, so that it can be part of an entry's
    // text but not start a search.
    if (character < u' ' || (character == u' ' && !typed_.IsGoingOn())) return;
    const int current = IsDropped() ? List().Current() : chosen_;
    const int found = typed_.Add(character, List().Items(), current);
    if (found < 0) return;
    IsDropped() ? List().SetCurrent(found) : Choose(found);
}

// ---- Opening, closing and choosing

void ComboBox::Drop() {
    if (IsSimple() || IsDropped()) return;
    // Has to precede the lookup and DropPlace, which depend on the entries.
    NotifyCommand(CBN_DROPDOWN); // the parent may fill the list now
    int current = chosen_;
    // Typed text that belongs to no choice brings up an entry that starts with it; chosen_ stays
    // -1 until the user chooses.
    if (current < 0 && edit_ && !Text().empty()) current = List().Items().FindStart(Text(), -1);
    const RECT place = DropPlace();
    SetWindowPos(list_, HWND_TOPMOST, place.left, place.top, place.right - place.left,
                 place.bottom - place.top, SWP_NOACTIVATE | SWP_SHOWWINDOW);
    List().SetCurrent(current);
    // With the capture, the list also gets mouse messages from outside its window.
    SetCapture(list_);
    Redraw();
}

void ComboBox::Close() {
    if (!IsDropped()) return;
    if (GetCapture() == list_) ReleaseCapture();
    ShowWindow(list_, SW_HIDE);
    // Undoes moves that were not committed. Choose stores chosen_ before it calls Close, so its
    // entry survives this.
    List().SetCurrent(chosen_);
    Redraw();
    NotifyCommand(CBN_CLOSEUP);
}

// The parent hears CBN_CLOSEUP before CBN_SELCHANGE if the list was open. Choosing the same entry
// again notifies again, while -1 only clears and closes.
void ComboBox::Choose(int index) {
    chosen_ = index;
    ShowChosenText();
    Close();
    if (index >= 0) NotifyCommand(CBN_SELCHANGE);
}

// The program's way to choose: it neither closes the list nor notifies. An index that the list
// does not have becomes -1.
void ComboBox::SetCurrent(int index) {
    chosen_ = List().Items().Has(index) ? index : -1;
    List().SetCurrent(chosen_);
    ShowChosenText();
}

void ComboBox::ShowChosenText() {
    if (!edit_) return Redraw();
    isSettingText_ = true;
    SetWindowText(edit_, chosen_ >= 0 ? List().Items()[chosen_].text.c_str() : u"");
    isSettingText_ = false;
    if (GetFocus() == edit_) SendMessage(edit_, EM_SETSEL, 0, -1);
}

// With an edit this is whatever stands in it, which need not match an entry.
std::u16string ComboBox::Text() const {
    if (edit_) return TextOf(edit_);
    return chosen_ >= 0 ? List().Items()[chosen_].text : std::u16string();
}

// ---- Painting

void ComboBox::Paint(HDC dc, const RECT& client) {
    const bool isActive = HasFocus() || (edit_ && GetFocus() == edit_) || IsDropped();
    const RECT field{client.left, client.top, client.right, FieldHeight()};
    DrawFieldFrame(dc, field, {.isEnabled = IsEnabled(), .isFocused = isActive});
    if (!edit_) PaintField(dc, {2, 2, client.right - kDropButtonWidth, field.bottom - 2});
    if (IsSimple()) return;
    const RECT button{client.right - kDropButtonWidth, 0, client.right - 1, field.bottom};
    DrawArrow(dc, button, Arrow::Down, TextColour(IsEnabled()));
}

void ComboBox::PaintField(HDC dc, const RECT& place) {
    if (IsOwnerDrawn()) {
        DRAWITEMSTRUCT item{};
        item.CtlType = ODT_COMBOBOX;
        item.CtlID = static_cast<UINT>(Id());
        // -1 becomes the largest UINT, which tells the parent that there is no entry to draw.
        item.itemID = static_cast<UINT>(chosen_);
        item.itemAction = ODA_DRAWENTIRE;
        item.itemState = (HasFocus() ? ODS_FOCUS : 0) | (IsEnabled() ? 0 : ODS_DISABLED);
        item.hwndItem = Window();
        item.hDC = dc;
        item.rcItem = place;
        item.itemData = chosen_ >= 0 ? static_cast<UINT_PTR>(List().Items()[chosen_].data) : 0;
        SendMessage(Parent(), WM_DRAWITEM, item.CtlID, reinterpret_cast<LPARAM>(&item));
        return;
    }
    const std::u16string text = Text();
    SetTextColor(dc, TextColour(IsEnabled()));
    SetBkMode(dc, TRANSPARENT);
    // Centres the text: in a place from 2 to 22, a font of 16 starts at 4.
    const int top = place.top + (place.bottom - place.top - FontHeight(Font())) / 2;
    SelectObject(dc, Font());
    ExtTextOut(dc, place.left + 3, top, ETO_CLIPPED, &place, text.data(),
               static_cast<UINT>(text.size()), nullptr);
}

} // namespace platform
