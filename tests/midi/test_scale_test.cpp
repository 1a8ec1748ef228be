/*
 * The scale that a streamer plays to test a device is rendered to samples and measured, note by
 * note. RecordingSystem takes the place of the MIDI system and opens a RecordingDevice, which
 * renders the time between messages with a synthesiser. When a note ends, FindPitch takes its
 * frequency from the last tenth of a second, and the pitches collect in the system, where the test
 * compares them with equal temperament.
 */
#include "midi/streamer/midi_device_streamer.h"
#include "midi/system/midi_sys.h"
#include "midi/system/windows_midi_in_device.h"
#include "platform/synth/synthesiser.h"
#include "support/idle_player.h"

#include <gtest/gtest.h>

#include <cmath>
#include <vector>

namespace {

constexpr int kRate = 44100;

// From the lag at which the samples are most like themselves: first one period, then several, which
// tells it more exactly.
double FindPitch(const std::vector<double>& samples) {
    constexpr int kMostPeriods = 8;
    // Lags of 73 to 183 samples: middle C has a period of about 168.6, the C above it one of 84.3.
    constexpr int kLongest = kRate / 240, kShortest = kRate / 600;
    const auto likeness = [&](int lag) {
        double sum = 0;
        // Each lag gets the same number of products, 4410 - 8 * 185 = 2930 for a tenth of a
        // second, or the sums could not be compared.
        for (size_t i = 0; i + kMostPeriods * (kLongest + 2) < samples.size(); ++i)
            sum += samples[i] * samples[i + lag];
        return sum;
    };
    const auto findBest = [&](int from, int to) {
        int best = from;
        for (int lag = from; lag <= to; ++lag)
            if (likeness(lag) > likeness(best)) best = lag;
        return best;
    };
    double period = findBest(kShortest, kLongest);
    // A period of 168.56 may first be found as 169. Two periods are then sought from 336 to 340,
    // where 337 gives 168.5; eight periods tell it to an eighth of a sample.
    for (int count = 2; count <= kMostPeriods; count *= 2) {
        const int near = static_cast<int>(std::lround(period * count));
        period = static_cast<double>(findBest(near - count, near + count)) / count;
    }
    return kRate / period;
}

// Renders what sounds between two messages, and takes each note's pitch when it ends.
class RecordingDevice : public MIDIOutputDevice {
public:
    explicit RecordingDevice(std::vector<double>& pitches) : pitches_(pitches) {
        EXPECT_TRUE(synthesiser_.LoadFont());
    }
    void SendShortMessage(ShortMessage message) override {
        const StreamTime now = PlaybackThread::Now();
        std::vector<int16_t> frames((now - std::exchange(time_, now)) * kRate / 1'000'000 * 2);
        // Rendered before the message is sent, so that the ending note still sounds in these
        // frames.
        synthesiser_.Render(frames.data(), static_cast<int>(frames.size() / 2));
        synthesiser_.Send(message);
        // A note ends here by a note-on of velocity 0, on whatever channel; the velocity is the
        // third byte.
        const bool isNoteOff = (message & 0xf0) == kNoteOn && message >> 16 == 0;
        if (!isNoteOff) return;
        std::vector<double> samples;
        constexpr int kFrames = kRate / 10;
        // Needs at least 4410 frames since the last message. Left and right are added into one
        // sample.
        for (size_t i = frames.size() - 2 * kFrames; i < frames.size(); i += 2)
            samples.push_back(frames[i] + frames[i + 1]);
        pitches_.push_back(FindPitch(samples));
    }

private:
    std::vector<double>& pitches_;
    platform::Synthesiser synthesiser_{{}};
    StreamTime time_ = PlaybackThread::Now();
};

class RecordingSystem : public MIDISys {
public:
    std::vector<double> pitches;
    std::vector<String> ListInputs() override { return {}; }
    std::unique_ptr<WindowsMIDIInDevice> OpenInput(int, MIDIInCallback&) override {
        return nullptr;
    }

protected:
    std::vector<String> ListPorts() override { return {u"Recorder"}; }
    std::unique_ptr<MIDIOutputDevice> OpenPort(int, OpenResult& result, String&) override {
        result = OpenResult::Opened;
        return std::make_unique<RecordingDevice>(pitches);
    }
};

} // namespace

TEST(TestScale, IsHeardInTune) {
    auto made = std::make_unique<RecordingSystem>();
    // Taken before the move, since the pitches are read after the system has been handed over; it
    // holds until Set is called again.
    RecordingSystem& system = *made;
    MIDISys::Set(std::move(made));
    {
        IdlePlayer player;
        MIDIDeviceStreamer streamer(player);
        streamer.TestDevice(0, {}, 0xfdff);
    }
    constexpr int kSemitones[] = {0, 2, 4, 5, 7, 9, 11, 12, 11, 9, 7, 5, 4, 2, 0}; // above middle C
    ASSERT_EQ(system.pitches.size(), std::size(kSemitones));
    for (size_t i = 0; i < std::size(kSemitones); ++i) {
        // Nine semitones up, for example, give 440 Hz. One per cent is well within a semitone,
        // which is about six.
        const double wanted = 261.63 * std::pow(2, kSemitones[i] / 12.0);
        EXPECT_NEAR(system.pitches[i], wanted, wanted / 100) << i;
    }
    MIDISys::Set(nullptr);
}
