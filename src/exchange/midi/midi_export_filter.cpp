#include "exchange/midi/midi_export_filter.h"

#include "core/resources/res_id.h"
#include "document/open_score.h"
#include "document/score_data_cache.h"
#include "exchange/midi/midi_file_writer.h"
#include "playback/playback_preferences.h"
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
    std::vector<MIDIFileWriter::Marker> markers;
    for (const HitPointInfo& point : score.GetMusic().GetPlaybackData().video.GetHitPoints())
        markers.push_back({score.GetScoreDataCache()->ScorePositionOfTime(point.Time), point.Name});
    writer.SetMarkers(std::move(markers));
    writer.Write(request.file);
    return true;
}
