// What slurs, ties and tuplets learn of the notes, and pauses of the slurs.
#include "score/bars/bar.h"
#include "score/engraving/fret_text.h"
#include "score/engraving/note_engraver.h"
#include "score/engraving/stem_length.h"
#include "score/engraving/tie_placement.h"
#include "score/housestyle/stave_type.h"
#include "score/lines/slur_shape.h"
#include "score/notes/note_rest.h"
#include "score/painting/music_painter.h"
#include "score/staves/stave.h"
#include "score/staves/stave_units.h"

#include <algorithm>
#include <climits>

namespace {

// An empty list of signs gives false, so a chord without articulations takes the short way in
// EdgeWithoutPauses.
bool HasPauses(const EngravedChord& chord) {
    const auto& signs = chord.articulations.signs;
    return std::any_of(signs.begin(), signs.end(), IsPause);
}

// Of the chord with its other articulations.
int EdgeWithoutPauses(const EngravedChord& chord, bool top) {
    const ArticulationLayout& signs = chord.articulations;
    // Without pauses the layout's own edge already is the answer. Otherwise the edge is rebuilt
    // from the heads, the stem and the signs that are left.
    if (!HasPauses(chord)) return top ? signs.top : signs.bottom;
    // A stem that points the other way changes nothing: with highest 16 and stemEnd -40 the top
    // stays 16.
    int edge = top ? std::max(chord.highest, chord.hasStem ? chord.stemEnd : chord.highest)
                   : std::min(chord.lowest, chord.hasStem ? chord.stemEnd : chord.lowest);
    for (const ArticulationSign& sign : signs.signs)
        if (!IsPause(sign))
            edge = top ? std::max(edge, sign.outerEdge) : std::min(edge, sign.outerEdge);
    return edge;
}

} // namespace

