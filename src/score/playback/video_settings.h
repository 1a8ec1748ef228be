#pragma once

#include "core/files/disk_file.h"
#include "score/playback/hit_point_list.h"

// The video that runs beside a score, and its hit points. Times are in 1/100000 seconds.
class VideoSettings : public Editable {
public:
    int TypeId() const override { return TypeCode::VideoSettings; }

    const DiskFile& GetFile() const { return file_; } // unset: no video
    void SetFile(const DiskFile& file) { file_ = file; }
    const HitPointList& GetHitPoints() const { return hitPoints_; }
    void SetHitPoints(const HitPointList& points, const EditContext& edit);
    // An equal one may be left out.
    void AddHitPoint(const HitPointInfo& point, bool skipDuplicate, const EditContext& edit);

    // Where in the video the score starts.
    int64_t GetScoreStartTime() const { return scoreStartTime_; }
    void SetScoreStartTime(int64_t time, const EditContext& edit);
    int64_t GetVideoStartTime() const { return videoStartTime_; }
    void SetVideoStartTime(int64_t time, const EditContext& edit);
    int64_t GetVideoStartOffset() const { return videoStartOffset_; }
    void SetVideoStartOffset(int64_t time, const EditContext& edit);
    // Where the video stands at a time of the score.
    int64_t ToVideoTime(int64_t scoreTime) const {
        return scoreTime - videoStartTime_ + videoStartOffset_;
    }
    // Where playback of the video last stood.
    int64_t GetCurrentTime() const { return currentTime_; }
    void SetCurrentTime(int64_t time) { currentTime_ = time; }
    int32_t GetVolumePercent() const { return volumePercent_; }
    void SetVolumePercent(int32_t percent) { volumePercent_ = percent; }

    // What the score shows at every hit point.
    bool ShowsTimeCode() const { return showsTimeCode_; }
    void SetShowTimeCode(bool on, const EditContext& edit);
    bool ShowsLocation() const { return showsLocation_; }
    void SetShowLocation(bool on, const EditContext& edit);
    bool ShowsLabel() const { return showsLabel_; }
    void SetShowLabel(bool on, const EditContext& edit);

    void Serialize(ScoreOutStream& stream) const override;
    void Read(ScoreInStream& stream);
    void ApplyPlainUndoValue(int32_t id, const PropertyValue& value,
                             const BarEditContext& context) override;

private:
    template <typename Stream, typename Self>
    static void Fields(Stream& stream, Self& self);

    HitPointList hitPoints_;
    DiskFile file_;
    int64_t scoreStartTime_ = 0;
    int64_t videoStartTime_ = 0;
    int64_t videoStartOffset_ = 0;
    int64_t currentTime_ = 0;
    int32_t volumePercent_ = 50;
    bool showsTimeCode_ = true;
    bool showsLocation_ = true;
    bool showsLabel_ = true;
};
