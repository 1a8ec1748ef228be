/*
 * Enters notes into the score step by step, from typed letters and from chords on a MIDI keyboard.
 * Both meet in EnterAndGoOn, which wraps each step in one edit. Enter then chooses by the caret's
 * mode and the selection: repitch, add to a chord, replace the selected one or create at the
 * caret. Chords that are written end up selected, as the next step starts from the selection and
 * the caret. Rests branch off before anything asks for their pitches, since they have none.
 */
#include "noteinput/step_time_input.h"

#include "commands/command.h"
#include "core/logging/file_logger.h"
#include "score/bars/bar.h"
#include "score/bars/changed_bars.h"
#include "score/edits/note_entry.h"
#include "score/edits/note_followers.h"
#include "score/edits/song_edits.h"
#include "score/music.h"
#include "score/notes/held_chord.h"
#include "score/notes/note_rest.h"
#include "score/notes/pitch_spelling.h"
#include "score/selection/music_selection_list.h"
#include "score/selection/whole_item.h"
#include "score/staves/showing_stave.h"
#include "score/staves/stave.h"
#include "score/staves/stave_state.h"
#include "score/undo/edit_history.h"
#include "texts/application.h"
#include "texts/editing.h"
#include "view/commands/fret_entry.h"
#include "view/edit/caret_mover.h"
#include "view/focus/note_input_focus_policy.h"
#include "view/score_view.h"
#include "view/score_view_owner.h"
#include "view/text/score_view_text.h"
#include "view/tools/note_rest_tool.h"

#include <algorithm>
#include <cstdlib>
#include <iterator>
#include <tuple>
#include <vector>

namespace {

// The commands that add to a chord follow those for single notes in the same order, so this
// distance takes one to the other.
constexpr int kFirstAddedLetter = Command::AddCToChord - Command::NoteC;

// Null stands for no entry, an entry without a bar, and whatever has no notes, rests among them.
NoteRest* GetChord(const Selection* entry) {
    if (!entry || !entry->GetBar()) return nullptr;
    auto* noteRest = As<NoteRest>(entry->GetObject());
    return noteRest && noteRest->HasNotes() ? noteRest : nullptr;
}

// The last one before the note that is changed, else before that time.
const NoteRest* FindGraceNote(const Bar& bar, int position, uint8_t voices,
                              const NoteRest* changed) {
    const NoteRest* last = nullptr;
    for (const Item* const item : bar.Items()) {
        // Grace notes share the position of the note that they lead to, so only the order in the
        // bar tells which of them come before the changed one.
        if (item == changed) break;
        const auto* chord = As<NoteRest>(item);
        if (!chord || item->Position() != position) continue;
        if (chord->IsGraceNote() && chord->HasNotes() && chord->SharesVoice(voices)) last = chord;
    }
    return last;
}

// Everything else stays as with the first note. Drums that were played have noteheads of their own.
void SetPitches(NoteList& notes, const NoteList& pitches, bool arePlayedDrums) {
    // Copied before the list is cleared. There must be at least one note to serve as the model.
    Note model = notes[0];
    // An accidental that was set by hand for the old pitch must not stick to the new one.
    model.SetAccidentalStyle(AccidentalStyle::Automatic);
    notes.Clear();
    for (const Note& pitch : pitches) {
        Note note = model;
        note.SetPitch(pitch.Diat(), pitch.Chrom2());
        note.SetStringNum(pitch.StringNum());
        // A style of 0 normally means that the pitch asks for no notehead of its own, so the
        // model's stays. For played drums 0 is a choice like others and replaces it.
        if (arePlayedDrums || pitch.NoteStyle() != 0) note.SetNoteStyle(pitch.NoteStyle());
        notes.Insert(std::move(note));
    }
}

// With all its notes. `pieces`: how many tied chords it ends, of a note that was typed at one go.
void SelectChord(Stave& stave, NoteRest& chord, int pieces, const EditContext& edit) {
    Selection* const entry = stave.GetMusic().GetSelectionList().SelectItemWithMask(
        stave, *chord.GetBar(), chord, GetWholeItem(chord), edit);
    if (entry) entry->SetTypedPieces(pieces);
}

} // namespace

void StepTimeInput::LetterEntered(int value) {
    // A chord that is still being gathered is dropped, or it would be entered after the letter.
    played_.Clear();
    const bool addsToChord = value >= kFirstAddedLetter;
    // Letters count from C: 2 is E, and kFirstAddedLetter + 2 adds an E to the chord. Values from
    // 7 up to kFirstAddedLetter enter a rest.
    const int letter = addsToChord ? value - kFirstAddedLetter : value;
    EnterAndGoOn(letter < kStepsInOctave ? EnteredNotes::Letter(letter) : EnteredNotes::Rest(),
                 addsToChord);
}

