#include "exchange/midi/midi_export_filter.h"

#include "core/res_id.h"
#include "core/resource_number.h"
#include "document/open_score.h"
#include "document/score_data_cache.h"
#include "exchange/midi/midi_file_writer.h"
#include "score/music.h"
#include "score/playback/playback_data.h"

String MIDIExportFilter::GetExtension() const {
    return ResId(6006_text);
}

String MIDIExportFilter::GetFileType() const {
    return ResId(6007_text);
}

void MIDIExportFilter::GetFileTypes(FileDialogTypeList& types) const {
    types.push_back({ResId(6005_text).GetString(), {GetExtension()}, {GetFileType()}, 1, false});
}

bool MIDIExportFilter::Export(const OpenScore& score, const ExportRequest& request) {
    MIDIFileWriter writer(score.GetMusic(), resolution);
    std::vector<MIDIFileWriter::Marker> markers;
    for (const HitPointInfo& point : score.GetMusic().GetPlaybackData().video.GetHitPoints())
        markers.push_back({score.GetScoreDataCache()->ScorePositionOfTime(point.Time), point.Name});
    writer.SetMarkers(std::move(markers));
    writer.Write(request.file);
    return true;
}
