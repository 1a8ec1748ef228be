#include "view/edit/ghost_note.h"

#include "document/score.h"
#include "layout/page.h"
#include "score/bars/bar_spacing.h"
#include "score/engraving/engraving_styles.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/note_style.h"
#include "score/housestyle/stave_type.h"
#include "score/music.h"
#include "score/notes/duration.h"
#include "score/notes/note_properties.h"
#include "score/painting/music_painter.h"
#include "score/staves/stave.h"
#include "score/staves/stave_units.h"
#include "view/tools/tool.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int kSemibreveCode = 10;
constexpr int kBarRestBit = 2; // of the property Rest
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
    const std::optional<FoundPlace> place =
        tool.IsNoteInputTool() ? tool.FindPlace(click) : std::nullopt;
    const System* const system = place ? click.page.FindSystemOfBar(place->bar) : nullptr;
    if (!system) return Clear();
    const Music& music = click.score.GetMusic();
    const StaveLayout* const stave = system->FindStaveLayout(music.GetStaveAt(place->stave));
    if (!stave) return Clear();
    if (const int rest = tool.GetSpec(UserProperty::Rest).AsInt()) {
        const StaveType* const type =
            stave->stave->GetStaveTypeAt(place->bar, place->position, click.part);
        const bool isBarRest = rest & kBarRestBit;
        const int code = isBarRest ? kSemibreveCode : tool.GetSpec(UserProperty::Duration).AsInt();
        const int height = type ? type->RestOffset(code, StaveType::RestPlace::Ordinary) : 0;
        const BarSpacing& bar = music.GetScoreBar(place->bar);
        const int x = isBarRest ? (bar.GetXForPosition(click.part.part, kBarStart) +
                                   bar.GetXForPosition(click.part.part, bar.GetBarLength())) /
                                      2
                                : bar.GetXForPosition(click.part.part, place->position, true);
        return Set(
            Shadow{click.pageIndex, x, stave->y + height, isBarRest ? kBarRest : kRest, code});
    }
    const int steps = static_cast<int>(std::lround(static_cast<double>(place->dy) / kHalfSpace));
    const int x =
        music.GetScoreBar(place->bar).GetXForPosition(click.part.part, place->position, true);
    return Set(Shadow{click.pageIndex, x, stave->y + steps * kHalfSpace,
                      tool.GetSpec(UserProperty::Notehead).AsInt(),
                      tool.GetSpec(UserProperty::Duration).AsInt()});
}

void GhostNote::Draw(MusicPainter& painter, int pageIndex) const {
    if (!shadow_ || shadow_->page != pageIndex || !painter.GetMusic()) return;
    const HouseStyle& house = painter.GetMusic()->GetHouseStyle();
    const Symbol* symbol = nullptr;
    int x = shadow_->x;
    if (shadow_->noteStyle < 0) {
        symbol = &house.Symbols().At(MusicSymbol::Rests + shadow_->durationCode);
        if (shadow_->noteStyle == kBarRest) x -= symbol->Width(painter.GetPart()) / 2;
    } else {
        const NoteStyle& style = house.GetNoteStyle(shadow_->noteStyle);
        const int slot =
            std::clamp(shadow_->durationCode - NoteValue::kQuarter, 0, NoteStyle::SlotCount - 1);
        symbol = style.GetNotehead(slot);
    }
    if (!symbol) return;
    painter.ForceColour(kShadowColour);
    painter.DrawSymbol(DrawRequest{nullptr, 0}, *symbol, {x, shadow_->y});
    painter.ClearForcedColour();
}
