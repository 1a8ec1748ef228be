/*
 * Turns notes, controllers, tempi and signatures into MIDI events and gathers them in `pending_`.
 * SelectStave sets the channel, output and patch that the following calls use. Most events are
 * made in normal mode only, whereas tempo events are left out just while chasing. SetTempo keeps a
 * sorted list of tempi, from which times in seconds are converted to ticks. Holds are gathered
 * first and turned into tempo events together by PlayTempoHolds, because they concern all staves.
 */
#include "playback/render/midi_renderer.h"

#include "playback/items/chord_playback.h"
#include "score/instruments/stave_channel.h"
#include "score/items/item.h"
#include "score/music.h"
#include "score/playback/playback_data.h"
#include "score/staves/stave.h"
#include "score/staves/system_stave.h"
#include "sounds/rpn_messages.h"

#include <algorithm>
#include <cmath>
#include <set>

namespace {

constexpr double kMicrosecondsPerMinute = 60000000;
constexpr double kMicrosecondsPerSecond = 1000000;
constexpr double kSlowestTempo = 0xffffff; // in the bytes of its event
constexpr int kHighestValue = 127;
constexpr int kShortestNote = 2; // ticks

} // namespace

MIDIRenderer::MIDIRenderer(const Music& music, const StaveOutputs& outputs, Purpose purpose)
    : music_(music), options_(music.GetPlaybackData().options), outputs_(outputs),
      purpose_(purpose), staveWords_(music.GetPlaybackData().staveKeywords),
      systemWords_(music.GetPlaybackData().systemKeywords),
      meter_(music), tempi_{{0, MeterPlayState::kFirstTempo}} {}

MIDIRenderer::~MIDIRenderer() = default;

void MIDIRenderer::SelectStave(int index) {
    staveIndex_ = index;
    const StaveChannel* const click = &music_.GetSystemStave().GetClick();
    channel_ = index < 0 ? click : &music_.GetStaveAt(index).GetChannel();
    address_ = outputs_.GetAddress(*channel_);
    // The click has no play state and takes the patch of its channel. For a real stave, its play
    // state has to exist in `staves_` by now.
    patch_ = index < 0 ? channel_->GetMIDIPatch() : staves_[index]->GetSound();
}

MIDIEvent MIDIRenderer::MakeEvent(int position, ShortMessage message) const {
    MIDIEvent event(GetBarStartTick() + position, staveIndex_, message);
    // A negative port, which stands for no output, is written as the first one.
    event.port = std::max(address_.port, 0);
    event.position = static_cast<int16_t>(position);
    event.patch = patch_;
    return event;
}

