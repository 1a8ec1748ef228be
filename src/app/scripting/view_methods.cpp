// What scripts do with the score window in front.

#include "app/scripting/application_methods.h"
#include "core/files/disk_folder.h"
#include "core/files/standard_folders.h"
#include "core/tree/tree_node.h"
#include "dialogs/chords/guitar_frames_map_dialog.h"
#include "document/score.h"
#include "interpreter/sk_method_table.h"
#include "interpreter/tree_node_executable.h"
#include "score/chords/chord_shape_source.h"
#include "score/chords/guitar_frame.h"
#include "score/chords/guitar_frame_list.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/stave_type_lookup.h"
#include "score/music.h"
#include "score/music_extras.h"
#include "scripting/editable_script_object.h"
#include "scripting/script_run.h"
#include "view/commands/score_navigator.h"
#include "view/focus/goto_policies.h"
#include "view/focus/navigation_policies.h"
#include "view/score_view.h"

#include <algorithm>

namespace {

using Arguments = skRValueArray;
using MethodTable = skMethodTable<ScoreView&>;

bool EditGuitarFramesMap(ScoreView& view, const Arguments& arguments, skRValue&) {
    // The script names a file in the user's data folder, not a path of its own choice of root.
    const DiskFile file(DiskFolder(UserDataFolder()), arguments[0].ToString());
    // Lives until the dialog is closed, so the script is paused for as long as the user edits.
    const ScriptPause pause;
    GuitarFramesMapDialog(&view, file, view.GetMusic()).DoModal();
    return true;
}

// --- Where it looks ---

bool SetZoom(ScoreView& view, const Arguments& arguments, skRValue&) {
    // Scripts give per cent: 150 becomes 1.5, used for both directions.
    const float factor = arguments[0].ToFloat() / 100;
    // Written as a negation so that a value that is not a number is turned away together with zero
    // and negative ones. The zoom then stays as it is, and the call still counts as handled.
    if (!(factor > 0)) return true;
    view.ZoomTo({ZoomSetting::Free, factor, factor});
    return true;
}

// By the numbers that stand on the pages.
bool MoveToPage(ScoreView& view, const Arguments& arguments, skRValue&) {
    const int page = arguments[0].ToInteger();
    // The view counts pages from 0, while scripts use printed numbers. If the part begins with
    // page 5, a script's 7 becomes 2. Numbers below the first are ignored.
    const int first = view.GetScore().GetScoreOptions().GetFirstPageNumber(view.GetPart());
    if (page >= first) view.GoToPage(page - first);
    return true;
}

bool MoveToFirstPage(ScoreView& view, const Arguments& arguments, skRValue&) {
    // The argument is only tested for being an editable object. It is the view in front that
    // moves, whichever score the object belongs to.
    if (!EditableScriptObject::From(arguments[0].GetObject())) return false;
    view.GoToPage(0);
    return true;
}

bool ShowSavedPlace(ScoreView& view, const Arguments&, skRValue&) {
    view.RestoreView();
    return true;
}

bool PlaceWindow(ScoreView& view, const Arguments& arguments, skRValue&) {
    // Restored before the bounds are set, since a maximised or minimised window would not show
    // itself at them.
    view.Restore();
    view.SetBounds(arguments[0].ToInteger(), arguments[1].ToInteger(), arguments[2].ToInteger(),
                   arguments[3].ToInteger());
    return true;
}

// Forwards or back; over notes and rests alone or every object. The others mean nothing here.
bool SelectNext(ScoreView& view, const Arguments& arguments, skRValue&) {
    using Way = ScoreNavigator::Way;
    using Items = ScoreNavigator::Items;
    ScoreNavigator(view).MoveToItem(arguments[0].ToBool() ? Way::On : Way::Back, 1,
                                    arguments[1].ToBool() ? Items::Rhythm : Items::All);
    return true;
}

// --- For those who measure how fast it draws ---

constexpr int kTestStep = 40; // pixels

// Takes pixels and converts them with the view's present transform, so a step is equally wide on
// the screen at every zoom. The repaint after each step is what makes the drawing time measurable.
void Scroll(ScoreView& view, int dx, int dy) {
    const ViewTransform& transform = view.GetViewTransform();
    view.ApplyFocusPolicy(std::make_unique<ManualScoreFocusShifter>(
        transform.PixelsToScoreLength(dx), transform.PixelsToScoreLength(dy), false));
    view.Repaint(true);
}

bool TestScrolling(ScoreView& view, const Arguments&, skRValue&) {
    // Up, left and down make a small detour, then ten steps go to the right. The sums are 0 down
    // and 360 pixels across, so the view does not end where it began.
    constexpr int steps = 10;
    Scroll(view, 0, -kTestStep);
    Scroll(view, -kTestStep, 0);
    Scroll(view, 0, kTestStep);
    for (int i = 0; i < steps; ++i)
        Scroll(view, kTestStep, 0);
    return true;
}

bool TestDragging(ScoreView& view, const Arguments&, skRValue&) {
    constexpr int x = 610, y = 160, step = 15, steps = 20;
    // Calls the mouse handlers directly, so the real pointer does not move. What gets dragged
    // depends on what lies at this point of the window.
    view.OnMouseDown(kLeftButton, {}, x, y);
    for (int i = 1; i <= steps; ++i) {
        // Starts at 1, because the button went down at x itself. The moves run from 625 to 910,
        // and the button is released at that last point.
        view.OnMouseMove(kLeftButton, {}, x + i * step, y);
        view.Repaint(true);
    }
    view.OnMouseUp(kLeftButton, {}, x + steps * step, y);
    return true;
}

// These functions take a reference, so the table may be used only when there is a view.
// TabInActiveView demands five arguments although SelectNext reads two.
const MethodTable& ViewMethods() {
    constexpr int any = MethodTable::kAnyNumber;
    static const MethodTable methods = {
        {u"GuitarFramesMap", {1, 1, EditGuitarFramesMap}},
        {u"ScrollTest", {0, any, TestScrolling}},
        {u"DragTest", {0, any, TestDragging}},
        {u"SetActiveZoom", {1, 1, SetZoom}},
        {u"MoveActiveViewToPageNum", {1, 1, MoveToPage}},
        {u"SetActiveViewSizeAndPosition", {4, 4, PlaceWindow}},
        {u"ResetScorePosition", {1, 1, MoveToFirstPage}},
        {u"TabInActiveView", {5, 5, SelectNext}},
        {u"PositionForTopLeft", {0, any, ShowSavedPlace}},
    };
    return methods;
}

// --- This does without one ---

// The first shape of a chord on a guitar: pitch and string of each note, one after the other.
bool GetGuitarChord(ScoreView* view, const Arguments& arguments, skRValue& result) {
    auto notes = std::make_unique<TreeNode>();
    const ChordName chord(arguments[0].ToString());
    // Each thing that is needed may be missing: the view, a guitar tab among the stave types, or
    // the source of shapes. Any gap leaves the source null, and the script gets an empty list, not
    // an error.
    StaveType* const guitar =
        view ? FindStandardGuitarTab(view->GetMusic().GetHouseStyle().StaveTypes()) : nullptr;
    const auto source = guitar ? view->GetMusic().GetExtras().chordShapes : nullptr;
    if (source && chord.IsRootRecognised() && chord.IsValid()) {
        // Only the first shape is used, and an empty list is tested before index 0 is read.
        const GuitarFrameList& shapes = source->Generate(chord, *guitar);
        const FrameStringArray strings =
            shapes.IsEmpty() ? FrameStringArray() : shapes[0].GetStrings();
        for (size_t i = 0; i < strings.size(); ++i) {
            if (!strings[i].IsPlayed()) continue;
            // Two children are added for each played string, and unplayed strings are left out. If
            // strings 0 and 2 sound, the list has four entries: pitch, 0, pitch, 2. A script must
            // therefore read it in pairs.
            notes->AddChild(String(), strings[i].chrom2 / 2);
            notes->AddChild(String(), static_cast<int32_t>(i));
        }
    }
    result = skRValue(std::make_unique<TreeNodeExecutable>(std::move(notes), false));
    return true;
}

} // namespace

// The view may be null. The first table is then skipped, and only the chord method can answer. The
// second table is also asked when the first returns false, so no name should stand in both.
bool CallViewMethod(const String& name, ScoreView* view, const skRValueArray& arguments,
                    skRValue& result) {
    static const skMethodTable<ScoreView*> methods = {
        {u"GetNotesForGuitarChord", {1, 1, GetGuitarChord}},
    };
    return (view && ViewMethods().Call(name, *view, arguments, result)) ||
           methods.Call(name, view, arguments, result);
}
