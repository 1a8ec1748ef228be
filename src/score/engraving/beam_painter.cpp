/*
 * Gives the stems of a beamed group their ends and then draws the beams between them. PlaceStems
 * must come first, after the directions are chosen: it stores a stemEnd in the chords, and Draw
 * gets its heights by interpolating between the first and the last of these. Groups on one stave,
 * groups across staves and tremolos between stemless notes are placed in separate ways but drawn
 * by the same code, one level at a time from the stem ends inwards. Positions along the beam are x
 * on the page, so chords of different sizes can be compared.
 */
#include "score/engraving/beam_painter.h"

#include "score/engraving/beam_line.h"
#include "score/engraving/stem_length.h"
#include "score/engraving/tab_rhythm.h"
#include "score/housestyle/stave_type.h"
#include "score/notes/note_rest.h"
#include "score/painting/music_painter.h"
#include "score/staves/stave_units.h"

#include <algorithm>
#include <climits>

namespace {

// A beam that only one stem has points to the note that its own belongs with.
bool PointsLeft(const BeamGroup& group, size_t index) {
    const NoteRest& noteRest = group[index]->Item();
    bool left = index > 0;
    if (index > 0 && index + 1 < group.size()) {
        const int length = noteRest.GetDuration();
        // Pairs are counted from the start of the bar. With a semiquaver of length 4, one at 12
        // gives 12 % 8 = 4 and points left, to the dotted quaver before it; one at 8 starts a pair
        // and points right. The first stem of a group points right and the last one left, without
        // this test.
        const bool startsPair = length > 0 && noteRest.Position() % (2 * length) == 0;
        left = !startsPair && noteRest.Beam() != BeamSetting::Subgroup;
    }
    // The user's flip reverses whichever side was found.
    return left != noteRest.FlipFractionalBeam();
}

} // namespace

int BeamPainter::StemX(const EngravedChord& chord) const {
    return chord.PageX(chord.layout.StemX(styles_.StemWidth()), styles_);
}

// Level, half way between the staves' notes. Stems from the side opposite to the inner beams reach
// through them.
void BeamPainter::PlaceBetweenStaves(const BeamGroup& group) const {
    // The innermost heads on either side, all as heights on the home stave. Heads at 100 above and
    // -60 below put the beam at 20. Both sides need a note, or the starting extremes would get
    // into the sum; ChooseDirection sees to that for groups that span staves.
    int above = INT_MAX;
    int below = INT_MIN;
    for (const EngravedChord* chord : group) {
        if (chord->Item().IsRest()) continue;
        if (chord->layout.IsStemUp())
            below = std::max(below, chord->ToHome(chord->layout.Highest().y, styles_));
        else
            above = std::min(above, chord->ToHome(chord->layout.Lowest().y, styles_));
    }
    const EngravedChord& first = FirstChord(group);
    const EngravedChord& last = LastChord(group);
    const bool ownerUp = first.layout.IsStemUp();
    const int distance = styles_.Scale(styles_.BeamDistance(), group.front()->size);
    // Unless the user moved its ends.
    const int start = first.Item().GetDy(styles_.GetPart());
    const int rise = last.Item().GetDy(styles_.GetPart()) - start;
    // At least 1, so that stems at the same x don't divide by zero.
    const int width = std::max(StemX(last) - StemX(first), 1);
    for (EngravedChord* chord : group) {
        if (chord->Item().IsRest()) continue;
        const int moved = start + rise * (StemX(*chord) - StemX(first)) / width;
        chord->stemEnd = chord->FromHome((above + below) / 2 + moved, styles_);
        chord->isBeamBetweenStaves = true;
        if (chord->layout.IsStemUp() == ownerUp) continue;
        const int onPage =
            styles_.Scale((CountFlags(chord->Item()) - 1) * distance, chord->homeSize);
        // Inner beams are stacked towards the heads of the first chord, so stems from the other
        // side must go past the outer beam. With the first stem up, three flags and a distance of
        // 24, such a stem goes 48 further down; with one flag it gets nothing extra.
        chord->innerBeams = (ownerUp ? -1 : 1) * styles_.Unscale(onPage, chord->staveSize);
    }
}

