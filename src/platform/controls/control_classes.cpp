// The names of the controls' window classes.

#include <initializer_list>

#include "platform/base.h"
#include "platform/controls/button.h"
#include "platform/controls/combo_box.h"
#include "platform/controls/drop_list.h"
#include "platform/controls/edit_control.h"
#include "platform/controls/hot_key.h"
#include "platform/controls/list_box.h"
#include "platform/controls/list_header.h"
#include "platform/controls/list_view.h"
#include "platform/controls/progress_bar.h"
#include "platform/controls/rich_edit_control.h"
#include "platform/controls/scroll_bar_control.h"
#include "platform/controls/static_control.h"
#include "platform/controls/status_bar.h"
#include "platform/controls/tab_control.h"
#include "platform/controls/tool_tip.h"
#include "platform/controls/track_bar.h"
#include "platform/controls/up_down.h"
#include "platform/window.h"
#include "platform/window/window_class.h"

namespace platform {
namespace {

// They exist as soon as the library is loaded.
const bool isRegistered = [] {
    // Each call ties a window class name to the C++ type that serves its windows. CS_DBLCLKS makes
    // the second of two quick presses arrive as WM_LBUTTONDBLCLK; without it ListBox, for one,
    // could not report LBN_DBLCLK.
    Control::Register<Button>(u"BUTTON", CS_DBLCLKS);
    Control::Register<StaticControl>(u"STATIC", CS_DBLCLKS);
    Control::Register<EditControl>(u"EDIT", CS_DBLCLKS);
    Control::Register<ComboBox>(u"COMBOBOX", CS_DBLCLKS);
    // A dropped list floats above other windows, so it gets a shadow as the tool tip does.
    Control::Register<DropList>(u"ComboLBox", CS_DBLCLKS | CS_DROPSHADOW);
    Control::Register<ListBox>(u"LISTBOX", CS_DBLCLKS);
    Control::Register<ScrollBarControl>(u"ScrollBar", CS_DBLCLKS);
    Control::Register<TabControl>(u"SysTabControl32", CS_DBLCLKS);
    Control::Register<UpDown>(u"msctls_updown32", CS_DBLCLKS);
    Control::Register<TrackBar>(u"msctls_trackbar32", CS_DBLCLKS);
    // Without CS_DBLCLKS a quick second press comes as another WM_LBUTTONDOWN, the one press that
    // HotKey handles.
    Control::Register<ProgressBar>(u"msctls_progress32", 0);
    Control::Register<HotKey>(u"msctls_hotkey32", 0);
    Control::Register<StatusBar>(u"msctls_statusbar32", 0);
    Control::Register<ListView>(u"SysListView32", CS_DBLCLKS);
    Control::Register<ListHeader>(u"SysHeader32", CS_DBLCLKS);
    Control::Register<ToolTip>(u"tooltips_class32", CS_DROPSHADOW);
    Control::Register<RichEditControl>(u"RichEdit20W", CS_DBLCLKS);
    // This has to follow the registrations, because the classes are looked up by name and the
    // result is used at once. A name added here must be registered above.
    for (const WCHAR* field : {u"EDIT", u"RichEdit20W"})
        WindowClass::Find(field)->cursor = LoadCursor(nullptr, IDC_IBEAM);
    // The value only gives the constant something to hold; its initialization is what runs the
    // calls.
    return true;
}();

} // namespace
} // namespace platform
