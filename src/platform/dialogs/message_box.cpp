/*
 * Shows a message with an optional icon and a row of buttons, and returns the id of the chosen
 * one. MessageBox checks the kind, and MessageWindow then looks up its button row, measures the
 * text, lays out the controls around it and runs the dialog. For MB_TASKMODAL a TaskModality
 * disables the program's other windows around that run. The tables at the top decide which kinds
 * exist, so a new kind of button row or icon starts there.
 */
#include <algorithm>
#include <span>
#include <string>
#include <vector>

#include "platform/controls.h"
#include "platform/controls/label_text.h"
#include "platform/dialogs.h"
#include "platform/dialogs/dialog_controls.h"
#include "platform/dialogs/dialog_state.h"
#include "platform/dialogs/dialog_template.h"
#include "platform/window.h"

using namespace platform;

namespace {

// The kind packs three choices into separate groups of four bits: buttons, icon and default
// button.
constexpr UINT kButtonsMask = 0x000F;
constexpr UINT kIconMask = 0x00F0;
constexpr UINT kDefaultMask = 0x0F00;

struct Choice {
    int id;
    const WCHAR* text;
};
constexpr Choice kOk{IDOK, u"OK"};
constexpr Choice kCancel{IDCANCEL, u"Cancel"};
constexpr Choice kYes{IDYES, u"&Yes"};
constexpr Choice kNo{IDNO, u"&No"};
constexpr Choice kRetry{IDRETRY, u"&Retry"};

// Only the first count choices are filled; the rest are zero and must not be offered.
struct ButtonRow {
    UINT kind;
    int count;
    Choice choices[3];
};
constexpr ButtonRow kButtonRows[] = {
    {MB_OK, 1, {kOk}},
    {MB_OKCANCEL, 2, {kOk, kCancel}},
    {MB_YESNO, 2, {kYes, kNo}},
    {MB_YESNOCANCEL, 3, {kYes, kNo, kCancel}},
    {MB_RETRYCANCEL, 2, {kRetry, kCancel}},
};

struct IconKind {
    UINT kind;
    int icon;
};
constexpr IconKind kIcons[] = {{MB_ICONERROR, IDI_ERROR},
                               {MB_ICONQUESTION, IDI_QUESTION},
                               {MB_ICONWARNING, IDI_WARNING},
                               {MB_ICONINFORMATION, IDI_INFORMATION}};

// Pixels
constexpr int kMargin = 14;
constexpr int kIconSize = 32;
constexpr int kIconGap = 12;
constexpr int kWidestText = 420;
constexpr int kAboveButtons = 18;
constexpr SIZE kButtonSize{75, 23};
constexpr int kButtonGap = 6;

// One message box while it is shown.
class MessageWindow {
public:
    // The button kind must be in kButtonRows, since the result of the search is dereferenced
    // unchecked. MessageBox makes sure of that beforehand.
    MessageWindow(const WCHAR* text, const WCHAR* caption, UINT kind)
        : text_(text ? text : u""), caption_(caption ? caption : u"Error"), kind_(kind),
          row_(*std::ranges::find(kButtonRows, kind & kButtonsMask, &ButtonRow::kind)) {}

    int Run(HWND owner) {
        DialogTemplate plan;
        // The system menu, and with it the close button, is there only when closing has a meaning.
        plan.style = WS_POPUP | WS_CAPTION | (CanCancel() ? WS_SYSMENU : 0);
        plan.exStyle = WS_EX_DLGMODALFRAME;
        plan.title = caption_;
        HWND dialog =
            BuildDialog(plan, nullptr, owner, Procedure, reinterpret_cast<LPARAM>(this), true);
        return dialog ? static_cast<int>(RunDialog(dialog, owner)) : 0;
    }

private:
    static intptr_t Procedure(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam) {
        if (message == WM_INITDIALOG) {
            // Stored before Fill, so that messages which arrive while the controls are made
            // already find the object.
            SetWindowLong(dialog, DWL_USER, lParam);
            reinterpret_cast<MessageWindow*>(lParam)->Fill(dialog);
            return FALSE; // the default button has the focus
        }
        auto* self = reinterpret_cast<MessageWindow*>(GetWindowLong(dialog, DWL_USER));
        if (message == WM_COMMAND && HIWORD(wParam) == BN_CLICKED)
            self->Choose(dialog, LOWORD(wParam));
        return FALSE;
    }

    std::span<const Choice> Choices() const {
        return {row_.choices, static_cast<size_t>(row_.count)};
    }
    bool Offers(int id) const { return std::ranges::count(Choices(), id, &Choice::id) > 0; }
    // A question with nothing but Yes and No has to be answered.
    bool CanCancel() const { return Offers(IDCANCEL) || row_.kind == MB_OK; }

    void Choose(HWND dialog, int id) {
        // Ids that the row does not offer are ignored, so Escape, which arrives as IDCANCEL, does
        // not close a Yes and No box.
        if (Offers(id)) EndDialog(dialog, id);
        // A box with only OK has no Cancel button, but closing it counts as OK.
        if (id == IDCANCEL && row_.kind == MB_OK) EndDialog(dialog, IDOK);
    }

