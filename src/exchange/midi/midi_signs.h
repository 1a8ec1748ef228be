#pragma once

#include "document/import/midi_import_options.h"
#include "exchange/midi/midi_in_file.h"
#include "score/music.h"

#include <vector>

class Score;

// What a MIDI file says for all its tracks: keys, tempi, titles, markers. Goes into the score once
// its bars and staves are there.
class MIDISigns {
public:
    MIDISigns(const MIDIInFile& file, const MIDIImportOptions& options)
        : file_(file), options_(options) {}

    // Notes are spelled by their keys, and signs find their times by the tempi: first the keys, and
    // the rest after the notes.
    void AddKeys(Music& music) const;
    void AddOthers(Score& score, bool hasTitle) const;

private:
    void AddTitle(Music& music) const;
    void AddCopyright(Music& music) const;
    void AddTempi(Music& music) const;
    void AddStartTime(Music& music, const MIDIFileEvent& event) const;
    void AddSystemExclusive(Music& music, const MIDIFileEvent& event) const;
    void AddMarkers(Score& score) const;
    BarPlace FindPlace(const Music& music, int64_t ticks) const;
    BarPlace FindPlaceOfKey(const Music& music, const MIDIFileEvent& event) const;

    const MIDIInFile& file_;
    const MIDIImportOptions& options_;
};
