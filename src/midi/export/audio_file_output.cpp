/*
 * Stands in for the sound devices of the player and turns its event blocks into samples. The
 * player submits blocks to a queue; RenderBlock takes one, renders the time before each event,
 * passes the event to the synthesiser and then reports the block as played, so that the player can
 * submit more. Time is therefore counted in rendered frames and not by a clock. Events for
 * ordinary ports keep their channel within the group of their port, while those for a sampler get
 * a channel by sound. Finish must come last, to add the fading notes and complete the file.
 */
#include "midi/export/audio_file_output.h"

#include "core/logging/exceptions.h"
#include "core/resources/res_id.h"
#include "score/bars/bar_position.h"
#include "score/options/playing_options.h"
#include "score/playback/drum_channel.h"
#include "sounds/midi_device_type.h"
#include "sounds/midi_equipment.h"
#include "texts/audio_export.h"

#include <algorithm>
#include <vector>

namespace {

constexpr int kChannelsPerPort = 16;
constexpr int kPorts = platform::Synthesiser::kChannels / kChannelsPerPort;
constexpr int kFramesAtOnce = 4096;
constexpr int kLongestFade = 10; // seconds
constexpr int64_t kTimeUnits = 100000;

// The low 16 bits hold status and key and stay as they are; the velocity lies above them.
ShortMessage WithVelocity(ShortMessage message, int velocity) {
    return (message & 0xffff) | static_cast<ShortMessage>(velocity) << 16;
}

} // namespace

AudioFileOutput::AudioFileOutput(const String& path, const platform::SynthesiserSettings& settings)
    : synthesiser_(settings), file_(path, settings.sampleRate) {
    synthesiser_.LoadFont();
    if (!synthesiser_.HasFont())
        throw FileOpenWriteFailedException(ResId(Texts::SynthesiserHasNoSounds));
}

void AudioFileOutput::SetPlayingOptions(const PlayingOptions& options) {
    sendsPrograms_ = options.GetSendProgramChanges();
}

void AudioFileOutput::PrepareToPlay(bool, std::optional<uint32_t>, int speedPercent) {
    speedPercent_ = speedPercent;
    staves_.clear();
}

int64_t AudioFileOutput::GetTime() const {
    // At 44100 frames a second, 22050 frames give 50000 units, half a second.
    return frames_ * kTimeUnits / synthesiser_.GetSettings().sampleRate;
}

bool AudioFileOutput::RenderBlock(PlayOutputListener& player) {
    if (blocks_.empty()) return false;
    EventBlock& block = *blocks_.front();
    blocks_.pop_front();
    for (; const EventBlock::Record* const record = block.GetCurrent(); block.MoveOn()) {
        // A quarter note at a tempo of 600000 lasts 0.6 seconds, and 0.3 at a speed of 200
        // percent. A speed of 0 counts as 1, to keep the division valid.
        const double seconds =
            record->delta * (tempo_ / 1e6) / kQuarterNote * 100 / std::max(speedPercent_, 1);
        restOfFrame_ += seconds * synthesiser_.GetSettings().sampleRate;
        const auto frames = static_cast<int64_t>(restOfFrame_);
        // The fraction is carried to the next event, or rounding would add up over a long score.
        // Two events of 0.6 frames each render 0 and then 1, and 0.2 is left.
        restOfFrame_ -= static_cast<double>(frames);
        // The time before the event is rendered first, so a change of tempo in Play affects only
        // the events after it.
        Render(frames);
        Play(block, *record);
    }
    // Kept aside because the block is emptied before the player hears of it.
    const EventBlock::Label label = block.label;
    block.Clear();
    player.OnBlockPlayed(label);
    return true;
}

void AudioFileOutput::Render(int64_t frames) {
    // Two samples, left and right, for each frame.
    std::vector<int16_t> samples(2 * kFramesAtOnce);
    while (frames > 0) {
        // 10000 frames are rendered as 4096, 4096 and 1808.
        const int count = static_cast<int>(std::min<int64_t>(frames, kFramesAtOnce));
        synthesiser_.Render(samples.data(), count);
        file_.Write(samples.data(), count);
        frames -= count;
        frames_ += count;
    }
}

void AudioFileOutput::Play(const EventBlock& block, const EventBlock::Record& record) {
    if (record.kind == EventKind::Meta) {
        if (record.metaType == MetaType::Tempo) tempo_ = static_cast<uint32_t>(record.value);
        return;
    }
    if (record.kind != EventKind::Channel)
        return SendSystemExclusive(std::span(block.GetData(record), record.dataLength),
                                   record.kind == EventKind::SystemExclusivePart, record.port);

    ShortMessage message = record.message;
    const int status = message & 0xf0;
    const int velocity = message >> 16 & 0xff;
    // In MIDI a note-on with velocity 0 ends a note.
    const bool isNoteOn = status == kNoteOn && velocity > 0;
    const auto stave = staves_.find(record.staveIndex);
    const bool isSilent = stave != staves_.end() && stave->second == StaveOutput::Silent;
    // Note-offs still pass, so that a note begun before the stave was silenced can end.
    if (isSilent && (isNoteOn || IsPedal(message))) return;
    // Other staves in the map play at half velocity. It stays at 1 or more, since 0 would turn the
    // note-on into a note-off.
    if (stave != staves_.end() && isNoteOn)
        message = WithVelocity(message, std::max(velocity / 2, 1));
    if (record.isWritten) {
        const int key = message >> 8 & 0x7f;
        // Kept by port, because the same channel and key on another port is a different note.
        SharedKeys& keys = keys_[record.port];
        if (isNoteOn)
            keys.Press(message & 15, key, record.staveIndex);
        else if (keys.Release(message & 15, key, record.staveIndex) == 0)
            return; // the synthesiser needs one for all
    }
    SendEventToPort(message, record.port, record.GetSound());
}

