/*
 * Makes and drops windows, surfaces, fonts and pens in many rounds and then compares the counts of
 * living objects with those from before. For windows the place that a new one gets serves as the
 * count.
 */
#include "graphics/gui_font.h"
#include "graphics/gui_pen.h"
#include "graphics/memory_surface.h"
#include "gui/application/gui_framework.h"
#include "gui/custom_control.h"
#include "gui/gui_popup_window.h"
#include "gui/surfaces/window_surface.h"
#include "platform/gdi/object.h"
#include "platform/window.h"

#include <gtest/gtest.h>

namespace {

constexpr int kRounds = 10000;

// Handles hold the place in the table of windows, which grows only when none is free.
uintptr_t PlaceOfNewWindow() {
    // The window goes when the function returns and frees its place, so without a leak the next
    // call gets the same one.
    const GuiPopupWindow window(String(), 0, 0, 10, 10, 0);
    return reinterpret_cast<uintptr_t>(window.GetHandle()) & 0xFFFF;
}

} // namespace

TEST(LiveObjects, AreAsManyAsBeforeAfterThousandsCameAndWent) {
    StartGuiFramework();
    GuiPopupWindow parent(String(u"Parent"), 0, 0, 50, 50, 0);
    // Taken while the parent is alive, as it still is at the second look.
    const uintptr_t place = PlaceOfNewWindow();
    const int objects = platform::GdiObject::LiveCount();
    const int fonts = GuiFont::LiveCount();
    for (int i = 0; i < kRounds; ++i) {
        // What is made in a round goes at its end in reverse order, so the surface goes before the
        // control whose handle it uses.
        const CustomControl control(&parent, String(u"Control"), i + 1, 0, 0, 20, 20);
        WindowSurface surface(control.GetHandle());
        const MemorySurface picture(surface, 4, 4);
        FontSpec spec;
        spec.faceName = u"Arial";
        spec.size = 10 + i % 50;
        const GuiFont font(spec);
        surface.DrawLine(MakePen(0x102030, 1 + i % 3), 0, 0, 9, 9);
        if (i % 10 == 0) surface.DrawString(2, 12, u"a", font, 0x102030);
    }
    EXPECT_EQ(PlaceOfNewWindow(), place);
    EXPECT_EQ(platform::GdiObject::LiveCount(), objects);
    EXPECT_EQ(GuiFont::LiveCount(), fonts);
}
