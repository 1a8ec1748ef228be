#pragma once

#include "core/text/utf16_string.h"
#include "platform/types.h"

class ManagedWindow;

// A window of the platform, or none, with the operations that every window has. An object that made
// its window destroys it too.
class GuiWindow {
public:
    GuiWindow() = default;
    explicit GuiWindow(HWND handle) : handle_(handle) {}
    GuiWindow(const GuiWindow& dialog, int controlId);
    GuiWindow(const GuiWindow& other) : handle_(other.handle_) {} // the same window, not owned
    GuiWindow& operator=(const GuiWindow&) = delete;
    virtual ~GuiWindow();

    HWND GetHandle() const { return handle_; }
    virtual void SetHandle(HWND handle) { handle_ = handle; }
    bool IsLiveWindow() const;
    // Its window is going: messages no longer reach the object.
    bool IsBeingDestroyed() const { return isBeingDestroyed_; }

    // --- Place and size in pixels, frame included; "client" is without the frame ---

    virtual int GetHeight() const;
    virtual int GetWidth() const;
    virtual RECT GetRectInParent() const;
    virtual POINT GetWindowRectangle() const; // the top left corner on the screen
    virtual RECT GetScreenRectangle() const;
    virtual RECT GetClientRectangle() const;
    virtual void SetPosition(int x, int y);
    virtual void SetPositionInParent(int x, int y);
    virtual void SetSize(int width, int height);
    virtual void SetBounds(int x, int y, int width, int height);
    void SetClientSize(int width, int height);

    virtual RECT ClientToScreenRect(const RECT& rectangle) const;
    virtual POINT ClientToScreenPoint(POINT point) const;
    virtual RECT ScreenToClientRect(const RECT& rectangle) const;
    virtual POINT ScreenToClientPoint(POINT point) const;
    virtual POINT GetCursorPosition() const; // in client coordinates
    RECT PixelsToDialogUnits(const RECT& pixels) const;

    // --- State ---

    virtual void Show();
    virtual void Hide();
    virtual bool IsVisible() const;
    virtual void Enable(bool isEnabled);
    virtual void SetFocus();
    virtual bool HasFocus() const;
    virtual void SetText(const String& text); // line feeds alone become whole line ends
    virtual String GetText() const;
    int GetTextLength() const;
    // Lets what is below shine through a little.
    virtual void SetTranslucent(bool isTranslucent);
    void SetLayeredAlpha(int alpha); // 255: solid
    DWORD GetContextHelpId() const;
    void SetContextHelpId(DWORD id);

    // --- Painting ---

    virtual void Redraw(const RECT& client, bool now);
    void SetRedraw(bool isOn); // off: nothing shows until it is on again
    void ScrollContents(int dx, int dy, bool now = false);

    // --- Controls by their id ---

    HWND FindControl(int id) const; // null: it has none of this number
    // For all that follows, one that the window lacks is a mistake.
    virtual HWND GetControl(int id) const;
    virtual void SetControlText(int id, const String& text);
    virtual String GetControlText(int id) const;
    virtual void CheckButton(int id, bool isChecked, bool isIndeterminate = false);
    virtual bool IsButtonChecked(int id) const;
    virtual bool IsButtonIndeterminate(int id) const;
    virtual void EnableControl(int id, bool isEnabled);
    virtual bool IsEnabled(int id) const;
    virtual void ShowControl(int id, bool isShown);

    // The window with a life of its own that this one belongs to: itself, a control's dialog.
    virtual ManagedWindow* GetManagedWindow() { return nullptr; }
    virtual int QueryManagedWindow(int value);
    virtual bool AcceptsTextInput() const { return false; } // input methods may compose text in it

protected:
    // The window lives and dies with the object from now on.
    void OwnWindow(HWND handle);
    void DestroyOwnedWindow();

    HWND handle_ = nullptr;

private:
    bool isManaged_ = false;
    bool isBeingDestroyed_ = false;
};

// Line feeds alone become carriage return and line feed, as the platform's fields want them.
String ToPlatformLineEnds(const String& text);
