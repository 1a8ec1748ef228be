#pragma once

#include "core/files/new_file.h"

#include <cstdint>

// A sound file of 16-bit stereo. A file of that name stays as it is until the new one is complete.
// Errors throw a FileSaveFailedException.
class WaveFile {
public:
    WaveFile(const String& path, int sampleRate);

    void Write(const int16_t* frames, int count); // left and right in turn
    void Finish();

private:
    NewFile file_;
    const int sampleRate_;
    uint32_t dataSize_ = 0;
};
