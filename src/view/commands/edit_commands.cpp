/*
 * Turns editing commands into undoable changes of the selected music. A typical command checks the
 * selection, asks the user where needed and then opens a ScopedEdit, in which a SelectionEditor or
 * a function of the music does the work. Questions and refusals stay outside that scope, so that
 * calling off a command changes nothing. Deleting takes the longest path: several questions settle
 * what shall go, the passage is fitted to the answer, and only then is it deleted. Undo and redo
 * step through the EditHistory instead and afterwards bring the view back to the music it showed,
 * or to the selection.
 */
#include "view/commands/edit_commands.h"

#include "core/resources/res_id.h"
#include "document/score_context.h"
#include "document/score_data_cache.h"
#include "score/bars/bar.h"
#include "score/clipboard/bar_rewriter.h"
#include "score/clipboard/paste_selection.h"
#include "score/edits/append_bars.h"
#include "score/edits/note_followers.h"
#include "score/edits/selection_editor.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/notes/beam_groups.h"
#include "score/notes/note_rest.h"
#include "score/notes/tuplet_list.h"
#include "score/painting/view_options.h"
#include "score/playback/playback_data.h"
#include "score/selection/music_selection_list.h"
#include "score/staves/showing_stave.h"
#include "score/staves/stave.h"
#include "score/text/text_item.h"
#include "score/undo/edit_history.h"
#include "texts/application.h"
#include "texts/editing.h"
#include "texts/placing.h"
#include "texts/score_commands.h"
#include "texts/video.h"
#include "view/commands/display_commands.h"
#include "view/edit/caret_mover.h"
#include "view/edit/score_view_mouse_editor.h"
#include "view/focus/goto_policies.h"
#include "view/focus/note_input_focus_policy.h"
#include "view/score_view.h"
#include "view/score_view_owner.h"
#include "view/tools/remembered_voice.h"

#include <algorithm>
#include <optional>
#include <set>
#include <vector>

namespace {

void GoToStartOfSelection(ScoreView& view) {
    view.ApplyFocusPolicy(
        std::make_unique<GotoSelectionFocusPolicy>(GotoSelectionFocusPolicy::Start));
}

// One step to undo, when something is selected. The refusal is the text for edits that change
// nothing; 0: none.
template <typename Edit>
void EditSelection(ScoreView& view, int nameText, Edit edit, int refusal = 0) {
    if (!view.GetFirstSelected()) return view.ShowNothingSelected();
    // Kept outside the scope, so that the refusal is shown after the edit has closed.
    bool isChanged = false;
    {
        const ScopedEdit context = view.BeginEdit(nameText);
        edit(SelectionEditor(view.GetMusic(), context));
        // The transaction is asked while the edit is still open. A count of 0 means that the
        // editor found nothing to change.
        isChanged = context.GetTransaction()->GetCount() > 0;
    }
    if (!isChanged && refusal != 0) view.ShowTextMessage(refusal);
}

} // namespace

// --- History ---

void UndoEdit(ScoreView& view) {
    EditHistory& history = view.GetMusic().GetHistory();
    // A gesture of the mouse that is still under way ends first, so that the steps are counted
    // after whatever it leaves in the history.
    view.GetMouseEditor().EndGesture();
    if (history.UndoSteps().GetCount() == 0) return view.ShowTextMessage(Texts::NothingToUndo);
    // Must be made before Undo, which can change the pages; GoBack then works from the bar noted
    // here.
    const ShownMusic shown(view);
    history.Undo();
    view.GetOwner().UndoRedoDone();
    if (!shown.GoBack()) GoToStartOfSelection(view);
}

// Works like UndoEdit, but note input has its own way to follow the music, which comes before the
// place that was shown.
void RedoEdit(ScoreView& view) {
    EditHistory& history = view.GetMusic().GetHistory();
    view.GetMouseEditor().EndGesture();
    if (history.RedoSteps().GetCount() == 0) return view.ShowTextMessage(Texts::NothingToRedo);
    const ShownMusic shown(view);
    history.Redo();
    view.GetOwner().UndoRedoDone();
    // In note input GoBack is not called at all: the focus policy alone decides what the view
    // shows.
    if (view.GetOwner().GetInputMode() == Caret::NoteInput)
        view.ApplyFocusPolicy(std::make_unique<NoteInputFocusPolicy>());
    else if (!shown.GoBack())
        GoToStartOfSelection(view);
}

