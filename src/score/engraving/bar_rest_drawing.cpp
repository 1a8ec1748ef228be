/*
 * Draws what fills a whole bar: a rest, or a sign that repeats earlier bars, with its number,
 * ledger line and pause. DrawOnStave hands the item to the stave's note engraver, and Draw can
 * later ask such an engraver how far the sign must move clear of the notes. Draw and DrawCount
 * share FindRestPlace and GetMiddle, so that the 1 over a single bar stands where the rest itself
 * does. Both work from an x origin in the middle of the bar and clear it before they return.
 */
#include "score/bars/bar.h"
#include "score/bars/bar_rest.h"
#include "score/bars/bar_spacing.h"
#include "score/engraving/chord_surroundings.h"
#include "score/engraving/engraving_styles.h"
#include "score/engraving/inner_signs.h"
#include "score/engraving/note_engraver.h"
#include "score/engraving/shared_repeat_sign.h"
#include "score/engraving/shown_rhythm.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/pen_style.h"
#include "score/housestyle/stave_type.h"
#include "score/housestyle/text_style.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/options/music_options.h"
#include "score/painting/music_painter.h"
#include "score/staves/drawn_stave_state.h"
#include "score/staves/showing_stave.h"
#include "score/staves/stave_base.h"
#include "score/staves/stave_units.h"
#include "score/text/styled_string.h"

#include <algorithm>
#include <climits>

namespace {

constexpr int kBreveSymbol = MusicSymbol::BreveRest;
constexpr int kSemibreveCode = 10;
constexpr int kBreveCode = 11;
constexpr uint8_t kFirstVoice = 1;

// Notes that visit the bar from the staves beside.
const NoteRest* FindVisitingNote(const Bar& bar, const PartSelection& part) {
    for (const NoteRest* const visitor : FindVisitors(bar, part))
        if (visitor->HasNotes() && !visitor->IsHiddenIn(part)) return visitor;
    return nullptr;
}

// Whether the voice has the bar to itself; the first one can have left it to a lower one.
bool IsAlone(const Bar& bar, const BarRest& rest, const PartSelection& part) {
    // A rest of the first voice is alone until an item of another voice turns up; a rest of a
    // lower voice is not, until a chord of another voice is found that has gone to a host. For
    // example, a second-voice rest under first-voice chords that all have hosts is alone, but with
    // nothing else in the bar it is not. One item without a host settles it as false.
    bool isOnlyOne = rest.Voices() == kFirstVoice;
    for (const Item* item : bar.Items()) {
        if (!IsInVoice(*item, part) || item->Voices() == rest.Voices()) continue;
        const auto* const chord = As<NoteRest>(item);
        if (!chord || !FindHost(*chord, part)) return false;
        isOnlyOne = true;
    }
    return isOnlyOne;
}

// Visitors are looked for only if the rest is alone, since otherwise its own voice already decides
// the side. A visitor makes the rest give way as if there were two voices: up if the visitors are
// lower, down if not.
StaveType::RestPlace FindRestPlace(const Bar& bar, const BarRest& rest, const PartSelection& part) {
    using Place = StaveType::RestPlace;
    const bool isAlone = IsAlone(bar, rest, part);
    const NoteRest* const visitor = isAlone ? FindVisitingNote(bar, part) : nullptr;
    if (visitor)
        return AreVisitorsLower(*visitor->GetBar(), bar, visitor->Position(), part)
                   ? Place::UpperVoice
                   : Place::LowerVoice;
    return isAlone                          ? Place::Ordinary
           : rest.SharesVoice(kUpperVoices) ? Place::UpperVoice
                                            : Place::LowerVoice;
}

// Not where the bar's first note would stand. Where signs part the bar, it is that of the widest
// room between them.
int GetMiddle(const Bar& bar, const PartSelection& part) {
    const BarSpacing& spacing = bar.GetSpacing();
    // With a bar from 20 to 220 and a sign at 100 that reaches from -10 to +30, the rooms are 20
    // to 90 and 130 to 220. The second is wider, 90 against 70, so the middle is 175.
    int start = spacing.GetXForPosition(part.part, kBarStart);
    int middle = 0;
    int widest = INT_MIN;
    const auto end = [&](int x) {
        // This has to compare with the old widest room, so it comes before the update. Of two
        // equal rooms the earlier one stays.
        if (x - start > widest) middle = (start + x) / 2;
        widest = std::max(widest, x - start);
    };
    for (const InnerSign& sign : FindInnerSigns(bar, part)) {
        const int x = spacing.GetXForPosition(part.part, sign.position, true);
        end(x + sign.left);
        start = x + sign.right;
    }
    end(spacing.GetXForPosition(part.part, bar.GetLength()));
    return middle;
}

// A sign that bars share stands in their middle: in one of them, or on the barline behind it.
enum class SignPlace { Elsewhere, InBar, BehindBar };

SignPlace FindSignPlace(const Bar& bar, const BarRest& sign) {
    const SharedRepeatSign shared = FindSharedRepeatSign(bar, sign);
    // Rounding down picks the bar before the middle. Two bars from bar 4 give bar 4 and the
    // barline behind it; three give bar 5 itself; four give bar 5 and its barline again.
    if (bar.GetIndex() != shared.firstBar + (shared.bars - 1) / 2) return SignPlace::Elsewhere;
    return shared.bars % 2 == 0 ? SignPlace::BehindBar : SignPlace::InBar;
}

// Over the stave, as that of a multirest.
void DrawBarCount(const DrawRequest& request, MusicPainter& painter, const StaveType* type,
                  int bars) {
    const HouseStyle& house = painter.GetMusic()->GetHouseStyle();
    const StyledString number(String(bars),
                              house.TextStyles().Find(StyleIds::TextSystemMultirestnumbers));
    // At least a space from the middle, so that the number keeps off the rest on staves with few
    // lines or without a type.
    const int edge = std::max(type ? type->Height() / 2 : 0, kHalfSpace * 2);
    const int gap = number.Measure(painter.GetPart()).height / 2;
    number.Draw(request, painter, {0, edge + gap}, {.alignment = TextStyle::Align::Centre});
}

} // namespace

