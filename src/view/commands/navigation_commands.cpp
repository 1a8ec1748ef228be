#include "view/commands/navigation_commands.h"

#include "core/res_id.h"
#include "core/resource_number.h"
#include "score/bar.h"
#include "score/housestyle/stave_type.h"
#include "score/item.h"
#include "score/music.h"
#include "score/selection/music_selection_list.h"
#include "score/stave.h"
#include "score/undo/edit_history.h"
#include "view/commands/score_navigator.h"
#include "view/edit/caret_mover.h"
#include "view/edit/score_view_mouse_editor.h"
#include "view/focus/navigation_policies.h"
#include "view/focus/zoom_levels.h"
#include "view/score_view.h"
#include "view/score_view_owner.h"

#include <algorithm>
#include <iterator>

namespace {

using Way = ScoreNavigator::Way;
using Items = ScoreNavigator::Items;
using Direction = SelectionMover::Direction;

constexpr int kFirstZoomFactor = 2788;
constexpr int kFirstZoomMode = 2803;
constexpr int kLastZoomMode = 2807;

void StopNoteInput(ScoreView& view) {
    ScoreViewOwner& owner = view.GetOwner();
    if (owner.GetInputMode() == Caret::None) return;
    const EditContext edit(view.GetPart(), nullptr);
    owner.SetInputMode(Caret::None, edit);
    owner.SelectDefaultTool(edit);
}

// The keys choose strings and frets while the user writes tablature.
bool IsOnTablature(ScoreView& view) {
    const Music& music = view.GetMusic();
    if (!music.GetSelectionList().GetFirst(view.GetPart())) {
        const ScoreViewOwner& owner = view.GetOwner();
        return owner.GetInputMode() == Caret::NoteInput && owner.GetCaret().isOnTab;
    }
    const SelectedItem first = FindSelectionEdge(music, view.GetPart(), SelectionEdge::Earliest);
    if (!first || !first.item->IsRhythmic()) return false;
    const StaveType* const type =
        first.stave->GetStaveTypeAt(first.bar->GetIndex(), first.item->Position(), view.GetPart());
    return type && type->IsTab();
}

void MoveCaret(ScoreView& view, CaretMover::Step step) {
    const ScopedEdit edit(view.GetMusic(), ResId(5035_text).GetString(), view.GetPart().part);
    CaretMover(view).Move(step, true, edit);
}

// Left and right: along the notes, or the caret.
void GoSideways(ScoreView& view, Direction direction, int count) {
    if (IsOnTablature(view))
        return MoveCaret(view, direction == Direction::Left ? CaretMover::Step::Left
                                                            : CaretMover::Step::Right);
    StopNoteInput(view);
    ScoreNavigator(view).MoveByKey(direction, false, count);
}

void GoVertically(ScoreView& view, bool upwards, bool isLarge) {
    ScoreNavigator(view).MoveVertically(upwards, isLarge && !IsOnTablature(view));
    if (!isLarge && IsOnTablature(view) && view.GetOwner().GetInputMode() == Caret::NoteInput)
        MoveCaret(view, upwards ? CaretMover::Step::NextString : CaretMover::Step::PreviousString);
}

void StepNotes(ScoreView& view, bool upwards, int count, bool fromSelectedNote, bool isLarge) {
    ScoreNavigator navigator(view);
    if (view.GetMusic().GetSelectionList().IsRange())
        navigator.MoveByKey(upwards ? Direction::Up : Direction::Down, isLarge, count);
    else
        navigator.StepChordNote(upwards, count, fromSelectedNote);
}

void MovePassage(ScoreView& view, bool upwards, int count, bool isLarge, bool keepsBelow) {
    if (view.GetMusic().GetSelectionList().IsRange())
        ScoreNavigator(view).MoveByKey(upwards ? Direction::Up : Direction::Down, isLarge, count,
                                       false, keepsBelow);
}

void Nudge(ScoreView& view, Direction direction, int count, bool isLarge) {
    ScoreNavigator(view).MoveByKey(direction, isLarge, count, true);
}

void ShiftPages(ScoreView& view, float across, float up) {
    view.ApplyFocusPolicy(std::make_unique<PageShiftNavigationFocusPolicy>(across, up));
}

void GoToEdge(ScoreView& view, int across, int up) {
    view.ApplyFocusPolicy(std::make_unique<PageAbsoluteNavigationFocusPolicy>(across, up));
}

struct NavigationCommand {
    int command;
    bool endsNoteInput;
    bool worksDuringPlayback;
    void (*run)(ScoreView& view, int count);
};

constexpr NavigationCommand kNavigationCommands[] = {
    {1185, false, false, [](ScoreView& v, int) { ScoreNavigator(v).StepBar(Way::Back); }},
    {1186, false, false, [](ScoreView& v, int) { ScoreNavigator(v).StepBar(Way::On); }},
    {1187, true, false, [](ScoreView& v, int n) { ScoreNavigator(v).ExtendByNote(Way::Back, n); }},
    {1188, true, false, [](ScoreView& v, int n) { ScoreNavigator(v).ExtendByNote(Way::On, n); }},
    {1189, true, false, [](ScoreView& v, int) { ScoreNavigator(v).ExtendByBar(Way::Back); }},
    {1190, true, false, [](ScoreView& v, int) { ScoreNavigator(v).ExtendByBar(Way::On); }},
    {1191, false, false, [](ScoreView& v, int n) { StepNotes(v, true, n, true, false); }},
    {1192, false, false, [](ScoreView& v, int n) { StepNotes(v, false, n, true, false); }},
    {1193, false, false, [](ScoreView& v, int n) { ScoreNavigator(v).ExtendByStave(true, n); }},
    {1194, false, false, [](ScoreView& v, int n) { ScoreNavigator(v).ExtendByStave(false, n); }},
    {1195, true, false, [](ScoreView& v, int) { ScoreNavigator(v).SelectFirstOrLastItem(true); }},
    {1196, true, false, [](ScoreView& v, int) { ScoreNavigator(v).SelectFirstOrLastItem(false); }},
    {1197, true, false, [](ScoreView& v, int n) { ScoreNavigator(v).ExtendByNote(Way::Back, n); }},
    {1198, true, false, [](ScoreView& v, int n) { ScoreNavigator(v).ExtendByNote(Way::On, n); }},
    {1199, false, false, [](ScoreView& v, int) { GoVertically(v, true, false); }},
    {1200, false, false, [](ScoreView& v, int) { GoVertically(v, false, false); }},
    {1201, false, false, [](ScoreView& v, int) { GoVertically(v, true, true); }},
    {1202, false, false, [](ScoreView& v, int) { GoVertically(v, false, true); }},
    {1203, false, false, [](ScoreView& v, int n) { GoSideways(v, Direction::Left, n); }},
    {1204, false, false, [](ScoreView& v, int n) { Nudge(v, Direction::Left, n, false); }},
    {1205, false, false, [](ScoreView& v, int n) { GoSideways(v, Direction::Right, n); }},
    {1206, false, false, [](ScoreView& v, int n) { Nudge(v, Direction::Right, n, false); }},
    {1207, true, false,
     [](ScoreView& v, int n) { ScoreNavigator(v).MoveByKey(Direction::Left, true, n); }},
    {1208, false, false, [](ScoreView& v, int n) { Nudge(v, Direction::Left, n, true); }},
    {1209, true, false,
     [](ScoreView& v, int n) { ScoreNavigator(v).MoveByKey(Direction::Right, true, n); }},
    {1210, false, false, [](ScoreView& v, int n) { Nudge(v, Direction::Right, n, true); }},
    {1211, false, true, [](ScoreView& v, int n) { ShiftPages(v, 0, n); }},
    {1212, false, true, [](ScoreView& v, int n) { ShiftPages(v, 0, -n); }},
    {1213, false, true, [](ScoreView& v, int n) { ShiftPages(v, -n, 0); }},
    {1214, false, true, [](ScoreView& v, int n) { ShiftPages(v, n, 0); }},
    {1215, false, true, [](ScoreView& v, int) { GoToEdge(v, -1, 0); }},
    {1216, false, true, [](ScoreView& v, int) { GoToEdge(v, 1, 0); }},
    {1217, false, true, [](ScoreView& v, int) { GoToEdge(v, 0, 1); }},
    {1218, false, true, [](ScoreView& v, int) { GoToEdge(v, 0, -1); }},
    {1221, true, false,
     [](ScoreView& v, int n) { ScoreNavigator(v).MoveToItem(Way::On, n, Items::All); }},
    {1222, true, false,
     [](ScoreView& v, int n) { ScoreNavigator(v).MoveToItem(Way::Back, n, Items::All); }},
    {1223, false, false, [](ScoreView& v, int n) { MovePassage(v, true, n, false, true); }},
    {1224, false, false, [](ScoreView& v, int n) { MovePassage(v, false, n, false, true); }},
    {1225, false, false, [](ScoreView& v, int n) { MovePassage(v, true, n, true, true); }},
    {1226, false, false, [](ScoreView& v, int n) { MovePassage(v, false, n, true, true); }},
    {1227, false, false, [](ScoreView& v, int n) { MovePassage(v, true, n, false, false); }},
    {1228, false, false, [](ScoreView& v, int n) { MovePassage(v, false, n, false, false); }},
    {1229, false, false, [](ScoreView& v, int n) { StepNotes(v, true, n, false, true); }},
    {1230, false, false, [](ScoreView& v, int n) { StepNotes(v, false, n, false, true); }},
    {1592, false, false,
     [](ScoreView& v, int n) { ScoreNavigator(v).MoveToItem(Way::On, n, Items::All); }},
    {1593, false, false,
     [](ScoreView& v, int n) { ScoreNavigator(v).MoveToItem(Way::Back, n, Items::All); }},
    {2783, false, true, [](ScoreView& v, int n) { ShiftPages(v, 0, n * 0.25F); }},
    {2784, false, true, [](ScoreView& v, int n) { ShiftPages(v, 0, n * -0.25F); }},
    {2785, false, true, [](ScoreView& v, int n) { ShiftPages(v, n * -0.25F, 0); }},
    {2786, false, true, [](ScoreView& v, int n) { ShiftPages(v, n * 0.25F, 0); }},
};

bool IsZoomCommand(int command) {
    return command >= kFirstZoomFactor && command <= kLastZoomMode;
}

bool DoZoomCommand(ScoreView& view, int command) {
    if (!IsZoomCommand(command)) return false;
    ZoomSetting zoom;
    if (command >= kFirstZoomMode)
        zoom.mode = static_cast<ZoomSetting::Mode>(command - kFirstZoomMode + 1);
    else
        zoom.requested = zoom.factor = kZoomLevels[command - kFirstZoomFactor];
    view.ZoomTo(zoom);
    return true;
}

const NavigationCommand* FindNavigationCommand(int command) {
    const auto found =
        std::find_if(std::begin(kNavigationCommands), std::end(kNavigationCommands),
                     [command](const NavigationCommand& each) { return each.command == command; });
    return found == std::end(kNavigationCommands) ? nullptr : found;
}

} // namespace

bool IsNavigationCommand(int command) {
    return IsZoomCommand(command) || FindNavigationCommand(command);
}

bool DoNavigationCommand(ScoreView& view, int command, int repeat) {
    if (DoZoomCommand(view, command)) return true;
    const NavigationCommand* const found = FindNavigationCommand(command);
    if (!found) return false;
    const bool isBusy = view.GetMouseEditor().GetState() != ScoreViewMouseEditor::Idle;
    const bool isRefused = !found->worksDuringPlayback && view.GetOwner().IsPlaybackActive();
    if (isBusy || isRefused) return true;
    if (found->endsNoteInput) StopNoteInput(view);
    found->run(view, std::max(repeat, 1));
    return true;
}
