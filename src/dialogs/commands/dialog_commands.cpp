/*
 * Connects command numbers with the functions that open their dialogs. One table holds the pairs,
 * and both public functions search it through FindCommand, so what IsDialogCommand reports and
 * what DoDialogCommand runs cannot differ. Some of the functions are defined here, the others come
 * from the headers for chords, styles, layout and so on. Each takes just the score view and gets
 * everything else from it.
 */
#include "dialogs/commands/dialog_commands.h"

#include "commands/command.h"
#include "dialogs/chords/chord_commands.h"
#include "dialogs/commands/creating_commands.h"
#include "dialogs/commands/editing_commands.h"
#include "dialogs/commands/house_style_commands.h"
#include "dialogs/commands/instrument_commands.h"
#include "dialogs/engraving/house_style_sheet_context.h"
#include "dialogs/filter/filter_commands.h"
#include "dialogs/goto_bar_dialog.h"
#include "dialogs/goto_page_dialog.h"
#include "dialogs/layout/format_sections_dialog.h"
#include "dialogs/layout/layout_commands.h"
#include "dialogs/midi/transform_live_playback.h"
#include "dialogs/properties/properties_dialog.h"
#include "dialogs/sounds/midi_connections_dialog.h"
#include "dialogs/sounds/performance_dialog.h"
#include "dialogs/sounds/playback_dictionary_dialog.h"
#include "dialogs/styles/style_commands.h"
#include "dialogs/transpose_dialog.h"
#include "dialogs/video/hit_point_dialog.h"
#include "dialogs/video/timecode_settings_dialog.h"
#include "document/score.h"
#include "score/bars/title_page_bar.h"
#include "score/music.h"
#include "score/selection/music_selection_list.h"
#include "score/staves/system_stave.h"
#include "score/undo/edit_history.h"
#include "texts/editing.h"
#include "view/commands/selection_commands.h"
#include "view/geometry/score_geometry.h"
#include "view/score_view.h"

#include <algorithm>
#include <iterator>

