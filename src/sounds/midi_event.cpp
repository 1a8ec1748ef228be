/*
 * Fills the events that are played or written to a MIDI file. The setters for meta events all end
 * in SetMeta, which sets kind, type and bytes together; numbers are stored high byte first, and
 * GetValue reads them back. Time, stave and bar are left to the caller, and SortEvents puts the
 * finished events in order.
 */
#include "sounds/midi_event.h"

#include "core/text/code_page.h"
#include "core/text/text_buffer.h"
#include "score/bars/bar_position.h"
#include "score/signatures/meter.h"

#include <algorithm>
#include <bit>

namespace {

constexpr int kClocksPerQuarter = 24;
constexpr uint8_t kThirtySecondsPerQuarter = 8;

std::vector<uint8_t> BigEndian(uint64_t value, int length) {
    std::vector<uint8_t> bytes(length);
    // Fills from the last byte backwards and drops what doesn't fit: 500000 in 3 bytes gives 07 A1
    // 20.
    for (auto byte = bytes.rbegin(); byte != bytes.rend(); ++byte, value >>= 8)
        *byte = static_cast<uint8_t>(value);
    return bytes;
}

} // namespace

bool MIDIEvent::IsNoteOff() const {
    if (kind != EventKind::Channel) return false;
    const int status = message & 0xf0;
    // A note-on with velocity 0 counts as well, so 0x90 with key 60 and velocity 0 is a note-off.
    return status == kNoteOff || (status == kNoteOn && (message >> 16 & 0xff) == 0);
}

void MIDIEvent::SetMeta(MetaType type, std::vector<uint8_t> bytes) {
    kind = EventKind::Meta;
    metaType = type;
    data = std::move(bytes);
}

void MIDIEvent::SetTempo(uint32_t microsecondsPerQuarter) {
    SetMeta(MetaType::Tempo, BigEndian(microsecondsPerQuarter, 3));
}

void MIDIEvent::SetTimeSignature(const Meter& meter) {
    // The file stores the denominator as a power of two: 8 has a bit width of 4, which gives 3. A
    // beat of 384 ticks becomes 384 * 24 / 256 = 36 clocks.
    const auto power =
        static_cast<uint8_t>(std::bit_width(static_cast<unsigned>(meter.denominator)) - 1);
    beatLength = meter.GetBeatLength();
    SetMeta(MetaType::TimeSignature,
            {static_cast<uint8_t>(meter.numerator), power,
             static_cast<uint8_t>(beatLength * kClocksPerQuarter / kQuarterNote),
             kThirtySecondsPerQuarter});
}

void MIDIEvent::SetKeySignature(int sharps, bool isMinor) {
    // Flats are negative and stored in two's complement: -3 becomes 0xFD.
    SetMeta(MetaType::KeySignature, {static_cast<uint8_t>(sharps), isMinor});
}

void MIDIEvent::SetChannelPrefix(int channel) {
    SetMeta(MetaType::ChannelPrefix, {static_cast<uint8_t>(channel)});
}

void MIDIEvent::SetSystemExclusive(bool isPart, std::vector<uint8_t> bytes) {
    kind = isPart ? EventKind::SystemExclusivePart : EventKind::SystemExclusive;
    data = std::move(bytes);
}

void MIDIEvent::SetSequencerSpecific(std::vector<uint8_t> bytes) {
    SetMeta(MetaType::SequencerSpecific, std::move(bytes));
}

void MIDIEvent::SetMarker(MetaType type, int32_t value) {
    // Only the two bar markers carry a value; for other types it is dropped and the data stays
    // empty.
    const bool hasValue = type == MetaType::BarStart || type == MetaType::BarEnd;
    SetMeta(type, hasValue ? BigEndian(static_cast<uint32_t>(value), 4) : std::vector<uint8_t>());
}

void MIDIEvent::SetTimeCode(int64_t time) {
    SetMeta(MetaType::TimeCode, BigEndian(static_cast<uint64_t>(time), 8));
}

// Instruments are in "Bb" wherever there are only letters.
void MIDIEvent::SetText(MetaType type, const String& text, int codePage) {
    TextBuffer bytes;
    // Replaced before encoding, because many code pages lack the signs for flat and sharp.
    EncodeText(text.Replace(u'\u266d', u'b').Replace(u'\u266f', u'#'), codePage, bytes);
    SetMeta(type, std::vector<uint8_t>(bytes.begin(), bytes.end()));
}

String MIDIEvent::GetText() const {
    constexpr int kUtf8 = -1;
    return DecodeText(reinterpret_cast<const char*>(data.data()), static_cast<int>(data.size()),
                      kUtf8);
}

int64_t MIDIEvent::GetValue() const {
    // Without any bytes the result is 0.
    uint64_t value = 0;
    for (const uint8_t byte : data)
        value = value << 8 | byte;
    return static_cast<int64_t>(value);
}

void SortEvents(std::span<MIDIEvent> events) {
    // Stable, so events that tie keep the order in which they were made, such as a bank before its
    // program. Note-offs go first because one sent after a new note-on of the same key would end
    // the new note.
    std::stable_sort(events.begin(), events.end(), [](const MIDIEvent& a, const MIDIEvent& b) {
        if (a.time != b.time) return a.time < b.time;
        return a.IsNoteOff() && !b.IsNoteOff();
    });
}
