/*
 * Turns mouse input over the score into gestures: dragging objects, panning the paper, the rubber
 * band, rectangles of tools and changes of velocities. state_ tells which one is going on: from
 * Pressed, the first real movement picks it in StartGesture, and OnMouseMove feeds it from then
 * on. Gestures that change the music keep edit_ open for their whole length and hold the score,
 * while ShowEdit passes on the changes of each step. OnButtonUp completes what needs it, and
 * EndGesture then gives back the pointer, the hold and the edit. In Idle, movements only update
 * the ghost of the tool.
 */
#include "view/edit/score_view_mouse_editor.h"

#include "core/resources/res_id.h"
#include "core/resources/resource_number.h"
#include "document/score.h"
#include "graphics/gui_pen.h"
#include "gui/application/gui_timer.h"
#include "gui/event_window.h"
#include "layout/page.h"
#include "platform/messages.h"
#include "platform/window.h"
#include "score/bars/bar.h"
#include "score/bars/changed_bars.h"
#include "score/music.h"
#include "score/painting/music_painter.h"
#include "score/painting/view_options.h"
#include "score/selection/music_selection_list.h"
#include "score/undo/edit_history.h"
#include "texts/editing.h"
#include "texts/live_playback.h"
#include "view/focus/navigation_policies.h"
#include "view/geometry/score_geometry.h"
#include "view/score_view.h"
#include "view/score_view_owner.h"
#include "view/tools/arrow_tool.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

namespace {

// In pixels.
constexpr int kHitTolerance = 3;
// Used both to find a handle and to draw it, so that what is seen is about what can be grabbed.
constexpr int kHandleTolerance = 5;
constexpr int kUnsteadyHand = 3; // the paper stays for smaller movements
// A quick click selects and never moves anything (ms).
constexpr DWORD kShortestDrag = 150;
// A new line that is not drawn further keeps the length it came with.
constexpr int kShortestLine = 48;
// Half of it, in 1/32 spaces: it grows with the music when that is seen very large.
constexpr int kSmallestHandle = 5;
constexpr GuiColor kRubberBandColour = 0x909090;

} // namespace

ScoreViewMouseEditor::ScoreViewMouseEditor(ScoreView& view, ScoreViewOwner& owner)
    : view_(view), owner_(owner), selector_(view), mover_(view, owner), velocities_(view) {}

// A gesture may still be going on, and the confined pointer and the hold on the score must not
// outlast this object.
ScoreViewMouseEditor::~ScoreViewMouseEditor() {
    EndGesture();
}

// --- Points ---

POINT ScoreViewMouseEditor::ToScore(int x, int y) const {
    return view_.GetViewTransform().PixelToScore({x, y});
}

// The gap between two pages belongs to the nearer one.
ScoreViewMouseEditor::PagePosition ScoreViewMouseEditor::FindPage(POINT point) const {
    PagePosition best;
    int distance = 0;
    for (const VisiblePage& page : view_.GetVisiblePages()) {
        const ScoreRect area = view_.GetGeometry().GetPageRect(page.index);
        const int x = point.x - page.x;
        // How far the point lies beside the page, 0 within its width. On a page 100 wide, x = 105
        // gives 6; if the next page starts at 110, x is -5 there and gives 5, so that page wins.
        // On a tie the earlier page stays. The height plays no part.
        const int away = std::max({-x, x - (area.Width() - 1), 0});
        if (best.page && away >= distance) continue;
        distance = away;
        // The point is moved to the nearest one on the page, and isOnPage remembers whether it had
        // been there from the start.
        best = {&page, std::clamp<int>(x, 0, area.Width() - 1),
                std::clamp<int>(point.y, 0, area.Height() - 1),
                away == 0 && point.y >= 0 && point.y < area.Height()};
    }
    return best;
}

