// What a press of a mouse button begins.

#include "core/resources/res_id.h"
#include "document/score.h"
#include "gui/application/gui_timer.h"
#include "layout/page.h"
#include "platform/window.h"
#include "score/bars/bar.h"
#include "score/lines/line.h"
#include "score/music.h"
#include "score/notes/note_rest.h"
#include "score/painting/view_options.h"
#include "score/staves/stave.h"
#include "score/undo/edit_history.h"
#include "texts/editing.h"
#include "view/commands/clipboard_commands.h"
#include "view/edit/context_menu.h"
#include "view/edit/score_view_mouse_editor.h"
#include "view/score_view.h"
#include "view/score_view_owner.h"
#include "view/text/score_view_text.h"
#include "view/tools/text_tool.h"
#include "view/tools/tool_use.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

// The arrow tool counts as no tool here. Right and middle presses reach a tool that takes all
// buttons, and while this score plays the tool must also be one that works during playback.
bool ScoreViewMouseEditor::IsToolPress(int button) const {
    const Tool* const tool = owner_.GetTool();
    return tool && !tool->IsArrowTool() && (button == kLeftButton || tool->TakesAllButtons()) &&
           (tool->WorksDuringPlayback() || !view_.IsPlayingThisScore());
}

// A doubleClickTime_ of 0 means that no double click is waiting for a third press. The unsigned
// subtraction gives the right span even when the clock wraps past its largest value between the
// two presses.
bool ScoreViewMouseEditor::FollowsDoubleClick(DWORD now, int x, int y) const {
    return doubleClickTime_ != 0 && now - doubleClickTime_ < GetDoubleClickTime() &&
           std::abs(x - pressPixel_.x) <= GetSystemMetrics(SM_CXDOUBLECLK) &&
           std::abs(y - pressPixel_.y) <= GetSystemMetrics(SM_CYDOUBLECLK);
}

// The order matters: the old gesture ends, then an open text, then a third click and repitching
// are dealt with, and only then is the press itself looked at. A tool comes before the objects
// under the mouse, and these come before velocities.
void ScoreViewMouseEditor::OnButtonDown(int button, KeyCode keys, int x, int y) {
    EndGesture();
    const bool copies = button == kMiddleButton || (button == kLeftButton && keys.IsAlt());
    if (button == kRightButton && view_.GetTextEditor().IsEditing())
        return view_.GetTextEditor().ShowWordsAt({x, y});
    // Read while the text is still open, because the commit below ends it and the style is needed
    // after that.
    const StyleId typedStyle = view_.GetTextEditor().GetStyleOfText();
    UpdateWindow(view_.GetHandle()); // a press finds what is drawn: paints that wait come first
    // A text that ends can move the music: the press is for what was seen there.
    const bool endsText = view_.GetTextEditor().IsEditing();
    const HitObject seen = endsText ? FindObject(FindPage(ToScore(x, y))) : HitObject();
    view_.CommitTextEdit();
    UpdateWindow(view_.GetHandle());
    if (copies && typedStyle.IsSet()) return StartTextAt(ToScore(x, y), typedStyle);
    const DWORD now = PreciseTime();
    const bool isTripleClick = FollowsDoubleClick(now, x, y);
    // Cleared whatever the answer was, so a fourth press in quick succession counts as an ordinary
    // one.
    doubleClickTime_ = 0;
    if (isTripleClick) return selector_.ExtendToWholeScore(keys);
    if (owner_.GetInputMode() == Caret::Repitch) {
        owner_.SetInputMode(Caret::None, EditContext(view_.GetPart(), nullptr));
        view_.RepaintFeedback();
    }

    if (button == kRightButton) PutToolAway(view_);
    pressTime_ = now;
    pressPixel_ = {x, y};
    // All three points start as one. PressTool may shift grip_ afterwards, while press_ keeps the
    // place of the press.
    press_ = corner_ = grip_ = ToScore(x, y);
    const PagePosition place = FindPage(press_);
    hit_ = {};
    mayMoveSideways_ = true;
    bool isNew = false; // a tool just placed what is under the mouse
    if (IsToolPress(button)) {
        // A press that takes hold of a handle never reaches the tool. Otherwise PressTool decides,
        // and when it returns false nothing is captured and no drag follows.
        if (!GrabHandle(press_)) {
            ToolResult result;
            const bool goesOn = PressTool(button, keys, place, result);
            isNew = static_cast<bool>(hit_);
            if (!goesOn) return;
        }
    } else {
        // What was seen before the text ended is used only if it still has a region. If it has
        // none, the press hits nothing, rather than something that moved under the pointer
        // meanwhile. Only when no text was open is the object looked up at this point.
        const bool isThere = seen && view_.FindRegionOf(*seen.object).region;
        hit_ = isThere ? seen : endsText ? HitObject() : FindObject(place);
        const bool mayChange = button == kLeftButton && !copies && !view_.IsPlayingThisScore();
        // Velocities are tried only where no object was hit, so an object under the pointer wins.
        // With Ctrl the chord is first passed to the selector as a click.
        if (mayChange && !hit_ && velocities_.Begin(press_)) {
            if (keys.IsCtrl()) selector_.Click(velocities_.GetChord(), keys, nullptr);
            return StartVelocities(keys);
        }
    }

    KeepClickedStave();
    // When a tool has just placed something, Alt does not copy: the press goes on to PressLeft, so
    // that the new object can be dragged.
    if (copies && !isNew) {
        CopyTo(press_);
    } else if (button == kLeftButton) {
        PressLeft(keys, isNew);
    } else if (button == kRightButton && place.isOnPage) {
        PressRight(keys);
    }
}

