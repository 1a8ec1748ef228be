/*
 * Queues what the user does with mouse and keyboard and turns it into window messages at the
 * moment they are taken. Push brings the pointer position and the key state of now up to date and
 * appends the event. Take scans from the front, and a method for each kind of event finds the
 * target, tests the filter and, when removing, updates a second key state that belongs to the
 * messages already taken. Pointer events also pass hit testing, the mouse hook and activation;
 * these call window procedures, which can empty the queue or destroy the target on the way.
 */
#include "platform/window/input_queue.h"

#include "platform/display/display.h"
#include "platform/key_signs.h"
#include "platform/rectangles.h"
#include "platform/sideways_wheel.h"
#include "platform/time.h"
#include "platform/window.h"
#include "platform/window/activation.h"
#include "platform/window/keyboard.h"
#include "platform/window/window_class.h"
#include "platform/window/window_tree.h"

#include <algorithm>
#include <cstdlib>
#include <string_view>
#include <utility>

namespace platform {
namespace {

using Kind = InputEvent::Kind;

constexpr UINT kDownMessage[] = {WM_LBUTTONDOWN, WM_RBUTTONDOWN, WM_MBUTTONDOWN};
constexpr int kButtonKey[] = {VK_LBUTTON, VK_RBUTTON, VK_MBUTTON};
// The frame messages have the lower numbers, so this difference wraps round as an unsigned value,
// and adding it wraps back: 0x201 (WM_LBUTTONDOWN) becomes 0xA1 (WM_NCLBUTTONDOWN).
constexpr UINT kToFrameMessage = WM_NCMOUSEMOVE - WM_MOUSEMOVE;
constexpr LPARAM kExtended = 1 << 24; // of a key message
constexpr UINT kToDoubleClick = WM_LBUTTONDBLCLK - WM_LBUTTONDOWN;

// Each coordinate keeps its low 16 bits, so a negative one must be read back as a signed word.
LPARAM Packed(POINT point) {
    return MAKELPARAM(point.x, point.y);
}

// Searches depth first and takes the first child that accepts the point, before the window itself
// is asked. `inParent` counts from the parent's client area and is converted at each level: with a
// frame at 100 and a client area 4 further in, 110 becomes 10 in the frame and 6 for the children.
// `onScreen` stays as it is for WM_NCHITTEST.
bool FindTargetIn(WindowNode& window, POINT inParent, POINT onScreen, PointerTarget& target) {
    if (!window.IsShown() || !Contains(window.frame, inParent)) return false;
    if (window.IsChild() && window.IsDisabled()) return false; // its parent gets the mouse
    // A disabled top-level window stops the search without asking its children. HTERROR later
    // tells Announce to show the window that blocks it.
    if (!window.IsChild() && window.IsDisabled()) {
        target = {&window, HTERROR};
        return true;
    }
    POINT inFrame{inParent.x - window.frame.left, inParent.y - window.frame.top};
    POINT inClient{inFrame.x - window.client.left, inFrame.y - window.client.top};
    // The loop goes over a copy because WM_NCHITTEST runs window procedures that may change the
    // list. A child destroyed by then is skipped through its flag, so its node has to outlive the
    // destruction.
    if (Contains(window.client, inFrame))
        for (WindowNode* child : std::vector(window.children))
            if (!child->isDestroyed && FindTargetIn(*child, inClient, onScreen, target))
                return true;
    auto hit = static_cast<int>(SendMessage(window.handle, WM_NCHITTEST, 0, Packed(onScreen)));
    // Answering false lets the caller try the next sibling and finally the parent.
    if (hit == HTTRANSPARENT || window.isDestroyed) return false;
    target = {&window, hit};
    return true;
}

UINT MessageOf(const InputEvent& event) {
    if (event.kind == Kind::PointerMove) return WM_MOUSEMOVE;
    // A release has the number after its press, as 0x201 and 0x202 for the left button.
    return kDownMessage[event.button] + (event.kind == Kind::ButtonUp ? 1 : 0);
}

// Beeps would help nobody here: the dialog that blocks the window comes to the front instead.
void ShowBlockingWindow(const WindowNode& disabled) {
    for (WindowNode* window : Desktop().children)
        if (window->owner == &disabled && window->IsShown() && !window->IsDisabled() &&
            !(window->exStyle & WS_EX_TOOLWINDOW))
            return Activate(window);
}

// Lists and tables turn under the pointer, all else where the focus is.
HWND FindWheelTarget(POINT pointer, HWND focus) {
    const HWND under = WindowFromPoint(pointer);
    if (!focus || !under) return focus;
    WCHAR name[32];
    const std::u16string_view kind(name, GetClassName(under, name, std::size(name)));
    const bool isList = kind == u"LISTBOX" || kind == u"SysListView32";
    // A list in another top-level window than the focus does not get the wheel; the focus keeps
    // it.
    return isList && &TopLevelOf(*FindNode(under)) == &TopLevelOf(*FindNode(focus)) ? under : focus;
}

} // namespace

// The children of the desktop have screen coordinates, so the same point serves as both arguments.
// Windows with WS_EX_TRANSPARENT are passed over together with their children.
PointerTarget FindPointerTarget(POINT onScreen) {
    PointerTarget target;
    for (WindowNode* window : std::vector(Desktop().children))
        if (!window->isDestroyed && !(window->exStyle & WS_EX_TRANSPARENT) &&
            FindTargetIn(*window, onScreen, onScreen, target))
            return target;
    return {};
}

InputQueue& InputQueue::Get() {
    static auto* queue = new InputQueue;
    return *queue;
}

InputQueue::Keys::Keys() {
    state[VK_NUMLOCK] = 1;
}

void InputQueue::Keys::Apply(int key, bool down) {
    bool isLock = key == VK_CAPITAL || key == VK_NUMLOCK || key == VK_SCROLL;
    // The lock flips only when the key goes from up to down, so a held key that repeats leaves it
    // alone. This has to come before the next line, which overwrites the down bit it tests.
    if (isLock && down && !IsDown(key)) state[key] ^= 1;
    state[key] = static_cast<BYTE>((state[key] & 0x7F) | (down ? 0x80 : 0));
}

// Replaces bit 0 with the lock state the event reports and keeps bit 7, which says whether the
// lock key itself is held.
void InputQueue::Keys::SetLocks(const InputEvent& event) {
    state[VK_NUMLOCK] = static_cast<BYTE>((state[VK_NUMLOCK] & 0x80) | event.hasNumLock);
    state[VK_CAPITAL] = static_cast<BYTE>((state[VK_CAPITAL] & 0x80) | event.hasCapsLock);
}

void InputQueue::Push(const InputEvent& given) {
    InputEvent event = given;
    if (!event.time) event.time = timeGetTime();
    switch (event.kind) {
    case Kind::PointerMove:
    case Kind::ButtonDown:
    case Kind::ButtonUp:
    case Kind::Wheel:
        if (isConfined_) {
            // The right and bottom edges lie outside the area: 0 to 100 allows 0 to 99. The area
            // must be at least one pixel wide and high, since clamp needs its lower bound not to
            // exceed the upper one.
            event.at.x = std::clamp(event.at.x, confinement_.left, confinement_.right - 1);
            event.at.y = std::clamp(event.at.y, confinement_.top, confinement_.bottom - 1);
        }
        pointer_ = event.at;
        // Only neighbouring moves merge. Move, press, move stays three events, so the order around
        // a press is kept.
        if (event.kind == Kind::PointerMove && !events_.empty() &&
            events_.back().kind == Kind::PointerMove)
            events_.pop_back(); // only the last of several moves counts
        if (event.kind == Kind::ButtonDown || event.kind == Kind::ButtonUp)
            now_.Apply(kButtonKey[event.button], event.kind == Kind::ButtonDown);
        break;
    case Kind::KeyDown:
    case Kind::KeyUp: {
        // The order matters. The locks come first because Num Lock decides which key the keypad
        // means, and the repeat is judged before Apply marks the key as down. The translated key
        // is stored in the event, so the taken state later changes for the same key.
        if (event.isNative) now_.SetLocks(event);
        bool hasNumLock = now_.state[VK_NUMLOCK] & 1;
        if (!event.extended && !hasNumLock) event.key = KeyWithoutNumLock(event.key);
        if (event.kind == Kind::KeyDown) event.isRepeat = now_.IsDown(event.key);
        now_.Apply(event.key, event.kind == Kind::KeyDown);
        break;
    }
    default:
        break;
    }
    // An empty text would otherwise come out of TakeText as a WM_CHAR with code 0.
    if (event.kind != Kind::Text || !event.text.empty()) events_.push_back(event);
}

// Rebuilds the press from its message, whether it was a client, frame or double-click one. It goes
// to the front, ahead of everything waiting, and past Push, since the button is already counted as
// down there.
void InputQueue::PutBack(const MSG& message) {
    InputEvent event;
    event.kind = Kind::ButtonDown;
    for (int button = 0; button < 3; button++) {
        UINT down = kDownMessage[button];
        if (message.message == down || message.message == down + kToFrameMessage ||
            message.message == down + kToDoubleClick)
            event.button = button;
    }
    event.at = message.pt;
    event.time = message.time;
    events_.push_front(event);
}

void InputQueue::SetPointer(POINT at) {
    Display::Get().MovePointer(at);
    InputEvent event;
    event.at = at;
    Push(event);
}

// Null lifts the limit. A pointer outside a new area keeps its stored position until the next
// pointer event is pushed.
void InputQueue::Confine(const RECT* area) {
    isConfined_ = area;
    if (area) confinement_ = *area;
    Display::Get().ConfinePointer(area);
}

int16_t InputQueue::KeyState(int key) const {
    BYTE state = taken_.state[key & 0xFF];
    // A held key gives a negative number with bit 7 set as well, so both ways of testing work:
    // state 0x81 becomes 0xFF81.
    return static_cast<int16_t>((state & 0x80 ? 0xFF80 : 0) | (state & 1));
}

int16_t InputQueue::AsyncKeyState(int key) const {
    // Reads the state of now, so a key counts as soon as it is pushed, even while its message
    // still waits.
    return static_cast<int16_t>(now_.IsDown(key & 0xFF) ? 0x8000 : 0);
}

WPARAM InputQueue::ButtonFlags() const {
    constexpr std::pair<int, WPARAM> kFlags[] = {{VK_LBUTTON, MK_LBUTTON},
                                                 {VK_RBUTTON, MK_RBUTTON},
                                                 {VK_MBUTTON, MK_MBUTTON},
                                                 {VK_SHIFT, MK_SHIFT},
                                                 {VK_CONTROL, MK_CONTROL}};
    WPARAM flags = 0;
    for (auto [key, flag] : kFlags)
        if (taken_.IsDown(key)) flags |= flag;
    return flags;
}

// `event` must be a copy and not the queue's own element, because it is read after the erase.
void InputQueue::Remove(size_t index, const InputEvent& event) {
    events_.erase(events_.begin() + index);
    if (event.isNative) taken_.SetLocks(event);
    if (event.kind == Kind::KeyDown || event.kind == Kind::KeyUp)
        taken_.Apply(event.key, event.kind == Kind::KeyDown);
    // Taking the press of Alt clears the flag too; NoteAlt sets it again when that message reaches
    // the default procedure. Repeats and releases leave it, so holding Alt down does no harm.
    if (event.kind == Kind::KeyDown && !event.isRepeat) isAltAlone_ = false;
    if (event.kind == Kind::ButtonDown) isAltAlone_ = false;
    if (event.kind == Kind::ButtonDown || event.kind == Kind::ButtonUp)
        taken_.Apply(kButtonKey[event.button], event.kind == Kind::ButtonDown);
}

// Events that do not fit the filter stay where they are and the scan moves on, so a filter for
// keys can reach past waiting mouse moves. Once an event has been used up without a message, or
// the queue has shrunk, the old index means nothing and the scan starts again at the front.
bool InputQueue::Take(MSG& message, const MessageFilter& filter, bool remove) {
    for (size_t index = 0; index < events_.size();) {
        InputEvent event = events_[index];
        size_t count = events_.size();
        bool delivered = true;
        switch (event.kind) {
        case Kind::PointerMove:
        case Kind::ButtonDown:
        case Kind::ButtonUp:
            if (TakePointer(event, index, message, filter, remove, delivered)) return true;
            break;
        case Kind::Wheel:
            if (TakeWheel(event, index, message, filter, remove)) return true;
            break;
        case Kind::KeyDown:
        case Kind::KeyUp:
            if (TakeKey(event, index, message, filter, remove)) return true;
            break;
        case Kind::Text:
            if (TakeText(index, message, filter, remove)) return true;
            break;
        case Kind::Compose:
            if (TakeComposition(index, message, filter, remove)) return true;
            break;
        case Kind::Close:
            if (TakeClose(index, message, filter, remove)) return true;
            break;
        default:
            delivered = false;
            if (index < events_.size()) events_.erase(events_.begin() + index);
        }
        // Handlers that ran on the way may have taken events themselves.
        index = !delivered || events_.size() < count ? 0 : index + 1;
    }
    return false;
}

// The second press must hit the same window with the same button, in time and at most 4 pixels
// away on each axis: from x 100, 104 still counts and 105 does not. In the client area the window
// class must also ask for double clicks; the frame needs no such style.
bool InputQueue::IsDoubleClick(const InputEvent& event, const WindowNode& target,
                               bool inFrame) const {
    constexpr int kReach = 4;
    return event.kind == Kind::ButtonDown && !event.startsClick &&
           lastPress_.window == target.handle && lastPress_.button == event.button &&
           event.time - lastPress_.time <= GetDoubleClickTime() &&
           std::abs(event.at.x - lastPress_.at.x) <= kReach &&
           std::abs(event.at.y - lastPress_.at.y) <= kReach &&
           (inFrame || (target.windowClass->style & CS_DBLCLKS));
}

bool InputQueue::TakePointer(const InputEvent& event, size_t index, MSG& message,
                             const MessageFilter& filter, bool remove, bool& delivered) {
    UINT base = MessageOf(event);
    UINT last = event.kind == Kind::ButtonDown ? base + kToDoubleClick : base;
    // A rough test over all numbers the event could turn into, before hit testing sends messages
    // to windows. The exact number is known only afterwards and is tested again below.
    if (!filter.TakesAny(base, last) &&
        !filter.TakesAny(base + kToFrameMessage, last + kToFrameMessage))
        return false;

    // A window with the capture gets the event as a client message wherever the pointer is,
    // without hit testing, and further down without activation or WM_SETCURSOR.
    WindowNode* holder = FindNode(CaptureWindow());
    PointerTarget target = holder ? PointerTarget{holder, HTCLIENT} : FindPointerTarget(event.at);
    // Nobody lies under the pointer. When removing, the event is dropped and Take starts over; a
    // mere look leaves it in the queue.
    if (!target.window) {
        if (remove && index < events_.size()) Remove(index, event);
        delivered = !remove;
        return false;
    }
    WindowNode& window = *target.window;
    bool inFrame = target.hitCode != HTCLIENT && target.hitCode != HTERROR;
    message = {window.handle, base, 0, 0, event.time, event.at};
    bool isDouble = IsDoubleClick(event, window, inFrame);
    if (isDouble) message.message += kToDoubleClick;
    if (inFrame) {
        message.message += kToFrameMessage;
        message.wParam = static_cast<WPARAM>(target.hitCode);
        message.lParam = Packed(event.at);
    } else {
        POINT origin = ClientOrigin(window);
        message.lParam = Packed({event.at.x - origin.x, event.at.y - origin.y});
    }
    if (!filter.Takes(message.message) || !filter.TakesWindow(window.handle)) return false;
    if (!remove) return true;

    Remove(index, event);
    // Only after Remove do the flags include this event: a left press carries MK_LBUTTON, its
    // release does not.
    if (!inFrame) message.wParam = ButtonFlags();
    // A double click clears the memory, so a third quick press is a plain one again and not a
    // second double click.
    if (event.kind == Kind::ButtonDown)
        lastPress_ = isDouble ? Press{} : Press{window.handle, event.button, event.at, event.time};
    // The event has left the queue by now, so a press the hook swallows or Announce refuses is
    // gone for good, and Take looks for the next one.
    delivered = !IsSwallowed(message, target.hitCode) &&
                (holder || Announce(message, event, window, target.hitCode));
    return delivered;
}

bool InputQueue::IsSwallowed(const MSG& message, int hitCode) const {
    if (!hook_) return false;
    MOUSEHOOKSTRUCT record{message.pt, message.hwnd, static_cast<UINT>(hitCode), 0};
    return hook_(HC_ACTION, message.message, reinterpret_cast<LPARAM>(&record));
}

// Tracking ends with the one WM_MOUSELEAVE, and the window has to ask again. Naming the same
// window twice posts nothing.
void InputQueue::TrackLeaving(HWND window) {
    const HWND before = std::exchange(tracked_, window);
    if (before && before != window) PostMessage(before, WM_MOUSELEAVE, 0, 0);
}

bool InputQueue::Announce(const MSG& message, const InputEvent& event, WindowNode& target,
                          int hitCode) {
    if (tracked_ != target.handle) TrackLeaving(nullptr);
    if (hitCode == HTERROR) {
        if (event.kind == Kind::ButtonDown) ShowBlockingWindow(target);
        return false;
    }
    // Activation comes before WM_SETCURSOR and may destroy the target, hence the test that
    // follows.
    if (event.kind == Kind::ButtonDown && !ActivateByPress(message, target, hitCode)) return false;
    if (target.isDestroyed) return false;
    SendMessage(target.handle, WM_SETCURSOR, reinterpret_cast<WPARAM>(target.handle),
                MAKELPARAM(hitCode, static_cast<int>(message.message)));
    return !target.isDestroyed;
}

bool InputQueue::ActivateByPress(const MSG& message, WindowNode& target, int hitCode) {
    // Parents are told the client number even for a press on the frame. Frame numbers lie below
    // WM_MOUSEFIRST, and subtracting the wrapped offset turns 0xA1 back into 0x201.
    UINT press =
        message.message >= WM_MOUSEFIRST ? message.message : message.message - kToFrameMessage;
    // Climbs to the top-level window and tells each parent in its own client coordinates. A window
    // with WS_EX_NOPARENTNOTIFY ends the climb for those above it as well.
    for (WindowNode* child = &target; child->IsChild() && !child->isDestroyed;
         child = child->parent) {
        if (child->exStyle & WS_EX_NOPARENTNOTIFY) break;
        POINT origin = ClientOrigin(*child->parent);
        SendMessage(child->parent->handle, WM_PARENTNOTIFY, press,
                    Packed({message.pt.x - origin.x, message.pt.y - origin.y}));
    }
    if (target.isDestroyed) return false;
    WindowNode& top = TopLevelOf(target);
    LRESULT answer =
        SendMessage(target.handle, WM_MOUSEACTIVATE, reinterpret_cast<WPARAM>(top.handle),
                    MAKELPARAM(hitCode, static_cast<int>(message.message)));
    // Activating and passing on the press are separate answers: MA_ACTIVATEANDEAT activates but
    // drops the press, MA_NOACTIVATE does the opposite.
    bool activates = answer != MA_NOACTIVATE && answer != MA_NOACTIVATEANDEAT;
    if (activates && !top.isDestroyed && !(top.exStyle & WS_EX_NOACTIVATE)) Activate(&top, true);
    return answer != MA_ACTIVATEANDEAT && answer != MA_NOACTIVATEANDEAT;
}

bool InputQueue::TakeWheel(const InputEvent& event, size_t index, MSG& message,
                           const MessageFilter& filter, bool remove) {
    const UINT kind = event.isSideways ? WM_MOUSEHWHEEL : WM_MOUSEWHEEL;
    if (!filter.Takes(kind)) return false;
    const HWND target = FindWheelTarget(event.at, FocusWindow() ? FocusWindow() : ActiveWindow());
    if (!target || !filter.TakesWindow(target)) {
        // Without any target the event is dropped; with one that the filter excludes, it waits.
        if (!target && remove) Remove(index, event);
        return false;
    }
    message = {target, kind, 0, Packed(event.at), event.time, event.at};
    // The amount goes into the high word as a signed value: -120 becomes 0xFF88.
    message.wParam = MAKELONG(static_cast<WORD>(ButtonFlags()), static_cast<WORD>(event.amount));
    if (remove) Remove(index, event);
    return true;
}

// One unit at a time; the event goes with its last one.
bool InputQueue::TakeText(size_t index, MSG& message, const MessageFilter& filter, bool remove) {
    HWND target = FocusWindow() ? FocusWindow() : ActiveWindow();
    if (!filter.Takes(WM_CHAR) || !target || !filter.TakesWindow(target)) return false;
    // A reference, since the text is shortened in the queue itself: "ab" gives 'a' now and 'b' at
    // the next call.
    InputEvent& event = events_[index];
    message = {target, WM_CHAR, event.text[0], 1, event.time, pointer_};
    if (!remove) return true;
    event.text.erase(0, 1);
    if (event.text.empty()) events_.erase(events_.begin() + index);
    return true;
}

bool InputQueue::TakeComposition(size_t index, MSG& message, const MessageFilter& filter,
                                 bool remove) {
    HWND target = FocusWindow() ? FocusWindow() : ActiveWindow();
    if (!filter.Takes(WM_IME_COMPOSITION) || !target || !filter.TakesWindow(target)) return false;
    message = {target, WM_IME_COMPOSITION, 0, 0, events_[index].time, pointer_};
    if (!remove) return true;
    // The message carries no text, so it is kept for Composition(), which a mere look does not
    // change.
    composition_ = std::move(events_[index].text);
    events_.erase(events_.begin() + index);
    return true;
}

// In its turn: else what was typed before would answer the question that comes.
bool InputQueue::TakeClose(size_t index, MSG& message, const MessageFilter& filter, bool remove) {
    // While a window is active, the request waits until it is first in the queue. Without an
    // active window it is handled at any place.
    if (!filter.Takes(WM_CLOSE) || (index > 0 && ActiveWindow())) return false;
    WindowNode* target = HostedFrame();
    if (!target) target = FindNode(ActiveWindow());
    if (!target) PostQuitMessage(0);
    if (!target || target->IsDisabled()) { // a dialog is waiting for its answer
        events_.erase(events_.begin() + index);
        return false;
    }
    if (!filter.TakesWindow(target->handle)) return false;
    message = {target->handle, WM_CLOSE, 0, 0, events_[index].time, pointer_};
    if (remove) events_.erase(events_.begin() + index);
    return true;
}

bool InputQueue::TakeKey(const InputEvent& event, size_t index, MSG& message,
                         const MessageFilter& filter, bool remove) {
    if (!filter.TakesAny(WM_KEYDOWN, WM_SYSKEYUP)) return false;
    HWND focus = FocusWindow();
    HWND target = focus ? focus : ActiveWindow();
    if (!target) {
        if (remove) Remove(index, event);
        return false;
    }
    bool isDown = event.kind == Kind::KeyDown;
    // The key state is that before this event. A press of Alt therefore needs the second test,
    // while its release still finds Alt down and becomes WM_SYSKEYUP.
    bool alt = taken_.IsDown(VK_MENU) || (event.key == VK_MENU && isDown);
    // Alt+F is a system key, but Ctrl+Alt+F and AltGr are not, as they may write a character.
    // Without a focus every key goes to the active window as a system key.
    bool isSystem =
        (alt && !taken_.IsDown(VK_CONTROL) && !event.isAltGr) || event.key == VK_F10 || !focus;
    UINT kind =
        isSystem ? (isDown ? WM_SYSKEYDOWN : WM_SYSKEYUP) : (isDown ? WM_KEYDOWN : WM_KEYUP);
    if (!filter.Takes(kind) || !filter.TakesWindow(target)) return false;
    constexpr LPARAM kAlt = 1 << 29, kWasDown = 1 << 30, kReleased = LPARAM{1} << 31;
    // The repeat count is always 1. Scan code 0x1E gives 0x001E0001 when pressed, 0x401E0001 when
    // repeated and 0xC01E0001 when released.
    LPARAM parameter = 1 | event.scanCode << 16 | (event.extended ? kExtended : 0) |
                       (alt && event.key != VK_F10 ? kAlt : 0) |
                       (!isDown || event.isRepeat ? kWasDown : 0) | (isDown ? 0 : kReleased);
    message = {target, kind, event.key, parameter, event.time, event.at};
    message.pt = pointer_;
    if (!remove) return true;
    Remove(index, event);
    if (isDown) {
        // Kept with its parameter so that TextOf can tell whether a message stems from this very
        // event.
        lastKey_ = event;
        lastKeyParameter_ = parameter;
    }
    return true;
}

std::u16string InputQueue::TextOf(const MSG& message) const {
    bool control = taken_.IsDown(VK_CONTROL);
    bool alt = taken_.IsDown(VK_MENU);
    bool isLast = lastKey_.key == message.wParam && lastKeyParameter_ == message.lParam;
    // The text that came with the event wins over the key table, except with Ctrl alone, which
    // writes control characters. Ctrl and Alt together count as AltGr and keep the text.
    if (isLast && !lastKey_.text.empty() && !(control && !alt)) return lastKey_.text;
    // Without Num Lock the keypad writes nothing.
    bool isMoving = message.wParam >= VK_PRIOR && message.wParam <= VK_DELETE;
    const KeyboardKey* key =
        isMoving ? nullptr : FindKey(static_cast<int>(message.wParam), message.lParam & kExtended);
    if (!key || !key->plain) return {};
    // A native keyboard says what it writes, and for dead keys that is nothing.
    if (isLast && lastKey_.isNative && !control && !alt && key->plain >= u' ') return {};
    if (control && !alt) {
        // Ctrl+A gives 1 and Ctrl+C gives 3.
        if (key->key >= 'A' && key->key <= 'Z') return {static_cast<WCHAR>(key->key - 'A' + 1)};
        if (key->key == VK_BACK) return {WCHAR{127}};
        if (key->key == VK_RETURN) return {WCHAR{10}};
        return key->key == VK_SPACE ? std::u16string(u" ") : std::u16string();
    }
    bool isLetter = key->key >= 'A' && key->key <= 'Z';
    // Caps Lock affects letters only, and Shift cancels it: with both, A writes its plain sign,
    // while a digit key writes its shifted one.
    bool capitals = taken_.IsDown(VK_SHIFT) != (isLetter && (taken_.state[VK_CAPITAL] & 1));
    return {capitals ? key->shifted : key->plain};
}

} // namespace platform

using namespace platform;

char16_t GetWrittenSign(int key) {
    return InputQueue::Get().SignOf(key);
}

// Sends WM_NCHITTEST on the way, so window procedures run. Over a disabled child the answer is a
// window behind it or its parent.
HWND WindowFromPoint(POINT onScreen) {
    PointerTarget target = FindPointerTarget(onScreen);
    return target.window ? target.window->handle : nullptr;
}

BOOL GetCursorPos(POINT* onScreen) {
    *onScreen = InputQueue::Get().Pointer();
    return TRUE;
}

BOOL SetCursorPos(int x, int y) {
    InputQueue::Get().SetPointer({x, y});
    return TRUE;
}

BOOL ClipCursor(const RECT* onScreen) {
    InputQueue::Get().Confine(onScreen);
    return TRUE;
}

BOOL TrackMouseEvent(TRACKMOUSEEVENT* track) {
    // Only requests that include TME_LEAVE are served.
    if (!track || !(track->dwFlags & TME_LEAVE)) return FALSE;
    InputQueue::Get().TrackLeaving(track->hwndTrack);
    return TRUE;
}
