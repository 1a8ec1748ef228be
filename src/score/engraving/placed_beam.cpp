/*
 * Works on a beam once the stems of its group have ends: it measures the space the beam takes,
 * shifts it, and keeps a foreign stem short of it. Stem ends are stored in each chord's own
 * coordinates, so measuring and moving both go through ToHome first, which makes chords on
 * different staves comparable.
 */
#include "score/engraving/placed_beam.h"

#include "score/notes/note_rest.h"

#include <algorithm>

PageRect MeasureBeam(const PlacedBeam& beam, const EngravingStyles& styles) {
    const EngravedChord& first = FirstChord(*beam.group);
    const EngravedChord& last = LastChord(*beam.group);
    // The outermost level lies at the stem ends and the others stack towards the heads, so three
    // levels add two distances: below the beam for stems up, above it for stems down.
    const int depth =
        (CountLevels(*beam.group) - 1) * styles.Scale(styles.BeamDistance(), first.size);
    const int half = styles.Scale(styles.BeamThickness(), first.size) / 2;
    const auto heightOf = [&](const EngravedChord& chord) {
        return beam.homeY + styles.Scale(chord.ToHome(chord.stemEnd, styles), chord.homeSize);
    };
    const auto [low, high] = std::minmax({heightOf(first), heightOf(last)});
    const bool isUp = first.layout.IsStemUp();
    return {first.PageX(0, styles), high + half + (isUp ? 0 : depth),
            last.PageX(last.layout.headWidth, styles), low - half - (isUp ? depth : 0)};
}

bool IsMovedByUser(const PlacedBeam& beam, const PartSelection& part) {
    return FirstChord(*beam.group).Item().GetDy(part) != 0 ||
           LastChord(*beam.group).Item().GetDy(part) != 0;
}

void MoveBeam(const PlacedBeam& beam, int dy, const EngravingStyles& styles) {
    for (EngravedChord* const chord : *beam.group)
        if (chord->Item().HasNotes() || chord->beamSide != 0) // rests make way for it
            chord->stemEnd = chord->FromHome(chord->ToHome(chord->stemEnd, styles) +
                                                 styles.Unscale(dy, chord->homeSize),
                                             styles);
}

void ShortenStem(EngravedChord& chord, int end, const EngravingStyles& styles) {
    const int side = chord.layout.IsStemUp() ? 1 : -1;
    // Counted along the stem, away from the head. An end on the wrong side of the head gives a
    // negative length and so fails the minimum too.
    const int length = side * (end - chord.layout.StemSideHead().y);
    if (length >= kShortestStem && chord.Item().GetDy(styles.GetPart()) == 0) chord.stemEnd = end;
}