// --- Deleting ---

namespace {

// The outcome of the questions about a passage. Content leaves bars and staves standing, and
// Nothing calls off the whole deletion.
enum class PassageDelete { Content, Bars, Staves, Nothing };

// A passage with the last note of a bar has all of it.
bool ReachesBarEnd(const Music& music, const SelectionRange& range) {
    // Positions count from 0: in a bar of length 1024 the last one is 1023, so an end at 1023 or
    // beyond has reached the end.
    return range.GetEndSr() >= music.GetBarLength(range.GetEndBar()) - 1;
}

// Leaves out a first bar that is entered late and a last bar that is left early, and sees whether
// a bar remains. From the start of bar 3 to the middle of bar 4, first is 3 and the last whole bar
// is 3: true. From the middle of bar 3 to the middle of bar 4, first is 4 and the last is 3:
// false.
bool HoldsWholeBar(const Music& music, const SelectionRange& range) {
    const int first = range.GetStartBar() + (range.GetStartSr() > 0);
    return first <= range.GetEndBar() - !ReachesBarEnd(music, range);
}

// Whole bars of all staves can go, and so can staves that are selected from end to end: the user is
// asked whether they shall, or only what is in them.
PassageDelete AskWhatToDelete(ScoreView& view) {
    const Music& music = view.GetMusic();
    const SelectionRange& range = music.GetSelectionList().GetRange();
    // This needs no system stave, unlike the loss of bars: staves can go without it, as long as
    // they are selected through all bars.
    const bool isWholeScore =
        range.CoversAllBars(music) && range.GetStartSr() <= 0 && ReachesBarEnd(music, range);
    // Bars are shared by all staves, so they may go only when the system stave is in the passage
    // too.
    const bool mayLoseBars = range.ContainsSystemStave() && HoldsWholeBar(music, range);
    if (!isWholeScore && !mayLoseBars) return PassageDelete::Content;
    // A part has its own question, since bars would also go from staves that it does not show. It
    // comes before the question about staves, even when the whole part is selected.
    if (mayLoseBars && view.GetPart().part != kFullScore) {
        const std::optional<bool> losesBars = AskForBarsOfPart(view);
        if (!losesBars) return PassageDelete::Nothing;
        return *losesBars ? PassageDelete::Bars : PassageDelete::Content;
    }
    // When both could go, as with everything selected in the full score, the question is about the
    // staves, and a yes never means bars alone.
    const int question = isWholeScore ? Texts::DeleteStavesToo : Texts::DeleteBarsToo;
    switch (view.AskYesNoCancel(ResId(question).GetString())) {
    case ManagedWindow::kYes:
        return isWholeScore ? PassageDelete::Staves : PassageDelete::Bars;
    case ManagedWindow::kNo:
        return PassageDelete::Content;
    default:
        return PassageDelete::Nothing;
    }
}

} // namespace

// Answers true without a question when there is nothing to warn of: in the full score, without a
// passage, or when the passage holds no whole bar of all staves. Otherwise true lets the bars go,
// false keeps them, and nothing calls off the command.
std::optional<bool> AskForBarsOfPart(ScoreView& view) {
    const Music& music = view.GetMusic();
    const MusicSelectionList& selection = music.GetSelectionList();
    if (view.GetPart().part == kFullScore || !selection.IsRange() ||
        !selection.GetRange().ContainsSystemStave() || !HoldsWholeBar(music, selection.GetRange()))
        return true;
    // Without an answer from here, the shorter question is put instead, so that the user still
    // chooses between bars and content.
    std::optional<ManagedWindow::Answer> answer =
        view.GetOwner().AskUntilSilenced(ResId(Texts::RemoveBarsFromWholeScore).GetString());
    if (!answer) answer = view.AskYesNoCancel(ResId(Texts::DeleteBarsToo).GetString());
    if (*answer == ManagedWindow::kCancel) return std::nullopt;
    return *answer == ManagedWindow::kYes;
}