// The strokes of a tremolo between notes without stems: at the height of their heads.
void BeamPainter::PlaceBetweenHeads(const BeamGroup& group) const {
    constexpr int steepest = 32;
    EngravedChord& first = *group.front();
    EngravedChord& last = *group.back();
    const auto middleOf = [](const EngravedChord& chord) {
        return (chord.layout.Highest().y + chord.layout.Lowest().y) / 2;
    };
    // At most a space of slant, however far apart the notes are.
    const int rise = std::clamp(middleOf(last) - middleOf(first), -steepest, steepest);
    const int distance = styles_.Scale(styles_.BeamDistance(), first.size);
    const int inward = first.layout.IsStemUp() ? -1 : 1;
    // Moves the outer stroke out by half the bundle, so that the bundle as a whole is centred on
    // the heads. Three strokes 24 apart around 40, with the direction up, lie at 64, 40 and 16.
    const int middle = (middleOf(first) + middleOf(last)) / 2 -
                       inward * (CountBeams(group, first) - 1) * distance / 2;
    first.stemEnd = middle - rise / 2;
    last.stemEnd = middle + rise / 2;
}

void BeamPainter::PlaceStems(const BeamGroup& group) const {
    if (SpansStaves(group)) return PlaceBetweenStaves(group);
    if (!FirstChord(group).hasStem) return PlaceBetweenHeads(group);
    const StaveType* const type = FirstChord(group).staveType;
    const bool hasFrets = FirstChord(group).layout.hasFrets;
    const bool stemsUp = FirstChord(group).layout.IsStemUp();
    // Multiplying by this turns heights into distances in the direction of the stems, so PlaceBeam
    // sees one case. The results are multiplied by it again on the way back.
    const int side = stemsUp ? 1 : -1;
    std::vector<BeamStem> stems;
    BeamLineWishes wishes;
    wishes.isLevel = hasFrets || (type && type->LevelBeams);
    wishes.nearest = NearestToMiddle(FirstChord(group).size);
    for (const EngravedChord* chord : group) {
        if (chord->Item().IsRest()) continue;
        const int position = hasFrets ? 0 : side * chord->GetStemSidePosition();
        // The frets come first, because their stems don't depend on a position; they need a stave
        // type, which is dereferenced here.
        const int end = hasFrets ? TabStemEnd(chord->Item(), *type, styles_)
                        : styles_.Rules().GetNewBeamPositionRule()
                            ? BeamedStemEnd(chord->Item(), position, styles_)
                            : StemEnd(chord->Item(), position, styles_);
        stems.push_back({StemX(*chord), position, end});
        wishes.beams = std::max(wishes.beams, CountBeams(group, *chord));
    }
    BeamLineEnds line = PlaceBeam(stems, wishes, styles_);
    // The user moves both ends by the stems there.
    const PartSelection& part = styles_.GetPart();
    line.start += side * FirstChord(group).Item().GetDy(part);
    line.end += side * LastChord(group).Item().GetDy(part);
    const int width = std::max(stems.back().x - stems.front().x, 1);
    for (EngravedChord* chord : group) {
        if (chord->stave != FirstChord(group).stave) continue; // a rest that stayed at home
        const int along = StemX(*chord) - stems.front().x;
        // A line from 100 to 132 over a width of 160 gives a stem at 40 the end 100 + 32 * 40 /
        // 160 = 108, or -108 with stems down. Rests get a height as well, and the side on which
        // the beam passes them.
        chord->stemEnd = side * (line.start + (line.end - line.start) * along / width);
        if (chord->Item().IsRest()) chord->beamSide = side;
    }
}

// Strokes of a tremolo stand free of the stems, as the rules want them, or of the heads.
BeamPainter::Span BeamPainter::StrokeBetween(const BeamGroup& group, int level) const {
    constexpr int gap = 24;
    const EngravedChord& first = *group.front();
    const EngravedChord& last = *group.back();
    if (!first.hasStem) {
        int accidentals = 0;
        for (const Accidental& accidental : last.accidentals)
            accidentals = std::min<int>(accidentals, accidental.x);
        // From the right of the first heads to the left of the last note's outermost accidental.
        // One at -30 makes the stroke end at -54 from those heads.
        return {first.PageX(first.layout.headWidth + gap, styles_),
                last.PageX(accidentals - gap, styles_)};
    }
    enum Style { AllTouch, OuterTouches, NoneTouches };
    const int style = styles_.Rules().GetDoubleTremoloStyle();
    const int halfStem = (styles_.Scale(styles_.StemWidth(), first.size | first.staveSize) + 1) / 2;
    const bool touches = style == AllTouch || (style == OuterTouches && level == 0);
    // A stroke that touches covers the full width of the stem. With a half stem of 2 it begins at
    // -2 from the stem's middle, otherwise at 22.
    const int inward = touches ? -halfStem : gap - halfStem;
    return {StemX(first) + inward, StemX(last) - inward};
}

