/*
 * Edits the selected parts of one chord or rest. Changes that leave notes on their steps go
 * through ChangeNotes, which works on a copy of the note list; moves that can reorder notes split
 * the chord into staying and moved ones, and StoreMoved joins them again and rebuilds the
 * selection. Either way the list is written once, and only when it differs. Stem directions and
 * offsets are set on the chord directly, with the context. The selection is the editor's own copy,
 * so a caller who goes on editing reads it back with GetSelected.
 */
#include "score/notes/chord_editor.h"

#include "score/bars/bar_editor.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/note_style.h"
#include "score/housestyle/stave_type.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/notes/pitch_spelling.h"
#include "score/notes/tie.h"
#include "score/staves/stave_base.h"
#include "score/staves/stave_state.h"

#include <algorithm>
#include <cstdlib>

namespace {

constexpr int kStepHeight = 16; // 1/32 spaces
// Parts that are numbered by note: the part plus the index of the note in the chord. StoreMoved
// clears them all, because the indices shift when notes change places; the stem, the dots and the
// articulations are not numbered by note and keep their selection.
constexpr int kNoteParts[] = {NoteRestPart::Notes, NoteRestPart::Accidentals,
                              NoteRestPart::TieLeftEnds, NoteRestPart::TieMiddles,
                              NoteRestPart::TieRightEnds};

// Accidentals of a sharp or a flat at most, or of their doubles.
constexpr int kSharp = 2;
// Counted in quarter tones, like Chrom2, so a semitone is 2 and a whole tone 4.
constexpr int kDoubleSharp = 4;

// The tablature must have at least one line, since clamp needs an upper bound that is not below 0.
// With six lines, string 7 becomes 5 and -1 becomes 0.
int LimitToTab(int string, const StaveType& tab) {
    return std::clamp(string, 0, tab.StaveLines - 1);
}

} // namespace

// Keeps references to the chord and the stave state, which must outlive the editor; the selection
// and the context are copies.
ChordEditor::ChordEditor(NoteRest& chord, const BitMask192& selected, const StaveState& state,
                         const BarEditContext& context)
    : chord_(chord), selected_(selected), state_(state), context_(context) {}

bool ChordEditor::IsAnyTiePartSelected(int note) const {
    return IsSelected(NoteRestPart::TieLeftEnds, note) ||
           IsSelected(NoteRestPart::TieMiddles, note) ||
           IsSelected(NoteRestPart::TieRightEnds, note);
}

bool ChordEditor::IsAnyNoteSelected() const {
    return selected_.AnyIn(NoteRestPart::Notes, NoteRestPart::Accidentals);
}

template <typename Change>
void ChordEditor::ChangeNotes(Change change) {
    // The index handed to the change is also the one that the selection uses. The list is not
    // sorted again here, so a change must not take a note to another step; MoveSelectedNotes is
    // there for that.
    NoteList notes = chord_.Notes();
    for (int i = 0; i < notes.Count(); ++i)
        change(notes[i], i);
    if (!(notes == chord_.Notes())) chord_.SetNoteList(notes, context_);
}

template <typename Change>
void ChordEditor::ChangeSelectedNotes(Change change) {
    ChangeNotes([&](Note& note, int i) {
        if (IsSelected(NoteRestPart::Notes, i)) change(note);
    });
}

// Notes that changed their steps go back to their places, and stay selected there.
void ChordEditor::StoreMoved(const NoteList& staying, std::vector<MovedNote> moved) {
    moved_ = std::move(moved);
    NoteList notes = staying;
    for (const MovedNote& note : moved_)
        notes.Insert(note.after);
    // Every possible index is cleared, not just those in use, since the old numbers mean nothing
    // in the new list.
    for (int part : kNoteParts)
        for (int i = 0; i < NoteRest::kMaxNotes; ++i)
            selected_.Clear(part + i);
    // The places are looked up only after all notes are inserted, because each insertion can shift
    // the others. When the lowest of three notes moves above the rest, its selection goes from
    // index 0 to 2. The note itself is selected again, but not its accidental or tie.
    for (const MovedNote& note : moved_)
        selected_.Set(NoteRestPart::Notes + notes.FindEqual(note.after));
    if (!(notes == chord_.Notes())) chord_.SetNoteList(notes, context_);
}

