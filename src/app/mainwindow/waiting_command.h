#pragma once

#include "commands/command.h"
#include "gui/application/message_poster.h"
#include "toolwindows/main_window_callback.h"

class ScoreViewOwner;

// Saving and exporting would disturb samples that play: such a command waits until the music has
// ended. A later one takes its place.
class WaitingCommand : public VellomarMainWindowCallback, private PostReceiver {
public:
    explicit WaitingCommand(ScoreViewOwner& owner) : owner_(owner) {}
    ~WaitingCommand() override;

    bool Defers(int command); // true: it is run later
    void PlaybackFinished(ScoreView&) override;

private:
    void OnPost(int command, void*, intptr_t) override;

    ScoreViewOwner& owner_;
    int command_ = Command::None;
};
