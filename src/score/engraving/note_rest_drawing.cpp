// How chords and rests take part in walks along a stave, and the room that they ask for.
#include "score/bars/bar.h"
#include "score/engraving/accidentals.h"
#include "score/engraving/chord_surroundings.h"
#include "score/engraving/note_engraver.h"
#include "score/engraving/placed_beat.h"
#include "score/engraving/stem_length.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/note_style.h"
#include "score/housestyle/stave_type.h"
#include "score/music.h"
#include "score/notes/duration.h"
#include "score/notes/joined_beams.h"
#include "score/notes/note_rest.h"
#include "score/notes/tie.h"
#include "score/painting/drawing_context.h"
#include "score/staves/drawn_stave_state.h"
#include "score/staves/showing_stave.h"
#include "score/staves/stave.h"

#include <algorithm>
#include <optional>
#include <vector>

namespace {

constexpr int kOutermostLine = 5; // in half spaces: notes beyond have ledger lines

// What the heads, accidentals, dots and flags of a chord take, at full size.
struct Reach {
    // Both are measured from the left edge of the head, so left is zero or negative and right
    // includes the width of the head.
    int left = 0;
    int right = 0;
};

// Whether a beam takes the place of its flags. It goes over hidden notes without them.
bool IsBeamed(const NoteRest& noteRest, const Bar* bar, const EngravingStyles& styles) {
    // Without a bar there are no neighbours to look for, so the note counts as unbeamed.
    if (!bar || noteRest.Beam() == BeamSetting::None) return false;
    const bool overRests = styles.Rules().GetAllowBeamsAfterRests();
    const bool isHidden = noteRest.IsHiddenIn(styles.GetPart());
    // Null, a quarter or longer, a note set to no beam and, unless the rules allow it, a rest all
    // end the search.
    const auto canJoin = [&](const NoteRest* other) {
        return other && other->DurationCode() < NoteValue::kQuarter &&
               other->Beam() != BeamSetting::None && (overRests || other->HasNotes());
    };
    // Notes whose visibility differs from this one's neither make a beam nor break it: the search
    // steps over them.
    const auto isSpace = [&](const NoteRest& other) {
        return other.HasNotes() && other.IsHiddenIn(styles.GetPart()) != isHidden;
    };
    const uint8_t voices = noteRest.Voices();
    const auto getNext = [&](const NoteRest& one) {
        return bar->FindNoteRestItem(static_cast<int16_t>(one.Position() + 1), voices);
    };
    // Each next item must itself join to the one before. With three eighths of which the second is
    // hidden, the first steps over it and finds its partner in the third.
    for (const NoteRest* next = getNext(noteRest); canJoin(next) && JoinsBefore(next->Beam());
         next = getNext(*next))
        if (!isSpace(*next)) return true;
    // Backwards it is the item at hand that must join, first this one, then each space that is
    // stepped over. canJoin turns down null before anything is read from it.
    for (const NoteRest* at = &noteRest; JoinsBefore(at->Beam());) {
        at = bar->FindNoteRest(at->Position(), voices);
        if (!canJoin(at)) return false;
        if (!isSpace(*at)) return true;
    }
    return false;
}

// Ties need room to be seen.
int TieRoom(const NoteRest& noteRest, const ChordLayout& chord, const EngravingStyles& styles) {
    const NoteList& notes = noteRest.Notes();
    const int tied = notes.TiedCount();
    if (tied == 0) return 0;
    const MusicOptions& rules = styles.Rules();
    const auto isFlipped = [&](const Note& note) {
        return note.GetTie() && note.GetTie()->flipped.Get(styles.GetPart());
    };
    // True where ties start above or below the heads and so need less length of their own than
    // those that start beside them.
    bool isOverHeads = false;
    if (notes.Count() == 1) {
        // A forced direction puts the tie of a single note on the stem's side, just as flipping it
        // does.
        const bool atStem = isFlipped(notes[0]) || chord.IsForced();
        isOverHeads = atStem ? rules.GetTiesStemsideOffsetOnSingleNotes()
                             : rules.GetTiesHeadsideOffsetOnSingleNotes();
    } else {
        const Note& lowest = notes[0];
        const Note& highest = notes[notes.Count() - 1];
        // With at most two ties, and the outer notes both tied, no inner note can have one. A
        // third tie would have to start beside its head, and then the room for chords applies.
        isOverHeads = !chord.IsForced() && tied <= 2 && lowest.IsTied() && highest.IsTied() &&
                      !isFlipped(lowest) && !isFlipped(highest) &&
                      rules.GetTiesHeadsideOffsetOnChords() &&
                      rules.GetTiesStemsideOffsetOnChords();
    }
    return isOverHeads ? rules.GetMinTieSpacing() : rules.GetMinTieSpacingChords();
}

// Gives zero without accidentals, otherwise the leftmost edge including the room before it: x -20,
// extent -2 and room 6 make -28.
int LeftOfSigns(const AccidentalList& accidentals, const EngravingStyles& styles) {
    const int room = styles.House().Spacing().GetMinSpaceBeforeAccidental(styles.GetPart());
    int left = 0;
    for (const Accidental& accidental : accidentals)
        left = std::min(left, accidental.x + styles.Extents(*accidental.symbol).left - room);
    return left;
}

// Notes keep some distance to the dots before them, another voice's rests don't.
int RoomOfLastDot(const NoteRest& noteRest, const EngravingStyles& styles) {
    constexpr int beforeNote = 8;
    constexpr int air = 4;
    const Bar* const own = noteRest.GetBar();
    if (!own) return beforeNote;
    const PartSelection& part = styles.GetPart();
    // The note may be shown on another stave, and there the bar with the same index tells what
    // follows it.
    const Bar& bar = *FindShowingStave(noteRest, part).GetBarAt(own->GetIndex());
    const NoteRest* const next =
        bar.FindNoteRestItem(static_cast<int16_t>(noteRest.Position() + 1), kAllVoices);
    // In another stave's bar any visible rest belongs to someone else. In its own bar the rest
    // must be of a voice that this note does not share.
    const bool isBeforeRest = next && next->IsRest() && !next->IsHiddenIn(part) &&
                              (&bar != own || !next->SharesVoice(noteRest.Voices()));
    return isBeforeRest ? styles.Extents(styles.GetSymbol(MusicSymbol::RhythmDot)).Width() + air
                        : beforeNote;
}

// 0 where none stands beside the head.
int RightOfFlag(const NoteRest& noteRest, const ChordLayout& chord, const Bar* bar,
                const EngravingStyles& styles) {
    const MusicOptions& rules = styles.Rules();
    // Grace notes, notes without stems and beamed ones have no flag that counts here.
    const bool hasFlag = noteRest.DurationCode() < NoteValue::kQuarter && !noteRest.IsGraceNote() &&
                         chord.style->HasStem && !IsBeamed(noteRest, bar, styles);
    // Only on an upward stem does the flag stand to the right of the head.
    if (!hasFlag || !chord.IsStemUp()) return 0;
    // Dots can stand behind it.
    const int dots =
        noteRest.Dots() > 0 ? noteRest.Dots() * rules.GetDotDotGap() + rules.GetRestDotGap() : 0;
    // Shorter notes have smaller duration codes, so their flags come later among the symbols.
    const Symbol& flag = styles.GetSymbol(MusicSymbol::UpFlags - noteRest.DurationCode());
    // Measured from the left edge of the head, like Reach: a head of 30, a flag of 20 and a hook
    // width of 4 make 54, if nothing else is added.
    return chord.headWidth + styles.Extents(flag).Width() + ExtraFlagWidth(rules) + dots +
           styles.House().Spacing().GetHookWidth(styles.GetPart());
}

// Lets std::ranges::find look for a chord by the address of its item.
const NoteRest* ItemOf(const EngravedChord& chord) {
    return &chord.Item();
}

// How a chord stands among those of its beat.
struct PlaceOfChord {
    ChordLayout chord;
    int offset = 0;
    int dotShift = 0;
    int leftOfSigns = 0;
};

// Chords that share a beat are placed together, as they shift each other's heads, dots and
// accidentals. A chord on its own is laid out from its surroundings.
PlaceOfChord FindPlace(const NoteRest& noteRest, const Bar* bar, const StaveState& state,
                       const EngravingStyles& styles) {
    const std::vector<const NoteRest*> beat = FindChordsOfBeat(noteRest, styles.GetPart());
    if (beat.size() > 1) {
        const std::vector<EngravedChord> all = PlaceBeat(beat, state, styles);
        // The result is used unchecked: the beat has to contain noteRest itself.
        const EngravedChord& placed = *std::ranges::find(all, &noteRest, ItemOf);
        const int ownDots = placed.layout.headWidth + styles.Rules().GetNoteDotGap();
        // How far common dots stand behind the place this chord alone would give them: dotsX 50
        // with a head of 30 and a gap of 12 gives 8. Dots further left count as zero.
        PlaceOfChord place{placed.layout, placed.offset, std::max(placed.dotsX - ownDots, 0), 0};
        // An accidental's x counts from its own chord, so the offset is added to compare them all.
        // Every chord of the beat thus asks for the room of the whole stack.
        for (const EngravedChord& chord : all) // their signs stand in one stack
            place.leftOfSigns =
                std::min(place.leftOfSigns, chord.offset + LeftOfSigns(chord.accidentals, styles));
        const bool isAtCommonStem = placed.sharesStemOf || placed.stemSharer; // which never turns
        if (place.chord.hasReversedHeads && !isAtCommonStem)
            TurnAsInBar(place.chord, bar, state, styles);
        return place;
    }
    // A note without a bar is laid out as if nothing stood around it.
    const ChordSurroundings around =
        noteRest.GetBar() ? SurroundingsFinder(styles.GetPart()).Find(noteRest, *noteRest.GetBar())
                          : ChordSurroundings();
    PlaceOfChord place{LayOutChord(noteRest, state, styles, around)};
    // Has to come before the accidentals are stacked, because they make way for the heads where
    // these finally stand.
    if (place.chord.hasReversedHeads) TurnAsInBar(place.chord, bar, state, styles);
    AccidentalList accidentals;
    CollectAccidentals(noteRest, state, styles, accidentals);
    AccidentalObstacles obstacles;
    obstacles.AddChord(place.chord);
    StackVisibleAndHidden(accidentals, obstacles, styles);
    place.leftOfSigns = LeftOfSigns(accidentals, styles);
    return place;
}

// Adds up the room at full size; GetExtent scales it afterwards. The order matters: some parts
// widen what is there, others only set a least distance.
Reach MeasureChord(const NoteRest& noteRest, const Bar* bar, const StaveState& state,
                   const EngravingStyles& styles) {
    const MusicOptions& rules = styles.Rules();
    const SpacingTable& spacing = styles.House().Spacing();
    const PartSelection& part = styles.GetPart();
    const PlaceOfChord place = FindPlace(noteRest, bar, state, styles);
    const ChordLayout& chord = place.chord;
    Reach reach{0, chord.headWidth};
    if (chord.hasReversedHeads) {
        // Reversed heads can stand on either side: with a width of 30, an x of 28 moves right to
        // 58, and an x of -28 moves left to -28.
        const int x = chord.ReversedX(styles.StemWidth());
        reach.left = std::min(reach.left, x);
        reach.right = std::max(reach.right, x + chord.headWidth);
    }
    // Added after the reversed heads, as the dots stand behind these too. The first dot takes the
    // note's gap, each further one the gap between dots.
    if (noteRest.Dots() > 0)
        reach.right += rules.GetNoteDotGap() + (noteRest.Dots() - 1) * rules.GetDotDotGap() +
                       noteRest.DotDx().Get(part) + place.dotShift +
                       RoomOfLastDot(noteRest, styles);

    const bool isBracketed = std::any_of(noteRest.Notes().begin(), noteRest.Notes().end(),
                                         [](const Note& note) { return note.HasWideOption(); });
    const bool isInBrackets = isBracketed || (noteRest.PreBend() && !state.IsOnTablature());
    const int bracketWidth = isInBrackets ? 24 : 0;
    reach.right += bracketWidth;
    const int margin = spacing.GetMinSpaceAroundNote(part);
    // Comes before the accidentals, whose reach has its own room in it: a margin of 6 and signs at
    // -28 give -28, not -34.
    reach.left -= margin;
    reach.right += margin;

    reach.left = std::min(reach.left, place.leftOfSigns);
    reach.left -= bracketWidth; // accidentals stand within
    reach.right = std::max(reach.right, RightOfFlag(noteRest, chord, bar, styles));
    const bool hasLegerLines =
        chord.Highest().position > kOutermostLine || chord.Lowest().position < -kOutermostLine;
    if (hasLegerLines && !state.IsOnTablature()) {
        // Leger lines ask for a least distance that can lie within what accidentals or dots
        // already take, so it is compared and not added.
        const int beside =
            spacing.GetMinSpaceAroundLegerLine(part) + styles.LegerLineProtrusion(chord.headWidth);
        reach.left = std::min(reach.left, -beside);
        reach.right = std::max(reach.right, chord.headWidth + beside);
    }
    // Comes last so that ties keep their room behind whatever reaches furthest, be it head, dots,
    // flag or leger line. The offset then moves this edge along with the chord.
    reach.right += TieRoom(noteRest, chord, styles) + place.offset;
    return reach;
}

} // namespace

