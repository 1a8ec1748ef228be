#include "app/mainwindow/waiting_command.h"

#include "app/application/vellomar_application.h"
#include "app/mainwindow/vellomar_main_window.h"
#include "midi/sampler/sampler_manager.h"
#include "view/score_view.h"

#include <algorithm>
#include <iterator>
#include <utility>

static constexpr int kDisturbing[] = {Command::Save,           Command::SaveAs,
                                      Command::ExportGraphics, Command::ExportAudio,
                                      Command::SaveAll,        Command::SaveAsManuscriptPaper,
                                      Command::SaveWorksheet};

WaitingCommand::~WaitingCommand() {
    VellomarApplication::Get().GetPoster().Forget(this);
}

bool WaitingCommand::Defers(int command) {
    const ScoreView* const played = window_.IsPlaybackActive() ? window_.GetPlayedView() : nullptr;
    const bool isDisturbing =
        std::find(std::begin(kDisturbing), std::end(kDisturbing), command) != std::end(kDisturbing);
    if (!played || !isDisturbing || !SamplerManager::IsUsedBy(played->GetMusic())) return false;
    command_ = command;
    return true;
}

// The player has still to tell others of its end.
void WaitingCommand::PlaybackFinished(ScoreView&) {
    const int command = std::exchange(command_, Command::None);
    if (command != Command::None) VellomarApplication::Get().GetPoster().Post(this, command);
}

void WaitingCommand::OnPost(int command, void*, intptr_t) {
    window_.ExecuteCommand(command, 0);
}
