/*
 * Passes the notifications of the main window on to a list of observers. The class has the same
 * callback interface as its observers, so the sender can treat the whole list as a single one.
 * Apart from MayStartPlayback, the overrides only hand their arguments to Tell, which calls the
 * same method on the observers through a member pointer. MayStartPlayback needs an answer as well,
 * so it goes through the list itself and joins the replies. A new notification needs an override
 * here, or the observers won't hear of it.
 */
#pragma once

#include "core/containers/listener_list.h"
#include "toolwindows/main_window_callback.h"

// Tells all who follow the main window, in the order in which they joined.
class MainWindowObservers : public VellomarMainWindowCallback {
    using Callback = VellomarMainWindowCallback;

public:
    void Add(Callback& observer) { observers_.Add(observer); }
    void Remove(Callback& observer) { observers_.Remove(observer); }

    void ScoreOpened(OpenScore& score) override { Tell(&Callback::ScoreOpened, score); }
    void ScoreClosed(OpenScore& score) override { Tell(&Callback::ScoreClosed, score); }
    void ActiveViewChanged(ScoreView* view) override { Tell(&Callback::ActiveViewChanged, view); }
    void ViewPartChanged(ScoreView& view) override { Tell(&Callback::ViewPartChanged, view); }
    void FilmChanged() override { Tell(&Callback::FilmChanged); }

    bool MayStartPlayback(ScoreView& view) override {
        // Playback may start only if nobody objects, and with no observers the answer is yes.
        // After the first no, && skips the call for the rest: with the answers yes, no, yes, the
        // third observer is never asked and the result is false. Observers therefore can't rely on
        // this call to learn that playback is about to begin.
        bool mayStart = true;
        observers_.TellAll(
            [&](Callback& each) { mayStart = mayStart && each.MayStartPlayback(view); });
        return mayStart;
    }
    void PlaybackStarted(ScoreView& view) override { Tell(&Callback::PlaybackStarted, view); }
    void PlaybackDeviceStarted(ScoreView& view) override {
        Tell(&Callback::PlaybackDeviceStarted, view);
    }
    void PlaybackSpeedChanged(int percent) override {
        Tell(&Callback::PlaybackSpeedChanged, percent);
    }
    void PlaybackFinished(ScoreView& view) override { Tell(&Callback::PlaybackFinished, view); }
    void OutputsChanged() override { Tell(&Callback::OutputsChanged); }
    void RecordingStarted(ScoreView& view) override { Tell(&Callback::RecordingStarted, view); }
    void RecordingFinished(ScoreView& view) override { Tell(&Callback::RecordingFinished, view); }

    void ToolWindowShown(int command, bool isShown) override {
        Tell(&Callback::ToolWindowShown, command, isShown);
    }
    void ToolChanged(const Tool& tool) override { Tell(&Callback::ToolChanged, tool); }
    void CaretChanged(const Caret& caret) override { Tell(&Callback::CaretChanged, caret); }
    void KeypadPageChanged(int page) override { Tell(&Callback::KeypadPageChanged, page); }
    void PropertiesChanged() override { Tell(&Callback::PropertiesChanged); }
    void FinishTyping() override { Tell(&Callback::FinishTyping); }
    void CommandSetChanged(const VellomarCommandSet& set) override {
        Tell(&Callback::CommandSetChanged, set);
    }

    void ViewChanged(ScoreView& view, const EditContext* edit) override {
        Tell(&Callback::ViewChanged, view, edit);
    }
    void TextEditStarted(ScoreView& view, ScoreViewText& text) override {
        Tell(&Callback::TextEditStarted, view, text);
    }
    void TextEditEnded(ScoreView& view, ScoreViewText& text) override {
        Tell(&Callback::TextEditEnded, view, text);
    }
    void TextFormatChanged(ScoreView& view, ScoreViewText& text) override {
        Tell(&Callback::TextFormatChanged, view, text);
    }
    void ViewModeChanged(ScoreView& view, int mode) override {
        Tell(&Callback::ViewModeChanged, view, mode);
    }

private:
    // The arguments are deliberately passed on as plain names, without std::forward: the same ones
    // go to several observers, and the first must not be able to move from what the next still
    // needs. The member pointer still calls virtually, so each observer's own override runs.
    template <typename Operation, typename... Arguments>
    void Tell(Operation operation, Arguments&&... arguments) const {
        observers_.TellAll([&](Callback& each) { (each.*operation)(arguments...); });
    }

    ListenerList<Callback> observers_;
};
