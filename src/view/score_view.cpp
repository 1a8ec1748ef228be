/*
 * Ties a document window to a score and shows one part of it. Messages of the window go to the
 * mouse editor, the text editor or the view commands; messages of the score drop the page pictures
 * that are out of date and invalidate the window, so that the drawing itself waits for OnPaint.
 * The list of visible pages is shared with the painter, which fills in their pictures and regions.
 * Geometry and painter are made for one part and are replaced together when another is shown.
 */
#include "view/score_view.h"

#include "commands/command.h"
#include "core/resources/res_id.h"
#include "document/page_layouts.h"
#include "document/score.h"
#include "document/score_context.h"
#include "gui/frame/mdi_frame_window.h"
#include "layout/page.h"
#include "platform/window.h"
#include "score/bars/changed_bars.h"
#include "score/edit_context.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/options/music_options.h"
#include "score/painting/view_options.h"
#include "score/playback/playback_data.h"
#include "score/selection/music_selection_list.h"
#include "score/undo/edit_history.h"
#include "texts/editing.h"
#include "view/click_area_info.h"
#include "view/commands/score_view_commands.h"
#include "view/edit/score_view_mouse_editor.h"
#include "view/focus/zoom_policies.h"
#include "view/geometry/score_view_geometry.h"
#include "view/painting/page_picture.h"
#include "view/painting/view_painter.h"
#include "view/score_view_owner.h"
#include "view/text/score_view_text.h"
#include "view/text/string_editor.h"

// The editors and the painter get the view while it is still being built. Members are made in the
// order of their declaration, so those they read must be declared before them.
ScoreView::ScoreView(MDIFrameWindow* frame, ScoreViewOwner& owner, ScoreContext& context,
                     const Settings& settings)
    : MDIChildWindow(frame, String(), CW_USEDEFAULT, CW_USEDEFAULT, CW_USEDEFAULT, CW_USEDEFAULT,
                     settings.isMaximized ? kMaximized : kNormal, false, 0),
      DoubleBufferOwner(*this, true), owner_(owner), context_(context), score_(context.GetScore()),
      music_(context.GetMusic()), part_(settings.part), appearance_(settings.appearance),
      geometry_(std::make_unique<ScoreViewGeometry>(context, part_)),
      mouseEditor_(std::make_unique<ScoreViewMouseEditor>(*this, owner)),
      textEditor_(std::make_unique<ScoreViewText>(*this)),
      painter_(std::make_unique<ViewPainter>(*this)), hasScrollBars_(settings.hasScrollBars) {
    score_.AddListener(*this);
    // Last, as it needs the geometry and the other members.
    RestoreView();
}

ScoreView::~ScoreView() {
    // Does nothing if the owner has already detached the view because the score went first.
    DetachFromScore();
}

void ScoreView::DetachFromScore() {
    // Runs once, whether the score or the window goes first.
    if (isDetached_) return;
    isDetached_ = true;
    // A gesture and a text edit may still need the score, so they end while the view is attached
    // to it.
    mouseEditor_->EndGesture();
    textEditor_->FinishIfEditing();
    score_.RemoveListener(*this);
    // The painter holds on to the music. OnPaint sees that it is gone and draws nothing from then
    // on.
    painter_.reset();
}

ScopedEdit ScoreView::BeginEdit(int nameText) const {
    return ScopedEdit(music_, ResId(nameText).GetString(), part_.part);
}

const Selection* ScoreView::GetFirstSelected() const {
    return music_.GetSelectionList().GetFirst(part_);
}

// --- The part that it shows ---

void ScoreView::ShowPart(const PartSelection& part) {
    // Text, gesture and saved view belong to the part shown so far, so all three are dealt with
    // before part_ changes.
    CommitTextEdit();
    mouseEditor_->EndGesture();
    SaveView();
    part_ = part;
    // Geometry first, then the painter: both take the new part, which is why it is set before
    // them.
    geometry_ = std::make_unique<ScoreViewGeometry>(context_, part_);
    painter_ = std::make_unique<ViewPainter>(*this);
    // These pages and their pictures are those of the old part.
    visiblePages_.clear();
    RestoreView();
    context_.UpdateTitles();
    owner_.ViewPartChanged(*this);
}

