/*
 * Beams between two staves are kept clear of ossias, other beams and unbeamed stems. Both entry
 * points work in page coordinates, where y grows upwards: they measure a beam, work out a distance
 * and move it, so a measurement holds only until the next move. Beams that the user moved keep
 * their place. PartBeams shortens stems last, when the beams have stopped moving.
 */
#include "score/engraving/beams_between_staves.h"

#include "score/bars/bar.h"
#include "score/bars/system_stave_state.h"
#include "score/housestyle/stave_type.h"
#include "score/notes/note_rest.h"
#include "score/painting/drawing_context.h"
#include "score/staves/stave.h"

#include <algorithm>
#include <climits>

namespace {

// The room between the notes of both staves, on the page.
struct Room {
    int bottom = INT_MIN;
    int top = INT_MAX;
};

// Stems up belong to notes below the beam, so the highest of these bounds the room from below;
// stems down bound it from above. Rests bound nothing.
Room FindRoom(const PlacedBeam& beam, const EngravingStyles& styles) {
    Room room;
    for (const EngravedChord* const chord : *beam.group) {
        if (chord->Item().IsRest()) continue;
        const auto toPage = [&](int y) {
            return beam.homeY + styles.Scale(chord->ToHome(y, styles), chord->homeSize);
        };
        if (chord->layout.IsStemUp())
            room.bottom = std::max(room.bottom, toPage(chord->layout.Highest().y));
        else
            room.top = std::min(room.top, toPage(chord->layout.Lowest().y));
    }
    return room;
}

// A stem of another note that ends there would seem to hang on the beam.
void KeepStemsOff(const PlacedBeam& beam, const EngravedChord& standingThere,
                  const EngravingStyles& styles) {
    constexpr int gap = 16;
    const PageRect there = MeasureBeam(beam, styles);
    const int middle =
        beam.homeY + styles.Scale(standingThere.ToHome(0, styles), standingThere.homeSize);
    const StandingChords& standing = *standingThere.standing;
    const auto start = GetPlace(&FirstChord(*beam.group));
    const auto end = GetPlace(&LastChord(*beam.group));
    for (auto next = std::ranges::lower_bound(standing, start, {}, GetPlace);
         next != standing.end() && GetPlace(*next) <= end; ++next) {
        EngravedChord& chord = **next;
        if (!chord.hasStem || chord.isBeamed) continue;
        const int x = chord.PageX(chord.layout.StemX(styles.StemWidth()), styles);
        const int side = chord.layout.IsStemUp() ? 1 : -1;
        const int tip = middle + styles.Scale(chord.stemEnd, chord.staveSize);
        if (x < there.left || x > there.right || tip < there.bottom - gap || tip > there.top + gap)
            continue;
        // A stem up ends below the beam, a stem down above it. With the beam's bottom at 200 and
        // the middle line at 100, a stem up ends at 200 - 16 - 100 = 84 where nothing is scaled.
        const int nearest = (side > 0 ? there.bottom : there.top) - side * gap;
        ShortenStem(chord, styles.Unscale(nearest - middle, chord.staveSize), styles);
    }
}

void Part(const PlacedBeam& beam, const PlacedBeam& other, const EngravingStyles& styles) {
    constexpr int gap = 36; // 1/32 spaces: more than between the beams of a group
    const bool areAlike = SpansStaves(*other.group);
    const bool moves = !IsMovedByUser(beam, styles.GetPart());
    const bool otherMoves = areAlike && !IsMovedByUser(other, styles.GetPart());
    if (!moves && !otherMoves) return;
    const PageRect own = MeasureBeam(beam, styles);
    const PageRect there = MeasureBeam(other, styles);
    // How far this beam would have to rise or sink to clear the other by the gap. If either is not
    // positive, it is clear already.
    const int up = there.top + gap - own.bottom;
    const int down = own.top + gap - there.bottom;
    if (own.right <= there.left || there.right <= own.left || up <= 0 || down <= 0) return;
    const bool goesUp = areAlike ? beam.homeY > other.homeY : up <= down;
    const int way = goesUp ? up : -down;
    // Two that can move take half each, and the other gets the rest with the opposite sign, so
    // rounding loses nothing: a way of 51 gives 25 and -26. If only the other can move, the share
    // is 0 and it goes the whole way.
    const int share = !otherMoves ? way : moves ? way / 2 : 0;
    MoveBeam(beam, share, styles);
    if (otherMoves) MoveBeam(other, share - way, styles);
}

} // namespace

void KeepBeamsOffOssias(std::span<const PlacedBeam> beams, std::span<const DrawnStave> staves,
                        const EngravingStyles& styles) {
    for (const PlacedBeam& beam : beams) {
        if (!SpansStaves(*beam.group) || IsMovedByUser(beam, styles.GetPart())) continue;
        const EngravedChord& first = FirstChord(*beam.group);
        const Room room = FindRoom(beam, styles);
        for (const DrawnStave& between : staves) {
            if (between.y <= room.bottom || between.y >= room.top) continue;
            const StaveState state = between.stave->GetPartStateAtBar(
                styles.GetPart(), first.bar->GetIndex(), first.Item().Position());
            const StaveType* const type = state.GetStaveType();
            if (!type || type->StaveLines == 0) continue;
            const int half = styles.Scale(type->Height() / 2, state.IsSmall() ? SmallStaveSize : 0);
            // The beam goes to the middle of the larger gap beside the lines. With room from 0 to
            // 400, a stave at 150 and a half height of 64, 186 is left above and 86 below, so the
            // middle is 400 - 93 = 307.
            const int above = room.top - between.y - half;
            const int below = between.y - half - room.bottom;
            const int middle = above > below ? room.top - above / 2 : room.bottom + below / 2;
            const PageRect own = MeasureBeam(beam, styles);
            if (own.bottom <= between.y + half && own.top >= between.y - half)
                MoveBeam(beam, middle - (own.top + own.bottom) / 2, styles);
        }
    }
}

void PartBeams(std::span<const PlacedBeam> beams, const EngravingStyles& styles) {
    for (size_t i = 0; i < beams.size(); ++i) {
        if (!SpansStaves(*beams[i].group)) continue;
        for (size_t j = 0; j < beams.size(); ++j) {
            // Pairs of beams between staves are taken once, through i < j. A stave's beam is met
            // at any j, as the outer loop skips it.
            const bool isOfStave = !SpansStaves(*beams[j].group);
            if (isOfStave || (i < j && beams[i].homeY != beams[j].homeY))
                Part(beams[i], beams[j], styles);
        }
    }
    for (const PlacedBeam& beam : beams) {
        if (!SpansStaves(*beam.group)) continue;
        const EngravedChord& first = FirstChord(*beam.group);
        // SpansStaves has to ensure that such a chord exists, as the result is used unchecked.
        // Each of the two chords leads to the stems on its own stave.
        const auto other = std::ranges::find_if(*beam.group, [&](const EngravedChord* chord) {
            return chord->Item().HasNotes() && chord->shift != first.shift;
        });
        KeepStemsOff(beam, first, styles);
        KeepStemsOff(beam, **other, styles);
    }
}