// True when the press goes on: to drag what the tool placed, or to draw a rectangle. The magnifier
// knows only after the click whether it wants one.
bool ScoreViewMouseEditor::PressTool(int button, KeyCode keys, const PagePosition& place,
                                     ToolResult& result) {
    const Page* const page = place.page ? view_.GetPage(place.page->index) : nullptr;
    // A press beside the paper does not reach the tool, so the result keeps its initial values and
    // the code below treats it as a press that placed nothing.
    if (page && place.isOnPage)
        PassClickToTool(view_, owner_,
                        {view_.GetPart(), view_.GetScore(), *page, place.page->index, place.x,
                         place.y, button, keys},
                        result);
    mayMoveSideways_ = result.mayMoveSideways;
    // With nothing placed, only a tool that draws rectangles goes on. hit_ stays empty then, so
    // PressLeft opens no edit.
    if (!result.item) return owner_.GetTool()->IsRectangleTool();
    view_.Repaint(true);                            // it has its area on the page now
    const PagePosition placeNow = FindPage(press_); // the pages may be others
    const DrawnRegion* const region =
        placeNow.page ? placeNow.page->regions.FindRegionOf(result.item, result.itemPart) : nullptr;
    // Without a region there is nothing on the page to take hold of, so the press ends here
    // although the item exists.
    if (!region) return false;
    hit_ = HitObject(*region);
    // The grip goes from the pointer to the middle of the end handle. With a handle from 100 to
    // 120 and the pointer at 104, grip_.x grows by 110 - 104 = 6.
    if (hit_.GetItem() && hit_.GetItem()->IsLine() && hit_.part == Line::EndHandle)
        grip_.x += (region->left + region->right) / 2 - placeNow.x; // it is drawn to its end
    return true;
}

// Whether or not something was hit, this ends in Pressed with the mouse captured, from which a
// later move can start a drag.
void ScoreViewMouseEditor::PressLeft(KeyCode keys, bool isNew) {
    if (hit_) {
        // Sounds a chord only when the press is on a part before the accidentals, without Shift,
        // and not on one that the tool has just placed.
        const auto* chord = As<NoteRest>(hit_.object);
        if (chord && !keys.IsShift() && !isNew && hit_.part < NoteRestPart::Accidentals &&
            owner_.GetViewOptions().soundsDraggedNotes)
            owner_.PlayNotes(*chord, view_.GetMusic(), static_cast<const Stave&>(*hit_.stave),
                             hit_.bar->GetIndex(), false);
        const String selects = ResId(Texts::Select).GetString(); // until it becomes a drag
        // This edit stays in edit_ after the method returns and spans the gesture. The second one
        // below covers just the click and ends with this block.
        edit_ = std::make_unique<ScopedEdit>(view_.GetMusic(), selects, view_.GetPart().part);
        const ScopedEdit selecting(view_.GetMusic(), selects, view_.GetPart().part);
        selector_.Click(hit_, keys, &selecting);
    } else if (!owner_.GetTool() || !owner_.GetTool()->IsRectangleTool()) {
        if (DragPansPaper(keys)) SetCursor();
    }
    state_ = Pressed;
    view_.CaptureMouse();
}

