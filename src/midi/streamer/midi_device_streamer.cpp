/*
 * Plays the queued blocks against the clock: Tick, under the lock, takes each record that is due,
 * sends it or turns it into a notification, and answers when it wants to be called again. Channel
 * messages pass through the mixer's levels and sounds and then go to the slot of their port, with
 * that slot's delay. Notifications wait for the longest latency instead. The mix, the slots, the
 * clock and the queue are shared with the player's calls, so all of this relies on mutex_ being
 * held.
 */
#include "midi/streamer/midi_device_streamer.h"

#include "midi/system/midi_exceptions.h"

#include <algorithm>
#include <cmath>

// What happens on the playback thread.

StreamTime MIDIDeviceStreamer::Tick() {
    const std::lock_guard lock(mutex_);
    const StreamTime now = now_();
    try {
        PlayDue(now);
        // Until here time_ stood at the due time of the last record played, which may lie before
        // now.
        time_ = now;
        if (now >= audition_.end) EndAudition();
        SendPending(now);
    } catch (const InterruptException& error) {
        isPaused_ = true; // until the player, who is told, stops
        notifications_.Push({Kind::DeviceFailed, error.GetCode()});
    } catch (const std::exception&) {
        // The next messages may fare better.
    }
    // The earliest of the audition's end, the next record and the first pending event. A paused
    // clock doesn't count, but pending events still do.
    StreamTime next = audition_.end;
    if (!isPaused_ && isRecordTimed_) next = std::min(next, clock_.GetEnd());
    if (!pending_.empty()) next = std::min(next, pending_.begin()->first);
    return next;
}

const MIDIDeviceStreamer::Record* MIDIDeviceStreamer::GetRecord() {
    while (!blocks_.empty()) {
        EventBlock& block = *blocks_.front();
        if (const Record* record = block.GetCurrent()) return record;
        // The label is taken before Clear, and the player is told last, when the block has left
        // the queue.
        PlaybackNotification notification{Kind::BlockPlayed};
        notification.block = block.label;
        block.Clear();
        blocks_.pop_front();
        notifications_.Push(notification);
    }
    return nullptr;
}

void MIDIDeviceStreamer::PlayDue(StreamTime now) {
    while (!isPaused_) {
        const Record* const record = GetRecord();
        if (!record) return;
        // The clock advances once for a record, though several ticks may find it still waiting;
        // without the flag its delta would be added each time.
        if (!isRecordTimed_) {
            clock_.Advance(record->delta);
            // Deltas of 480, 0 and 0 arm it at the first record only, so a chord reports one
            // position.
            isPositionArmed_ |= record->delta > 0;
            isRecordTimed_ = true;
        }
        if (clock_.GetEnd() > now) return;
        if (clock_.IsPastLimit()) {
            isPaused_ = true;
            notifications_.Push({Kind::EndOfRange});
            return;
        }
        time_ = clock_.GetEnd();
        isRecordTimed_ = false;
        // Before Play, so that a record is not played again if its device throws. The block stays
        // at the front meanwhile, as Play still reads the record's data from it.
        blocks_.front()->MoveOn();
        Play(*record);
    }
}

void MIDIDeviceStreamer::Play(const Record& record) {
    if (record.kind == EventKind::Meta) return PlayMeta(record);
    const bool isNoteOn = record.kind == EventKind::Channel && (record.message & 0xf0) == kNoteOn &&
                          record.message >> 16;
    // Before the check of the output, so that the player can follow the music without a sounding
    // device.
    if (isNoteOn) NotifyPosition(record);
    if (!isOutputEnabled_ || !FindSlot(record.port)) return;
    if (record.kind == EventKind::Channel) return PlayMessage(record);
    SendSysEx(std::span(blocks_.front()->GetData(record), record.dataLength),
              record.kind == EventKind::SystemExclusivePart, record.port);
}

void MIDIDeviceStreamer::PlayMeta(const Record& record) {
    switch (record.metaType) {
    case MetaType::Tempo:
        // This record's delta has been added by now, so the new tempo comes before the delta of
        // the next one.
        clock_.SetTempo(static_cast<uint32_t>(record.value));
        return NotifyTempo();
    case MetaType::TimeSignature:
        beatLength_ = static_cast<int>(record.value);
        return NotifyTempo();
    case MetaType::BarStart:
        return NotifyValue(Kind::BarStart, record.value);
    case MetaType::BarEnd:
        NotifyValue(Kind::BarEnd, record.value);
        return NotifyPosition(record);
    case MetaType::TimeCode:
        return NotifyValue(Kind::TimeCode, record.value);
    case MetaType::Position:
        return NotifyPosition(record);
    default:
        return;
    }
}

// Whether a pedal comes up, or a key that a text has pressed, which the stave has put down on the
// device. That happens also when the stave is silent by then.
bool MIDIDeviceStreamer::LetsGo(const Record& record, bool isSilent) {
    const int status = record.message & 0xf0;
    const bool isKey = (status == kNoteOn || status == kNoteOff) && !record.isWritten;
    if (!isKey && !IsPedal(record.message)) return false;
    auto& held = mix_[record.staveIndex].held;
    // Gives a note-off the form of its note-on: 0x3C82, key 60 on channel nibble 2, becomes
    // 0x3C92. The value is cut off, so that both find the same element of the set.
    const ShortMessage first = (isKey ? kNoteOn : kControlChange) | (record.message & 0xff0f);
    const bool isDown = status != kNoteOff && record.message >> 16 & 0x7f;
    if (!isDown) return held.erase({record.port, first}) > 0;
    // A silent stave's press isn't noted, so its release finds nothing and is left out too.
    if (!isSilent) held.emplace(record.port, first);
    return false;
}