int BeamPainter::HeightAt(const BeamGroup& group, int x) const {
    const EngravedChord& first = FirstChord(group); // rests stand where they have room
    const EngravedChord& last = LastChord(group);
    const bool isBetween = SpansStaves(group);
    const auto endOf = [&](const EngravedChord& chord) {
        // Across staves, each end is relative to its own stave and has to be brought to the home
        // stave before the two can be compared.
        return isBetween ? chord.ToHome(chord.stemEnd, styles_) : chord.stemEnd;
    };
    const int width = std::max(StemX(last) - StemX(first), 1);
    const int start = endOf(first);
    // In 64 bits, because the product of a rise and a distance on the page can exceed an int. An x
    // beyond the outer stems, as at the edges of a beam, continues the same slope.
    const int64_t rise = endOf(last) - start;
    return start + static_cast<int>(rise * (x - StemX(first)) / width);
}

void BeamPainter::DrawLevel(const BeamGroup& group, int level, MusicPainter& painter) const {
    const EngravedChord& owner = FirstChord(group);
    const int inward = owner.layout.IsStemUp() ? -1 : 1;
    const int shift = inward * level * styles_.Scale(styles_.BeamDistance(), owner.size);
    const int halfStem = (styles_.Scale(styles_.StemWidth(), owner.size | owner.staveSize) + 1) / 2;
    const int stubLength = styles_.Scale(owner.layout.headWidth, owner.size | owner.staveSize);
    const auto heightAt = [&](int x) { return HeightAt(group, x) + shift; };
    const auto draw = [&](int from, int to, const EngravedChord& chord) {
        DrawRequest request{.item = &chord.Item(), .subPart = NoteRestPart::Stem};
        if (chord.Item().HideBeam()) request.flags |= DrawRequest::Hidden;
        painter.DrawBeamLine(request, {from, heightAt(from)}, {to, heightAt(to)});
    };
    const auto hasLevel = [&](size_t i) { return CountBeams(group, *group[i]) > level; };

    for (size_t i = 0; i < group.size(); ++i) {
        if (!hasLevel(i)) continue;
        size_t end = i;
        // A run ends before a chord with fewer beams, and inside the outer beam also where a
        // subgroup starts. With 1, 2, 2 and 1 beams, level 0 joins all four and level 1 only the
        // middle two. Rests with enough flags carry the run on.
        while (end + 1 < group.size() && hasLevel(end + 1) &&
               (level == 0 || group[end + 1]->Item().Beam() != BeamSetting::Subgroup))
            ++end;
        const int x = StemX(*group[i]);
        if (end > i) {
            // The beams of the notes' own value come first and the strokes lie inside them: with
            // one flag and two strokes, level 0 is a beam and levels 1 and 2 are strokes.
            const bool isStroke =
                StartsTremolo(*group.front()) && level >= CountFlags(group.front()->Item());
            const Span span = isStroke ? StrokeBetween(group, level)
                                       : Span{x - halfStem, StemX(*group[end]) + halfStem};
            draw(span.left, span.right, *group[i]);
        } else if (group[i]->Item().HasNotes()) {
            const bool left = PointsLeft(group, i);
            const size_t neighbour = left ? (i > 0 ? i - 1 : i) : std::min(i + 1, group.size() - 1);
            // Half the way to the neighbour at most, so that stubs from both sides don't overlap.
            // If a flip points the stub out of the group, there is no neighbour and it keeps its
            // full length.
            const int room = std::abs(StemX(*group[neighbour]) - x) / 2;
            const int length = neighbour == i ? stubLength : std::min(stubLength, room);
            draw(left ? x - length : x - halfStem, left ? x + halfStem : x + length, *group[i]);
        }
        // The run is done, so the loop goes on behind it.
        i = end;
    }
}

void BeamPainter::Draw(const BeamGroup& group, MusicPainter& painter) const {
    const EngravedChord& owner = FirstChord(group);
    const int y = painter.GetYOrigin();
    const uint8_t staveSize = painter.GetYSize();
    // Heights of a group that visits another stave as a whole are relative to that stave, so the
    // origin moves there. Those of a group across staves were converted to the home stave, and
    // moving the origin would count the shift twice.
    if (owner.IsVisitor() && !SpansStaves(group))
        painter.SetYOrigin(y + owner.shift, owner.staveSize);
    // The beams' x values are already those of the page, so an origin left in place would move
    // them.
    painter.ClearXOrigin();
    painter.AddSizeBits(owner.size);
    painter.SetBar(owner.bar);
    const int levels = CountLevels(group);
    for (int level = 0; level < levels; ++level)
        DrawLevel(group, level, painter);
    painter.ClearSizeBits();
    painter.SetYOrigin(y, staveSize);
}