// Keeps each selected note as it was and hands a second copy to the change, so that GetMoved can
// tell both. With nothing selected, the chord, the selection and the last list of moved notes stay
// as they are.
template <typename Change>
void ChordEditor::MoveSelectedNotes(Change change) {
    NoteList staying;
    std::vector<MovedNote> moved;
    for (int i = 0; i < chord_.NoteCount(); ++i) {
        const Note& note = chord_.Notes()[i];
        if (IsSelected(NoteRestPart::Notes, i))
            change(moved.emplace_back(note, note).after);
        else
            staying.Insert(note);
    }
    if (!moved.empty()) StoreMoved(staying, std::move(moved));
}

// Builds the list anew from the notes that stay, so a selected note takes its tie and accidental
// with it.
void ChordEditor::DeleteParts() {
    NoteList notes;
    for (int i = 0; i < chord_.NoteCount(); ++i) {
        if (IsSelected(NoteRestPart::Notes, i)) continue;
        Note note = chord_.Notes()[i];
        if (note.IsTied() && IsAnyTiePartSelected(i)) note.SetTied(false);
        if (IsSelected(NoteRestPart::Accidentals, i)) {
            const AccidentalStyle style = note.GetAccidentalStyle();
            // An accidental with one of these styles just goes back to automatic, and the note
            // keeps its pitch. Otherwise it is part of the pitch, and deleting it returns the note
            // to the key: in C major an F sharp becomes F.
            const bool isExtra =
                style == AccidentalStyle::Shown || style == AccidentalStyle::Bracketed;
            if (!isExtra) note.SetPitch(note.Diat(), state_.KeyPitchOf(note.Diat()), true);
            note.SetAccidentalStyle(AccidentalStyle::Automatic);
        }
        notes.Insert(note);
    }
    if (notes.IsEmpty()) {
        // Asked before MakeRest, which takes the notes away. What was a rest already leaves the
        // beams alone.
        const bool wasChord = chord_.HasNotes();
        chord_.MakeRest(context_);
        if (wasChord) UpdateBeamsAround(chord_, context_);
    } else if (!(notes == chord_.Notes()))
        chord_.SetNoteList(notes, context_);

    uint16_t artic = chord_.Artic();
    // Part Articulations + n stands for bit n of Artic, so Articulations + 5 clears the accent.
    for (int bit = 0; bit < 16; ++bit)
        if (selected_.Test(NoteRestPart::Articulations + bit)) artic &= ~(1 << bit);
    chord_.SetArtic(artic, context_);
}

bool ChordEditor::FlipParts() {
    if (selected_.Test(NoteRestPart::Stem)) {
        chord_.SetFlipStem(!chord_.FlipStem().Get(context_), context_);
        return true;
    }
    bool flipsTies = false;
    bool flipsSlides = false;
    ChangeNotes([&](Note& note, int i) {
        if (!note.IsTied()) return;
        if (note.IsTiedWithSlide()) {
            // The chord has one flip for all its slides, so it is toggled once after the loop.
            // Toggling it here would cancel itself out when two slides are selected.
            flipsSlides = flipsSlides || IsSelected(NoteRestPart::TieMiddles, i);
        } else if (IsAnyTiePartSelected(i)) {
            PartMap<bool>& flipped = note.GetTie()->flipped;
            *PartValueRef<bool>(flipped, context_) = !flipped.Get(context_);
            flipsTies = true;
        }
    });
    if (flipsSlides) chord_.SetFlipSlides(!chord_.FlipSlides(), context_);
    if (flipsTies || flipsSlides) return true;
    if (selected_.AnyIn(NoteRestPart::Articulations, NoteRestPart::ArticulationsEnd)) {
        chord_.SetFlipArticulation(!chord_.FlipArticulation().Get(context_), context_);
        return true;
    }
    // With notes or accidentals selected and nothing above to flip, the stem turns instead; a rest
    // has none.
    if (!IsAnyNoteSelected() || chord_.IsRest()) return false;
    chord_.SetFlipStem(!chord_.FlipStem().Get(context_), context_);
    return true;
}

void ChordEditor::ResetDesign() {
    chord_.SetColour(0, context_);
    bool hasTie = false;
    ChangeNotes([&](Note& note, int i) {
        // A tie is reset along with its note as well as through one of its own parts.
        if (!note.IsTied() || !(IsSelected(NoteRestPart::Notes, i) || IsAnyTiePartSelected(i)))
            return;
        *PartValueRef<bool>(note.GetTie()->flipped, context_) = false;
        hasTie = true;
    });
    // This is one value for the chord, so any tie reset above takes it along, except under
    // context_.clear, where ResetPositions leaves the accidental offsets alone too.
    if (hasTie && !context_.clear) chord_.SetFlipSlides(false, context_);
    const bool notes = IsAnyNoteSelected();
    if (chord_.HasNotes() && (notes || selected_.Test(NoteRestPart::Stem)))
        chord_.SetFlipStem(false, context_);
    if (notes || selected_.AnyIn(NoteRestPart::Articulations, NoteRestPart::ArticulationsEnd))
        chord_.SetFlipArticulation(false, context_);
}

