// ChooseColor: swatches to pick from, and sliders for every other colour.

#include <algorithm>
#include <iterator>

#include "core/text/utf16_string.h"
#include "platform/common_controls.h"
#include "platform/controls.h"
#include "platform/controls/look.h"
#include "platform/dialogs.h"
#include "platform/dialogs/common_dialog_error.h"
#include "platform/dialogs/dialog_controls.h"
#include "platform/dialogs/dialog_state.h"
#include "platform/dialogs/object_dialog.h"
#include "platform/window.h"

using namespace platform;

namespace {

enum Id { kBasic = 100, kCustom, kAdd, kSlider = 110, kField = 120, kPreview = 130 };

// The hit test and the drawing share this grid. Each cell is 22 pixels wide and high and its
// colour fills the first 18, so a click in the 4 pixels of gap counts for the swatch to the left
// or above.
constexpr int kColumns = 8;
constexpr int kCustomCount = 16;
constexpr int kSwatch = 22; // pixels, with the gap
constexpr int kSwatchInside = 18;

// Four rows of eight, read left to right. The count has to stay a multiple of kColumns, because
// AddSwatches rounds the number of rows down and would cut off a partial row.
constexpr COLORREF kBasicColours[] = {
    RGB(0, 0, 0),       RGB(64, 64, 64),    RGB(96, 96, 96),    RGB(128, 128, 128),
    RGB(160, 160, 160), RGB(192, 192, 192), RGB(224, 224, 224), RGB(255, 255, 255),
    RGB(128, 0, 0),     RGB(128, 64, 0),    RGB(128, 128, 0),   RGB(0, 96, 0),
    RGB(0, 96, 96),     RGB(0, 0, 128),     RGB(72, 0, 128),    RGB(128, 0, 96),
    RGB(224, 0, 0),     RGB(240, 128, 0),   RGB(232, 208, 0),   RGB(0, 160, 0),
    RGB(0, 160, 176),   RGB(28, 95, 180),   RGB(128, 48, 208),  RGB(216, 0, 144),
    RGB(255, 128, 128), RGB(255, 184, 112), RGB(255, 240, 112), RGB(128, 216, 128),
    RGB(128, 216, 232), RGB(128, 168, 255), RGB(192, 144, 255), RGB(255, 144, 208),
};
constexpr int kBasicCount = static_cast<int>(std::size(kBasicColours));

constexpr const WCHAR* kParts[] = {u"&Red:", u"&Green:", u"&Blue:"};

class ColourDialogWindow {
public:
    // Without CC_RGBINIT the dialog starts with black. The mask drops the high byte, which would
    // otherwise spoil the comparison with the basic colours. The custom colours are edited in a
    // copy and stay black when the caller gave none.
    explicit ColourDialogWindow(CHOOSECOLOR& request)
        : request_(request),
          colour_(request.Flags & CC_RGBINIT ? request.rgbResult & 0xFFFFFF : 0) {
        if (request.lpCustColors) std::copy_n(request.lpCustColors, kCustomCount, custom_);
    }

    // The caller's colour and custom colours are written only after the dialog was accepted. On
    // any other end the copy is dropped, along with the colours that were added to it.
    BOOL Run() {
        if (!RunObjectDialog(*this, u"Colour", request_.hwndOwner)) return FALSE;
        request_.rgbResult = colour_;
        if (request_.lpCustColors) std::ranges::copy(custom_, request_.lpCustColors);
        return TRUE;
    }

private:
    template <class Window>
    friend bool platform::RunObjectDialog(Window&, const WCHAR*, HWND);

    bool Handle(UINT message, WPARAM wParam, LPARAM lParam) {
        switch (message) {
        case WM_DRAWITEM:
            Draw(*reinterpret_cast<const DRAWITEMSTRUCT*>(lParam));
            return true;
        case WM_HSCROLL:
            TakeSliders();
            return true;
        case WM_COMMAND:
            HandleCommand(LOWORD(wParam), HIWORD(wParam));
            return true;
        default:
            return false;
        }
    }

