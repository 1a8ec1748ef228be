#pragma once

#include "exchange/scan/scan_lines.h"
#include "exchange/scan/scan_pitches.h"
#include "exchange/scan/scan_structure.h"
#include "exchange/scan/scan_text_writer.h"
#include "exchange/scan/scan_voices.h"

#include <array>
#include <map>
#include <vector>

class Clef;
class EngravingStyles;
struct ScanChord;

// The lengths of the chords in each bar. Tablature can leave them to the stave above it.
using ScanChordLengths = std::map<int, std::vector<int>>;

// Puts what a stave of a scan says into the bars of the score, without undo.
class ScanStaveWriter {
public:
    ScanStaveWriter(Music& music, const ScanFile& file, const ScanStructure& structure, int stave,
                    const EngravingStyles& styles);

    // `lengths` are those of the stave above, and become those of this one unless it is tablature.
    void Write(ScanChordLengths& lengths);

private:
    struct Stem {
        NoteRest* chord;
        bool isUp;
    };

    Bar& GetBar() const;
    void StartBar();
    void FinishBar();
    void PassBarline(int kind);
    void ApplyBarline(const ScanBarline& barline, int endedBar);
    void HideSkippedBars(int from);
    void WriteClef(const ScanRecord& record);
    void WriteChord(const ScanRecord& record);
    void WriteRest(const ScanRecord& record);
    int MeasureNotesBehind(const ScanRecord& rest, const ScanVoices::Place& place) const;
    void WriteRestBefore(int notesBehind, const ScanVoices::Place& place);
    void WriteBarRests(int count, const ScanVoices::Place& place);
    void WriteExtended(const ScanRecord& record);
    void MakeRoomForRhythm();
    void HideRestsBeforeFirstChord(const ScanVoices::Place& place) const;
    void CutChordBefore(const ScanVoices::Place& place);
    int GetTwinLength(size_t index) const;
    int TakeLength(const ScanChord& chord);
    // Where a value ends that begins at a place: tuplets change it.
    int GetEnd(const ScanVoices::Place& place, int length) const;
    BarPlace GetTextPlace() const;

    Music& music_;
    const ScanStructure& structure_;
    const ScanStave& source_;
    const EngravingStyles& styles_;
    int stave_;
    ScanPlace place_;
    std::array<bool, 4>
        startsBeam_{}; // the last chord of each voice: rests behind it go on with it
    ScanVoices voices_;
    ScanPitches pitches_;
    ScanLines lines_;
    ScanTextWriter texts_;
    const StyleId* clef_ = nullptr; // that came last
    ScanChordLengths lengths_;
    ScanChordLengths* twin_ = nullptr;
    std::vector<Stem> stems_; // of this bar
    bool hasRhythm_ = false;  // in this bar
};
