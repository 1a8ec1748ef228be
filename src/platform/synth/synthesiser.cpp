/*
 * Drives a FluidSynth synthesiser with MIDI messages and gives its sound as 16-bit frames. Engine
 * holds the library's two objects, and everything else reaches them through `engine_`. A font has
 * to be loaded before notes can sound; then Send, SelectSound and CopyChannels change the
 * channels, and Render draws float samples in short parts and passes them through the limiter.
 */
#include "platform/synth/synthesiser.h"

#include "platform/base/native_text.h"

#include <fluidsynth.h>

#include <algorithm>
#include <cstdlib>

namespace platform {
namespace {

constexpr int kVoices = 512;
constexpr double kVolume = 0.6; // a full orchestra goes beyond, which the limiter sees to
constexpr int kAllChannels = -1;
constexpr int kLowestRate = 8000;
constexpr int kHighestRate = 96000;

// Debian links the font that is installed, whichever it is, to one name. The suite names a small
// one.
std::string DefaultFont() {
    const char* chosen = std::getenv("VELLOMAR_SOUNDFONT");
    return chosen ? chosen : "/usr/share/sounds/sf2/default-GM.sf2";
}

// The library tells the terminal of every sound that a font lacks.
void Silence() {
    // This holds for the whole program, not for one synthesiser, and is done before an engine is
    // made or a font loaded.
    for (const int level : {FLUID_ERR, FLUID_WARN, FLUID_INFO, FLUID_DBG})
        fluid_set_log_function(level, nullptr, nullptr);
}

} // namespace

// Owns both objects. The synthesiser is made from the options and refers to them, so they are made
// first and deleted last.
struct Synthesiser::Engine {
    explicit Engine(const SynthesiserSettings& settings) {
        options = new_fluid_settings();
        fluid_settings_setint(options, "synth.midi-channels", kChannels);
        fluid_settings_setint(options, "synth.polyphony", kVoices);
        fluid_settings_setint(options, "synth.lock-memory", 0);
        fluid_settings_setnum(options, "synth.gain", kVolume);
        fluid_settings_setint(options, "synth.reverb.active", settings.hasReverb);
        fluid_settings_setnum(options, "synth.sample-rate", settings.sampleRate);
        synth = new_fluid_synth(options);
        fluid_synth_set_interp_method(synth, kAllChannels,
                                      settings.isSmooth ? FLUID_INTERP_DEFAULT : FLUID_INTERP_NONE);
    }
    ~Engine() {
        delete_fluid_synth(synth);
        delete_fluid_settings(options);
    }

    // The soft pedal, which the library leaves to its user.
    int Soften(int channel, int velocity) const {
        // A velocity of 100 becomes 75 while the pedal is down. 0 has to stay 0, as it ends the
        // note, and 1 stays 1, since 1 * 3 / 4 would be 0 and end it too.
        constexpr int kSoftPedal = 67;
        constexpr int kDown = 64;
        int pedal = 0;
        fluid_synth_get_cc(synth, channel, kSoftPedal, &pedal);
        return pedal >= kDown && velocity > 1 ? velocity * 3 / 4 : velocity;
    }