    // The order matters: AddSwatches and Item go through dialog_, so it is set first, and Choose
    // comes last because it writes into the fields and sliders made here. kRight is 12 + 8 * 22 +
    // 14 = 202, which makes the client area 438 pixels wide.
    void Fill(HWND dialog) {
        dialog_ = dialog;
        constexpr int kRight = 12 + kColumns * kSwatch + 14;
        const DWORD swatches = SS_OWNERDRAW | SS_NOTIFY;
        SetClientSize(dialog, {kRight + 236, 226});
        AddControl(dialog, u"STATIC", u"Basic colours:", 0, -1, {12, 12, 180, 26});
        AddSwatches(kBasic, swatches, 30, kBasicCount);
        AddControl(dialog, u"STATIC", u"Custom colours:", 0, -1, {12, 128, 180, 142});
        AddSwatches(kCustom, swatches, 146, kCustomCount);
        for (int part = 0; part < 3; ++part) {
            const int top = 30 + part * 28;
            AddControl(dialog, u"STATIC", kParts[part], SS_CENTERIMAGE, -1,
                       {kRight, top, kRight + 42, top + 21});
            AddControl(dialog, u"msctls_trackbar32", u"", WS_TABSTOP | TBS_NOTICKS, kSlider + part,
                       {kRight + 42, top, kRight + 182, top + 21});
            // The range has to be there before Choose sets a position, since a trackbar keeps its
            // position within its range and starts with a smaller one.
            SendMessage(Item(kSlider + part), TBM_SETRANGE, TRUE, MAKELPARAM(0, 255));
            AddControl(dialog, u"EDIT", u"", WS_TABSTOP | ES_NUMBER | ES_RIGHT, kField + part,
                       {kRight + 188, top, kRight + 224, top + 21}, WS_EX_CLIENTEDGE);
            // Three digits still allow up to 999; TakeFields clamps the number.
            SendMessage(Item(kField + part), EM_LIMITTEXT, 3, 0);
        }
        AddControl(dialog, u"STATIC", u"", SS_OWNERDRAW, kPreview,
                   {kRight, 118, kRight + 100, 158});
        AddControl(dialog, u"BUTTON", u"&Add to Custom", WS_TABSTOP, kAdd,
                   {kRight + 110, 135, kRight + 224, 158});
        AddControl(dialog, u"BUTTON", u"OK", WS_TABSTOP | BS_DEFPUSHBUTTON, IDOK,
                   {kRight + 68, 191, kRight + 143, 214});
        AddControl(dialog, u"BUTTON", u"Cancel", WS_TABSTOP, IDCANCEL,
                   {kRight + 149, 191, kRight + 224, 214});
        SendMessage(dialog, DM_SETDEFID, IDOK, 0);
        Choose(colour_);
    }

    // The control is exactly as large as its cells: 32 colours give 4 rows and 88 pixels, 16 give
    // 2 rows and 44. PickSwatch relies on this width, as a wider control would let x run into the
    // next row.
    void AddSwatches(int id, DWORD style, int top, int count) const {
        const int rows = count / kColumns;
        AddControl(dialog_, u"STATIC", u"", style, id,
                   {12, top, 12 + kColumns * kSwatch, top + rows * kSwatch});
    }

    HWND Item(int id) const { return GetDlgItem(dialog_, id); }
    // Red is in the lowest byte, so part 0 is red, 1 green and 2 blue. RGB(28, 95, 180) is
    // 0xB45F1C, and part 1 gives 0x5F = 95.
    int Part(int part) const { return static_cast<int>(colour_ >> (8 * part) & 0xFF); }

    // The swatches are tested first because STN_CLICKED and BN_CLICKED are the same number. Enter
    // and Escape arrive here as well, as clicks on IDOK and IDCANCEL.
    void HandleCommand(int id, int code) {
        if ((id == kBasic || id == kCustom) && code == STN_CLICKED) return PickSwatch(id);
        if (id >= kField && id < kField + 3 && code == EN_CHANGE) return TakeFields();
        if (code != BN_CLICKED) return;
        if (id == kAdd) AddCustom();
        if (id == IDOK || id == IDCANCEL) EndDialog(dialog_, id);
    }

    // The click notification carries no position, so the cursor is asked. The point (50, 30) lies
    // in row 30 / 22 = 1 and column 50 / 22 = 2, which is index 1 * 8 + 2 = 10. Picking a custom
    // swatch also makes it the one that the next AddCustom overwrites.
    void PickSwatch(int id) {
        POINT point;
        GetCursorPos(&point);
        ScreenToClient(Item(id), &point);
        const int index = point.y / kSwatch * kColumns + point.x / kSwatch;
        const int count = id == kBasic ? kBasicCount : kCustomCount;
        if (index < 0 || index >= count) return;
        if (id == kCustom) customPlace_ = index;
        Choose(id == kBasic ? kBasicColours[index] : custom_[index] & 0xFFFFFF);
    }