// The bar of a time signature that is selected alone, when the music up to the next one shall take
// the bars of the time before it; else 0. Nothing when it shall not be deleted after all.
static std::optional<int> AskForRewriting(ScoreView& view) {
    const Music& music = view.GetMusic();
    const MusicSelectionList& selection = music.GetSelectionList();
    const Selection* const entry = selection.GetFirst(view.GetPart());
    // The entry is used without a check: DeleteSelection has made sure before that something is
    // selected.
    const bool isTime = !selection.IsRange() && selection.GetNumEntries() == 1 &&
                        entry->GetObject()->TypeId() == TypeCode::TimeSignature;
    if (!isTime) return 0;
    const int bar = entry->GetBarNumber();
    // With no notes to rewrite there is nothing to ask, and 0 sends the time signature through the
    // ordinary deletion.
    if (!HasNotesInTime(music, bar)) return 0;
    switch (view.AskYesNoCancel(ResId(Texts::RewriteUpToNextTime).GetString())) {
    case ManagedWindow::kYes:
        return bar;
    case ManagedWindow::kNo:
        return 0;
    default:
        return std::nullopt;
    }
}

// Deletes the time signature by changing the time at its bar to none, which also rewrites the
// music after it. When ChangeTime refuses, the text about tuplets is shown and the view stays
// where it is.
static void DeleteTime(ScoreView& view, int bar) {
    bool isChanged = false;
    {
        const ScopedEdit edit = view.BeginEdit(Texts::Delete);
        isChanged = ChangeTime(view.GetMusic(), bar, nullptr, edit,
                               view.GetOwner().GetViewOptions().keepsFingering);
    }
    if (!isChanged) return view.ShowTextMessage(Texts::TupletWouldCrossBarline);
    view.ApplyFocusPolicy(std::make_unique<GotoSelectionFocusPolicy>());
}

// Whoever deletes the rest of a bar without notes may mean the bar. Asked until the answer is yes.
static bool MayDeleteRest(ScoreView& view) {
    // Shared by all views and kept while the program runs: after one yes the question does not
    // come again.
    static bool asks = true;
    const Music& music = view.GetMusic();
    const MusicSelectionList& selection = music.GetSelectionList();
    const Selection* const entry = selection.GetFirst(view.GetPart());
    const bool isOne = !selection.IsRange() && selection.GetNumEntries() == 1;
    const Item* const item = asks && isOne ? entry->GetItem() : nullptr;
    // Only a single rhythmic item in the first voice can stand for an empty bar. In note input
    // nothing is asked, as it would interrupt typing.
    if (!item || !item->IsRhythmic() || item->Voices() != 1 ||
        view.GetOwner().GetInputMode() == Caret::NoteInput)
        return true;
    const auto isNote = [](const Item* other) {
        const auto* const chord = As<NoteRest>(other);
        return chord && chord->HasNotes();
    };
    // The same bar is searched in all staves: a note in one of them shows that the bar is in use,
    // and the rest goes without a question.
    for (int i = 0; i < music.GetNumStaves(); ++i) {
        const Bar& bar = *music.GetStaveAt(i).GetBarAt(entry->GetBarNumber());
        if (std::any_of(bar.Items().begin(), bar.Items().end(), isNote)) return true;
    }
    // A yes ends the asking and lets the deletion go on. After a no, asks stays true, the deletion
    // is called off and the next such rest brings the question again.
    asks = !view.GetOwner().AskToolQuestion(ResId(Texts::OnlyRestIsDeleted).GetString());
    return !asks;
}

namespace {

// The first selected rest, which is about to go: whoever types on means its place and its voice.
class DeletedRest {
public:
    // Has to run before the deletion, while the rest and its tuplets can still be read. For a
    // passage, a note or a grace note bar_ stays null, and SelectPlace then does nothing.
    DeletedRest(const Music& music, const EditContext& edit) {
        const MusicSelectionList& selection = music.GetSelectionList();
        const Selection* const entry = selection.IsRange() ? nullptr : selection.GetFirst(edit);
        const Item* const item = entry ? entry->GetItem() : nullptr;
        const auto* const rhythm = As<RhythmItem>(item);
        if (!rhythm || rhythm->NoteCount() > 0 || rhythm->IsGraceNote()) return;
        bar_ = entry->GetBar();
        stave_ = entry->GetStaveNumber(music);
        voice_ = item->Voices();
        // A position before the start of the bar is taken as 0, so that the place lies inside it.
        position_ = std::max<int16_t>(item->Position(), 0);
        const TupletList tuplets = bar_->BuildTupletList(position_, voice_);
        if (!tuplets.IsEmpty()) tupletStart_ = tuplets.Outermost().position;
    }

