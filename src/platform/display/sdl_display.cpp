/*
 * Shows the program's picture in a native window and keeps that window's place, size and state in
 * step with the desktop. At first ShowOnly opens a borderless window around the part that matters;
 * Show replaces it by the decorated frame, and from then on ShowOnly does nothing. Inside, sizes
 * are in units: scale_ turns them into pixels of the picture, native_ into coordinates of the
 * window. Whatever changes the frame's size ends in FollowNativeSize, which reads back what the
 * desktop really granted and queues a Resize event.
 */
#include "platform/display/sdl_display.h"

#include "platform/base/native_text.h"
#include "platform/display/desktop_scale.h"
#include "platform/display/display_watch.h"
#include "platform/display/picture_offer.h"
#include "platform/gdi/picture_scaler.h"
#include "platform/gdi/pixel_surface.h"
#include "platform/rectangles.h"
#include "platform/window.h"
#include "platform/window/cursor_object.h"

#include <SDL.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <string_view>

namespace platform {
namespace {

constexpr SIZE kSmallest{640, 400}; // units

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
    // Events are pumped because SDL learns of the window manager's answer only through them. After
    // 300 ms the caller goes on with whatever is there, so it must not count on the condition.
    while (!hasCome() && SDL_GetTicks() < end) {
        SDL_Delay(5);
        SDL_PumpEvents();
    }
}

std::vector<RECT> UsableScreens() {
    std::vector<RECT> screens;
    for (int i = 0; i < SDL_GetNumVideoDisplays(); i++) {
        SDL_Rect usable{};
        // SDL returns 0 on success; a screen that gives no bounds is left out.
        if (!SDL_GetDisplayUsableBounds(i, &usable)) screens.push_back(FromSdl(usable));
    }
    // The list is never empty, which ScreenArea relies on when it takes the first.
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
    // When no window can be had with OpenGL, a second one is tried without it. Elsewhere than on
    // Wayland nothing differs, so a failure is final.
    return window || !drawing ? window
                              : SDL_CreateWindow(name.c_str(), at.x, at.y, size.cx, size.cy, flags);
}

bool IsSet(const char* variable) {
    const char* value = std::getenv(variable);
    return value && *value;
}

bool MayHaveDesktop() {
    // XDG_RUNTIME_DIR counts because a Wayland socket with the default name is found there even
    // without WAYLAND_DISPLAY. A variable that is set but empty does not count.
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
    // Rounded outwards, so that rows touched only in part are drawn too: at factor 1.5, changed
    // rows 11 to 13 reach from 16.5 to 19.5 and give rows 16 to 20, the last one excluded.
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
    // SDL can succeed with a driver that has no screen. That counts as no desktop, unless the user
    // named a driver in the environment.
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

// No window is made yet, only its future place: on a usable area of 1920 by 1040 at the origin it
// is 1840 by 920 at 40, 40. Too small an area gives the smallest size instead, even if it then
// reaches beyond the screen.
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
    // Without a believable resolution 96 dots per inch are assumed: 1920 pixels are then 508 mm.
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
    // One screen alone must show at least 100 by 100 of it; parts on two screens are not added up.
    // A top edge more than 100 above the screen fails however much is seen below.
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
    // A window of the same kind is only resized and keeps its place.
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
        // The native window is replaced here, so a pointer to the old one must not be kept
        // anywhere.
        if (window_) SDL_DestroyWindow(window_);
        constexpr auto kCentred = static_cast<LONG>(SDL_WINDOWPOS_CENTERED);
        window_ = CreateNativeWindow(
            title_, isFrame ? POINT{normal_.left, normal_.top} : POINT{kCentred, kCentred},
            {width, height}, isFrame ? SDL_WINDOW_RESIZABLE : SDL_WINDOW_BORDERLESS);
        // MeasureDecoration needs the borders, which are known only after the window manager has
        // decorated the window.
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
    // The window is put where its decorated corner was wanted, then asked where it is: wanted at
    // 40, 40 and found at 45, 65 means decorations of 5 and 25. Distances below 0 or above 100 are
    // taken for a move by the window manager and ignored.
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
    // The frame shows the whole desktop inside, so parts matter only before it is there.
    if (isWhole || showsFrame_) return;
    if (window_ && Same(area, view_)) return;
    if (IsEmpty(area)) {
        if (window_) SDL_HideWindow(window_);
        // Emptied, so that the same area asked for again differs from it and brings the window
        // back.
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
    // A maximised, minimised or grown window leaves normal_ alone, as that is the size and place
    // to come back to.
    if (State() == DisplayState::Normal && !isGrown_) {
        int x = 0, y = 0;
        SDL_GetWindowPosition(window_, &x, &y);
        // SDL gives the corner inside the decorations, so they are taken off: 45, 65 with
        // decorations of 5 and 25 is kept as 40, 40. Otherwise a place that is saved and restored
        // would creep each time.
        normal_ = Moved({0, 0, width, height}, x - decoration_.x, y - decoration_.y);
    }
    Add(InputEvent::Kind::Resize);
}

void SdlDisplay::MoveNative(POINT corner, SIZE size) {
    const RECT borders = Borders();
    SDL_SetWindowSize(window_, size.cx, size.cy);
    // The corner is that of the decorated window, but SDL places the part inside.
    SDL_SetWindowPosition(window_, corner.x + borders.left, corner.y + borders.top);
}

void SdlDisplay::Place(const RECT& place) {
    const RECT screen = ScreenArea();
    const SIZE smallest = native_.ToPixels(kSmallest);
    // The upper limit is never below the smallest size, since std::clamp needs its limits in order
    // even on a tiny screen.
    const SIZE size{
        std::clamp<LONG>(Width(place), smallest.cx, std::max<LONG>(Width(screen), smallest.cx)),
        std::clamp<LONG>(Height(place), smallest.cy, std::max<LONG>(Height(screen), smallest.cy))};
    // One that was larger than this screen begins in its corner.
    const bool isCut = Width(place) > Width(screen) || Height(place) > Height(screen);
    const POINT corner = isCut ? POINT{screen.left, screen.top} : POINT{place.left, place.top};
    normal_ = Moved({0, 0, size.cx, size.cy}, corner.x, corner.y);
    if (window_ && showsFrame_) return MoveNative(corner, size);
    // Without a frame there is no native size to follow, so the wanted one counts at once.
    size_ = ToUnits(size);
    Add(InputEvent::Kind::Resize);
}

// Grows the frame for a dialog and, when called later with a size that fits normal_, gives it back
// its own size and place. It never gets smaller than normal_, and what is asked for is cut to the
// screen less the decorations.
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
    // Set before FollowNativeSize also on the way back, so that the passing size does not
    // overwrite normal_.
    isGrown_ = true; // until it has its own size back
    const int right = screen.right - borders.left - borders.right - size.cx;
    const int bottom = screen.bottom - borders.top - borders.bottom - size.cy;
    // Moved left or up only as far as needed: a window at 1200 that grows to 1000 wide on a screen
    // ending at 1920, without borders, goes to 920.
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
        // The state alone is not enough, as it can be reported before the new size.
        return State() == state && (now.cx != before.cx || now.cy != before.cy);
    });
    FollowNativeSize();
}

