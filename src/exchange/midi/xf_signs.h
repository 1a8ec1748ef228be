#pragma once

#include "document/import/xf_channels.h"
#include "exchange/midi/midi_in_file.h"

#include <functional>

class Music;
class Stave;
class XFInfo;

// The chord symbols, rehearsal marks and fingerings of an XF MIDI file. Staves are those of the
// channel's instrument, from the top; there are none for a channel that was left out.
class XFSigns {
public:
    using FindStaves = std::function<const std::vector<Stave*>&(int channel)>;
    XFSigns(const MIDIInFile& file, const XFInfo& info, const XFChannels& channels,
            FindStaves findStaves)
        : file_(file), info_(info), channels_(channels), findStaves_(std::move(findStaves)) {}

    void AddTo(Music& music) const;

private:
    void AddChord(Music& music, const MIDIFileEvent& event) const;
    void AddFingerings(Music& music) const;

    const MIDIInFile& file_;
    const XFInfo& info_;
    const XFChannels& channels_;
    const FindStaves findStaves_;
};
