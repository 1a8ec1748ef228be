/*
 * Builds the byte strings of a MIDI file from the inside out, with numbers and lengths going into
 * chunks.
 */
#include "exchange/midi/midi_file_format.h"

std::string MakeMIDINumber(uint64_t value, int bytes) {
    std::string text;
    // Bits above the given bytes are lost: 480 in two bytes is 01 E0.
    while (bytes-- > 0)
        text += static_cast<char>(value >> 8 * bytes & 0xff);
    return text;
}

std::string MakeMIDILength(uint64_t value) {
    std::string text(1, static_cast<char>(value & 0x7f));
    // Higher groups go in front with the top bit set: 200 becomes 81 48.
    while (value >>= 7)
        text.insert(text.begin(), static_cast<char>((value & 0x7f) | 0x80));
    return text;
}

std::string MakeMIDIHeader(int format, size_t trackCount, int resolution) {
    return MakeMIDIChunk("MThd", MakeMIDINumber(static_cast<uint64_t>(format), 2) +
                                     MakeMIDINumber(trackCount, 2) +
                                     MakeMIDINumber(static_cast<uint64_t>(resolution), 2));
}

std::string MakeMIDIChunk(const char* name, const std::string& content) {
    // The size counts the content alone, without name and size field.
    return name + MakeMIDINumber(content.size(), 4) + content;
}
