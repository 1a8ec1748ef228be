#pragma once

#include "document/score.h"
#include "document/score_context.h"
#include "document/score_layout_view.h"
#include "gui/cursor.h"
#include "view/score_view.h"
#include "view/score_view_owner.h"
#include "view/tools/tool.h"

// A score in a window, and the least that a view needs of its owner.
class PlainViewOwner : public ScoreViewOwner, public ScoreContext {
public:
    explicit PlainViewOwner(std::unique_ptr<Score> score) : score_(std::move(score)) {}
    ~PlainViewOwner() override = default;

    Music& GetMusic() const override { return score_->GetMusic(); }
    Score& GetScore() const override { return *score_; }
    int GetViewCount() const override { return view_ ? 1 : 0; }
    ScoreLayoutView* GetView(int) const override { return view_; }
    ScoreViewOwner* GetViewOwner() const override { return const_cast<PlainViewOwner*>(this); }
    void UpdateTitles() override {
        if (view_) view_->SetCaption(u"Sample", score_->IsModified());
    }
    ScorePlayStateCache* GetPlayStateCache() const override { return nullptr; }
    ScoreDataCache* GetScoreDataCache() const override { return nullptr; }
    PlaybackPlace* GetCurrentPosition() const override { return nullptr; }
    const DiskFile* GetSavedFile() const override { return nullptr; }
    DefaultHouseStyleImporter* GetHouseStyleImporter() const override { return nullptr; }

    Caret::Mode GetInputMode() const override { return caret_.mode; }
    void SetInputMode(Caret::Mode mode, const EditContext&) override { caret_.mode = mode; }
    const Caret& GetCaret() const override { return caret_; }
    void SetCaret(const Caret& caret, const EditContext&) override { caret_ = caret; }

    Tool* GetTool() const override { return tool_.get(); }
    void SetTool(std::unique_ptr<Tool> tool, const EditContext&) override {
        tool_ = std::move(tool);
    }
    void SelectDefaultTool(const EditContext&) override {}
    void ForwardToolInput(const ItemCreateSpec&) override {}
    void SyncToolWithView() override {}
    bool RefreshToolProperties() override { return tool_ != nullptr; }
    bool IsNoteInputActive() const override { return GetInputMode() == Caret::NoteInput; }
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
        view_ = nullptr;
        delete &view;
    }
    ScoreView* GetCurrentView() const override { return view_; }
    bool ExecuteCommand(int, int) override { return false; }
    void ShowMessage(const String&) override {}

    void SayNo() { saysYes_ = false; } // to all questions from now on

private:
    std::unique_ptr<Score> score_;
    std::unique_ptr<Tool> tool_;
    Caret caret_;
    ScoreView* view_ = nullptr;
    bool saysYes_ = true;
};
