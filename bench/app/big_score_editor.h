/*
 * Builds one complete editor inside the benchmark process and handles its messages by hand, so
 * that a benchmark decides when waiting work is done and whether it is timed. GetBigScoreEditor
 * makes the editor at its first call, and later calls share that window, its score and its
 * selection. A benchmark first sets the tool windows through it, then selects a note if it needs
 * one, and lets HandleMessages run until things have settled.
 */
#pragma once

#include "app/application/installation.h"
#include "app/application/vellomar_application.h"
#include "app/mainwindow/vellomar_main_window.h"
#include "commands/command.h"
#include "gui/application/gui_framework.h"
#include "platform/messages.h"
#include "platform/window.h"
#include "score/selection/music_selection_list.h"
#include "score/undo/edit_history.h"
#include "support/big_score.h"
#include "view/score_view.h"

#include <algorithm>
#include <chrono>

using Clock = std::chrono::steady_clock;

inline double MillisecondsSince(Clock::time_point start) {
    return std::chrono::duration<double, std::milli>(Clock::now() - start).count();
}

// The editor without its message loop, with the big score.
class BigScoreEditor {
public:
    // The score is added last, because View() needs a current view and the window needs the
    // framework and resources before it.
    BigScoreEditor() {
        StartGuiFramework();
        application_.SetProgramFolder(DiskFolder::GetProgramFolder());
        Installation::LoadResourceLibrary();
        window_ = std::make_unique<VellomarMainWindow>();
        window_->Start();
        window_->AddNewScore(big_score::Make());
    }

    VellomarMainWindow& Window() { return *window_; }
    ScoreView& View() { return *window_->GetCurrentView(); }

    void ShowWindows(bool isShown) {
        constexpr int kWindows[] = {Command::Keypad,   Command::Properties, Command::Navigator,
                                    Command::Playback, Command::Mixer,      Command::Parts,
                                    Command::Video};
        // A window already in the wanted state gets no command.
        for (const int command : kWindows)
            if (window_->CarriesOut(command) && window_->IsToolWindowShown(command) != isShown)
                window_->ExecuteCommand(command, 0);
        HandleMessages(1000);
    }
    // Answers how long a key would have had to wait, at most.
    double HandleMessages(double milliseconds) {
        double longest = 0;
        const auto start = Clock::now();
        // The time is checked between messages only, so a slow message can overrun it. An empty
        // queue is asked again until the time is up.
        while (MillisecondsSince(start) < milliseconds) {
            MSG message;
            const auto before = Clock::now();
            if (!PeekMessage(&message, nullptr, 0, 0, PM_REMOVE)) continue;
            TranslateMessage(&message);
            DispatchMessage(&message);
            // Dispatches of 3, 40 and 5 ms answer 40, not 48.
            longest = std::max(longest, MillisecondsSince(before));
        }
        return longest;
    }

private:
    VellomarApplication application_;
    // Declared after the application, so it is destroyed before it.
    std::unique_ptr<VellomarMainWindow> window_;
};

inline BigScoreEditor& GetBigScoreEditor(bool hasToolWindows) {
    static BigScoreEditor& editor = *new BigScoreEditor; // the windows stay until the program ends
    editor.ShowWindows(hasToolWindows);
    return editor;
}

// Stave 0 must have a NoteRest in this bar, since the found item is used without a check.
inline void SelectFirstNote(ScoreView& view, int barIndex) {
    Music& music = view.GetMusic();
    Stave& stave = music.GetStaveAt(0);
    Bar& bar = *stave.GetBarAt(barIndex);
    const auto note = std::find_if(bar.Items().begin(), bar.Items().end(), [](const Item* item) {
        return item->TypeId() == TypeCode::NoteRest;
    });
    const ScopedEdit edit(music, u"Select");
    music.GetSelectionList().SelectItem(stave, bar, **note, 0, edit);
}
