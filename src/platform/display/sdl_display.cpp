#include "platform/display/sdl_display.h"

#include "platform/base/native_text.h"
#include "platform/display/desktop_scale.h"
#include "platform/display/display_watch.h"
#include "platform/display/picture_offer.h"
#include "platform/display/sdl_keys.h"
#include "platform/gdi/picture_scaler.h"
#include "platform/gdi/pixel_surface.h"
#include "platform/window.h"
#include "platform/window/cursor_object.h"
#include "platform/window/interface_text.h"
#include "platform/window/keyboard.h"
#include "platform/window/rectangles.h"

#include <SDL.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <string_view>
#include <utility>

namespace platform {
namespace {

constexpr SIZE kSmallest{640, 400}; // units

SDL_SystemCursor SystemCursorOf(WORD standard) {
    switch (standard) {
    case IDC_IBEAM:
        return SDL_SYSTEM_CURSOR_IBEAM;
    case IDC_WAIT:
        return SDL_SYSTEM_CURSOR_WAIT;
    case IDC_CROSS:
        return SDL_SYSTEM_CURSOR_CROSSHAIR;
    case IDC_SIZENWSE:
        return SDL_SYSTEM_CURSOR_SIZENWSE;
    case IDC_SIZENESW:
        return SDL_SYSTEM_CURSOR_SIZENESW;
    case IDC_SIZEWE:
        return SDL_SYSTEM_CURSOR_SIZEWE;
    case IDC_SIZENS:
        return SDL_SYSTEM_CURSOR_SIZENS;
    case IDC_SIZEALL:
        return SDL_SYSTEM_CURSOR_SIZEALL;
    case IDC_NO:
        return SDL_SYSTEM_CURSOR_NO;
    case IDC_HAND:
        return SDL_SYSTEM_CURSOR_HAND;
    }
    return SDL_SYSTEM_CURSOR_ARROW;
}

// SDL's pictures have colours that are not multiplied by alpha.
SDL_Surface* MakePicture(const CursorObject& picture, PixelScale scale) {
    PixelSurface source({picture.width, picture.height}, PixelScale(picture.density), 0);
    std::ranges::copy(picture.pixels, source.Row(0));
    const PixelSurface shown = source.At(scale);
    SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormat(0, shown.Width(), shown.Height(), 32,
                                                          SDL_PIXELFORMAT_ARGB8888);
    if (!surface) return nullptr;
    for (int y = 0; y < shown.Height(); y++) {
        auto* row =
            reinterpret_cast<uint32_t*>(static_cast<char*>(surface->pixels) + y * surface->pitch);
        std::transform(shown.Row(y), shown.Row(y) + shown.Width(), row, [](uint32_t pixel) {
            const uint32_t alpha = pixel >> 24;
            const auto plain = [&](int shift) {
                return alpha
                           ? std::min<uint32_t>((pixel >> shift & 0xFF) * 255 / alpha, 255) << shift
                           : 0;
            };
            return alpha << 24 | plain(16) | plain(8) | plain(0);
        });
    }
    return surface;
}

SDL_Rect ToSdl(const RECT& r) {
    return {r.left, r.top, Width(r), Height(r)};
}

RECT FromSdl(const SDL_Rect& r) {
    return {r.x, r.y, r.x + r.w, r.y + r.h};
}

// Window managers answer in their own time, and some not at all.
template <class Condition>
void Await(Condition hasCome) {
    constexpr Uint32 kPatience = 300; // ms
    const Uint32 end = SDL_GetTicks() + kPatience;
    while (!hasCome() && SDL_GetTicks() < end) {
        SDL_Delay(5);
        SDL_PumpEvents();
    }
}

std::vector<RECT> UsableScreens() {
    std::vector<RECT> screens;
    for (int i = 0; i < SDL_GetNumVideoDisplays(); i++) {
        SDL_Rect usable{};
        if (!SDL_GetDisplayUsableBounds(i, &usable)) screens.push_back(FromSdl(usable));
    }
    if (screens.empty()) screens.push_back({0, 0, 1280, 800});
    return screens;
}

// What is drawn on Wayland goes through OpenGL. SDL would make the window anew for it.
SDL_Window* CreateNativeWindow(const std::u16string& title, POINT at, SIZE size, Uint32 flags) {
    const std::string name = ToNative(title);
    const Uint32 drawing = IsOnWayland() ? SDL_WINDOW_OPENGL : 0;
    if (IsOnWayland()) flags |= SDL_WINDOW_ALLOW_HIGHDPI;
    SDL_Window* window =
        SDL_CreateWindow(name.c_str(), at.x, at.y, size.cx, size.cy, flags | drawing);
    return window || !drawing ? window
                              : SDL_CreateWindow(name.c_str(), at.x, at.y, size.cx, size.cy, flags);
}

bool IsSet(const char* variable) {
    const char* value = std::getenv(variable);
    return value && *value;
}

bool MayHaveDesktop() {
    constexpr const char* kSigns[] = {"DISPLAY", "WAYLAND_DISPLAY", "XDG_RUNTIME_DIR",
                                      "SDL_VIDEODRIVER"};
    return std::ranges::any_of(kSigns, IsSet);
}

// Whole rows that show the changed part of the view, on a surface with more or fewer pixels.
RECT ShowScaled(const PixelSurface& screen, const RECT& view, const RECT& changed, double factor,
                SDL_Surface& surface) {
    const int width = std::min<int>(std::lround(Width(view) * factor), surface.w);
    const int height = std::lround(Height(view) * factor);
    const PictureScaler scaler(screen, {{0, 0, width, height}, view, false, false, true}, 0, width);
    const int first = static_cast<int>(std::floor((changed.top - view.top) * factor));
    const int last = static_cast<int>(std::ceil((changed.bottom - view.top) * factor));
    const RECT rows{0, std::max(first, 0), width, std::min({last, height, surface.h})};
    std::vector<uint32_t> buffer(width);
    for (int y = rows.top; y < rows.bottom; ++y)
        SDL_ConvertPixels(width, 1, SDL_PIXELFORMAT_ARGB8888, scaler.ReadRow(y, buffer.data()),
                          width * 4, surface.format->format,
                          static_cast<char*>(surface.pixels) + y * surface.pitch, surface.pitch);
    return rows;
}

// What SDL takes when there is no desktop: nobody would ever see the program.
bool ShowsNothing(std::string_view driver) {
    return driver == "offscreen" || driver == "dummy";
}

} // namespace

SdlDisplay* SdlDisplay::Open() {
    SDL_SetHint(SDL_HINT_QUIT_ON_LAST_WINDOW_CLOSE, "0"); // closing is asked of the program first
    SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0");
    SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");
    if (!MayHaveDesktop() || SDL_InitSubSystem(SDL_INIT_VIDEO)) return nullptr;
    if (ShowsNothing(SDL_GetCurrentVideoDriver()) && !IsSet("SDL_VIDEODRIVER")) {
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
        return nullptr;
    }
    // Else SDL makes the window a second time when it is first drawn on, at another place.
    if (!IsOnWayland()) SDL_SetHint(SDL_HINT_FRAMEBUFFER_ACCELERATION, "0");
    SDL_EnableScreenSaver();
    WatchDisplay();
    return new SdlDisplay;
}

SdlDisplay::SdlDisplay() : scale_(DesktopScale()), native_(IsOnWayland() ? PixelScale() : scale_) {
    const RECT usable = ScreenArea();
    constexpr int kAround = 40; // a glimpse of what lies behind
    constexpr int kCaption = 40;
    const SIZE smallest = native_.ToPixels(kSmallest);
    const SIZE size{std::max<LONG>(Width(usable) - 2 * kAround, smallest.cx),
                    std::max<LONG>(Height(usable) - 2 * kAround - kCaption, smallest.cy)};
    normal_ = {usable.left + kAround, usable.top + kAround, usable.left + kAround + size.cx,
               usable.top + kAround + size.cy};
    size_ = ToUnits(size);
    view_ = {0, 0, size_.cx, size_.cy};
}

SIZE SdlDisplay::ToUnits(SIZE native) const {
    return {native_.ToUnits(native.cx), native_.ToUnits(native.cy)};
}

SIZE SdlDisplay::SizeInMillimetres() const {
    float horizontal = 96, vertical = 96;
    int index = window_ ? std::max(SDL_GetWindowDisplayIndex(window_), 0) : 0;
    if (SDL_GetDisplayDPI(index, nullptr, &horizontal, &vertical) || horizontal < 1 || vertical < 1)
        horizontal = vertical = 96;
    constexpr float kInch = 25.4f;
    const SIZE pixels = scale_.ToPixels(size_);
    return {static_cast<LONG>(std::lround(pixels.cx * kInch / horizontal)),
            static_cast<LONG>(std::lround(pixels.cy * kInch / vertical))};
}

RECT SdlDisplay::ScreenArea() const {
    return UsableScreens().front();
}

bool SdlDisplay::IsOnScreen(const RECT& place) const {
    constexpr int kReachable = 100;
    return std::ranges::any_of(UsableScreens(), [&](const RECT& screen) {
        const RECT shown = Intersection(place, screen);
        return Width(shown) >= kReachable && Height(shown) >= kReachable &&
               place.top >= screen.top - kReachable; // it is moved by its caption
    });
}

// How far the window's decorations reach out of it.
RECT SdlDisplay::Borders() const {
    int left = 0, top = 0, right = 0, bottom = 0;
    if (window_) SDL_GetWindowBordersSize(window_, &top, &left, &bottom, &right);
    return {left, top, right, bottom};
}

// On Wayland a window that is destroyed takes the program with it: its decorations still get
// messages. On X the window managers decorate new windows alone.
void SdlDisplay::MakeWindow(int width, int height, bool isFrame) {
    if (window_ && showsFrame_ == isFrame) return SDL_SetWindowSize(window_, width, height);
    showsFrame_ = isFrame;
    const SDL_bool isDecorated = isFrame ? SDL_TRUE : SDL_FALSE;
    if (window_ && IsOnWayland()) {
        SDL_HideWindow(window_); // what is shown anew gets a place for its size
        SDL_SetWindowBordered(window_, isDecorated);
        SDL_SetWindowResizable(window_, isDecorated);
        SDL_SetWindowSize(window_, width, height);
        SDL_ShowWindow(window_);
    } else {
        if (window_) SDL_DestroyWindow(window_);
        constexpr auto kCentred = static_cast<LONG>(SDL_WINDOWPOS_CENTERED);
        window_ = CreateNativeWindow(
            title_, isFrame ? POINT{normal_.left, normal_.top} : POINT{kCentred, kCentred},
            {width, height}, isFrame ? SDL_WINDOW_RESIZABLE : SDL_WINDOW_BORDERLESS);
        if (isFrame) Await([this] { return Borders().top > 0; });
    }
    const SIZE smallest = native_.ToPixels(kSmallest);
    if (isFrame) SDL_SetWindowMinimumSize(window_, smallest.cx, smallest.cy);
    if (isFrame) MeasureDecoration();
    SDL_StartTextInput();
}

// Old window managers don't tell of their decorations: then the window lies so far from where it
// was wanted.
void SdlDisplay::MeasureDecoration() {
    const RECT borders = Borders();
    decoration_ = {borders.left, borders.top};
    if (borders.top > 0 || IsOnWayland()) return;
    SDL_SetWindowPosition(window_, normal_.left, normal_.top);
    SDL_PumpEvents();
    int x = 0, y = 0;
    SDL_GetWindowPosition(window_, &x, &y);
    constexpr int kWidest = 100;
    const auto isLikely = [](int distance) { return distance >= 0 && distance <= kWidest; };
    if (isLikely(x - normal_.left) && isLikely(y - normal_.top))
        decoration_ = {x - normal_.left, y - normal_.top};
}

void SdlDisplay::Show() {
    if (window_ && showsFrame_) return SDL_ShowWindow(window_);
    MakeWindow(Width(normal_), Height(normal_), true);
    FollowNativeSize();
}

void SdlDisplay::Raise() {
    if (window_) SDL_RaiseWindow(window_);
}

void SdlDisplay::ShowOnly(const RECT& area) {
    bool isWhole = Width(area) == size_.cx && Height(area) == size_.cy;
    if (isWhole || showsFrame_) return;
    if (window_ && Same(area, view_)) return;
    if (IsEmpty(area)) {
        if (window_) SDL_HideWindow(window_);
        view_ = {};
        return;
    }
    view_ = area;
    MakeWindow(native_.ToPixels(Width(area)), native_.ToPixels(Height(area)), false);
    SDL_ShowWindow(window_);
}

void SdlDisplay::FollowNativeSize() {
    int width = 0, height = 0;
    SDL_GetWindowSize(window_, &width, &height);
    size_ = ToUnits({width, height});
    view_ = {0, 0, size_.cx, size_.cy};
    if (State() == DisplayState::Normal && !isGrown_) {
        int x = 0, y = 0;
        SDL_GetWindowPosition(window_, &x, &y);
        normal_ = Moved({0, 0, width, height}, x - decoration_.x, y - decoration_.y);
    }
    Add(InputEvent::Kind::Resize);
}

void SdlDisplay::MoveNative(POINT corner, SIZE size) {
    const RECT borders = Borders();
    SDL_SetWindowSize(window_, size.cx, size.cy);
    SDL_SetWindowPosition(window_, corner.x + borders.left, corner.y + borders.top);
}

void SdlDisplay::Place(const RECT& place) {
    const RECT screen = ScreenArea();
    const SIZE smallest = native_.ToPixels(kSmallest);
    const SIZE size{
        std::clamp<LONG>(Width(place), smallest.cx, std::max<LONG>(Width(screen), smallest.cx)),
        std::clamp<LONG>(Height(place), smallest.cy, std::max<LONG>(Height(screen), smallest.cy))};
    // One that was larger than this screen begins in its corner.
    const bool isCut = Width(place) > Width(screen) || Height(place) > Height(screen);
    const POINT corner = isCut ? POINT{screen.left, screen.top} : POINT{place.left, place.top};
    normal_ = Moved({0, 0, size.cx, size.cy}, corner.x, corner.y);
    if (window_ && showsFrame_) return MoveNative(corner, size);
    size_ = ToUnits(size);
    Add(InputEvent::Kind::Resize);
}

void SdlDisplay::MakeRoom(SIZE least) {
    if (!window_ || !showsFrame_ || State() != DisplayState::Normal) return;
    const RECT screen = ScreenArea(), borders = Borders();
    const LONG widest = Width(screen) - borders.left - borders.right;
    const LONG highest = Height(screen) - borders.top - borders.bottom;
    const SIZE wanted = native_.ToPixels(least);
    const SIZE size{std::max<LONG>(Width(normal_), std::min(wanted.cx, widest)),
                    std::max<LONG>(Height(normal_), std::min(wanted.cy, highest))};
    const bool grows = size.cx > Width(normal_) || size.cy > Height(normal_);
    if (!grows && !isGrown_) return;
    isGrown_ = true; // until it has its own size back
    const int right = screen.right - borders.left - borders.right - size.cx;
    const int bottom = screen.bottom - borders.top - borders.bottom - size.cy;
    MoveNative(grows ? POINT{std::min<int>(normal_.left, right), std::min<int>(normal_.top, bottom)}
                     : POINT{normal_.left, normal_.top},
               size);
    FollowNativeSize();
    isGrown_ = grows;
}

// Who places windows in it next should know its size.
void SdlDisplay::AwaitState(DisplayState state) {
    const SIZE before = size_;
    Await([&] {
        int width = 0, height = 0;
        SDL_GetWindowSize(window_, &width, &height);
        const SIZE now = ToUnits({width, height});
        return State() == state && (now.cx != before.cx || now.cy != before.cy);
    });
    FollowNativeSize();
}

void SdlDisplay::SetState(DisplayState state) {
    if (!window_ || state == State()) return;
    if (state == DisplayState::Minimized) return SDL_MinimizeWindow(window_);
    if (state == DisplayState::Maximized)
        SDL_MaximizeWindow(window_);
    else
        SDL_RestoreWindow(window_);
    AwaitState(state);
}

DisplayState SdlDisplay::State() const {
    Uint32 flags = window_ ? SDL_GetWindowFlags(window_) : 0;
    return flags & SDL_WINDOW_MINIMIZED   ? DisplayState::Minimized
           : flags & SDL_WINDOW_MAXIMIZED ? DisplayState::Maximized
                                          : DisplayState::Normal;
}

void SdlDisplay::SetFullScreen(bool isOn) {
    if (window_) SDL_SetWindowFullscreen(window_, isOn ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
}

void SdlDisplay::SetTitle(const std::u16string& title) {
    title_ = title;
    if (window_) SDL_SetWindowTitle(window_, ToNative(title).c_str());
}

void SdlDisplay::SetIcon(const CursorObject& icon) {
    if (!window_ || icon.pixels.empty()) return;
    SDL_Surface* picture = MakePicture(icon, PixelScale());
    SDL_SetWindowIcon(window_, picture);
    SDL_FreeSurface(picture);
}

void SdlDisplay::SetCursor(const CursorObject* cursor) {
    static SDL_Cursor* standard[SDL_NUM_SYSTEM_CURSORS];
    SDL_ShowCursor(cursor ? SDL_ENABLE : SDL_DISABLE);
    if (!cursor) return;
    SDL_Cursor* old = std::exchange(pictureCursor_, nullptr);
    if (cursor->pixels.empty() || cursor->standard) {
        SDL_SystemCursor shape = SystemCursorOf(cursor->standard);
        if (!standard[shape]) standard[shape] = SDL_CreateSystemCursor(shape);
        SDL_SetCursor(standard[shape]);
    } else {
        SDL_Surface* picture = MakePicture(*cursor, native_);
        pictureCursor_ = SDL_CreateColorCursor(picture, native_.ToPixels(cursor->hotspot.x),
                                               native_.ToPixels(cursor->hotspot.y));
        SDL_FreeSurface(picture);
        SDL_SetCursor(pictureCursor_);
    }
    if (old) SDL_FreeCursor(old);
}

void SdlDisplay::MovePointer(POINT at) {
    if (!window_) return;
    SDL_WarpMouseInWindow(window_, native_.ToPixels(at.x - view_.left),
                          native_.ToPixels(at.y - view_.top));
}

void SdlDisplay::ConfinePointer(const RECT* area) {
    if (!window_) return;
    SDL_Rect inside =
        area ? ToSdl(native_.ToPixels(Moved(*area, -view_.left, -view_.top))) : SDL_Rect{};
    SDL_SetWindowMouseRect(window_, area ? &inside : nullptr);
}

std::u16string SdlDisplay::ClipboardText() {
    char* text = SDL_GetClipboardText();
    std::u16string result = FromNative(text ? text : "");
    SDL_free(text);
    return result;
}

void SdlDisplay::SetTextPlace(const RECT& place) {
    const SDL_Rect inWindow = ToSdl(native_.ToPixels(Moved(place, -view_.left, -view_.top)));
    SDL_SetTextInputRect(&inWindow);
}

void SdlDisplay::SetClipboardText(const std::u16string& text) {
    SDL_SetClipboardText(ToNative(text).c_str());
}

// SDL shares texts alone.
bool SdlDisplay::SetClipboardPicture(const std::string& png) {
    return OfferPicture(png);
}

// Of a window whose surface is so many pixels wide. On Wayland it changes with the screen.
double SdlDisplay::ShownScale(int width) const {
    int native = 0;
    SDL_GetWindowSize(window_, &native, nullptr);
    return native > 0 ? native_.Factor() * width / native : scale_.Factor();
}

void SdlDisplay::Present(const PixelSurface& screen, const Region& changed) {
    SDL_Surface* surface = window_ ? SDL_GetWindowSurface(window_) : nullptr;
    if (!surface) return;
    const RECT view = scale_.ToPixels(view_);
    const double shown = ShownScale(surface->w);
    if (shown != scale_.Factor()) {
        const RECT rows =
            ShowScaled(screen, view, changed.Bounds(), shown / scale_.Factor(), *surface);
        const SDL_Rect updated = ToSdl(rows);
        SDL_UpdateWindowSurfaceRects(window_, &updated, 1);
        return;
    }
    RECT limit = Intersection(view, {0, 0, screen.Width(), screen.Height()});
    limit.right = std::min<LONG>(limit.right, view.left + surface->w);
    limit.bottom = std::min<LONG>(limit.bottom, view.top + surface->h);
    std::vector<SDL_Rect> updated;
    for (const RECT& rectangle : changed.Rectangles()) {
        RECT part = Intersection(rectangle, limit);
        if (IsEmpty(part)) continue;
        SDL_Rect target = ToSdl(Moved(part, -view.left, -view.top));
        SDL_ConvertPixels(target.w, target.h, SDL_PIXELFORMAT_ARGB8888,
                          screen.Row(part.top) + part.left, screen.Width() * 4,
                          surface->format->format,
                          static_cast<char*>(surface->pixels) + target.y * surface->pitch +
                              target.x * surface->format->BytesPerPixel,
                          surface->pitch);
        updated.push_back(target);
    }
    if (!updated.empty())
        SDL_UpdateWindowSurfaceRects(window_, updated.data(), static_cast<int>(updated.size()));
}

void SdlDisplay::Wait(int milliseconds) {
    if (!events_.empty()) return;
    milliseconds < 0 ? SDL_WaitEvent(nullptr) : SDL_WaitEventTimeout(nullptr, milliseconds);
}

void SdlDisplay::Wake() {
    SDL_Event event{};
    event.type = SDL_USEREVENT;
    SDL_PushEvent(&event);
}

bool SdlDisplay::NextEvent(InputEvent& event) {
    SDL_Event native;
    while (events_.empty() && SDL_PollEvent(&native))
        Translate(native);
    if (events_.empty()) return false;
    event = events_.front();
    events_.pop_front();
    return true;
}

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
        SDL_free(event.drop.file);
    }
}

