// Guitar bends: an arrow with its amount on tablature, a kinked line between notes elsewhere.
#include "score/bars/bar.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/line_style.h"
#include "score/lines/slur.h"
#include "score/lines/slur_shape.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/options/music_options.h"
#include "score/painting/music_painter.h"
#include "score/painting/slur_painting.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"
#include "score/text/styled_string.h"

#include <algorithm>
#include <vector>

namespace {

constexpr int kWholeTone = 4; // in quarter tones

// The position is compared after the lookup, so that a chord elsewhere in the bar does not count.
// A missing bar and a rest give null, too.
const NoteRest* FindChordAt(const StaveBase& stave, const BarPlace& place, uint8_t voices) {
    const Bar* const bar = stave.GetBarAt(place.bar);
    const NoteRest* const chord = bar ? bar->FindNoteRestItem(place.position, voices) : nullptr;
    return chord && chord->Position() == place.position && chord->HasNotes() ? chord : nullptr;
}

// Counted back from the chord that the grace notes belong to.
const NoteRest* FindGraceNote(const Bar& bar, int16_t position, uint8_t voices, int number) {
    std::vector<const NoteRest*> graceNotes;
    for (const Item* const item : bar.Items()) {
        const auto* note = As<NoteRest>(item);
        if (!note || item->Position() != position) continue;
        if (note->IsGraceNote() && note->SharesVoice(voices)) graceNotes.push_back(note);
    }
    // Of three grace notes, number 1 gives index 2, the last one, and number 3 gives index 0.
    // Number 4 gives -1 and so null; number 0 would give 3, past the end, which the test for a
    // positive number keeps out.
    const int index = static_cast<int>(graceNotes.size()) - number;
    return number > 0 && index >= 0 ? graceNotes[static_cast<size_t>(index)] : nullptr;
}

// "full", "1/2", "1 1/4" ...
String AmountText(int quarterTones, bool usesFull) {
    static constexpr const WChar* kFractions[] = {u"", u"1/4", u"1/2", u"3/4"};
    if (quarterTones == kWholeTone && usesFull) return u"full"_s;
    // The amount must not be negative, because the remainder serves as an index. 5 gives 1 and the
    // fraction 1/4; 4 without usesFull gives a plain 1.
    const int whole = quarterTones / kWholeTone;
    const String fraction = kFractions[quarterTones % kWholeTone];
    if (whole == 0) return fraction;
    return fraction.IsEmpty() ? String(whole) : String(whole) + u' ' + fraction;
}

// The notes that the bend leads from and to.
struct BentNotes {
    const NoteRest* start = nullptr;
    const NoteRest* end = nullptr;

    // The bend starts at the grace note that the slur's note index names, or else at the chord in
    // its place. Without a duration a grace note leads to its own chord, while a chord has no end
    // note. With a duration the end is the chord where the slur ends. Both can stay null.
    BentNotes(const Slur& slur, const StaveBase& stave) {
        const Bar& bar = *slur.GetBar();
        const BarPlace from{bar.GetIndex(), slur.Position()};
        const NoteRest* const chord = FindChordAt(stave, from, slur.Voices());
        start = FindGraceNote(bar, slur.Position(), slur.Voices(), slur.GetNoteIndex(true));
        if (start && slur.GetDuration() == 0) end = chord;
        if (!start) start = chord;
        if (slur.GetDuration() > 0)
            end = FindChordAt(stave, stave.GetMusic().PositionToBar(slur.GetEnd()), slur.Voices());
    }
    int GetAmount() const {
        // Positive when the pitch rises, negative for a release. Only the top notes count, and 0
        // can mean equal pitch as well as a missing note.
        return start && end ? end->GetTopNote().Chrom2() - start->GetTopNote().Chrom2() : 0;
    }
    // It is bent, and let go again at once.
    bool IsAlone(const Slur& slur) const {
        return start && !start->IsGraceNote() && slur.GetDuration() == 0;
    }
};

int HeightOf(const NoteRest* chord, const StaveState& state) {
    return chord ? state.GetNoteHeight(chord->GetTopNote()) : 0;
}

const PenStyle* BendPen(const MusicPainter& painter) {
    const LineStyle* const style =
        painter.GetMusic()->GetHouseStyle().LineStyles().Find(StyleIds::LineStaffBend);
    // Null when the house style has no such line style.
    return style ? &style->Pen : nullptr;
}

} // namespace

