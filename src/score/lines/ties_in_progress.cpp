#include "score/lines/ties_in_progress.h"

#include "score/bars/bar.h"
#include "score/bars/bar_spacing.h"
#include "score/bars/songs.h"
#include "score/engraving/stave_signs.h"
#include "score/lines/system_columns.h"
#include "score/lines/tie_line.h"
#include "score/music.h"
#include "score/notes/held_chord.h"
#include "score/notes/note_rest.h"
#include "score/notes/tuplet_list.h"
#include "score/painting/music_painter.h"
#include "score/signatures/part_enableable.h"
#include "score/signatures/special_barline.h"
#include "score/staves/drawn_stave_state.h"
#include "score/staves/stave_base.h"
#include "score/staves/stave_units.h"

#include <algorithm>
#include <cstdlib>
#include <optional>

namespace {

// The middle of the head that a slide from the note of that index leads to.
int HeightOfNote(const SlurAnchor& chord, int index) {
    const NoteList& notes = chord.noteRest->Notes();
    if (notes.Count() == 0) return chord.highestHead;
    const int top = notes.Count() - 1;
    return chord.highestHead -
           kHalfSpace * (notes[top].Diat() - notes[std::min(index, top)].Diat());
}

int GetClefX(const Item& clef, const PartSelection& part) {
    return clef.GetBar()->GetSpacing().GetXForPosition(part.part, clef.Position(), true) +
           clef.GetDx(part);
}

// Slides on one string, or between two notes of one step, would lie in the stave line: they lean
// the way the pitch goes, or the other way when the user flipped them.
void SlideTo(const SlurAnchor& next, int index, const NoteRest& from, bool isTablature,
             LinePiece& piece) {
    constexpr int lean = 14;
    piece.endX -= next.left - next.startOfSigns;
    const NoteList& notes = next.noteRest->Notes();
    if (!isTablature)
        piece.endY = HeightOfNote(next, index);
    else if (notes.Count() == 1)
        piece.endY = next.highestHead;
    if (piece.endY != piece.startY || notes.Count() == 0) return;
    const Note& target = notes[std::min(index, notes.Count() - 1)];
    const bool falls = target.Chrom2() < from.Notes()[index].Chrom2();
    const int rise = falls != from.FlipSlides() ? -lean : lean;
    piece.startY -= rise;
    piece.endY += rise;
}

// Nothing is held into the next one, which begins a line of its own.
bool IsAtEndOfSong(const NoteRest& noteRest) {
    const Bar* const bar = noteRest.GetBar();
    return bar && BeginsSong(bar->GetStave().GetMusic(), bar->GetIndex() + 1);
}

} // namespace

// Those of one system, whose chords are there.
class TiesInProgress::Drawer {
public:
    Drawer(const std::vector<SlurAnchor>& chords, const SystemColumns& system)
        : chords_(chords), system_(system) {}

    // The chord that holds the note on; null when it stands on a later system, or nowhere.
    const SlurAnchor* FindEndOf(const Tie& tie) const;
    int GetEndX(const Tie& tie) const;
    // False when the next chord stands on a later system.
    bool Draw(const Tie& tie, MusicPainter& painter, DrawnStaveState& state) const;

private:
    static bool LeadsOn(const Tie& tie);
    int FindEndOfRinging(const Tie& tie) const;
    static const Item* FindRepeatAfter(const Tie& tie);
    static void FollowTiedNote(const SlurAnchor& next, const Tie& tie, LinePiece& piece);
    static const Item* FindClefWithin(const Tie& tie, const MusicPainter& painter);

    const std::vector<SlurAnchor>& chords_;
    const SystemColumns& system_;
};

const SlurAnchor* TiesInProgress::Drawer::FindEndOf(const Tie& tie) const {
    const bool isSlide = tie.noteRest->Notes()[tie.noteIndex].IsTiedWithSlide();
    if (!isSlide && !tie.place.entersEnding) {
        const NoteRest* const end = FindEndOfTie(*tie.noteRest, tie.noteIndex).chord;
        const auto anchor = std::ranges::find(chords_, end, &SlurAnchor::noteRest);
        return anchor == chords_.end() ? nullptr : &*anchor;
    }
    const auto next = std::ranges::find_if(chords_, [&](const SlurAnchor& anchor) {
        return std::abs(anchor.position - tie.place.end) <= kTupletRounding &&
               !anchor.noteRest->IsGraceNote() &&
               anchor.noteRest->SharesVoice(tie.noteRest->Voices());
    });
    return next == chords_.end() ? nullptr : &*next;
}

