/*
 * Holds the current tool and caret and makes their changes undoable. SetTool and SetCaret first
 * record an action that can restore the old state, then replace it; undoing calls the setters
 * again with the context of the undo. SelectDefaultTool decides between staying in note input and
 * going back to the arrow. The owner supplies the current view, which may be missing.
 */
#include "app/mainwindow/tool_keeper.h"

#include "gui/cursor.h"
#include "score/edit_context.h"
#include "score/notes/note_properties.h"
#include "score/undo/action.h"
#include "toolwindows/main_window_callback.h"
#include "view/edit/score_view_mouse_editor.h"
#include "view/score_view.h"
#include "view/score_view_owner.h"
#include "view/tools/arrow_tool.h"
#include "view/tools/note_rest_tool.h"

namespace {

// Brings back what was in use; the score does not change by it.
template <typename Restore>
class EditorStateAction : public Action {
public:
    explicit EditorStateAction(Restore restore)
        : Action(Kind::Changed), restore_(std::move(restore)) {}
    void Undo(const EditContext& context) override { restore_(context); }
    bool ChangesDocument() const override { return false; }

private:
    Restore restore_;
};

template <typename Restore>
void RecordState(const EditContext& edit, Restore restore) {
    // Without a recording context the change still happens, but leaves no step to undo.
    if (edit.IsRecording())
        edit.AddAction(std::make_unique<EditorStateAction<Restore>>(std::move(restore)));
}

} // namespace

ToolKeeper::ToolKeeper(ScoreViewOwner& owner, VellomarMainWindowCallback& followers)
    : owner_(owner), followers_(followers) {}

ToolKeeper::~ToolKeeper() = default;

// A tool may hold styles of its score: another one's history must not outlive those.
bool ToolKeeper::ServesCurrentScore() const {
    const ScoreView* const view = owner_.GetCurrentView();
    // A tool without a score fits any of them, even when no view is open.
    return tool_ && (!tool_->GetScore() || (view && tool_->GetScore() == &view->GetScore()));
}

void ToolKeeper::SetTool(std::unique_ptr<Tool> tool, const EditContext& edit) {
    // Records a clone while tool_ still holds the old tool. Undoing hands over a further clone, so
    // the recorded one stays intact.
    if (ServesCurrentScore())
        RecordState(edit, [this, old = std::shared_ptr<Tool>(tool_->Clone())](
                              const EditContext& context) { SetTool(old->Clone(), context); });
    // Must be read before the old tool is replaced below, since SelectDefaultTool gives these
    // values to the next note tool.
    if (tool_ && tool_->IsNoteInputTool())
        noteValue_ = {tool_->GetSpec(UserProperty::Duration), tool_->GetSpec(UserProperty::Dots)};
    tool_ = std::move(tool);
    if (Cursor* const cursor = tool_ ? tool_->GetCursor() : nullptr) cursor->Set();
    if (tool_) followers_.ToolChanged(*tool_);
    if (ScoreView* const view = owner_.GetCurrentView()) view->GetMouseEditor().ToolChanged();
}

std::unique_ptr<Tool> ToolKeeper::MakeArrow() const {
    const ScoreView* const view = owner_.GetCurrentView();
    return std::make_unique<ArrowTool>(view ? view->GetPart() : PartSelection(), owner_);
}

void ToolKeeper::SelectDefaultTool(const EditContext& edit) {
    ScoreView* const view = owner_.GetCurrentView();
    // After a different tool was used during note input, the note tool returns with the last
    // duration and dots. If the note tool itself is in use, this is false: the arrow follows and
    // input mode ends.
    const bool staysInNoteInput =
        caret_.mode == Caret::NoteInput && view && tool_ && !tool_->IsNoteInputTool();
    if (staysInNoteInput) {
        auto notes = std::make_unique<NoteRestTool>(view->GetPart(), owner_, view->GetScore());
        for (const ItemCreateSpec& value : noteValue_)
            if (!value.IsEmpty()) notes->ApplySpec(value);
        SetTool(std::move(notes), edit);
        return;
    }
    SetTool(MakeArrow(), edit);
    if (caret_.mode != Caret::None) owner_.SetInputMode(Caret::None, edit);
}

void ToolKeeper::ScoreClosing(const Score& score) {
    // Tools that belong to no score, or to another one, stay in use.
    if (tool_ && tool_->GetScore() == &score) SetTool(MakeArrow(), EditContext());
}

void ToolKeeper::Escape(const EditContext& edit) {
    if (tool_ && !tool_->IsArrowTool()) SelectDefaultTool(edit);
    if (caret_.mode != Caret::None) SelectDefaultTool(edit);
}

void ToolKeeper::SetCaret(const Caret& caret, const EditContext& edit) {
    // Ending note input is no step to undo: then the caret is not shown again by undoing what was
    // typed.
    RecordState(edit, [this, old = caret_, made = caret.mode](const EditContext& context) {
        Caret restored = old;
        // If the mode has changed since this caret was set, the present mode is kept. Say the
        // caret was set in NoteInput and input has ended since: undoing brings back the old caret,
        // but with mode None.
        if (caret_.mode != made) restored.mode = caret_.mode;
        owner_.SetCaret(restored, context);
    });
    // Comes after the recording, which copies caret_ as the old state.
    caret_ = caret;
}
