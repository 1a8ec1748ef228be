// What the native window hears, as the editor's own events.
#include "platform/base/native_text.h"
#include "platform/display/display_watch.h"
#include "platform/display/sdl_display.h"
#include "platform/display/sdl_keys.h"
#include "platform/window.h"
#include "platform/window/interface_text.h"
#include "platform/window/keyboard.h"

#include <SDL.h>

#include <cmath>

namespace platform {

void SdlDisplay::Wait(int milliseconds) {
    // Events already translated come first: one native event can yield several, as a wheel turning
    // both ways does, and SDL no longer knows of those left here.
    if (!events_.empty()) return;
    // Without a target, both calls leave the event in SDL's queue for NextEvent; a negative time
    // waits without end.
    milliseconds < 0 ? SDL_WaitEvent(nullptr) : SDL_WaitEventTimeout(nullptr, milliseconds);
}

void SdlDisplay::Wake() {
    SDL_Event event{};
    // Translate has no case for this type, so it ends a Wait without becoming an InputEvent.
    event.type = SDL_USEREVENT;
    SDL_PushEvent(&event);
}

bool SdlDisplay::NextEvent(InputEvent& event) {
    SDL_Event native;
    // Some native events yield nothing, so polling goes on until one adds to the queue or SDL has
    // no more. On false, `event` stays as it was.
    while (events_.empty() && SDL_PollEvent(&native))
        Translate(native);
    if (events_.empty()) return false;
    event = events_.front();
    events_.pop_front();
    return true;
}

// Divides window pixels by the native factor, then shifts them by the view's corner. Floor keeps
// points left of or above the window outside: -0.5 becomes -1, where a cast alone would give 0.
// Callers fill in other fields through events_.back() right after.
void SdlDisplay::Add(InputEvent::Kind kind, POINT inWindow) {
    const auto unit = [this](int pixel) {
        return static_cast<int>(std::floor(pixel / native_.Factor()));
    };
    InputEvent event;
    event.kind = kind;
    event.at = {unit(inWindow.x) + view_.left, unit(inWindow.y) + view_.top};
    events_.push_back(event);
}

void SdlDisplay::Translate(const SDL_Event& event) {
    using Kind = InputEvent::Kind;
    switch (event.type) {
    case SDL_WINDOWEVENT:
        return TranslateWindowEvent(event);
    case SDL_QUIT:
        CheckDisplay(window_);
        return Add(Kind::EndSession);
    case SDL_MOUSEMOTION:
        return Add(Kind::PointerMove, {event.motion.x, event.motion.y});
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP:
        // SDL counts left, middle, right as 1, 2, 3; further buttons are dropped before anything
        // is queued.
        if (event.button.button > SDL_BUTTON_RIGHT) return;
        Add(event.type == SDL_MOUSEBUTTONDOWN ? Kind::ButtonDown : Kind::ButtonUp,
            {event.button.x, event.button.y});
        events_.back().button = event.button.button == SDL_BUTTON_LEFT    ? 0
                                : event.button.button == SDL_BUTTON_RIGHT ? 1
                                                                          : 2;
        return;
    case SDL_MOUSEWHEEL:
        TranslateWheel(event, event.wheel.preciseY, false);
        return TranslateWheel(event, event.wheel.preciseX, true);
    case SDL_KEYDOWN:
    case SDL_KEYUP:
        return TranslateKey(event);
    case SDL_TEXTINPUT:
        Add(Kind::Text);
        events_.back().text = FromNative(event.text.text);
        return;
    case SDL_TEXTEDITING:
        Add(Kind::Compose);
        events_.back().text = FromNative(event.edit.text);
        return;
    case SDL_DROPFILE:
        Add(Kind::DropFile);
        events_.back().text = FromNative(event.drop.file);
        // SDL hands over this string, so it is freed here, after the conversion has made its own
        // copy.
        SDL_free(event.drop.file);
    }
}

// The small steps of touchpads add up to lines.
void SdlDisplay::TranslateWheel(const SDL_Event& event, float notches, bool isSideways) {
    constexpr int kLine = WHEEL_DELTA / 3;
    float& rest = wheelRest_[isSideways];
    if (rest * notches < 0) rest = 0; // the other way now
    rest += notches * WHEEL_DELTA;
    // Whole lines of 40 go out and the remainder waits: a quarter notch gives 30 and no event, the
    // next makes 60, sends 40 and keeps 20. Division truncates toward zero, so both directions act
    // alike.
    const int amount = static_cast<int>(std::lround(rest)) / kLine * kLine;
    if (!amount) return;
    rest -= static_cast<float>(amount);
    Add(InputEvent::Kind::Wheel, {event.wheel.mouseX, event.wheel.mouseY});
    events_.back().amount = amount;
    events_.back().isSideways = isSideways;
}

void SdlDisplay::TranslateWindowEvent(const SDL_Event& event) {
    using Kind = InputEvent::Kind;
    if (!window_ || event.window.windowID != SDL_GetWindowID(window_)) return;
    switch (event.window.event) {
    case SDL_WINDOWEVENT_SIZE_CHANGED:
    case SDL_WINDOWEVENT_MOVED:
        if (showsFrame_) FollowNativeSize();
        return;
    case SDL_WINDOWEVENT_EXPOSED:
        return Add(Kind::Exposed);
    case SDL_WINDOWEVENT_LEAVE:
        return Add(Kind::Leave);
    case SDL_WINDOWEVENT_FOCUS_GAINED:
        return Add(Kind::Focus);
    case SDL_WINDOWEVENT_FOCUS_LOST:
        return Add(Kind::Unfocus);
    case SDL_WINDOWEVENT_MINIMIZED:
    case SDL_WINDOWEVENT_MAXIMIZED:
    case SDL_WINDOWEVENT_RESTORED:
        return Add(Kind::StateChange);
    case SDL_WINDOWEVENT_CLOSE:
        return Add(Kind::Close);
    }
}

// Belgian ones begin with the same letters, but have the hyphen where the French have "=".
bool SdlDisplay::HasFrenchKeys() const {
    return SDL_GetKeyFromScancode(SDL_SCANCODE_Q) == SDLK_a &&
           SDL_GetKeyFromScancode(SDL_SCANCODE_EQUALS) == SDLK_EQUALS;
}

void SdlDisplay::TranslateKey(const SDL_Event& event) {
    const SDL_Keysym& pressed = event.key.keysym;
    const KeyboardKey* place = KeyOfScancode(pressed.scancode);
    if (!place) return;
    if (event.type == SDL_KEYDOWN && pressed.mod & KMOD_GUI) { // the desktop's own shortcuts
        // Text already queued for this key goes too, or the shortcut would also write its letter.
        SDL_FlushEvent(SDL_TEXTINPUT);
        return;
    }
    Add(event.type == SDL_KEYDOWN ? InputEvent::Kind::KeyDown : InputEvent::Kind::KeyUp);
    InputEvent& key = events_.back();
    key.key = KeyCodeOf(*place, pressed.sym);
    key.scanCode = place->scanCode;
    key.extended = place->extended;
    key.isNative = true;
    key.hasNumLock = pressed.mod & KMOD_NUM;
    key.hasCapsLock = pressed.mod & KMOD_CAPS;
    // What the key writes comes as the very next event.
    SDL_Event next;
    // Peeking takes nothing away, and the text must stand first in the queue; text further back
    // may belong to another key.
    if (event.type != SDL_KEYDOWN ||
        SDL_PeepEvents(&next, 1, SDL_PEEKEVENT, SDL_FIRSTEVENT, SDL_LASTEVENT) != 1 ||
        next.type != SDL_TEXTINPUT)
        return;
    // Removed here, so that the same text does not come again as a Kind::Text event.
    SDL_PeepEvents(&next, 1, SDL_GETEVENT, SDL_TEXTINPUT, SDL_TEXTINPUT);
    key.text = FromNative(next.text.text);
    // Alt leaves the character as it is; AltGr makes it another one.
    bool isOther = !key.text.empty() && LowerCase(key.text[0]) != pressed.sym;
    // Right Alt with E that writes "e" matches the key's own sym and is plain Alt; if it writes
    // "€", it is AltGr.
    key.isAltGr = (pressed.mod & KMOD_RALT) && isOther;
}

} // namespace platform
