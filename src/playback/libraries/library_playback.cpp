/*
 * Owns the managers of the sample libraries and asks them in turn about the staves of a score.
 * Prepare gathers what is needed before playing, and Finish sends the keys that bring instruments
 * back to ordinary playing. NeedsVolume and SendVolume work without the managers: they look at the
 * device type of a stave's channel and use the modulation wheel where the sound is ruled by it.
 */
#include "playback/libraries/library_playback.h"

#include "playback/libraries/gpo_playback_manager.h"
#include "playback/libraries/tvq_playback_manager.h"
#include "playback/playback_preferences.h"
#include "playback/player/play_output.h"
#include "playback/render/stave_outputs.h"
#include "score/instruments/stave_channel.h"
#include "score/music.h"
#include "score/staves/stave.h"
#include "sounds/midi_message.h"

#include <algorithm>

LibraryPlayback::LibraryPlayback(const PlaybackPreferences& preferences)
    : preferences_(preferences) {
    // The manager is given the settings inside the preferences, not a copy made here, so the
    // preferences must stay where they are.
    managers_.push_back(std::make_unique<GPOPlaybackManager>(preferences.gpo));
    managers_.push_back(std::make_unique<TVQPlaybackManager>());
}

std::unique_ptr<PreparedLibraries> LibraryPlayback::Prepare(const Music& music,
                                                            const StaveOutputs& outputs,
                                                            const PerformanceOrder& order) const {
    if (!preferences_.usesLibraryPlayback) return nullptr;
    const auto usesAny = [&](const auto& stave) {
        return std::any_of(managers_.begin(), managers_.end(), [&](const auto& manager) {
            return manager->UsesLibrary(*stave, outputs);
        });
    };
    // One stave that uses a library is enough to prepare for the whole score.
    if (std::none_of(music.Staves().begin(), music.Staves().end(), usesAny)) return nullptr;
    return std::make_unique<PreparedLibraries>(managers_, music, outputs, order);
}

void LibraryPlayback::Finish(const Music& music, const StaveOutputs& outputs,
                             PlayOutput& output) const {
    // As soft as a note can be: in MIDI, a note on with velocity 0 would count as a note off.
    constexpr int velocity = 1;
    for (int i = 0; i < music.GetNumStaves(); ++i) {
        const Stave& stave = music.GetStaveAt(i);
        const OutputAddress address = outputs.GetAddress(stave.GetChannel());
        const SoundRequest sound{address.channel, i, stave.GetChannel().GetMIDIPatch()};
        for (const auto& manager : managers_) {
            const auto key = manager->FindOrdinaryKey(stave, outputs);
            // A manager without an ordinary key for this stave has nothing to reset there.
            if (!key) continue;
            // The key is released at once, so that it does not stay held after playback.
            for (const int status : {kNoteOn, kNoteOff})
                output.SendEventToPort(PackMessage(status | address.channel, *key, velocity),
                                       address.port, sound);
        }
    }
}

bool LibraryPlayback::NeedsVolume(const Stave& stave, const SoundRequest& sound,
                                  const StaveOutputs& outputs) {
    const MIDIDeviceType* const type = outputs.GetDeviceType(stave.GetChannel());
    if (!type || type->library == SoundLibrary::None) return false;
    // Goes by the patch and channel of the request, so one stave may need the wheel for one sound
    // and not for another.
    const MIDINamedPatch* const named = type->FindNamedPatch(sound.patch, sound.channel);
    return named && (named->volumeType == VolumeType::ModWheel ||
                     named->volumeType == VolumeType::ModWheelExceptPizz);
}

void LibraryPlayback::SendVolume(const Stave& stave, const SoundRequest& sound, int volume,
                                 const StaveOutputs& outputs, PlayOutput& output) {
    // Callers need not ask first; for other sounds this sends nothing.
    if (!NeedsVolume(stave, sound, outputs)) return;
    output.SendEventToPort(
        PackMessage(kControlChange | sound.channel, kModulationController, volume),
        outputs.GetAddress(stave.GetChannel()).port, sound);
}