    fluid_settings_t* options;
    fluid_synth_t* synth;
};

Synthesiser::Synthesiser(const SynthesiserSettings& settings) : settings_(settings) {
    // GetSettings gives this limited rate and not the one asked for: 4000 becomes 8000. Engine and
    // limiter have to work with the same one.
    settings_.sampleRate = std::clamp(settings.sampleRate, kLowestRate, kHighestRate);
    Silence();
    engine_ = std::make_unique<Engine>(settings_);
    limiter_.SetSampleRate(settings_.sampleRate);
}

// Stands here because the header only declares Engine, and `engine_` can't delete a type that
// isn't complete.
Synthesiser::~Synthesiser() = default;

bool Synthesiser::LoadFont() {
    const auto load = [&](const std::string& file) {
        constexpr int kChannelsTakeTheirSounds = 1;
        return fluid_synth_sfload(engine_->synth, file.c_str(), kChannelsTakeTheirSounds) !=
               FLUID_FAILED;
    };
    if (settings_.soundFont.empty()) return load(DefaultFont());
    if (load(ToNative(settings_.soundFont))) return true;
    // The answer stays false even if this font loads; HasFont tells whether there is any.
    load(DefaultFont());
    return false;
}

bool Synthesiser::HasFont() const {
    return fluid_synth_sfcount(engine_->synth) > 0;
}

void Synthesiser::Send(uint32_t message, int firstChannel) {
    // 0x643C91 with a first channel of 16 is a note on (0x90) for channel 17, with key 0x3C = 60
    // and velocity 0x64 = 100.
    const int channel = firstChannel + static_cast<int>(message & 0x0f);
    const int data1 = message >> 8 & 0x7f;
    const int data2 = message >> 16 & 0x7f;
    switch (message & 0xf0) {
    case 0x80:
        fluid_synth_noteoff(engine_->synth, channel, data1);
        break;
    case 0x90:
        fluid_synth_noteon(engine_->synth, channel, data1, engine_->Soften(channel, data2));
        break; // 0 ends the note
    case 0xa0:
        fluid_synth_key_pressure(engine_->synth, channel, data1, data2);
        break;
    case 0xb0:
        fluid_synth_cc(engine_->synth, channel, data1, data2);
        break;
    case 0xc0:
        fluid_synth_program_change(engine_->synth, channel, data1);
        break;
    case 0xd0:
        fluid_synth_channel_pressure(engine_->synth, channel, data1);
        break;
    case 0xe0:
        // Two times seven bits, the high ones in the second byte: 64 and 0 give 8192, the middle,
        // where nothing is bent.
        fluid_synth_pitch_bend(engine_->synth, channel, data2 << 7 | data1);
        break;
    default:
        break; // clocks and the like
    }
}

void Synthesiser::SendSystemExclusive(const uint8_t* data, size_t size) {
    constexpr uint8_t kEnd = 0xf7;
    // The library wants the message without its end byte. The size is looked at first, as an empty
    // message has no last byte.
    if (size > 0 && data[size - 1] == kEnd) --size;
    fluid_synth_sysex(engine_->synth, reinterpret_cast<const char*>(data), static_cast<int>(size),
                      nullptr, nullptr, nullptr, 0);
}

void Synthesiser::SelectSound(int channel, int bank, int program) {
    const bool isDrums = bank == kDrumBank;
    fluid_synth_set_channel_type(engine_->synth, channel,
                                 isDrums ? CHANNEL_TYPE_DRUM : CHANNEL_TYPE_MELODIC);
    // Drums are chosen by the channel's type alone. A new bank is heard only after a program
    // change, which therefore comes last.
    if (!isDrums) fluid_synth_bank_select(engine_->synth, channel, bank);
    fluid_synth_program_change(engine_->synth, channel, program);
}

// Sends the other's state to this one as ordinary messages; notes that are sounding are not
// carried over. The fonts should be loaded before, so that the sounds are looked up in them.
void Synthesiser::CopyChannels(const Synthesiser& other) {
    constexpr int kPlainControllers = 120; // those above are commands
    fluid_synth_t* const from = other.engine_->synth;
    fluid_synth_t* const to = engine_->synth;
    for (int channel = 0; channel < kChannels; ++channel) {
        int font = 0, bank = 0, program = 0, value = 0;
        fluid_synth_get_program(from, channel, &font, &bank, &program);
        // The font's number is left out, as it means something only to the other synthesiser.
        SelectSound(channel, bank, program);
        // Controllers 0 and 32 are the two halves of the bank, which SelectSound has already set.
        // The soft pedal comes along, so Soften goes on as before.
        for (int controller = 1; controller < kPlainControllers; ++controller) {
            constexpr int kBankLow = 32;
            if (controller == kBankLow) continue;
            fluid_synth_get_cc(from, channel, controller, &value);
            fluid_synth_cc(to, channel, controller, value);
        }
        fluid_synth_get_pitch_wheel_sens(from, channel, &value);
        fluid_synth_pitch_wheel_sens(to, channel, value);
        fluid_synth_get_pitch_bend(from, channel, &value);
        fluid_synth_pitch_bend(to, channel, value);
    }
}

void Synthesiser::Render(int16_t* frames, int count) {
    float left[Limiter::kLongestPart], right[Limiter::kLongestPart];
    while (count > 0) {
        // 512 frames make 8 parts, 100 make one of 64 and one of 36. The limiter sets its volume
        // anew for each.
        const int part = std::min(count, Limiter::kLongestPart);
        fluid_synth_write_float(engine_->synth, part, left, 0, 1, right, 0, 1);
        limiter_.Convert(left, right, frames, part);
        frames += 2 * part;
        count -= part;
    }
}

bool Synthesiser::IsSounding() const {
    // Notes that are dying away still count, but reverb has no voice: whoever waits for silence
    // has to allow it some time.
    return fluid_synth_get_active_voice_count(engine_->synth) > 0;
}

} // namespace platform
