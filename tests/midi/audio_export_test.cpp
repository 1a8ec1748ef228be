/*
 * Exports short scores to a sound file and checks what ends up on disk. One test measures the
 * pitches in the samples, one checks that an export which is broken off or cannot be written
 * leaves things as they were, and one compares two whole files. They share the path from
 * SoundPath, so each export overwrites the last and a result must be read before the next one.
 */
#include "midi/export/audio_export.h"

#include "core/logging/exceptions.h"
#include "playback/order/performance_order.h"
#include "score/instruments/stave_channel.h"
#include "support/impatient_user.h"
#include "support/read_file.h"
#include "support/score_sketch.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstdlib>
#include <filesystem>
#include <fstream>

namespace {

namespace fs = std::filesystem;

fs::path SoundPath() {
    const char* const home = std::getenv("VELLOMAR_HOME");
    const fs::path folder = fs::path(home ? home : "/tmp") / "sounds";
    fs::create_directories(folder);
    return folder / "Scale.wav";
}

AudioExportOptions SmallSounds() {
    AudioExportOptions options;
    options.synthesiser.soundFont = u"/usr/share/sounds/sf2/TimGM6mb.sf2";
    options.letsNotesFade = false;
    return options;
}

// How much of a frequency half a second of the left side holds.
double Strength(const std::vector<int16_t>& frames, double start, double frequency) {
    constexpr int rate = 44100;
    // 17640 frames, or 0.4 seconds, so the caller needs that much sound after start.
    constexpr int length = rate * 2 / 5;
    // Left and right samples alternate, so an even index is a left one and steps of two stay on
    // that side.
    const size_t first = 2 * static_cast<size_t>(start * rate);
    double sine = 0;
    double cosine = 0;
    for (int i = 0; i < length; ++i) {
        // Rises from 0 to 2 and falls back to 0, which keeps a loud neighbouring pitch from
        // leaking into the result.
        const double window = 1 - std::cos(2 * M_PI * i / length);
        const double angle = 2 * M_PI * frequency * i / rate;
        sine += window * frames[first + 2 * i] * std::sin(angle);
        cosine += window * frames[first + 2 * i] * std::cos(angle);
    }
    // Taking sine and cosine together makes the result independent of where in its wave the note
    // begins.
    return std::hypot(sine, cosine) / length;
}

} // namespace

TEST(AudioExport, WritesWhatIsWritten) {
    ScoreSketch sketch;
    sketch.Write(0, 1, 1, "c4/4 e4/4 g4/4 c5/4"); // 0.6 seconds each
    const fs::path path = SoundPath();
    const PerformanceOrder order(sketch.music, true);
    ASSERT_TRUE(ExportAudio(sketch.music, order, String(path.c_str()), SmallSounds()));

    std::ifstream file(path, std::ios::binary);
    // The samples follow a WAV header of 44 bytes, and each takes two bytes.
    file.seekg(44);
    std::vector<int16_t> frames((fs::file_size(path) - 44) / 2);
    file.read(reinterpret_cast<char*>(frames.data()),
              static_cast<std::streamsize>(frames.size() * 2));
    EXPECT_NEAR(static_cast<double>(frames.size()) / 2 / 44100, 2.4, 0.1);
    // The four written notes; those they are compared with lie a semitone from one of them. The
    // last measurement runs from 1.9 to 2.3 seconds.
    const double pitches[] = {261.6, 329.6, 392.0, 523.3};
    for (int i = 0; i < 4; ++i)
        for (const double other : {277.2, 349.2, 415.3, 493.9})
            EXPECT_GT(Strength(frames, 0.6 * i + 0.1, pitches[i]),
                      5 * Strength(frames, 0.6 * i + 0.1, other));
}

TEST(AudioExport, WhatIsNotFinishedLeavesTheOldFile) {
    ScoreSketch sketch;
    sketch.Write(0, 1, 1, "c4/1");
    const fs::path path = SoundPath();
    std::ofstream(path) << "old";
    const PerformanceOrder order(sketch.music, true);
    ImpatientUser progress;
    EXPECT_FALSE(ExportAudio(sketch.music, order, String(path.c_str()), SmallSounds(), &progress));
    EXPECT_EQ(fs::file_size(path), 3U);
    // No half-written file may stay beside the old one, so the folder must hold nothing else
    // before the test.
    EXPECT_EQ(std::distance(fs::directory_iterator(path.parent_path()), {}), 1);
    EXPECT_THROW(ExportAudio(sketch.music, order, u"/no/such/folder/a.wav", SmallSounds()),
                 Exception);
}

TEST(AudioExport, StavesOnOneChannelKeepTheirSounds) {
    ScoreSketch sketch(2);
    sketch.Write(0, 1, 1, "c4/4 r/4 r/2");
    const EditContext edit;
    const fs::path path = SoundPath();
    const PerformanceOrder order(sketch.music, true);
    std::string files[2];
    for (int i = 0; i < 2; ++i) {
        constexpr uint8_t flute = 73;
        MIDIPatch other;
        other.program = i == 0 ? 0 : flute;
        sketch.music.GetStaveAt(1).GetChannel().SetMIDIPatch(other, edit); // which is silent
        ASSERT_TRUE(ExportAudio(sketch.music, order, String(path.c_str()), SmallSounds()));
        files[i] = ReadFile(path);
    }
    // Compared outside EXPECT_EQ, which would print both sound files on failure.
    EXPECT_TRUE(files[0] == files[1]);
}