void BarRest::DrawCount(MusicPainter& painter, const StaveState& state) const {
    const Bar& bar = *state.GetBar();
    const StaveType* const type = state.GetStaveType();
    const PartSelection& part = painter.GetPart();
    const bool isPlain = symbol_ == kOrdinarySymbol || symbol_ == kBreveSymbol;
    // The number is left out where something else may claim the room: a pause is drawn above the
    // stave, and a rest that gives way to another voice or to visitors has left the middle.
    if (!isPlain || bar.GetSpacing().GetPauseType() > 0 || IsHiddenIn(part) ||
        FindRestPlace(bar, *this, part) != StaveType::RestPlace::Ordinary ||
        (type && !type->BarRests))
        return;
    // The number is centred on x = 0, so the origin carries the whole position. It has the same
    // sum as in Draw, and the number follows a rest that the user moved sideways.
    painter.SetXOrigin(GetMiddle(bar, part) + GetDx(part), 0);
    DrawBarCount({.item = this}, painter, type, 1);
    painter.ClearXOrigin();
}

void BarRest::DrawOnStave(int x, MusicPainter& painter, DrawnStaveState& state) const {
    RhythmItem::DrawOnStave(x, painter, state);
    state.GetNoteEngraver()->Add(*this, {.item = this}, state);
}

