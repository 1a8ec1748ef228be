// Tuplets among the slurs and the other tuplets of their notes.
#include "score/lines/lines_in_progress.h"
#include "score/lines/slur.h"
#include "score/lines/slur_shape.h"
#include "score/notes/note_rest.h"
#include "score/notes/tuplet_list.h"
#include "score/signatures/tuplet.h"

#include <algorithm>
#include <climits>
#include <cstdlib>

// From a note of the tuplet to another one.
bool LinesInProgress::IsSlurWithin(const OpenLine& slur, const OpenLine& tuplet) const {
    // The slur must be magnetic and share a voice with the tuplet. Its end may lie up to
    // kTupletRounding past the tuplet's end, but its start has no such allowance.
    return slur.line->TypeId() == TypeCode::Slur && slur.line->IsMagnetic() &&
           slur.line->SharesVoice(tuplet.line->Voices()) && slur.start >= tuplet.start &&
           slur.end <= tuplet.end + kTupletRounding;
}

// Slurs that reach beyond a tuplet lead over its number or its bracket.
void LinesInProgress::MarkTuplets(const PartSelection& part, const MusicOptions& rules) {
    for (const OpenLine& open : open_) {
        const auto* tuplet = As<Tuplet>(open.line);
        if (!tuplet) continue;
        // The piece gets its final height here, first along its notes and then outside inner
        // tuplets, because the limits stored in the anchors below are measured from it.
        LinePiece piece = MakePiece(open, part);
        tuplet->FollowNotes(anchors_, GetNotePlace(open, part), rules, piece);
        KeepOutsideInner(open, part, rules, piece);
        const bool hasBracket = tuplet->ShowsBracket();
        // A bracket with such a slur leaves the anchors alone, since KeepOutsideSlurs moves
        // brackets outward from these slurs. Limits here would push the slur outward as well.
        const bool isOutside = hasBracket && std::ranges::any_of(open_, [&](const OpenLine& other) {
                                   return IsSlurWithin(other, open);
                               });
        if (isOutside || tuplet->GetNumberFormat() == Tuplet::NumberFormat::None) continue;

        const int width = std::max(piece.endX - piece.startX, 1);
        const int middle = piece.startX + width / 2;
        const auto isUnderIt = [&](const SlurAnchor& anchor) {
            // The end is exclusive: a note that starts just as the tuplet ends no longer lies
            // under it.
            return anchor.position >= open.start &&
                   anchor.position < open.start + tuplet->GetLength() &&
                   anchor.noteRest->SharesVoice(tuplet->Voices());
        };
        // Stays at INT_MAX if no note lies under the tuplet. The loop below then skips each anchor
        // before it adds the tolerance, so the sum can't overflow.
        int nearest = INT_MAX; // to the number
        for (const SlurAnchor& anchor : anchors_)
            if (isUnderIt(anchor))
                nearest = std::min(nearest, std::abs(anchor.headCentre - middle));
        constexpr int tolerance = 24;
        constexpr int gap = 8;
        const int half = Tuplet::GetDigitHeight(tuplet->GetText().Measure(part)) / 2 + gap;
        for (SlurAnchor& anchor : anchors_) {
            if (!isUnderIt(anchor)) continue;
            // Without a bracket only the notes next to the number matter. With heads at 40, 80,
            // 120 and 160 and the middle at 100, nearest is 20, so heads up to 44 away count:
            // those at 80 and 120.
            if (!hasBracket && std::abs(anchor.headCentre - middle) > nearest + tolerance) continue;
            // Height of the sloping tuplet at this head. From 100 to 120 over a width of 200, a
            // head 50 behind the start gets 105.
            const int y = piece.startY +
                          (piece.endY - piece.startY) * (anchor.headCentre - piece.startX) / width;
            if (tuplet->IsPlacedAbove())
                anchor.tupletTop = y + half;
            else
                anchor.tupletBottom = y - half;
        }
    }
}

