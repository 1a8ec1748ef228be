#pragma once

#include "core/containers/value_array.h"
#include "document/score_callback.h"
#include "graphics/gui_bitmap.h"
#include "gui/application/gui_timer.h"
#include "gui/custom_control.h"
#include "score/parts/part_selection.h"
#include "view/geometry/score_rect.h"

#include <map>
#include <memory>

class Page;
class PagePicture;
class ScoreView;

class RadarControlCallback {
public:
    virtual void DragEnded() {}
    virtual void SizeChanged(int /*width*/, int /*height*/) {}

protected:
    ~RadarControlCallback() = default;
};

// The pages around what a view shows, very small, with that area marked. A click brings the view
// there, a drag moves it.
class RadarControl : public CustomControl, private ScoreCallback, private TimerCallback {
public:
    static constexpr int kHeight = 100; // pixels

    RadarControl(EventWindow* parent, RadarControlCallback& listener, int id);
    ~RadarControl() override;

    void SetView(ScoreView* view); // null: none
    void OnViewMoved();            // or its zoom changed, or its part

    void OnPaint(WindowPaintSurface& surface) override;
    void OnMouseDown(int button, KeyCode modifiers, int x, int y) override;
    void OnMouseDoubleClick(int button, KeyCode modifiers, int x, int y) override;
    void OnMouseMove(int button, KeyCode modifiers, int x, int y) override;
    void OnMouseUp(int button, KeyCode modifiers, int x, int y) override;

private:
    // The page where the view looks at it, and in the shade. After an edit the old pictures show
    // until there is time for new ones.
    struct PageEntry {
        std::unique_ptr<PagePicture> lit;
        TVArray<GuiColor> shadeColours;
        GuiBitmap shade;
        bool isStale = true;
    };
    enum class Drag { None, Pressed, Moving };

    void PagesChanged(int32_t part, const PageChanges& changes) override;
    void OnTimer(GuiTimer* timer) override;

    void Recalculate();
    void DrawSoon(int milliseconds);
    bool DrawOnePage(); // false: all are drawn
    void DrawPage(const Page& page, int index, PageEntry& entry) const;
    float GetZoom() const;
    POINT ToPages(POINT client) const;
    RECT ToClient(const ScoreRect& onPages) const;
    void CentreView(POINT client);
    void FollowDrag(POINT client);
    void ScrollAtEdge();
    bool IsAtEdge(POINT client) const;

    RadarControlCallback& listener_;
    ScoreView* view_ = nullptr;
    PartSelection part_;
    int firstPage_ = 0;
    int pageCount_ = 1;
    int32_t left_ = 0; // of the first page
    float viewZoom_ = 0;
    std::map<int, PageEntry> pages_;
    OwnedTimer drawing_; // while pages are to be drawn

    Drag drag_ = Drag::None;
    POINT pointer_{};
    POINT anchor_{};       // the place on the pages that the pointer holds
    OwnedTimer scrolling_; // while the pointer is held at the edge
};
