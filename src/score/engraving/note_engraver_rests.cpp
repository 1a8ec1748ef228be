// Where rests stand: out of the way of notes, beams and each other.
#include "score/bars/bar.h"
#include "score/engraving/beam_painter.h"
#include "score/engraving/note_engraver.h"
#include "score/engraving/stem_length.h"
#include "score/housestyle/stave_type.h"
#include "score/notes/note_rest.h"
#include "score/staves/stave_units.h"

#include <algorithm>
#include <climits>
#include <iterator>

namespace {

// Rests have no height before that.
bool IsPlaced(const EngravedChord& rest) {
    return rest.highest > rest.lowest;
}

// Rests move by whole spaces, away from what they would cover.
int ToSpaces(int overlap) {
    return overlap > 0 ? (overlap + kSpace - 1) / kSpace * kSpace : 0;
}

// From beams whose inner edge is so far outside the middle of the stave.
int MoveOffBeam(int side, int innerEdge, int bottom, int top) {
    constexpr int gap = 8;
    return -side * ToSpaces((side > 0 ? top : -bottom) + gap - innerEdge);
}

} // namespace

// Of another voice at its place, that looks alike: both are one sign.
const EngravedChord* NoteEngraver::FindSameRest(const EngravedChord& rest) const {
    const NoteRest& item = rest.Item();
    const auto same = std::ranges::find_if(ChordsBeside(rest), [&](const EngravedChord* other) {
        const NoteRest& there = other->Item();
        return other != &rest && there.IsRest() && IsPlaced(*other) &&
               !there.IsHiddenIn(styles_.GetPart()) &&
               there.DurationCode() == item.DurationCode() && there.Dots() == item.Dots() &&
               other->layout.direction == rest.layout.direction;
    });
    return same == ChordsBeside(rest).end() ? nullptr : *same;
}

// How far a rest moves out, in whole spaces, so that it is not printed over another voice's notes.
// Those of the third voice have their stems on the side of the first one's rests.
int NoteEngraver::ClearanceOfRest(const EngravedChord& rest, int bottom, int top) const {
    if (!rest.layout.IsForced()) return 0;
    constexpr int gapToStem = 8;
    const bool isUpper = rest.layout.IsStemUp();
    const int innerEdge = isUpper ? bottom : -top;
    int overlap = 0;
    for (const EngravedChord* const each : ChordsBeside(rest)) {
        const EngravedChord& other = *each;
        if (other.stave != rest.stave || other.Item().IsGraceNote() ||
            other.Item().IsHiddenIn(styles_.GetPart()))
            continue;
        if (!other.articulations.signs.empty()) {
            const ArticulationLayout& signs = other.articulations;
            overlap = std::max(overlap, (isUpper ? signs.top : -signs.bottom) - innerEdge);
        }
        if (other.Item().IsRest()) continue;
        const int head = (isUpper ? other.highest : -other.lowest) + kHalfSpace;
        overlap = std::max(overlap, head - innerEdge);
        if (!other.hasStem || other.layout.IsStemUp() != isUpper) continue;
        const int stem = (isUpper ? other.stemEnd : -other.stemEnd) + gapToStem;
        overlap = std::max(overlap, stem - innerEdge);
    }
    int distance = ToSpaces(overlap);
    for (const EngravedChord* const other : ChordsBeside(rest)) {
        if (!other->Item().IsRest() || other == &rest || !IsPlaced(*other) ||
            other->stave != rest.stave || other->Item().IsHiddenIn(styles_.GetPart()))
            continue;
        const int inner = isUpper ? other->lowest : -other->highest;
        const int outer = isUpper ? other->highest : -other->lowest;
        if (innerEdge + distance < outer && innerEdge + distance + top - bottom > inner)
            distance = ToSpaces(outer - innerEdge);
    }
    return isUpper ? distance : -distance;
}

// A rest of the third voice lies below the notes of the first that sound there, one of the fourth
// above those of the second: in the middle of the stave, or beside it. Nothing where there is no
// room between the voices.
std::optional<int> NoteEngraver::FindRestBetweenVoices(const EngravedChord& rest,
                                                       const SymbolExtents& extents) const {
    const NoteRest& item = rest.Item();
    const auto outerVoice = static_cast<uint8_t>(item.Voices() >> 2);
    if (!rest.layout.IsForced() || !rest.staveType || outerVoice == 0) return std::nullopt;
    int above = INT_MAX; // the room ends there
    int below = INT_MIN;
    bool hasOuterVoice = false;
    for (const EngravedChord* const each : *rest.standing) {
        const EngravedChord& other = *each;
        const NoteRest& chord = other.Item();
        if (other.stave != rest.stave || other.bar != rest.bar || chord.IsGraceNote() ||
            chord.Voices() == item.Voices() || chord.IsHiddenIn(styles_.GetPart()) ||
            chord.Position() > item.Position() ||
            rest.bar->GetNoteRestEnd(chord) <= item.Position())
            continue;
        const bool isRestBeside =
            chord.IsRest() && chord.Position() == item.Position() && IsPlaced(other);
        if (chord.IsRest() && !isRestBeside) continue;
        hasOuterVoice = hasOuterVoice || chord.Voices() == outerVoice;
        const int halfHead = chord.IsRest() ? 0 : kHalfSpace;
        if (chord.SharesVoice(kUpperVoices))
            above = std::min(above, other.lowest - halfHead);
        else
            below = std::max(below, other.highest + halfHead);
    }
    if (!hasOuterVoice) return std::nullopt;
    int y = rest.staveType->RestOffset(item.DurationCode(), StaveType::RestPlace::Ordinary);
    if (above < INT_MAX) y -= ToSpaces(y + extents.top - above);
    if (below > INT_MIN) y += ToSpaces(below - y - extents.bottom);
    if (y + extents.top > above) return std::nullopt;
    return y;
}

