/*
 * Finds the side, start, end and height of the ties of one chord. PlaceTies collects the tied
 * notes from the lowest up, lets GoesAbove choose their sides and has TiePlacer place them, by
 * PlaceByNote or by Place as the version in the rules says. After Place, KeepApart spreads them,
 * which needs their heights to be set. The index of a note also picks its head, so both lists have
 * to run in the same order.
 */
#include "score/engraving/tie_placement.h"

#include "score/housestyle/stave_type.h"
#include "score/notes/note_rest.h"
#include "score/notes/tie.h"
#include "score/staves/stave_units.h"

#include <algorithm>
#include <cstdlib>

namespace {

constexpr int kSemibreveCode = 10;

// The order counts: PlaceTies compares with ByChord by size, so that higher versions are placed by
// chord, too.
enum TieVersion { ByNote, ByNoteClearOfSeconds, ByChord };

bool GoesAbove(const ChordLayout& layout, int index, const Tie* tie, const PartSelection& part) {
    const int count = static_cast<int>(layout.heads.size());
    // In a chord of three the middle tie goes against the stem: with the stem up, index 1 goes
    // below (2 < 3); with the stem down, above (1 >= 1). The tie of a single note goes against its
    // stem as well.
    bool above = layout.IsStemUp() ? 2 * index >= count && count > 1 : index >= count / 2;
    if (layout.direction == StemDirection::kForcedUp) above = true;
    if (layout.direction == StemDirection::kForcedDown) above = false;
    // Flipping comes last and turns even a forced direction round. Without a tie object nothing is
    // flipped.
    return above != (tie && tie->flipped.Get(part));
}

class TiePlacer {
public:
    TiePlacer(const EngravedChord& chord, const EngravingStyles& styles)
        : chord_(chord), layout_(chord.layout), rules_(styles.Rules()), styles_(styles) {}

    void Place(PlacedTie& tie, bool isOutermost) const;
    // As scores of old versions have it: each tie beside its own note.
    void PlaceByNote(PlacedTie& tie) const;

private:
    // The right edge of the heads, and of the dots where ties start behind them.
    int CommonStart() const;
    int StartOf(const ChordHead& head) const;
    int StartBehindDots() const;
    bool HasNeighbourOnSide(const PlacedTie& tie) const;

