/*
 * Collects the changes of a script run into one open undo step for each score. ScriptRun makes a
 * ScriptEdit when a score is first changed and keeps it until the step or the run ends. Inside the
 * step a shorter edit is ended and begun anew at each Notify, which is how views hear of changes
 * while undo still sees one step. ScriptPause lets frozen scores redraw for as long as it lives.
 */
#include "scripting/script_run.h"

#include "document/score.h"
#include "score/bars/changed_bars.h"
#include "score/music.h"
#include "score/undo/edit_history.h"
#include "score/undo/transaction.h"

#include <algorithm>
#include <optional>

// What a run does to one score. An edit inside the step ends whenever the views are to know.
class ScriptEdit {
public:
    // The step has to begin before the edit inside it, which the order of the members ensures.
    ScriptEdit(Score& score, const String& name, int32_t part)
        : score_(score), name_(name), part_(part), history_(score.GetMusic().GetHistory()),
          step_(history_.Begin(name, part)), edit_(history_.Begin(name, part)),
          wasModified_(score.IsModified()) {}

    ~ScriptEdit() {
        SetRedraw(true); // first: all are to hear of the edit
        history_.End(*edit_);
        isTakenBack_ ? history_.Abandon(step_) : static_cast<void>(history_.End(step_));
        // Taking back also restores the modified mark. The history is cleared only when the
        // changes stay.
        if (isTakenBack_)
            score_.SetModified(wasModified_);
        else if (forgetsHistory_ || isUnrecorded_)
            history_.Clear();
    }

    const EditContext& Get() const { return *edit_; }
    void ForgetHistory() { forgetsHistory_ = true; }
    // Tells of changes that can still be taken back, so it is false once the records are
    // forgotten, even if the music has changed.
    bool HasChanges() const {
        return !isUnrecorded_ && !isTakenBack_ && step_.GetTransaction()->GetCount() > 0;
    }
    // Without records there is nothing to return to, so the request then has no effect.
    void TakeBack() { isTakenBack_ = !isUnrecorded_; }
    bool IsTooLarge() const { return history_.IsOpenStepTooLarge(); }
    // False when its user wants to keep what can be undone.
    bool ForgetRecords() {
        // Once records are forgotten the question isn't put again; later calls just drop what has
        // gathered since.
        if (!isUnrecorded_ && !history_.MayForget(name_)) return false;
        isUnrecorded_ = true;
        history_.ForgetOpenStep();
        return true;
    }
    bool IsRedrawing() const { return isRedrawing_; }

    // Ending the edit sends out its changes, and the new one takes its place at once, so Get()
    // always has an edit to give.
    void Notify() {
        hasUnheardChanges_ = hasUnheardChanges_ || !isRedrawing_;
        history_.End(*edit_);
        edit_.emplace(history_.Begin(name_, part_));
    }

    // A repeated call does nothing, which keeps each TakeHold matched by one ReleaseHold. When
    // turned on, layout and listeners are back before the catching up is marked in the open edit.
    void SetRedraw(bool on) {
        if (on == isRedrawing_) return;
        isRedrawing_ = on;
        score_.GetScoreOptions().SuspendLayout(!on);
        if (!on) return score_.TakeHold(score_.GetNullListener());
        score_.ReleaseHold(score_.GetNullListener());
        if (!hasUnheardChanges_) return;
        // Those who only follow the music (playing times, for one) were told nothing meanwhile.
        edit_->Changes().RedrawAllStaves();
        edit_->Changes().SetPlaybackChanged();
        hasUnheardChanges_ = false;
    }

private:
    Score& score_;
    const String name_;
    const int32_t part_;
    EditHistory& history_;
    EditContext step_;
    std::optional<EditContext> edit_;
    const bool wasModified_;
    bool forgetsHistory_ = false;
    bool isUnrecorded_ = false; // since the step became too large
    bool isTakenBack_ = false;
    bool isRedrawing_ = true;
    bool hasUnheardChanges_ = false; // made known while redrawing was off
};

ScriptRun* ScriptRun::current_ = nullptr;

ScriptRun::ScriptRun(const String& name, bool keepsFingering)
    : outer_(current_), name_(name), keepsFingering_(keepsFingering) {
    // Only the outermost run becomes current, so changes made by a script within a script join the
    // steps of the outer one.
    if (!outer_) current_ = this;
}

ScriptRun::~ScriptRun() {
    if (outer_) return;
    edits_.clear();
    current_ = nullptr;
}

PartSelection ScriptRun::GetPart(Score& score) const {
    const auto part = parts_.find(&score);
    return PartSelection(part == parts_.end() ? kFullScore : part->second);
}

ScriptEdit& ScriptRun::OpenEdit(Score& score) {
    // The part is read when the edit is made and stays with it until the step ends.
    std::unique_ptr<ScriptEdit>& edit = edits_[&score];
    if (!edit) edit = std::make_unique<ScriptEdit>(score, name_, GetPart(score).part);
    return *edit;
}

const EditContext& ScriptRun::GetEdit(Score& score) {
    return OpenEdit(score).Get();
}

void ScriptRun::ForgetHistory(Score& score) {
    OpenEdit(score).ForgetHistory();
}

void ScriptRun::SetRedraw(Score& score, bool on) {
    OpenEdit(score).SetRedraw(on);
    // SetRedraw only marks what to catch up on; this sends it out.
    if (on) Notify(score);
}

bool ScriptRun::HasChanges() const {
    return std::ranges::any_of(edits_, [](const auto& edit) { return edit.second->HasChanges(); });
}

void ScriptRun::TakeBack() {
    for (const auto& [score, edit] : edits_)
        edit->TakeBack();
}

bool ScriptRun::MayGoOn() {
    const auto isTooLarge = [](const auto& edit) { return edit.second->IsTooLarge(); };
    if (std::ranges::none_of(edits_, isTooLarge)) return true;
    const ScriptPause pause;
    for (const auto& [score, edit] : edits_) {
        // Steps of bearable size are passed by. A single refusal takes back the edits of all
        // scores, except those whose records are already forgotten.
        if (!edit->IsTooLarge() || edit->ForgetRecords()) continue;
        TakeBack();
        return false;
    }
    return true;
}

void ScriptRun::Notify(Score& score) {
    const auto edit = edits_.find(&score);
    if (edit != edits_.end()) edit->second->Notify();
}

void ScriptRun::EndStep(Score& score) {
    const auto edit = edits_.find(&score);
    if (edit == edits_.end()) return;
    const bool isRedrawing = edit->second->IsRedrawing();
    edits_.erase(edit);
    // Erasing the edit ended its hold, so a new one is opened at once to keep the score frozen.
    if (!isRedrawing) SetRedraw(score, false);
}

void ScriptRun::Leave(Score& score) {
    edits_.erase(&score);
    parts_.erase(&score);
}

ScriptPause::ScriptPause() {
    const ScriptRun* const run = ScriptRun::GetCurrent();
    if (!run) return;
    for (const auto& [score, edit] : run->edits_) {
        // Noted before redrawing is turned on, as the destructor has to freeze just these scores
        // again.
        if (!edit->IsRedrawing()) frozen_.push_back(score);
        edit->SetRedraw(true);
        edit->Notify();
    }
}

ScriptPause::~ScriptPause() {
    ScriptRun* const run = ScriptRun::GetCurrent();
    // The score may have left the run during the pause; SetRedraw would then open a new edit for
    // it.
    for (Score* const score : frozen_)
        if (run && run->edits_.contains(score)) run->SetRedraw(*score, false);
}
