/*
 * Beams and stems of different voices that point the same way on a stave are kept from crossing.
 * PartVoices leaves out tablature and beams between staves, then takes three steps whose order
 * counts: beams move outwards to leave the other voice's stems some length, overlapping beams are
 * parted, and stems that still reach a beam are shortened. Shortening comes last because the ends
 * are read from the final heights of the beams.
 */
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
    // With stems up, the group whose heads lie higher is the outer one; with stems down, the lower
    // one. Means of 40 and 8 with stems up make the first group outer. At equal means the smaller
    // Voices() value goes outside.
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
    // Sinking this beam below the other takes as far as raising the other above this one, so two
    // distances serve all four cases. With stems up, own from 100 to 120 and there from 90 to 110,
    // own rises by 110 + 16 - 100 = 26 if it is outer; else the other rises by 120 + 16 - 90 = 46.
    const int distance = isOuter == isUp ? up : down;
    if (!IsMovedByUser(outer, styles.GetPart()))
        MoveBeam(outer, isUp ? distance : -distance, styles);
}

// Of the other voice, with the place before the beam where it is to end, counted outwards.
struct StemAtBeam {
    EngravedChord* chord;
    int end;
};

std::vector<StemAtBeam> FindStemsAt(const BeamGroup& group, const EngravingStyles& styles) {
    const EngravedChord& first = FirstChord(group);
    const EngravedChord& last = LastChord(group);
    const BeamPainter beams(styles);
    const int side = first.layout.IsStemUp() ? 1 : -1;
    // From the middle of the outermost beam to a gap inside the innermost: with two levels, a
    // distance of 24 and a thickness of 16, that is 24 + 8 + 16 = 48.
    const int depth =
        (CountLevels(group) - 1) * styles.BeamDistance() + styles.BeamThickness() / 2 + kGap;
    const auto stemX = [&](const EngravedChord& chord) {
        return chord.PageX(chord.layout.StemX(styles.StemWidth()), styles);
    };
    const StandingChords& standing = *first.standing;
    std::vector<StemAtBeam> stems;
    for (auto next = std::ranges::lower_bound(standing, GetPlace(&first), {}, GetPlace);
         next != standing.end() && GetPlace(*next) < GetPlace(&last); ++next) {
        EngravedChord& chord = **next;
        if (!chord.hasStem || chord.isBeamed || !AreOnOneSide(chord, first)) continue;
        const int x = stemX(chord);
        if (x < stemX(first)) continue; // beside it
        const int end = side * beams.HeightAt(group, x) - styles.Scale(depth, first.size);
        if (side * chord.stemEnd > end) stems.push_back({&chord, end});
    }
    return stems;
}

// Notes of the other voice can be so near to a beam that it leaves them no stem.
void MakeRoomForStems(const PlacedBeam& beam, const EngravingStyles& styles) {
    const EngravedChord& first = FirstChord(*beam.group);
    const int side = first.layout.IsStemUp() ? 1 : -1;
    int missing = 0;
    for (const auto& [chord, end] : FindStemsAt(*beam.group, styles)) {
        // What is left for the stem between its head and its end. As the end lies a gap before the
        // beam, a head less than that gap beyond the end is still on the inner side.
        const int length = end - side * chord->layout.StemSideHead().y;
        const bool isUnderBeam = length > -kGap; // else the voices cross
        if (isUnderBeam) missing = std::max(missing, kShortestStem - length);
    }
    if (missing > 0 && !IsMovedByUser(beam, styles.GetPart()))
        MoveBeam(beam, side * styles.Scale(missing, first.staveSize), styles);
}

} // namespace

void PartVoices(std::span<const PlacedBeam> all, const EngravingStyles& styles) {
    std::vector<PlacedBeam> beams;
    std::ranges::copy_if(all, std::back_inserter(beams), [](const PlacedBeam& beam) {
        // On tablature all voices show one rhythm.
        return !SpansStaves(*beam.group) && !FirstChord(*beam.group).layout.hasFrets;
    });
    for (const PlacedBeam& beam : beams)
        MakeRoomForStems(beam, styles);
    for (size_t i = 0; i < beams.size(); ++i)
        for (size_t j = i + 1; j < beams.size(); ++j)
            if (AreOnOneSide(FirstChord(*beams[i].group), FirstChord(*beams[j].group)))
                Part(beams[i], beams[j], styles);
    // The end counts outwards, so a stem down gets it with the sign turned back.
    for (const PlacedBeam& beam : beams)
        for (const auto& [chord, end] : FindStemsAt(*beam.group, styles))
            ShortenStem(*chord, chord->layout.IsStemUp() ? end : -end, styles);
}
