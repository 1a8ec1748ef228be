/*
 * One chord is laid out on its stave: the heads get symbol, step, position and side, and the stem
 * its direction. LayOutChord starts from a direction that voice, surroundings or stave type may
 * have settled; if none has, the positions of the heads add up to it, and a negative sum turns the
 * stem up. Heads take their sides only once the direction is final, so PlaceHeadsAtStem comes
 * last. It has to be called again when heads are added.
 */
#include "score/engraving/chord_layout.h"

#include "score/bars/bar.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/note_style.h"
#include "score/housestyle/stave_type.h"
#include "score/notes/duration.h"
#include "score/notes/held_chord.h"
#include "score/notes/note_rest.h"
#include "score/notes/pitch_spelling.h"
#include "score/signatures/key_signature.h"
#include "score/staves/showing_stave.h"
#include "score/staves/stave_state.h"
#include "score/staves/stave_units.h"

#include <algorithm>
#include <cstdlib>

namespace {

constexpr int kSemibreveCode = 10;
constexpr int kRestWidth = 48;
constexpr int kUnknownHeadWidth = 40;

int DirectionOfVoice(const NoteRest& noteRest) {
    return noteRest.SharesVoice(kUpperVoices) ? StemDirection::kForcedUp
                                              : StemDirection::kForcedDown;
}

int StartDirection(const NoteRest& noteRest, const StaveType* type,
                   const ChordSurroundings& around) {
    // The order is one of rank: the voice decides on a shared stave or with a forced stem, then
    // the surroundings, then the stave type. A result of 0 leaves the choice to the heads.
    if (around.sharesStave || noteRest.ForcedStem()) return DirectionOfVoice(noteRest);
    if (around.free != 0) return around.free;
    if (!type || noteRest.IsRest()) return 0;
    if (type->Stems == StaveType::AllVoice1StemsUp) return StemDirection::kForcedUp;
    if (type->Stems == StaveType::AllVoice1StemsDown) return StemDirection::kForcedDown;
    return 0;
}

int HeadSlot(const NoteRest& noteRest, TremoloEnd tremolo) {
    const int code = noteRest.DurationCode();
    const int slot = code - NoteValue::kQuarter;
    // A tremolo between two notes shows its whole length at both.
    const bool isLonger = code < kSemibreveCode && tremolo != TremoloEnd::None;
    // Quarters and shorter values share slot 0. With a tremolo a quarter gets slot 1, that of the
    // next longer value, while semibreves and longer keep their own.
    return std::max(isLonger ? slot + 1 : slot, 0);
}

bool IsOnLine(int position, const StaveType* type) {
    if (!type) return position % 2 == 0;
    // Beyond the stave every second position has a leger line: if the first is at 6, a head at 8
    // is on a line and one at 7 is not.
    const int outside = std::abs(position) - GetFirstLegerLine(type);
    const bool isOnLegerLine = type->LegerLines && outside >= 0 && outside % 2 == 0;
    return isOnLegerLine || type->HasLineAt(position * kHalfSpace);
}

// How far a new key would move a written note that is held since before: it stays where it began.
int FindMoveUnderTie(const NoteRest& chord, const Note& note, const StaveState& state) {
    const KeySignature* const key = state.GetKeySignature();
    const bool isNewKey = key && key->GetBar() && key->GetBar()->GetIndex() > 0;
    if (!isNewKey || state.GetChromaticTransposition() == 0) return 0;
    const PartSelection& part = state.GetPart();
    const NoteRest* start = &chord;
    // Goes back over the whole chain of ties, as the chord just before may itself be held from an
    // earlier one. Without a tie from before there is nothing to move.
    while (const NoteRest* const before = FindStartOfTie(*start, note, part))
        start = before;
    if (start == &chord) return 0;
    return state.GetDiatonicShift() - GetStateWhereShown(*start, part).GetDiatonicShift();
}

} // namespace

int GetShownStep(const NoteRest& chord, const Note& note, const StaveState& state) {
    const bool hasPitch = !state.GetStaveType() || !state.GetStaveType()->GetPitchMap();
    if (!hasPitch || state.IsOnTablature()) return note.Diat();
    constexpr int doubleSharp = 4;
    const int step = note.Diat() + FindMoveUnderTie(chord, note, state);
    return FindStepWithin(state, note.Chrom2(), step, doubleSharp);
}

