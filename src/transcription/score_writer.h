#pragma once

#include "score/edit_context.h"
#include "score/notes/rhythm_notation.h"
#include "transcription/timing_state.h"

#include <memory>
#include <vector>

class Bar;
class DrumPlaces;
class Item;
class Music;
class NoteRest;
class Stave;
class Tuplet;

// Writes the notes of one voice into a bar: chords, ties where notes overlap or cross beats, rests
// in the gaps, tuplets, staccatos and beams. The voice is built whole and put in at once.
class ScoreWriter {
public:
    ScoreWriter(Music& music, const RenotationOptions& options, const EditContext& edit)
        : music_(music), options_(options), edit_(edit) {}

    struct Voice {
        Stave& stave;
        int voice;                         // 0 to 3
        const DrumPlaces* drums = nullptr; // of a percussion stave
    };
    // What stands before it stays: recording can begin in the middle of a bar.
    void SetStart(int32_t position) { start_ = position; }

    // Over what the voice holds. Answers what is left for later bars: notes that begin there, and
    // what goes on of those that sound over the barline.
    PlayedNotes WriteBar(const Voice& voice, int barIndex, const PlayedNotes& notes,
                         const HeardTuplets& tuplets);
    // Notes, rests and tuplets go. A stave without any in the voices gets its bar rest back.
    void ClearVoice(Stave& stave, int voice, int barIndex);
    void FillBar(Stave& stave, int barIndex, uint8_t voices);

    // The tie into a note that went again, at the end of the bar before.
    void RemoveTie(const Stave& stave, const TimingState::RemovedTail& tail);

    static std::shared_ptr<Tuplet> MakeTuplet(const Music& music, const HeardTuplet& tuplet,
                                              int32_t barStart, uint8_t voice);

private:
    void EndNotesAtStart(Bar& bar, uint8_t voice) const;

    struct Chord;
    struct Region;

    std::vector<Chord> MakeChords(const PlayedNotes& notes, const HeardTuplets& tuplets) const;
    std::vector<Region> MakeRegions(const Voice& voice, const HeardTuplets& tuplets) const;
    void WriteRegion(const Region& region, const std::vector<Chord>& chords);
    void WriteChord(const Region& region, const Chord& chord, int from, int to);
    void WriteGraceNotes(const Chord& chord, int position);
    void WriteRests(const Region& region, int from, int to);
    void AddArticulation(const Chord& chord, NoteRest& noteRest) const;
    void Put(std::shared_ptr<Item> item);
    void PutIntoBar(const Voice& voice, Bar& bar);

    Music& music_;
    const RenotationOptions& options_;
    EditContext edit_;
    int32_t start_ = 0;
    int32_t barStart_ = 0;
    int32_t barEnd_ = 0;
    bool hearsTouch_ = true; // drums are struck, however long their keys are held
    uint8_t voices_ = 1;
    std::vector<std::shared_ptr<Item>> items_;
};