    // Replaces the colour at customPlace_ and moves on, from 15 back to 0, so repeated adding
    // fills the swatches in turn. The caller's array stays as it was until Run copies the colours
    // back.
    void AddCustom() {
        custom_[customPlace_] = colour_;
        customPlace_ = (customPlace_ + 1) % kCustomCount;
        InvalidateRect(Item(kCustom), nullptr, FALSE);
    }

    void TakeSliders() {
        int parts[3];
        for (int part = 0; part < 3; ++part)
            parts[part] = static_cast<int>(SendMessage(Item(kSlider + part), TBM_GETPOS, 0, 0));
        Choose(RGB(parts[0], parts[1], parts[2]));
    }

    // Choose changes the fields one by one, and each change is reported here. Without the guard,
    // the first report would mix the new red with the old green and blue into colour_, and Choose
    // would go on to write those old parts. The fields aren't rewritten from here, so typing isn't
    // disturbed; 999 counts as 255.
    void TakeFields() {
        if (isShowing_) return;
        int parts[3];
        for (int part = 0; part < 3; ++part) {
            WCHAR text[8];
            GetDlgItemText(dialog_, kField + part, text, 8);
            parts[part] = std::clamp(String(text).ToInt(), 0, 255);
        }
        colour_ = RGB(parts[0], parts[1], parts[2]);
        ShowSliders();
    }

    void Choose(COLORREF colour) {
        colour_ = colour;
        isShowing_ = true;
        for (int part = 0; part < 3; ++part)
            SetDlgItemText(dialog_, kField + part, String(Part(part)).Chars());
        isShowing_ = false;
        ShowSliders();
    }

    // The basic swatches are repainted too, because the outline of the chosen one depends on
    // colour_. Nothing needs erasing first, as Draw covers the background of the swatches itself.
    void ShowSliders() const {
        for (int part = 0; part < 3; ++part)
            SendMessage(Item(kSlider + part), TBM_SETPOS, TRUE, Part(part));
        for (const int id : {kPreview, kBasic, kCustom})
            InvalidateRect(Item(id), nullptr, FALSE);
    }

    // Paints the preview and both swatch areas, told apart by the control's number. Only basic
    // colours get the dark outline, when they equal colour_ exactly. Swatch 10 starts at left 2 *
    // 22 = 44 and top 1 * 22 = 22, the cell that PickSwatch finds for it.
    void Draw(const DRAWITEMSTRUCT& item) const {
        const COLORREF line = GetSysColor(COLOR_BTNSHADOW);
        if (static_cast<int>(item.CtlID) == kPreview) {
            SmoothDrawing(item.hDC, item.rcItem).Box(item.rcItem, 0, colour_, line);
            return;
        }
        const bool isBasic = static_cast<int>(item.CtlID) == kBasic;
        FillArea(item.hDC, item.rcItem, GetSysColor(COLOR_BTNFACE));
        for (int i = 0; i < (isBasic ? kBasicCount : kCustomCount); ++i) {
            const COLORREF colour = isBasic ? kBasicColours[i] : custom_[i] & 0xFFFFFF;
            const int left = i % kColumns * kSwatch;
            const int top = i / kColumns * kSwatch;
            const RECT box{left, top, left + kSwatchInside, top + kSwatchInside};
            SmoothDrawing drawing(item.hDC, box);
            const bool isChosen = isBasic && colour == colour_;
            drawing.Box(box, 2, colour, isChosen ? GetSysColor(COLOR_WINDOWTEXT) : line);
        }
    }

    CHOOSECOLOR& request_;
    COLORREF colour_;
    COLORREF custom_[kCustomCount] = {};
    // The custom swatch that AddCustom fills next, 0 to 15.
    int customPlace_ = 0;
    HWND dialog_ = nullptr;
    // True while Choose itself writes the fields, so that TakeFields ignores those changes.
    bool isShowing_ = false;
};

} // namespace

// The error is cleared first, so that a cancelled dialog isn't taken for an earlier failure. A
// null request answers FALSE and also leaves the error at 0.
BOOL ChooseColorA(CHOOSECOLOR* request) {
    SetCommonDialogError(0);
    return request && ColourDialogWindow(*request).Run();
}
