#include "playback/render/midi_renderer.h"

#include "score/instruments/stave_channel.h"
#include "score/music.h"
#include "score/playback/playback_data.h"
#include "score/stave.h"
#include "score/system_stave.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double kMicrosecondsPerMinute = 60000000;
constexpr double kSlowestTempo = 0xffffff; // in the bytes of its event
constexpr int kHighestValue = 127;
constexpr int kShortestNote = 2; // ticks

} // namespace

MIDIRenderer::MIDIRenderer(const Music& music, const StaveOutputs& outputs, Purpose purpose)
    : music_(music), options_(music.GetPlaybackData().options), outputs_(outputs),
      purpose_(purpose), meter_(music) {}

MIDIRenderer::~MIDIRenderer() = default;

void MIDIRenderer::SelectStave(int index) {
    staveIndex_ = index;
    const StaveChannel* const click = &music_.GetSystemStave().GetClick();
    channel_ = index < 0 ? click : &music_.GetStaveAt(index).GetChannel();
    address_ = outputs_.GetAddress(*channel_);
    patch_ = index < 0 ? channel_->GetMIDIPatch() : staves_[index]->GetSound();
}

MIDIEvent MIDIRenderer::MakeEvent(int position, ShortMessage message) const {
    MIDIEvent event(GetBarStartTick() + position, staveIndex_, message);
    event.port = std::max(address_.port, 0);
    event.position = static_cast<int16_t>(position);
    event.patch = patch_;
    return event;
}

void MIDIRenderer::AddEvent(MIDIEvent event) {
    if (mode_ == Mode::Chase) return;
    if (!IsAtEnd()) event.bar = GetSpan().bar;
    event.playedBar = entry_;
    pending_.push_back(std::move(event));
}

void MIDIRenderer::AddMarker(MetaType type, int position) {
    if (mode_ != Mode::Normal) return;
    MIDIEvent event = MakeEvent(position, 0);
    event.SetMarker(type, entry_);
    AddEvent(std::move(event));
}

void MIDIRenderer::AddTimedNote(const TimedNote& note) {
    TimedNote whole = note;
    whole.end = std::max(note.end, note.start + kShortestNote);
    AddNoteOn(whole);
    AddNoteOff(note.pitch, whole.end);
}

void MIDIRenderer::AddNoteOn(const TimedNote& note) {
    if (mode_ != Mode::Normal) return;
    const int velocity = std::clamp(note.velocity, 1, kHighestValue);
    MIDIEvent event =
        MakeEvent(note.start, PackMessage(kNoteOn | address_.channel, note.pitch / 2, velocity));
    event.duration = static_cast<int16_t>(note.end - note.start);
    event.isExpressive = true;
    event.tag = reinterpret_cast<uintptr_t>(note.source);
    AddEvent(std::move(event));
}

void MIDIRenderer::AddNoteOff(uint8_t pitch, int position, int velocity) {
    if (mode_ != Mode::Normal) return;
    MIDIEvent event =
        MakeEvent(position, PackMessage(kNoteOff | address_.channel, pitch / 2, velocity));
    event.isExpressive = true;
    AddEvent(std::move(event));
}

void MIDIRenderer::AddProgramChange(const MIDIPatch& patch, int position) {
    patch_ = patch;
    if (mode_ != Mode::Normal || !options_.GetSendProgramChanges()) return;
    if (options_.GetSendBankChangesMSB() && patch.bankHigh != MIDIPatch::kNoBank)
        AddControlChange(kBankHighController, patch.bankHigh, position);
    if (options_.GetSendBankChangesLSB() && patch.bankLow != MIDIPatch::kNoBank)
        AddControlChange(kBankLowController, patch.bankLow, position);
    AddEvent(MakeEvent(position, PackMessage(kProgramChange | address_.channel, patch.program)));
}

void MIDIRenderer::AddControlChange(int controller, int value, int position) {
    if (mode_ != Mode::Normal) return;
    AddEvent(MakeEvent(position, PackMessage(kControlChange | address_.channel, controller,
                                             std::clamp(value, 0, kHighestValue))));
}

void MIDIRenderer::AddPan(int value, int position) {
    constexpr int width = 100;
    AddControlChange(outputs_.GetControllers(*channel_).pan,
                     ((value + width) * kHighestValue + width) / (2 * width), position);
}

void MIDIRenderer::AddReverb(int value, int position) {
    AddControlChange(outputs_.GetControllers(*channel_).reverb, value, position);
}

void MIDIRenderer::SetTempo(double quartersPerMinute, int position, const Item* source) {
    if (quartersPerMinute <= 0) return;
    tempo_ = quartersPerMinute;
    if (mode_ == Mode::Chase) return;
    MIDIEvent event = MakeEvent(position, 0);
    event.SetTempo(
        static_cast<uint32_t>(std::min(kMicrosecondsPerMinute / quartersPerMinute, kSlowestTempo)));
    event.tag = reinterpret_cast<uintptr_t>(source);
    AddEvent(std::move(event));
}

void MIDIRenderer::AddTimeSignature(const Meter& meter, int position) {
    if (mode_ != Mode::Normal) return;
    MIDIEvent event = MakeEvent(position, 0);
    event.SetTimeSignature(meter);
    AddEvent(std::move(event));
}

void MIDIRenderer::AddKeySignature(int sharps, bool isMajor, int position) {
    if (mode_ != Mode::Normal) return;
    MIDIEvent event = MakeEvent(position, 0);
    event.SetKeySignature(sharps, !isMajor);
    AddEvent(std::move(event));
}

double MIDIRenderer::NormalDeviate() {
    for (;;) {
        const double u = 2 * Random() - 1;
        const double w = 2 * Random() - 1;
        const double square = u * u + w * w;
        if (square > 0 && square < 1) return u * std::sqrt(-2 * std::log(square) / square);
    }
}
