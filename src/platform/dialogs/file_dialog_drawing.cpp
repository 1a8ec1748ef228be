// The rows of a file dialog's list.

#include "platform/common_controls.h"
#include "platform/controls/look.h"
#include "platform/dialogs/file_dialog_window.h"
#include "platform/dialogs/file_icons.h"
#include "platform/gdi.h"
#include "platform/window.h"
#include "platform/window/interface_text.h"

#include "core/system/user_locale.h"

namespace platform {

namespace {

// Draws one row of the owner-drawn file list from the entry with the same index, so entries_ and
// the list's rows must stay in the same order. DrawEntry fills the background of a selected row,
// then places icon, name, size and date in the cells that the list itself reports.
constexpr int kTextMargin = 5;

// Rounds up to whole kilobytes, so 1 byte shows as 1 KB and 0 as 0 KB. From 10240 KB on it shows
// megabytes rounded down: 20000 KB becomes 19 MB.
std::u16string SizeText(int64_t bytes) {
    constexpr int64_t kKilobyte = 1024;
    const int64_t kilobytes = (bytes + kKilobyte - 1) / kKilobyte;
    const bool isLarge = kilobytes >= 10 * kKilobyte;
    const String text = String::FromInt(isLarge ? kilobytes / kKilobyte : kilobytes);
    return std::u16string(text.Chars()) + (isLarge ? u" MB" : u" KB");
}

} // namespace

void FileDialogWindow::DrawEntry(const DRAWITEMSTRUCT& item) const {
    // The id is unsigned, so -1 for no row is turned away here too.
    if (item.itemID >= entries_.size()) return;
    const FolderEntry& entry = entries_[item.itemID];
    const bool isSelected = item.itemState & ODS_SELECTED;
    // Without the focus the selection stays visible in a paler blend.
    const bool isStrong = isSelected && GetFocus() == item.hwndItem;
    const COLORREF strong = GetSysColor(COLOR_HIGHLIGHT);
    if (isSelected)
        FillArea(item.hDC, item.rcItem,
                 isStrong ? strong : Blend(GetSysColor(COLOR_BTNFACE), strong, 15));
    const COLORREF ink = GetSysColor(isStrong ? COLOR_HIGHLIGHTTEXT : COLOR_WINDOWTEXT);

    const auto cell = [&](int column) {
        // The message reads the column from top and the kind of rectangle from left, then
        // overwrites both with the answer.
        RECT place{0, column, 0, 0};
        SendMessage(item.hwndItem, LVM_GETSUBITEMRECT, item.itemID,
                    reinterpret_cast<LPARAM>(&place));
        place.left += kTextMargin;
        place.right -= kTextMargin;
        return place;
    };
    RECT name = cell(0);
    const int top = (name.top + name.bottom - kFileIconSize.cy) / 2;
    entry.isFolder ? DrawFolderIcon(item.hDC, name.left, top)
                   : DrawFileIcon(item.hDC, name.left, top);
    name.left += kFileIconSize.cx + kTextMargin;
    DrawTextLine(item.hDC, name, entry.name, ink);
    if (!entry.isFolder)
        DrawTextLine(item.hDC, cell(1), SizeText(entry.size), ink, TextPlace::Right);
    const String date = FormatDateWithLocale(DateStyle::ShortWithTime, entry.modified);
    DrawTextLine(item.hDC, cell(2), date.Chars(), ink);
}

} // namespace platform
