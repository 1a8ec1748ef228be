// How a time signature looks, and the room that it takes.
#include "score/bars/bar.h"
#include "score/bars/system_places.h"
#include "score/engraving/stave_signs.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/stave_type.h"
#include "score/housestyle/text_style.h"
#include "score/music.h"
#include "score/options/music_options.h"
#include "score/painting/music_painter.h"
#include "score/signatures/time_of_stave.h"
#include "score/signatures/time_signature.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"
#include "score/staves/stave_units.h"
#include "score/text/text_item.h"

StyledString TimeSignature::MakeText(const PartSelection& part, const Music& music) const {
    const StyleTable<TextStyle>& styles = music.GetHouseStyle().TextStyles();
    // The style set for this part; if the house style lacks it, the built-in one is tried.
    TextStyle* const style = styles.Find(music.GetEngravingRules().GetTimeSignatureTextStyle(part));
    return StyledString(text_, style ? style : styles.Find(StyleIds::TextSystemTimesigNormal));
}

int TimeSignature::GetWidth(const PartSelection& part, const Music& music) const {
    return MakeText(part, music).Measure(part).width;
}

bool TimeSignature::GetExtent(const PartSelection& part, StaveState& state, int16_t& left,
                              int16_t& right) const {
    // Zero first, so that a hidden sign, or a state without a stave, takes no room.
    left = right = 0;
    if (IsHiddenIn(part) || !state.GetStave()) return true;
    const Music& music = state.GetStave()->GetMusic();
    FindExtent(MakeText(part, music), part, music.GetEngravingRules(), left, right);
    return true;
}

// Splits the width about the place by alignment, then adds the gap on the left. With width 100 and
// a gap of 16, left-aligned text gives -16 and 100, right-aligned -116 and 0, centred -66 and 50.
// Text without a style counts as left-aligned.
void TimeSignature::FindExtent(const StyledString& text, const PartSelection& part,
                               const MusicOptions& rules, int16_t& left, int16_t& right) {
    const int width = text.Measure(part).width;
    const auto alignment =
        text.GetTextStyle() ? text.GetTextStyle()->GetAlignment() : TextStyle::Align::Left;
    const int reach = alignment == TextStyle::Align::Left    ? 0
                      : alignment == TextStyle::Align::Right ? width
                                                             : width / 2;
    left = static_cast<int16_t>(-reach - rules.GetGapBeforeTimeSig());
    right = static_cast<int16_t>(width - reach);
}

void TimeSignature::DrawInSystemPass(int x, MusicPainter& painter, SystemStaveState& state) const {
    const PartSelection& part = painter.GetPart();
    const StyledString text = MakeText(part, *painter.GetMusic());
    const TextStyle* const style = text.GetTextStyle();
    // Size, height and alignment all come from the style, so without one nothing is drawn.
    if (!style) return;
    // The upper number stands on the middle line; the middle of a single sign lies there, a space
    // above where the sign stands.
    const int lowered = symbol_ == Numbers ? 0 : style->GetScaledSize(part) / 4;
    // The sign's own bar, which can differ from the one being drawn: then it is a cautionary sign
    // at the end of a system. A sign without a bar takes the one being drawn and so is not
    // cautionary.
    const int barIndex = GetBar() ? GetBar()->GetIndex() : state.GetBarIndex();
    const bool isCautionary = barIndex != state.GetBarIndex();
    for (const auto& [stave, place] : PlacesOfStyle(*style, state)) {
        const StaveType* const type = state.GetStaveTypeOf(*stave);
        const int height = type ? type->Height() : 0;
        // The bar of the sign and not the one being drawn, since a stave's own signature is kept
        // there. A stave without that bar gets the common sign.
        const Bar* const bar = stave->stave->GetBarAt(barIndex);
        // A stave's own signature replaces the common one in both cases; here it is drawn only
        // ahead of its bar.
        if (const Text* const own = bar ? FindTimeOfStave(*bar) : nullptr) {
            // In its bar it draws itself.
            if (isCautionary) DrawCautionaryTime(*own, x, *stave, painter, state);
            continue;
        }
        // Has a name so that it lasts until the sign is drawn at the end of this turn of the loop.
        const StaveOrigin origin(painter, *stave, style->GetSizes() > 1);
        const PagePoint at{x, style->GetDefaultY(part, height) - lowered};
        // Copies all but the painter, so it holds no reference to the variables of this turn.
        const auto draw = [=, this, &painter] {
            text.Draw({.item = this}, painter, at, {.alignment = style->GetAlignment()});
        };
        // Others keep clear of those that are taller than the stave.
        const bool isTall = style->GetScaledSize(part) > height + kSpace;
        // Null in place of the signs keeps one of ordinary size out of their account.
        StaveSigns::Draw(isTall ? stave->signs : nullptr, painter, {SignKind::Fixed, true}, draw);
    }
}
