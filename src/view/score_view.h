#pragma once

#include "document/score_callback.h"
#include "document/score_layout_view.h"
#include "gui/frame/mdi_child_window.h"
#include "gui/surfaces/back_buffer.h"
#include "score/parts/part_selection.h"
#include "view/geometry/view_transform.h"
#include "view/view_appearance.h"
#include "view/visible_page.h"

#include <memory>
#include <unordered_set>
#include <vector>

class Bar;
class Music;
class Page;
class Score;
class ScopedEdit;
class ScoreViewMouseEditor;
class ScoreViewOwner;
class ScoreViewText;
class Selection;
class System;
class ViewPainter;
struct BarPlace;
struct ClickAreaInfo;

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
    ScoreViewMouseEditor& GetMouseEditor() const { return *mouseEditor_; }
    ScoreViewText& GetTextEditor() const { return *textEditor_; }

    // One step of the history, for the part that is shown. A text of the resources names it.
    ScopedEdit BeginEdit(int nameText) const;
    const Selection* GetFirstSelected() const; // of the part; null: nothing is selected

    const PartSelection& GetPart() const override { return part_; }
    void ShowPart(const PartSelection& part);
    Mode GetMode() const { return mode_; }
    void SetMode(Mode mode);
    bool IsPlayingThisScore() const;
    // Where the line of the playback stands.
    void SetPlaybackPlace(const BarPlace& place);
    void HidePlaybackLine();
    const BarPlace* GetPlaybackPlace() const { return playbackPlace_.get(); } // null: none

    // --- Where it looks ---

    ScoreGeometry& GetGeometry() const override { return *geometry_; }
    const ViewTransform& GetViewTransform() const override { return transform_; }
    void SetViewTransform(const ViewTransform& transform) override { transform_ = transform; }
    const ScoreScrollBehaviour& GetScrollBehaviour() const override;
    void SaveView() const; // in the score's options, which open it there again
    void RestoreView();
    std::vector<ScoreRect> GetObscuredAreas(const ScoreRect& visible) const override;
    void SetFocusPolicy(std::unique_ptr<ScoreFocusPolicy> policy) override;
    // The same, and shows it.
    void ApplyFocusPolicy(std::unique_ptr<ScoreFocusPolicy> policy);

    void GoToPage(int index);
    void GoToBar(int bar); // and selects it
    void GoToPlace(const BarPlace& place);
    void GoToItem(int stave, int bar, const Editable& item);

    void ZoomOneStep(bool in);
    void ZoomBySteps(bool in, int count);
    void ZoomStepAt(bool in, int32_t x, int32_t y); // the point keeps its place in the window
    void ZoomToRectangle(const ScoreRect& area);
    void ZoomTo(const ZoomSetting& zoom);

    // --- What it shows ---

    const VisiblePageList& GetVisiblePages() const { return visiblePages_; }
    VisiblePageList& EditVisiblePages() { return visiblePages_; } // for whoever draws them
    const Page* GetPage(int index) const;                         // null past the end
    const System* FindSystem(int bar) const;                      // null: on no page

    struct FoundRegion {
        const VisiblePage* page = nullptr; // null: not to be seen
        const DrawnRegion* region = nullptr;
    };
    // One of its parts, and in a bar where it stands in several, if these are given.
    FoundRegion FindRegionOf(const Editable& item, int part = -1, const Bar* bar = nullptr) const;
    // Every area of the objects on the visible pages.
    std::vector<ClickAreaInfo>
    GetItemRectangles(const std::unordered_set<const Editable*>& objects) const;
    bool HasVisibleSelection() const;

    // Paints the window. Pages that did not change are not drawn again.
    void Repaint(bool now = false) { Invalidate(now); }
    // For what follows the mouse, and the caret.
    void RepaintFeedback() { Invalidate(); }
    // Draws everything anew: options changed that are not the score's.
    void Refresh() override;

    void SetCaption(const String& caption, bool isModified) override;
    void SetAppearance(const ViewAppearance& appearance) override;
    const ViewAppearance::Look& GetLook() const;
    void SetScrollBarsEnabled(bool isOn);

    // --- For the user ---

    // Before anything that must not run while a text is edited in place, or typed in a field.
    void CommitTextEdit();
    // A text of the resources, by its number.
    void ShowTextMessage(int textId);
    void ShowNothingSelected();
    void ShowNotAPassage();
    // A dialog or a question is open: nothing may change what it is about.
    bool IsBelowDialog() const;

    // --- Messages ---

    void OnPaint(WindowPaintSurface& surface) override;
    void OnSize(int width, int height) override;
    bool OnClose() override;
    void OnDestroyed() override;
    void OnActivate() override;
    void OnDeactivate() override;
    void OnSetFocus() override;
    void OnMinimize() override { CommitTextEdit(); }
    void OnScroll(bool isHorizontal, ScrollCode code, int position, EventWindow* bar) override;
    bool OnMouseWheel(KeyCode modifiers, int amount, int x, int y) override;
    void OnMouseDown(int button, KeyCode modifiers, int x, int y) override;
    void OnMouseUp(int button, KeyCode modifiers, int x, int y) override;
    void OnMouseDoubleClick(int button, KeyCode modifiers, int x, int y) override;
    void OnMouseMove(int button, KeyCode modifiers, int x, int y) override;
    void OnMouseLeave() override;
    bool OnSetCursor() override;
    bool OnKeyDown(KeyCode key, int repeat) override;
    bool OnKeyUp(KeyCode key) override;
    void OnContextMenu(int x, int y) override;
    bool OnAppCommand(int command) override;

    void ScoreChanged(const EditContext& edit) override;
    void PagesChanged(int32_t part, const PageChanges& changes) override;
    void SelectionChanged() override;
    void PartsChanged() override;

private:
    bool ShowsTimes() const;
    void ViewMoved();
    void UpdateVisiblePages();
    bool FollowPageSize(); // true: it is another one
    void UpdateScrollBars();
    void UpdateScrollBar(bool isHorizontal);
    void Scroll(bool isHorizontal, ScrollCode code, int count, int position);
    void ScrollTo(int32_t left, int32_t bottom);

    ScoreViewOwner& owner_;
    ScoreContext& context_;
    Score& score_;
    Music& music_;
    PartSelection part_;
    Mode mode_ = Normal;
    ViewAppearance appearance_;
    ViewTransform transform_;
    VisiblePageList visiblePages_;
    ScoreRect firstPage_{}; // that is visible, as the view was placed by it
    std::unique_ptr<ScoreGeometry> geometry_;
    std::unique_ptr<ScoreViewMouseEditor> mouseEditor_;
    std::unique_ptr<ScoreViewText> textEditor_;
    std::unique_ptr<ViewPainter> painter_;
    std::unique_ptr<BarPlace> playbackPlace_;
    bool arePagesOutdated_ = false;
    bool isDetached_ = false;
    bool hasScrollBars_;
    bool isBarShown_[2] = {}; // vertical, horizontal
    bool isUpdatingScrollBars_ = false;
};