// Whether something later holds the note, or ends its slide.
bool TiesInProgress::Drawer::LeadsOn(const Tie& tie) {
    const bool isSlide = tie.noteRest->Notes()[tie.noteIndex].IsTiedWithSlide();
    return isSlide ? !IsAtEndOfSong(*tie.noteRest)
                   : FindEndOfTie(*tie.noteRest, tie.noteIndex).chord != nullptr;
}

// The note sounds on, and nothing that follows holds it: a short arc that reaches nothing else.
int TiesInProgress::Drawer::FindEndOfRinging(const Tie& tie) const {
    constexpr int usualLength = 64;
    constexpr int leastLength = 24;
    constexpr int gap = 12;
    int end = tie.place.startX + usualLength;
    for (const SlurAnchor& anchor : chords_)
        if (anchor.position >= tie.place.end) end = std::min(end, anchor.startOfSigns - gap);
    return std::max(end, tie.place.startX + leastLength);
}

int TiesInProgress::Drawer::GetEndX(const Tie& tie) const {
    if (const SlurAnchor* const end = FindEndOf(tie)) return end->left - tie.place.endGap;
    return LeadsOn(tie) ? system_.right : FindEndOfRinging(tie);
}

// Of a tie that leads back to the start of a repeat: it ends before this barline.
const Item* TiesInProgress::Drawer::FindRepeatAfter(const Tie& tie) {
    const Bar* const bar = tie.noteRest->GetBar();
    const bool leavesBar = bar && tie.place.end == bar->GetStartPosition() + bar->GetLength();
    return leavesBar ? FindEndRepeat(*bar) : nullptr;
}

// The tied note stands at another height behind a new clef, under an octave line or on the stave
// beside.
void TiesInProgress::Drawer::FollowTiedNote(const SlurAnchor& next, const Tie& tie,
                                            LinePiece& piece) {
    if (next.isOnTablature) return;
    const int step = tie.noteRest->Notes()[tie.noteIndex].Diat();
    const int note = tie.place.entersEnding ? next.noteRest->Notes().FindStep(step)
                                            : FindEndOfTie(*tie.noteRest, tie.noteIndex).note;
    const int end = HeightOfNote(next, note);
    if (end == tie.place.headY) return;
    if (tie.startedBefore || tie.place.entersEnding) {
        piece.startY = piece.endY = tie.place.y + end - tie.place.headY;
        return;
    }
    // From head to head: elsewhere it would lead through stems.
    constexpr int gap = 8;
    piece.startX = tie.place.headEnd + gap;
    piece.endX = next.left - gap;
    piece.startY = tie.place.headY;
    piece.endY = end;
}

// A shown clef between the tied notes, in the bar of the first.
const Item* TiesInProgress::Drawer::FindClefWithin(const Tie& tie, const MusicPainter& painter) {
    const Bar* const bar = tie.noteRest->GetBar();
    if (!bar) return nullptr;
    const ItemList& items = bar->Items();
    const auto clef = std::find_if(items.begin(), items.end(), [&](const Item* item) {
        const int position = std::min<int>(item->Position(), bar->GetLength());
        return item->TypeId() == TypeCode::Clef && item->Position() > tie.noteRest->Position() &&
               bar->GetStartPosition() + position <= tie.place.end &&
               IsShownIn(*item, painter.GetPart());
    });
    return clef == items.end() ? nullptr : *clef;
}