// What is played while a chord is being entered, or a text typed, is lost.
void StepTimeInput::OnMIDIIn(const MIDIInEvent& event) {
    // isEntering_ keeps an event that arrives during an edit from beginning another one inside it.
    if (!view_ || isSuspended_ || isEntering_) return;
    // Keys that were gathered before are dropped as well, so no half chord waits until the dialog
    // or the text is closed.
    if (view_->IsBelowDialog() || view_->GetTextEditor().IsEditing()) return played_.Clear();
    if (const std::optional<EnteredNotes> chord = played_.Take(event)) EnterAndGoOn(*chord, false);
}

void StepTimeInput::EnterAndGoOn(const EnteredNotes& notes, bool addsToChord) {
    if (!view_ || isSuspended_) return;
    if (!HasPlace()) return view_->ShowTextMessage(Texts::SelectNoteOrStartInput);
    if (notes.IsTyped() && IsWritingTablature(*view_)) return; // frets are
    isEntering_ = true;
    bool isEntered = false;
    {
        // The edit lives in this block alone, so it is over before the focus policy is applied.
        const ScopedEdit edit = view_->BeginEdit(Texts::EnterNotes);
        isEntered = Enter(notes, addsToChord, edit);
        // Enter may have started note input itself, so the mode is asked for afterwards. When
        // repitching, the caret has been moved already.
        if (isEntered && owner_.GetInputMode() == Caret::NoteInput)
            CaretMover(*view_).PlaceAt(notes.IsPlayed() ? CaretMover::Where::PastSelection
                                                        : CaretMover::Where::AfterSelection,
                                       edit);
    }
    if (isEntered) view_->ApplyFocusPolicy(std::make_unique<NoteInputFocusPolicy>());
    isEntering_ = false;
}

// Selected words and signs say no place for notes: those behind them would be written over.
bool StepTimeInput::HasPlace() const {
    const MusicSelectionList& selection = view_->GetMusic().GetSelectionList();
    if (owner_.GetInputMode() != Caret::None || selection.IsRange() || selection.IsEmpty())
        return true;
    MusicSelectionListIterator walk(view_->GetPart(), selection);
    // One note or rest among the selected things is enough; for notes, SelectOneOfSeveral later
    // leaves out the others.
    while (const Selection* const entry = walk.Next())
        if (entry->GetObject()->IsRhythmic()) return true;
    return false;
}

bool StepTimeInput::Enter(const EnteredNotes& notes, bool addsToChord, const EditContext& edit) {
    const bool hasCaret = owner_.GetInputMode() == Caret::NoteInput;
    // Adding to a chord is no repitching, so even in that mode it goes on to the selected chord
    // below.
    if (owner_.GetInputMode() == Caret::Repitch && !addsToChord) return RepitchAtCaret(notes, edit);
    if (!hasCaret && !notes.IsRest()) SelectOneOfSeveral(edit);
    const MusicSelectionList& selection = view_->GetMusic().GetSelectionList();
    const Selection* const entry = selection.GetFirst(edit);
    if (!entry && !selection.IsRange() && !hasCaret) return false;
    // This check also carries the casts to Stave in AddToChord and ChangePitch, which would be
    // wrong for a system stave.
    const bool isChord = GetChord(entry) && !entry->GetStave()->IsSystemStave();
    if (addsToChord) return isChord && AddToChord(notes.GetLetter(), *entry, edit);
    // With a caret, the selected chord may be the one that was just written, so the next note goes
    // to the caret and doesn't replace it. A rest has no pitches to give and goes on to
    // CreateAtCaret.
    if (isChord && !notes.IsRest() && !hasCaret) return ReplaceSelectedChord(notes, *entry, edit);
    if (!hasCaret) StartNoteInput(*view_, edit);
    return CreateAtCaret(notes, edit);
}