    const EngravedChord& chord_;
    const ChordLayout& layout_;
    const MusicOptions& rules_;
    const EngravingStyles& styles_;
};

int TiePlacer::StartBehindDots() const {
    const Symbol& dot = styles_.GetSymbol(MusicSymbol::RhythmDot);
    // The callers add the gap of the note again, so it is taken off here. With dotsX 40, two dots
    // 16 apart, a dot 10 wide and gaps of 8 (dot) and 6 (note) this gives 68, and 74 with the
    // caller's 6: 8 behind the last dot.
    return chord_.dotsX + (chord_.Item().Dots() - 1) * rules_.GetDotDotGap() +
           styles_.Extents(dot).Width() + rules_.GetDotTieGap() - rules_.GetNoteTieGap();
}

int TiePlacer::StartOf(const ChordHead& head) const {
    return head.isReversed ? layout_.ReversedX(styles_.StemWidth()) + layout_.headWidth
                           : layout_.headWidth;
}

int TiePlacer::CommonStart() const {
    if (chord_.Item().Dots() > 0 && rules_.GetTiesBetweenNotesAfterDots()) return StartBehindDots();
    // Reversed heads stick out to the right of a stem that goes up. With the stem down they lie on
    // the left, and the right edge stays where it is.
    const bool isWider = layout_.hasReversedHeads && layout_.IsStemUp();
    return isWider ? layout_.ReversedX(styles_.StemWidth()) + layout_.headWidth : layout_.headWidth;
}

// A second lies on the side to which the tie curves.
bool TiePlacer::HasNeighbourOnSide(const PlacedTie& tie) const {
    const int other = tie.note + (tie.above ? 1 : -1);
    if (other < 0 || other >= static_cast<int>(layout_.heads.size())) return false;
    return std::abs(layout_.heads[static_cast<size_t>(other)].position -
                    layout_.heads[static_cast<size_t>(tie.note)].position) == 1;
}

void TiePlacer::PlaceByNote(PlacedTie& tie) const {
    const ChordHead& head = layout_.heads[static_cast<size_t>(tie.note)];
    const int side = tie.above ? 1 : -1;
    const int width = layout_.headWidth;
    // This compares addresses, so Highest and Lowest have to answer elements of this very list.
    const bool isOutermost = &head == (tie.above ? &layout_.Highest() : &layout_.Lowest());
    if (isOutermost && tie.above != layout_.IsStemUp() && !layout_.IsForced() &&
        rules_.GetTiesHeadsideOffsetOnSingleNotes()) {
        const int gap = tie.above ? rules_.GetTieAboveVertGap() : rules_.GetTieBelowVertGap();
        const int fromCentre =
            (tie.above ? rules_.GetTieAboveFirstGap() : rules_.GetTieBelowFirstGap()) / 2;
        // Both ends are measured from the middle of a head. A width of 32 and a first gap of 12
        // give a start of 16 + 6 = 22 and an endGap of 6 - 16 = -10: negative, it reaches in over
        // the next head.
        tie.start = width / 2 + fromCentre;
        tie.endGap = fromCentre - width / 2;
        tie.y = head.y + side * (gap + kHalfSpace);
        return;
    }
    const int reversedBy = width - styles_.StemWidth();
    tie.start = (chord_.Item().Dots() > 0 ? StartBehindDots() : width) + rules_.GetNoteTieGap();
    tie.endGap = rules_.GetNoteTieGap() + (head.isReversed ? reversedBy : 0);
    if (rules_.GetTieVersion() == ByNoteClearOfSeconds) {
        if (HasNeighbourOnSide(tie))
            tie.endGap += reversedBy;
        else if (head.isReversed)
            tie.start -= width / 2;
    }
    tie.y = head.y + side * (head.isOnLine ? rules_.GetTieOnLineDy() : rules_.GetTieOnSpaceDy());
}

void TiePlacer::Place(PlacedTie& tie, bool isOutermost) const {
    const ChordHead& head = layout_.heads[static_cast<size_t>(tie.note)];
    const int side = tie.above ? 1 : -1;
    const bool isAtStem = chord_.hasStem && tie.above == layout_.IsStemUp();
    const bool isSingle = layout_.heads.size() == 1;
    const bool hasDots = chord_.Item().Dots() > 0;

    const bool clearsHead = isAtStem ? (isSingle ? rules_.GetTiesStemsideOffsetOnSingleNotes()
                                                 : rules_.GetTiesStemsideOffsetOnChords())
                                     : (isSingle ? rules_.GetTiesHeadsideOffsetOnSingleNotes()
                                                 : rules_.GetTiesHeadsideOffsetOnChords());
    const int commonStart = CommonStart() + rules_.GetNoteTieGap();
    const int commonEnd = rules_.GetNoteTieGap();
    tie.start = commonStart;
    tie.endGap = commonEnd;
    // With dots the ties share one start, even when they are not arranged by chord.
    if (!rules_.GetTiesArrangeByChord() && !hasDots)
        tie.start = StartOf(head) + rules_.GetNoteTieGap();
    if (!isOutermost || !clearsHead) {
        tie.y =
            head.y + side * (head.isOnLine ? rules_.GetTieOnLineDy() : rules_.GetTieOnSpaceDy());
        // The next chord has this head before the others, too.
        if (head.isReversed && !layout_.IsStemUp())
            tie.endGap -= layout_.ReversedX(styles_.StemWidth());
        if (isOutermost) return;
        // Inner ties leave the outer ones their room.
        if (!rules_.GetTiesInChordsAlignLeft()) tie.start += layout_.headWidth / 3;
        if (!rules_.GetTiesInChordsAlignRight()) tie.endGap += layout_.headWidth / 3;
        return;
    }
    if (isAtStem) {
        // Over the head that has its stem on the far side.
        const int reach = rules_.GetTiesStemsideOffsetValue();
        // With the stem up, on the right of its head, the end can reach over the next head. With
        // the stem down it is the start that can reach back, unless dots stand there.
        if (layout_.IsStemUp())
            tie.endGap -= reach;
        else if (!hasDots)
            tie.start -= reach;
        tie.y = head.y;
        if (chord_.Item().DurationCode() < kSemibreveCode)
            tie.y += side * rules_.GetTiesStemsideOffsetDy();
    } else {
        const int fromCentre =
            (tie.above ? rules_.GetTieAboveFirstGap() : rules_.GetTieBelowFirstGap()) / 2;
        const int toCentre =
            (tie.above ? rules_.GetTieAboveSecondGap() : rules_.GetTieBelowSecondGap()) / 2;
        const int gap = tie.above ? rules_.GetTieAboveVertGap() : rules_.GetTieBelowVertGap();
        // Behind dots the tie cannot begin near the middle of the head and keeps the start it has.
        if (!hasDots) tie.start = layout_.headWidth / 2 + fromCentre;
        tie.endGap = toCentre - layout_.headWidth / 2;
        tie.y = head.y + side * (gap + kHalfSpace);
    }
    if (isSingle) return;
    // For chords these two rules come last and replace the shifts made above.
    if (rules_.GetTiesInChordsAlignLeft()) tie.start = commonStart;
    if (rules_.GetTiesInChordsAlignRight()) tie.endGap = commonEnd;
}

// Those of a cluster would run into each other: the outer ones give way, to a space of their own
// where the rules let them go that far.
void KeepApart(std::vector<PlacedTie>& ties, const ChordLayout& chord, const MusicOptions& rules) {
    constexpr int leastDistance = 14;
    const auto move = [&](PlacedTie& tie, const PlacedTie& inner) {
        const int side = tie.above ? 1 : -1;
        const int most = tie.above == chord.IsStemUp() ? rules.GetTiesMaxShiftStem()
                                                       : rules.GetTiesMaxShiftHead();
        // Counted outwards from the inner tie for both sides; the shift that follows is at most so
        // many half spaces as the rules allow.
        const int missing = kSpace - side * (tie.y - inner.y);
        if (rules.GetTiesSpacePerLine() && missing > 0)
            tie.y += side * std::min(missing, most * kHalfSpace);
        tie.y = inner.y + side * std::max(side * (tie.y - inner.y), leastDistance);
    };
    // From the innermost outwards, so that each is measured from one that has its final height: 0,
    // 5 and 10 become 0, 14 and 28 where the rules add no space. The second loop does the same
    // downwards.
    for (size_t i = 1; i < ties.size(); ++i)
        if (ties[i].above && ties[i - 1].above) move(ties[i], ties[i - 1]);
    for (size_t i = ties.size(); i-- > 1;)
        if (!ties[i].above && !ties[i - 1].above) move(ties[i - 1], ties[i]);
}

} // namespace

