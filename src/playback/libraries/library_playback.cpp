#include "playback/libraries/library_playback.h"

#include "playback/libraries/gpo_playback_manager.h"
#include "playback/playback_preferences.h"
#include "playback/player/play_output.h"
#include "playback/render/stave_outputs.h"
#include "score/instruments/stave_channel.h"
#include "score/music.h"
#include "score/stave.h"
#include "sounds/midi_message.h"

LibraryPlayback::LibraryPlayback() {
    managers_.push_back(std::make_unique<GPOPlaybackManager>());
}

PlaybackOverlay LibraryPlayback::Prepare(const Music& music, const StaveOutputs& outputs,
                                         const PerformanceOrder& order) const {
    PlaybackOverlay overlay;
    if (!GetPlaybackPreferences().usesLibraryPlayback) return overlay;
    for (const auto& manager : managers_)
        manager->PreparePlayback(music, outputs, order, overlay);
    return overlay;
}

void LibraryPlayback::Finish(const Music& music, const StaveOutputs& outputs,
                             PlayOutput& output) const {
    constexpr int velocity = 1;
    for (int i = 0; i < music.GetNumStaves(); ++i) {
        const Stave& stave = music.GetStaveAt(i);
        const OutputAddress address = outputs.GetAddress(stave.GetChannel());
        const SoundRequest sound{address.channel, i, stave.GetChannel().GetMIDIPatch()};
        for (const auto& manager : managers_) {
            const auto key = manager->FindOrdinaryKey(stave, outputs);
            if (!key) continue;
            for (const int status : {kNoteOn, kNoteOff})
                output.SendEventToPort(PackMessage(status | address.channel, *key, velocity),
                                       address.port, sound);
        }
    }
}
