#pragma once

#include "gui/gui_window.h"
#include "gui/key_code.h"

class GraphicSurface;
class GuiMenu;
class WindowPaintSurface;
struct DRAWITEMSTRUCT;
struct MEASUREITEMSTRUCT;
struct NMHDR;

// As mouse handlers get them; both outer buttons pressed together are the middle one.
enum MouseButton { kLeftButton = 1, kMiddleButton = 2, kRightButton = 4 };

enum class ScrollCode { LineUp, LineDown, PageUp, PageDown, ThumbPosition, EndScroll, ThumbTrack };

// A window whose messages arrive as calls of the handlers below. What a handler leaves alone, the
// platform does in its usual way.
class EventWindow : public GuiWindow {
public:
    using GuiWindow::GuiWindow;

    // Makes the platform window. A failure is reported and leaves the object without one.
    bool Create(const WChar* className, const String& title, DWORD style, int x, int y, int width,
                int height, const GuiWindow* parent, HMENU menuOrId = nullptr, DWORD exStyle = 0,
                void* parameter = nullptr);

    // Sorts a message to its handler. `callDefault` comes in true; when it is false afterwards, the
    // answer stands and the platform does nothing more.
    virtual LRESULT HandleMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam,
                                  bool& callDefault);

    void SetMenu(GuiMenu* menu); // stays the caller's; null for none
    GuiMenu* GetMenu() const { return menu_; }
    // Gets this window's keys in its place.
    void SetKeyTarget(GuiWindow* target) { keyTarget_ = target; }
    GuiWindow* GetKeyTarget() const { return keyTarget_; }

    void Invalidate(bool now = false);
    void ShowMessage(const String& text); // a box with OK

    void CaptureMouse();
    void ReleaseMouse();
    bool HasCapture() const;
    void TellWhenMouseLeaves(); // it has to be over the window

    // --- Handlers. A handler that answers true has done the work, unless said. ---

    virtual void OnGetMinMaxInfo(int& minWidth, int& maxWidth, int& minHeight, int& maxHeight);
    virtual bool OnWindowPosChanging(RECT& place); // true: the place was changed
    virtual void OnSize(int width, int height);    // of the client area
    virtual void OnMinimize() {}
    virtual void OnRestore() {} // before the OnSize that follows
    virtual void OnExitSizeMove() {}
    virtual bool OnClose() { return true; } // true: it may close
    virtual void OnDestroyed() {}
    virtual void OnDisplayChange(int colourDepth, int width, int height);

    virtual void OnPaint(WindowPaintSurface& surface);
    // An item that a control of this window, or the control itself, leaves to its owner. The sizes
    // come in as 20.
    virtual void OnMeasureItem(int controlId, int& width, int& height);
    virtual void OnDrawItem(int item, GraphicSurface& surface, const RECT& place, UINT state,
                            UINT_PTR data);

    // True: the platform, or the field with the focus, gets the key too.
    virtual bool OnKeyDown(KeyCode key, int repeat);
    virtual bool OnKeyUp(KeyCode key);
    virtual bool OnChar(WChar character);
    virtual bool OnAppCommand(int command); // the media keys

    // Positions are in client coordinates, also of a captured mouse outside the window.
    virtual void OnMouseDown(int button, KeyCode modifiers, int x, int y);
    virtual void OnMouseUp(int button, KeyCode modifiers, int x, int y);
    virtual void OnMouseDoubleClick(int button, KeyCode modifiers, int x, int y);
    virtual void OnMouseMove(int button, KeyCode modifiers, int x, int y);
    // Once, after TellWhenMouseLeaves.
    virtual void OnMouseLeave() {}
    // `amount`: 100 for a notch away from the user. The position is on the screen.
    virtual bool OnMouseWheel(KeyCode modifiers, int amount, int x, int y);
    virtual void OnContextMenu(int x, int y); // on the screen, (-1, -1) from the keyboard
    virtual int OnHitTest(int x, int y);      // an HT code, 0: the platform decides
    virtual bool OnSetCursor();

    // A control's notification, a menu item (code 0) or a shortcut (code 1).
    virtual bool OnCommand(int id, int code, HWND control);
    // `bar`: null for the window's own scroll bars.
    virtual void OnScroll(bool isHorizontal, ScrollCode code, int position, EventWindow* bar);
    virtual void OnInitMenu(HMENU menu);
    virtual void OnMenuItemSelected(int id);
    virtual void OnEnterMenuLoop() {}
    virtual void OnExitMenuLoop() {}

    // --- Asked of a control by the window that it is in ---

    virtual LRESULT OnNotify(int id, NMHDR* notification);
    virtual bool OnParentCommand(int code); // true: the window handles the command too
    virtual void OnParentScroll(ScrollCode, int /*position*/) {}
    void MeasureItem(MEASUREITEMSTRUCT& item);
    void DrawItem(const DRAWITEMSTRUCT& item);

protected:
    // Messages of the window reach this object from now on.
    void BindWindow(HWND handle);
    void UnbindWindow();

private:
    void HandleSize(WPARAM kind, int width, int height);

    GuiMenu* menu_ = nullptr;
    GuiWindow* keyTarget_ = nullptr;
    bool isMinimized_ = false;
};

// The object of a live window, or null.
EventWindow* FindWindowObject(HWND window);