// Turns each chord into a SlurAnchor, and its ties into entries of lines.Ties(). NotesBeyond hands
// over the anchor alone, All both, any other value only the ties.
void NoteEngraver::HandOverTo(LinesInProgress& lines, HandOver what) const {
    for (const EngravedChord& chord : chords_) {
        const auto pageX = [&](int x) { return chord.PageX(x, styles_); };
        const auto toHome = [&](int y) { return chord.ToHome(y, styles_); };
        const NoteRest& noteRest = chord.Item();
        const ChordLayout& layout = chord.layout;
        SlurAnchor anchor;
        anchor.noteRest = &noteRest;
        anchor.position = noteRest.GetStart();
        anchor.left = pageX(0);
        anchor.right = pageX(layout.headWidth);
        // Without visible accidentals the signs start where the head does. Each visible one can
        // only move this further left.
        anchor.startOfSigns = anchor.left;
        for (const Accidental& accidental : chord.accidentals) {
            if (accidental.isHidden) continue;
            anchor.startOfSigns = std::min(anchor.startOfSigns, pageX(accidental.x));
            const SymbolExtents& extents = styles_.Extents(*accidental.symbol);
            // The position counts half spaces and is not scaled with the chord; only the symbol's
            // extents around it shrink with its size.
            const int y = accidental.position * kHalfSpace;
            anchor.topOfSigns =
                std::max(anchor.topOfSigns, toHome(y + styles_.Scale(extents.top, chord.size)));
            anchor.bottomOfSigns = std::min(anchor.bottomOfSigns,
                                            toHome(y + styles_.Scale(extents.bottom, chord.size)));
        }
        anchor.headCentre = (anchor.left + anchor.right) / 2;
        anchor.stem = pageX(layout.StemX(styles_.StemWidth()));
        anchor.highestHead = toHome(chord.highest);
        anchor.lowestHead = toHome(chord.lowest);
        anchor.top = toHome(chord.articulations.top);
        anchor.bottom = toHome(chord.articulations.bottom);
        // How much further out the chord reaches because of its pauses, in the chord's own units:
        // with a top of 60, and 40 without pauses, this is 20. Below, -30 and -50 give 20 too.
        anchor.pausesAbove = chord.articulations.top - EdgeWithoutPauses(chord, true);
        anchor.pausesBelow = EdgeWithoutPauses(chord, false) - chord.articulations.bottom;
        anchor.hasStem = chord.hasStem;
        anchor.stemEnd = toHome(chord.stemEnd);
        anchor.stemUp = layout.IsStemUp();
        anchor.isElsewhere = chord.IsVisitor();
        // Excludes sharesStave below: a chord with a forced direction has one of the two, a chord
        // without has neither.
        anchor.meetsOtherHand = layout.IsForced() && (anchor.isElsewhere || chord.meetsOtherHand);
        anchor.middleThere = toHome(0);
        // The difference of two converted heights drops the distance between the staves and leaves
        // the height of one space there, as measured at home.
        anchor.spaceThere = toHome(kSpace) - anchor.middleThere;
        anchor.signsThere = chord.signsThere;
        anchor.sharesStave = layout.IsForced() && !anchor.meetsOtherHand;
        anchor.isOnTablature = chord.staveType && chord.staveType->IsTab();
        anchor.hasFlagOrBeam = chord.hasStem && CountFlags(noteRest) > 0;
        // Half a beam, as the stem ends at the middle of the beam: ClearanceFromBeam too takes
        // half the thickness off stemEnd to find the inner edge.
        if (chord.isBeamed)
            anchor.halfBeam = styles_.Scale(styles_.BeamThickness(), chord.size) / 2;
        if (what == HandOver::NotesBeyond) {
            lines.AddNoteBeyond(anchor);
            continue;
        }
        if (what == HandOver::All) lines.AddNoteRest(anchor);

        for (PlacedTie& tie : PlaceTies(chord, styles_)) {
            const ChordHead& head = layout.heads[static_cast<size_t>(tie.note)];
            constexpr int gap = 8;
            // Must come before the slide's turn, which adds a second gap to this start: a fret
            // that ends at 30 gives 38, then 46 with a slide.
            if (layout.hasFrets) PlaceBetweenFrets(chord, gap, tie);
            if (noteRest.Notes()[tie.note].IsTiedWithSlide()) {
                // From head to head.
                const MusicOptions& rules = styles_.Rules();
                // One gap to the first dot and one more for each dot, so the line starts clear of
                // the last: gaps of 12 and 10 with two dots make 32.
                const int dots = noteRest.Dots() > 0 ? rules.GetNoteDotGap() +
                                                           noteRest.Dots() * rules.GetDotDotGap()
                                                     : 0;
                tie.start = layout.hasFrets ? tie.start + gap : layout.headWidth + dots + gap;
                tie.endGap = gap;
                // Replaces the height above or below the head, also the one that PlaceBetweenFrets
                // has set.
                tie.y = head.y;
            }
            // The end is a position in the music, the bar's start plus the note's end within it.
            // endGap is a distance and not a place, so it is scaled here instead of going through
            // pageX.
            lines.Ties().Add(
                noteRest, tie.note,
                {.end = chord.bar->GetStartPosition() + chord.bar->GetNoteRestEnd(noteRest),
                 .startX = pageX(tie.start),
                 .endGap = styles_.Scale(tie.endGap, chord.size | chord.staveSize),
                 .y = toHome(tie.y),
                 .above = tie.above,
                 .headEnd = anchor.right,
                 .headY = toHome(head.y),
                 .isElsewhere = chord.IsVisitor(),
                 .signsThere = chord.signsThere},
                what == HandOver::TiesFromBefore);
        }
    }
}

// Needs a chord with a staveType, which is dereferenced for the text of the fret. HandOverTo calls
// it only for layouts with frets.
void NoteEngraver::PlaceBetweenFrets(const EngravedChord& chord, int gap, PlacedTie& tie) const {
    const Note& note = chord.Item().Notes()[tie.note];
    // The painter is shared, so the origin set for measuring has to be cleared again before
    // anything else uses it.
    painter_.SetXOrigin(chord.x, chord.size);
    const FretText fret = GetFretText(chord.Item(), note, *chord.staveType, styles_);
    const FretsExtent extent = MeasureFret(fret, painter_);
    painter_.ClearXOrigin();
    tie.start = extent.right + gap;
    // The left extent is negative where the fret reaches left of its origin, which widens the gap:
    // 8 with -6 gives 14.
    tie.endGap = gap - extent.left; // the next one is as wide
    const int away = styles_.Rules().GetTieOnSpaceDy();
    tie.y = chord.layout.heads[static_cast<size_t>(tie.note)].y + (tie.above ? away : -away);
}