// The rest of its first bar stands for all of them.
bool ScoreViewMouseEditor::IsMultirest(const DrawnRegion* region) const {
    if (!region || !region->bar || !region->item || region->item->TypeId() != TypeCode::BarRest)
        return false;
    const int bar = region->bar->GetIndex();
    const System* const system = view_.FindSystem(bar);
    // A rest in bar 5 whose step reaches to bar 8 is a multirest; one whose step ends in its own
    // bar is not.
    return system && system->StepLastBar(bar) > bar;
}

// What sounds stays as it is.
HitObject ScoreViewMouseEditor::FindObject(const PagePosition& place) const {
    if (!place.isOnPage || view_.IsPlayingThisScore()) return {};
    const int tolerance = view_.GetViewTransform().PixelsToScoreLength(kHitTolerance);
    const DrawnRegionList& regions = place.page->regions;
    const DrawnRegion* region = regions.FindRegionAt(place.x, place.y, tolerance);
    // The clef and the key of a line are never selected: a click on them means its first bar.
    const bool isStartSign = region && region->item && IsItemType(region->item->TypeId()) &&
                             (!region->bar || region->bar->GetIndex() == 0);
    // A multirest is exchanged for its bar too, so a click on it selects a passage and not the
    // rest. Where no bar lies under the point, the region that was found stays.
    if (isStartSign || IsMultirest(region)) {
        const auto bar = std::ranges::find_if(regions, [&](const DrawnRegion& other) {
            return other.item && other.item->TypeId() == TypeCode::Bar &&
                   other.IsHit(place.x, place.y, 0);
        });
        if (bar != regions.end()) region = &*bar;
    }
    return region ? HitObject(*region) : HitObject();
}

std::optional<FoundPlace> ScoreViewMouseEditor::FindPlace(POINT point) const {
    const PagePosition place = FindPage(point);
    const Page* const page = place.page ? view_.GetPage(place.page->index) : nullptr;
    if (!page) return std::nullopt;
    // Points beside the paper find a place as well, since FindPage has moved them onto a page. A
    // drag can thus leave the paper without losing its place.
    return PlaceFinder(*page).Find({place.x, place.y, Snap::Nearest});
}

ScoreRect ScoreViewMouseEditor::GetBox() const {
    // In the score y grows upwards, so the top is the larger value. From (10, 50) to (30, 20) the
    // box has left 10, top 50, right 30 and bottom 20, whichever way it was drawn.
    return {static_cast<int32_t>(std::min(press_.x, corner_.x)),
            static_cast<int32_t>(std::max(press_.y, corner_.y)),
            static_cast<int32_t>(std::max(press_.x, corner_.x)),
            static_cast<int32_t>(std::min(press_.y, corner_.y))};
}

// --- Moving ---

bool ScoreViewMouseEditor::DragPansPaper(KeyCode keys) const {
    // Shift turns the option round: it pans when the option is off, and draws a rubber band when
    // it is on.
    return owner_.GetViewOptions().dragDragsPaper != keys.IsShift();
}

// A slow redraw must not be followed by all the places where the mouse was meanwhile.
static void DropQueuedMoves(HWND window) {
    MSG message;
    // The loop takes out mouse moves alone, so a button that was released meanwhile still gets its
    // message.
    while (PeekMessage(&message, window, WM_MOUSEMOVE, WM_MOUSEMOVE, PM_REMOVE))
        ;
}

void ScoreViewMouseEditor::OnMouseMove(KeyCode keys, int x, int y) {
    if (state_ == Idle) return UpdateGhost(x, y);
    corner_ = ToScore(x, y);
    // StartGesture needs corner_, which is therefore set before. It also makes the first step of
    // most gestures itself.
    if (state_ == Pressed) return StartGesture(keys, {x, y});
    switch (state_) {
    case PressedPaper:
        DragPaper(x, y);
        break;
    case Dragging:
        DragObjects(keys);
        break;
    case RubberBand:
        if (const std::optional<FoundPlace> place = FindPlace(corner_)) {
            selector_.SelectBox(anchor_, *place, GetBox(), *edit_);
            ShowEdit();
        }
        view_.RepaintFeedback();
        break;
    case ToolRectangle:
        UpdateRectangle(keys);
        break;
    case Velocities:
        velocities_.MoveTo(corner_, *edit_);
        ShowEdit();
        break;
    case VelocityBars:
        velocities_.MoveBarsTo(corner_, *edit_);
        ShowEdit();
        break;
    default:
        return;
    }
    // Only reached after a step that may have redrawn something.
    DropQueuedMoves(view_.GetHandle());
}

