/*
 * Plays a film through a GStreamer playbin whose pictures end in an appsink, and hands them out as
 * objects that draw themselves with StretchDIBits. Open builds the pipeline and brings it to the
 * paused state, which yields the size and the length. Seek only notes a target; IsBusy starts it
 * once the seek before it is done, so it has to be called again and again. Run ties film time to
 * the system clock through the base time, and while the film runs its position is calculated from
 * start_ and baseTime_, which therefore have to change together.
 */
#include "platform/video/stream_film.h"

#include "platform/base/native_text.h"
#include "platform/gdi.h"

#include <gst/video/video.h>

#include <algorithm>
#include <cmath>
#include <filesystem>

namespace platform {
namespace {

// Open blocks for up to this long while the first picture is decoded.
constexpr GstClockTime kLongestOpening = 10 * GST_SECOND;
// The last picture stands a little before the end.
constexpr double kLastPicture = 0.05;

// Pictures in the order of bytes that the screen has; one waits, later ones take its place.
constexpr char kPictures[] = "videoconvert ! videoscale ! capsfilter name=format ! "
                             "appsink name=pictures max-buffers=1 drop=true";

class StreamPicture : public FilmPicture {
public:
    // Takes over the caller's reference to the sample. If the mapping fails the object still
    // exists, and Draw does nothing.
    explicit StreamPicture(GstSample* sample) : sample_(sample) {
        GstVideoInfo info;
        isMapped_ =
            gst_video_info_from_caps(&info, gst_sample_get_caps(sample)) &&
            gst_video_frame_map(&frame_, &info, gst_sample_get_buffer(sample), GST_MAP_READ);
    }
    ~StreamPicture() override {
        if (isMapped_) gst_video_frame_unmap(&frame_);
        gst_sample_unref(sample_);
    }

