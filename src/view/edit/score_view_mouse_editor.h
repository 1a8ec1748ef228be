#pragma once

#include "gui/cursor.h"
#include "gui/key_code.h"
#include "platform/types.h"
#include "view/edit/ghost_note.h"
#include "view/edit/graphic_rectangle.h"
#include "view/edit/hit_object.h"
#include "view/edit/mouse_selector.h"
#include "view/edit/selection_mover.h"
#include "view/edit/velocity_stroke.h"

#include <memory>

class MusicPainter;
class ScopedEdit;
class ScoreView;
class ScoreViewOwner;
class StyleId;
class Tool;
struct DrawnRegion;
struct ToolResult;
struct VisiblePage;

// Turns what the mouse does in a view into gestures: a click that selects, a drag that moves the
// selected objects, a rubber band, a drag of the paper, a rectangle for a tool.
class ScoreViewMouseEditor {
public:
    enum State {
        Idle,
        PressedPaper,
        Pressed,
        Dragging,
        RubberBand,
        ToolRectangle,
        Velocities,
        VelocityBars
    };

    ScoreViewMouseEditor(ScoreView& view, ScoreViewOwner& owner);
    ~ScoreViewMouseEditor();

    State GetState() const { return state_; }

    // In window pixels. Buttons are MouseButton values.
    void OnButtonDown(int button, KeyCode keys, int x, int y);
    void OnButtonUp(int button, KeyCode keys, int x, int y);
    void OnDoubleClick(int button, KeyCode keys, int x, int y);
    void OnMouseMove(KeyCode keys, int x, int y);
    // Ends a gesture that the user can no longer end: the window closes or loses the mouse.
    void EndGesture();
    // That of the gesture, else that of the tool.
    bool SetCursor();

    // The stave on which the user clicked something that belongs to the whole system.
    std::optional<int> FindClickedStave(const Editable& object) const;

    const GraphicRectangle& GetGraphicRectangle() const { return rectangle_; }
    void SetGraphicRectangle(const ScoreRect& area);
    void ClearGraphicRectangle();

    // What follows the mouse looks another way now.
    void ToolChanged();
    void PrepareFeedback(); // before the view is painted
    // Draws what follows the mouse, over a page whose left edge is at pageX in the row of pages.
    void PointerLeft(); // for another window
    void DrawFeedback(MusicPainter& painter, int pageX) const;

private:
    // A point of the row of pages, taken to the page that it is on, or is nearest to.
    struct PagePosition {
        const VisiblePage* page = nullptr; // null: none is shown
        int x = 0;
        int y = 0;
        bool isOnPage = false;
    };
    PagePosition FindPage(POINT point) const;
    POINT ToScore(int x, int y) const;
    bool IsMultirest(const DrawnRegion* region) const;
    HitObject FindObject(const PagePosition& place) const;
    std::optional<FoundPlace> FindPlace(POINT point) const;

    bool IsToolPress(int button) const;
    bool FollowsDoubleClick(DWORD now, int x, int y) const;
    bool PressTool(int button, KeyCode keys, const PagePosition& place, ToolResult& result);
    bool GrabHandle(POINT point);
    void PressLeft(KeyCode keys, bool isNew);
    void PressRight(KeyCode keys);
    void KeepClickedStave();
    void StartTextAt(POINT point, const StyleId& style);
    void CopyTo(POINT point); // what is selected
    void StartGesture(KeyCode keys, POINT pixel);
    void StartRubberBand();
    void StartVelocities(KeyCode keys);
    void DragObjects(KeyCode keys);
    void DragPaper(int x, int y);
    void UpdateRectangle(KeyCode keys);
    void ResizeRectangle(KeyCode keys);
    void FinishPress();
    void FinishRectangle();
    void TakeHold();
    void ShowEdit();
    bool DragPansPaper(KeyCode keys) const;
    void ConfinePointer(bool isOn) const;
    ScoreRect GetBox() const;
    void UpdateGhost(int x, int y);

    ScoreView& view_;
    ScoreViewOwner& owner_;
    MouseSelector selector_;
    SelectionMover mover_;
    VelocityStroke velocities_;
    GraphicRectangle rectangle_;

    State state_ = Idle;
    DWORD pressTime_ = 0;
    DWORD doubleClickTime_ = 0;
    POINT pressPixel_{};
    POINT press_{};  // in the row of pages
    POINT grip_{};   // there, too: where the pointer holds what it drags
    POINT corner_{}; // where the pointer is now
    HitObject hit_;
    const Editable* clicked_ = nullptr; // only to compare with
    int clickedStave_ = 0;
    bool mayMoveSideways_ = true;
    bool isPaperMoving_ = false;
    bool holdsScore_ = false;
    FoundPlace anchor_;
    std::unique_ptr<ScopedEdit> edit_; // from the press to the end of the gesture
    std::unique_ptr<Cursor> hand_;
    GhostNote ghost_;
    POINT pointer_{}; // in pixels, where it was last
    bool isPointerAway_ = false;
    bool isGhostOld_ = false;
};