// The one on the highest stave, and there the first.
void StepTimeInput::SelectOneOfSeveral(const EditContext& edit) const {
    const Music& music = view_->GetMusic();
    MusicSelectionList& selection = music.GetSelectionList();
    if (selection.GetNumEntries() < 2) return;
    struct Found {
        // Tuples compare from the left: bar 9 of stave 1 comes before bar 1 of stave 2.
        std::tuple<int, int, int> place; // stave, bar, position
        StaveBase* stave;
        Bar* bar;
        Item* item;
    };
    std::optional<Found> first;
    MusicSelectionListIterator walk(edit, selection);
    while (const Selection* const entry = walk.Next()) {
        Item* const item = entry->GetItem();
        const bool isSeen = item && item->IsRhythmic() && !item->IsHiddenIn(edit);
        if (!isSeen || entry->GetStave()->IsSystemStave()) continue;
        const std::tuple place(entry->GetStaveNumber(music), entry->GetBarNumber(),
                               int{item->Position()});
        if (!first || place < first->place)
            first = Found{place, entry->GetStave(), entry->GetBar(), item};
        if (selection.IsRange()) break; // passages are walked in that order
    }
    if (!first) return;
    // The selection is changed only when the walk over it has ended. That is why Found holds the
    // stave, bar and item and not an entry.
    selection.SetRangeMode(false, edit);
    selection.SelectItem(*first->stave, *first->bar, *first->item, NoteRestPart::Notes, edit);
}

bool StepTimeInput::CreateAtCaret(const EnteredNotes& entered, const EditContext& edit) {
    Music& music = view_->GetMusic();
    const Caret caret = owner_.GetCaret();
    NoteRestTool* const tool = GetNoteTool(edit);
    if (!tool || caret.stave < 0 || caret.stave >= music.GetNumStaves()) return false;
    Stave& stave = music.GetStaveAt(caret.stave);
    // A score without bars gets its first one here. The clamp below needs an upper bound of at
    // least 1.
    if (music.GetNumBars() == 0 && !music.AddBars(1, 1, music.GetLengthOfNewBars(), edit))
        return false;
    int barIndex = std::clamp<int>(caret.bar, 1, music.GetNumBars());
    int position = std::max<int>(caret.position, 0);
    LogLine(u"command") << u"creating note: stave : " << caret.stave << u" bar " << barIndex
                        << u" sr " << position;
    // The end of a bar belongs to the next: in a bar of length 1024, position 1023 is still
    // inside, while 1024 becomes position 0 of the following bar.
    if (position >= music.GetBarLength(barIndex)) {
        barIndex = ReachNextBar(music, barIndex, edit);
        if (barIndex == 0) return false;
        position = 0;
    }

    const int16_t at = FindEntryPosition(*stave.GetBarAt(barIndex), static_cast<int16_t>(position),
                                         tool->GetVoiceMask());
    // A bar rest needs only the bar, not the position. A note makes the tool leave bar rests,
    // after which its input is asked for again below.
    if (tool->GetInput() == NoteRestTool::Input::BarRest) {
        if (entered.IsRest()) {
            tool->EnterBarRest(stave, barIndex, edit);
            return true;
        }
        tool->LeaveBarRests();
    }
    // While the tool is set to rests, a letter or a played chord gives a rest too.
    if (entered.IsRest() || tool->GetInput() == NoteRestTool::Input::Rest) {
        tool->EnterRest(stave, {barIndex, at}, edit);
        return true;
    }

    const uint8_t voice = tool->GetVoiceMask();
    const int reference = GetReferencePitch(entered, stave, barIndex, at, voice);
    const StaveState state = stave.GetPartStateAtBar(edit, barIndex, at);
    // Must come before Write, which looks up the places that new drums get here.
    entered.AddDrums(stave, state, edit);
    const NoteList notes = entered.Write(stave, state, reference);
    // The tool makes its chord from a single note. That is all a letter has, while played keys
    // need SetPitches to put in the whole chord.
    const std::shared_ptr<NoteRest> chord = tool->MakeChord(notes[0], state);
    if (!entered.IsTyped()) SetPitches(chord->BuildNotes(), notes, IsForDrums(state));
    const int32_t start = FitTypedNote(music, *stave.GetBarAt(barIndex), at, *chord, edit);
    // Write has chosen the spelling already, hence AsGiven. One entered note may come out as
    // several tied chords, listed in order.
    const NoteEntry::CreatedList created =
        NoteEntry(music, stave, edit, NoteEntry::Spelling::AsGiven).InsertNoteRest(*chord, start);
    if (created.empty()) return false;
    // The last piece is selected, so that the caret goes on after the whole note and not in the
    // middle of it.
    NoteRest& last = *created.back().noteRest;
    const int pieces = static_cast<int>(created.size());
    tool->RememberTyped(last, pieces);
    SelectChord(stave, last, pieces, edit);
    if (entered.IsTyped()) // played notes have sounded already
        owner_.PlayNotes(last, music, stave, created.back().bar->GetIndex(), false);
    return true;
}

// Typing goes on after it.
bool StepTimeInput::ReplaceSelectedChord(const EnteredNotes& entered, const Selection& entry,
                                         const EditContext& edit) {
    // Enter has made sure that the entry is a chord. It is changed first, as ChangePitch selects
    // its last piece and note input starts from there.
    ChangePitch(entered, *GetChord(&entry), edit);
    StartNoteInput(*view_, edit);
    return true;
}

