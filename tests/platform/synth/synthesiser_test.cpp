/*
 * Checks the synthesiser by its samples: loudness is the highest absolute value on the left side,
 * pitch comes from comparing the sound with itself shifted. The Synthesiser tests render directly,
 * without a sound card. The HeardSynthesiser test starts a second program, in which SDL's disk
 * driver writes the sound to a file; the growing file paces the knocks there, and its samples are
 * searched for them here. Messages are MIDI packed into one number, with the status in the lowest
 * byte and the data bytes above it.
 */
#include "platform/synth/heard_synthesiser.h"
#include "support/driven_program.h"
#include "support/read_file.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <string>
#include <thread>
#include <vector>

#include <unistd.h>

using namespace platform;

namespace {

constexpr int kRate = 44100;
constexpr int kKnocks = 5;

// Left and right samples alternate, beginning with the left.
std::vector<int16_t> LeftSide(const std::vector<int16_t>& frames) {
    std::vector<int16_t> samples;
    for (size_t i = 0; i < frames.size(); i += 2)
        samples.push_back(frames[i]);
    return samples;
}

int Peak(const std::vector<int16_t>& samples) {
    int peak = 0;
    for (const int sample : samples)
        peak = std::max(peak, std::abs(sample));
    return peak;
}

// The lag at which the samples are most like themselves.
double Pitch(const std::vector<int16_t>& samples) {
    double best = 0;
    int period = 0;
    // Lags of 63 to 146 samples cover 700 down to about 302 Hz. A 440 Hz tone repeats after about
    // 100 samples; its double, 200, would fit as well and is kept out by the range.
    for (int lag = kRate / 700; lag < kRate / 300; ++lag) {
        double likeness = 0;
        // Stops 220 samples before the end, more than the longest lag, so i + lag stays inside and
        // each lag sums equally many products.
        for (size_t i = 0; i + kRate / 200 < samples.size(); ++i)
            likeness += static_cast<double>(samples[i]) * samples[i + lag];
        if (likeness <= best) continue;
        best = likeness;
        period = lag;
    }
    // Whole lags make coarse steps: 100 gives 441 Hz and 101 about 436.6, both within the 5 Hz
    // that the test allows. The result is 0 if no lag had a positive sum, as in silence.
    return period ? static_cast<double>(kRate) / period : 0;
}

// Each call moves the synthesiser on by 4410 frames, so callers that drop the result just let a
// tenth of a second pass.
std::vector<int16_t> RenderTenth(Synthesiser& synthesiser) {
    std::vector<int16_t> frames(2 * kRate / 10);
    synthesiser.Render(frames.data(), kRate / 10);
    return LeftSide(frames);
}

constexpr uint32_t kNoteOnA = 0x50'45'90; // 440 Hz
constexpr uint32_t kNoteOffA = 0x45'80;

// Waits until that much has been recorded; a busy machine takes its time.
void WaitForSeconds(double seconds) {
    const char* const file = std::getenv("SDL_DISKAUDIOFILE");
    // A frame takes 4 bytes, two 16-bit samples, so 0.2 seconds are 35280 bytes.
    const auto size = static_cast<uintmax_t>(seconds * kRate * 4);
    std::error_code error;
    const auto isShort = [&] {
        // The file may not exist yet; with the error code this doesn't throw but counts as too
        // short.
        const uintmax_t recorded = std::filesystem::file_size(file, error);
        return error || recorded < size;
    };
    // Gives up after about 20 seconds of sleeping and lets the caller go on.
    for (int i = 0; i < 2000 && isShort(); ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
}

} // namespace

TEST(Synthesiser, RendersNotesWithoutASoundCard) {
    Synthesiser synthesiser({});
    synthesiser.Send(73 << 8 | 0xc0); // a flute, chosen before the sounds are there
    ASSERT_TRUE(synthesiser.LoadFont());
    EXPECT_LE(Peak(RenderTenth(synthesiser)), 1);

    synthesiser.Send(kNoteOnA);
    // Lets the beginning of the note pass, so that the pitch is measured on a steadier tone.
    RenderTenth(synthesiser);
    const std::vector<int16_t> held = RenderTenth(synthesiser);
    EXPECT_GT(Peak(held), 500);
    EXPECT_NEAR(Pitch(held), 440, 5);
    synthesiser.Send(kNoteOffA);
    // Three seconds for the released note to fade.
    for (int i = 0; i < 30; ++i)
        RenderTenth(synthesiser);
    EXPECT_FALSE(synthesiser.IsSounding());

    // A sampler's slot has a sound of its own, also drums on a channel that isn't the tenth.
    synthesiser.SelectSound(40, Synthesiser::kDrumBank, 0);
    synthesiser.Send(0x50'26'90, 40);
    EXPECT_GT(Peak(RenderTenth(synthesiser)), 500);

    // The usual sounds take the place of a font that is gone.
    Synthesiser missing({.soundFont = u"/nowhere.sf2"});
    EXPECT_FALSE(missing.LoadFont());
    missing.Send(kNoteOnA);
    EXPECT_GT(Peak(RenderTenth(missing)), 500);
}

// Nothing else reaches the loudest sample.
TEST(Synthesiser, DoesNotTearAFullOrchestra) {
    Synthesiser synthesiser({});
    ASSERT_TRUE(synthesiser.LoadFont());
    // Nine channels with ten keys each, 40 to 76, make 90 notes at full velocity; channel 9, the
    // usual one for drums, is left out.
    for (int channel = 0; channel < 9; ++channel) {
        synthesiser.Send(61 << 8 | 0xc0 | channel); // brass
        for (int key = 40; key < 80; key += 4)
            synthesiser.Send(127 << 16 | key << 8 | 0x90 | channel);
    }
    RenderTenth(synthesiser);
    const std::vector<int16_t> samples = RenderTenth(synthesiser);
    EXPECT_GT(Peak(samples), 20000);
    const auto torn =
        std::ranges::count_if(samples, [](int each) { return std::abs(each) > 32700; });
    // At most 21 of the 4410 samples may come that close to the limit of 32767.
    EXPECT_LT(torn, kRate / 10 / 200);
}

TEST(Synthesiser, HandsItsChannelsOn) {
    Synthesiser first({}), second({u"", 44100, false, false});
    ASSERT_TRUE(first.LoadFont());
    first.Send(73 << 8 | 0xc0);
    first.Send(0 << 16 | 7 << 8 | 0xb0); // no volume
    first.Send(0x50'45'91);
    ASSERT_TRUE(second.LoadFont());
    second.CopyChannels(first);
    second.Send(kNoteOnA);
    // Near silence shows two things: the volume of channel 0 came along, and the note that the
    // first one holds on channel 1 did not.
    EXPECT_LT(Peak(RenderTenth(second)), 20);
}

// A program of its own, since the driver of the sound card is chosen once.
TEST(HeardSynthesiser, DISABLED_Knocks) {
    HeardSynthesiser& synthesiser = HeardSynthesiser::Get();
    synthesiser.Send(115 << 8 | 0xc0); // wood block
    for (int i = 0; i < kKnocks; ++i) {
        // Waits for 0.2, 0.4 and so on up to 1.0 recorded seconds, so the distance between knocks
        // is kept in the recording, however slow the machine.
        WaitForSeconds(0.2 * (i + 1));
        synthesiser.Send(0x7f'45'90);
    }
    WaitForSeconds(0.2 * (kKnocks + 2));
}

TEST(HeardSynthesiser, PlaysOnTheSoundCard) {
    const std::string file = "/tmp/vellomar-recorded." + std::to_string(getpid());
    // Both variables must be set before the program starts, which reads them for its driver and in
    // WaitForSeconds.
    setenv("SDL_AUDIODRIVER", "disk", 1);
    setenv("SDL_DISKAUDIOFILE", file.c_str(), 1);
    EXPECT_EQ(DrivenProgram("HeardSynthesiser.DISABLED_Knocks").WaitForEnd(), 0);

    const std::string bytes = ReadFile(file);
    // Dividing first drops an incomplete frame at the end: 10 bytes give 4 samples.
    std::vector<int16_t> frames(bytes.size() / 4 * 2);
    std::memcpy(frames.data(), bytes.data(), frames.size() * 2);
    const std::vector<int16_t> samples = LeftSide(frames);
    std::vector<int> starts; // of the knocks
    // A loud sample within 4410 samples of the last start belongs to the same knock; the next
    // knock is due about 8820 samples after it.
    for (int i = 0; i < static_cast<int>(samples.size()); ++i)
        if (std::abs(samples[i]) > 2000 && (starts.empty() || i - starts.back() > kRate / 10))
            starts.push_back(i);
    EXPECT_EQ(starts.size(), kKnocks);
    std::filesystem::remove(file);
}
