/*
 * Gives a score one shared object, through which its script objects learn that the score is gone.
 * The table holds weak pointers, so it keeps none of these objects alive; an entry goes with
 * Forget or with the object's destructor.
 */
#include "scripting/script_score.h"

#include "interpreter/sk_interpreter.h"
#include "scripting/script_run.h"

#include <unordered_map>

namespace {

using ScoreTable = std::unordered_map<Score*, std::weak_ptr<ScriptScore>>;

ScoreTable& KnownScores() {
    static ScoreTable scores;
    return scores;
}

} // namespace

std::shared_ptr<ScriptScore> ScriptScore::Of(Score& score) {
    std::weak_ptr<ScriptScore>& known = KnownScores()[&score];
    std::shared_ptr<ScriptScore> shared = known.lock();
    // A new entry and an expired one both lock to null.
    if (!shared) known = shared = std::make_shared<ScriptScore>(score);
    return shared;
}

void ScriptScore::Forget(Score& score) {
    if (ScriptRun* const run = ScriptRun::GetCurrent()) run->Leave(score);
    const auto known = KnownScores().find(&score);
    if (known == KnownScores().end()) return;
    const std::shared_ptr<ScriptScore> shared = known->second.lock();
    KnownScores().erase(known);
    // With score_ null the destructor leaves the table alone, where the same address may by then
    // belong to another score.
    if (shared) shared->score_ = nullptr;
}

Score& ScriptScore::Require() const {
    if (!score_ || !ScriptRun::GetCurrent()) RaiseGone();
    return *score_;
}

void ScriptScore::RaiseGone() {
    skInterpreter::GetCurrent()->RaiseError(u"The object is no longer in an open score\n"_s);
}

ScriptScore::~ScriptScore() {
    if (score_) KnownScores().erase(score_);
}