void ScoreViewMouseEditor::StartGesture(KeyCode keys, POINT pixel) {
    // Windows also sends mouse moves when the pointer stands still; these must not start anything.
    if (pixel.x == pressPixel_.x && pixel.y == pressPixel_.y) return;
    const Tool* const tool = owner_.GetTool();
    if (hit_) {
        // The state stays Pressed, so a later movement tries again. At 120 ms nothing moves yet;
        // at 200 ms the same way starts the drag.
        if (PreciseTime() - pressTime_ <= kShortestDrag) return;
        // A line that was just put in is held at a grip away from the point of the press. It stays
        // as it is until the mouse is 48 units to the side.
        const bool isNewLine = grip_.x != press_.x;
        if (isNewLine && std::abs(corner_.x - press_.x) < kShortestLine) return;
        if (!mover_.StartDrag(hit_, press_, mayMoveSideways_)) return EndGesture();
        // The edit is open since the press and is named after that, but from here on the step to
        // undo is a drag.
        edit_->GetTransaction()->SetName(ResId(Texts::Drag).GetString());
        state_ = Dragging;
        TakeHold();
        ConfinePointer(true);
        // The way made while the press was still undecided is not lost: this step already covers
        // all of it.
        return DragObjects(keys);
    }
    if (tool && tool->IsRectangleTool()) {
        state_ = ToolRectangle;
        return UpdateRectangle(keys);
    }
    // Comes after the tools, as a rectangle tool needs the same movement on blank paper.
    if (DragPansPaper(keys)) {
        state_ = PressedPaper;
        return DragPaper(pixel.x, pixel.y);
    }
    StartRubberBand();
}

void ScoreViewMouseEditor::StartRubberBand() {
    const std::optional<FoundPlace> place = FindPlace(press_);
    // Without a page there is nothing to anchor the band to, and the press stays undecided.
    if (!place) return;
    anchor_ = *place;
    edit_ = std::make_unique<ScopedEdit>(view_.GetMusic(), ResId(Texts::MoveSelection).GetString(),
                                         view_.GetPart().part);
    // The old selection goes before the first box is drawn, so the band starts from nothing.
    view_.GetMusic().GetSelectionList().Clear(*edit_);
    state_ = RubberBand;
    hand_ = std::make_unique<Cursor>(StandardCursor::Cross);
    hand_->Set();
    TakeHold();
    ConfinePointer(true);
    ShowEdit();
}

void ScoreViewMouseEditor::StartVelocities(KeyCode keys) {
    edit_ = std::make_unique<ScopedEdit>(
        view_.GetMusic(), ResId(Texts::TransformLivePlayback).GetString(), view_.GetPart().part);
    // With Ctrl the bars change only once the mouse moves; without it, the press itself already
    // sets a value.
    state_ = keys.IsCtrl() ? VelocityBars : Velocities;
    TakeHold();
    view_.CaptureMouse();
    if (keys.IsCtrl()) return;
    velocities_.Press(*edit_);
    ShowEdit();
}

void ScoreViewMouseEditor::DragObjects(KeyCode keys) {
    // The mover gets the whole way from the grip, not the last step, so that rounding doesn't add
    // up during a long drag.
    if (mover_.DragTo(corner_.x - grip_.x, corner_.y - grip_.y, keys, *edit_)) ShowEdit();
}

