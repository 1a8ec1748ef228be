/*
 * Shows the strings of a tablature stave as labelled lines and lets a click select one. Painting
 * and hit testing share GetBottom and kStringHeight, so they must change together. String 0 is the
 * lowest, and numbers rise upwards while pixels run downwards. SelectString only repaints; the
 * callback hears of clicks alone.
 */
#include "dialogs/controls/tabbed_stave_control.h"

#include "graphics/gui_font.h"
#include "graphics/memory_surface.h"
#include "gui/surfaces/window_paint_surface.h"
#include "score/housestyle/stave_type.h"
#include "score/notes/note.h"

#include <algorithm>

namespace {

constexpr int kStringHeight = 11; // pixels from one to the next
constexpr int kMargin = 3;
constexpr int kBaseline = 4; // of a name, below the middle of its letters
constexpr GuiColor kSelectedColour(0xE01C1C);

} // namespace

TabbedStaveControl::TabbedStaveControl(EventWindow* dialog, int id, const StaveType& type,
                                       TabbedStaveControlCallback* callback)
    : OwnerDrawControl(dialog, id), type_(&type), callback_(callback) {
    SetDrawingEnabled(true);
}

void TabbedStaveControl::SetStaveType(const StaveType& type) {
    type_ = &type;
    Invalidate();
}

void TabbedStaveControl::SelectString(int string) {
    selected_ = string;
    Invalidate();
}

int TabbedStaveControl::GetStringCount() const {
    const StaveType::Tuning* const tuning = type_->GetTuning();
    // A stave type without a tuning counts as having no strings, so the loop in OnPaint never
    // reaches the null pointer.
    return tuning ? static_cast<int>(tuning->size()) : 0;
}

int TabbedStaveControl::GetBottom() const {
    // Centres the block of strings: six strings in 100 pixels give (100 + 66) / 2 = 83, so they
    // take up 17 to 83.
    return (GetClientRectangle().bottom + GetStringCount() * kStringHeight) / 2;
}

void TabbedStaveControl::OnPaint(WindowPaintSurface& surface) {
    const RECT client = GetClientRectangle();
    if (client.right <= 0 || client.bottom <= 0) return;
    // Drawn in memory and copied in one go, so the cleared background never flickers on the
    // screen.
    MemorySurface picture(surface, client.right, client.bottom);
    picture.FillRect(client, GuiColors::White);
    const GuiFont font(GetFont());
    // Every line starts behind the same width, three letters wide, however short its own name is.
    const int labelWidth = font.MeasureStringWidth(picture, u"XXX"_s);
    for (int string = 0; string < GetStringCount(); ++string) {
        // With the bottom at 83, string 0 lies at 78 and string 1 at 67.
        const int middle = GetBottom() - string * kStringHeight - kStringHeight / 2;
        const GuiColor colour = string == selected_ ? kSelectedColour : GuiColors::Black;
        const String name = Note::FromPitch((*type_->GetTuning())[string]).PitchText(true);
        picture.DrawString(kMargin, middle + kBaseline, name, font, colour);
        picture.DrawLine(MakePen(colour, 1), labelWidth + 2 * kMargin, middle, client.right,
                         middle);
    }
    surface.CopyFrom(client, picture, POINT{0, 0});
}

void TabbedStaveControl::OnMouseDown(int, KeyCode, int, int y) {
    const int above = GetBottom() - y;
    // Clicks below the lowest string select nothing. Without strings the limit below would be -1.
    if (above < 0 || GetStringCount() == 0) return;
    // Clicks above the top string count as that string. With the bottom at 83, a click at 60 gives
    // 23 / 11 = 2.
    SelectString(std::min(above / kStringHeight, GetStringCount() - 1));
    if (callback_) callback_->TabStringClicked(selected_);
}
