/*
 * Writes 16-bit stereo samples as a WAVE file. The constructor leaves room for the header, Write()
 * adds samples and counts their bytes, and Finish() fills in the header and puts the file in
 * place. Without Finish() the NewFile deletes its work, so no destination file appears.
 */
#include "core/files/wave_file.h"

#include "core/logging/exceptions.h"
#include "core/resources/res_id.h"
#include "texts/audio_export.h"

#include <bit>
#include <cstring>

namespace {

static_assert(std::endian::native == std::endian::little); // as the file has it

constexpr uint16_t kChannels = 2;
constexpr uint16_t kSampleSize = sizeof(int16_t);
constexpr uint16_t kFrameSize = kChannels * kSampleSize;

struct Header {
    char riff[4] = {'R', 'I', 'F', 'F'};
    uint32_t restSize = 0;
    char wave[4] = {'W', 'A', 'V', 'E'};
    char format[4] = {'f', 'm', 't', ' '};
    uint32_t formatSize = 16;
    uint16_t coding = 1; // plain samples
    uint16_t channels = kChannels;
    uint32_t sampleRate = 0;
    uint32_t bytesPerSecond = 0;
    uint16_t frameSize = kFrameSize;
    uint16_t sampleBits = 8 * kSampleSize;
    char data[4] = {'d', 'a', 't', 'a'};
    uint32_t dataSize = 0;
};
// The struct is written as it lies in memory, so padding between its fields would spoil the file.
static_assert(sizeof(Header) == 44);

[[noreturn]] void ThrowFailure() {
    throw FileSaveFailedException(ResId(Texts::NotEnoughRoomInFolder));
}

} // namespace

WaveFile::WaveFile(const String& path, int sampleRate) : file_(path), sampleRate_(sampleRate) {
    const Header room;
    if (!file_.Write(&room, sizeof room)) ThrowFailure();
}

void WaveFile::Write(const int16_t* frames, int count) {
    const size_t size = static_cast<size_t>(count) * kFrameSize;
    // The format counts its bytes in 32 bits: more than six hours don't fit.
    const bool fits = size <= UINT32_MAX - sizeof(Header) - dataSize_;
    // dataSize_ grows only after a successful write and stays low enough for the header's sums to
    // fit 32 bits.
    if (!fits || !file_.Write(frames, size)) ThrowFailure();
    dataSize_ += static_cast<uint32_t>(size);
}

void WaveFile::Finish() {
    Header header;
    // Counts what follows the first 8 bytes: 400 bytes of samples give 436.
    header.restSize = dataSize_ + sizeof header - 8;
    header.sampleRate = static_cast<uint32_t>(sampleRate_);
    // At 44100 frames per second this is 176400.
    header.bytesPerSecond = header.sampleRate * kFrameSize;
    header.dataSize = dataSize_;
    if (!file_.WriteAt(0, &header, sizeof header) || !file_.PutInPlace(true)) ThrowFailure();
}
