#pragma once

#include "score/options/playing_options.h"
#include "score/playback/midi_connection.h"
#include "score/playback/music_keyword.h"
#include "score/playback/sampler_sounds.h"
#include "score/playback/video_settings.h"

// What a score keeps for its playback.
struct PlaybackData {
    MIDIConnectionList connections;
    PlayingOptions options;
    KeywordList systemKeywords; // words in system text
    KeywordList staveKeywords;
    SamplerCustomSounds samplerSounds;
    VideoSettings video;
};