// A selected note resets the offsets of the whole chord along with its own; without one, just the
// selected parts go back. Grace notes keep all their offsets.
void ChordEditor::ResetPositions(bool horizontal, bool vertical) {
    if (chord_.IsGraceNote()) return;
    ChangeNotes([&](Note& note, int i) {
        const bool isSelected = IsSelected(NoteRestPart::Notes, i);
        // Ties are reset whichever of the two directions was asked for.
        if (note.IsTied() && (isSelected || IsAnyTiePartSelected(i)))
            note.GetTie()->ResetForPart(context_);
        if (horizontal && !context_.clear &&
            (isSelected || IsSelected(NoteRestPart::Accidentals, i)))
            note.SetAccidentalOffset(0);
    });
    const bool notes = IsAnyNoteSelected();
    const bool articulations =
        selected_.AnyIn(NoteRestPart::Articulations, NoteRestPart::ArticulationsEnd);
    if (vertical && (notes || articulations)) chord_.SetArticDy(0, context_);
    if (horizontal && (notes || selected_.Test(NoteRestPart::Dots))) chord_.SetDotDx(0, context_);
    if (vertical && (notes || selected_.Test(NoteRestPart::Stem))) chord_.SetDy(0, context_);
    if (horizontal && notes) chord_.SetDx(0, context_);
}

// The hand moves along the neck and keeps its grip, such as a power chord, as far as the frets go.
// An octave is too far: there the strings are chosen anew.
static void KeepGrip(std::vector<MovedNote>& moved, int quarterTones, const StaveType& tab) {
    constexpr int kHighestFret = 22;
    if (std::abs(quarterTones) >= kQuarterTonesInOctave) return;
    const StaveType::Tuning& tuning = *tab.GetTuning();
    // All notes are checked before any string is set, so a grip never moves in part. One note
    // without a string, below its open string or beyond the highest fret leaves all strings as the
    // transposition gave them.
    for (const auto& [before, after] : moved) {
        const int string = before.StringNum();
        if (string < 0 || string >= static_cast<int>(tuning.size())) return;
        // Pitches are in quarter tones and a fret is two of them, so the limit is 44. On a string
        // tuned to 80, a new pitch of 90 lies 10 above, at fret 5.
        const int above = after.Chrom2() - tuning[string];
        if (above < 0 || above > 2 * kHighestFret) return;
    }
    for (auto& [before, after] : moved)
        after.SetStringNum(before.StringNum());
}

// Moves each selected note chromatically, corrects its pitch if the spelling depends on the key,
// and then looks for a step on which this pitch needs no more than the permitted accidental.
void ChordEditor::Transpose(int steps, int quarterTones, Spelling spelling,
                            bool doubleAccidentals) {
    // Places on a drum stave stand for instruments.
    const StaveType* const type = state_.GetStaveType();
    if (type && type->Category == StaveType::Percussion) return;
    const HouseStyle& style = context_.stave->GetMusic().GetHouseStyle();
    NoteList staying;
    std::vector<MovedNote> moved;
    for (int i = 0; i < chord_.NoteCount(); ++i) {
        Note note = chord_.Notes()[i];
        if (!IsSelected(NoteRestPart::Notes, i) ||
            !style.GetNoteStyle(note.NoteStyle()).Transposable) {
            staying.Insert(note);
            continue;
        }
        // Step and pitch are read before Transpose changes them, as WithinKey measures from them.
        const int oldStep = note.Diat();
        const int oldPitch = note.Chrom2();
        note.Transpose(steps, quarterTones);
        if (spelling == Spelling::WithinKey) {
            // Carries the distance from the key over to the new step. In C major, F sharp moved up
            // one step gains the 4 quarter tones from F to G and becomes G sharp.
            const int pitch =
                oldPitch + state_.KeyPitchOf(note.Diat()) - state_.KeyPitchOf(oldStep);
            note.SetPitch(note.Diat(), pitch);
        } else if (spelling == Spelling::OfKey) {
            note.SetPitch(note.Diat(), state_.KeyPitchOf(note.Diat()));
        }
        const int limit = doubleAccidentals ? kDoubleSharp : kSharp;
        // This settles the spelling alone: the pitch is passed on as it is. A negative step is
        // raised to 0.
        const int step = FindStepWithin(state_, note.Chrom2(), note.Diat(), limit);
        note.SetPitch(std::max(step, 0), note.Chrom2(), true);
        moved.emplace_back(chord_.Notes()[i], std::move(note));
    }
    // The grip has to be restored first, since StoreMoved takes over the list and puts its notes
    // into the chord.
    if (state_.IsOnTablature()) KeepGrip(moved, quarterTones, *type);
    if (!moved.empty()) StoreMoved(staying, std::move(moved));
}

