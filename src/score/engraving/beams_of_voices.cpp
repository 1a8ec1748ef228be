#include "score/engraving/beams_of_voices.h"

#include "score/bars/bar.h"
#include "score/engraving/beam_painter.h"
#include "score/notes/note_rest.h"

#include <algorithm>
#include <iterator>
#include <vector>

namespace {

constexpr int kGap = 16; // 1/32 spaces

bool AreOnOneSide(const EngravedChord& chord, const EngravedChord& other) {
    const bool isOneVoice = &chord.bar->GetStave() == &other.bar->GetStave() &&
                            chord.Item().Voices() == other.Item().Voices();
    return chord.stave == other.stave && chord.layout.IsStemUp() == other.layout.IsStemUp() &&
           !isOneVoice && !chord.Item().IsGraceNote() && !other.Item().IsGraceNote();
}

// Of the heads next to the beam.
double MeanHeight(const BeamGroup& group) {
    int sum = 0;
    int count = 0;
    for (const EngravedChord* const chord : group) {
        if (chord->Item().IsRest()) continue;
        sum += chord->layout.StemSideHead().y;
        ++count;
    }
    return static_cast<double>(sum) / count;
}

// Else the stems of the other voice would go through its beam.
bool IsOuter(const BeamGroup& group, const BeamGroup& other) {
    const EngravedChord& first = FirstChord(group);
    const double above = MeanHeight(group) - MeanHeight(other);
    if (above == 0) return first.Item().Voices() < FirstChord(other).Item().Voices();
    return (above > 0) == first.layout.IsStemUp();
}

void Part(const PlacedBeam& beam, const PlacedBeam& other, const EngravingStyles& styles) {
    const PageRect own = MeasureBeam(beam, styles);
    const PageRect there = MeasureBeam(other, styles);
    const int up = there.top + kGap - own.bottom;
    const int down = own.top + kGap - there.bottom;
    if (own.right <= there.left || there.right <= own.left || up <= 0 || down <= 0) return;
    const bool isUp = FirstChord(*beam.group).layout.IsStemUp();
    const bool isOuter = IsOuter(*beam.group, *other.group);
    const PlacedBeam& outer = isOuter ? beam : other;
    const int distance = isOuter == isUp ? up : down;
    if (!IsMovedByUser(outer, styles.GetPart()))
        MoveBeam(outer, isUp ? distance : -distance, styles);
}

void KeepStemsOff(const BeamGroup& group, const EngravingStyles& styles) {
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
        if (side * chord.stemEnd > end) ShortenStem(chord, side * end, styles);
    }
}

} // namespace

void PartVoices(std::span<const PlacedBeam> all, const EngravingStyles& styles) {
    std::vector<PlacedBeam> beams;
    std::ranges::copy_if(all, std::back_inserter(beams), [](const PlacedBeam& beam) {
        // On tablature all voices show one rhythm.
        return !SpansStaves(*beam.group) && !FirstChord(*beam.group).layout.hasFrets;
    });
    for (size_t i = 0; i < beams.size(); ++i)
        for (size_t j = i + 1; j < beams.size(); ++j)
            if (AreOnOneSide(FirstChord(*beams[i].group), FirstChord(*beams[j].group)))
                Part(beams[i], beams[j], styles);
    for (const PlacedBeam& beam : beams)
        KeepStemsOff(*beam.group, styles);
}