// The paper follows the pointer, which stays in the window.
void ScoreViewMouseEditor::DragPaper(int x, int y) {
    // Up to 3 pixels each way count as a click. The fourth starts the paper, which then also
    // catches up on the first three. After that even single pixels count.
    if (!isPaperMoving_ && std::abs(x - pressPixel_.x) <= kUnsteadyHand &&
        std::abs(y - pressPixel_.y) <= kUnsteadyHand)
        return;
    isPaperMoving_ = true;
    const RECT client = view_.GetClientRectangle();
    const POINT inside{std::clamp(x, 0, client.right - 1), std::clamp(y, 0, client.bottom - 1)};
    // The pointer is put back at the edge, and the same point is kept in pressPixel_ below. The
    // movement that this causes therefore has no length and doesn't push the paper back.
    if (inside.x != x || inside.y != y) {
        const POINT onScreen = view_.ClientToScreenPoint(inside);
        SetCursorPos(onScreen.x, onScreen.y);
    }
    const ViewTransform& transform = view_.GetViewTransform();
    const int dx = transform.PixelsToScoreLength(inside.x - pressPixel_.x);
    const int dy = transform.PixelsToScoreLength(inside.y - pressPixel_.y);
    // From now on this is the last place and no longer that of the press, so each step moves the
    // paper by its own way only.
    pressPixel_ = inside;
    if (dx == 0 && dy == 0) return;
    // The view goes against the pointer. Only dx changes its sign, because pixels count downwards
    // but the score counts upwards.
    view_.ApplyFocusPolicy(std::make_unique<ManualScoreFocusShifter>(-dx, dy, false));
}

// --- Rectangles of tools ---

bool ScoreViewMouseEditor::GrabHandle(POINT point) {
    // A tool must be chosen when this is called.
    if (!owner_.GetTool()->ShowsGraphicRectangle() || !rectangle_.IsValid()) return false;
    const int tolerance = view_.GetViewTransform().PixelsToScoreLength(kHandleTolerance);
    const GraphicRectangle::Handle handle = rectangle_.FindHandle(point.x, point.y, tolerance);
    // A press beside all handles gives up the rectangle, which makes room for a new one.
    if (handle == GraphicRectangle::None) {
        ClearGraphicRectangle();
        return false;
    }
    rectangle_.Grab(handle);
    hand_ = std::make_unique<Cursor>(GraphicRectangle::CursorOf(handle));
    hand_->Set();
    return true;
}

void ScoreViewMouseEditor::UpdateRectangle(KeyCode keys) {
    if (rectangle_.IsGrabbed()) {
        ResizeRectangle(keys);
    } else if (const PagePosition start = FindPage(press_);
               start.page && owner_.GetTool() && owner_.GetTool()->ShowsGraphicRectangle()) {
        const ScoreRect page = view_.GetGeometry().GetPageRect(start.page->index);
        // A rectangle that stays as a graphic belongs to the page where it began, so its corner
        // can't go over to the next one.
        corner_.x = std::clamp<int>(corner_.x, page.left, page.right - 1);
    }
    view_.RepaintFeedback();
}

void ScoreViewMouseEditor::ResizeRectangle(KeyCode keys) {
    ScoreRect area = rectangle_.Resized(corner_.x - press_.x, corner_.y - press_.y, keys.IsShift());
    // Ctrl fits the rectangle to the bar at the mouse and replaces the area worked out above, so
    // Shift has no effect along with it.
    if (keys.IsCtrl()) {
        const std::optional<FoundPlace> place = FindPlace(corner_);
        if (!place) return;
        area = rectangle_.ResizedToBar(view_.GetGeometry().GetShownBarRect(place->bar));
    }
    const PagePosition start = FindPage(press_);
    const bool isOnPage =
        start.page && view_.GetGeometry().GetPageRect(start.page->index).Contains(area);
    // An area that would leave the page is dropped, and the rectangle keeps the last one that
    // fitted.
    if (isOnPage) rectangle_.Set(area);
}

void ScoreViewMouseEditor::SetGraphicRectangle(const ScoreRect& area) {
    rectangle_.Set(area);
    view_.RepaintFeedback();
}

void ScoreViewMouseEditor::ClearGraphicRectangle() {
    if (!rectangle_.IsValid()) return;
    rectangle_.Clear();
    view_.RepaintFeedback();
}

