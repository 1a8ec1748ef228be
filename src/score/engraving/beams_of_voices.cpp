#include "score/engraving/beams_of_voices.h"

#include "score/engraving/beam_painter.h"
#include "score/notes/note_rest.h"

#include <algorithm>
#include <tuple>

namespace {

constexpr int kGap = 16; // 1/32 spaces

bool AreOnOneSide(const EngravedChord& chord, const EngravedChord& other) {
    return chord.stave == other.stave && chord.layout.IsStemUp() == other.layout.IsStemUp() &&
           chord.Item().Voices() != other.Item().Voices() && !chord.Item().IsGraceNote() &&
           !other.Item().IsGraceNote();
}

// Where the user chose the stems they stay.
void Part(const PlacedBeam& beam, const PlacedBeam& other, const EngravingStyles& styles) {
    const PageRect own = MeasureBeam(beam, styles);
    const PageRect there = MeasureBeam(other, styles);
    if (own.right <= there.left || there.right <= own.left) return;
    const bool isUp = FirstChord(*beam.group).layout.IsStemUp();
    const bool isOuter = (own.top + own.bottom > there.top + there.bottom) == isUp;
    const PlacedBeam& outer = isOuter ? beam : other;
    const auto& [outside, inside] = isOuter ? std::tie(own, there) : std::tie(there, own);
    const int missing = kGap + (isUp ? inside.top - outside.bottom : outside.top - inside.bottom);
    const bool isMoved = FirstChord(*outer.group).Item().GetDy(styles.GetPart()) != 0;
    if (missing > 0 && !isMoved) MoveBeam(outer, isUp ? missing : -missing, styles);
}

void KeepStemsOff(const BeamGroup& group, const EngravingStyles& styles) {
    constexpr int shortest = 48;
    const EngravedChord& first = FirstChord(group);
    const EngravedChord& last = LastChord(group);
    const BeamPainter beams(styles);
    const int side = first.layout.IsStemUp() ? 1 : -1;
    const int depth =
        (CountLevels(group) - 1) * styles.BeamDistance() + styles.BeamThickness() / 2 + kGap;
    const StandingChords& standing = *first.standing;
    for (auto next = std::ranges::lower_bound(standing, GetPlace(&first), {}, GetPlace);
         next != standing.end() && GetPlace(*next) < GetPlace(&last); ++next) {
        EngravedChord& chord = **next;
        if (!chord.hasStem || chord.isBeamed || !AreOnOneSide(chord, first)) continue;
        const int x = chord.PageX(chord.layout.StemX(styles.StemWidth()), styles);
        const int end = side * beams.HeightAt(group, x) - styles.Scale(depth, first.size);
        const int head = side * chord.layout.StemSideHead().y;
        if (side * chord.stemEnd > end && end - head >= shortest) chord.stemEnd = side * end;
    }
}

} // namespace

void PartVoices(std::span<const PlacedBeam> beams, const EngravingStyles& styles) {
    for (size_t i = 0; i < beams.size(); ++i) {
        const BeamGroup& group = *beams[i].group;
        if (SpansStaves(group)) continue;
        for (size_t j = i + 1; j < beams.size(); ++j)
            if (AreOnOneSide(FirstChord(group), FirstChord(*beams[j].group)) &&
                !SpansStaves(*beams[j].group))
                Part(beams[i], beams[j], styles);
    }
    for (const PlacedBeam& beam : beams)
        if (!SpansStaves(*beam.group)) KeepStemsOff(*beam.group, styles);
}
