// Sizes, colours and settings of the system: one plain look, the same on every machine.

#include "platform/display/display.h"
#include "platform/gdi.h"
#include "platform/metrics.h"
#include "platform/session.h"
#include "platform/window.h"
#include "platform/window/window_tree.h"

#include <iterator>
#include <string_view>

using namespace platform;

namespace {

struct Metric {
    int index;
    int value;
};

// Values that do not depend on the display. GetSystemMetrics answers the screen sizes before it
// searches here, and an index found in neither place gives 0.
constexpr Metric kMetrics[] = {
    {SM_CXVSCROLL, 17},     {SM_CYHSCROLL, 17},     {SM_CYCAPTION, 20},
    {SM_CXBORDER, 1},       {SM_CYBORDER, 1},       {SM_CXFIXEDFRAME, 3},
    {SM_CYFIXEDFRAME, 3},   {SM_CXICON, 32},        {SM_CYICON, 32},
    {SM_CXCURSOR, 32},      {SM_CYCURSOR, 32},      {SM_CYMENU, 20},
    {SM_CYVSCROLL, 17},     {SM_CXHSCROLL, 17},     {SM_SWAPBUTTON, 0},
    {SM_CXMIN, 112},        {SM_CYMIN, 28},         {SM_CXFRAME, 4},
    {SM_CYFRAME, 4},        {SM_CXDOUBLECLK, 4},    {SM_CYDOUBLECLK, 4},
    {SM_CXEDGE, 2},         {SM_CYEDGE, 2},         {SM_CXSMICON, 16},
    {SM_CYSMICON, 16},      {SM_CYSMCAPTION, 16},   {SM_CXMENUCHECK, 15},
    {SM_CYMENUCHECK, 15},   {SM_CMONITORS, 1},      {SM_MOUSEWHEELPRESENT, 1},
    {SM_XVIRTUALSCREEN, 0}, {SM_YVIRTUALSCREEN, 0},
};

// Red and blue have to stay equal: PlacementRepair uses this colour directly as a pixel, where
// their order would otherwise matter.
constexpr COLORREF kFace = RGB(0xD9, 0xD9, 0xD9);
constexpr COLORREF kShadow = RGB(0xA0, 0xA0, 0xA0);
constexpr COLORREF kDarkShadow = RGB(0x60, 0x60, 0x60);
constexpr COLORREF kWhite = RGB(0xFF, 0xFF, 0xFF);
constexpr COLORREF kBlack = 0;
constexpr COLORREF kWorkspace = RGB(0x8C, 0x8C, 0x8C);

// By COLOR_ index
constexpr COLORREF kColours[] = {
    RGB(0xEC, 0xEC, 0xEC), // SCROLLBAR
    kWorkspace,            // BACKGROUND
    RGB(0xF7, 0xF7, 0xF7), // ACTIVECAPTION
    kFace,                 // INACTIVECAPTION
    RGB(0xF0, 0xF0, 0xF0), // MENU
    kWhite,                // WINDOW
    kDarkShadow,           // WINDOWFRAME
    kBlack,                // MENUTEXT
    kBlack,                // WINDOWTEXT
    kBlack,                // CAPTIONTEXT
    kShadow,               // ACTIVEBORDER
    kShadow,               // INACTIVEBORDER
    kWorkspace,            // APPWORKSPACE
    RGB(0x1C, 0x5F, 0xB4), // HIGHLIGHT
    kWhite,                // HIGHLIGHTTEXT
    kFace,                 // BTNFACE
    kShadow,               // BTNSHADOW
    RGB(0x80, 0x80, 0x80), // GRAYTEXT
    kBlack,                // BTNTEXT
    kDarkShadow,           // INACTIVECAPTIONTEXT
    kWhite,                // BTNHIGHLIGHT
    kDarkShadow,           // 3DDKSHADOW
    RGB(0xEC, 0xEC, 0xEC), // 3DLIGHT
    kBlack,                // INFOTEXT
    RGB(0xFF, 0xFF, 0xE8), // INFOBK
};

// SystemParametersInfo sets and reads this; it lives as long as the process and reaches no setting
// of the desktop.
BOOL fontSmoothing = TRUE;

// Starts at 0, 0, so its right and bottom edges serve as width and height.
RECT Screen() {
    SIZE size = Display::Get().Size();
    return {0, 0, size.cx, size.cy};
}

LOGFONT InterfaceFontRecord() {
    LOGFONT record{};
    // A negative height asks for the size of the characters, without the internal leading of the
    // cell.
    record.lfHeight = -11;
    record.lfWeight = FW_NORMAL;
    std::u16string_view face = u"Tahoma";
    // copy writes no terminating zero; the zeroed record provides it.
    face.copy(record.lfFaceName, face.size());
    return record;
}

} // namespace

