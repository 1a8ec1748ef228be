#include "score/undo/edit_history.h"

#include "score/bars/changed_bars.h"
#include "score/instruments/instrument_list.h"
#include "score/instruments/name_margins.h"
#include "score/music.h"
#include "score/undo/action.h"

namespace {

// Styles and options may show anywhere.
void NoteWideChanges(const EditContext& edit) {
    ChangedBars& changes = edit.Changes();
    const bool isWide =
        changes.HouseStyleChanged() || changes.TextStylesChanged() || changes.OptionsChanged();
    if (isWide && edit.GetActionCount() > 0) changes.RedrawAllStaves();
}

} // namespace

EditContext EditHistory::Begin(const String& name, int32_t part) {
    if (!IsEditing()) {
        open_ = std::make_unique<Transaction>(name);
        KnowNames(music_);
    }
    ++openEdits_;
    ++changeCount_;
    return EditContext(part, open_.get());
}

bool EditHistory::End(EditContext& edit) {
    if (!IsEditing() || edit.GetTransaction() != open_.get()) return false;
    if (isTakenBack_) {
        // Nobody is told of music that may be half done.
        if (--openEdits_ > 0) return false;
        isTakenBack_ = false;
        UndoStep(std::move(open_), false);
        return false;
    }
    music_.UpdatePartPositions(edit);
    FollowNames(edit);
    edit.Changes().SetModifiesScore(open_->IsSignificant());
    const bool hasRecords = open_->GetCount() > 0;
    NoteWideChanges(edit);
    if (--openEdits_ > 0) {
        Finish(edit);
        return hasRecords;
    }

    std::unique_ptr<Transaction> step = std::move(open_);
    if (!hasRecords) {
        Finish(edit);
        return false;
    }
    if (!step->IsSignificant() && redo_.GetCount() > 0) {
        KeepSelecting(std::move(step), edit);
    } else {
        ClearRedo();
        Keep(std::move(step), edit);
    }
    return true;
}

// In spaces, names have other widths beside staves of another size, but the same margins.
void EditHistory::FollowNames(const EditContext& edit) {
    const ChangedBars& changes = edit.Changes();
    if (changes.StaveSizeChanged())
        music_.GetInstruments().KnownNames().reset();
    else if (changes.InstrumentsChanged() || changes.HouseStyleChanged())
        MoveNameMargins(music_, edit);
}

void EditHistory::Abandon(EditContext& edit) {
    if (openEdits_ == 1 && edit.GetTransaction() == open_.get()) TakeBackEdit();
    End(edit);
}

// The step still owns what the edit removed until the observers have been told.
void EditHistory::Keep(std::unique_ptr<Transaction> step, const EditContext& edit) {
    if (step->GetCount() <= maxActions_) {
        undo_.Push(std::move(step), maxActions_);
        return Finish(edit);
    }
    Finish(edit); // the question stands over the score as it would be
    if (!MayForget(step->GetName())) return UndoStep(std::move(step));
    Clear();
    Finish(edit);
}

bool EditHistory::MayForget(const String& step) const {
    return !mayForget_ || maxActions_ == 0 || mayForget_(step);
}

void EditHistory::ForgetOpenStep() {
    open_->Forget();
    Clear();
}

// Answers what redoes the step. The context remembers the changes of the steps before, too.
std::unique_ptr<Transaction> EditHistory::Reverse(Transaction& step, EditContext& context) {
    auto opposite = std::make_unique<Transaction>(step.GetName());
    const EditContext reversing(kFullScore, opposite.get());
    reversing.Changes() = context.Changes();
    PlayBack(step, reversing);
    context = reversing;
    return opposite;
}

void EditHistory::PlayBack(Transaction& step, const EditContext& edit) {
    edit.Changes().ClearRestoreSelection();
    step.Undo(edit);
    music_.GetInstruments().KnownNames().reset();
    NoteWideChanges(edit);
}

void EditHistory::UndoStep(std::unique_ptr<Transaction> step, bool mayBeRedone) {
    EditContext context;
    std::unique_ptr<Transaction> opposite = Reverse(*step, context);
    if (mayBeRedone)
        redo_.Push(std::move(opposite));
    else
        context.Changes().SetModifiesScore(false);
    Finish(context);
}

void EditHistory::KeepSelecting(std::unique_ptr<Transaction> step, const EditContext& edit) {
    undo_.Push(std::move(step), maxActions_);
    ++selectedSinceUndo_;
    if (undo_.GetCount() < selectedSinceUndo_) ClearRedo(); // the way back to it is lost
    Finish(edit);
}

void EditHistory::ClearRedo() {
    redo_.Clear();
    selectedSinceUndo_ = 0;
}

// Answers the newest step, which isn't redone: it stands beside what can be.
std::unique_ptr<Transaction> EditHistory::TakeBackSelecting(EditContext& context) {
    std::unique_ptr<Transaction> step = undo_.PopNewest();
    --selectedSinceUndo_;
    Reverse(*step, context);
    return step;
}

// The steps still own what they brought back or took away until the observers have been told.
void EditHistory::Undo(int steps) {
    if (IsEditing() || undo_.GetCount() == 0) return;
    std::vector<std::unique_ptr<Transaction>> undone;
    EditContext context;
    for (; steps > 0 && undo_.GetCount() > 0; --steps) {
        if (selectedSinceUndo_ > 0) {
            undone.push_back(TakeBackSelecting(context));
            continue;
        }
        undone.push_back(undo_.PopNewest());
        redo_.Push(Reverse(*undone.back(), context));
    }
    Finish(context);
}

void EditHistory::Redo(int steps) {
    if (IsEditing() || redo_.GetCount() == 0) return;
    std::vector<std::unique_ptr<Transaction>> redone;
    EditContext context;
    while (selectedSinceUndo_ > 0)
        redone.push_back(TakeBackSelecting(context));
    for (; steps > 1 && redo_.GetCount() > 1; --steps) {
        redone.push_back(redo_.PopNewest());
        undo_.Push(Reverse(*redone.back(), context), maxActions_);
    }
    redone.push_back(redo_.PopNewest());
    Keep(Reverse(*redone.back(), context), context);
}

void EditHistory::Finish(const EditContext& edit) {
    music_.RecomputeBarStarts(); // bars may have other lengths again
    ++changeCount_;
    music_.NotifyChanges(edit);
}

void EditHistory::Clear() {
    undo_.Clear();
    ClearRedo();
    ++changeCount_;
}

void EditHistory::SetMaxActions(uint32_t count) {
    maxActions_ = count;
    Clear();
}

ScopedEdit::ScopedEdit(Music& music, const String& name, int32_t part)
    : EditContext(music.GetHistory().Begin(name, part)), music_(music) {}

ScopedEdit::~ScopedEdit() {
    music_.GetHistory().End(*this);
}

void ScopedEdit::Abandon() {
    music_.GetHistory().Abandon(*this);
}