// A mark above a system may be nearer to a stave of the system before it.
void ScoreViewMouseEditor::KeepClickedStave() {
    // Forgotten first, so that an early return leaves no stave from a former press.
    clicked_ = nullptr;
    if (!hit_.bar || !hit_.stave || !hit_.stave->IsSystemStave()) return;
    const std::optional<FoundPlace> place = FindPlace(press_);
    const System* const system = place ? view_.FindSystem(place->bar) : nullptr;
    // The nearest stave counts only if its system also holds the bar of the object. Otherwise the
    // number would belong to another system.
    if (!system || !system->Contains(hit_.bar->GetIndex())) return;
    clicked_ = hit_.object;
    clickedStave_ = place->stave;
}

// Compares addresses and does not read through clicked_, so the pointer need not lead to a living
// object. Any other object gives nothing, and the caller chooses a stave itself.
std::optional<int> ScoreViewMouseEditor::FindClickedStave(const Editable& object) const {
    return clicked_ == &object ? std::optional(clickedStave_) : std::nullopt;
}

// Whoever types a text goes on with another one of its style.
void ScoreViewMouseEditor::StartTextAt(POINT point, const StyleId& style) {
    const PagePosition place = FindPage(point);
    const Page* const page = place.isOnPage ? view_.GetPage(place.page->index) : nullptr;
    if (!page) return;
    // The result is dropped: a text begun this way is not dragged on by the same press.
    ToolResult result;
    TextTool(view_.GetPart(), owner_, view_.GetScore(), style)
        .OnScoreClick({view_.GetPart(), view_.GetScore(), *page, place.page->index, place.x,
                       place.y, kLeftButton, KeyCode()},
                      result);
}

// Lets go of the object under the mouse, as the copy is made from the selection and no drag
// follows. Nothing is copied during playback or beside the paper.
void ScoreViewMouseEditor::CopyTo(POINT point) {
    hit_ = {};
    const PagePosition place = FindPage(point);
    if (view_.IsPlayingThisScore() || !place.isOnPage) return;
    if (const Page* const page = view_.GetPage(place.page->index))
        CopySelectionTo(view_, *page, place.x, place.y);
}

void ScoreViewMouseEditor::PressRight(KeyCode keys) {
    if (hit_) {
        // The click comes before the menu, so the menu opens for a selection that already takes in
        // the object under the mouse.
        selector_.Click(hit_, keys, nullptr);
        view_.Repaint(true);
        ShowSelectionMenu(view_);
    } else if (!owner_.GetTool() || !owner_.GetTool()->TakesAllButtons()) {
        owner_.ShowBlankPaperMenu(view_, view_.ClientToScreenPoint(pressPixel_));
    }
    hit_ = {};
}

void ScoreViewMouseEditor::OnDoubleClick(int button, KeyCode keys, int x, int y) {
    if (view_.GetTextEditor().IsEditing()) return; // the first click began it
    const Tool* const tool = owner_.GetTool();
    if (!tool || !tool->IsArrowTool()) {
        // With any tool but the arrow, or with none, the second click is one more press, so fast
        // clicking places one object after another.
        if (button == kLeftButton) EndGesture();
        return OnButtonDown(button, keys, x, y);
    }
    if (button != kLeftButton) return;
    EndGesture();
    // At least 1, because 0 stands for no double click in FollowsDoubleClick.
    doubleClickTime_ = std::max<DWORD>(PreciseTime(), 1);
    selector_.DoubleClick(FindObject(FindPage(ToScore(x, y))), keys);
}
