#pragma once

#include <memory>

class Score;

// What the script objects of one score share. They can outlive the score, in variables of plug-ins:
// whoever deletes a score calls Forget first, and they know that it is gone.
class ScriptScore {
public:
    static std::shared_ptr<ScriptScore> Of(Score& score);
    static void Forget(Score& score);

    explicit ScriptScore(Score& score) : score_(&score) {}
    ~ScriptScore();

    Score* GetScore() const { return score_; } // null when it is gone
    // Ends the run that asks for a score that is gone.
    Score& Require() const;
    [[noreturn]] static void RaiseGone();

private:
    Score* score_;
};