void ScoreView::PartsChanged() {
    // The part that was shown has been removed: fall back to the default selection.
    if (!music_.GetParts().GetPartIds().Contains(part_.part)) ShowPart(PartSelection());
}

void ScoreView::SetMode(Mode mode) {
    mode_ = mode;
    owner_.ViewModeChanged(*this, mode);
}

bool ScoreView::IsPlayingThisScore() const {
    // The played view counts only while playback is active.
    const ScoreView* const played = owner_.IsPlaybackActive() ? owner_.GetPlayedView() : nullptr;
    // Compares scores, not views: a view of a single part is also playing when the full score of
    // the same music is the played view.
    return played && &played->score_ == &score_;
}

bool ScoreView::IsBelowDialog() const {
    // A modal dialog disables the frame window for as long as it is open.
    return !IsWindowEnabled(GetFrame()->GetHandle());
}

void ScoreView::SetPlaybackPlace(const BarPlace& place) {
    // A copy, so the caller's place need not outlive the call.
    playbackPlace_ = std::make_unique<BarPlace>(place);
    // The line is not in the page pictures, so they can stay.
    RepaintFeedback();
}

void ScoreView::HidePlaybackLine() {
    playbackPlace_.reset();
    RepaintFeedback();
}

// --- What it shows ---

const Page* ScoreView::GetPage(int index) const {
    return score_.GetPages().GetPage(part_, index);
}

const System* ScoreView::FindSystem(int bar) const {
    const Page* const page = GetPage(geometry_->GetPageIndexOfBar(bar));
    return page ? page->FindSystemOfBar(bar) : nullptr;
}

ScoreView::FoundRegion ScoreView::FindRegionOf(const Editable& item, int part,
                                               const Bar* bar) const {
    // The first match wins. The pointers lead into visiblePages_ and hold only until the list or
    // the regions are filled anew.
    for (const VisiblePage& page : visiblePages_)
        for (const DrawnRegion& region : page.regions)
            if (region.item == &item && (part < 0 || region.kind == part) &&
                (!bar || region.bar == bar))
                return {&page, &region};
    return {};
}

std::vector<ClickAreaInfo>
ScoreView::GetItemRectangles(const std::unordered_set<const Editable*>& objects) const {
    std::vector<ClickAreaInfo> found;
    // The place in the list of visible pages, not the number of the page: if pages 4 and 5 are
    // visible, they get 0 and 1.
    int index = 0;
    for (const VisiblePage& page : visiblePages_) {
        for (const DrawnRegion& area : page.regions) {
            if (!objects.contains(area.item)) continue;
            // Regions are kept in coordinates of their page, the transform wants those of the row
            // of pages.
            const ScoreRect inScore{page.x + area.left, area.top, page.x + area.right, area.bottom};
            found.push_back({area, index, transform_.ScoreRectToPixel(inScore)});
        }
        ++index;
    }
    return found;
}

bool ScoreView::HasVisibleSelection() const {
    const ScoreRect selected = geometry_->GetSelectionRect(ScoreGeometry::WholeSelection);
    // An empty rectangle means that nothing is selected or that it has no place, so it is not
    // tested against the window.
    return !selected.IsEmpty() && transform_.visible.Overlaps(selected);
}

void ScoreView::SetCaption(const String& caption, bool isModified) {
    SetTitle(caption, isModified);
}

void ScoreView::SetAppearance(const ViewAppearance& appearance) {
    appearance_ = appearance;
    Refresh();
}

const ViewAppearance::Look& ScoreView::GetLook() const {
    return part_.part == kFullScore ? appearance_.score : appearance_.parts;
}

void ScoreView::Refresh() {
    // Without a picture, a page is drawn in full at the next paint, even at the same zoom.
    for (VisiblePage& page : visiblePages_)
        page.picture.reset();
    UpdateVisiblePages();
    Invalidate();
}

