/*
 * Holds back one command while the music uses samples: Defers stores it, PlaybackFinished posts
 * it, and OnPost hands it to the owner once the message arrives.
 */
#include "app/mainwindow/waiting_command.h"

#include "app/application/vellomar_application.h"
#include "commands/command_table.h"
#include "midi/sampler/sampler_manager.h"
#include "view/score_view.h"
#include "view/score_view_owner.h"

#include <utility>

WaitingCommand::~WaitingCommand() {
    // A posted command may still be under way and must not reach a receiver that is gone.
    VellomarApplication::Get().GetPoster().Forget(this);
}

bool WaitingCommand::Defers(int command) {
    const ScoreView* const played = owner_.IsPlaybackActive() ? owner_.GetPlayedView() : nullptr;
    if (!played || !CommandTable::Get().At(command).waitsForSamples ||
        !SamplerManager::IsUsedBy(played->GetMusic()))
        return false;
    command_ = command;
    return true;
}

// The player has still to tell others of its end.
void WaitingCommand::PlaybackFinished(ScoreView&) {
    // Emptied before posting, so another end of playback does not run it twice.
    const int command = std::exchange(command_, Command::None);
    if (command != Command::None) VellomarApplication::Get().GetPoster().Post(this, command);
}

void WaitingCommand::OnPost(int command, void*, intptr_t) {
    owner_.ExecuteCommand(command, 0);
}
