/*
 * Plays what comes in from a MIDI keyboard at once and tells listeners of it afterwards. The
 * driver's call, under the lock, sorts a message into note, pedal or other, sends it to the port
 * and channel of a target if it is to sound, and queues the event; one post then lets the window
 * thread hand the whole queue to the listeners. A key or pedal that goes down keeps a copy of its
 * target, so its release finds the same place after the target has changed. Closing stops the
 * device first and then releases whatever is still down.
 */
#include "midi/input/midi_in_play.h"

#include "core/logging/exceptions.h"
#include "midi/system/midi_sys.h"

#include <algorithm>
#include <utility>

namespace {

ShortMessage WithKey(ShortMessage message, uint8_t key) {
    return PackMessage(message, key, message >> 16);
}

} // namespace

MIDIInPlay::MIDIInPlay(PlayOutput& output) : output_(output), poster_(1) {}

MIDIInPlay::~MIDIInPlay() {
    // Closing must come first: a device that still runs could post to this object again after
    // Forget.
    Close();
    poster_.Forget(this);
}

void MIDIInPlay::Open(int input) {
    Close();
    MIDISys* const system = MIDISys::Get();
    if (!system || input < 0) return;
    device_ = system->OpenInput(input, *this);
    if (device_) startTime_ = device_->Start();
}

// Without the lock: closing waits for a message that is being heard, which needs it.
void MIDIInPlay::Close() {
    device_.reset();
    const std::lock_guard lock(mutex_);
    // A key pressed while thru was off has sounded nowhere, so it is forgotten without a note off.
    for (HeldKey& held : heldKeys_)
        if (const uint8_t key = std::exchange(held.key, kNoKey); key != kNoKey && held.isHeard)
            Play(PackMessage(kNoteOff, key), held.target);
    for (const auto& [controller, target] : std::exchange(pedals_, {}))
        Play(PackMessage(kControlChange, controller), target);
}

void MIDIInPlay::SetTarget(const Target& target, const std::optional<Split>& split) {
    const std::lock_guard lock(mutex_);
    target_ = target;
    split_ = split;
}

void MIDIInPlay::SetThru(bool isOn) {
    const std::lock_guard lock(mutex_);
    isThru_ = isOn;
}

void MIDIInPlay::RemoveListener(MIDIInPlayCallback& listener) {
    // The entry is only blanked, because OnPost may be walking the list by index; it erases the
    // blanks when it is done.
    std::replace(listeners_.begin(), listeners_.end(), &listener,
                 static_cast<MIDIInPlayCallback*>(nullptr));
}

// --- On the thread of the driver ---

void MIDIInPlay::OnMIDIIn(WindowsMIDIInDevice&, ShortMessage message, uint32_t time) {
    const std::lock_guard lock(mutex_);
    MIDIInEvent event{static_cast<int32_t>(time), message};
    constexpr int kSystemMessages = 0xf0;
    if (event.IsNoteOn() || event.IsNoteOff())
        PlayNote(event);
    else if (IsPedal(message))
        PlayPedal(message);
    else if (isThru_ && event.GetStatus() != kSystemMessages)
        Play(message, target_);
    waiting_.push_back(event);
    // Only the first event of a batch posts. OnPost clears the flag under the same lock with which
    // it takes the queue, so an event that comes later posts anew and none is left lying.
    if (!std::exchange(isPosted_, true)) poster_.Post(this, 0);
}

uint8_t MIDIInPlay::MapKey(const Target& target, int key) {
    if (target.keys) return (*target.keys)[key];
    const int sounding = key + target.transposition;
    // With a transposition of 12, key 60 sounds as 72, while key 120 would be 132 and gives
    // kNoKey, which keeps it silent.
    return sounding >= 0 && sounding < 128 ? static_cast<uint8_t>(sounding) : kNoKey;
}

MIDIInPlay::HeldKey MIDIInPlay::Press(int key) const {
    if (!split_) return {target_, MapKey(target_, key), isThru_};
    // The split key itself belongs to the upper part: with a split at 60, key 59 plays the lower
    // target and 60 the upper.
    const bool isLower = key < split_->key;
    const Target& target = isLower ? split_->lower : target_;
    return {target, MapKey(target, key), isThru_, isLower ? kLowerChannel : kUpperChannel};
}

// Listeners are told the pitch that sounds; what a key means among drums they find out themselves.
void MIDIInPlay::PlayNote(MIDIInEvent& event) {
    HeldKey& held = heldKeys_[event.GetKey()];
    const ShortMessage message = event.message;
    if (held.key != kNoKey && held.isHeard && event.IsNoteOn()) // its end was lost
        Play(PackMessage(kNoteOff, held.key), held.target);
    if (event.IsNoteOn()) held = Press(event.GetKey());
    // Either the key maps to nothing, or this is a release without a known press. Nothing sounds,
    // but the caller still queues the event as it came.
    if (held.key == kNoKey) return;

    if (!held.target.keys) event.message = WithKey(message, held.key);
    if (held.channel)
        event.message =
            (event.message & ~ShortMessage{15}) | static_cast<ShortMessage>(*held.channel);
    if (event.IsNoteOn() && held.isHeard) PlaySound(held.target, event.GetVelocity());
    if (held.isHeard) Play(WithKey(message, held.key), held.target);
    // Only now, since the note off above still needs the key and target kept at the press.
    if (event.IsNoteOff()) held.key = kNoKey;
}

// It comes up where it went down.
void MIDIInPlay::PlayPedal(ShortMessage message) {
    const int controller = message >> 8 & 0x7f;
    const bool isDown = (message >> 16 & 0x7f) > 0;
    // A pedal that sends several values on its way down keeps its first target, as try_emplace
    // leaves an existing entry alone.
    if (isDown && isThru_) pedals_.try_emplace(controller, target_);
    const auto pedal = pedals_.find(controller);
    if (pedal == pedals_.end()) return;
    Play(message, pedal->second);
    if (!isDown) pedals_.erase(pedal);
}

void MIDIInPlay::PlaySound(const Target& target, int velocity) {
    const MIDIPatch& patch = target.sound.patch;
    // The bank goes before the program, because a MIDI bank select takes effect only with the next
    // program change.
    Play(PackMessage(kControlChange, kBankHighController, patch.bankHigh), target);
    Play(PackMessage(kControlChange, kBankLowController, patch.bankLow), target);
    Play(PackMessage(kProgramChange, patch.program), target);
    if (target.needsVolume)
        Play(PackMessage(kControlChange, kModulationController, velocity), target);
}

void MIDIInPlay::Play(ShortMessage message, const Target& target) {
    if (target.address.port < 0) return;
    // The channel replaces the low four bits: a note on 0x90 for channel 9 leaves as 0x99.
    const ShortMessage addressed =
        (message & ~ShortMessage{15}) | static_cast<ShortMessage>(target.address.channel);
    try {
        output_.SendEventToPort(addressed, target.address.port, target.sound);
    } catch (const InterruptException&) {
        // The player tells the user when a device fails; here the next key may do better.
    }
}

// --- On the thread of the windows ---

void MIDIInPlay::OnPost(int, void*, intptr_t) {
    std::deque<MIDIInEvent> events;
    {
        const std::lock_guard lock(mutex_);
        events.swap(waiting_);
        isPosted_ = false;
    }
    for (const MIDIInEvent& event : events)
        for (size_t i = 0; i < listeners_.size(); ++i) // they may come and go meanwhile
            if (listeners_[i]) listeners_[i]->OnMIDIIn(event);
    std::erase(listeners_, nullptr);
}
