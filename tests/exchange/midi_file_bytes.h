/*
 * Puts together the bytes of a MIDI file in memory. Calls are chained: Track opens a track, the
 * other methods bring their data to Event, which appends it behind its time, and Take or Save
 * closes the last track and sets the header in front. An open track is kept apart from the
 * finished chunks, since its length must stand before it.
 */
#pragma once

#include <cstdint>
#include <fstream>
#include <string>

// Builds a MIDI file event by event. Times are ticks since the event before, 480 to a crotchet.
class MIDIFileBytes {
public:
    explicit MIDIFileBytes(int format = 1, int division = 480)
        : format_(format), division_(division) {}

    // The header counts the calls of this method, while EndTrack writes no chunk for an empty
    // track, so at least one event has to follow each call.
    MIDIFileBytes& Track() {
        EndTrack();
        ++tracks_;
        return *this;
    }
    MIDIFileBytes& Event(int time, std::string bytes) {
        // Seven bits go in each byte, the highest first, and all but the last have the top bit
        // set: 480 becomes 0x83 0x60. Times must stay below 2^28.
        for (int shift = 21; shift > 0; shift -= 7)
            if (time >> shift) track_ += static_cast<char>((time >> shift & 0x7f) | 0x80);
        track_ += static_cast<char>(time & 0x7f);
        track_ += bytes;
        return *this;
    }
    MIDIFileBytes& Message(int time, int status, int first, int second) {
        return Event(
            time, {static_cast<char>(status), static_cast<char>(first), static_cast<char>(second)});
    }
    MIDIFileBytes& Program(int time, int channel, int program) {
        return Event(time, {static_cast<char>(0xc0 | channel), static_cast<char>(program)});
    }
    MIDIFileBytes& Note(int before, int length, int key, int channel = 0) {
        return Message(before, 0x90 | channel, key, 80).Message(length, 0x80 | channel, key, 0);
    }
    // The length is a single byte, so the data may have 127 bytes at most.
    MIDIFileBytes& Meta(int time, int type, const std::string& data) {
        return Event(time, std::string{'\xff', static_cast<char>(type)} +
                               static_cast<char>(data.size()) + data);
    }

    std::string Take() {
        EndTrack();
        return "MThd" + Number(6, 4) + Number(format_, 2) + Number(tracks_, 2) +
               Number(division_, 2) + chunks_;
    }
    void Save(const std::string& path) { std::ofstream(path, std::ios::binary) << Take(); }

private:
    // The highest byte comes first: Number(480, 2) gives 0x01 0xe0.
    static std::string Number(size_t value, int bytes) {
        std::string text;
        while (bytes-- > 0)
            text += static_cast<char>(value >> 8 * bytes & 0xff);
        return text;
    }
    // The end-of-track event is added before the size is taken, as the length of a chunk includes
    // it. A second call finds the track empty and does nothing.
    void EndTrack() {
        if (track_.empty()) return;
        Meta(0, 0x2f, "");
        chunks_ += "MTrk" + Number(track_.size(), 4) + track_;
        track_.clear();
    }

    int format_;
    int division_;
    int tracks_ = 0;
    std::string track_;
    std::string chunks_;
};