    void Draw(HDC dc, const RECT& place) const override {
        if (!isMapped_) return;
        const int width = GST_VIDEO_FRAME_WIDTH(&frame_);
        const int height = GST_VIDEO_FRAME_HEIGHT(&frame_);
        BITMAPINFO info{};
        info.bmiHeader.biSize = sizeof info.bmiHeader;
        // The bitmap is as wide as a row in memory, padding included, at 4 bytes a pixel: a stride
        // of 2560 bytes gives 640, even if the picture has 638 columns. The source width below
        // leaves the padding out.
        info.bmiHeader.biWidth = GST_VIDEO_FRAME_PLANE_STRIDE(&frame_, 0) / 4;
        info.bmiHeader.biHeight = -height; // from the top down
        info.bmiHeader.biPlanes = 1;
        info.bmiHeader.biBitCount = 32;
        StretchDIBits(dc, place.left, place.top, place.right - place.left, place.bottom - place.top,
                      0, 0, width, height, GST_VIDEO_FRAME_PLANE_DATA(&frame_, 0), &info,
                      DIB_RGB_COLORS, SRCCOPY);
    }

private:
    GstSample* sample_;
    GstVideoFrame frame_{};
    bool isMapped_ = false;
};

// Nanoseconds from seconds: 1.5 becomes 1500000000. The result is unsigned, so negative times
// become 0.
GstClockTime ToClock(double seconds) {
    return static_cast<GstClockTime>(std::llround(std::max(seconds, 0.0) * GST_SECOND));
}

void SetBaseTimeOf(const GValue* element, gpointer time) {
    gst_element_set_base_time(GST_ELEMENT(g_value_get_object(element)),
                              *static_cast<const GstClockTime*>(time));
}

// Nobody reads the messages: the state tells what went wrong.
GstBusSyncReply DropMessage(GstBus*, GstMessage* message, gpointer) {
    // With GST_BUS_DROP the bus leaves the message to the handler, which has to release it.
    gst_message_unref(message);
    return GST_BUS_DROP;
}

} // namespace

std::unique_ptr<Film> Film::Open(const WCHAR* path) {
    const std::string file = ToNative(path);
    std::error_code error;
    if (!std::filesystem::is_regular_file(file, error)) return nullptr; // pipes make one wait
    if (!gst_init_check(nullptr, nullptr, nullptr)) return nullptr;
    auto film = std::make_unique<StreamFilm>();
    if (!film->Load(file)) return nullptr;
    return film;
}

StreamFilm::StreamFilm() : clock_(gst_system_clock_obtain()) {}

StreamFilm::~StreamFilm() {
    // GStreamer wants an element in the NULL state before its last reference goes. The members are
    // released only after this body.
    if (player_) gst_element_set_state(player_.get(), GST_STATE_NULL);
}

bool StreamFilm::MakePipeline() {
    player_.reset(gst_element_factory_make("playbin", nullptr));
    if (!player_) return false;
    // A new element has a floating reference. This makes it a real one, which GstDeleter can give
    // back.
    gst_object_ref_sink(player_.get());
    // TRUE gives the bin a pad of its own for the open input of videoconvert, so that playbin can
    // link to it as a single sink.
    GstElement* const sink = gst_parse_bin_from_description(kPictures, TRUE, nullptr);
    if (!sink) return false;
    format_.reset(gst_bin_get_by_name(GST_BIN(sink), "format"));
    pictures_.reset(GST_APP_SINK(gst_bin_get_by_name(GST_BIN(sink), "pictures")));
    // Without a sound card it plays in silence.
    GstElement* const sound = gst_element_factory_make("autoaudiosink", nullptr);
    g_object_set(player_.get(), "video-sink", sink, "audio-sink", sound, nullptr);

    const GstPointer<GstBus> bus(gst_element_get_bus(player_.get()));
    gst_bus_set_sync_handler(bus.get(), DropMessage, nullptr, nullptr);
    // Its times are those that Run asks for.
    gst_pipeline_use_clock(GST_PIPELINE(player_.get()), clock_.get());
    // Without a start time the pipeline doesn't choose a base time itself on the way to PLAYING,
    // which would overwrite the one from SetBaseTime.
    gst_element_set_start_time(player_.get(), GST_CLOCK_TIME_NONE);
    return true;
}

bool StreamFilm::Load(const std::string& path) {
    if (!MakePipeline()) return false;
    // Needs format_ from MakePipeline, and comes before the first picture is made: without a size
    // in the caps, that picture tells the film's own.
    SetPictureSize({});
    gchar* const address = gst_filename_to_uri(path.c_str(), nullptr);
    if (!address) return false;
    g_object_set(player_.get(), "uri", address, nullptr);
    g_free(address);
    // PAUSED decodes up to the first picture and holds it, without playing.
    gst_element_set_state(player_.get(), GST_STATE_PAUSED);
    return WaitForPicture();
}

bool StreamFilm::WaitForPicture() {
    if (gst_element_get_state(player_.get(), nullptr, nullptr, kLongestOpening) !=
        GST_STATE_CHANGE_SUCCESS)
        return false;
    GstSample* const sample = gst_app_sink_try_pull_preroll(pictures_.get(), 0);
    if (!sample) return false; // nothing but sound
    GstVideoInfo info;
    if (gst_video_info_from_caps(&info, gst_sample_get_caps(sample)))
        size_ = {GST_VIDEO_INFO_WIDTH(&info), GST_VIDEO_INFO_HEIGHT(&info)};
    gst_sample_unref(sample);
    gint64 length = 0;
    // If the length is unknown it stays 0, and Seek then goes to the start whatever time it is
    // given.
    if (gst_element_query_duration(player_.get(), GST_FORMAT_TIME, &length))
        length_ = static_cast<double>(length) / GST_SECOND;
    return size_.cx > 0 && size_.cy > 0;
}

// Without a size they are as large as the film, with square pixels.
void StreamFilm::SetPictureSize(SIZE size) {
    // BGRx has 4 bytes a pixel, as the 32-bit bitmap in StreamPicture::Draw expects. Another
    // format here would need a change there.
    GstCaps* const caps =
        gst_caps_new_simple("video/x-raw", "format", G_TYPE_STRING, "BGRx", "pixel-aspect-ratio",
                            GST_TYPE_FRACTION, 1, 1, nullptr);
    if (size.cx > 0 && size.cy > 0)
        gst_caps_set_simple(caps, "width", G_TYPE_INT, static_cast<int>(size.cx), "height",
                            G_TYPE_INT, static_cast<int>(size.cy), nullptr);
    g_object_set(format_.get(), "caps", caps, nullptr);
    gst_caps_unref(caps);
}

// --- Time ---------------------------------------------------------------------------------------

void StreamFilm::Seek(double time, double speed) {
    // Replaces a target that still waits, so of several quick seeks only the last is carried out.
    // In a film of 60 seconds a seek to 60 goes to 59.95.
    next_ = Target{std::clamp(time, 0.0, std::max(length_ - kLastPicture, 0.0)), speed};
    if (!isSeeking_) IsBusy();
}

bool StreamFilm::IsBusy() {
    if (isSeeking_) {
        // A timeout of 0 only looks and doesn't wait. A seek that failed counts as finished too,
        // so that the next one can start.
        const GstStateChangeReturn state =
            gst_element_get_state(player_.get(), nullptr, nullptr, 0);
        isSeeking_ = state == GST_STATE_CHANGE_ASYNC;
    }
    if (!isSeeking_ && next_) {
        const Target target = *next_;
        next_.reset();
        StartSeek(target);
    }
    return isSeeking_;
}

void StreamFilm::StartSeek(const Target& target) {
    // Has to be read before start_ changes, because a running film's position is calculated from
    // it.
    const double now = GetPosition();
    const auto flags = static_cast<GstSeekFlags>(GST_SEEK_FLAG_FLUSH | GST_SEEK_FLAG_ACCURATE);
    if (!gst_element_seek(player_.get(), target.speed, GST_FORMAT_TIME, flags, GST_SEEK_TYPE_SET,
                          static_cast<gint64>(ToClock(target.time)), GST_SEEK_TYPE_NONE, 0))
        return;
    start_ = target;
    isSeeking_ = true;
    // The film's time goes on from where it was. At 10 seconds, a seek to 12 at speed 1 sets the
    // base time 2 seconds ahead, and the picture for 12 waits until then.
    if (isRunning_) SetBaseTime(now);
}

// The clock's time at which the film stood, or would have stood, at the start of what is played.
void StreamFilm::SetBaseTime(double now) {
    // Seconds of clock time, not of film: from a start at 20 with speed 2, a film at 26 has played
    // for 3, so the base time lies 3 seconds back. The min below keeps the unsigned difference
    // from wrapping.
    const double played = (now - start_.time) / start_.speed;
    const GstClockTime clock = gst_clock_get_time(clock_.get());
    baseTime_ = played < 0 ? clock + ToClock(-played) : clock - std::min(ToClock(played), clock);
    gst_element_set_base_time(player_.get(), baseTime_);
    // Elements get their base time from the pipeline when the state changes. In one that already
    // plays it has to be set on each of them.
    GstIterator* const elements = gst_bin_iterate_recurse(GST_BIN(player_.get()));
    // RESYNC means that the elements changed during the walk. It starts again, and setting the
    // same time twice changes nothing.
    while (gst_iterator_foreach(elements, SetBaseTimeOf, &baseTime_) == GST_ITERATOR_RESYNC)
        gst_iterator_resync(elements);
    gst_iterator_free(elements);
}

void StreamFilm::Run(double now) {
    // Comes before the change to PLAYING, so that the elements start with the right time. In a
    // film that runs already, this alone moves its clock.
    SetBaseTime(now);
    if (isRunning_) return;
    isRunning_ = true;
    gst_element_set_state(player_.get(), GST_STATE_PLAYING);
}

void StreamFilm::Pause() {
    if (!isRunning_) return;
    isRunning_ = false;
    gst_element_set_state(player_.get(), GST_STATE_PAUSED);
}

double StreamFilm::GetPosition() const {
    if (isRunning_) {
        // The base time may lie ahead of the clock. The unsigned difference then wraps, and the
        // signed type turns it back into a negative one: 2 seconds ahead with a start at 12 and
        // speed 1 gives 10.
        const auto played =
            static_cast<GstClockTimeDiff>(gst_clock_get_time(clock_.get()) - baseTime_);
        return std::clamp(start_.time + static_cast<double>(played) / GST_SECOND * start_.speed,
                          0.0, length_);
    }
    gint64 position = 0;
    // During a seek the target's time is the answer, as the pipeline may not be able to tell its
    // position yet.
    if (isSeeking_ || !gst_element_query_position(player_.get(), GST_FORMAT_TIME, &position))
        return start_.time;
    return static_cast<double>(position) / GST_SECOND;
}

void StreamFilm::SetVolume(double volume) {
    g_object_set(player_.get(), "volume", std::clamp(volume, 0.0, 1.0), nullptr);
}

// --- Pictures -----------------------------------------------------------------------------------

// After a seek one picture stands by itself. To ask for the others throws it away.
GstSample* StreamFilm::PullSample() const {
    GstSample* const standing = gst_app_sink_try_pull_preroll(pictures_.get(), 0);
    GstSample* const newer = gst_app_sink_try_pull_sample(pictures_.get(), 0);
    if (!newer) return standing;
    if (standing) gst_sample_unref(standing);
    return newer;
}

std::unique_ptr<FilmPicture> StreamFilm::TakePicture() {
    GstSample* const sample = PullSample();
    if (!sample) return nullptr;
    // The picture takes over the reference that PullSample returned.
    return std::make_unique<StreamPicture>(sample);
}

} // namespace platform