void SdlDisplay::SetState(DisplayState state) {
    if (!window_ || state == State()) return;
    // Nothing is placed in a minimised window, so its size is not awaited.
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
    // Kept for windows that are made later, as MakeWindow may replace this one.
    title_ = title;
    if (window_) SDL_SetWindowTitle(window_, ToNative(title).c_str());
}

void SdlDisplay::SetIcon(const CursorObject& icon) {
    if (!window_ || icon.pixels.empty()) return;
    SDL_Surface* picture = MakeSdlPicture(icon, PixelScale());
    SDL_SetWindowIcon(window_, picture);
    SDL_FreeSurface(picture);
}

void SdlDisplay::MovePointer(POINT at) {
    if (!window_) return;
    // From the desktop inside to the window: with the view's corner at 100, 50 and a native factor
    // of 1.5, the point 120, 60 becomes 30, 15.
    SDL_WarpMouseInWindow(window_, native_.ToPixels(at.x - view_.left),
                          native_.ToPixels(at.y - view_.top));
}

void SdlDisplay::ConfinePointer(const RECT* area) {
    if (!window_) return;
    SDL_Rect inside =
        area ? ToSdl(native_.ToPixels(Moved(*area, -view_.left, -view_.top))) : SDL_Rect{};
    // Null sets the pointer free again.
    SDL_SetWindowMouseRect(window_, area ? &inside : nullptr);
}

std::u16string SdlDisplay::ClipboardText() {
    char* text = SDL_GetClipboardText();
    std::u16string result = FromNative(text ? text : "");
    // The text belongs to the caller and must go back through SDL's own function.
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
    // With a native factor of 1, a window 1000 wide whose surface has 2000 pixels is shown at 2. A
    // window without width falls back to the picture's own scale.
    return native > 0 ? native_.Factor() * width / native : scale_.Factor();
}

void SdlDisplay::Present(const PixelSurface& screen, const Region& changed) {
    SDL_Surface* surface = window_ ? SDL_GetWindowSurface(window_) : nullptr;
    if (!surface) return;
    const RECT view = scale_.ToPixels(view_);
    const double shown = ShownScale(surface->w);
    // The picture is drawn at scale_; on a screen with another one it is stretched, by 2 / 1.5 for
    // a picture at 1.5 shown at 2. Then whole rows around all changes are redrawn, not each
    // rectangle.
    if (shown != scale_.Factor()) {
        const RECT rows =
            ShowScaled(screen, view, changed.Bounds(), shown / scale_.Factor(), *surface);
        const SDL_Rect updated = ToSdl(rows);
        SDL_UpdateWindowSurfaceRects(window_, &updated, 1);
        return;
    }
    // Cut to the view, the picture and the surface, because the conversion below reads and writes
    // plain memory without looking at any border.
    RECT limit = Intersection(view, {0, 0, screen.Width(), screen.Height()});
    limit.right = std::min<LONG>(limit.right, view.left + surface->w);
    limit.bottom = std::min<LONG>(limit.bottom, view.top + surface->h);
    std::vector<SDL_Rect> updated;
    for (const RECT& rectangle : changed.Rectangles()) {
        RECT part = Intersection(rectangle, limit);
        if (IsEmpty(part)) continue;
        // The view's corner is the surface's origin: with a view from 100, 50, a part at 120, 60
        // is drawn at 20, 10.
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

} // namespace platform
