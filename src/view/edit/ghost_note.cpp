#include "view/edit/ghost_note.h"

#include "document/score.h"
#include "layout/page.h"
#include "score/bars/bar_spacing.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/note_style.h"
#include "score/music.h"
#include "score/note_properties.h"
#include "score/painting/music_painter.h"
#include "view/tools/tool.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int kHalfSpace = 16;
constexpr int kQuarterCode = 8;
constexpr Colour kShadowColour = 0x909090;

} // namespace

bool GhostNote::Set(std::optional<Shadow> shadow) {
    if (shadow == shadow_) return false;
    shadow_ = shadow;
    return true;
}

bool GhostNote::Clear() {
    return Set(std::nullopt);
}

bool GhostNote::Update(const Tool& tool, const ToolClick& click) {
    const bool isNote = tool.IsNoteInputTool() && !tool.GetSpec(NoteProperty::Rest).AsBool();
    const std::optional<FoundPlace> place = isNote ? tool.FindPlace(click) : std::nullopt;
    const System* const system = place ? click.page.FindSystemOfBar(place->bar) : nullptr;
    if (!system) return Clear();
    const Music& music = click.score.GetMusic();
    const StaveLayout* const stave = system->FindStaveLayout(music.GetStaveAt(place->stave));
    if (!stave) return Clear();
    const int steps = static_cast<int>(std::lround(static_cast<double>(place->dy) / kHalfSpace));
    const int x =
        music.GetScoreBar(place->bar).GetXForPosition(click.part.part, place->position, true);
    return Set(Shadow{click.pageIndex, x, stave->y + steps * kHalfSpace,
                      tool.GetSpec(NoteProperty::Notehead).AsInt(),
                      tool.GetSpec(NoteProperty::Duration).AsInt()});
}

void GhostNote::Draw(MusicPainter& painter, int pageIndex) const {
    if (!shadow_ || shadow_->page != pageIndex || !painter.GetMusic()) return;
    const NoteStyle& style = painter.GetMusic()->GetHouseStyle().GetNoteStyle(shadow_->noteStyle);
    const int slot = std::clamp(shadow_->durationCode - kQuarterCode, 0, NoteStyle::SlotCount - 1);
    const Symbol* const head = style.GetNotehead(slot);
    if (!head) return;
    painter.ForceColour(kShadowColour);
    painter.DrawSymbol(DrawRequest{nullptr, 0}, *head, {shadow_->x, shadow_->y});
    painter.ClearForcedColour();
}