// --- The end ---

void ScoreViewMouseEditor::OnButtonUp(int button, KeyCode keys, int x, int y) {
    if (button != kLeftButton || state_ == Idle) return;
    corner_ = ToScore(x, y);
    // The mouse may have been there before it could tell a drag from a click.
    if (state_ == Pressed && hit_) StartGesture(keys, {x, y});
    // A click leaves no way behind: the box that GetBox makes of it has no size, and that is what
    // a rectangle tool gets.
    if (state_ == Pressed) corner_ = press_;
    // The state is read again because StartGesture may have changed it. If it ended the gesture,
    // none of these cases applies and EndGesture returns at once.
    if (state_ == Pressed || state_ == PressedPaper)
        FinishPress();
    else if (state_ == ToolRectangle)
        FinishRectangle();
    EndGesture();
}

// A click on blank paper selects nothing any more.
void ScoreViewMouseEditor::FinishPress() {
    Tool* const tool = owner_.GetTool();
    if (tool && tool->IsRectangleTool()) return FinishRectangle();
    MusicSelectionList& selection = view_.GetMusic().GetSelectionList();
    // The selection stays after a press on an object or a move of the paper, and an empty one
    // needs no edit that would do nothing.
    if (hit_ || isPaperMoving_ || selection.IsEmpty()) return;
    const ScopedEdit edit = view_.BeginEdit(Texts::Deselect);
    selection.Clear(edit);
}

void ScoreViewMouseEditor::FinishRectangle() {
    Tool* const tool = owner_.GetTool();
    // A rectangle held by a handle was already set while it was resized, so the tool gets no new
    // box.
    if (!tool || rectangle_.IsGrabbed()) return;
    const ScoreRect box = GetBox();
    // A box without width or height is not kept as a graphic, but the tool still hears of it
    // below.
    const bool isKept = tool->ShowsGraphicRectangle() && box.Width() > 0 && box.Height() > 0;
    if (isKept) rectangle_.Set(box);
    tool->OnRectangle(box); // the tool may be another one afterwards
}

void ScoreViewMouseEditor::EndGesture() {
    if (state_ == Idle) return;
    // The state is Idle before anything is given back, so if one of these calls leads in here
    // again, it ends at the first line.
    const State ended = std::exchange(state_, Idle);
    // Has to come before edit_ is closed below, since the last changes of the drag belong in the
    // same step to undo.
    if (ended == Dragging && edit_) mover_.FinishDrag(*edit_);
    if (ended == Dragging || ended == RubberBand) ConfinePointer(false);
    if (view_.HasCapture()) view_.ReleaseMouse();
    if (std::exchange(holdsScore_, false)) view_.GetScore().ReleaseHold(view_);
    edit_.reset(); // without changes it leaves no step to undo
    rectangle_.Release();
    hand_.reset();
    hit_ = {};
    isPaperMoving_ = false;
    if (ended == RubberBand || ended == ToolRectangle) view_.RepaintFeedback();
}

// Until the gesture ends, only this view follows the changes.
void ScoreViewMouseEditor::TakeHold() {
    view_.GetScore().TakeHold(view_);
    // EndGesture reads and clears this, so the hold is given back once, and only by gestures that
    // took it.
    holdsScore_ = true;
}

void ScoreViewMouseEditor::ShowEdit() {
    Music& music = view_.GetMusic();
    // Positions are brought up to date before anyone hears of the changes. The list is then
    // emptied, so that the next step reports its own changes only, while the edit stays open.
    music.UpdatePartPositions(*edit_);
    music.NotifyChanges(*edit_);
    edit_->Changes().Reset();
}

void ScoreViewMouseEditor::ConfinePointer(bool isOn) const {
    if (!isOn) {
        // The limit holds for the whole desktop and not just this window, so each gesture that
        // sets it has to lift it.
        ClipCursor(nullptr);
        return;
    }
    const RECT window = view_.ClientToScreenRect(view_.GetClientRectangle());
    ClipCursor(&window);
}

