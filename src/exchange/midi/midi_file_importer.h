#pragma once

#include "exchange/midi/midi_in_file.h"
#include "exchange/midi/midi_instruments.h"
#include "exchange/midi/midi_lyrics.h"
#include "exchange/midi/written_timing.h"
#include "exchange/midi/xf_info.h"
#include "score/notes/fret_preferences.h"
#include "sounds/string_channels.h"

#include <memory>
#include <optional>
#include <vector>

class ImportHost;
class ProgressCallback;
class Score;
struct MIDIImportOptions;

// Makes a score of a MIDI file: an instrument for every track or channel that has notes, its notes
// as they are best read, and what else the file says.
class MIDIFileImporter {
public:
    // Throws a MIDIFileException.
    MIDIFileImporter(const DiskFile& file, const MIDIImportOptions& options);
    ~MIDIFileImporter();

    void SetStrings(const StringChannels& strings) { strings_ = strings; } // of guitars
    void SetFrets(const FretPreferences& frets) { frets_ = frets; }

    // Null when the user gives it up.
    std::unique_ptr<Score> Import(ProgressCallback& progress, ImportHost& host);

    bool IsDamaged() const { return !file_.IsWellFormed() || isCutOff_; }
    bool WereAllSoundsFound() const { return wereAllSoundsFound_; }

private:
    // What one instrument plays.
    struct Slot {
        const MIDIChunk* chunk;
        int channel; // kAllChannels: the whole track
        ChannelInfo info;
        std::vector<Stave*> staves;

        bool Contains(const MIDIFileEvent& event) const;
        std::optional<int> FindLeftHand() const; // its channel
    };
    static constexpr int kAllChannels = -1;

    void FindSlots(int reverbController);
    void CreateInstruments(MIDIInstruments& instruments, ImportHost& host);
    void ChooseXFChannels(MIDIInstruments& instruments, ImportHost& host);
    void CreateHands(MIDIInstruments& instruments);
    bool CreatePiano(MIDIInstruments& instruments, size_t index); // of it and the next one
    const std::vector<Stave*>& FindStaves(int channel) const;
    int64_t GetEnd() const;
    bool HasExactShortNotes(const Slot& slot) const;
    std::vector<KeyTimes> FindKeyTimes(const Slot& slot) const;
    void ConvertNotes(Music& music, const Slot& slot, const MIDIInstruments& instruments);
    void AddTexts(const Music& music, const Slot& slot, int reverbController) const;
    void AddLyrics(Music& music) const;
    Stave* FindChordStave(const MIDIChunk& chunk) const;
    void AddXFSigns(Music& music) const;
    const Slot* FindSinger(const MIDIChunk& chunk, const MIDILyrics& lyrics) const;
    bool Advance(ProgressCallback& progress, size_t events);

    MIDIInFile file_;
    const MIDIImportOptions& options_;
    FretPreferences frets_;
    StringChannels strings_;
    XFInfo xf_;
    XFChannels channels_; // of an XF file, as the user wants them
    std::vector<Slot> slots_;
    bool isCutOff_ = false;
    bool wereAllSoundsFound_ = true;
    size_t eventsDone_ = 0;
};