    // Tuplets go with the last of their rests.
    void SelectPlace(MusicSelectionList& selection, const EditContext& edit) const {
        // A selection that is still there after the deletion wins over the place of the rest.
        if (!bar_ || !selection.IsEmpty()) return;
        const bool isTupletGone =
            tupletStart_ && bar_->BuildTupletList(position_, voice_).IsEmpty();
        // When the rest at 256 was in a triplet from 0 and no tuplet is left at 256, the place
        // becomes 0, where the triplet began. If a tuplet is still there, the place stays 256.
        const int16_t place = isTupletGone ? *tupletStart_ : position_;
        selection.SelectRange(SelectionRange::Before(stave_, bar_->GetIndex(), place), edit);
        SetRememberedVoice(voice_);
    }

private:
    // Not owned, and read again in SelectPlace: the bar has to outlive the deletion. That holds
    // because a single rest takes no bar with it.
    const Bar* bar_ = nullptr;
    int stave_ = 0;
    uint8_t voice_ = 1;
    int16_t position_ = 0;
    std::optional<int16_t> tupletStart_;
};

} // namespace

// Asks once, at the first selected text that shows the name, and the answer then holds for the
// whole deletion. Passages are not asked about and answer false.
bool AskToHidePartName(ScoreView& view) {
    const MusicSelectionList& selection = view.GetMusic().GetSelectionList();
    if (selection.IsRange()) return false;
    MusicSelectionListIterator walk(view.GetPart(), selection);
    while (const Selection* entry = walk.Next()) {
        const auto* const text = As<Text>(entry->GetItem());
        if (text && text->ShowsPartName())
            return view.AskYesNo(ResId(Texts::HideInThisPartOnly).GetString());
    }
    return false;
}

// Narrows or widens the selected passage itself, since the deletion reads from it whether bars go:
// with the system stave they may, without it they stay.
void FitPassageToDeletion(Music& music, bool mayLoseBars, const EditContext& edit) {
    MusicSelectionList& selection = music.GetSelectionList();
    if (!selection.IsRange() || !selection.GetRange().ContainsSystemStave()) return;
    SelectionRange range = selection.GetRange();
    if (!mayLoseBars || !HoldsWholeBar(music, range))
        range.RemoveStave(Music::kSystemStaveNumber);
    else if (ReachesBarEnd(music, range))
        range.SetEnd(range.GetEndBar(), kBarEnd);
    // A passage of the system stave alone has no staves left once that is removed, so that it
    // becomes no selection at all.
    if (range.Staves().IsEmpty())
        selection.Clear(edit);
    else
        selection.SetRange(range, edit);
}

// Runs in a fixed order: first the questions, each of which can end the command while the music is
// untouched, then one edit for everything that changes. A time signature whose music shall be
// rewritten leaves this path for DeleteTime.
void DeleteSelection(ScoreView& view) {
    Music& music = view.GetMusic();
    MusicSelectionList& selection = music.GetSelectionList();
    if (!view.GetFirstSelected()) {
        // After a rest was deleted, an empty passage marks its place. Deleting again there does
        // nothing, and needs no message.
        const bool isPlaceOfDeletedRest = selection.IsRange();
        if (!isPlaceOfDeletedRest) view.ShowNothingSelected();
        return;
    }
    const PassageDelete what = selection.IsRange() ? AskWhatToDelete(view) : PassageDelete::Content;
    if (what == PassageDelete::Nothing) return;
    // Checked only when bars go, since deleting the content leaves the barlines where they are.
    if (what == PassageDelete::Bars && CutsTuplet(music, selection.GetRange(), view.GetPart()))
        return view.ShowTextMessage(Texts::TupletKeepsBars);

    if (!MayDeleteRest(view)) return;

    const std::optional<int> rewrittenBar = AskForRewriting(view);
    // No value means that the user cancelled; 0 means to go on here, and a bar number above 0 to
    // rewrite from that bar.
    if (!rewrittenBar) return;
    if (*rewrittenBar > 0) return DeleteTime(view, *rewrittenBar);
    const bool hidesPartNames = AskToHidePartName(view);
    const bool isNoteInput = view.GetOwner().GetInputMode() == Caret::NoteInput;
    {
        const ScopedEdit edit = view.BeginEdit(Texts::Delete);
        // The caret goes to the selection while there still is one, as the deletion may leave
        // nothing to place it at.
        if (isNoteInput) CaretMover(view).PlaceAt(CaretMover::Where::AtSelection, edit);
        SelectionEditor::Deletion options;
        options.staves = what == PassageDelete::Staves;
        options.selectsChordsAgain = true;
        options.hidesPartNames = hidesPartNames;
        // Comes before the deletion, which works on the fitted passage. Both Bars and Staves let
        // it keep the system stave.
        FitPassageToDeletion(music, what != PassageDelete::Content, edit);
        // Made between the fitting and the deletion, because it reads the rest that is about to
        // go.
        const DeletedRest rest(music, edit);
        SelectionEditor(music, edit).Delete(options);
        rest.SelectPlace(selection, edit);
        // In note input the caret marks the place by itself: it moves to the passage that is left,
        // which is then cleared.
        if (isNoteInput && selection.IsRange()) {
            CaretMover(view).PlaceAt(CaretMover::Where::AtSelection, edit);
            selection.Clear(edit);
        }
    }
    view.ApplyFocusPolicy(std::make_unique<GotoSelectionFocusPolicy>());
}