    void Fill(HWND dialog) {
        // An icon value that is not in the table simply gives a box without an icon.
        const auto* icon = std::ranges::find(kIcons, kind_ & kIconMask, &IconKind::kind);
        const bool hasIcon = icon != std::end(kIcons);
        const auto font = reinterpret_cast<HFONT>(SendMessage(dialog, WM_GETFONT, 0, 0));
        LabelText::Shape shape;
        shape.hasMark = false;
        const SIZE text = LabelText(text_, font, kWidestText, shape).Size();
        const int textLeft = kMargin + (hasIcon ? kIconSize + kIconGap : 0);
        const int height = std::max<int>(text.cy, hasIcon ? kIconSize : 0);
        // The gap after the last button is taken off: two buttons need 2 * 81 - 6 = 156 pixels.
        const int buttons = row_.count * (kButtonSize.cx + kButtonGap) - kButtonGap;
        const int titleWidth = TextSize(font, caption_).cx + 40;
        // The widest of text, buttons and title decides. The 40 pixels added to the title leave
        // room beside it in the caption.
        const int width = std::max(
            {static_cast<int>(textLeft + text.cx + kMargin), buttons + 2 * kMargin, titleWidth});
        const int buttonTop = kMargin + height + kAboveButtons;

        if (hasIcon)
            AddControl(dialog, u"STATIC", (u"#" + Number(icon->icon)).c_str(), SS_ICON, -1,
                       {kMargin, kMargin, kMargin + kIconSize, kMargin + kIconSize});
        // Centres a text that is lower than the icon: with 16 pixels of text beside 32 of icon it
        // starts at 14 + 8 = 22.
        const int textTop = kMargin + (height - text.cy) / 2;
        // SS_NOPREFIX shows an ampersand in the message as it is, instead of underlining the next
        // letter.
        AddControl(dialog, u"STATIC", text_.c_str(), SS_NOPREFIX, -1,
                   {textLeft, textTop, textLeft + text.cx + 1, textTop + text.cy});
        AddButtons(dialog, width - kMargin - buttons, buttonTop);
        SetClientSize(dialog, {width, buttonTop + kButtonSize.cy + kMargin});
    }

    void AddButtons(HWND dialog, int left, int top) {
        const size_t chosen =
            std::min<size_t>((kind_ & kDefaultMask) >> 8, static_cast<size_t>(row_.count) - 1);
        for (const Choice& choice : Choices()) {
            // Comparing addresses works because Choices() is a view of row_.choices and not a
            // copy.
            const bool isDefault = &choice == &row_.choices[chosen];
            HWND button =
                AddControl(dialog, u"BUTTON", choice.text,
                           WS_TABSTOP | (isDefault ? BS_DEFPUSHBUTTON : BS_PUSHBUTTON), choice.id,
                           {left, top, left + kButtonSize.cx, top + kButtonSize.cy});
            // Procedure answers WM_INITDIALOG with FALSE so that this focus is kept.
            if (isDefault) SetFocus(button);
            left += kButtonSize.cx + kButtonGap;
        }
    }

    static std::u16string Number(int number) {
        std::u16string text;
        for (const char digit : std::to_string(number))
            text += static_cast<WCHAR>(digit);
        return text;
    }

    std::u16string text_;
    std::u16string caption_;
    UINT kind_;
    const ButtonRow& row_;
};

// Disables all windows of the program for as long as it lives.
class TaskModality {
public:
    // EnableWindow returns nonzero for a window that was disabled already. Only those that were
    // enabled are remembered, so nested boxes do not enable what an outer one has disabled.
    TaskModality() {
        HWND window = GetWindow(GetDesktopWindow(), GW_CHILD);
        for (; window; window = GetWindow(window, GW_HWNDNEXT))
            if (IsWindowVisible(window) && !EnableWindow(window, FALSE))
                disabled_.push_back(window);
    }
    ~TaskModality() {
        for (HWND window : disabled_)
            EnableWindow(window, TRUE);
    }
    // A copy would enable the windows a second time, perhaps while the box is still shown.
    TaskModality(const TaskModality&) = delete;
    TaskModality& operator=(const TaskModality&) = delete;

private:
    std::vector<HWND> disabled_;
};

} // namespace

int MessageBox(HWND owner, const WCHAR* text, const WCHAR* caption, UINT kind) {
    if (std::ranges::find(kButtonRows, kind & kButtonsMask, &ButtonRow::kind) ==
        std::end(kButtonRows)) {
        // A button kind without a row fails with 0, which is no button's id.
        SetLastError(ERROR_INVALID_PARAMETER);
        return 0;
    }
    MessageWindow message(text, caption, kind);
    if (!(kind & MB_TASKMODAL)) return message.Run(owner);
    HWND active = GetActiveWindow();
    int result;
    {
        // Lives only in this block: it starts before the dialog exists, so the dialog itself is
        // not disabled, and it ends before SetActiveWindow, since the window to activate has to be
        // enabled again.
        const TaskModality modality;
        result = message.Run(owner);
    }
    if (active) SetActiveWindow(active);
    return result;
}