int GetFirstLegerLine(const StaveType* type) {
    if (!type || type->StaveLineSeparation != 2 * kHalfSpace) return kFirstLegerLine;
    // Positions count half spaces from the middle, so an even number of lines lies at odd
    // positions. Six lines end at 5, so the result is at least 7; seven end at 6, so it is at
    // least 8.
    const int nearest = type->StaveLines % 2 ? kFirstLegerLine : kFirstLegerLine - 1;
    return std::max<int>(nearest, type->StaveLines + 1);
}

ChordLayout LayOutChord(const NoteRest& noteRest, const StaveState& state,
                        const EngravingStyles& styles, const ChordSurroundings& around) {
    const StaveType* const type = state.GetStaveType();
    ChordLayout chord;
    chord.noteRest = &noteRest;
    chord.direction = chord.unflipped = StartDirection(noteRest, type, around);
    if (noteRest.IsRest()) {
        chord.headWidth = kRestWidth;
        return chord;
    }

    chord.hasFrets = type && type->IsTab();
    const bool isForced = chord.IsForced();
    const Bar* const bar = noteRest.GetBar() ? noteRest.GetBar() : state.GetBar();
    if (bar) chord.tremolo = FindTremoloEnd(noteRest, *bar, styles.GetPart());
    const int slot = chord.headSlot = HeadSlot(noteRest, chord.tremolo);
    chord.style = &styles.House().GetNoteStyle(noteRest.Notes()[0].NoteStyle());
    chord.heads.reserve(noteRest.NoteCount());
    for (const Note& note : noteRest.Notes()) {
        ChordHead head;
        const NoteStyle& style = styles.House().GetNoteStyle(note.NoteStyle());
        head.symbol = slot < NoteStyle::SlotCount ? style.GetNotehead(slot)
                                                  : &styles.GetSymbol(MusicSymbol::LongaHead);
        head.step = static_cast<int16_t>(GetShownStep(noteRest, note, state));
        head.pitch = static_cast<int16_t>(note.Chrom2());
        // The position follows the shown step: if that is one higher than Diat(), the head goes up
        // by one position too.
        head.position =
            static_cast<int16_t>(style.Transposable || chord.hasFrets
                                     ? state.GetNoteStavePosition(note) + head.step - note.Diat()
                                     : state.GetStavePositionInScore(note));
        head.y = static_cast<int16_t>(chord.hasFrets ? state.GetNoteHeight(note)
                                                     : head.position * kHalfSpace);
        head.isOnLine = IsOnLine(head.position, type);
        // A missing symbol, or one without width, still takes room, so the width of a chord with
        // notes is never 0.
        const int width = head.symbol ? styles.Extents(*head.symbol).right : 0;
        chord.headWidth = std::max(chord.headWidth, width > 0 ? width : kUnknownHeadWidth);
        if (!isForced) chord.direction += head.position;
        chord.heads.push_back(head);
    }
    // Heads at -4 and 2 add up to -2, and the stem goes up. This preference of the stave type
    // counts only when the sum is exactly 0.
    const bool prefersUp = type && type->Stems == StaveType::StemsUp && chord.direction == 0;
    if (!isForced && (noteRest.IsGraceNote() || prefersUp)) chord.direction = -1;
    // The rhythm of tablature reads as one line beside it.
    if (!isForced && chord.hasFrets && type->ShowRhythms)
        chord.direction = type->Stems == StaveType::StemsUp ? -1 : 1;
    chord.unflipped = chord.direction;
    if (noteRest.FlipStem().Get(styles.GetPart()))
        chord.direction =
            chord.IsStemUp() ? StemDirection::kFlippedDown : StemDirection::kFlippedUp;
    PlaceHeadsAtStem(chord);
    return chord;
}

void PlaceHeadsAtStem(ChordLayout& chord) {
    chord.hasReversedHeads = false;
    if (chord.hasFrets) return;
    const ChordHead* previous = nullptr;
    const auto place = [&](ChordHead& head) {
        // A head within a step of a neighbour on the normal side goes to the other side. With the
        // stem up, steps 10, 11 and 12 become normal, reversed, normal. The heads have to be in
        // order of step; for a stem down they are taken from the top, so the head where the stem
        // begins is never reversed.
        head.isReversed =
            previous && !previous->isReversed && std::abs(head.step - previous->step) < 2;
        chord.hasReversedHeads = chord.hasReversedHeads || head.isReversed;
        previous = &head;
    };
    if (chord.IsStemUp())
        std::for_each(chord.heads.begin(), chord.heads.end(), place);
    else
        std::for_each(chord.heads.rbegin(), chord.heads.rend(), place);
}