namespace {

// The first bar of music with the number; the last bar when none has it. Title pages stand before
// the first number.
int FindBarWithNumber(const Music& music, int number) {
    const SystemStave& system = music.GetSystemStave();
    // Numbers below that of the first bar go to bar 1 at once, not to the end as other unknown
    // numbers do. With bars numbered 5, 6, 7, 8, asking for 3 gives bar 1, 7 gives bar 3 and 20
    // gives bar 4.
    if (number < system.GetBarNumber(1)) return 1;
    int bar = 1;
    // The last bar is not tested, since it is the answer either way. Where a number occurs twice,
    // the first bar that is no title page wins.
    while (bar < music.GetNumBars() &&
           (system.GetBarNumber(bar) != number || IsTitlePage(music, bar)))
        ++bar;
    return bar;
}

void GoToBar(ScoreView& view) {
    GotoBarDialog dialog(&view);
    // FindBarWithNumber needs at least one bar, so an empty score stops here.
    if (!dialog.DoModal() || view.GetMusic().GetNumBars() < 1) return;
    view.GoToBar(FindBarWithNumber(view.GetMusic(), dialog.GetBarNumber()));
}

// The nearest page that there is.
void GoToPage(ScoreView& view) {
    GotoPageDialog dialog(&view);
    const int count = view.GetGeometry().GetPageCount();
    // Without pages the upper bound below would be -1, and std::clamp is undefined when the upper
    // bound is less than the lower.
    if (!dialog.DoModal() || count == 0) return;
    const int first = view.GetScore().GetScoreOptions().GetFirstPageNumber(view.GetPart());
    // Turns a printed page number into an index from 0. With 10 pages from number 5 on, 7 gives
    // index 2, 3 gives 0 and 40 gives 9.
    view.GoToPage(std::clamp(dialog.GetPageNumber() - first, 0, count - 1));
}

void Transpose(ScoreView& view) {
    Music& music = view.GetMusic();
    const MusicSelectionList& selection = music.GetSelectionList();
    // Comes before the dialog, so the user is not asked for an interval when there is nothing to
    // apply it to.
    if (!EnsureSelectionInPart(view)) return;
    TransposeDialog dialog(&view,
                           selection.IsRange() && selection.GetRange().ContainsSystemStave());
    if (!dialog.DoModal()) return;
    // Begun only after the dialog is accepted, so cancelling starts no edit. The object has a name
    // so that it lasts until the transposing is done.
    const ScopedEdit edit = view.BeginEdit(Texts::Transpose);
    SelectionEditor(music, edit).Transpose(dialog.GetInterval());
}

// For dialogs that need only the view and its music. The answer of DoModal is dropped, so such a
// dialog has to apply its changes itself.
template <typename Dialog>
void ShowScoreDialog(ScoreView& view) {
    Dialog(&view, view.GetMusic()).DoModal();
}

void PlaceSystemObjects(ScoreView& view) {
    FormatSectionsDialog(&view, view.GetMusic(), view.GetPart()).DoModal();
}

void EditHitPoints(ScoreView& view) {
    HitPointDialog(&view, view.GetScoreContext()).DoModal();
}

void EditTimecode(ScoreView& view) {
    TimecodeSettingsDialog(&view, view.GetScoreContext(), view.GetPart()).DoModal();
}

void EditEngravingRules(ScoreView& view) {
    // Text still being typed goes into the score before the sheet opens on it.
    view.CommitTextEdit();
    HouseStyleSheetContext(&view, view.GetScore(), view.GetPart()).Run();
}

struct DialogCommand {
    int command;
    // A plain function pointer, which lets the table be constexpr. Functions with other parameters
    // need a wrapper like those above.
    void (*run)(ScoreView& view);
};
// A new dialog command needs just one line here. The search takes the first match, so a second
// line for the same command would never run.
constexpr DialogCommand kDialogCommands[] = {
    {Command::UndoHistory, ShowUndoHistory},
    {Command::RedoHistory, ShowRedoHistory},
    {Command::Find, FindInScore},
    {Command::FindAgain, FindAgain},
    {Command::Filter, FilterScore},
    {Command::FilterAgain, FilterAgain},
    {Command::ScoreInformation, ShowScoreProperties},
    {Command::GoToPage, GoToPage},
    {Command::TransposingInstrument, CreateTransposition},
    {Command::Transpose, Transpose},
    {Command::BarNumberChange, CreateBarNumber},
    {Command::TimeSignature, CreateTimeSignature},
    {Command::Symbol, CreateSymbol},
    {Command::Line, CreateLine},
    {Command::EditSymbols, EditSymbols},
    {Command::EditSystemLines, EditLines},
    {Command::EditNoteheads, EditNoteheads},
    {Command::StaveTypeChange, EditStaveTypes},
    {Command::Clef, CreateClef},
    {Command::KeySignature, CreateKeySignature},
    {Command::SystemObjectPositions, PlaceSystemObjects},
    {Command::ShowEmptyStaves, ShowEmptyStaves},
    {Command::GoToBar, GoToBar},
    {Command::CreateBars, CreateBars},
    {Command::Instruments, EditInstruments},
    {Command::RehearsalMark, CreateRehearsalMark},
    {Command::Graphic, CreatePicture},
    {Command::Tuplet, CreateTuplet},
    {Command::AlignStaves, AlignStaves},
    {Command::BeamGroups, EditBeamGroups},
    {Command::ChordDiagram, CreateChordDiagram},
    {Command::EngravingRules, EditEngravingRules},
    {Command::DocumentSetup, SetUpDocument},
    {Command::AutomaticLayout, EditAutomaticLayout},
    {Command::NoteSpacingRule, EditNoteSpacing},
    {Command::DefaultPositions, EditDefaultPositions},
    {Command::Performance, ShowScoreDialog<PerformanceDialog>},
    {Command::PlaybackDictionary, ShowScoreDialog<PlaybackDictionaryDialog>},
    {Command::HitPoints, EditHitPoints},
    {Command::TimecodeAndDuration, EditTimecode},
    {Command::TransformLivePlayback, TransformLivePlayback},
    {Command::ChannelsOfStaves, ShowScoreDialog<MIDIConnectionsDialog>},
    {Command::EditTextStyles, EditTextStyles},
    {Command::EditFonts, EditFonts},
};

const DialogCommand* FindCommand(int command) {
    // Compares only the command member of each line. The search over an array gives a pointer,
    // which equals std::end when nothing matches.
    const auto* const found = std::ranges::find(kDialogCommands, command, &DialogCommand::command);
    return found != std::end(kDialogCommands) ? found : nullptr;
}

} // namespace

bool IsDialogCommand(int command) {
    return FindCommand(command) != nullptr;
}

bool DoDialogCommand(ScoreView& view, int command) {
    const DialogCommand* const found = FindCommand(command);
    if (found) found->run(view);
    // True says that the command belongs to this table, even if the user cancelled the dialog or
    // the function had nothing to do.
    return found;
}
