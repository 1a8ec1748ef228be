#include "exchange/midi/midi_export_filter.h"

#include "core/resources/res_id.h"
#include "document/open_score.h"
#include "document/score_data_cache.h"
#include "exchange/midi/midi_file_writer.h"
#include "playback/playback_preferences.h"
#include "score/bars/bar_position.h"
#include "score/music.h"
#include "score/playback/playback_data.h"
#include "texts/document.h"
#include "texts/midi_files.h"

String MIDIExportFilter::GetExtension() const {
    return ResId(Texts::MIDIExtension);
}

String MIDIExportFilter::GetFileType() const {
    return ResId(Texts::MIDIFileCode);
}

void MIDIExportFilter::GetFileTypes(FileDialogTypeList& types) const {
    types.push_back(
        {ResId(Texts::MIDIFiles).GetString(), {GetExtension()}, {GetFileType()}, 1, false});
}

bool MIDIExportFilter::Export(const OpenScore& score, const ExportRequest& request) {
    MIDIFileWriter writer(score.GetMusic(), GetPlaybackPreferences().exportResolution);
    const VideoSettings& video = score.GetMusic().GetPlaybackData().video;
    ScoreDataCache& times = *score.GetScoreDataCache();
    std::vector<MIDIFileWriter::Marker> markers;
    for (const HitPointInfo& point : video.GetHitPoints())
        markers.push_back({times.FindPlaceOfHit(point.Time), point.Name});
    writer.SetMarkers(std::move(markers));
    writer.SetStartTime(video.GetScoreStartTime(),
                        times.TimeOfTicks(kQuarterNote) - times.TimeOfTicks(0));
    writer.Write(request.file);
    return true;
}
