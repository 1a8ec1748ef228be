#pragma once

#include "core/text/text.h"
#include "score/edit_context.h"

#include <map>
#include <memory>
#include <set>
#include <vector>

class Score;
class ScriptEdit;

// One run of a script, from its start until it ends, whatever ends it. All that it changes in a
// score is one step that can be undone, named after the run; the views hear of it once, at the end.
// A run inside another one belongs to that one.
class ScriptRun {
public:
    // Bars that are rewritten go by the preference of what they remember of their strings.
    explicit ScriptRun(const String& name, bool keepsFingering = true);
    ~ScriptRun();
    ScriptRun(const ScriptRun&) = delete;
    ScriptRun& operator=(const ScriptRun&) = delete;

    static ScriptRun* GetCurrent() { return current_; }

    // Scripts see scores as this part shows them: the full score, unless the run is told another
    // one before it touches the score.
    void SetPart(Score& score, int32_t part) { parts_.try_emplace(&score, part); }
    PartSelection GetPart(Score& score) const;
    bool KeepsFingering() const { return keepsFingering_; }

    const EditContext& GetEdit(Score& score);
    // Some changes cannot be undone: then nothing can that was done before them.
    void ForgetHistory(Score& score);
    void SetRedraw(Score& score, bool on);
    bool HasChanges() const; // that can be taken back
    // A run that never ends would fill the memory with what undoes it. Once that is more than the
    // history keeps, the user is asked, and either all of it goes or the run, which is taken back:
    // then the answer is false.
    bool MayGoOn();
    // As the run ends, all scores are as they were before it, with their history.
    void TakeBack();
    // Brings layout and views up to date with what was changed so far.
    void Notify(Score& score);
    // What was done so far becomes a step of its own: the score is about to be saved, and then has
    // nothing that waits to be told.
    void EndStep(Score& score);
    // Those that were told once are not told again.
    bool IsFirstMistake(const String& mistake) { return mistakes_.insert(mistake).second; }
    // The score is about to be closed.
    void Leave(Score& score);

private:
    friend class ScriptPause;
    ScriptEdit& OpenEdit(Score& score);

    static ScriptRun* current_;

    ScriptRun* const outer_;
    const String name_;
    const bool keepsFingering_;
    std::map<Score*, int32_t> parts_;
    std::map<Score*, std::unique_ptr<ScriptEdit>> edits_;
    std::set<String> mistakes_;
};

// While the run asks the user something, views show what it has changed so far, even when it has
// switched redrawing off. Without a run nothing happens.
class ScriptPause {
public:
    ScriptPause();
    ~ScriptPause();
    ScriptPause(const ScriptPause&) = delete;
    ScriptPause& operator=(const ScriptPause&) = delete;

private:
    std::vector<Score*> frozen_; // that stand still again afterwards
};