// How far a rest moves out of the way of a beam that reaches over it, in whole spaces.
int NoteEngraver::ClearanceFromBeam(const EngravedChord& rest, int bottom, int top) const {
    if (rest.beamSide == 0) return 0;
    const int beams = (CountFlags(rest.Item()) - 1) * styles_.BeamDistance();
    const int inner = rest.beamSide * rest.stemEnd -
                      styles_.Scale(beams + styles_.BeamThickness() / 2, rest.size);
    return MoveOffBeam(rest.beamSide, inner, bottom, top);
}

int NoteEngraver::ClearanceFromBeams(const PageRect& rest) const {
    const BeamPainter painter(styles_);
    for (const BeamGroup& group : beams_) {
        const EngravedChord& first = FirstChord(group);
        const auto next = std::ranges::find_if(
            group, [&](const EngravedChord* chord) { return chord->x > rest.left; });
        if (next == group.begin() || next == group.end() || first.IsVisitor() || !first.hasStem ||
            SpansStaves(group))
            continue;
        const int side = first.layout.IsStemUp() ? 1 : -1;
        const int beams = std::min(CountBeams(group, **std::prev(next)), CountBeams(group, **next));
        const int thickness = (beams - 1) * styles_.BeamDistance() + styles_.BeamThickness() / 2;
        const int line = std::min(side * painter.HeightAt(group, rest.left),
                                  side * painter.HeightAt(group, rest.right));
        return MoveOffBeam(side, line - styles_.Scale(thickness, first.size), rest.bottom,
                           rest.top);
    }
    return 0;
}

int NoteEngraver::ClearanceOfBarRest(const PageRect& rest, bool isUpper) const {
    constexpr int gap = kHalfSpace;
    constexpr int besideHeads = 8;
    constexpr int amongNotes = 96; // between stems or visitors it would seem to be theirs
    int overlap = 0;
    const auto keepFrom = [&](const PageRect& other, int room) {
        if (other.left > rest.right + room || other.right < rest.left - room) return;
        overlap =
            std::max(overlap, gap + (isUpper ? other.top - rest.bottom : rest.top - other.bottom));
    };
    for (const EngravedChord* const chord : standing_) {
        if (chord->Item().IsRest() || chord->isHidden) continue;
        const bool hasStemThere = chord->hasStem && chord->layout.IsStemUp() == isUpper;
        keepFrom({chord->PageX(0, styles_),
                  std::max(chord->articulations.top, chord->highest + kHalfSpace),
                  chord->PageX(chord->layout.headWidth, styles_),
                  std::min(chord->articulations.bottom, chord->lowest - kHalfSpace)},
                 hasStemThere || chord->IsVisitor() ? amongNotes : besideHeads);
        for (const Accidental& sign : chord->accidentals) {
            const SymbolExtents& extents = styles_.Extents(*sign.symbol);
            const int y = sign.position * kHalfSpace;
            keepFrom({chord->PageX(sign.x, styles_), y + extents.top,
                      chord->PageX(sign.x + extents.right, styles_), y + extents.bottom},
                     besideHeads);
        }
    }
    const int distance = ToSpaces(overlap);
    return isUpper ? distance : -distance;
}

int NoteEngraver::FindHeightOfRest(const EngravedChord& rest, const SymbolExtents& extents) const {
    if (const EngravedChord* const same = FindSameRest(rest))
        return same->stemEnd - same->Item().GetDy(styles_.GetPart());
    const auto place = !rest.layout.IsForced()  ? StaveType::RestPlace::Ordinary
                       : rest.layout.IsStemUp() ? StaveType::RestPlace::UpperVoice
                                                : StaveType::RestPlace::LowerVoice;
    int y = rest.staveType ? rest.staveType->RestOffset(rest.Item().DurationCode(), place) : 0;
    if (const std::optional<int> between = FindRestBetweenVoices(rest, extents))
        y = *between;
    else
        y += ClearanceOfRest(rest, y + extents.bottom, y + extents.top);
    const int fromBeam = ClearanceFromBeam(rest, y + extents.bottom, y + extents.top);
    const int there = y + fromBeam;
    // Between a beam and another voice's notes it stands as well as it can.
    const bool isBetween =
        fromBeam != 0 && ClearanceOfRest(rest, there + extents.bottom, there + extents.top) != 0;
    return isBetween ? y + fromBeam / 4 : there;
}
