#pragma once

#include "exchange/midi/midi_in_file.h"

#include <functional>

class Music;
class Stave;

// The chord symbols, rehearsal marks and fingerings of XF MIDI files. Other files can have the
// first two as well.
class XFSigns {
public:
    XFSigns(const MIDIInFile& file, Music& music) : file_(file), music_(music) {}

    static bool IsChord(const MIDIFileEvent& event);
    static bool IsRehearsalMark(const MIDIFileEvent& event);

    // Those of a track. Japanese ones have their own font.
    void AddChords(const MIDIChunk& chunk, Stave& stave, bool areJapanese) const;
    void AddRehearsalMarks() const;
    // Staves are those of the channel's instrument, from the top; there are none for a channel that
    // was left out.
    using FindStaves = std::function<const std::vector<Stave*>&(int channel)>;
    void AddFingerings(int leftChannel, const FindStaves& findStaves) const;

private:
    const MIDIInFile& file_;
    Music& music_;
};
