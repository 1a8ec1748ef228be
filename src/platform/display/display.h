#pragma once

#include "platform/display/input_event.h"

#include <string>

struct CursorObject;

namespace platform {

class PixelSurface;
class Region;

enum class DisplayState : uint8_t { Normal, Maximized, Minimized };

// The one native window, or its stand-in in memory, that shows the program's whole desktop. All
// calls but Wake belong to the window thread.
class Display {
public:
    // Opens on first use: VELLOMAR_DISPLAY=headless:WIDTHxHEIGHT gives one without a native window,
    // with @2 behind it one of two pixels a unit.
    static Display& Get();
    static bool IsOpen();

    virtual ~Display() = default;
    // Pixels in a unit, of which 96 make an inch. All sizes and places below are in units, but
    // those of the native window: they count steps of the desktop, which need not be its pixels.
    virtual double Scale() const = 0;
    virtual double NativeScale() const { return Scale(); } // steps in a unit
    virtual SIZE Size() const = 0;
    virtual SIZE SizeInMillimetres() const = 0;
    virtual bool NextEvent(InputEvent& event) = 0;
    // Sleeps until there is an event or somebody calls Wake, at most so long; -1: for ever.
    virtual void Wait(int milliseconds) = 0;
    virtual void Wake() = 0; // from any thread
    virtual void Present(const PixelSurface& screen, const Region& changedPixels) = 0;

    // Before the program's frame is there, a native window is no larger than what there is to see.
    virtual void ShowOnly(const RECT&) {}

    // Wishes to the desktop session, which a display may refuse; events tell what came of them.
    virtual void Show() {}
    virtual void Raise() {}                    // above other programs, with the focus
    virtual void Place(const RECT& place) = 0; // when neither minimised nor maximised
    virtual void SetState(DisplayState state) = 0;
    virtual DisplayState State() const = 0;
    virtual RECT NormalPlace() const = 0;
    // What windows can fill of the desktop's first screen, and whether one at `place` can be
    // reached on any screen. Both count as Place does.
    virtual RECT ScreenArea() const = 0;
    virtual bool IsOnScreen(const RECT& place) const = 0;
    // Grows for a dialog that is larger than the user wants the window, and shrinks again.
    virtual void MakeRoom(SIZE) {}
    virtual void SetFullScreen(bool) {} // over the desktop's own bars
    virtual void SetTitle(const std::u16string&) {}
    virtual void SetIcon(const CursorObject&) {}
    virtual void SetCursor(const CursorObject*) {} // null hides the pointer
    virtual void MovePointer(POINT) {}
    virtual void ConfinePointer(const RECT*) {}
    virtual void SetTextPlace(const RECT&) {} // input methods show their choices beside it
    virtual bool HasFrenchKeys() const { return false; }
    virtual std::u16string ClipboardText() { return {}; }
    virtual void SetClipboardText(const std::u16string&) {}
    // A PNG file's bytes, in place of the text. False when other programs cannot have it.
    virtual bool SetClipboardPicture(const std::string&) { return false; }
};

} // namespace platform