// Gives the room left and right of the item's own x, with left zero or negative. Without a stave
// both stay zero, and the result is true all the same.
bool NoteRest::GetExtent(const PartSelection& part, StaveState& state, int16_t& left,
                         int16_t& right) const {
    left = right = 0;
    if (!state.GetStave()) return true;
    const Music& music = state.GetStave()->GetMusic();
    const EngravingStyles styles(music, part);
    // An item shown on another stave is measured with the state there, and the walk's own state is
    // then not moved on to this chord.
    const std::optional<StaveState> elsewhere =
        FindHost(*this, part) ? std::optional(GetStateWhereShown(*this, part)) : std::nullopt;
    if (!elsewhere) state.ReachChord(*this);
    const StaveState& there = elsewhere ? *elsewhere : state;
    Reach reach;
    if (IsRest()) {
        // Stands in for a rest whose symbol reports no width, which would otherwise take no room.
        constexpr int unknownWidth = 48;
        const int width = styles.GetSymbol(MusicSymbol::Rests + DurationCode()).Width(part);
        reach.right = width > 0 ? width : unknownWidth;
        if (Dots() > 0) {
            const MusicOptions& rules = styles.Rules();
            reach.right += rules.GetRestDotGap() + (Dots() - 1) * rules.GetDotDotGap() +
                           styles.GetSymbol(MusicSymbol::RhythmDot).Width(part);
        }
    } else {
        // An item that is not in a bar is measured against the one that the walk has reached.
        reach = MeasureChord(*this, GetBar() ? GetBar() : state.GetBar(), there, styles);
    }
    // The stave's size is asked where the item is shown, which need not be the stave it belongs
    // to.
    const int size = GetSizeFlags(part) | (there.IsSmall() ? SmallStaveSize : 0);
    left = static_cast<int16_t>(styles.Scale(reach.left, static_cast<uint8_t>(size)));
    right = static_cast<int16_t>(styles.Scale(reach.right, static_cast<uint8_t>(size)));
    // Applied after scaling, so the least distance is not made smaller: with 10, a left of -4
    // becomes -10 while -15 stays.
    if (IsGraceNote()) {
        const int16_t least = music.GetHouseStyle().Spacing().GetSpaceAroundGraceNote(part);
        right = std::max(right, least);
        left = std::min<int16_t>(left, static_cast<int16_t>(-least));
    }
    return true;
}

void NoteRest::ApplyToState(StaveState& state, int barIndex) const {
    RhythmItem::ApplyToState(state, barIndex);
    state.TakeAccidentals(*this);
}

void NoteRest::EnterDrawnRange(DrawnStaveState& state, int32_t firstPosition) const {
    RhythmItem::EnterDrawnRange(state, firstPosition);
    state.TakeAccidentals(*this);
}

void NoteRest::Layout(StaveState& state) const {
    RhythmItem::Layout(state);
    state.TakeAccidentals(*this);
}

void NoteRest::DrawOnStave(int x, MusicPainter& painter, DrawnStaveState& state) const {
    RhythmItem::DrawOnStave(x, painter, state);
    state.ReachChord(*this);
    // The engraver gets the chord between the two changes of state: after the chord is reached,
    // but before its own accidentals are taken. Without an engraver the state still moves on.
    if (state.GetNoteEngraver()) state.GetNoteEngraver()->Add(*this, x, state);
    state.TakeAccidentals(*this);
}