void ScoreView::OnPaint(WindowPaintSurface& surface) {
    // The window can still get paint messages after DetachFromScore.
    if (!painter_) return;
    // Work that PagesChanged put off while another view was in front is done here, before the
    // painter reads the list.
    if (arePagesOutdated_) UpdateVisiblePages();
    mouseEditor_->PrepareFeedback();
    painter_->Paint(surface);
}

// --- What happens in the score ---

void ScoreView::ScoreChanged(const EditContext& edit) {
    const ChangedBars& changes = edit.Changes();
    if (changes.InstrumentsChanged()) owner_.InstrumentsChanged();
    // A new tempo in one bar shifts the times printed over later bars, which need not be among the
    // changed pages.
    if (changes.PlaybackChanged() && ShowsTimes())
        Refresh(); // those of the bars that follow are others now
    owner_.ViewChanged(*this, &edit);
}

bool ScoreView::ShowsTimes() const {
    // One kind of printed time is enough. Hit points count even when the three options are off.
    const MusicOptions& rules = music_.GetEngravingRules();
    return rules.GetTimecodeAboveEveryBar(part_) || rules.GetTimecodeAtStartOfSystem(part_) ||
           rules.GetDurationAtEndOfScore(part_) ||
           music_.GetPlaybackData().video.GetHitPoints().Count() > 0;
}

void ScoreView::PagesChanged(int32_t part, const PageChanges& changes) {
    if (part != part_.part) return;
    // Asked even if no changed page is visible, as the fitted zoom at the end depends on it.
    const bool isResized = FollowPageSize();
    bool isSeen = false;
    for (VisiblePage& page : visiblePages_) {
        // Both ends belong to the range.
        const bool isRedrawn =
            page.index >= changes.firstRedraw && page.index <= changes.lastRedraw;
        if (isRedrawn) page.Forget();
        // A page from firstLayout on may have moved or gone, so the list needs an update even if
        // the page itself is not redrawn. With redraw 2 to 3 and layout from 5, a visible page 6
        // counts as seen but keeps its picture, while page 4 is not touched.
        isSeen = isSeen || isRedrawn || page.index >= changes.firstLayout;
    }
    if (isSeen) {
        // Behind other windows, nobody sees the pages that would have to be laid out up to these.
        arePagesOutdated_ = true;
        // With no current view at all, the update is not put off.
        const ScoreView* const current = owner_.GetCurrentView();
        if (!current || current == this) UpdateVisiblePages();
        Invalidate();
    }
    // A view of whole pages goes on showing them.
    if (isResized && transform_.zoom.mode != ZoomSetting::Free)
        ApplyFocusPolicy(std::make_unique<WindowRectFocusPolicy>(transform_.window));
}

// Selected items look different in the page pictures, so all of these go; the regions stay, since
// the layout is the same.
void ScoreView::SelectionChanged() {
    for (VisiblePage& page : visiblePages_)
        page.picture.reset();
    Invalidate();
    const ScoreView* const current = owner_.GetCurrentView();
    // Other views of the score only repaint. The tool properties follow the view that the user
    // works in.
    if (current && current != this) return;
    // With nothing selected, or while notes are entered, the properties shown are those of the
    // tool and not those of a selection.
    if (owner_.GetInputMode() == Caret::NoteInput || !music_.GetSelectionList().GetFirst(part_))
        owner_.RefreshToolProperties();
    else
        owner_.SelectionPropertiesChanged(music_);
}

// --- For the user ---

void ScoreView::CommitTextEdit() {
    // Fields outside the page come first, then the text that is edited in place.
    owner_.FinishTyping();
    textEditor_->FinishIfEditing();
}

void ScoreView::ShowTextMessage(int textId) {
    owner_.ShowMessage(ResId(textId).GetString());
}

void ScoreView::ShowNothingSelected() {
    ShowTextMessage(Texts::SelectSomething);
}

