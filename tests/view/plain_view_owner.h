/*
 * Takes the place of the program around a score view: it keeps one score, at most one view, a tool
 * and a caret, and answers the other calls with fixed values or by doing nothing. The constructor
 * takes the score, SetCurrentView() registers the view and ViewDestroyed() deletes it. What the
 * view stores through the setters it gets back from the getters. Questions are answered with yes
 * until SayNo() is called.
 */
#pragma once

#include "document/score.h"
#include "document/score_context.h"
#include "document/score_layout_view.h"
#include "gui/cursor.h"
#include "score/painting/view_options.h"
#include "view/score_view.h"
#include "view/score_view_owner.h"
#include "view/scroll_behaviour.h"
#include "view/tools/tool.h"

// A score in a window, and the least that a view needs of its owner.
class PlainViewOwner : public ScoreViewOwner, public ScoreContext {
public:
    // Takes the score over. It must not be null, since GetMusic() and GetScore() dereference it.
    explicit PlainViewOwner(std::unique_ptr<Score> score) : score_(std::move(score)) {}
    ~PlainViewOwner() override = default;

    Music& GetMusic() const override { return score_->GetMusic(); }
    Score& GetScore() const override { return *score_; }
    int GetViewCount() const override { return view_ ? 1 : 0; }
    // The index is ignored: the one view comes back, or null before SetCurrentView() and after
    // ViewDestroyed().
    ScoreLayoutView* GetView(int) const override { return view_; }
    // The interface wants a changeable owner from a const method, hence the cast.
    ScoreViewOwner* GetViewOwner() const override { return const_cast<PlainViewOwner*>(this); }
    void UpdateTitles() override {
        // Titles may be updated while there is no view; then nothing happens.
        if (view_) view_->SetCaption(u"Sample", score_->IsModified());
    }
    ScorePlayStateCache* GetPlayStateCache() const override { return nullptr; }
    ScoreDataCache* GetScoreDataCache() const override { return nullptr; }
    PlaybackPlace* GetCurrentPosition() const override { return nullptr; }
    const DiskFile* GetSavedFile() const override { return nullptr; }

    Caret::Mode GetInputMode() const override { return caret_.mode; }
    void SetInputMode(Caret::Mode mode, const EditContext&) override { caret_.mode = mode; }
    const Caret& GetCaret() const override { return caret_; }
    // Replaces the mode along with the rest, so a new caret can also change what GetInputMode()
    // and IsNoteInputActive() return.
    void SetCaret(const Caret& caret, const EditContext&) override { caret_ = caret; }

    Tool* GetTool() const override { return tool_.get(); }
    // The former tool is destroyed here, and a pointer from an earlier GetTool() ends with it.
    // Null leaves no tool at all.
    void SetTool(std::unique_ptr<Tool> tool, const EditContext&) override {
        tool_ = std::move(tool);
    }
    // The present tool stays. Only SetTool() replaces it.
    void SelectDefaultTool(const EditContext&) override {}
    void ForwardToolInput(const ItemCreateSpec&) override {}
    void SyncToolWithView() override {}
    bool RefreshToolProperties() override { return tool_ != nullptr; }
    bool IsNoteInputActive() const override { return GetInputMode() == Caret::NoteInput; }
    const ViewOptions& GetViewOptions() const override { return viewOptions; }
    std::unique_ptr<Cursor> LoadToolCursor(int) override {
        return std::make_unique<Cursor>(StandardCursor::Arrow);
    }
    void ShowToolMessage(const String&) override {}
    bool AskToolQuestion(const String&) override { return saysYes_; }
    void ScrollViewTo(int, const EditContext&) override {}
    void ViewToolFeedback(const EditContext&, int, const BarPlace&) override {}

    void SetCurrentView(ScoreView& view) override { view_ = &view; }
    void DeactivateView(ScoreView&) override {}
    bool QueryCloseView(ScoreView&, bool) override { return true; }
    void ViewClosing(ScoreView&) override {}
    void ViewDestroyed(ScoreView& view) override {
        // Cleared before the view is deleted, so that a call from its destructor finds no view
        // here. The view must have been made with new.
        view_ = nullptr;
        delete &view;
    }
    void ViewPartChanged(ScoreView&) override {}
    ScoreView* GetCurrentView() const override { return view_; }
    ScoreScrollBehaviour& GetScrollBehaviour() override { return scrolling; }
    GuiColor& GetLastChosenColour() override { return lastChosenColour; }

    bool ExecuteCommand(int, int) override { return false; }
    bool IsCommandEnabled(int) const override { return true; }
    // No key leads to a command in this owner: the answer is -1 whatever the key, here and in the
    // two methods below.
    int GetKeypadCommand(int) const override { return -1; }
    int GetKeyPressCommand(KeyCode) const override { return -1; }
    int GetKeyReleaseCommand(KeyCode) const override { return -1; }
    StyleId GetStyleOfCommand(int) const override { return StyleId(); }
    VellomarCommandSet* GetCommandSet() const override { return nullptr; }
    void SetToolbarButtonState(int, bool) override {}
    void EscapeToDefaultTool() override {}
    void FinishTyping() override {}

    void SelectionPropertiesChanged(const Music&) override {}
    void InstrumentsChanged() override {}
    void UndoRedoDone() override {}
    void ShowRedrawTime(const String&) override {}
    std::vector<const GuiWindow*> GetFloatingToolWindows() const override { return {}; }
    void ShowMessage(const String&) override {}
    bool AskYesNoNotAgain(const String&) override { return saysYes_; }
    std::optional<ManagedWindow::Answer> AskUntilSilenced(const String&) override {
        // The same flag answers the other two kinds of question. The optional always holds an
        // answer, so no question counts as silenced.
        return saysYes_ ? ManagedWindow::kYes : ManagedWindow::kNo;
    }
    void ShowBlankPaperMenu(ScoreView&, POINT) override {}
    ViewTexture GetPaperTexture(const PartSelection&) const override { return {}; }
    ViewTexture GetDeskTexture(const PartSelection&) const override { return {}; }

    bool IsPlaybackActive() const override { return false; }
    const ScoreView* GetPlayedView() const override { return nullptr; }
    void PlayNotes(const NoteRest&, const Music&, const Stave&, int, bool) override {}
    void PlayDrum(int, uint8_t) override {}

    void SayNo() { saysYes_ = false; } // to all questions from now on
    ViewOptions viewOptions;
    ScoreScrollBehaviour scrolling;
    GuiColor lastChosenColour = GuiColors::Black;

private:
    std::unique_ptr<Score> score_;
    // Declared after score_ and therefore destroyed before it, so a tool that refers to the score
    // doesn't outlive it.
    std::unique_ptr<Tool> tool_;
    Caret caret_;
    // A plain pointer: the view is deleted in ViewDestroyed(), not by the destructor of this
    // class.
    ScoreView* view_ = nullptr;
    bool saysYes_ = true;
};
