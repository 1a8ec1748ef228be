#pragma once

#include "document/score_callback.h"
#include "document/score_layout_view.h"
#include "gui/frame/mdi_child_window.h"
#include "gui/surfaces/back_buffer.h"
#include "score/part_selection.h"
#include "view/geometry/view_transform.h"
#include "view/view_appearance.h"
#include "view/visible_page.h"

#include <memory>

class Music;
class MusicPainter;
class Page;
class Score;
class ScoreViewMouseEditor;
class ScoreViewOwner;
class ScoreViewText;
struct BarPlace;

// A document window that shows a score, or one of its parts, as pages side by side on a desk, and
// in which it is edited.
class ScoreView : public MDIChildWindow,
                  public ScoreLayoutView,
                  public ScoreCallback,
                  public DoubleBufferOwner {
public:
    // FollowingInput: notes are recorded as they are played.
    enum Mode { Normal, FollowingPlayback = 1, FollowingInput = 5 };

    struct Settings {
        PartSelection part;
        ViewAppearance appearance;
        bool hasScrollBars = true;
        bool isMaximized = false;
    };
    // Shows the part as it was shown last.
    ScoreView(MDIFrameWindow* frame, ScoreViewOwner& owner, ScoreContext& context,
              const Settings& settings);
    ~ScoreView() override;
    // The score goes before the window does.
    void DetachFromScore();

    ScoreViewOwner& GetOwner() const { return owner_; }
    Score& GetScore() const { return score_; }
    Music& GetMusic() const { return music_; }
    ScoreContext& GetScoreContext() const override { return context_; }
    MusicPainter& GetPainter() const { return *painter_; }
    ScoreViewMouseEditor& GetMouseEditor() const { return *mouseEditor_; }
    ScoreViewText& GetTextEditor() const { return *textEditor_; }

    const PartSelection& GetPart() const override { return part_; }
    void ShowPart(const PartSelection& part);
    Mode GetMode() const { return mode_; }
    void SetMode(Mode mode);
    bool IsPlayingThisScore() const;

    // --- Where it looks ---

    ScoreGeometry& GetGeometry() const override { return *geometry_; }
    const ViewTransform& GetViewTransform() const override { return transform_; }
    void SetViewTransform(const ViewTransform& transform) override { transform_ = transform; }
    const ScoreScrollBehaviour& GetScrollBehaviour() const override;
    std::vector<ScoreRect> GetObscuredAreas(const ScoreRect& visible) const override;
    void SetFocusPolicy(std::unique_ptr<ScoreFocusPolicy> policy) override;
    // The same, and shows it.
    void ApplyFocusPolicy(std::unique_ptr<ScoreFocusPolicy> policy);

    void GoToPage(int index);
    void GoToBar(int bar); // and selects it
    void GoToPlace(const BarPlace& place);
    void GoToItem(int stave, int bar, const Editable& item);
    void GoToPoint(int32_t x, int32_t y);

    void ZoomOneStep(bool in);
    void ZoomBySteps(bool in, int count);
    void ZoomStepAt(bool in, int32_t x, int32_t y); // the point keeps its place in the window
    void ZoomToRectangle(const ScoreRect& area);
    void ZoomTo(const ZoomSetting& zoom);

    // --- What it shows ---

    const VisiblePageList& GetVisiblePages() const { return visiblePages_; }
    const Page* GetPage(int index) const; // null past the end

    struct FoundRegion {
        const VisiblePage* page = nullptr; // null: not to be seen
        const DrawnRegion* region = nullptr;
    };
    FoundRegion FindRegionOf(const Editable& item) const;
    bool HasVisibleSelection() const;

    // Draws everything again with the next paint; `now` does not wait for it.
    void Repaint(bool now = false);
    // The pages were laid out again, or others came into view.
    void UpdateLayout();
    void Refresh() override { UpdateLayout(); }
    // Of what the mouse editor draws, and the caret: the pages below stay as they are.
    void RepaintFeedback();

    void SetCaption(const String& caption, bool isModified) override;
    void SetAppearance(const ViewAppearance& appearance) override;
    void SetScrollBarsEnabled(bool isOn);

    // --- For the user ---

    // Before anything that must not run while a text is edited in place.
    void CommitTextEdit();
    // A text of the resources, by its number.
    void ShowTextMessage(int textId);
    void ShowNothingSelected();
    void ShowNotAPassage();

private:
    ScoreViewOwner& owner_;
    ScoreContext& context_;
    Score& score_;
    Music& music_;
    PartSelection part_;
    Mode mode_ = Normal;
    ViewTransform transform_;
    VisiblePageList visiblePages_;
    std::unique_ptr<ScoreGeometry> geometry_;
    std::unique_ptr<MusicPainter> painter_;
    std::unique_ptr<ScoreViewMouseEditor> mouseEditor_;
    std::unique_ptr<ScoreViewText> textEditor_;
};
