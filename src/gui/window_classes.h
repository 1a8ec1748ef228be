#pragma once

#include "core/text/chars.h"
#include "platform/types.h"

class ResId;

// The window classes that the framework registers for the whole run of the program, and their
// procedures.
inline constexpr const WChar* kFrameWindowClass = u"MDIFrameWindow";
inline constexpr const WChar* kDocumentWindowClass = u"MDIChildWindow";
inline constexpr const WChar* kChildWindowClass = u"GuiChildWindow";
inline constexpr const WChar* kOverlappedWindowClass = u"GuiOverlappedWindow";
inline constexpr const WChar* kCustomControlClass = u"GuiCustomControl";
inline constexpr const WChar* kPopupWindowClass = u"GuiPopupWindow";
inline constexpr const WChar* kCustomSliderClass = u"VlmCustomSlider";
inline constexpr const WChar* kSeparatorClass = u"VlmSeparator";

LRESULT FrameWindowProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
LRESULT DocumentWindowProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
LRESULT OverlappedWindowProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
// Of child and pop-up windows and custom controls: the object handles the message, then the
// platform.
LRESULT PlainWindowProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam);

// The icons of frames and documents, set before the classes are registered.
void SetFrameIcon(const ResId& icon);
void SetChildIcon(const ResId& icon);

void RegisterWindowClasses();
void UnregisterWindowClasses();