// A tuplet stands outside those within it, with their numbers.
void LinesInProgress::KeepOutsideInner(const OpenLine& open, const PartSelection& part,
                                       const MusicOptions& rules, LinePiece& piece) const {
    const auto* tuplet = As<Tuplet>(open.line);
    if (!tuplet || !tuplet->IsAutoPositioned()) return;
    const bool isAbove = tuplet->IsPlacedAbove();
    const int side = isAbove ? 1 : -1;
    int missing = 0;
    for (const OpenLine& other : open_) {
        const auto* inner = As<Tuplet>(other.line);
        if (!inner || &other == &open) continue;
        // An inner tuplet must be strictly shorter. This ends the recursion below and keeps two
        // equally long tuplets from pushing each other.
        const bool isWithin = inner->SharesVoice(tuplet->Voices()) && other.start >= open.start &&
                              inner->GetLength() < tuplet->GetLength() &&
                              other.start < open.start + tuplet->GetLength();
        if (!isWithin) continue;
        LinePiece within = MakePiece(other, part);
        inner->FollowNotes(anchors_, GetNotePlace(other, part), rules, within);
        // The inner tuplet may have to make room for others within it, so its own shift must be
        // known before it is measured.
        KeepOutsideInner(other, part, rules, within);
        if (inner->IsPlacedAbove() != isAbove) continue;
        constexpr int gap = 8;
        const int numbers = Tuplet::GetDigitHeight(inner->GetText().Measure(part)) / 2 +
                            Tuplet::GetDigitHeight(tuplet->GetText().Measure(part)) / 2;
        const int width = std::max(piece.endX - piece.startX, 1);
        // Both tuplets are straight, so the distance between them is greatest at one end of the
        // inner one and two points are enough.
        for (const PagePoint& point :
             {PagePoint{within.startX, within.startY}, PagePoint{within.endX, within.endY}}) {
            const int y =
                piece.startY + (piece.endY - piece.startY) * (point.x - piece.startX) / width;
            // With the inner end at 60, this tuplet at 50 and numbers of 20, an upper tuplet lacks
            // 10 + 20 + 8 = 38. The side turns the sign for lower ones.
            missing = std::max(missing, side * (point.y - y) + numbers + gap);
        }
    }
    // Both ends move alike, which keeps the slope. As missing starts at 0, a tuplet is never
    // pulled inward.
    piece.startY += side * missing;
    piece.endY += side * missing;
}

// Brackets stand outside the slurs of their own notes.
void LinesInProgress::KeepOutsideSlurs(const OpenLine& open, const PartSelection& part,
                                       const MusicOptions& rules, LinePiece& piece) const {
    const auto* tuplet = As<Tuplet>(open.line);
    if (!tuplet || !tuplet->ShowsBracket() || !tuplet->IsAutoPositioned()) return;
    constexpr int gap = 12;
    constexpr int steps = 4;
    const int side = tuplet->IsPlacedAbove() ? 1 : -1;
    const int half = Tuplet::GetDigitHeight(tuplet->GetText().Measure(part)) / 2;
    int missing = 0;
    for (const OpenLine& other : open_) {
        if (!IsSlurWithin(other, open)) continue;
        const auto& slur = static_cast<const Slur&>(*other.line);
        LinePiece slurPiece = MakePiece(other, part);
        // The slur is laid out on the same anchors as the notes, so that its curve can be compared
        // with the bracket.
        slur.FollowNotes(anchors_, GetNotePlace(other, part), rules, slurPiece);
        if (slur.IsFlipped(part) == tuplet->IsPlacedAbove()) continue; // on the other side
        const PointList curve = slur.GetCurve(slurPiece, part, rules);
        // The curve is compared at five evenly spaced places of the bracket, both ends included:
        // 0, 50, 100, 150 and 200 for a width of 200.
        for (int i = 0; i <= steps; ++i) {
            const int x = piece.startX + (piece.endX - piece.startX) * i / steps;
            const int y = piece.startY + (piece.endY - piece.startY) * i / steps;
            // The number sits at the middle and reaches half its height towards the slur, so more
            // room is needed there.
            const int room = i == steps / 2 ? gap + half : gap;
            missing = std::max(missing, side * (SlurCurveHeightAt(curve, x) - y) + room);
        }
    }
    piece.startY += side * missing;
    piece.endY += side * missing;
}