// Full-screen and virtual-screen sizes equal the plain screen size: there is one monitor, and no
// part of it is set aside for a task bar.
int GetSystemMetrics(int metric) {
    switch (metric) {
    case SM_CXSCREEN:
    case SM_CXFULLSCREEN:
    case SM_CXVIRTUALSCREEN:
        return Screen().right;
    case SM_CYSCREEN:
    case SM_CYFULLSCREEN:
    case SM_CYVIRTUALSCREEN:
        return Screen().bottom;
    }
    for (const Metric& entry : kMetrics)
        if (entry.index == metric) return entry.value;
    return 0;
}

// An index outside the table gives 0, which is also black, so a caller cannot tell the two apart.
COLORREF GetSysColor(int colour) {
    return colour >= 0 && colour < static_cast<int>(std::size(kColours)) ? kColours[colour] : 0;
}

// Each brush is made on first use and then handed out again for the same index. Callers must not
// delete it, as the table would go on giving out the dead handle.
HBRUSH GetSysColorBrush(int colour) {
    static HBRUSH brushes[std::size(kColours)];
    if (colour < 0 || colour >= static_cast<int>(std::size(kColours))) return nullptr;
    if (!brushes[colour]) brushes[colour] = CreateSolidBrush(kColours[colour]);
    return brushes[colour];
}

// The action decides what `data` points to, so the caller has to pass the matching type. An action
// without a case returns FALSE and leaves `data` untouched; the last parameter is ignored.
BOOL SystemParametersInfo(UINT action, UINT value, void* data, UINT) {
    switch (action) {
    case SPI_GETNONCLIENTMETRICS: {
        auto* metrics = static_cast<NONCLIENTMETRICS*>(data);
        // One font serves captions, menus, status and messages. The assignment replaces the whole
        // structure, so members not named in it become zero.
        LOGFONT font = InterfaceFontRecord();
        *metrics = {.cbSize = sizeof(NONCLIENTMETRICS),
                    .iBorderWidth = 1,
                    .iScrollWidth = GetSystemMetrics(SM_CXVSCROLL),
                    .iScrollHeight = GetSystemMetrics(SM_CYHSCROLL),
                    .iCaptionHeight = GetSystemMetrics(SM_CYCAPTION),
                    .lfCaptionFont = font,
                    .iMenuHeight = GetSystemMetrics(SM_CYMENU),
                    .lfMenuFont = font,
                    .lfStatusFont = font,
                    .lfMessageFont = font};
        return TRUE;
    }
    case SPI_GETWORKAREA:
        *static_cast<RECT*>(data) = Screen();
        return TRUE;
    case SPI_GETHIGHCONTRAST:
        // Only the flags are written, to say that high contrast is off; the other members keep
        // what the caller put there.
        static_cast<HIGHCONTRAST*>(data)->dwFlags = 0;
        return TRUE;
    case SPI_GETFONTSMOOTHING:
        *static_cast<BOOL*>(data) = fontSmoothing;
        return TRUE;
    case SPI_SETFONTSMOOTHING:
        // The new setting comes in `value`, not through `data`, and any nonzero number counts as
        // on.
        fontSmoothing = value != 0;
        return TRUE;
    case SPI_GETFONTSMOOTHINGTYPE:
        *static_cast<UINT*>(data) = 1;
        return TRUE;
    case SPI_GETWHEELSCROLLLINES:
        *static_cast<UINT*>(data) = 3;
        return TRUE;
    }
    return FALSE;
}

// The display is the one monitor.
HMONITOR MonitorFromWindow(HWND window, DWORD flags) {
    // Merely a mark that is not null: GetMonitorInfoA checks it for null and never looks behind
    // it.
    auto monitor = reinterpret_cast<HMONITOR>(uintptr_t{1});
    WindowNode* node = FindNode(window);
    // With the other flags the one monitor is always the answer, even for a handle that names no
    // window.
    if (flags != MONITOR_DEFAULTTONULL) return monitor;
    if (!node) return nullptr;
    RECT frame = FrameOnScreen(*node);
    RECT screen = Screen();
    // Right and bottom edges lie outside a rectangle: on a screen 1000 wide, a frame from 1000 to
    // 1200 is off and one from 999 to 1200 is on.
    bool isOn = frame.left < screen.right && frame.right > 0 && frame.top < screen.bottom &&
                frame.bottom > 0;
    return isOn ? monitor : nullptr;
}

BOOL GetMonitorInfoA(HMONITOR monitor, MONITORINFO* info) {
    if (!monitor || !info) return FALSE;
    // Work area and monitor are the same, in agreement with SPI_GETWORKAREA.
    info->rcMonitor = info->rcWork = Screen();
    info->dwFlags = 1; // the primary one
    return TRUE;
}

// Taken from the display's ScreenArea, whereas the screen of GetSystemMetrics and GetMonitorInfoA
// comes from its Size.
RECT GetDesktopArea() {
    return Display::Get().ScreenArea();
}

double GetDesktopStepsPerUnit() {
    return Display::Get().NativeScale();
}

bool IsOnDesktop(const RECT& place) {
    return Display::Get().IsOnScreen(place);
}

// In milliseconds, and fixed.
UINT GetDoubleClickTime() {
    return 500;
}
