#include "score/engraving/beams_between_staves.h"

#include "score/notes/note_rest.h"
#include "score/painting/page_geometry.h"

#include <algorithm>

namespace {

// With all its levels, on the page.
PageRect Measure(const BeamBetweenStaves& beam, const EngravingStyles& styles) {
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

void Move(const BeamBetweenStaves& beam, int dy, const EngravingStyles& styles) {
    for (EngravedChord* const chord : *beam.group)
        if (chord->Item().HasNotes())
            chord->stemEnd = chord->FromHome(chord->ToHome(chord->stemEnd, styles) +
                                                 styles.Unscale(dy, chord->homeSize),
                                             styles);
}

} // namespace

void PartBeams(std::span<const BeamBetweenStaves> beams, const EngravingStyles& styles) {
    constexpr int gap = 20; // 1/32 spaces
    for (size_t i = 0; i < beams.size(); ++i)
        for (size_t j = i + 1; j < beams.size(); ++j) {
            if (beams[i].homeY == beams[j].homeY) continue;
            const bool isFirstUpper = beams[i].homeY > beams[j].homeY;
            const BeamBetweenStaves& upper = beams[isFirstUpper ? i : j];
            const BeamBetweenStaves& lower = beams[isFirstUpper ? j : i];
            const PageRect above = Measure(upper, styles);
            const PageRect below = Measure(lower, styles);
            const int missing = below.top + gap - above.bottom;
            const bool areApart = above.right <= below.left || below.right <= above.left ||
                                  missing <= 0 || above.top + gap <= below.bottom;
            if (areApart) continue;
            Move(upper, missing / 2, styles);
            Move(lower, missing / 2 - missing, styles);
        }
}