// --- Feedback ---

void ScoreViewMouseEditor::ToolChanged() {
    // The new ghost is not worked out here, but when PrepareFeedback is next called.
    isGhostOld_ = true;
    view_.RepaintFeedback();
}

void ScoreViewMouseEditor::PrepareFeedback() {
    // The mark is cleared first, as UpdateGhost may ask for another repaint. With the pointer
    // outside there is no place to show a ghost at.
    if (std::exchange(isGhostOld_, false) && !isPointerAway_) UpdateGhost(pointer_.x, pointer_.y);
}

void ScoreViewMouseEditor::UpdateGhost(int x, int y) {
    // Kept so that a change of tool can show the new ghost without the mouse moving.
    pointer_ = {x, y};
    isPointerAway_ = false;
    const Tool* const tool = owner_.GetTool();
    const PagePosition place = FindPage(ToScore(x, y));
    const Page* const page = place.isOnPage ? view_.GetPage(place.page->index) : nullptr;
    const bool isShown = tool && page && owner_.GetViewOptions().ghostItems;
    // Both calls tell whether the picture differs, which saves a repaint for each movement that
    // changes nothing.
    const bool isChanged =
        isShown ? ghost_.Update(*tool, {view_.GetPart(), view_.GetScore(), *page, place.page->index,
                                        place.x, place.y, 0, KeyCode()})
                : ghost_.Clear();
    if (isChanged) view_.RepaintFeedback();
}

void ScoreViewMouseEditor::PointerLeft() {
    isPointerAway_ = true;
    if (ghost_.Clear()) view_.RepaintFeedback();
}

void ScoreViewMouseEditor::DrawFeedback(MusicPainter& painter, int pageX) const {
    for (const VisiblePage& page : view_.GetVisiblePages())
        if (page.x == pageX && state_ == Idle) ghost_.Draw(painter, page.index);

    const Tool* const tool = owner_.GetTool();
    const bool showsGraphic = tool && tool->ShowsGraphicRectangle() && rectangle_.IsValid();
    // A tool's rectangle is drawn from the press to the mouse until it has an area of its own;
    // from then on that area is shown, with handles.
    const bool isDrawing = state_ == RubberBand || (state_ == ToolRectangle && !showsGraphic);
    if (!showsGraphic && !isDrawing) return;
    const ScoreRect area = (isDrawing ? GetBox() : rectangle_.GetArea()).MovedBy(-pageX, 0);
    const GuiColor colour = tool ? tool->GetFeedbackColour() : kRubberBandColour;
    const GuiPen pen = MakePen(colour);
    const auto frame = [&](const ScoreRect& box) {
        painter.FrameRect({box.left, box.top, box.right, box.bottom}, pen);
    };
    frame(area);
    if (isDrawing) return;
    // If 5 pixels are just 2 units at a high zoom, the half width is still 5 units.
    const int half =
        std::max(view_.GetViewTransform().PixelsToScoreLength(kHandleTolerance), kSmallestHandle);
    const auto drawHandle = [&](int32_t x, int32_t y) {
        frame(ScoreRect{x, y, x, y}.WidenedBy(half));
    };
    for (int32_t x : {area.left, area.CentreX(), area.right})
        for (int32_t y : {area.top, area.CentreY(), area.bottom})
            if (x != area.CentreX() || y != area.CentreY()) drawHandle(x, y);
}

bool ScoreViewMouseEditor::SetCursor() {
    const bool isOnPaper = !hit_ && (state_ == PressedPaper || state_ == Pressed);
    if (!hand_ && isOnPaper) hand_ = std::make_unique<Cursor>(ResId(500_cursor));
    // The cursor of a gesture goes before that of the tool. With neither, the result is false and
    // no cursor is set.
    Cursor* const cursor = hand_ || !owner_.GetTool() ? hand_.get() : owner_.GetTool()->GetCursor();
    if (!cursor) return false;
    cursor->Set();
    return true;
}