void ScoreView::ShowNotAPassage() {
    ShowTextMessage(Texts::SelectPassage);
}

// --- The window ---

bool ScoreView::OnClose() {
    // A pending text becomes part of the score before the owner asks whether the view may close.
    CommitTextEdit();
    // Refused: the window stays open and nothing has been saved or announced.
    if (!owner_.QueryCloseView(*this, true)) return false;
    SaveView();
    owner_.ViewClosing(*this);
    return true;
}

void ScoreView::OnDestroyed() {
    owner_.ViewDestroyed(*this);
}

void ScoreView::OnActivate() {
    owner_.SetCurrentView(*this);
}

// Tool windows that were used, and the platform when the program comes to the front again, give the
// keys to the view: they are for the text that is edited.
void ScoreView::OnSetFocus() {
    // Null when no text is being edited; one that is not attached has no window to take the focus.
    StringEditor* const field = textEditor_->GetEditor();
    if (field && field->IsAttached()) field->SetFocus();
}

void ScoreView::OnDeactivate() {
    // Gesture and text end while the owner still treats this view as active.
    mouseEditor_->EndGesture();
    CommitTextEdit();
    owner_.DeactivateView(*this);
}

// They may be in the toolbar. A size that was typed there counts as soon as it loses them.
static void TakeKeys(ScoreView& view) {
    const HWND focus = ::GetFocus();
    // A child window, such as a text field on the page, may keep the focus.
    if (focus != view.GetHandle() && !IsChild(view.GetHandle(), focus)) view.SetFocus();
}

void ScoreView::OnMouseDown(int button, KeyCode modifiers, int x, int y) {
    if (button == kMiddleButton && owner_.GetViewOptions().ignoresMiddleButton) return;
    // Losing the focus may make a toolbar field apply the zoom typed in it. The x and y of this
    // click were meant for the old zoom, so the two are compared after TakeKeys.
    const float zoom = transform_.zoom.factor;
    TakeKeys(*this);
    if (transform_.zoom.factor != zoom) return; // the music has moved away from the pointer
    mouseEditor_->OnButtonDown(button, modifiers, x, y);
}

void ScoreView::OnMouseUp(int button, KeyCode modifiers, int x, int y) {
    mouseEditor_->OnButtonUp(button, modifiers, x, y);
}

void ScoreView::OnMouseDoubleClick(int button, KeyCode modifiers, int x, int y) {
    // Paints at once what the first click left invalid, so that the double click meets regions
    // that match the screen.
    UpdateWindow(GetHandle());
    mouseEditor_->OnDoubleClick(button, modifiers, x, y);
}

void ScoreView::OnMouseMove(int, KeyCode modifiers, int x, int y) {
    mouseEditor_->OnMouseMove(modifiers, x, y);
    // The platform reports a leave once for each request, so it is asked for again with each move.
    TellWhenMouseLeaves();
}

void ScoreView::OnMouseLeave() {
    mouseEditor_->PointerLeft();
}

bool ScoreView::OnSetCursor() {
    return mouseEditor_->SetCursor();
}

bool ScoreView::OnKeyDown(KeyCode key, int repeat) {
    // Returning false leaves the key to others: it belongs to a paste that the text editor has
    // already dealt with.
    if (textEditor_->IsLeftOverPaste(key)) return false;
    return HandleViewKeyDown(*this, key, repeat);
}

bool ScoreView::OnKeyUp(KeyCode key) {
    // The text editor hears of each released key, whatever the view then does with it.
    textEditor_->KeyReleased(key);
    return HandleViewKeyUp(*this, key);
}

// The right button shows its menu when it goes down.
void ScoreView::OnContextMenu(int x, int y) {
    // The platform sends -1, -1 when the menu is asked for by keyboard; other positions come from
    // the mouse.
    if (x == -1 && y == -1) DoViewCommand(*this, Command::ContextMenu);
}

bool ScoreView::OnAppCommand(int command) {
    return HandleViewAppCommand(*this, command);
}
