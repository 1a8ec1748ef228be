/*
 * Puts a RadarControl into a tool window and keeps the two in step. News of the view goes down to
 * the control, which works out how many pages it shows and so how wide it is; that width comes
 * back through SizeChanged, and the client area is fitted round it. While the window is hidden,
 * moves of the view are not passed on, so Show makes up for them.
 */
#include "toolwindows/radar.h"

#include "commands/command.h"
#include "core/resources/res_id.h"
#include "gui/screen.h"
#include "gui/surfaces/window_paint_surface.h"
#include "platform/window.h"
#include "texts/commands.h"
#include "view/score_view.h"

namespace {

constexpr int kControlId = 1;
constexpr int kMargin = 2; // pixels
constexpr SIZE kFirstSize{200 + 2 * kMargin, RadarControl::kHeight + 2 * kMargin};

} // namespace

Radar::Radar(ToolWindowHost& host)
    : VellomarToolWindow(host, {.command = Command::Navigator,
                                .settingsName = u"Radar",
                                .size = kFirstSize,
                                .horizontal = WindowAnchors::Left,
                                .vertical = WindowAnchors::Bottom,
                                .isShown = true}),
      control_(this, *this, kControlId) {
    SetText(ResId(Texts::Navigator).GetString());
    control_.SetPosition(kMargin, kMargin);
    SetClientSize(kFirstSize.cx, kFirstSize.cy);
}

void Radar::Show() {
    VellomarToolWindow::Show();
    control_.OnViewMoved();
}

void Radar::ActiveViewChanged(ScoreView* view) {
    control_.SetView(view);
    VellomarToolWindow::ActiveViewChanged(view);
}

void Radar::ViewChanged(ScoreView& view, const EditContext* edit) {
    // Edits are left out, since the control hears of changed pages from the score itself.
    if (!edit && &view == GetView() && IsVisible()) control_.OnViewMoved();
}

void Radar::SizeChanged(int width, int height) {
    SetClientSize(width + 2 * kMargin, height + 2 * kMargin);
}

void Radar::OnPaint(WindowPaintSurface& surface) {
    surface.FillRect(GetClientRectangle(), GetSystemColour(COLOR_BTNFACE));
    // A sunken frame round the pages.
    const LONG start = kMargin - 1;
    // The first pixels beyond the control, so the light lines run just outside it and one pixel of
    // face colour is left around the frame.
    const LONG right = control_.GetWidth() + kMargin, bottom = control_.GetHeight() + kMargin;
    const GuiColor dark = GetSystemColour(COLOR_BTNSHADOW);
    const GuiColor light = GetSystemColour(COLOR_BTNHIGHLIGHT);
    surface.FillRect(RECT{start, start, right, start + 1}, dark);
    surface.FillRect(RECT{start, start, start + 1, bottom}, dark);
    surface.FillRect(RECT{start, bottom, right, bottom + 1}, light);
    surface.FillRect(RECT{right, start, right + 1, bottom + 1}, light);
}
