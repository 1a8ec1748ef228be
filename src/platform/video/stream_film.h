#pragma once

#include "platform/video.h"

#include <gst/app/gstappsink.h>
#include <gst/gst.h>

#include <optional>
#include <string>

namespace platform {

struct GstDeleter {
    void operator()(void* object) const { gst_object_unref(object); }
};
template <typename Object>
using GstPointer = std::unique_ptr<Object, GstDeleter>;

// A film that GStreamer decodes. Its pictures wait in an "appsink", one at a time.
class StreamFilm : public Film {
public:
    StreamFilm();
    ~StreamFilm() override;
    bool Load(const std::string& path);

    SIZE GetSize() const override { return size_; }
    double GetLength() const override { return length_; }
    void SetPictureSize(SIZE size) override;
    void Seek(double time, double speed) override;
    void Run(double now) override;
    void Pause() override;
    double GetPosition() const override;
    void SetVolume(double volume) override;
    bool IsBusy() override;
    std::unique_ptr<FilmPicture> TakePicture() override;

private:
    struct Target {
        double time;
        double speed;
    };

    bool MakePipeline();
    bool WaitForPicture();
    GstSample* PullSample() const;
    void StartSeek(const Target& target);
    void SetBaseTime(double now);

    GstPointer<GstElement> player_;
    GstPointer<GstElement> format_; // of the pictures
    GstPointer<GstAppSink> pictures_;
    GstPointer<GstClock> clock_;

    SIZE size_{};
    double length_ = 0;
    Target start_{0, 1}; // of what is played now
    std::optional<Target> next_;
    bool isSeeking_ = false;
    bool isRunning_ = false;
    GstClockTime baseTime_ = 0; // when the clock stood at the start
};

} // namespace platform