// --- Changing ---

void ToggleRepitching(ScoreView& view) {
    ScoreViewOwner& owner = view.GetOwner();
    // No step of its own: undone alone, it would leave the note selected for Rest to erase.
    const EditContext edit(view.GetPart(), nullptr);
    // The second call switches off whatever is selected, so the selection is looked at only when
    // repitching starts.
    if (owner.GetInputMode() == Caret::Repitch) return owner.SetInputMode(Caret::None, edit);
    const MusicSelectionList& selection = view.GetMusic().GetSelectionList();
    const Selection* const entry = selection.GetFirst(edit);
    const auto* const chord =
        entry && selection.GetNumEntries() == 1 ? As<NoteRest>(entry->GetItem()) : nullptr;
    // Letters replace pitches, so that one single chord with notes is needed to begin from.
    if (!chord || chord->IsRest()) return view.ShowTextMessage(Texts::SelectNoteOrStartInput);
    owner.SetInputMode(Caret::Repitch, edit);
    CaretMover(view).PlaceAt(CaretMover::Where::AtSelection, edit);
}

// Adds one bar and selects it. Without staves there is nothing to lengthen, and the command does
// nothing.
void AddBarAtEnd(ScoreView& view) {
    Music& music = view.GetMusic();
    if (music.GetNumStaves() == 0) return;
    const int last = music.GetNumBars();
    {
        const ScopedEdit edit = view.BeginEdit(Texts::AddBar);
        if (!AppendBars(music, 1, music.GetLengthOfNewBars(), edit)) return;
        // The count was taken before the bar was added: with 12 bars before, the new one is 13.
        music.GetSelectionList().SelectRange(SelectionRange(music, last + 1), edit);
    }
    view.ApplyFocusPolicy(std::make_unique<GotoSelectionFocusPolicy>());
}

// Sets the hit point at the time where playback stands, under the next free default name. Without
// a playback position nothing happens.
void AddHitPoint(ScoreView& view) {
    const PlaybackPlace* const place = view.GetScoreContext().GetCurrentPosition();
    if (!place) return;
    const ScopedEdit edit(view.GetMusic(), ResId(Texts::ChangeHitPoints).GetString());
    VideoSettings& video = view.GetMusic().GetPlaybackData().video;
    video.AddHitPoint({place->time, video.GetHitPoints().NextDefaultName()}, true, edit);
}

void FlipSelection(ScoreView& view) {
    EditSelection(
        view, Texts::Flip, [](SelectionEditor editor) { editor.FlipParts(); },
        Texts::NothingToFlip);
}

void RespellSelection(ScoreView& view) {
    // Tells apart the two reasons for no change: with notes selected the command stays silent, as
    // they are spelt well already, and without notes it asks for some.
    const bool hasNotes =
        view.GetMusic().GetSelectionList().ContainsType(view.GetPart(), TypeCode::NoteRest);
    EditSelection(
        view, Texts::RespellNotes, [](SelectionEditor editor) { editor.RespellNotes(); },
        hasNotes ? 0 : Texts::SelectNoteOrStartInput);
}