// Hands over the ties that sound on into another ending, for chords whose voices have an item
// right at its start.
void NoteEngraver::HandOverTiesInto(const Bar& ending, LinesInProgress& lines) const {
    for (const EngravedChord& chord : chords_) {
        const NoteRest* const next = ending.FindNoteRestItem(0, chord.Item().Voices());
        // The search can also return a later item, and a tie must not jump over what lies before
        // it.
        if (!next || next->Position() != 0) continue;
        for (const PlacedTie& tie : PlaceTies(chord, styles_)) {
            const Note& tied = chord.Item().Notes()[tie.note];
            // Both values must agree, so a note that matches in only one of them does not continue
            // the tie.
            const bool goesOn = std::ranges::any_of(next->Notes(), [&](const Note& note) {
                return note.Diat() == tied.Diat() && note.Chrom2() == tied.Chrom2();
            });
            if (!goesOn) continue;
            const ChordHead& head = chord.layout.heads[static_cast<size_t>(tie.note)];
            // No startX or headEnd is given: this piece belongs to the ending, and its end is the
            // ending's first position.
            lines.Ties().Add(chord.Item(), tie.note,
                             {.end = ending.GetStartPosition(),
                              .endGap = styles_.Scale(tie.endGap, chord.size | chord.staveSize),
                              .y = chord.ToHome(tie.y, styles_),
                              .above = tie.above,
                              .headY = chord.ToHome(head.y, styles_),
                              .entersEnding = true,
                              .isElsewhere = chord.IsVisitor(),
                              .signsThere = chord.signsThere});
        }
    }
}

// Moves pauses outwards until they clear the slurs that start or end at their chord. It needs the
// curves of these slurs, which it gets from lines.
void NoteEngraver::KeepPausesOutside(LinesInProgress& lines) {
    if (std::none_of(chords_.begin(), chords_.end(), HasPauses)) return;
    const MusicOptions& rules = styles_.Rules();
    for (const LinesInProgress::SlurEnd& end : lines.FindSlurEnds(styles_.GetPart(), rules)) {
        // Chords are matched by the address of their item. Slur ends at notes that this engraver
        // does not hold are passed over.
        const auto chord = std::find_if(chords_.begin(), chords_.end(), [&](const auto& one) {
            return &one.Item() == end.noteRest;
        });
        if (chord == chords_.end()) continue;
        // Heights are multiplied by side, so that larger means further out both above and below.
        const int side = end.above ? 1 : -1;
        for (ArticulationSign& sign : chord->articulations.signs) {
            if (!IsPause(sign) || side * sign.y < side * chord->highest) continue; // on this side
            const SymbolExtents& extents = styles_.Extents(*sign.symbol);
            int nearest = INT_MIN;
            // The curve may slope over the sign, so it is probed at both edges and the middle, and
            // the outermost height counts: 40, 44 and 47 give 47. Each probe goes to the page and
            // its height back into the chord's units.
            for (const int x :
                 {+extents.left, (extents.left + extents.right) / 2, +extents.right}) {
                const int at = chord->PageX(sign.x + x, styles_);
                const int curve = chord->FromHome(SlurCurveHeightAt(end.curve, at), styles_);
                nearest = std::max(nearest, side * curve);
            }
            nearest += rules.GetArticulationDyOutsideSlur();
            const int nearEdge =
                styles_.Scale(end.above ? extents.bottom : extents.top, chord->size);
            // The sign only ever moves outwards. Above, with nearest 53 and a near edge of -4, it
            // needs 57: from 50 it moves there, at 60 it stays.
            sign.y = side * std::max(side * sign.y, nearest - side * nearEdge);
        }
    }
}