std::vector<PlacedTie> PlaceTies(const EngravedChord& chord, const EngravingStyles& styles) {
    std::vector<PlacedTie> ties;
    const NoteList& notes = chord.Item().Notes();
    const bool showsTies = !chord.staveType || chord.staveType->ShowRhythms;
    for (int i = 0; i < notes.Count(); ++i) {
        if (!notes[i].IsTied() || (!showsTies && !notes[i].IsTiedWithSlide())) continue;
        PlacedTie tie;
        tie.note = i;
        tie.above = GoesAbove(chord.layout, i, notes[i].GetTie(), styles.GetPart());
        ties.push_back(tie);
    }
    const TiePlacer placer(chord, styles);
    for (size_t i = 0; i < ties.size(); ++i) {
        PlacedTie& tie = ties[i];
        // Counted among the tied notes: if the highest note has no tie, the next one below that
        // has can be outermost. PlaceByNote goes by the outermost head of the chord instead.
        const bool isOutermost = tie.above ? i + 1 == ties.size() : i == 0;
        if (styles.Rules().GetTieVersion() < ByChord)
            placer.PlaceByNote(tie);
        else
            placer.Place(tie, isOutermost);
    }
    if (styles.Rules().GetTieVersion() >= ByChord) KeepApart(ties, chord.layout, styles.Rules());
    return ties;
}
