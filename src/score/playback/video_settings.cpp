/*
 * Changes, undoes and stores the video settings of a score. The setters here hand the field, the
 * new value and an undo number to SetOption, and ApplyPlainUndoValue leads from such a number back
 * to the same setter. Reading and writing share Fields, where the version of the stream decides
 * how many values there are.
 */
#include "score/playback/video_settings.h"

#include "score/options/option_setters.h"
#include "score/stream/score_in_stream.h"
#include "score/stream/score_out_stream.h"

namespace {

// Each number must have its case in ApplyPlainUndoValue. The base is the type code times 1000,
// which keeps the numbers apart from those of a type that counts the same way.
enum UndoId : int32_t {
    kScoreStartTimeId = TypeCode::VideoSettings * 1000,
    kVideoStartTimeId,
    kVideoStartOffsetId,
    kVolumePercentId,
    kShowTimeCodeId,
    kShowLocationId,
    kShowLabelId,
    kHitPointsId,
};

constexpr int kNotices = OptionNotice::Options | OptionNotice::Relayout;

} // namespace

void VideoSettings::SetHitPoints(const HitPointList& points, const EditContext& edit) {
    SetOption(*this, hitPoints_, points, kHitPointsId, kNotices, edit);
}

// The list is changed in a copy and set as a whole, so an added point is undone by putting back
// the former list. A skipped duplicate returns before SetOption and changes nothing.
void VideoSettings::AddHitPoint(const HitPointInfo& point, bool skipDuplicate,
                                const EditContext& edit) {
    if (skipDuplicate && hitPoints_.Contains(point)) return;
    HitPointList points = hitPoints_;
    points.Insert(point);
    SetHitPoints(points, edit);
}

void VideoSettings::SetScoreStartTime(int64_t time, const EditContext& edit) {
    SetOption(*this, scoreStartTime_, time, kScoreStartTimeId, kNotices, edit);
}

void VideoSettings::SetVideoStartTime(int64_t time, const EditContext& edit) {
    SetOption(*this, videoStartTime_, time, kVideoStartTimeId, kNotices, edit);
}

void VideoSettings::SetVideoStartOffset(int64_t time, const EditContext& edit) {
    SetOption(*this, videoStartOffset_, time, kVideoStartOffsetId, kNotices, edit);
}

void VideoSettings::SetShowTimeCode(bool on, const EditContext& edit) {
    SetOption(*this, showsTimeCode_, on, kShowTimeCodeId, kNotices, edit);
}

void VideoSettings::SetShowLocation(bool on, const EditContext& edit) {
    SetOption(*this, showsLocation_, on, kShowLocationId, kNotices, edit);
}

void VideoSettings::SetShowLabel(bool on, const EditContext& edit) {
    SetOption(*this, showsLabel_, on, kShowLabelId, kNotices, edit);
}

// Values go back through the ordinary setters, with the context, so undoing a change sends the
// same notices as making it. Numbers not known here go to the base class.
void VideoSettings::ApplyPlainUndoValue(int32_t id, const PropertyValue& value,
                                        const BarEditContext& context) {
    switch (id) {
    case kScoreStartTimeId:
        return SetScoreStartTime(value.AsInt64(), context);
    case kVideoStartTimeId:
        return SetVideoStartTime(value.AsInt64(), context);
    case kVideoStartOffsetId:
        return SetVideoStartOffset(value.AsInt64(), context);
    case kVolumePercentId:
        // The volume is set directly: its setter takes no context and does not go through
        // SetOption.
        return SetVolumePercent(value.AsInt());
    case kShowTimeCodeId:
        return SetShowTimeCode(value.AsBool(), context);
    case kShowLocationId:
        return SetShowLocation(value.AsBool(), context);
    case kShowLabelId:
        return SetShowLabel(value.AsBool(), context);
    case kHitPointsId:
        return SetHitPoints(value.AsRecord<HitPointList>(), context);
    default:
        return Editable::ApplyPlainUndoValue(id, value, context);
    }
}

template <typename Stream, typename Self>
void VideoSettings::Fields(Stream& stream, Self& self) {
    stream.Record(u"HitPoints", self.hitPoints_);
    // The version checks build on each other: the first that fails also leaves out everything
    // behind it. A stream of 13.2 has the times and the current time, but neither the volume nor
    // the three switches. The order of the values is the format, so both directions depend on it.
    stream.SizedSection([&] {
        if (!stream.IsFrom(12, 3)) return;
        stream.Int64(u"ScoreStartTime", self.scoreStartTime_);
        stream.Int64(u"VideoStartTime", self.videoStartTime_);
        stream.Int64(u"VideoStartOffset", self.videoStartOffset_);
        if (!stream.IsFrom(13, 2)) return;
        stream.Int64(u"CurrentTime", self.currentTime_);
        if (!stream.IsFrom(14, 2)) return;
        stream.Int32(u"VideoVolumePercent", self.volumePercent_);
        if (!stream.IsFrom(26, 8)) return;
        stream.Bool(u"HitPointShowTimeCode", self.showsTimeCode_);
        stream.Bool(u"HitPointShowLocation", self.showsLocation_);
        stream.Bool(u"HitPointShowLabel", self.showsLabel_);
    });
}

void VideoSettings::Serialize(ScoreOutStream& stream) const {
    stream.Text(u"VideoFileName", file_.GetPathString());
    Fields(stream, *this);
}

// Everything is first set back to its defaults, so values that an older stream lacks don't remain
// from before: the volume becomes 50 and the three switches are on.
void VideoSettings::Read(ScoreInStream& stream) {
    *this = VideoSettings();
    String path;
    stream.Text(u"VideoFileName", path);
    file_ = DiskFile(path);
    Fields(stream, *this);
    // A current time that is absent or stored as 0 becomes the start of the score. This needs
    // scoreStartTime_, so it must follow Fields.
    if (currentTime_ == 0) currentTime_ = scoreStartTime_;
}
