#include "score/engraving/tie_placement.h"

#include "score/note_rest.h"
#include "score/tie.h"

#include <algorithm>

namespace {

constexpr int kHalfSpace = 16;
constexpr int kSemibreveCode = 10;

bool GoesAbove(const ChordLayout& layout, int index, const Tie* tie, const PartSelection& part) {
    const int count = static_cast<int>(layout.heads.size());
    bool above = layout.IsStemUp() ? 2 * index >= count && count > 1 : index >= count / 2;
    if (layout.direction == StemDirection::kForcedUp) above = true;
    if (layout.direction == StemDirection::kForcedDown) above = false;
    return above != (tie && tie->flipped.Get(part));
}

class TiePlacer {
public:
    TiePlacer(const EngravedChord& chord, const EngravingStyles& styles)
        : chord_(chord), layout_(chord.layout), rules_(styles.Rules()), styles_(styles) {}

    void Place(PlacedTie& tie, bool isOutermost) const;

private:
    // The right edge of the heads, and of the dots where ties start behind them.
    int CommonStart() const;

    const EngravedChord& chord_;
    const ChordLayout& layout_;
    const MusicOptions& rules_;
    const EngravingStyles& styles_;
};

int TiePlacer::CommonStart() const {
    const int dots = chord_.Item().Dots();
    if (dots > 0 && rules_.GetTiesBetweenNotesAfterDots()) {
        const Symbol& dot = styles_.GetSymbol(MusicSymbol::RhythmDot);
        return chord_.dotsX + (dots - 1) * rules_.GetDotDotGap() + styles_.Extents(dot).Width() +
               rules_.GetDotTieGap() - rules_.GetNoteTieGap();
    }
    const bool isWider = layout_.hasReversedHeads && layout_.IsStemUp();
    return isWider ? layout_.ReversedX(styles_.StemWidth()) + layout_.headWidth : layout_.headWidth;
}

void TiePlacer::Place(PlacedTie& tie, bool isOutermost) const {
    const Notehead& head = layout_.heads[static_cast<size_t>(tie.note)];
    const int side = tie.above ? 1 : -1;
    const bool isAtStem = chord_.hasStem && tie.above == layout_.IsStemUp();
    const bool isSingle = layout_.heads.size() == 1;
    const bool hasDots = chord_.Item().Dots() > 0;

    const bool clearsHead = isAtStem ? (isSingle ? rules_.GetTiesStemsideOffsetOnSingleNotes()
                                                 : rules_.GetTiesStemsideOffsetOnChords())
                                     : (isSingle ? rules_.GetTiesHeadsideOffsetOnSingleNotes()
                                                 : rules_.GetTiesHeadsideOffsetOnChords());
    tie.start = CommonStart() + rules_.GetNoteTieGap();
    tie.endGap = rules_.GetNoteTieGap();
    if (!isOutermost || !clearsHead) {
        const bool isOnLine = head.position % 2 == 0;
        tie.y = head.y + side * (isOnLine ? rules_.GetTieOnLineDy() : rules_.GetTieOnSpaceDy());
        return;
    }
    if (isAtStem) {
        // Over the head that has its stem on the far side.
        const int reach = rules_.GetTiesStemsideOffsetValue();
        if (layout_.IsStemUp())
            tie.endGap -= reach;
        else if (!hasDots)
            tie.start -= reach;
        tie.y = head.y;
        if (chord_.Item().DurationCode() < kSemibreveCode)
            tie.y += side * rules_.GetTiesStemsideOffsetDy();
        return;
    }
    const int fromCentre =
        (tie.above ? rules_.GetTieAboveFirstGap() : rules_.GetTieBelowFirstGap()) / 2;
    const int gap = tie.above ? rules_.GetTieAboveVertGap() : rules_.GetTieBelowVertGap();
    if (!hasDots) tie.start = layout_.headWidth / 2 + fromCentre;
    tie.endGap = fromCentre - layout_.headWidth / 2;
    tie.y = head.y + side * (gap + kHalfSpace);
}

// Those of a cluster would run into each other: the outer ones give way.
void KeepApart(std::vector<PlacedTie>& ties) {
    constexpr int leastDistance = 14;
    for (size_t i = 1; i < ties.size(); ++i)
        if (ties[i].above && ties[i - 1].above)
            ties[i].y = std::max(ties[i].y, ties[i - 1].y + leastDistance);
    for (size_t i = ties.size(); i-- > 1;)
        if (!ties[i].above && !ties[i - 1].above)
            ties[i - 1].y = std::min(ties[i - 1].y, ties[i].y - leastDistance);
}

} // namespace

std::vector<PlacedTie> PlaceTies(const EngravedChord& chord, const EngravingStyles& styles) {
    std::vector<PlacedTie> ties;
    const NoteList& notes = chord.Item().Notes();
    for (int i = 0; i < notes.Count(); ++i) {
        if (!notes[i].IsTied()) continue;
        PlacedTie tie;
        tie.note = i;
        tie.above = GoesAbove(chord.layout, i, notes[i].GetTie(), styles.GetPart());
        ties.push_back(tie);
    }
    const TiePlacer placer(chord, styles);
    for (size_t i = 0; i < ties.size(); ++i) {
        PlacedTie& tie = ties[i];
        const bool isOutermost = tie.above ? i + 1 == ties.size() : i == 0;
        placer.Place(tie, isOutermost);
    }
    KeepApart(ties);
    return ties;
}
