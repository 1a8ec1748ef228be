#pragma once

#include "view/score_view_callback.h"

class OpenScore;
class Tool;
class VellomarCommandSet;
struct Caret;

// Follows the main window: its menu, toolbar and tool windows, and whatever plays or records. They
// join with AddObserver and leave before they go, but not while they are being told something. What
// views tell the main window is passed on to them.
class VellomarMainWindowCallback : public ScoreViewCallback {
public:
    // --- Scores and their views ---

    virtual void ScoreOpened(OpenScore&) {}
    virtual void ScoreClosed(OpenScore&) {}       // its views are gone
    virtual void ActiveViewChanged(ScoreView*) {} // null: no score is open
    virtual void ViewPartChanged(ScoreView&) {}
    virtual void FilmChanged() {} // a score has another one, or none

    // --- Playing, by the player ---

    // False forbids it; those behind are not asked any more.
    virtual bool MayStartPlayback(ScoreView&) { return true; }
    virtual void PlaybackStarted(ScoreView&) {}
    virtual void PlaybackDeviceStarted(ScoreView&) {} // now it can be heard
    virtual void PlaybackSpeedChanged(int /*percent*/) {}
    virtual void PlaybackFinished(ScoreView&) {}

    // What the scores can be heard on.
    virtual void OutputsChanged() {}

    // --- Recording, which plays too ---

    virtual void RecordingStarted(ScoreView&) {}
    virtual void RecordingFinished(ScoreView&) {}

    // --- The rest ---

    virtual void ToolWindowShown(int /*command*/, bool /*isShown*/) {}
    virtual void ToolChanged(const Tool&) {}
    virtual void CaretChanged(const Caret&) {}
    virtual void KeypadPageChanged(int /*page*/) {}
    // What the keypad and the properties window show: of the selection, or of what is typed next.
    virtual void PropertiesChanged() {}
    // Before a command runs, or a view goes: what was typed in a field goes into the score.
    virtual void FinishTyping() {}
    virtual void CommandSetChanged(const VellomarCommandSet&) {}

protected:
    ~VellomarMainWindowCallback() = default;
};