// The small steps of touchpads add up to lines.
void SdlDisplay::TranslateWheel(const SDL_Event& event, float notches, bool isSideways) {
    constexpr int kLine = WHEEL_DELTA / 3;
    float& rest = wheelRest_[isSideways];
    if (rest * notches < 0) rest = 0; // the other way now
    rest += notches * WHEEL_DELTA;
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

void SdlDisplay::TranslateKey(const SDL_Event& event) {
    const SDL_Keysym& pressed = event.key.keysym;
    const KeyboardKey* place = KeyOfScancode(pressed.scancode);
    if (!place) return;
    if (event.type == SDL_KEYDOWN && pressed.mod & KMOD_GUI) { // the desktop's own shortcuts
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
    if (event.type != SDL_KEYDOWN ||
        SDL_PeepEvents(&next, 1, SDL_PEEKEVENT, SDL_FIRSTEVENT, SDL_LASTEVENT) != 1 ||
        next.type != SDL_TEXTINPUT)
        return;
    SDL_PeepEvents(&next, 1, SDL_GETEVENT, SDL_TEXTINPUT, SDL_TEXTINPUT);
    key.text = FromNative(next.text.text);
    // Alt leaves the character as it is; AltGr makes it another one.
    bool isOther = !key.text.empty() && LowerCase(key.text[0]) != pressed.sym;
    key.isAltGr = (pressed.mod & KMOD_RALT) && isOther;
}

} // namespace platform
