/*
 * Provides a device with a single library sound and turns what a score plays on it into short
 * strings. LibraryOutputs goes into Play, and the events that come back go to KeysOf or
 * ControllersOf.
 */
#pragma once

#include "playback/libraries/library_playback.h"
#include "playback/playback_preferences.h"
#include "playback/played_score.h"
#include "sounds/midi_device_type.h"

#include <gtest/gtest.h>

#include <string>

// A device with one sound of a library.
class LibraryOutputs : public StaveOutputs {
public:
    LibraryOutputs(SoundLibrary library, KeySwitchType keys, VolumeType volume)
        : type_(u"Library") {
        // Library and types are set before anything is played; the patch then belongs to type_.
        type_.library = library;
        auto sound = std::make_unique<MIDINamedPatch>(MIDIPatch{}, u"Sound");
        sound->keySwitchType = keys;
        sound->volumeType = volume;
        type_.EditPatches().push_back(std::move(sound));
    }
    const MIDIDeviceType* GetDeviceType(const StaveChannel&) const override { return &type_; }

private:
    MIDIDeviceType type_;
};

inline std::vector<MIDIEvent> Play(const PlayedScore& score, const StaveOutputs& outputs,
                                   int firstPlayed = 1) {
    const PerformanceOrder order(score.music, true);
    const PlaybackPreferences preferences;
    const LibraryPlayback libraries(preferences);
    // The renderer gets a plain pointer to this, so it has to live until the last bar is rendered.
    const auto prepared = libraries.Prepare(score.music, outputs, order);
    TracedBars traces(score.music);
    traces.Update();
    MIDIRenderer renderer(score.music, outputs, MIDIRenderer::Purpose::Playing);
    renderer.SetLibraries(prepared.get());
    renderer.BeginRender(order.Entries());
    for (renderer.PrepareStart(firstPlayed, kBarStart, traces); !renderer.IsAtEnd();
         renderer.AdvanceEntry())
        renderer.AdvanceTime(renderer.RenderBar());
    // GetPending gives a reference into the local renderer; moving takes the events out without a
    // copy.
    return std::move(renderer.GetPending());
}

// "0:key2 0:60 256:key0": keys below the lowest note of the tests are switches.
inline std::string KeysOf(const std::vector<MIDIEvent>& events) {
    constexpr int lowestNote = 36;
    std::string text;
    for (const PlayedNote& note : NotesOf(events)) {
        // A key that is not let go has no end after its start. It is reported here, and the text
        // is still completed.
        EXPECT_GT(note.end, note.start) << "key " << note.key << " hangs";
        text += (text.empty() ? "" : " ") + std::to_string(note.start) +
                (note.key < lowestNote ? ":key" : ":") + std::to_string(note.key);
    }
    return text;
}

// "0:86": what a controller is set to, and when.
inline std::string ControllersOf(const std::vector<MIDIEvent>& events, int controller) {
    std::string text;
    for (const MIDIEvent& event : events)
        if (event.kind == EventKind::Channel && (event.message & 0xf0) == kControlChange &&
            static_cast<int>(event.message >> 8 & 0xff) == controller)
            text += (text.empty() ? "" : " ") + std::to_string(event.time) + ":" +
                    std::to_string(event.message >> 16 & 0xff);
    return text;
}
