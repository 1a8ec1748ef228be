/*
 * Draws the surfaces of the top-level windows into one screen surface and hands the changed part
 * to the display. Damage comes from DamageScreen and from the windows' own surfaces, and is
 * gathered in unscaled screen coordinates. PresentDamage cuts it to the display, converts it to
 * pixels and calls Compose, which walks down from the topmost window and paints on the way back
 * up. The damage region, the screen surface and the time of the last presentation are shared by
 * these functions.
 */
#include "platform/window/compositor.h"

#include "platform/display/display.h"
#include "platform/gdi/pixel_surface.h"
#include "platform/rectangles.h"
#include "platform/time.h"
#include "platform/window.h"
#include "platform/window/window_class.h"
#include "platform/window/window_tree.h"

#include <cmath>
#include <cstring>

namespace platform {
namespace {

constexpr int kShadowWidth = 8;
constexpr int kShadowDrop = 2; // the light comes from above
constexpr int kShadowStrength = 56;
constexpr uint32_t kBackdrop = 0xFF8C8C8C;
constexpr uint32_t kOpaque = 0xFF000000;

Region& Damage() {
    // Never deleted, so it stays usable while other static objects are destroyed at exit.
    static auto* damage = new Region;
    return *damage;
}

PixelSurface& Screen() {
    static auto* screen = new PixelSurface;
    return *screen;
}

// WS_CAPTION consists of two bits, one of them WS_BORDER, so the whole mask is compared: a border
// alone casts no shadow.
bool CastsShadow(const WindowNode& window) {
    return !window.isHosted && window.alpha == 255 &&
           ((window.windowClass->style & CS_DROPSHADOW) ||
            (window.style & WS_CAPTION) == WS_CAPTION);
}

uint32_t Blend(uint32_t under, uint32_t over, int alpha) {
    // Red and blue are blended in one multiplication. The weights add up to 255, so blue reaches
    // at most 65025 and cannot carry into red. The shift divides by 256: white over white gives
    // 254.
    uint32_t redBlue = (under & 0xFF00FF) * (255 - alpha) + (over & 0xFF00FF) * alpha;
    uint32_t green = (under & 0x00FF00) * (255 - alpha) + (over & 0x00FF00) * alpha;
    return kOpaque | (redBlue >> 8 & 0xFF00FF) | (green >> 8 & 0x00FF00);
}

// How dark the shadow is at each distance from the window's edge, in pixels.
int ShadowAt(int dx, int dy) {
    double distance = std::sqrt(static_cast<double>(dx * dx + dy * dy)) / ScreenScale().Factor();
    // Falls off with the square: at scale 1 the strength is 56 at distance 0, 14 at distance 4 and
    // 0 from 8 on.
    double left = 1 - distance / kShadowWidth;
    return left <= 0 ? 0 : static_cast<int>(kShadowStrength * left * left);
}

// Frames and damage are in pixels from here on.
void DrawShadow(const RECT& frame, const Region& damaged) {
    RECT caster = Moved(frame, 0, ScreenScale().ToPixels(kShadowDrop));
    // At scale 1 a frame from y 100 to 200 has its caster at 102 to 202 and its ring at 94 to 210.
    // The frame itself is cut out, so the shadow never darkens its own window.
    Region ring(Inset(caster, -ScreenScale().ToPixels(kShadowWidth)));
    ring.Subtract(frame);
    ring.Intersect(damaged);
    for (const RECT& part : ring.Rectangles())
        for (int y = part.top; y < part.bottom; y++) {
            // Zero beside the caster. The bottom edge is exclusive, hence the + 1: the first row
            // below it is at distance 1, like the first row above the top.
            int dy = std::max({caster.top - y, y - caster.bottom + 1, 0});
            uint32_t* row = Screen().Row(y);
            for (int x = part.left; x < part.right; x++) {
                int dx = std::max({caster.left - x, x - caster.right + 1, 0});
                row[x] = Blend(row[x], 0, ShadowAt(dx, dy));
            }
        }
}

void CopySurface(const WindowNode& window, const RECT& frame, const Region& damaged) {
    const PixelSurface& from = *window.surface;
    Region shown(damaged);
    shown.Intersect(
        RECT{frame.left, frame.top, frame.left + from.Width(), frame.top + from.Height()});
    for (const RECT& part : shown.Rectangles())
        for (int y = part.top; y < part.bottom; y++) {
            // Shifted by the frame's left edge, so that the same screen x indexes both rows.
            const uint32_t* source = from.Row(y - frame.top) - frame.left;
            uint32_t* row = Screen().Row(y);
            if (window.alpha == 255)
                std::memcpy(row + part.left, source + part.left, Width(part) * sizeof(uint32_t));
            else
                for (int x = part.left; x < part.right; x++)
                    row[x] = Blend(row[x], source[x], window.alpha);
        }
}

bool IsComposed(const WindowNode& window) {
    return window.IsShown() && window.surface && !(window.style & WS_MINIMIZE && !window.isHosted);
}

// Each window is drawn only where no opaque one above hides it.
void Compose(const std::vector<WindowNode*>& windows, size_t index, const Region& damaged) {
    // Ends the descent as soon as opaque windows cover all that is damaged.
    if (damaged.IsEmpty()) return;
    if (index == windows.size()) {
        for (const RECT& part : damaged.Rectangles())
            for (int y = part.top; y < part.bottom; y++)
                std::fill(Screen().Row(y) + part.left, Screen().Row(y) + part.right, kBackdrop);
        return;
    }
    const WindowNode& window = *windows[index];
    if (!IsComposed(window)) return Compose(windows, index + 1, damaged);
    const RECT frame = ScreenScale().ToPixels(window.frame);
    Region below(damaged);
    if (window.alpha == 255) below.Subtract(frame);
    // What lies below must be finished first, since the shadow and a translucent surface are
    // blended with the pixels already there.
    Compose(windows, index + 1, below);
    if (CastsShadow(window)) DrawShadow(frame, damaged);
    CopySurface(window, frame, damaged);
}

void ShowWhatThereIs() {
    Region shown;
    for (const WindowNode* window : Desktop().children)
        if (IsComposed(*window)) shown.Union(window->frame);
    shown.Intersect(Desktop().frame);
    Display::Get().ShowOnly(shown.Bounds());
}

DWORD lastPresented = 0;

} // namespace

void DamageScreen(const RECT& frame) {
    // Grows by 10 on each side, which covers the shadow's reach at the bottom, width plus drop,
    // and more than covers the others.
    Damage().Union(Inset(frame, -kShadowWidth - kShadowDrop));
}

void PresentDamage() {
    lastPresented = timeGetTime();
    for (WindowNode* window : Desktop().children) {
        if (!window->surface) continue;
        // Damage is taken from hidden windows too but then dropped; when one appears, DamageScreen
        // covers its whole frame.
        Region drawn = window->surface->Scale().Covering(window->surface->TakeDamage());
        if (!IsComposed(*window)) continue;
        drawn.Offset(window->frame.left, window->frame.top);
        Damage().Union(drawn);
    }
    ShowWhatThereIs();
    SIZE size = Display::Get().Size();
    const SIZE pixels = ScreenScale().ToPixels(size);
    // After a change of size or scale the old picture is of no use, so everything is composed
    // anew.
    if (Screen().Width() != pixels.cx || Screen().Height() != pixels.cy) {
        Screen().SetScale(ScreenScale());
        Screen().Resize(pixels.cx, pixels.cy);
        Damage().Union(RECT{0, 0, size.cx, size.cy});
    }
    // Keeps Compose inside the screen surface, as windows and shadows may reach past its edges.
    Damage().Intersect(RECT{0, 0, size.cx, size.cy});
    if (Damage().IsEmpty()) return;
    const Region damaged = ScreenScale().ToPixels(Damage());
    Compose(Desktop().children, 0, damaged);
    Display::Get().Present(Screen(), damaged);
    Damage().Clear();
}

void PresentDamageInTime() {
    constexpr DWORD kPictureTime = 16;
    // The unsigned difference stays right when the clock wraps: from 0xFFFFFFF8 to 8 is 16.
    if (timeGetTime() - lastPresented >= kPictureTime) PresentDamage();
}

const PixelSurface& ScreenPixels() {
    // Presents first, so that the pixels include damage still waiting.
    PresentDamage();
    return Screen();
}

} // namespace platform
