/*
 * Turns one fact about the notation into the bytes of a MIDI meta event, or into words. A single
 * table drives it all: from the row for its type an item takes its rank when it is made, its
 * header in GetEvent and its wording in Describe. The rank tells where an item stands among others
 * at the same position.
 */
#include "exchange/midi/notation/lsf_item.h"

#include "exchange/midi/midi_file_format.h"

#include <algorithm>
#include <string_view>

namespace {

constexpr int kNotes = -1; // by voice

enum Meta : uint8_t { kEndOfTrack = 0x2F, kTime = 0x58, kKey = 0x59, kOwn = 0x7F };

// In the description, %0 to %9 stand for the numbers of the event, %p for the position, %o for the
// order at it, %v for the voice, %e for the end that the item is, %l for a length, %t for letters.
struct Kind {
    LSFItem::Type type;
    Meta meta;
    // Goes unused where meta isn't kOwn, since those events are known by the meta type alone.
    uint8_t code; // of the maker's own events
    bool hasVoice;
    int rank;
    int endRank; // where the end of a pair stands
    const char* description;
};
// Each type needs a row, because GetKind doesn't check that it found one. Ranks up to 19 lie
// before the notes and those from 200 on after them, so a slur starts before the chord it touches
// and ends after it, while a glissando starts after its chord and ends before the next. EndOfTrack
// has to come last and has the highest rank.
constexpr Kind kKinds[] = {
    {LSFItem::Channel, kOwn, 0x20, false, 1, 1, "LSFChannel: %0"},
    {LSFItem::Head, kOwn, 0x31, false, kNotes, kNotes,
     "LSFHead: Sr = %p SubOrder = %o  NoteLength = %l  Pitch = %1  Accidental = %2"},
    {LSFItem::HeadDot, kOwn, 0x90, false, kNotes, kNotes, "LSFHeadDot: Number of dots = %0"},
    {LSFItem::Tie, kOwn, 0x91, false, kNotes, kNotes, "LSFTie (direction = %0)"},
    {LSFItem::Rest, kOwn, 0x32, true, kNotes, kNotes, "LSFRest: duration: %l"},
    {LSFItem::Stem, kOwn, 0x30, true, kNotes, kNotes,
     "LSFStem: Stem direction = %1  Num flags = %2  NumFlagsLeft = %3  NumFlagsRight = %4"},
    {LSFItem::SymbolItem, kOwn, 0x52, false, 17, 17, "LSFSymbolItem, Type: %0"},
    {LSFItem::TextItem, kOwn, 0x51, false, 16, 16, "LSFTextItem (type = %0): %t"},
    {LSFItem::Tuplet, kOwn, 0x40, true, 14, 201, "LSFTuplet: %e voice: %v num: %3"},
    {LSFItem::Arpeggio, kOwn, 0x43, false, 19, 200, "LSFArpeggio: %e direction: %1"},
    {LSFItem::Line, kOwn, 0x42, true, 12, 204, "LSFLine %e type: %1"},
    {LSFItem::Clef, kOwn, 0x50, false, 2, 2, "Clef: type = %0"},
    {LSFItem::Ornament, kOwn, 0x96, false, kNotes, kNotes, "LSFOrnament (type = %1)"},
    {LSFItem::PerformanceInfo, kOwn, 0x81, false, kNotes, kNotes, "LSFPerformanceInfo (type = %0)"},
    {LSFItem::PedalSymbol, kOwn, 0x53, false, 18, 18, "Pedale symbol: %0"},
    {LSFItem::PedalLine, kOwn, 0x45, false, 13, 202, "LSFPedalLine %e type: %1"},
    {LSFItem::Glissando, kOwn, 0x46, false, 205, 10,
     "LSFGlissando: %e type: %1 start pitch: %2 end pitch: %3"},
    {LSFItem::Portamento, kOwn, 0x47, false, 206, 203,
     "LSFPortamento: %e start pitch: %1 end pitch: %2"},
    {LSFItem::Fingering, kOwn, 0x97, false, kNotes, kNotes, "LSFFingering (string = %t)"},
    {LSFItem::Tremolo, kOwn, 0x80, false, kNotes, kNotes,
     "LSFTremolo: start flag: %0 type: %2 num lines: %1"},
    {LSFItem::DecorationNote, kOwn, 0x41, true, kNotes, kNotes,
     "LSFDecorationNote:  Sr = %p SubOrder = %o"},
    {LSFItem::Attribute, kOwn, 0xF0, false, kNotes, kNotes,
     "LSFAttribute (type = %0, data = %1 %2)"},
    {LSFItem::Slide, kOwn, 0x48, false, kNotes, kNotes,
     "LSFSlide %e Start pitch = %1  End pitch = %2"},
    {LSFItem::BarLine, kOwn, 0x00, false, 3, 3, "Bar line, type %0"},
    {LSFItem::Brace, kOwn, 0x14, false, 6, 6, "Brace, type: %0"},
    {LSFItem::BarNumber, kOwn, 0x13, false, 7, 7, "LSFBarNumber: %0 %1"},
    {LSFItem::StaveNumber, kOwn, 0x12, false, 5, 5, "LSFStaveNumber"},
    {LSFItem::EndOfTrack, kEndOfTrack, 0, false, 207, 207, "LSFEndOfTrack"},
    {LSFItem::TimeSignature, kTime, 0, false, 8, 8, "TimeSignature: %0 over 2 to the %1"},
    {LSFItem::KeySignature, kKey, 0, false, 4, 4, "KeySignature: %0 sharps, minor: %1"},
    {LSFItem::TempoMark, kOwn, 0x10, false, 11, 11,
     "LSFTempoMark (notelength = %0, dotted = %1, tempo = %2 %3)"},
    {LSFItem::RehearsalMark, kOwn, 0x11, false, 9, 9, "LSFRehearsalMark: %t"},
};

const Kind& GetKind(LSFItem::Type type) {
    return *std::ranges::find(kKinds, type, &Kind::type);
}

constexpr bool IsPrintable(uint8_t letter) {
    return letter >= 0x20 && letter < 0x7F;
}

} // namespace

