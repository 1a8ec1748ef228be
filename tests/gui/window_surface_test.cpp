/*
 * Checks painting by reading pixels back. UpdateWindow calls PaintBlue before it returns; that
 * fills the window through a WindowPaintSurface and leaves the paint box and the region's bounds
 * in the global painted, which the test then compares. The image list is drawn between memory
 * surfaces and needs no window.
 */
#include "graphics/memory_surface.h"
#include "gui/surfaces/image_list.h"
#include "gui/surfaces/window_paint_surface.h"
#include "gui/surfaces/window_surface.h"
#include "platform/gdi.h"
#include "platform/messages.h"

#include <gtest/gtest.h>

#include <optional>

namespace {

struct Painted {
    RECT box;
    RECT region;
};
std::optional<Painted> painted;

LRESULT PaintBlue(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message != WM_PAINT) return DefWindowProc(window, message, wParam, lParam);
    WindowPaintSurface surface(window);
    painted = Painted{surface.GetPaintRect(), surface.GetRegion().GetBounds()};
    // Far larger than the 100 by 80 window, so that clipping alone limits the fill. Colours are
    // written 0xRRGGBB: 0x0000FF is read back as RGB(0, 0, 255).
    surface.FillRect(RECT{0, 0, 1000, 1000}, 0x0000FF);
    return 0;
}

HWND OpenWindow() {
    WNDCLASS kind{};
    kind.lpfnWndProc = PaintBlue;
    kind.lpszClassName = u"WindowSurfaceTest";
    RegisterClass(&kind);
    return CreateWindowEx(0, u"WindowSurfaceTest", u"", WS_POPUP | WS_VISIBLE, 10, 10, 100, 80,
                          nullptr, nullptr, nullptr, nullptr);
}

} // namespace

TEST(WindowSurface, PaintsOnlyWhatTheWindowNeeds) {
    const HWND window = OpenWindow();
    ASSERT_TRUE(window);
    UpdateWindow(window);
    WindowSurface direct(window);
    EXPECT_EQ(GetPixel(direct.GetDC(), 50, 40), RGB(0, 0, 255));

    direct.FillRect(RECT{0, 0, 100, 80}, 0xFF0000);
    EXPECT_EQ(GetPixel(direct.GetDC(), 50, 40), RGB(255, 0, 0));
    const RECT part{20, 20, 40, 30};
    InvalidateRect(window, &part, FALSE);
    // Emptied first, or the values of the earlier paint would pass for new ones.
    painted.reset();
    UpdateWindow(window);
    ASSERT_TRUE(painted);
    EXPECT_EQ(painted->box.right, 40);
    EXPECT_EQ(painted->region.bottom, 30);
    // (25, 25) lies in the invalid part and turns blue; (50, 40) lies outside and keeps the red.
    EXPECT_EQ(GetPixel(direct.GetDC(), 25, 25), RGB(0, 0, 255));
    EXPECT_EQ(GetPixel(direct.GetDC(), 50, 40), RGB(255, 0, 0));
    DestroyWindow(window);
}

TEST(ImageList, DrawsPicturesWithoutTheirBackground) {
    MemorySurface strip(32, 16);
    strip.FillRect(RECT{0, 0, 32, 16}, 0xFF00FF);
    // Within the second picture this square runs from 4 to 12, so (6, 6) is drawn and (1, 1) is
    // masked background.
    strip.FillRect(RECT{20, 4, 28, 12}, 0x008000);
    ImageList images(16, 16);
    EXPECT_EQ(images.AddMasked(strip.GetBitmap(), 0xFF00FF), 1);
    EXPECT_EQ(images.AddMasked(GuiBitmap(), 0xFF00FF), 1);
    EXPECT_EQ(images.GetImageWidth(), 16);

    MemorySurface target(16, 16);
    target.FillRect(RECT{0, 0, 16, 16}, 0xFFFFFF);
    EXPECT_TRUE(images.Draw(target, 1, 0, 0));
    EXPECT_EQ(GetPixel(target.GetDC(), 6, 6), RGB(0, 128, 0));
    EXPECT_EQ(GetPixel(target.GetDC(), 1, 1), RGB(255, 255, 255));
}