void MIDIDeviceStreamer::PlayMessage(const Record& record) {
    constexpr int kLoudest = 127;
    const bool isSilent = Scale(record.staveIndex, kLoudest) <= 0; // with all that belongs to it
    // LetsGo must run first, also for a stave that sounds, because it keeps the list of what is
    // held. Written note-offs of a silent stave stop here: SetStaveMute has ended those notes.
    if (!LetsGo(record, isSilent) && isSilent) return;
    DeviceSlot& slot = *FindSlot(record.port);
    const StreamTime delay = slot.delay;
    const int status = record.message & 0xf0;
    const int channel = record.message & 15;
    const bool isNote = status == kNoteOn || status == kNoteOff;
    if (!isNote) {
        if (slot.device->WantsNotesWithSound())
            return SendToStave(record.message, record.port, record.GetSound(), delay);
        return Send(record.message, record.port, delay);
    }

    const int key = record.message >> 8 & 0x7f;
    const int written = record.message >> 16 & 0x7f;
    // A note that is written stays one: velocity 1 at level 50 scales to 0, which would mean a
    // note-off, and is raised to 1. A written 0 remains 0.
    const int velocity = std::max(Scale(record.staveIndex, written), std::min(written, 1));
    // SetStaveMute needs it for the note-offs that it sends by itself.
    mix_[record.staveIndex].lastRequest = record.GetSound();
    const bool isNoteOn = status == kNoteOn && velocity > 0;
    if (isNoteOn) {
        PlaybackNotification level{Kind::Level, velocity * GetVolume(record) / kLoudest};
        level.staveIndex = record.staveIndex;
        Notify(level);
        if (!slot.device->WantsNotesWithSound()) ChooseSound(record, delay);
    }
    int count = 1;
    if (record.isWritten && isNoteOn) slot.keys.Press(channel, key, record.staveIndex);
    // The shared keys answer how many note-offs have to go out; with 0 the loop below sends
    // nothing. Other notes go once.
    if (record.isWritten && !isNoteOn) count = slot.keys.Release(channel, key, record.staveIndex);
    for (const ShortMessage message = PackMessage(record.message, key, velocity); count > 0;
         --count) {
        slot.CountNote(message);
        SendNote(message, record.port, record.GetSound(), delay);
    }
}

// The mixer's choice goes before the written one, but needs no bank of its own.
void MIDIDeviceStreamer::ChooseSound(const Record& record, StreamTime delay) {
    // With bank 8 and program 5 written, a choice of program 40 without a bank gives bank 8,
    // program 40.
    MIDIPatch patch = record.patch;
    const std::optional<MIDIPatch>& chosen = mix_[record.staveIndex].sound;
    if (chosen && chosen->defined) {
        patch.defined = true;
        patch.program = chosen->program;
        if (chosen->bankHigh != MIDIPatch::kNoBank) patch.bankHigh = chosen->bankHigh;
        if (chosen->bankLow != MIDIPatch::kNoBank) patch.bankLow = chosen->bankLow;
    }
    SendPatch(patch, {record.port, static_cast<int32_t>(record.message & 15)}, delay);
}

int MIDIDeviceStreamer::GetVolume(const Record& record) {
    const DeviceSlot& slot = *FindSlot(record.port);
    return slot.device->WantsNotesWithSound()
               ? mix_[record.staveIndex].volume
               : slot.GetVolume(static_cast<int>(record.message & 15));
}

int MIDIDeviceStreamer::Scale(int staveIndex, int value) const {
    constexpr int kMiddle = 64;
    const auto mix = mix_.find(staveIndex);
    if (mix == mix_.end()) return value > 0 ? kMiddle : 0;
    return mix->second.level * value / 100;
}

void MIDIDeviceStreamer::Notify(PlaybackNotification notification) {
    PendingEvent event;
    event.notification = notification;
    // A slot's delay and its device's latency add up to this, so the player hears of a note as it
    // sounds.
    SendEvent(event, longestLatency_);
}

void MIDIDeviceStreamer::NotifyValue(Kind kind, int64_t value) {
    Notify({kind, value});
}

// One for all that sounds at a time. Where nobody plays, bars that begin are told.
void MIDIDeviceStreamer::NotifyPosition(const Record& record) {
    const bool isOfSystemStave = record.staveIndex == -1;
    const bool isBegunBar = record.metaType == MetaType::Position && record.bar > 0;
    // With reportsEveryPosition_ the other staves report, without it the system stave does; a bar
    // that begins passes in both cases. A record turned away leaves the flag armed for the next
    // one at the same time.
    if (!isPositionArmed_ || (isOfSystemStave == reportsEveryPosition_ && !isBegunBar)) return;
    isPositionArmed_ = false;
    PlaybackNotification position{Kind::Position};
    position.playedBar = record.playedBar;
    position.bar = record.bar;
    position.position = record.position;
    Notify(position);
}

void MIDIDeviceStreamer::NotifyTempo() {
    PlaybackNotification tempo{Kind::Tempo};
    // A beat of 384 ticks at 120 quarters a minute gives 80 beats. A length of 0 counts as 1, to
    // avoid a division by zero.
    const double beats = clock_.GetQuartersPerMinute() * 256 / std::max(beatLength_, 1);
    tempo.beatsPerMinute = static_cast<float>(std::round(beats));
    Notify(tempo);
}