// The caret goes from chord to chord, past the rests. Grace notes have pitches, too.
bool StepTimeInput::RepitchAtCaret(const EnteredNotes& entered, const EditContext& edit) {
    const Music& music = view_->GetMusic();
    Caret caret = owner_.GetCaret();
    if (caret.stave < 0 || caret.stave >= music.GetNumStaves() || music.GetNumBars() == 0)
        return false;
    Stave& stave = music.GetStaveAt(caret.stave);
    const Selection* const entry = music.GetSelectionList().GetFirst(edit);
    NoteRest* const selected = GetChord(entry);
    // The walk keeps to the voices of the selected chord; without one it takes chords of all
    // voices.
    const uint8_t voices = selected ? selected->Voices() : kAllVoices;
    int bar = std::clamp<int>(caret.bar, 1, music.GetNumBars());
    // The search moves `bar` along to where it finds something. It passes over rests and, in the
    // caret's own bar, over what lies before the caret.
    const auto findNext = [&](const NoteRest* from) {
        NoteRest* next = stave.FindNextNoteRest(from, voices, false, bar);
        while (next && (next->IsRest() || (bar == caret.bar && next->Position() < caret.position)))
            next = stave.FindNextNoteRest(next, voices, false, bar);
        return next;
    };
    // A grace note and its main note share a position, so the caret's place can't say which of
    // them is due. isPastSelection does: when it is set, the selected chord is done and the search
    // goes on from it.
    const bool isSelectedHere = selected && selected->GetBar() == stave.GetBarAt(bar) &&
                                selected->Position() == caret.position;
    NoteRest* const chord = isSelectedHere && !caret.isPastSelection
                                ? selected
                                : findNext(isSelectedHere ? selected : nullptr);
    if (!chord) return false;
    const NoteRest* last = chord;
    if (entered.IsRest()) { // the pitches there are right
        SelectChord(stave, *chord, 1, edit);
        // A held note is one step, so the search goes on behind the last chord that it is tied to.
        if (const std::vector<NoteRest*> held = FindHeldChords(*chord); !held.empty())
            last = held.back();
    } else {
        last = &ChangePitch(entered, *chord, edit);
    }

    // The last piece may lie in a later bar than the first, so the search must start from its bar.
    bar = last->GetBar()->GetIndex();
    const NoteRest* const next = findNext(last);
    // When no chord is left, the caret goes behind the score: with 12 bars, to position 0 of bar
    // 13.
    caret.bar = static_cast<int16_t>(next ? bar : music.GetNumBars() + 1);
    caret.position = next ? next->Position() : int16_t{0};
    caret.isPastSelection = true;
    owner_.SetCaret(caret, edit);
    return true;
}

// The chord keeps its rhythm and ties: tied notes are one note. Its last piece is selected, and
// answered.
NoteRest& StepTimeInput::ChangePitch(const EnteredNotes& entered, NoteRest& chord,
                                     const EditContext& edit) {
    // First the chords that the note was written as, then those that it is held into. The list has
    // to run in the order of the score, as its ends are taken for the first and last piece.
    std::vector<NoteRest*> pieces = FindPieces(chord);
    std::ranges::copy(FindHeldChords(*pieces.back()), std::back_inserter(pieces));
    NoteRest& first = *pieces.front();
    NoteRest& last = *pieces.back();
    Stave& stave = static_cast<Stave&>(first.GetBar()->GetStave());
    const int barIndex = first.GetBar()->GetIndex();
    // What is in force before the first piece decides the pitches of all of them, even if the clef
    // changes under a later one.
    const StaveState state = stave.GetPartStateBefore(edit, barIndex, first);
    const int reference =
        GetReferencePitch(entered, stave, barIndex, first.Position(), first.Voices(), &first);
    entered.AddDrums(stave, state, edit);
    const NoteList pitches = entered.Write(stave, state, reference);

    // Ties and followers are gathered while the old pitches still stand, and settled once all
    // pieces have the new ones.
    TiesAround ties;
    for (const NoteRest* const piece : pieces)
        ties.Add(*piece);
    NoteFollowers followers;
    followers.Collect(stave, barIndex, last.GetBar()->GetIndex());
    for (NoteRest* const piece : pieces) {
        // Each piece takes its own first note as the model, so its list is copied, changed and
        // handed back whole.
        NoteList notes = piece->Notes();
        SetPitches(notes, pitches, !entered.IsTyped() && IsForDrums(state));
        piece->SetNoteList(notes, piece->GetBar()->Context(edit));
    }
    ties.EndLoose(edit);
    followers.Follow(edit);
    SelectChord(stave, last, static_cast<int>(pieces.size()), edit);
    if (entered.IsTyped()) owner_.PlayNotes(first, stave.GetMusic(), stave, barIndex, false);
    return last;
}

