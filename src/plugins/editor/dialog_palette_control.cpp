/*
 * Runs a tool window of picture cells, one for each entry, from which the user drags new controls
 * onto a dialog's design surface. A press remembers the cell's index and captures the mouse; the
 * release finds the surface under the pointer and sends it an item built from the entry. Where a
 * cell lies follows from its index and the column count, which changes with the window's width, so
 * painting, clicks and tool tips share one pair of functions for it. The entries can also be
 * managed through window messages.
 */
#include "plugins/editor/dialog_palette_control.h"

#include "core/resources/res_id.h"
#include "core/resources/resource_number.h"
#include "graphics/window_exception.h"
#include "gui/screen.h"
#include "gui/surfaces/window_paint_surface.h"
#include "gui/tips/tool_tip_control.h"
#include "gui/window_classes.h"
#include "platform/base.h"
#include "platform/sound.h"
#include "platform/window.h"
#include "plugins/editor/dialog_editor_control.h"

#include <algorithm>
#include <utility>

namespace {

constexpr int kBorder = 4; // between a cell's edge and its picture
constexpr int kUsualWidth = 150;
constexpr int kUsualHeight = 50;
constexpr int kGrip = 16; // how far the pointer is inside a dropped control
constexpr DWORD kStyle = WS_POPUP | WS_VISIBLE | WS_THICKFRAME;

void RegisterPaletteClass() {
    WNDCLASS record{};
    if (GetClassInfo(nullptr, DialogPaletteControl::kClassName, &record)) return;
    record.style = CS_DBLCLKS | CS_HREDRAW | CS_VREDRAW | CS_SAVEBITS | CS_NOCLOSE;
    record.lpfnWndProc = PlainWindowProcedure;
    record.hInstance = GetModuleHandle(nullptr);
    record.hCursor = LoadCursor(nullptr, IDC_ARROW);
    record.hbrBackground = GetSysColorBrush(COLOR_BTNFACE);
    record.lpszClassName = DialogPaletteControl::kClassName;
    RegisterClass(&record);
}

// Climbs from the window through its parents until one has the surface's class, so a drop on a
// control that already lies on the surface still finds the surface. Null when the chain ends
// without one.
HWND FindDesignSurface(HWND window) {
    WChar name[32];
    while (window &&
           String(name, GetClassName(window, name, 32)) != DialogEditorControl::kClassName)
        window = GetParent(window);
    return window;
}

} // namespace

DialogPaletteControl::DialogPaletteControl(const GuiWindow* owner, int columns, int rows)
    : cellSize_(static_cast<int>(GetIconSize().cx)), columns_(columns) {
    RegisterPaletteClass();
    // The size wanted is that of the client area: 4 columns of 32 pixels need a width of 128, and
    // AdjustWindowRectEx adds the borders around it. That makes left and top negative, hence the
    // differences below.
    RECT frame{0, 0, columns * cellSize_, rows * cellSize_ + StripHeight()};
    AdjustWindowRectEx(&frame, kStyle, FALSE, WS_EX_TOOLWINDOW);
    if (!Create(kClassName, String(), kStyle, 0, 0, frame.right - frame.left,
                frame.bottom - frame.top, owner, nullptr, WS_EX_TOOLWINDOW))
        throw WindowException(u"Could not create dialog palette, Error:" +
                              String(static_cast<int>(GetLastError())));
    tips_ = std::make_unique<ToolTipControl>(this, 0);
    tips_->AddTrackingTool(this);
}

DialogPaletteControl::~DialogPaletteControl() = default;

// --- Entries

int DialogPaletteControl::AddEntry(const DialogPaletteEntry& entry) {
    if (entries_.size() == kMostEntries) return -1;
    DialogPaletteEntry& added = entries_.emplace_back(entry);
    // Only the stored copy gets the usual 150 by 50 in place of a zero; the caller's entry stays
    // as it was.
    if (!added.width) added.width = kUsualWidth;
    if (!added.height) added.height = kUsualHeight;
    Invalidate();
    return static_cast<int>(entries_.size()) - 1;
}

int DialogPaletteControl::FindEntry(const String& kind) const {
    const auto found = std::ranges::find(entries_, kind, &DialogPaletteEntry::kind);
    return found == entries_.end() ? -1 : static_cast<int>(found - entries_.begin());
}

LRESULT DialogPaletteControl::AnswerMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    auto* const entry = reinterpret_cast<DialogPaletteEntry*>(lParam);
    const int index = static_cast<int>(wParam);
    // These four use no index, so they are answered before wParam is checked. For kFindEntry,
    // lParam points to a String and must not be read as an entry.
    if (message == kAddEntry) return AddEntry(*entry);
    if (message == kFindEntry) return FindEntry(*reinterpret_cast<const String*>(lParam));
    if (message == kGetEntryCount) return static_cast<LRESULT>(entries_.size());
    if (message == kGetCellSize) return cellSize_;
    if (!Has(index)) return -1;
    DialogPaletteEntry& known = entries_[static_cast<size_t>(index)];
    // Copies the entry out and answers 0 at once, since reading changes nothing that would need
    // painting.
    if (message == kGetEntry) return *entry = known, 0;
    if (message == kReplaceEntry) known = *entry;
    if (message == kDeleteEntry) entries_.erase(entries_.begin() + index);
    Invalidate();
    return 0;
}

