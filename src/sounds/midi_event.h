#pragma once

#include "core/text/utf16_string.h"
#include "sounds/midi_message.h"

#include <span>
#include <vector>

struct Meter;

enum class EventKind : uint8_t {
    Channel = 0,
    SystemExclusive = 0xf0,
    SystemExclusivePart = 0xf7, // goes on with one that was sent before
    Meta = 0xff,
};

// Meta events of MIDI files, and a few that only the player and the streamer exchange.
enum class MetaType : int16_t {
    None = -1,
    Text = 1,
    Rights = 2,
    TrackName = 3,
    InstrumentName = 4,
    Lyric = 5,
    Marker = 6,
    CuePoint = 7,
    ChannelPrefix = 0x20,
    Tempo = 0x51,
    TimeSignature = 0x58,
    KeySignature = 0x59,
    SequencerSpecific = 0x7f,
    BarStart = 0xe8,
    BarEnd = 0xe9,
    TimeCode = 0xea,
    Position = 0xee,
    BarEndPosition = 0xef,
};

// One timed message of a score that is being played or written to a MIDI file, with the place it
// comes from.
struct MIDIEvent {
    MIDIEvent() = default;
    MIDIEvent(int32_t time, int32_t staveIndex, ShortMessage message)
        : time(time), message(message), staveIndex(staveIndex) {}

    int32_t time = 0; // ticks, 256 to a quarter note
    EventKind kind = EventKind::Channel;
    MetaType metaType = MetaType::None;
    ShortMessage message = 0;  // of channel messages
    std::vector<uint8_t> data; // of all others, without the leading 0xF0

    int32_t port = 0;       // the output that plays it
    int32_t staveIndex = 0; // -1: the system stave
    int32_t playedBar = 0;  // index into the order in which bars are played
    int16_t bar = 0;
    int16_t position = 0;       // in the bar
    int16_t duration = 0;       // of a note, in ticks
    bool isExpressive = false;  // follows the rubato
    bool isQuarterTone = false; // above the key of its message
    MIDIPatch patch;            // the stave's sound
    int32_t beatLength = 0;     // of a time signature, in ticks
    uintptr_t tag = 0;          // names what made the event to whoever made it; never read through

    bool IsNoteOff() const;
    bool IsSystemExclusive() const {
        return kind == EventKind::SystemExclusive || kind == EventKind::SystemExclusivePart;
    }

    void SetTempo(uint32_t microsecondsPerQuarter);
    void SetTimeSignature(const Meter& meter);
    void SetKeySignature(int sharps, bool isMinor);
    void SetChannelPrefix(int channel);
    void SetSystemExclusive(bool isPart, std::vector<uint8_t> bytes);
    void SetSequencerSpecific(std::vector<uint8_t> bytes);
    void SetMarker(MetaType type, int32_t value = 0);
    void SetTimeCode(int64_t time);
    // The code page is an index of core/text/code_page.h. As it stands, UTF-8.
    void SetText(MetaType type, const String& text, int codePage = -1);
    String GetText() const; // of a UTF-8 one

    // The bytes of a meta event as one number, high byte first.
    int64_t GetValue() const;

private:
    void SetMeta(MetaType type, std::vector<uint8_t> bytes);
};

// Puts events, given in the order in which they were made, into the order in which they are sent:
// by time; at one time note-offs go first.
void SortEvents(std::span<MIDIEvent> events);