bool TiesInProgress::Drawer::Draw(const Tie& tie, MusicPainter& painter,
                                  DrawnStaveState& state) const {
    const Item* const repeat = FindRepeatAfter(tie);
    const SlurAnchor* next = repeat ? nullptr : FindEndOf(tie);
    const bool endsHere = next != nullptr;
    const bool runsOn =
        !repeat && !endsHere && !tie.startedBefore && tie.place.end >= system_.end && LeadsOn(tie);
    if (!endsHere && (tie.startedBefore || tie.place.entersEnding)) return true;

    constexpr uint8_t middle = 128;
    LinePiece piece;
    piece.from = tie.startedBefore ? middle : 0;
    piece.to = runsOn ? middle : LinePiece::kWhole;
    piece.startX = tie.startedBefore ? system_.left : tie.place.startX;
    constexpr int beforeRepeat = 8;
    piece.endX = endsHere ? next->left - tie.place.endGap
                 : runsOn ? system_.right
                 : repeat ? system_.FindBarEnd(tie.place.end) + repeat->GetDx(painter.GetPart()) -
                                beforeRepeat
                          : FindEndOfRinging(tie);
    constexpr int lengthFromBarline = 40;
    if (tie.place.entersEnding) piece.startX = piece.endX - lengthFromBarline;
    piece.startY = piece.endY = tie.place.y;
    if (endsHere && tie.noteRest->Notes()[tie.noteIndex].IsTiedWithSlide())
        SlideTo(*next, tie.noteIndex, *tie.noteRest, state.IsOnTablature(), piece);
    else if (endsHere)
        FollowTiedNote(*next, tie, piece);
    painter.SetBar(tie.noteRest->GetBar());
    // From stave to stave it fits however near they are.
    const bool changesStave = endsHere && next->isElsewhere != tie.place.isElsewhere;
    std::optional<InkScope> ink;
    if (changesStave || tie.place.isElsewhere)
        ink.emplace(painter, changesStave || !tie.place.signsThere
                                 ? nullptr
                                 : &tie.place.signsThere->Outline());
    const TieLine line(*tie.noteRest, tie.noteIndex, 0, tie.place.above);
    const Item* const clef =
        endsHere && piece.startY == tie.place.headY ? FindClefWithin(tie, painter) : nullptr;
    if (!clef) {
        line.Draw(piece, painter, state);
        return !runsOn;
    }
    // It breaks off before the clef, and goes on behind it where the note stands now.
    constexpr int gap = 8;
    constexpr int clefWidth = 72;
    constexpr int leastLength = 24;
    const int clefX = GetClefX(*clef, painter.GetPart());
    LinePiece before = piece;
    before.to = middle;
    before.startX = tie.place.startX;
    before.endX = std::max(clefX - gap, before.startX + leastLength);
    before.startY = before.endY = tie.place.y;
    line.Draw(before, painter, state);
    LinePiece behind = piece;
    behind.from = middle;
    behind.endX = next->left - tie.place.endGap;
    behind.startX = std::min(clef->Position() == kBarEnd ? system_.FindBarEnd(tie.place.end) + gap
                                                         : clefX + clefWidth,
                             behind.endX - leastLength);
    behind.startY = behind.endY = tie.place.y + piece.endY - piece.startY;
    line.Draw(behind, painter, state);
    return true;
}

void TiesInProgress::Add(const NoteRest& noteRest, int noteIndex, const Place& place,
                         bool startedBefore) {
    if (startedBefore && IsAtEndOfSong(noteRest)) return;
    ties_.push_back({&noteRest, noteIndex, place, startedBefore});
}

// Slurs stay outside the ties of their notes.
void TiesInProgress::MarkChords(std::vector<SlurAnchor>& chords,
                                const SystemColumns& system) const {
    const Drawer drawer(chords, system);
    for (const Tie& tie : ties_) {
        const SlurAnchor* end = drawer.FindEndOf(tie);
        for (SlurAnchor& anchor : chords) {
            if (anchor.noteRest != tie.noteRest && &anchor != end) continue;
            (tie.place.above ? anchor.hasTieAbove : anchor.hasTieBelow) = true;
            if (anchor.noteRest != tie.noteRest) continue;
            const int endX = drawer.GetEndX(tie);
            const int bulge = TieLine::GetBulge(endX - tie.place.startX);
            anchor.tieMiddle = (tie.place.startX + endX) / 2;
            if (tie.place.above)
                anchor.tieTop = std::max(anchor.tieTop, tie.place.y + bulge);
            else
                anchor.tieBottom = std::min(anchor.tieBottom, tie.place.y - bulge);
        }
    }
}

void TiesInProgress::Draw(const std::vector<SlurAnchor>& chords, const SystemColumns& system,
                          MusicPainter& painter, DrawnStaveState& state) {
    const Drawer drawer(chords, system);
    std::erase_if(ties_, [&](const Tie& tie) { return drawer.Draw(tie, painter, state); });
    for (Tie& tie : ties_)
        tie.startedBefore = true;
}
