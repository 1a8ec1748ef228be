#pragma once

#include "platform/messages.h"
#include "platform/types.h"

namespace platform {

// The base of the controls: one object a window, made and destroyed with it. The object lives in
// the window's first extra bytes, since the user data belongs to the program. All work is done
// inside the class's own procedure, so that a program that replaces it can hold messages back.
class Control {
public:
    virtual ~Control() = default;
    Control(const Control&) = delete;
    Control& operator=(const Control&) = delete;

    // Registers a class whose windows are objects of type T.
    template <typename T>
    static void Register(const WCHAR* className, UINT style) {
        RegisterClass(className, style, &Procedure<T>);
    }
    // The control behind a window of one of these classes.
    template <typename T>
    static T* Of(HWND window) {
        return static_cast<T*>(Find(window));
    }

    HWND Window() const { return window_; }

protected:
    Control() = default;

    virtual void Created(const CREATESTRUCT&) {} // in WM_CREATE
    virtual void Paint(HDC, const RECT& /*client*/) {}
    virtual void FontChanged() {}
    virtual LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam);

    LRESULT Default(UINT message, WPARAM wParam, LPARAM lParam);
    virtual HWND Parent() const; // who is asked and told
    int Id() const;
    DWORD Style() const;
    bool Has(DWORD styleBits) const { return (Style() & styleBits) == styleBits; }
    bool IsEnabled() const;
    bool HasFocus() const;
    RECT Client() const;
    HFONT Font() const; // never null
    void SetFont(HFONT font) { font_ = font; }
    void Redraw();
    // The height of the rows that the parent draws. 0 and less change nothing.
    int AskRowHeight(UINT controlType, int usual) const;
    // How far up WM_MOUSEWHEEL scrolls, in units of which a line has so many.
    static int WheelDistance(WPARAM wParam, int line);
    // Where a message of a scroll bar scrolls to. Nothing keeps it within the bar's range.
    int FindScrollPosition(bool isVertical, int code, int line, int page) const;

    LRESULT NotifyCommand(int code) const; // WM_COMMAND to the parent
    LRESULT Notify(int code) const;        // WM_NOTIFY with nothing but the header
    template <typename Record>
    LRESULT Notify(int code, Record& record) const {
        return SendNotification(code, reinterpret_cast<NMHDR&>(record));
    }
    // Asks the parent with a WM_CTLCOLOR message how to paint: sets the DC's colours and answers
    // the brush for the background; the null brush leaves what is underneath.
    HBRUSH AskColours(UINT message, HDC dc);
    // Fills with that brush, and remembers whether it shows what is underneath.
    void FillBackground(UINT message, HDC dc, const RECT& place);
    // For controls with round corners, behind which the parent shows.
    void PrepareCorners(UINT message, HDC dc, const RECT& place);

private:
    static void RegisterClass(const WCHAR* className, UINT style, WNDPROC procedure);
    static Control* Find(HWND window);
    static LRESULT Dispatch(Control* control, HWND window, UINT message, WPARAM wParam,
                            LPARAM lParam);
    void Bind(HWND window);
    LRESULT SendNotification(int code, NMHDR& header) const;

    template <typename T>
    static LRESULT Procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
        Control* control = Find(window);
        if (!control && message == WM_NCCREATE) {
            control = new T;
            control->Bind(window);
        }
        return Dispatch(control, window, message, wParam, lParam);
    }

    HWND window_ = nullptr;
    HFONT font_ = nullptr;
    int depth_ = 0;        // of messages in work
    bool isGone_ = false;  // destroyed while one was in work
    bool isClear_ = false; // shows what is underneath
};

} // namespace platform