// Voice 1 gets 101 and voice 2 gets 103, between the ranks before the notes and those after; the
// step of two leaves a free rank beside each voice.
int LSFItem::GetNoteRank(int voice) {
    return 99 + 2 * voice;
}

LSFItem::LSFItem(Type type, int position, int voice, std::initializer_list<int> numbers)
    : type(type), position(position), voice(voice) {
    for (const int number : numbers)
        data.push_back(static_cast<uint8_t>(number));
    const Kind& kind = GetKind(type);
    // The first number is looked at only for kinds whose ends have a rank of their own, so those
    // need at least one number, with the start or end first. A Line that is an End gets 204 in
    // place of 12.
    const bool isEnd = kind.endRank != kind.rank && data[0] == End;
    rank = isEnd ? kind.endRank : kind.rank;
    if (rank == kNotes) PutAmongNotes();
}

// Begins with no numbers, which only a kind without a separate end rank allows, and puts the
// letters in afterwards.
LSFItem::LSFItem(Type type, int position, const std::string& letters)
    : LSFItem(type, position, 0, {}) {
    data.assign(letters.begin(), letters.end());
}

std::string LSFItem::GetEvent() const {
    const Kind& kind = GetKind(type);
    std::string bytes;
    // These bytes count in the length, so they are put together first. A clef with code 1 comes
    // out as FF 7F 05 43 7B 22 50 01.
    if (kind.meta == kOwn) bytes = {0x43, 0x7B, 0x22, static_cast<char>(kind.code)};
    if (kind.hasVoice) bytes += static_cast<char>(voice);
    bytes.append(data.begin(), data.end());
    return std::string{'\xFF', static_cast<char>(kind.meta)} + MakeMIDILength(bytes.size()) + bytes;
}

String LSFItem::Describe() const {
    String text;
    const std::string_view description = GetKind(type).description;
    for (size_t i = 0; i < description.size(); ++i) {
        if (description[i] != '%') {
            text += static_cast<WChar>(description[i]);
            continue;
        }
        const char what = description[++i];
        if (what == 'p') text += String(position);
        if (what == 'o') text += String(subOrder);
        if (what == 'v') text += String(voice);
        if (what == 'e') text += data[0] == Start ? u"start" : u"end";
        // Lengths are powers of two: 10 gives 4, a quarter, and 12 or more is a whole bar.
        if (what == 'l') text += data[0] >= 12 ? String(u"bar") : String(1 << (12 - data[0]));
        // Bytes outside printable ASCII are left out of the words, though GetEvent writes them.
        for (const uint8_t letter : data)
            if (what == 't' && IsPrintable(letter)) text += static_cast<WChar>(letter);
        // The digit is an unchecked index into the numbers, so a description may name only those
        // its items are made with.
        if (what >= '0' && what <= '9') text += String(static_cast<int>(data[what - '0']));
    }
    return text;
}
