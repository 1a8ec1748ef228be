/*
 * Checks what PlaySound accepts: one path is tried while missing, then with plain text, then with
 * a generated wave file, and at last a resource number is refused. SDL's dummy driver replaces the
 * sound card and has to be chosen before the first sound.
 */
#include "platform/base/native_text.h"
#include "platform/sound.h"

#include <gtest/gtest.h>

#include <cstdint>
#include <cstdlib>
#include <fstream>
#include <string>
#include <unistd.h>

namespace {

// A tenth of a second of silence, one channel of 8-bit samples.
std::string WaveFile() {
    constexpr uint32_t kRate = 8000, kSamples = 800;
    // Takes the lowest bytes in memory order, which gives RIFF's little-endian fields on a
    // little-endian machine.
    const auto number = [](uint32_t value, int bytes) {
        return std::string(reinterpret_cast<const char*>(&value), bytes);
    };
    const std::string format = number(1, 2) + number(1, 2) + number(kRate, 4) + number(kRate, 4) +
                               number(1, 2) + number(8, 2);
    const std::string chunks = "WAVEfmt " + number(16, 4) + format + "data" + number(kSamples, 4) +
                               std::string(kSamples, '\x80');
    // The size counts only what follows it: 8 + 4 + 16 + 4 + 4 + 800 = 836 bytes.
    return "RIFF" + number(static_cast<uint32_t>(chunks.size()), 4) + chunks;
}

} // namespace

TEST(PlaySound, StartsWaveFilesAndNothingElse) {
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    const std::string path = "/tmp/vellomar-sound." + std::to_string(getpid());
    const std::u16string name = FromNative(path);
    constexpr DWORD kFlags = SND_FILENAME | SND_ASYNC | SND_NODEFAULT;
    EXPECT_FALSE(PlaySound(name.c_str(), nullptr, kFlags));
    std::ofstream(path) << "no sound";
    EXPECT_FALSE(PlaySound(name.c_str(), nullptr, kFlags));
    std::ofstream(path, std::ios::binary) << WaveFile();
    EXPECT_TRUE(PlaySound(name.c_str(), nullptr, kFlags));
    EXPECT_TRUE(PlaySound(name.c_str(), nullptr, kFlags));
    EXPECT_FALSE(PlaySound(999999, nullptr, SND_RESOURCE | SND_ASYNC));
    EXPECT_TRUE(MessageBeep());
    unlink(path.c_str());
}