// The next accidental, from the one that the note has, under which a near step sounds the same.
static void RespellOnce(Note& note, const StaveState& state) {
    constexpr int reach = 2;
    constexpr int highest = 3;
    // Accidentals run upwards in quarter tones and wrap from 3 to -3. C sharp starts at 2: neither
    // 3 nor -3 finds a step, then -2 finds D, which gives D flat. From there the search climbs to
    // 2 and returns to C sharp.
    int accidental = note.Chrom2() - state.NaturalPitchOf(note.Diat());
    // Nine attempts go round all seven accidentals, so a note with no other spelling in reach,
    // such as D, meets its own again and stays.
    for (int attempt = 0; attempt <= 2 * highest + reach; ++attempt) {
        accidental = accidental >= highest ? -highest : accidental + 1;
        for (int step = std::max(note.Diat() - reach, 0);
             step <= std::min(note.Diat() + reach, kHighestStep); ++step) {
            if (state.NaturalPitchOf(step) + accidental != note.Chrom2()) continue;
            note.SetPitch(step, note.Chrom2(), true);
            return;
        }
    }
}

void ChordEditor::Respell() {
    MoveSelectedNotes([&](Note& note) { RespellOnce(note, state_); });
}

// At the same fret of another string, with none that is in use on the way.
static bool MoveToFreeString(Note& note, int strings, const NoteList& chord, const StaveType& tab) {
    const StaveType::Tuning& tuning = *tab.GetTuning();
    const int from = note.StringNum();
    const int to = LimitToTab(from + strings, tab);
    const int last = static_cast<int>(tuning.size()) - 1;
    // There is no move without a string to start from, at the edge of the stave, where the limit
    // gives the same string back, or onto a line that has no tuning.
    if (from < 0 || from == to || std::max(from, to) > last) return false;
    // The string that the note leaves does not count, but the one it goes to does: from string 2
    // to 4, a note on 3 or 4 is in the way.
    const bool isTaken = std::any_of(chord.begin(), chord.end(), [&](const Note& other) {
        const int string = other.StringNum();
        return from < to ? string > from && string <= to : string < from && string >= to;
    });
    if (isTaken) return false;
    // Shifting by the difference of the open strings keeps the fret. Between strings tuned to 80
    // and 90, pitch 86 becomes 96, still 6 quarter tones above the open string.
    const int pitch = note.Chrom2() + tuning[to] - tuning[from];
    note.SetPitch(Note::FromPitch(pitch).Diat(), pitch);
    note.SetStringNum(to);
    return true;
}

bool ChordEditor::AddNoteAtInterval(int steps) {
    // Going up, each selected note replaces the one before, so the last remains; going down, the
    // first is kept. Zero steps count as up.
    int reference = -1;
    for (int i = 0; i < chord_.NoteCount(); ++i)
        if (IsSelected(NoteRestPart::Notes, i) && (reference < 0 || steps >= 0)) reference = i;
    if (reference < 0) return false;

    Note note = chord_.Notes()[reference];
    // Tied on like the note that it stands with; its tie finds a place of its own.
    const bool isTied = note.IsTied();
    // Has to be read before the tie is taken off.
    const bool isSlide = note.IsTiedWithSlide();
    note.SetTied(false);
    note.SetTied(isTied, isSlide);
    if (state_.IsOnTablature()) {
        // On tablature the interval counts strings. If the way is not free, the chord stays
        // unchanged and the reference note is selected alone.
        const bool isMoved = MoveToFreeString(note, steps, chord_.Notes(), *state_.GetStaveType());
        selected_ = BitMask192(NoteRestPart::Notes +
                               (isMoved ? chord_.AddNote(note, context_) : reference));
        return isMoved;
    }
    const int oldStep = note.Diat();
    const int step = oldStep + steps;
    if (step < 0 || step >= kHighestStep) return false; // its sharp would be out of range
    // Octaves keep what the note has beyond the key; other intervals follow the key.
    const int alteration =
        steps % kStepsInOctave == 0 ? note.Chrom2() - state_.KeyPitchOf(oldStep) : 0;
    // In C major, F sharp lies 2 quarter tones above the key: an octave up gives F sharp again,
    // while a third up gives a plain A.
    note.SetPitch(step, state_.KeyPitchOf(step) + alteration);
    // A unison has two heads.
    const bool isThere = steps != 0 && std::ranges::any_of(chord_.Notes(), [&](const Note& other) {
                             return other.Diat() == note.Diat() && other.Chrom2() == note.Chrom2();
                         });
    if (isThere) return false;

    // Cleared only after the last refusal, so an interval that cannot be added here leaves the
    // selection as it was.
    selected_.ClearAll();
    selected_.Set(NoteRestPart::Notes + chord_.AddNote(note, context_));
    return true;
}

