#pragma once

#include "platform/synth/synthesiser.h"
#include "playback/playback_preferences.h"

class Music;
class PerformanceOrder;
class ProgressCallback;
class String;

struct AudioExportOptions {
    platform::SynthesiserSettings synthesiser;
    PlaybackPreferences playback{};
    bool letsNotesFade = true;
};

// Writes a whole score into a sound file, as it is played. False when the progress was told to
// stop: then, and after an error, which throws, a file that was there is still the old one.
bool ExportAudio(const Music& music, const PerformanceOrder& order, const String& path,
                 const AudioExportOptions& options, ProgressCallback* progress = nullptr);
