#include "platform/controls/list_header.h"

#include <algorithm>
#include <cstdlib>

#include "platform/base.h"
#include "platform/common_controls.h"
#include "platform/controls/font_measure.h"
#include "platform/controls/look.h"
#include "platform/window.h"
#include "platform/window/interface_text.h"

namespace platform {

namespace {

constexpr int kDividerReach = 4;
constexpr int kTextLeft = 5;
constexpr int kDragDistance = 4;

} // namespace

TextPlace ListColumn::Place() const {
    return format == LVCFMT_RIGHT    ? TextPlace::Right
           : format == LVCFMT_CENTER ? TextPlace::Centre
                                     : TextPlace::Left;
}

int ListHeader::PreferredHeight() const {
    return FontHeight(Font()) + 6;
}

int ListHeader::LeftOf(int column) const {
    int left = 0;
    for (int i = 0; i < column; ++i)
        left += owner_->Columns()[static_cast<size_t>(i)].width;
    return left;
}

int ListHeader::ColumnAt(int x) const {
    const int count = static_cast<int>(owner_->Columns().size());
    for (int i = 0; i < count; ++i)
        if (x >= LeftOf(i) && x < LeftOf(i + 1)) return i;
    return kNone;
}

int ListHeader::DividerAt(int x) const {
    // The last one first: a column without width can be pulled open again.
    for (int i = static_cast<int>(owner_->Columns().size()); i > 0; --i)
        if (std::abs(x - LeftOf(i)) < kDividerReach) return i - 1;
    return kNone;
}

// Answers false when the program forbids it.
bool ListHeader::Tell(int code, int column) {
    NMHEADER record{};
    record.iItem = column;
    return !Notify(code, record);
}

void ListHeader::Press(int x) {
    pressX_ = x;
    isMoving_ = false;
    const int divider = DividerAt(x);
    if (divider != kNone) {
        if (!Tell(HDN_BEGINTRACK, divider)) return;
        sized_ = divider;
        pressWidth_ = owner_->Columns()[static_cast<size_t>(divider)].width;
    } else {
        pressed_ = ColumnAt(x);
    }
    SetCapture(Window());
    Redraw();
}

void ListHeader::Drag(int x) {
    if (sized_ != kNone) owner_->Resize(sized_, std::max(pressWidth_ + x - pressX_, 0));
    if (pressed_ == kNone || isMoving_ || std::abs(x - pressX_) < kDragDistance) return;
    isMoving_ = true; // columns keep their order
    Tell(HDN_BEGINDRAG, pressed_);
}

void ListHeader::Release(int x) {
    const int clicked =
        pressed_ != kNone && ColumnAt(x) == pressed_ && !isMoving_ ? pressed_ : kNone;
    sized_ = pressed_ = kNone;
    ReleaseCapture();
    Redraw();
    if (clicked != kNone) owner_->ClickTitle(clicked);
}

LRESULT ListHeader::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    const int x = GET_X_LPARAM(lParam);
    switch (message) {
    case WM_SETCURSOR: {
        POINT pointer;
        GetCursorPos(&pointer);
        ScreenToClient(Window(), &pointer);
        const bool isDivider = DividerAt(pointer.x) != kNone;
        SetCursor(LoadCursor(nullptr, isDivider ? IDC_SIZEWE : IDC_ARROW));
        return TRUE;
    }
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
        Press(x);
        return 0;
    case WM_MOUSEMOVE:
        if (GetCapture() == Window()) Drag(x);
        return 0;
    case WM_LBUTTONUP:
        if (GetCapture() == Window()) Release(x);
        return 0;
    case WM_CAPTURECHANGED:
        sized_ = pressed_ = kNone;
        return 0;
    default:
        return Control::Handle(message, wParam, lParam);
    }
}

void ListHeader::Paint(HDC dc, const RECT& client) {
    const COLORREF paper = GetSysColor(COLOR_MENU);
    FillArea(dc, client, paper);
    const int count = static_cast<int>(owner_->Columns().size());
    for (int i = 0; i < count; ++i)
        PaintTitle(dc, owner_->Columns()[static_cast<size_t>(i)],
                   {LeftOf(i), 0, LeftOf(i + 1), client.bottom - 1}, i == pressed_);
    FillArea(dc, {0, client.bottom - 1, client.right, client.bottom}, GetSysColor(COLOR_BTNSHADOW));
}

void ListHeader::PaintTitle(HDC dc, const ListColumn& column, const RECT& place,
                            bool isPressed) const {
    if (isPressed) FillArea(dc, place, GetSysColor(COLOR_BTNFACE));
    const COLORREF line = Blend(GetSysColor(COLOR_MENU), GetSysColor(COLOR_BTNSHADOW), 70);
    FillArea(dc, {place.right - 1, place.top + 3, place.right, place.bottom - 2}, line);
    DrawTextLine(dc, {place.left + kTextLeft, place.top, place.right - kTextLeft, place.bottom},
                 column.title, GetSysColor(COLOR_BTNTEXT), column.Place(), Font());
}

} // namespace platform
