#pragma once

#include "platform/display/input_event.h"
#include "platform/window/message_queue.h"

#include <deque>
#include <string>

namespace platform {

struct WindowNode;

// Turns what the user does into window messages. An event becomes a message only when somebody
// takes it, so that it reaches the window that lies under the pointer or has the focus by then.
class InputQueue {
public:
    static InputQueue& Get();

    void Push(const InputEvent& event);
    void PutBack(const MSG& buttonMessage); // a press that closed a menu is for what lies below too
    bool Take(MSG& message, const MessageFilter& filter, bool remove);
    bool IsEmpty() const { return events_.empty(); }

    POINT Pointer() const { return pointer_; }
    void SetPointer(POINT at); // a program moves it
    void Confine(const RECT* area);
    int16_t KeyState(int key) const;      // as of the last message taken
    int16_t AsyncKeyState(int key) const; // as of now
    WPARAM ButtonFlags() const;           // MK_ values of the last message taken

    // In place of the one before, which hears that the pointer has left it.
    void TrackLeaving(HWND window);
    using MouseHook = LRESULT (*)(int code, WPARAM wParam, LPARAM lParam);
    void SetMouseHook(MouseHook procedure) { hook_ = procedure; }

    // The release of Alt opens the menu when the press came to the default procedure and nothing
    // happened in between.
    void NoteAlt() { isAltAlone_ = true; }
    bool IsAltAlone() const { return isAltAlone_; }

    // What the key of a message writes; empty for none.
    std::u16string TextOf(const MSG& keyMessage) const;
    // Of the key that was pressed last, when it is this one.
    char16_t SignOf(int key) const {
        return lastKey_.key == key && lastKey_.text.size() == 1 ? lastKey_.text[0] : u'\0';
    }
    // What an input method has so far, as of the last WM_IME_COMPOSITION taken.
    const std::u16string& Composition() const { return composition_; }

private:
    struct Press { // of a mouse button, for double clicks
        HWND window = nullptr;
        int button = -1;
        POINT at{};
        DWORD time = 0;
    };
    struct Keys {
        Keys();               // with Num Lock on
        BYTE state[256] = {}; // bit 7: down, bit 0: locked
        void Apply(int key, bool down);
        void SetLocks(const InputEvent& event);
        bool IsDown(int key) const { return state[key] & 0x80; }
    };

    bool TakePointer(const InputEvent& event, size_t index, MSG& message,
                     const MessageFilter& filter, bool remove, bool& delivered);
    bool TakeKey(const InputEvent& event, size_t index, MSG& message, const MessageFilter& filter,
                 bool remove);
    bool TakeWheel(const InputEvent& event, size_t index, MSG& message, const MessageFilter& filter,
                   bool remove);
    bool TakeText(size_t index, MSG& message, const MessageFilter& filter, bool remove);
    bool TakeComposition(size_t index, MSG& message, const MessageFilter& filter, bool remove);
    bool TakeClose(size_t index, MSG& message, const MessageFilter& filter, bool remove);
    void Remove(size_t index, const InputEvent& event);
    bool IsDoubleClick(const InputEvent& event, const WindowNode& target, bool inFrame) const;
    bool IsSwallowed(const MSG& message, int hitCode) const; // by the mouse hook
    // The steps before a mouse message is handed out; false: nobody gets it.
    bool Announce(const MSG& message, const InputEvent& event, WindowNode& target, int hitCode);
    bool ActivateByPress(const MSG& message, WindowNode& target, int hitCode);

    std::deque<InputEvent> events_;
    POINT pointer_{};
    bool isConfined_ = false;
    RECT confinement_{};
    Keys now_;
    Keys taken_;
    Press lastPress_;
    HWND tracked_ = nullptr;
    MouseHook hook_ = nullptr;
    bool isAltAlone_ = false;
    InputEvent lastKey_{};
    LPARAM lastKeyParameter_ = 0;
    std::u16string composition_;
};

// The window that a mouse message at this point goes to, with its hit code.
struct PointerTarget {
    WindowNode* window = nullptr;
    int hitCode = 0;
};
PointerTarget FindPointerTarget(POINT onScreen);

} // namespace platform
