/*
 * Draws a percussion stave with noteheads for the sounds of its pitch map and reports clicks on
 * them. Painting works in score units, with y counted upwards from the middle, and rebuilds
 * areas_, the heads' rectangles in pixels, which OnMouseDown searches. Selecting a sound or
 * changing the stave type asks for a new paint. The stave type is held by pointer, so it must live
 * as long as the control uses it.
 */
#include "dialogs/sounds/percussion_stave_control.h"

#include "graphics/memory_surface.h"
#include "gui/surfaces/window_paint_surface.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/note_style.h"
#include "score/housestyle/pen_style.h"
#include "score/housestyle/stave_type.h"
#include "score/music.h"
#include "score/painting/music_painter.h"
#include "score/staves/stave_units.h"

#include <algorithm>

namespace {

constexpr int kScale = 3;        // units of the score to a pixel
constexpr int kStep = 16;        // from place to place
constexpr int kBottomLine = 2;   // its place
constexpr int kLedgerReach = 16; // beyond the head
constexpr Colour kSelectedColour = 0xE01C1C;

} // namespace

PercussionStaveControl::PercussionStaveControl(EventWindow* dialog, int id, const StaveType& type,
                                               Music& music,
                                               PercussionStaveControlCallback& callback)
    : OwnerDrawControl(dialog, id), type_(&type), music_(music),
      painter_(std::make_unique<MusicPainter>(PartSelection(), PaintsHiddenObjects)),
      callback_(callback) {
    painter_->AttachMusic(&music);
    SetDrawingEnabled(true);
}

PercussionStaveControl::~PercussionStaveControl() {
    painter_->AttachMusic(nullptr);
}

// The old areas point to sounds of the former type, so they go at once; a click before the next
// paint then hits nothing.
void PercussionStaveControl::SetStaveType(const StaveType& type) {
    type_ = &type;
    areas_.clear();
    Invalidate();
}

void PercussionStaveControl::SelectSound(const DrumKitSound* sound) {
    selected_ = sound;
    Invalidate();
}

// Made ready in memory, so that it does not flicker.
void PercussionStaveControl::OnPaint(WindowPaintSurface& surface) {
    const RECT client = GetClientRectangle();
    const int width = client.right;
    height_ = client.bottom;
    areas_.clear();
    if (width <= 0 || height_ <= 0) return;
    MemorySurface picture(surface, width, height_);
    picture.FillRect(client, GuiColors::White);
    // A type without a pitch map leaves the picture white, as the drawing methods below rely on
    // the map.
    if (type_->GetPitchMap()) {
        painter_->SetSurface(&picture);
        painter_->SetViewport(width, height_, width * kScale, height_ * kScale);
        painter_->SetYOrigin(height_ * kScale / 2, 0);
        DrawLines(width * kScale);
        DrawSounds(width * kScale);
        painter_->ClearYOrigin();
        // The picture ends with this call, so the painter must not keep it.
        painter_->SetSurface(nullptr);
    }
    surface.CopyFrom(client, picture, POINT{0, 0});
}

int PercussionStaveControl::HeightOf(int position) const {
    return kStep * (position - type_->GetPitchMap()->GetCentralPosIndex());
}

void PercussionStaveControl::DrawLines(int width) {
    const int centre = type_->GetPitchMap()->GetCentralPosIndex();
    const int spacing = type_->StaveLineSeparation;
    const PenStyle* const pen = music_.GetHouseStyle().PenStyles().Find(StyleIds::PenStave);
    // With a spacing of 32 and centre 6 the lowest line is at -32 * 4 / 2 = -64, just where
    // HeightOf puts place 2.
    const int bottom = -spacing * (centre - kBottomLine) / 2;
    for (int line = 0; line < type_->StaveLines; ++line) {
        const int y = bottom + line * spacing;
        painter_->DrawStyledLine({}, pen, {0, y}, {width - 1, y});
    }
}

// Those of one place stand side by side.
void PercussionStaveControl::DrawSounds(int width) {
    const PitchMap& sounds = *type_->GetPitchMap();
    for (int position = 0; position < sounds.Count(); ++position) {
        const int count = static_cast<int>(sounds.At(position).size());
        int place = 0;
        for (const DrumKitSound& sound : sounds.At(position)) {
            const Symbol* const symbol =
                music_.GetHouseStyle().GetNoteStyle(sound.NoteHead).GetNotehead(NoteStyle::Black);
            // Two sounds at a width of 900 stand at 300 and 600. The place is counted before a
            // missing symbol is skipped, which leaves a gap instead of moving the sounds after it.
            const int x = ++place * width / (count + 1);
            if (!symbol) continue;
            // Odd places move left by a head's width, as neighbouring places are just 16 units
            // apart and their heads could overlap.
            const int shift = position % 2 ? painter_->GetSymbolWidth(*symbol) : 0;
            DrawHead({sound, *symbol, position, x - shift});
        }
    }
}

void PercussionStaveControl::DrawHead(const Head& head) {
    if (type_->StaveLineSeparation == kSpace) DrawLedgerLines(head);
    // The ledger lines are drawn by now and keep their colour. The forced one is cleared after the
    // head, so that later heads don't take it on.
    if (&head.sound == selected_) painter_->ForceColour(kSelectedColour);
    painter_->DrawSymbol({}, head.symbol, {head.x, HeightOf(head.position)});
    painter_->ClearForcedColour();
    AddClickArea(head);
}

void PercussionStaveControl::DrawLedgerLines(const Head& head) {
    const PenStyle* const pen = music_.GetHouseStyle().PenStyles().Find(StyleIds::PenStave);
    const int left = head.x + painter_->GetSymbolLeft(head.symbol) - kLedgerReach;
    const int right = head.x + painter_->GetSymbolRight(head.symbol) + kLedgerReach;
    const auto draw = [&](int position) {
        const int y = HeightOf(position);
        painter_->DrawStyledLine({}, pen, {left, y}, {right, y});
    };
    // Five lines put the top one at place 2 + 2 * 4 = 10. A head at 13 gets a line at 12, one at
    // 14 gets lines at 12 and 14. Below the stave only place 0 has one.
    const int topLine = kBottomLine + 2 * (type_->StaveLines - 1);
    if (head.position == 0) draw(0);
    for (int position = topLine + 2; position <= head.position; position += 2)
        draw(position);
}

void PercussionStaveControl::AddClickArea(const Head& head) {
    const int left = head.x + painter_->GetSymbolLeft(head.symbol);
    const int right = head.x + painter_->GetSymbolRight(head.symbol);
    const int reach = painter_->GetSymbolTop(head.symbol);
    const int middle = height_ * kScale / 2 + HeightOf(head.position);
    // Pixel rows count downwards, so the top of the head, with the larger y, gives the smaller
    // row.
    const auto row = [&](int y) { return height_ - y / kScale; };
    areas_.push_back({{left / kScale, row(middle + reach), right / kScale, row(middle - reach)},
                      &head.sound,
                      head.position});
}

void PercussionStaveControl::OnMouseDown(int, KeyCode, int x, int y) {
    const auto hit = std::ranges::find_if(areas_, [&](const ClickArea& area) {
        return x >= area.place.left && x <= area.place.right && y >= area.place.top &&
               y <= area.place.bottom;
    });
    const bool isHit = hit != areas_.end();
    // A miss is reported too, with no sound and place 0. Where areas overlap, the head drawn first
    // wins.
    callback_.PercussionStaveClicked(isHit ? hit->sound : nullptr, isHit ? hit->position : 0, y);
}
