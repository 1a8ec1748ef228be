/*
 * Draws texts either at a stave or on the page, and tells the two cases apart. In DrawOnStave the
 * style's snap type picks the branch: texts snapped to the page top or bottom get a height from
 * the page margins, while the others are handed as a drawing callback to the stave's signs. System
 * texts have a pass of their own, which leaves out those that IsOnPage claims.
 */
#include "score/bars/system_places.h"
#include "score/engraving/stave_signs.h"
#include "score/housestyle/stave_type.h"
#include "score/options/music_options.h"
#include "score/painting/music_painter.h"
#include "score/staves/drawn_stave_state.h"
#include "score/text/page_texts.h"
#include "score/text/styled_text_layout.h"
#include "score/text/system_text_item.h"

void Text::DrawOnStave(int x, MusicPainter& painter, DrawnStaveState& state) const {
    // Comes before the checks, so the base class has its turn for hidden texts and footnotes too.
    Item::DrawOnStave(x, painter, state);
    const TextStyle* style = GetTextStyle();
    const MusicOptions* rules = painter.GetEngravingRules();
    if (!style || !rules || !text_.IsShown() || IsFootnote()) return;

    const PartSelection& part = painter.GetPart();
    const int dy = GetDy(part);
    DrawRequest request;
    request.item = this;
    TextDrawing drawing;
    drawing.alignment = style->GetAlignment();
    const std::optional<StyledString> transposed = GetTransposedText(state);
    const bool isAtTop = style->GetSnapType() == TextStyle::Snap::PageTop;
    if (!isAtTop && style->GetSnapType() != TextStyle::Snap::PageBottom) {
        const bool isMoved = IsMoved(state, 0);
        const SignKind kind = isMoved ? SignKind::Fixed : GetSignKind(*style);
        // Above the stave the last line counts: if its y is -24, the raise is 24. Moved texts and
        // those with dy of 0 or less get 0.
        int raise = isMoved || dy <= 0 ? 0 : -text_.GetLayout(part).Lines().back().y;
        const bool goesBelow =
            !isMoved && dy > 0 && IsFingering() && BelongsToLowerHand(*this, part);
        // Mirrors the height: with dy 10 and size 12 the raise is -32, and 10 - 32 = -22, which is
        // dy plus the size on the other side of zero.
        if (goesBelow) raise = -dy - style->GetScaledSize(part) - dy;
        return StaveSigns::Draw(
            state.GetSigns(), painter,
            {.kind = kind,
             .isAbove = dy > 0 && !goesBelow,
             .raise = raise,
             .type = style->CountsFromLines() ? nullptr : state.GetStaveType()},
            [=, this, &painter] {
                (transposed ? *transposed : text_).Draw(request, painter, {x, dy}, drawing);
            });
    }

    // Heights count from the edges of the page.
    const InkScope outside(painter, nullptr);
    // Kept for SetYOrigin below; without it, later drawing on this stave would go on without the
    // stave's origin.
    const int16_t staveY = painter.GetYOrigin();
    const uint8_t staveSize = painter.GetYSize();
    painter.ClearYOrigin();
    // With a page height of 1000, margins of 50 and dy -20, a top text lands at 930 and a bottom
    // text at 30.
    const int y = isAtTop ? rules->GetPageH(part) - rules->GetPageTMargin(part) + dy
                          : rules->GetPageBMargin(part) + dy;
    (transposed ? *transposed : text_).Draw(request, painter, {x, y}, drawing);
    painter.SetYOrigin(staveY, staveSize);
}

bool Text::IsFootnote() const {
    const TextStyle* const style = GetTextStyle();
    return style && style->IsForFootnotes();
}

bool SystemTextItem::IsOnPage() const {
    const TextStyle* style = GetTextStyle();
    if (!style) return false;
    return style->GetSnapType() == TextStyle::Snap::PageTop ||
           style->GetSnapType() == TextStyle::Snap::PageBottom ||
           (style->HasFlag(TextStyle::PageAligned) && style->GetRepeatType() != 0);
}

bool SystemTextItem::KeepsToPage() const {
    return IsOnPage() || (GetTextStyle() && GetTextStyle()->HasFlag(TextStyle::PageAligned));
}

void SystemTextItem::DrawInSystemPass(int x, MusicPainter& painter, SystemStaveState& state) const {
    const TextStyle* const style = GetTextStyle();
    if (!style || IsOnPage()) return;
    PlaceAcross place{x, style->GetAlignment()};
    // IsOnPage is false by now, so this holds just for page-aligned styles whose repeat type is 0.
    if (KeepsToPage())
        place = FindPlaceAcross(*this,
                                {.number = state.GetPageNumber(), .staveStart = state.GetStartX()},
                                *painter.GetEngravingRules(), painter.GetPart());
    DrawSystemText(GetStyledString(), positions_, place.x, place.alignment, {.item = this}, painter,
                   state);
}