// Above the chord, and in the others that it is written as.
bool StepTimeInput::AddToChord(int letter, const Selection& entry, const EditContext& edit) {
    NoteRest& chord = *GetChord(&entry);
    Stave& stave = static_cast<Stave&>(*entry.GetStave());
    const int barIndex = entry.GetBar()->GetIndex();
    const StaveState state = stave.GetPartStateBefore(edit, barIndex, chord);
    // A reference into the chord, so it must not be used once AddToPieces has changed the notes.
    const Note& top = chord.GetTopNote();
    // The nearest place may lie below or on the top note; then the search is repeated from an
    // octave higher. For an E above G4, the nearest is E4, which is too low, and from G5 it is E5.
    // The same letter gives the octave.
    Note note = PlaceTypedNote(state, letter, top.Chrom2());
    if (note.Diat() <= top.Diat())
        note = PlaceTypedNote(state, letter, top.Chrom2() + kQuarterTonesInOctave);
    NoteRestTool* const tool =
        owner_.GetInputMode() == Caret::NoteInput ? GetNoteTool(edit) : nullptr;
    if (tool) note = tool->MakeChord(note, state)->Notes()[0]; // with the keypad's accidental

    AddToPieces(FindPieces(chord), note, edit);
    // Selecting makes a new entry, so the count of pieces is carried over from the old one.
    SelectChord(stave, chord, entry.GetTypedPieces(), edit);
    owner_.PlayNotes(chord, stave.GetMusic(), stave, barIndex, false);
    return true;
}

// Selects the default tool when no note tool is chosen. The answer can still be null, which
// callers must check.
NoteRestTool* StepTimeInput::GetNoteTool(const EditContext& edit) const {
    if (NoteRestTool* const tool = NoteRestTool::GetChosen(owner_)) return tool;
    owner_.SelectDefaultTool(edit);
    return NoteRestTool::GetChosen(owner_);
}

// Typed notes go to the octave that is nearest to the note before, or to the middle of the stave:
// drums always, as their places have no octaves. The same drum again stays where it was.
int StepTimeInput::GetReferencePitch(const EnteredNotes& entered, const Stave& stave, int bar,
                                     int position, int voice, const NoteRest* changed) const {
    // Matters for typed letters only: WritePlayed does without a reference.
    const auto voices = static_cast<uint8_t>(voice);
    const PartSelection& part = view_->GetPart();
    const StaveState state =
        changed ? GetStateWhereShown(*changed, part)
                : stave.GetPartStateAtBar(part, bar, static_cast<int16_t>(position));
    // The searches move this back to the bar where they find something, while `bar` stays that of
    // the new note.
    int at = bar;
    // A grace note at the same position stands directly before the note, so it is preferred to
    // what lies at earlier positions.
    const NoteRest* before = FindGraceNote(*stave.GetBarAt(bar), position, voices, changed);
    if (!before) before = stave.FindNoteRestBefore(static_cast<int16_t>(position), voices, at);
    // Rests have no pitch to go by, so the search goes back to the last chord before them.
    while (before && before->IsRest())
        before = stave.FindPrevNoteRest(before, voices, true, at);
    const bool goesOn =
        before && (IsForDrums(state) ? entered.IsLetterOf(before->Notes()[0])
                                     : !IsFarInOtherClef(*before, state));
    if (goesOn) return before->Notes()[0].Chrom2();
    return state.PitchInForce(state.GetMiddleStep());
}

// Whether a melody can't go on from there: it was read in another clef, an earlier one or that
// of the other hand, and would stand above or below the second ledger line in this one.
bool StepTimeInput::IsFarInOtherClef(const NoteRest& before, const StaveState& state) const {
    // Steps from the middle line: on five lines the top one is 4 and the ledger lines above are 6
    // and 8. In the treble clef C6 stands at 8 and still serves, while D6 at 9 is too far.
    constexpr int secondLedgerLine = 8;
    const StaveState then = GetStateWhereShown(before, view_->GetPart());
    // Both must hold. A high note that was read in the same clef remains the reference, however
    // many ledger lines it has.
    return then.GetMiddleStep() != state.GetMiddleStep() &&
           std::abs(state.GetNoteStavePosition(before.Notes()[0])) > secondLedgerLine;
}