// Step and pitch alone decide, so other properties may differ. Of two equal heads the later one is
// selected, and without a match the selection stays.
void ChordEditor::SelectNote(const Note& note) {
    for (int i = 0; i < chord_.NoteCount(); ++i)
        if (chord_.Notes()[i].Diat() == note.Diat() && chord_.Notes()[i].Chrom2() == note.Chrom2())
            selected_ = BitMask192(NoteRestPart::Notes + i);
}

void ChordEditor::DragNotesVertically(int offset) {
    if (chord_.IsRest())
        return chord_.SetDy(static_cast<int16_t>(chord_.GetDy(context_) + offset), context_);
    const int stepHeight = state_.IsOnTablature() ? state_.GetStaveLineSeparation() : kStepHeight;
    // The division rounds towards zero: with steps of 16, an offset of 40 moves two steps and -15
    // none. The lower limit of 1 avoids dividing by a line separation of 0.
    MoveNotesBySteps(offset / std::max(stepHeight, 1));
}

void ChordEditor::MoveNotesBySteps(int steps) {
    if (steps == 0 || chord_.IsRest()) return;
    const StaveType* tab = state_.IsOnTablature() ? state_.GetStaveType() : nullptr;
    // Exactly one octave either way counts. Fourteen steps are treated like other intervals and
    // take the pitch in force on the new step.
    const bool isOctave = !tab && std::abs(steps) == kStepsInOctave;
    const HouseStyle& style = context_.stave->GetMusic().GetHouseStyle();
    MoveSelectedNotes([&](Note& note) {
        if (tab) {
            note.SetStringNum(LimitToTab(note.StringNum() + steps, *tab));
        } else if (!isOctave) {
            const int step = FoldStep(note.Diat() + steps);
            note.SetPitch(step, state_.PitchInForce(step));
        } else if (style.GetNoteStyle(note.NoteStyle()).Transposable) {
            // Step and pitch both move by an octave, so an altered note stays altered.
            note.Transpose(steps, steps > 0 ? kQuarterTonesInOctave : -kQuarterTonesInOctave);
        }
    });
}

void ChordEditor::StepNotes(bool up) {
    if (!state_.IsOnTablature()) {
        const HouseStyle& style = context_.stave->GetMusic().GetHouseStyle();
        const int heads = static_cast<int>(style.NoteStyles().size());
        return ChangeSelectedNotes([&](Note& note) {
            // Adding heads - 1 goes one style back without passing through negative numbers: with
            // 8 heads, style 0 becomes 7. An empty list of styles would make the modulo divide by
            // zero.
            if (heads > 0) note.SetNoteStyle((note.NoteStyle() + (up ? 1 : heads - 1)) % heads);
        });
    }
    constexpr int fret = 2; // quarter tones
    const StaveType::Tuning& tuning = *state_.GetStaveType()->GetTuning();
    MoveSelectedNotes([&](Note& note) {
        // A negative string number turns into a huge one, so the comparison with the size refuses
        // it too. A note that would fall below its open string or rise above UINT8_MAX stays where
        // it is.
        const auto string = static_cast<size_t>(note.StringNum());
        const int pitch = note.Chrom2() + (up ? fret : -fret);
        // Spelt as the key asks for: the note may be copied to a stave that shows it.
        if (string < tuning.size() && pitch >= tuning[string] && pitch <= UINT8_MAX)
            note.SetPitch(SpellPitch(state_, pitch), pitch, true);
    });
}

