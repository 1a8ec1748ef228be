#pragma once

#include "platform/synth/limiter.h"

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>

namespace platform {

struct SynthesiserSettings {
    std::u16string soundFont; // a file; empty for the machine's own General MIDI sounds
    int sampleRate = 44100;
    bool hasReverb = true;
    bool isSmooth = true; // interpolates between samples

    bool operator==(const SynthesiserSettings&) const = default;
};

// Turns MIDI messages into sound. It needs no sound card: whoever has one asks for the next frames
// in time (the program's own does, see heard_synthesiser.h), and a file is written as fast as it
// can. Messages and frames may be given and asked for on different threads.
class Synthesiser {
public:
    static constexpr int kChannels = 80; // 0 to 15 are a MIDI device; the others have a sound each
    static constexpr int kDrumBank = 128;

    explicit Synthesiser(const SynthesiserSettings& settings);
    ~Synthesiser();
    Synthesiser(const Synthesiser&) = delete;
    Synthesiser& operator=(const Synthesiser&) = delete;

    // Notes are silent before. Takes a fifth of a second; all else may go on meanwhile. False:
    // there is no such font, and the machine's own sounds take its place where it has them.
    bool LoadFont();
    bool HasFont() const;

    // The status byte in bits 0 to 7, then the two data bytes. Its channel counts from the given
    // one.
    void Send(uint32_t message, int firstChannel = 0);
    // Without the leading 0xF0.
    void SendSystemExclusive(const uint8_t* data, size_t size);
    void SelectSound(int channel, int bank, int program);
    void CopyChannels(const Synthesiser& other); // their sounds and controllers

    // Left and right in turn.
    void Render(int16_t* frames, int count);
    bool IsSounding() const;

    const SynthesiserSettings& GetSettings() const { return settings_; }

private:
    struct Engine;

    SynthesiserSettings settings_;
    std::unique_ptr<Engine> engine_;
    Limiter limiter_;
};

} // namespace platform
