/*
 * Lets the ordinary player perform the score into an output that renders to a file, block by
 * block, until no block is waiting or the progress asks to stop.
 */
#include "midi/export/audio_export.h"

#include "core/progress_callback.h"
#include "midi/export/audio_file_output.h"
#include "playback/player/midi_play.h"
#include "score/music.h"
#include "score/playback/playback_data.h"

bool ExportAudio(const Music& music, const PerformanceOrder& order, const String& path,
                 const AudioExportOptions& options, ProgressCallback* progress) {
    AudioFileOutput output(path, options.synthesiser);
    MIDIPlay player(options.playback);
    player.SetOutput(output);
    player.AttachScore(&music);
    player.Play(order, {}, music.GetPlaybackData().options.GetPlaybackTempoPercent());

    if (progress) progress->SetRange(0, order.GetCount());
    // Stopping returns before Finish, so the new file is not completed.
    for (int bar = 1; output.RenderBlock(player); ++bar)
        if (progress && !progress->SetPosition(bar)) return false;
    output.Finish(options.letsNotesFade);
    return true;
}