void MIDIRenderer::AddEvent(MIDIEvent event) {
    if (mode_ == Mode::Chase) return;
    // At the end there is no span from which a bar could be taken.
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

// The metronome, on the system stave, keeps strict time.
int MIDIRenderer::Express(int position) {
    return timeMap_ && staveIndex_ >= 0 ? timeMap_->MapPosition(position, GetBarStartTick())
                                        : position;
}

void MIDIRenderer::AddKey(ShortMessage message, int position, int time, const TimedNote& note) {
    if (mode_ != Mode::Normal) return;
    // A note with a sound of its own brings its channel and patch along, but still goes to the
    // port of the stave.
    const bool isOther = note.sound.IsUsed();
    MIDIEvent event =
        MakeEvent(position, message | (isOther ? note.sound.channel : address_.channel));
    if (isOther) event.patch = note.sound.patch;
    // `position` is the place in the score, `time` the one after rubato. Only the time of the
    // event moves; its position stays as written.
    event.time += time - position;
    event.duration = static_cast<int16_t>(note.end - note.start);
    event.isExpressive = true;
    // An odd pitch lies between two keys: 121 is sent as key 60 and marked as a quarter tone.
    event.isQuarterTone = note.pitch % 2 != 0;
    hasQuarterTones_ |= event.isQuarterTone;
    event.tag = reinterpret_cast<uintptr_t>(note.source);
    AddEvent(std::move(event));
}

void MIDIRenderer::AddTimedNote(const TimedNote& note) {
    const int start = AddNoteOn(note);
    // Rubato can bring the end of a short note up to its start or before it. The note off comes at
    // least two ticks after the note on.
    AddKey(PackMessage(kNoteOff, note.pitch / 2), note.end,
           std::max(Express(note.end), start + kShortestNote), note);
}

int MIDIRenderer::AddNoteOn(const TimedNote& note) {
    const int start = Express(note.start);
    // A note on with velocity 0 means note off in MIDI, so 1 is the least.
    const int velocity = std::clamp(note.velocity, 1, kHighestValue);
    AddKey(PackMessage(kNoteOn, note.pitch / 2, velocity), note.start, start, note);
    return start;
}

void MIDIRenderer::AddNoteOff(uint8_t pitch, int position, const OtherSound& sound) {
    AddKey(PackMessage(kNoteOff, pitch / 2), position, Express(position), {.sound = sound});
}

void MIDIRenderer::AddProgramChange(const MIDIPatch& patch, int position) {
    // Set before the tests, so that later events carry the right patch even if no program change
    // is sent.
    patch_ = patch;
    if (mode_ != Mode::Normal || !options_.GetSendProgramChanges()) return;
    // The bank has to come before the program: a device applies it with the next program change.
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
    // Adding `width` rounds to the nearest value: -100 gives 0, the middle gives 64 and 100 gives
    // 127.
    AddControlChange(outputs_.GetControllers(*channel_).pan,
                     ((value + width) * kHighestValue + width) / (2 * width), position);
}

void MIDIRenderer::AddReverb(int value, int position) {
    AddControlChange(outputs_.GetControllers(*channel_).reverb, value, position);
}

void MIDIRenderer::AddSustain(bool on, int position) {
    const StaveOutputs::Controllers& controllers = outputs_.GetControllers(*channel_);
    AddControlChange(controllers.sustainPedal, on ? controllers.sustainOn : controllers.sustainOff,
                     position);
}

std::optional<MIDIPatch> MIDIRenderer::FindSound(const String& name) const {
    return outputs_.FindSound(*channel_, name);
}

void MIDIRenderer::SetBendRange(int semitones, int position) {
    if (mode_ != Mode::Normal) return;
    // The messages build on each other, so they are added in the order given, all at one position.
    for (const ShortMessage message : PitchBendSensitivityRPN(address_.channel, semitones, 0))
        AddEvent(MakeEvent(position, message));
}

void MIDIRenderer::AddPitchBend(double amount, int position) {
    constexpr int centre = 8192;
    constexpr int highest = 2 * centre - 1;
    constexpr int bits = 7;
    // An amount of 0 gives 8192, the middle of 14 bits, and 0.5 gives 12288. A full 1 would give
    // 16384, one too many, and is cut to 16383.
    const int value = std::clamp(static_cast<int>(amount * centre) + centre, 0, highest);
    // The low seven bits go first: 12288 is sent as 0 and 96.
    AddMessage(kPitchBend, value & kHighestValue, value >> bits, position);
}

void MIDIRenderer::AddKeySwitch(int key, int position) {
    // Played as softly as possible, and released two ticks later.
    AddMessage(kNoteOn, key, 1, position);
    AddMessage(kNoteOff, key, 1, position + kShortestNote);
}

void MIDIRenderer::AddMessage(int status, int data1, int data2, int position) {
    if (mode_ != Mode::Normal) return;
    AddEvent(MakeEvent(position, PackMessage(status | address_.channel, data1, data2)));
}

void MIDIRenderer::AddSystemExclusive(bool isPart, std::vector<uint8_t> bytes, int position) {
    constexpr uint8_t begin = 0xf0;
    constexpr uint8_t end = 0xf7;
    if (mode_ != Mode::Normal) return;
    // The event keeps its bytes without the opening one. A part of a longer message is left as it
    // is, since it need not begin or end there.
    if (!isPart && !bytes.empty() && bytes.front() == begin) bytes.erase(bytes.begin());
    // Tested after the opening byte is gone, so that a message of nothing else is dropped and
    // `back()` below has a byte to look at.
    if (bytes.empty()) return;
    if (!isPart && bytes.back() != end) bytes.push_back(end);
    MIDIEvent event = MakeEvent(position, 0);
    event.SetSystemExclusive(isPart, std::move(bytes));
    if (staveIndex_ >= 0) return AddEvent(std::move(event));
    std::set<int32_t> ports; // what concerns all staves goes to each of their outputs
    for (const auto& stave : music_.Staves())
        ports.insert(std::max(outputs_.GetAddress(stave->GetChannel()).port, 0));
    for (const int32_t port : ports) {
        event.port = port;
        AddEvent(event);
    }
}

void MIDIRenderer::AddText(MetaType type, const String& text, int position) {
    if (mode_ != Mode::Normal || purpose_ != Purpose::File || text.IsEmpty()) return;
    MIDIEvent event = MakeEvent(position, 0);
    event.SetText(type, text);
    AddEvent(std::move(event));
}

void MIDIRenderer::AddTempoEvent(double microsecondsPerQuarter, int position, const Item* source) {
    if (mode_ == Mode::Chase) return;
    MIDIEvent event = MakeEvent(position, 0);
    // The event has three bytes for the tempo. A tempo of 120 gives 500000; anything slower than
    // about 3.6 quarters a minute is cut to what fits.
    event.SetTempo(static_cast<uint32_t>(std::clamp(microsecondsPerQuarter, 1.0, kSlowestTempo)));
    event.tag = reinterpret_cast<uintptr_t>(source);
    AddEvent(std::move(event));
}

void MIDIRenderer::SetTempo(double quartersPerMinute, int position, const Item* source) {
    // Zero would be divided by below, and a negative tempo has no meaning.
    if (quartersPerMinute <= 0) return;
    position = std::max(position, startPosition_);
    const auto place = std::find_if(tempi_.rbegin(), tempi_.rend(), [&](const TempoChange& tempo) {
        return tempo.position <= position;
    });
    // Goes in right after the last change that isn't later, which keeps the list sorted. Of
    // several at one position the newest stands last, and GetTempo, searching from the back, finds
    // that one.
    tempi_.insert(place.base(), {position, quartersPerMinute});
    AddTempoEvent(kMicrosecondsPerMinute / quartersPerMinute, position, source);
}

double MIDIRenderer::GetTempo(int position) const {
    position = std::max(position, startPosition_);
    const auto change = std::find_if(tempi_.rbegin(), tempi_.rend(), [&](const TempoChange& tempo) {
        return tempo.position <= position;
    });
    // If all changes lie later, the first in the list has to do.
    return change == tempi_.rend() ? tempi_.front().tempo : change->tempo;
}

int MIDIRenderer::ToTicks(double seconds, int position) const {
    constexpr double secondsPerMinute = 60;
    constexpr double most = 1 << 24; // hours; sums of such times still fit
    // At 120 quarters a minute, half a second is one quarter note.
    return static_cast<int>(
        std::clamp(seconds * GetTempo(position) / secondsPerMinute * kQuarterNote, -most, most));
}

void MIDIRenderer::AddTempoHold(double seconds, int end) {
    if (mode_ != Mode::Chase && seconds > 0) holds_.push_back({end, seconds});
}

int MIDIRenderer::GetHoldLength(double seconds) {
    // One tick that lasts the whole hold may need a slower tempo than the event can express. The
    // length doubles until the tempo fits: five times the slowest tempo needs 8 ticks.
    int length = 1;
    for (double tempo = seconds * kQuarterNote * kMicrosecondsPerSecond; tempo >= kSlowestTempo;
         tempo /= 2)
        length *= 2;
    return length;
}

// Where the first of those begins that lead to what stands there.
int MIDIRenderer::FindGraceNotesBefore(int position) const {
    // Every voice of every stave is searched, as a hold stops them all. Without grace notes the
    // position itself comes back.
    int start = position;
    for (const auto& stave : staves_)
        for (int voice = 0; voice < kVoiceCount; ++voice)
            for (const StavePlayState::GraceNote& grace : stave->GetGraceNotes(voice))
                if (grace.position == position)
                    start =
                        std::min(start, GraceNoteStart(position, grace.dx, voice, *stave, *this));
    return start;
}

bool MIDIRenderer::IsSilent(const Item& item) const {
    const auto found = silentVoices_.find(staveIndex_);
    return found != silentVoices_.end() && item.SharesVoice(found->second);
}

// The last ticks of the notes that are held get a tempo so slow that they last as long as the hold.
// All staves hold together, and the longest hold counts.
void MIDIRenderer::PlayTempoHolds() {
    // Of holds that end together the longest comes first. The others are then skipped, because
    // `free` has reached their end.
    std::sort(holds_.begin(), holds_.end(), [](const TempoHold& a, const TempoHold& b) {
        return a.end != b.end ? a.end < b.end : a.seconds > b.seconds;
    });
    int free = startPosition_;
    for (const TempoHold& hold : holds_) {
        if (hold.end <= free) continue;
        // Grace notes come after the rest, in time.
        const int end = std::max(FindGraceNotesBefore(hold.end), free + 1);
        // What is left of a short note is played slower still.
        const int start = std::max(end - GetHoldLength(hold.seconds), free);
        // In microseconds per quarter. Two seconds spread over a quarter of a quarter note's ticks
        // give 8000000.
        const double tempo = hold.seconds * kQuarterNote * kMicrosecondsPerSecond / (end - start);

        const int32_t barStart = GetBarStartTick();
        // Tempo changes inside the stretch would break off the hold. Those at its two ends stay,
        // and the new events are added after them. Events before `firstNew_` aren't touched.
        const auto isCovered = [&](const MIDIEvent& event) {
            return event.metaType == MetaType::Tempo && event.time > barStart + start &&
                   event.time < barStart + end;
        };
        pending_.erase(std::remove_if(pending_.begin() + static_cast<ptrdiff_t>(firstNew_),
                                      pending_.end(), isCovered),
                       pending_.end());
        AddTempoEvent(tempo, start, nullptr);
        // Goes back to the tempo that is due at the end. The events are added without SetTempo, so
        // the slow tempo doesn't get into the list that GetTempo reads.
        AddTempoEvent(kMicrosecondsPerMinute / GetTempo(hold.end), end, nullptr);
        // The written end and not the sounding one, so that a later hold can't reach back over the
        // grace notes.
        free = hold.end;
    }
    holds_.clear();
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
    // The polar method: points of a square are drawn until one lies inside the unit circle. The
    // centre is refused as well, since the logarithm of 0 has no value. With even random numbers
    // from 0 to 1, the result has mean 0 and deviation 1.
    for (;;) {
        const double u = 2 * Random() - 1;
        const double w = 2 * Random() - 1;
        const double square = u * u + w * w;
        if (square > 0 && square < 1) return u * std::sqrt(-2 * std::log(square) / square);
    }
}
