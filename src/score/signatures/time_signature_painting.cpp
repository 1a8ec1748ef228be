// How a time signature looks, and the room that it takes.
#include "score/bars/system_places.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/stave_type.h"
#include "score/housestyle/text_style.h"
#include "score/music.h"
#include "score/options/music_options.h"
#include "score/painting/music_painter.h"
#include "score/signatures/time_signature.h"
#include "score/stave_base.h"
#include "score/stave_state.h"
#include "score/text/styled_string.h"

StyledString TimeSignature::MakeText(const PartSelection& part, const Music& music) const {
    const StyleTable<TextStyle>& styles = music.GetHouseStyle().TextStyles();
    TextStyle* const style = styles.Find(music.GetEngravingRules().GetTimeSignatureTextStyle(part));
    return StyledString(text_, style ? style : styles.Find(StyleIds::TextSystemTimesigNormal));
}

int TimeSignature::GetWidth(const PartSelection& part, const Music& music) const {
    return MakeText(part, music).Measure(part).width;
}

bool TimeSignature::GetExtent(const PartSelection& part, StaveState& state, int16_t& left,
                              int16_t& right) const {
    left = right = 0;
    if (IsHiddenIn(part) || !state.GetStave()) return true;
    const Music& music = state.GetStave()->GetMusic();
    const StyledString text = MakeText(part, music);
    const int width = text.Measure(part).width;
    const auto alignment =
        text.GetTextStyle() ? text.GetTextStyle()->GetAlignment() : TextStyle::Align::Left;
    const int reach = alignment == TextStyle::Align::Left    ? 0
                      : alignment == TextStyle::Align::Right ? width
                                                             : width / 2;
    left = static_cast<int16_t>(-reach - music.GetEngravingRules().GetGapBeforeTimeSig());
    right = static_cast<int16_t>(width - reach);
    return true;
}

void TimeSignature::DrawInSystemPass(int x, MusicPainter& painter, SystemStaveState& state) const {
    const PartSelection& part = painter.GetPart();
    const StyledString text = MakeText(part, *painter.GetMusic());
    const TextStyle* const style = text.GetTextStyle();
    if (!style) return;
    // The upper number stands on the middle line; the middle of a single sign lies there, a space
    // above where the sign stands.
    const int lowered = symbol_ == Numbers ? 0 : style->GetScaledSize(part) / 4;
    for (const auto& [stave, place] : PlacesOfStyle(*style, state)) {
        const StaveType* const type = state.GetStaveTypeOf(*stave);
        const int y = style->GetDefaultY(part, type ? type->Height() : 0) - lowered;
        const StaveOrigin origin(painter, *stave, style->GetSizes() > 1);
        text.Draw({.item = this}, painter, {x, y}, {.alignment = style->GetAlignment()});
    }
}