void ResetPositionOfSelection(ScoreView& view) {
    EditSelection(view, Texts::ResetPosition,
                  [](SelectionEditor editor) { editor.ResetPositions(); });
}

void ResetDesignOfSelection(ScoreView& view) {
    EditSelection(view, Texts::ResetDesign, [](SelectionEditor editor) { editor.ResetDesign(); });
}

template <typename Edit>
static void EditInAllParts(ScoreView& view, int questionText, int nameText, Edit edit) {
    // Both checks come before the edit opens, so that a no leaves the history as it was.
    if (!view.GetFirstSelected()) return view.ShowNothingSelected();
    if (!view.AskYesNo(ResId(questionText).GetString())) return;
    Music& music = view.GetMusic();
    const ScopedEdit context = view.BeginEdit(nameText);
    // The contexts differ in their part but share one edit, so that a single undo takes back the
    // reset in all parts.
    for (const int32_t part : music.GetParts().GetPartIds())
        edit(SelectionEditor(music, EditContext(PartSelection(part), context)));
}

void ResetPositionInAllParts(ScoreView& view) {
    EditInAllParts(view, Texts::ResetPositionEverywhere, Texts::ResetPositionInAllParts,
                   [](SelectionEditor editor) { editor.ResetPositions(); });
}

void ResetDesignInAllParts(ScoreView& view) {
    EditInAllParts(view, Texts::ResetDesignEverywhere, Texts::ResetDesignInAllParts,
                   [](SelectionEditor editor) { editor.ResetDesign(); });
}

// A row is aligned by height, which takes the lift of the items as this view has drawn them; a
// column needs no such help from the view.
void AlignSelection(ScoreView& view, bool inRow) {
    EditSelection(view, Texts::Align, [&](SelectionEditor editor) {
        if (inRow)
            editor.AlignVertically([&](const Item& item) {
                const DrawnRegion* const region = view.FindRegionOf(item).region;
                // An item without a drawn region counts as not lifted.
                return region ? region->lift : 0;
            });
        else
            editor.AlignHorizontally();
    });
}

// The way back to the own stave is always open. Above or below needs a stave on that side that can
// take the chord in this part.
static bool CanGoTo(const NoteRest& chord, CrossStave where, const PartSelection& part) {
    if (where == CrossStave::Own) return true;
    const StaveSide side = where == CrossStave::Above ? StaveSide::Above : StaveSide::Below;
    return FindHostBeside(chord, side, part) != nullptr;
}

// Gathers the chords that can go to the asked side and moves them in one edit. Chords without a
// stave there are passed over, and the refusal comes only when none is left.
void MoveNotesToStave(ScoreView& view, CrossStave where) {
    Music& music = view.GetMusic();
    if (!view.GetFirstSelected()) return view.ShowTextMessage(Texts::SelectWhatToChange);
    const auto type = static_cast<uint32_t>(where);
    std::vector<NoteRest*> chords;
    MusicSelectionListIterator walk(view.GetPart(), music.GetSelectionList());
    while (const Selection* entry = walk.Next())
        if (auto* chord = As<NoteRest>(entry->GetObject());
            chord && CanGoTo(*chord, where, view.GetPart()))
            chords.push_back(chord);
    // Has to come before the next check, which is true for an empty list and would end the command
    // without a word.
    if (chords.empty()) return view.ShowTextMessage(Texts::NoOtherStaveOnThatSide);
    // When all chords are there already, no edit is opened and no empty step is left to undo.
    if (std::ranges::all_of(chords, [&](auto* each) { return each->CrossStaveType() == type; }))
        return;
    const ScopedEdit edit = view.BeginEdit(Texts::CrossStaveNotes);
    // A set, as several chords can share a bar, whose followers shall be collected once.
    std::set<const Bar*> bars;
    for (const NoteRest* const chord : chords)
        bars.insert(chord->GetBar());
    NoteFollowers followers; // they read other heights there
    // Collected before the chords move and brought after them at the end: the followers have to be
    // known from the old state.
    for (const Bar* const bar : bars)
        followers.Collect(bar->GetStave(), bar->GetIndex(), bar->GetIndex());
    for (NoteRest* const chord : chords)
        chord->SetCrossStaveType(type, chord->GetBar()->Context(edit));
    followers.Follow(edit);
}