// It can reset the sounds of the channels.
void AudioFileOutput::SendSystemExclusive(std::span<const uint8_t> data, bool, int32_t) {
    synthesiser_.SendSystemExclusive(data.data(), data.size());
    // With nothing known, the next note on each channel chooses its sound again.
    sounds_.clear();
}

// The sampler finds sounds by what is asked for. Here each gets a channel for itself.
void AudioFileOutput::SendEventToPort(ShortMessage message, int32_t port,
                                      const SoundRequest& sound) {
    const MIDIEquipment* const equipment = GetEquipment().FindPort(port);
    if (!equipment || equipment->kind != MIDIEquipment::Kind::Sampler) {
        const bool isNoteOn = (message & 0xf0) == kNoteOn && message >> 16 & 0xff;
        if (isNoteOn) ChooseSound(message & 15, port, sound.patch);
        return Send(message, port);
    }
    // The channel already has the sound that was asked for, and a change here would spoil it for
    // later notes.
    if (ChoosesSound(message)) return;
    synthesiser_.Send(message & ~ShortMessage{15}, FindSamplerChannel(sound, equipment->type));
}

// A sound's place in the list determines its channel: the first gets the last channel, the next
// the one below. The list must therefore keep its order. Channels 0 to 15 are left to the first
// port. Once the list is full, further sounds share channel 16 and play with the sound already
// there.
int AudioFileOutput::FindSamplerChannel(const SoundRequest& sound, const MIDIDeviceType* type) {
    constexpr int kLast = platform::Synthesiser::kChannels - 1;
    constexpr int kMostSounds = kLast + 1 - kChannelsPerPort;
    const auto known = std::find(samplerSounds_.begin(), samplerSounds_.end(), sound);
    const int index = std::min(static_cast<int>(known - samplerSounds_.begin()), kMostSounds - 1);
    const int channel = kLast - index;
    if (known != samplerSounds_.end() || samplerSounds_.size() == kMostSounds) return channel;
    samplerSounds_.push_back(sound);
    const int bank = type ? GetBankName(type->bankMap, sound.patch).ToInt() : 0;
    synthesiser_.SelectSound(channel, bank, sound.patch.program);
    return channel;
}

// Staves can share a channel, so each note asks for its own sound.
void AudioFileOutput::ChooseSound(int channel, int32_t port, const MIDIPatch& patch) {
    const std::pair place(port, channel);
    const auto known = sounds_.find(place);
    const bool isKnown = known != sounds_.end() && known->second == patch;
    if (!sendsPrograms_ || !patch.defined || isKnown) return;
    const int control = kControlChange | channel;
    // The bank goes before the program, because in MIDI it takes effect with the next program
    // change.
    if (patch.bankHigh != MIDIPatch::kNoBank)
        Send(PackMessage(control, kBankHighController, patch.bankHigh), port);
    if (patch.bankLow != MIDIPatch::kNoBank)
        Send(PackMessage(control, kBankLowController, patch.bankLow), port);
    if (patch.program != kNoProgram)
        Send(PackMessage(kProgramChange | channel, patch.program), port);
    // Stored after sending, because Send forgets the sound of a place with each message that
    // chooses one.
    sounds_[place] = patch;
}

void AudioFileOutput::Send(ShortMessage message, int32_t port) {
    // Port 2 gets channels 32 to 47. Negative ports use the first group, and those too high share
    // the last.
    const int firstChannel = std::clamp(port, 0, kPorts - 1) * kChannelsPerPort;
    const int channel = message & 15;
    if (ChoosesSound(message)) sounds_.erase({port, channel});
    const bool choosesKit = (message & 0xf0) == kProgramChange && channel == kDrumChannel;
    // On later groups the kit is selected from the drum bank directly; on the first the program
    // change goes through unchanged.
    if (firstChannel > 0 && choosesKit)
        return synthesiser_.SelectSound(firstChannel + channel, platform::Synthesiser::kDrumBank,
                                        message >> 8 & 127);
    synthesiser_.Send(message, firstChannel);
}

void AudioFileOutput::SetStaveMute(int staveIndex, StaveOutput output) {
    if (output == StaveOutput::Sounds)
        staves_.erase(staveIndex);
    else
        staves_[staveIndex] = output;
}

void AudioFileOutput::SetStaveVolume(int, int volume, const OutputAddress& address) {
    Send(PackMessage(kControlChange | address.channel, kVolumeController, volume), address.port);
}

void AudioFileOutput::SetStavePan(int, int pan, const OutputAddress& address) {
    Send(PackMessage(kControlChange | address.channel, kPanController, pan), address.port);
}

PlayOutput::TakenBack AudioFileOutput::TakeBackBlocks() {
    const int count = static_cast<int>(blocks_.size());
    blocks_.clear();
    return {nullptr, count};
}

void AudioFileOutput::Stop(bool) {
    // With the queue empty, RenderBlock answers false and the export loop ends.
    blocks_.clear();
}

void AudioFileOutput::Finish(bool letsNotesFade) {
    const int rate = synthesiser_.GetSettings().sampleRate;
    // Renders tenths of a second until the synthesiser falls silent, but at most 100 of them,
    // which is 10 seconds.
    for (int part = 0; letsNotesFade && synthesiser_.IsSounding() && part < kLongestFade * 10;
         ++part)
        Render(rate / 10);
    file_.Finish();
}
