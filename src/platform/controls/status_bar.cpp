/*
 * Keeps a strip along the bottom edge of its parent and shows either a row of parts or, in simple
 * mode, one text across the whole width. Both sets of texts are stored all the time, and isSimple_
 * only chooses which is painted, so switching modes loses nothing. Parts store just their right
 * edges; PartPlace derives each left edge from the part before, for painting and for SB_GETRECT
 * alike. Place recomputes the window's rectangle whenever the font or the parent's size changes.
 */
#include "platform/controls/status_bar.h"

#include "platform/common_controls.h"
#include "platform/controls/font_measure.h"
#include "platform/controls/look.h"
#include "platform/controls/text/text_clipboard.h"
#include "platform/gdi.h"
#include "platform/window.h"
#include "platform/window/interface_text.h"

namespace platform {

namespace {

constexpr int kTextLeft = 5;
constexpr int kPadding = 7; // of height around the text

} // namespace

void StatusBar::Created(const CREATESTRUCT& creation) {
    // There is one part from the start, reaching to the bar's end, so index 0 exists before any
    // SB_SETPARTS.
    if (creation.lpszName) parts_[0].text = creation.lpszName;
    Place();
}

void StatusBar::FontChanged() {
    Place();
}

void StatusBar::Place() {
    RECT parent;
    GetClientRect(Parent(), &parent);
    // The height follows the font, not the creator's wish: a font 15 high gives 22, and in a
    // parent 300 high the bar starts at 278.
    const int height = FontHeight(Font()) + kPadding;
    SetWindowPos(Window(), nullptr, 0, parent.bottom - height, parent.right, height,
                 SWP_NOZORDER | SWP_NOACTIVATE);
}

RECT StatusBar::PartPlace(size_t index) const {
    const RECT client = Client();
    // With right edges 100, 200 and -1, part 1 spans 100 to 200 and part 2 runs from 200 to the
    // client's right edge. The top is 1 because row 0 holds the bar's upper line.
    const int left = index == 0 ? 0 : parts_[index - 1].right;
    const int right = parts_[index].right < 0 ? client.right : parts_[index].right;
    return {left, 1, right, client.bottom};
}

void StatusBar::SetText(size_t index, UINT frame, const WCHAR* text) {
    // SB_SIMPLEID is tested first, as it stands for the simple text and would otherwise fail the
    // range check.
    if (index != SB_SIMPLEID && index >= parts_.size()) return;
    Part& part = index == SB_SIMPLEID ? simple_ : parts_[index];
    part.frame = frame;
    const std::u16string wanted = text ? text : u"";
    if (part.text == wanted) return;
    part.text = wanted;
    // Redraws only if the changed text belongs to the mode on show; the other one waits for
    // SB_SIMPLE.
    if ((index == SB_SIMPLEID) == isSimple_) Redraw();
}

LRESULT StatusBar::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_SIZE:
        Place(); // the parent passes its own WM_SIZE on
        Redraw();
        return 0;
    case WM_SETTEXT:
        // Goes to whichever text is showing: the simple one, or that of the first part.
        SetText(isSimple_ ? SB_SIMPLEID : 0, 0, reinterpret_cast<const WCHAR*>(lParam));
        return TRUE;
    case SB_SETTEXT:
        // The low byte is the part and the next one its flags: 0x0102 sets part 2 with
        // SBT_NOBORDERS (0x0100).
        SetText(LOBYTE(wParam), static_cast<UINT>(wParam) & 0xFF00,
                reinterpret_cast<const WCHAR*>(lParam));
        return TRUE;
    case SB_GETTEXT:
    case SB_GETTEXTLENGTH: {
        if (LOBYTE(wParam) >= parts_.size()) return 0;
        const std::u16string& text = parts_[LOBYTE(wParam)].text;
        // Copies the text with its terminator, so the buffer needs room for one character more
        // than SB_GETTEXTLENGTH returns.
        if (message == SB_GETTEXT) CopyOut(text, reinterpret_cast<WCHAR*>(lParam), text.size() + 1);
        return static_cast<LRESULT>(text.size());
    }
    case SB_SETPARTS: {
        const auto* rights = reinterpret_cast<const int*>(lParam);
        if (wParam == 0 || wParam > 256) return FALSE;
        // Parts that remain keep their texts, those beyond the new count are dropped, and new ones
        // start empty.
        parts_.resize(wParam);
        for (size_t i = 0; i < wParam; ++i)
            parts_[i].right = rights[i];
        Redraw();
        return TRUE;
    }
    case SB_GETPARTS: {
        auto* rights = reinterpret_cast<int*>(lParam);
        // A null array only asks for the count. Otherwise the smaller number limits the copy: a
        // request for 5 of 3 parts writes 3 and returns 3.
        for (size_t i = 0; rights && i < std::min<size_t>(wParam, parts_.size()); ++i)
            rights[i] = parts_[i].right;
        return static_cast<LRESULT>(parts_.size());
    }
    case SB_SIMPLE:
        isSimple_ = wParam != 0;
        Redraw();
        return TRUE;
    case SB_GETRECT:
        if (wParam >= parts_.size()) return FALSE;
        *reinterpret_cast<RECT*>(lParam) = PartPlace(wParam);
        return TRUE;
    default:
        return Control::Handle(message, wParam, lParam);
    }
}

void StatusBar::Paint(HDC dc, const RECT& client) {
    FillArea(dc, client, GetSysColor(COLOR_MENU));
    const COLORREF line = Blend(GetSysColor(COLOR_MENU), GetSysColor(COLOR_BTNSHADOW), 60);
    FillArea(dc, {0, 0, client.right, 1}, line);
    if (isSimple_) return PaintPart(dc, simple_, client);
    for (size_t i = 0; i < parts_.size(); ++i) {
        const RECT place = PartPlace(i);
        PaintPart(dc, parts_[i], place);
        // A part that reaches the bar's edge needs no divider after it.
        const bool isLast = place.right >= client.right;
        if (!isLast && !(parts_[i].frame & SBT_NOBORDERS))
            FillArea(dc, {place.right - 1, 4, place.right, client.bottom - 3}, line);
    }
}

void StatusBar::PaintPart(HDC dc, const Part& part, const RECT& place) const {
    const RECT text{place.left + kTextLeft, place.top, place.right - kTextLeft, place.bottom};
    DrawTextLine(dc, text, part.text, GetSysColor(COLOR_MENUTEXT), TextPlace::Left, Font());
}

} // namespace platform
