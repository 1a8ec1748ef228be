#include "score/engraving/beams_between_staves.h"

#include "score/notes/note_rest.h"
#include "score/painting/page_geometry.h"

#include <algorithm>

namespace {

// With all its levels, on the page.
PageRect Measure(const PlacedBeam& beam, const EngravingStyles& styles) {
    const EngravedChord& first = FirstChord(*beam.group);
    const EngravedChord& last = LastChord(*beam.group);
    int levels = 1;
    for (const EngravedChord* const chord : *beam.group)
        if (chord->Item().HasNotes()) levels = std::max(levels, CountBeams(*beam.group, *chord));
    const int depth = (levels - 1) * styles.Scale(styles.BeamDistance(), first.size);
    const int half = styles.Scale(styles.BeamThickness(), first.size) / 2;
    const auto heightOf = [&](const EngravedChord& chord) {
        return beam.homeY + styles.Scale(chord.ToHome(chord.stemEnd, styles), chord.homeSize);
    };
    const auto [low, high] = std::minmax({heightOf(first), heightOf(last)});
    const bool isUp = first.layout.IsStemUp();
    return {first.PageX(0, styles), high + half + (isUp ? 0 : depth),
            last.PageX(last.layout.headWidth, styles), low - half - (isUp ? depth : 0)};
}

void Move(const PlacedBeam& beam, int dy, const EngravingStyles& styles) {
    for (EngravedChord* const chord : *beam.group)
        if (chord->Item().HasNotes())
            chord->stemEnd = chord->FromHome(chord->ToHome(chord->stemEnd, styles) +
                                                 styles.Unscale(dy, chord->homeSize),
                                             styles);
}

} // namespace

void PartBeams(std::span<const PlacedBeam> beams, const EngravingStyles& styles) {
    constexpr int gap = 36; // 1/32 spaces: more than between the beams of a group
    const auto part = [&](const PlacedBeam& beam, const PlacedBeam& other, bool bothMove) {
        const PageRect own = Measure(beam, styles);
        const PageRect there = Measure(other, styles);
        const int up = there.top + gap - own.bottom;
        const int down = own.top + gap - there.bottom;
        if (own.right <= there.left || there.right <= own.left || up <= 0 || down <= 0) return;
        const bool goesUp = bothMove ? beam.homeY > other.homeY : up <= down;
        const int way = goesUp ? up : -down;
        Move(beam, bothMove ? way / 2 : way, styles);
        if (bothMove) Move(other, way / 2 - way, styles);
    };
    for (size_t i = 0; i < beams.size(); ++i) {
        if (!SpansStaves(*beams[i].group)) continue;
        for (size_t j = 0; j < beams.size(); ++j) {
            const bool bothMove = SpansStaves(*beams[j].group);
            if (i != j && (!bothMove || (i < j && beams[i].homeY != beams[j].homeY)))
                part(beams[i], beams[j], bothMove);
        }
    }
}