LRESULT DialogPaletteControl::HandleMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam,
                                            bool& callDefault) {
    // The message numbers run from kAddEntry to kGetCellSize without a gap, so one range check is
    // enough. A new message must stay between these two to arrive here.
    if (message < kAddEntry || message > kGetCellSize)
        return GuiPopupWindow::HandleMessage(window, message, wParam, lParam, callDefault);
    callDefault = false;
    return AnswerMessage(message, wParam, lParam);
}

// --- Places

// The palette is moved by a strip at its top.
int DialogPaletteControl::StripHeight() const {
    return GetSystemMetrics(SM_CYCAPTION) / 2;
}

RECT DialogPaletteControl::PlaceOfCell(int index) const {
    // With 3 columns and cells of 32 pixels, index 4 is in column 1 and row 1: x is 32, and y is
    // 32 below the strip.
    const int x = index % columns_ * cellSize_;
    const int y = StripHeight() + index / columns_ * cellSize_;
    return {x, y, x + cellSize_, y + cellSize_};
}

int DialogPaletteControl::FindCell(POINT client) const {
    const int column = client.x / cellSize_, row = (client.y - StripHeight()) / cellSize_;
    const int index = row * columns_ + column;
    // Division rounds towards zero, so a point just left of the window or just above the cells
    // would count as column or row 0; the coordinates themselves are therefore tested. Without the
    // test of the column, a point right of the last one would hit a cell of the next row.
    const bool isInside = client.x >= 0 && client.y >= StripHeight() && column < columns_;
    return isInside && Has(index) ? index : -1;
}

void DialogPaletteControl::OnSize(int width, int) {
    // At least one column, since the places of cells are found by dividing by this count. As the
    // cells may move, a press under way is forgotten, and its release drops nothing.
    columns_ = std::max(width / cellSize_, 1);
    pressed_ = -1;
}

int DialogPaletteControl::OnHitTest(int x, int y) {
    const RECT client = GetClientRectangle();
    const bool isOnStrip = x >= 0 && x < client.right && y >= 0 && y < StripHeight();
    // HTCAPTION makes Windows treat the strip as a title bar, so dragging it moves the window.
    return isOnStrip ? HTCAPTION : 0;
}

String DialogPaletteControl::GetToolTipText(POINT client) {
    const int cell = FindCell(client);
    return cell < 0 ? String() : entries_[static_cast<size_t>(cell)].kind;
}

// --- Painting

void DialogPaletteControl::SetActive(bool isActive) {
    isActive_ = isActive;
    // Only the strip's colour depends on being active, so the cells need no redrawing.
    Redraw({0, 0, GetClientRectangle().right, StripHeight()}, false);
}

void DialogPaletteControl::OnActivate() {
    SetActive(true);
}

void DialogPaletteControl::OnDeactivate() {
    SetActive(false);
}

void DialogPaletteControl::OnPaint(WindowPaintSurface& surface) {
    surface.FillRect(RECT{0, 0, GetClientRectangle().right, StripHeight()},
                     GetSystemColour(isActive_ ? COLOR_ACTIVECAPTION : COLOR_INACTIVECAPTION));
    for (int index = 0; Has(index); ++index) {
        const RECT cell = PlaceOfCell(index);
        // The button goes first, as the entry's bitmap is drawn over it, 4 pixels inside each
        // edge.
        const ResId button(index == pressed_ ? 3156_picture : 3155_picture);
        surface.StretchBitmap(GetCachedBitmap(button), cell.left, cell.top, cell.right,
                              cell.bottom);
        surface.StretchBitmap(entries_[static_cast<size_t>(index)].bitmap, cell.left + kBorder,
                              cell.top + kBorder, cell.right - kBorder, cell.bottom - kBorder);
    }
}

// --- Dragging

void DialogPaletteControl::OnMouseDown(int button, KeyCode, int x, int y) {
    const int cell = FindCell({x, y});
    if (button != kLeftButton || cell < 0) return;
    pressed_ = cell;
    Invalidate(true);
    dragCursor_ = std::make_unique<Cursor>(ResId(2110_cursor));
    dragCursor_->Set();
    // With the mouse captured, its release is reported here even when the pointer is over another
    // window, which is where a drop ends.
    CaptureMouse();
}

void DialogPaletteControl::OnMouseUp(int button, KeyCode, int, int) {
    // Read and cleared in one step: a release without a press on a cell gives -1 and drops
    // nothing. Any button's release ends the drag, but only the left one drops.
    const int dropped = std::exchange(pressed_, -1);
    dragCursor_.reset();
    ReleaseMouse();
    Invalidate();
    if (button == kLeftButton && Has(dropped)) Drop(entries_[static_cast<size_t>(dropped)]);
}

void DialogPaletteControl::Drop(const DialogPaletteEntry& entry) const {
    POINT at;
    GetCursorPos(&at);
    const HWND surface = FindDesignSurface(WindowFromPoint(at));
    if (!surface) {
        MessageBeep();
        return;
    }
    ScreenToClient(surface, &at);
    // The pointer ends up 16 pixels inside the new control: a drop at 100, 60 on the surface asks
    // for a corner at 84, 44.
    DialogEditorItem item{.className = entry.className,
                          .caption = entry.kind,
                          .style = entry.style,
                          .x = at.x - kGrip,
                          .y = at.y - kGrip,
                          .width = entry.width,
                          .height = entry.height,
                          .userData = entry.userData};
    // SendMessage returns only after the surface has handled the message, so the address of a
    // local item can be passed. PostMessage would leave it dangling.
    SendMessage(surface, DialogEditorControl::kAddItem, 0, reinterpret_cast<LPARAM>(&item));
}