// Both the type and the engraver may be null: without a type there is no offset and the stave has
// no height, without an engraver the sign doesn't move clear of notes. The early returns come
// before the x origin is set, so they leave the painter as it was.
void BarRest::Draw(const DrawRequest& asked, MusicPainter& painter, const Bar& bar,
                   const StaveType* type, const NoteEngraver* notes) const {
    DrawRequest request = asked;
    const PartSelection& part = painter.GetPart();
    if (!painter.GetMusic() || (type && !type->BarRests)) return;
    const HouseStyle& house = painter.GetMusic()->GetHouseStyle();
    const MusicOptions& rules = painter.GetMusic()->GetEngravingRules();

    const bool isShared = GetRepeatedBars() > 1;
    const SignPlace at = isShared ? FindSignPlace(bar, *this) : SignPlace::InBar;
    if (at == SignPlace::Elsewhere) return;
    using Place = StaveType::RestPlace;
    const Place place = FindRestPlace(bar, *this, part);
    // A semibreve rest stands for a bar of any length but one: in 4/2 it would be half of it.
    const bool lastsBreve = bar.GetLength() == 2 * kWholeNote;
    // Only the ordinary symbol gives way to the breve rest. Any other symbol set for the bar
    // stays, whatever the bar's length.
    const int shown = symbol_ == kOrdinarySymbol && lastsBreve ? kBreveSymbol : symbol_;
    const bool hangsOnLine = shown == kOrdinarySymbol || shown == kBreveSymbol;
    const int code = shown == kBreveSymbol ? kBreveCode : kSemibreveCode;
    // Signs of repeated bars stand on the middle line.
    const bool hasOffset = type && (hangsOnLine || place != Place::Ordinary);
    const Symbol& symbol = house.Symbols().At(shown);
    const int width = symbol.Width(part);

    const int middle = at == SignPlace::BehindBar
                           ? bar.GetSpacing().GetXForPosition(part.part, bar.GetLength())
                           : GetMiddle(bar, part);
    // The order matters: first the offset of the stave type, then the clearance for a sign in that
    // place, and last the user's own shift. The clearance is measured without that shift, so it
    // can't cancel what the user did.
    int y = hasOffset ? type->RestOffset(code, place) : 0;
    const SymbolExtents extents = symbol.GetExtents(part);
    if (notes && place != Place::Ordinary)
        y += notes->ClearanceOfBarRest(
            {middle - width / 2, y + extents.top, middle + width / 2, y + extents.bottom},
            place == Place::UpperVoice);
    y += GetDy(part);
    painter.SetXOrigin(middle + GetDx(part), cueSize_.Get(part) ? SizeBits::CueSize : 0);
    // The flag is set before the request is passed on or copied, so the number, the ledger line
    // and the pause are hidden together with the sign.
    if (!rules.GetShowBarRests(part) || ShowsCue(bar, part)) request.flags |= DrawRequest::Hidden;
    painter.DrawSymbol(request, symbol, {-width / 2, y});
    if (isShared) DrawBarCount(request, painter, type, GetRepeatedBars());

    // Tested with the final y, because clearance or the user can move the rest off its line.
    if (hangsOnLine && !(type && type->HasLineAt(y))) {
        // The protrusion is a percentage of the symbol's width: 25 with a width of 40 makes the
        // line reach 20 + 10 = 30 to each side.
        const int reach = width / 2 + rules.GetLegerLineProtrusion() * width / 100;
        DrawRequest ledger = request;
        ledger.flags &= ~DrawRequest::Selectable;
        painter.DrawStyledLine(ledger, house.PenStyles().Find(StyleIds::PenLegerline), {-reach, y},
                               {reach, y});
    }

    const int pause = bar.GetSpacing().GetPauseType();
    if (pause > 0) {
        const bool below = place == Place::LowerVoice;
        const int edge = type ? type->Height() / 2 : 0;
        const int gap = rules.GetPauseDyAboveStave();
        const Symbol& sign = house.Symbols().At(
            (below ? MusicSymbol::PausesBelow : MusicSymbol::PausesAbove) + pause);
        // The pause keeps clear of both the stave and the rest, whichever reaches further. With an
        // edge of 64 and a gap of 20, a rest at 0 has its pause above at 84. Below, a rest at -64
        // first loses half a space for its body, so the pause stands at -80 - 20 = -100.
        const int at = below ? std::min(y - kHalfSpace, -edge) - gap : std::max(y, edge) + gap;
        request.subPart = kPausePart;
        painter.DrawSymbol(request, sign, {-sign.Width(part) / 2, at});
    }
    painter.ClearXOrigin();
}