void ChordEditor::MoveWithOtherStaves(int steps) {
    const StaveType* const type = state_.GetStaveType();
    if (!type || type->Category == StaveType::Pitched) return MoveNotesBySteps(steps);
    // OfKey replaces the pitch with that of the key on the new step, so the quarter tones can be
    // rough; KeepGrip still measures the distance by them.
    if (std::abs(steps) != kStepsInOctave) // nearly two semitones each
        return Transpose(steps, 4 * steps, Spelling::OfKey, false);
    const int octave = steps > 0 ? kQuarterTonesInOctave : -kQuarterTonesInOctave;
    // WithinKey keeps altered notes altered over the octave, as MoveNotesBySteps does on pitched
    // staves.
    Transpose(steps, octave, Spelling::WithinKey, false);
}

void ChordEditor::DragParts(int dx, int dy) {
    // The first kind of part that fits takes the whole drag. Articulations do so just when nothing
    // else is selected.
    if (selected_.OnlyIn(NoteRestPart::Articulations, NoteRestPart::ArticulationsEnd))
        return chord_.SetArticDy(chord_.ArticDy().Get(context_) + dy, context_);
    // For a rest, Notes stands for the rest itself, and the same vertical offset that moves a
    // chord's stem moves the rest.
    if (selected_.Test(chord_.IsRest() ? NoteRestPart::Notes : NoteRestPart::Stem))
        return chord_.SetDy(static_cast<int16_t>(chord_.GetDy(context_) + dy), context_);

    bool movesTies = false;
    ChangeNotes([&](Note& note, int i) {
        Tie* tie = note.GetTie();
        if (!tie || !IsAnyTiePartSelected(i)) return;
        movesTies = true;
        const bool left = IsSelected(NoteRestPart::TieLeftEnds, i);
        const bool right = IsSelected(NoteRestPart::TieRightEnds, i);
        if (IsSelected(NoteRestPart::TieMiddles, i))
            tie->SetMiddleDy(tie->GetMiddleDy(context_) + dy, context_);
        // The height belongs to the tie as a whole, so it changes once even when both ends are
        // selected; the horizontal offsets are separate for each end.
        if (left || right) tie->SetDy(tie->dy.Get(context_) + dy, context_);
        if (left) *PartValueRef<int16_t>(tie->lhDx, context_) += dx;
        if (right) *PartValueRef<int16_t>(tie->rhDx, context_) += dx;
    });
    // Ties win over accidentals and dots in the same selection.
    if (movesTies) return;

    constexpr int lowest = -128;
    constexpr int highest = 124;
    ChangeNotes([&](Note& note, int i) {
        if (!IsSelected(NoteRestPart::Accidentals, i)) return;
        // The result is rounded towards zero to a multiple of 4: an offset of 10 dragged by 5
        // becomes 12. Beyond the limits the old offset stays.
        const int offset = (note.GetAccidentalOffset() + dx) / 4 * 4;
        if (offset >= lowest && offset <= highest) note.SetAccidentalOffset(offset);
    });
    const bool accidentals = selected_.AnyIn(NoteRestPart::Accidentals, NoteRestPart::TieLeftEnds);
    if (!accidentals && selected_.Test(NoteRestPart::Dots))
        chord_.SetDotDx(chord_.DotDx().Get(context_) + dx, context_);
}

void ChordEditor::SetAccidental(int accidental) {
    // In C major, asking for a sharp, 2 quarter tones, turns F into F sharp, and asking again
    // returns it to F. In G major F sharp belongs to the key, so the first request shows the sign
    // and the next one makes it automatic again.
    ChangeSelectedNotes([&](Note& note) {
        const int step = note.Diat();
        const int natural = state_.NaturalPitchOf(step);
        const int ofKey = state_.KeyAccidental(step);
        if (note.Chrom2() - natural != accidental) {
            note.SetPitch(step, natural + accidental, true);
        } else if (note.GetAccidentalStyle() == AccidentalStyle::Shown) {
            note.SetAccidentalStyle(AccidentalStyle::Automatic);
            note.SetPitch(step, natural + ofKey, true);
        } else if (accidental == ofKey) {
            note.SetAccidentalStyle(AccidentalStyle::Shown);
        } else {
            note.SetPitch(step, natural + ofKey, true);
        }
    });
}

void ChordEditor::SetNoteStyle(int style) {
    ChangeSelectedNotes([&](Note& note) { note.SetNoteStyle(style); });
}