void Slur::DrawBend(const LinePiece& piece, PagePoint from, PagePoint to, MusicPainter& painter,
                    const StaveState& state) const {
    if (state.IsOnTablature()) return DrawBendOnTablature(piece, from, to, painter, state);
    const BentNotes notes(*this, GetBar()->GetStave());
    const DrawRequest request = GetDrawRequest(painter);
    AddHandle(from, painter, StartHandle, kHandlePriority);
    // There is no second note to lead to, so the curve has a fixed shape beside the head: 40 to
    // the right, then back to 24 while it rises by 40.
    if (notes.IsAlone(*this)) {
        const PagePoint start{from.x + 32, HeightOf(notes.start, state)};
        const PointList curve{start,
                              {start.x + 40, start.y},
                              {start.x + 24, start.y + 40},
                              {start.x + 24, start.y + 40}};
        return DrawSlur(painter, request, curve, GetThickness());
    }
    const PagePoint baseline{to.x - from.x, to.y - from.y};
    const std::vector<SlurShapePoint> shape = GetShape(painter.GetPart());
    // GetHandlePlace works on the baseline as a vector from the start, so from is added to its
    // answer afterwards.
    const PagePoint kink =
        ToPoint(baseline, GetHandlePlace(baseline, shape, 0,
                                         GetShoulder(*painter.GetEngravingRules(), baseline.x)));
    const PagePoint middle{from.x + kink.x, from.y + kink.y};
    painter.DrawStyledLine(request, BendPen(painter), from, middle);
    painter.DrawStyledLine(request, BendPen(painter), middle, to);
    if (piece.HasEnd()) AddHandle(to, painter, EndHandle, kHandlePriority);
}

void Slur::DrawBendOnTablature(const LinePiece& piece, PagePoint from, PagePoint to,
                               MusicPainter& painter, const StaveState& state) const {
    constexpr int besideNumber = 22;
    constexpr int behindNumber = 24;
    constexpr int overNumber = 80;
    constexpr int overFret = 32;
    constexpr int overStave = 64;
    constexpr int lengthAlone = 64;
    constexpr int arrowLength = 128;
    constexpr int textGap = 16;
    const MusicOptions& rules = *painter.GetEngravingRules();
    const PartSelection& part = painter.GetPart();
    const BentNotes notes(*this, GetBar()->GetStave());
    const int gap = state.GetStaveLineSeparation();
    const int least = gap * (state.GetStaveLines() - 1) / 2 + overStave;
    const bool isPreBend = notes.start && notes.start->PreBend();
    int amount = notes.GetAmount();

    // Grace notes stand that far from the place of their chord.
    const int toStart = isPreBend ? notes.start->GetDx(part) : painter.ScaleLength(besideNumber);
    PagePoint start{from.x + toStart, HeightOf(notes.start, state) + gap / 2};
    // The user moves the ends from where the notes put them.
    PagePoint end{isPreBend ? start.x : to.x + painter.ScaleLength(besideNumber), 0};
    // A release starts high and comes down to the fret number of its end note; anything else
    // rises. The user's offset is added after std::max, so an end can be moved below the least
    // height.
    if (amount < 0) {
        start.y = std::max(start.y + overNumber, least) + GetDy(part);
        end.y = HeightOf(notes.end, state) + overFret + GetRhDy(part);
    } else {
        if (!isPreBend) start.x += behindNumber;
        start.y += GetDy(part);
        // start.y already holds the user's offset, so raising the start can push the end up as
        // well. With 184 as the least height, a start at 96 puts the end at 184, and a start at
        // 116 puts it at 196.
        end.y = std::max(start.y + overNumber, least) + GetRhDy(part);
    }
    if (notes.IsAlone(*this)) {
        // Needs the final start.x, so it comes after the branches above. The amount was 0 up to
        // here for want of an end note; 1 makes the text a quarter tone.
        end.x = start.x + lengthAlone;
        amount = 1;
    }
    const DrawRequest request = GetDrawRequest(painter);
    // A bend that goes on in another piece has no amount, arrow head or end handle here and runs
    // to the edge of this one. Lone bends and pre-bends end beside their start, whatever the piece
    // says.
    const bool endsHere = notes.IsAlone(*this) || isPreBend || piece.HasEnd();
    if (!endsHere) end.x = to.x;
    // Releases show no amount, which also keeps negative numbers away from AmountText.
    if (endsHere && amount > 0) {
        TextStyle* const style = painter.GetMusic()->GetHouseStyle().TextStyles().Find(
            StyleIds::TextStaffSpaceFretnumbers);
        StyledString(AmountText(amount, rules.GetUseFullInTabBends()), style)
            .Draw(request, painter, {end.x, end.y + textGap},
                  {.alignment = TextStyle::Align::Centre});
    }
    // The curve leaves the start level and arrives upright: from (0, 0) to (64, 80) the points
    // between are (32, 0) and (64, 40). In a pre-bend all four share one x, which makes a straight
    // upright stroke.
    const PointList curve{start,
                          {start.x + (end.x - start.x) / 2, start.y},
                          {end.x, end.y - (end.y - start.y) / 2},
                          end};
    painter.DrawBezier(request, BendPen(painter), curve);
    AddCurveRegions(painter, request, curve);
    // The last point lies on the side that the curve comes from: above the tip for a release,
    // below it otherwise.
    if (endsHere && rules.GetUseArrowsInTabBends())
        painter.DrawArrowHead(request, BendPen(painter), MusicPainter::ArrowHead::Filled, end,
                              {end.x, end.y + (amount < 0 ? arrowLength : -arrowLength)});
    if (piece.HasStart()) AddHandle(start, painter, StartHandle, kHandlePriority);
    if (endsHere) AddHandle(end, painter, EndHandle, kHandlePriority);
}
