#pragma once

#include "score/bars/bar_position.h"
#include "score/edit_context.h"
#include "score/notes/duration.h"
#include "score/notes/note_list.h"
#include "score/notes/rhythm_notation.h"

#include <cstdint>
#include <memory>
#include <vector>

class Bar;
class BeamGroups;
class Item;
class NoteRest;
class Tuplet;
class TupletList;

// Puts music into one bar and takes it out again, keeping the voices full: every position of a
// voice that holds music is covered by a note, a rest or the bar rest, in values that follow the
// beats.
//
// Bar positions count from the start of the bar. "Notated" ones count written durations from the
// start of the innermost tuplet of the given list; without tuplets both are the same.
class BarEditor {
public:
    // The groups of the time signature in force.
    BarEditor(Bar& bar, const BeamGroups& meter, const EditContext& edit);

    // Puts a note-rest in, over whatever its duration covers. False, and no change, when it does
    // not fit into the bar or into the tuplet that it falls in.
    enum class Beams { Keep, Own, Around };
    bool InsertNoteRest(std::shared_ptr<NoteRest> noteRest, Beams beams = Beams::Around);

    // A chord of any length that fits into the bar, as tied pieces by the beats, over whatever it
    // covers. The model tells its position; the last piece keeps the model's ties. One that is held
    // into the bar joins no tuplet there.
    std::vector<NoteRest*> InsertSpan(const NoteRest& model, int length, bool tieOn,
                                      bool isHeldInto = false);

    // Adds a note to the voice from one position to another, as tied pieces where beats or other
    // notes ask for it. Answers the note-rests that got it, in order.
    std::vector<NoteRest*> AddNoteOverSpan(const Note& note, uint8_t voice, int from, int to,
                                           bool tieLast = false);

    // A longer note or rest takes the place of what follows; after a shorter one stand rests.
    // False, and no change, when it does not fit.
    bool SetDuration(NoteRest& noteRest, NoteValue value);

    // Makes a tuplet over the note-rest at the position, which becomes its first one; with a unit
    // given, over rests. The caller sets up how it looks. Null, and no change, when there is
    // nothing to start from or no room.
    Tuplet* CreateTuplet(int position, uint8_t voice, int left, int right, int unit = 0);
    // The same with one that is ready, over rests.
    Tuplet* PlaceTuplet(std::shared_ptr<Tuplet> made);
    // Takes its notes with it. Without rests in its place a gap stays.
    void RemoveTuplet(Tuplet& tuplet, bool fillWithRests = true);
    // With everything in it. Rests take its place in voice 1. Tuplets within others stay, and those
    // that would come to stand in one.
    bool MoveTupletToVoice(Tuplet& tuplet, uint8_t voice);

    // Makes the position a boundary between note-rests of the voice. The one that sounds there is
    // cut into tied notes, or ends there and rests follow. In a tuplet the boundary is the nearest
    // position where a note can be written, which is answered.
    enum class CutInto { TiedNotes, NoteAndRests };
    int SplitAt(int position, uint8_t voice, CutInto kind = CutInto::TiedNotes);

    // Rests by the beats of the time signature; both ends notated.
    void FillRests(uint8_t voice, const TupletList& tuplets, int from, int to);
    // One bar full of rests, where there is neither a note-rest nor a bar rest.
    void FillEmptyBar();
    // A bar rest would have the players count it as a bar.
    void FillSilentUpbeat();

    // Deletes the notes of a range, leaving rests, and/or what else stands there.
    struct What {
        bool notes = true;
        bool otherItems = false;
        uint8_t voices = kAllVoices; // of the notes
    };
    void DeleteRange(What what, int from, int to);
    // Empties the bar in these voices; then one bar rest fills it, if wanted.
    void ClearVoices(bool barRest, bool otherItems, uint8_t voices);

    // Replaces rests by others that follow the beats, from one rest up to a position.
    void MergeRestsFrom(NoteRest& rest, int to);

    // Exchanges two voices in [from, to), and around it as far as a note sounds into it.
    void SwapVoices(int16_t from, int16_t to, uint8_t a, uint8_t b);

    bool HasNotes(uint8_t voice) const;
    // Takes a voice out of the bar, with its rests. In the first one stands a bar rest then.
    void EmptyVoice(uint8_t voice);

    // Beams of a note-rest and of the rests around it, from the time signature's groups.
    void UpdateBeams(NoteRest& noteRest);

private:
    struct Boundary;

    BarEditContext Context() const;
    void Remove(Item& item);

    RhythmNotation GetNotation(const TupletList& tuplets) const;
    // Rests within a beat make way for new ones, which join them. Answers where they ended.
    int TakeShortRests(uint8_t voice, int from);
    int InsertPiece(const NoteRest& model, const TupletList& tuplets, int at, NoteValue value,
                    bool isHeld, bool withBeams);
    // The last piece goes on as the model does, or is tied to what comes.
    void RenotateSpan(const NoteRest& model, const TupletList& tuplets, int from, int to,
                      bool isHeldOn);

    void HideRests(uint8_t voice);
    void GrowToHold(int& from, int& to, uint8_t voices) const;
    int FindWrittenPosition(int position, uint8_t voice) const;
    Boundary FindBoundary(int position, uint8_t voice) const;
    Tuplet* PlaceTuplet(std::shared_ptr<Tuplet> made, NoteRest* first);
    void MakeBoundary(int position, uint8_t voice, CutInto kind);
    void CutAt(int position, Item& sounding, const TupletList& tuplets, CutInto kind);
    int ClearVoiceSpan(int& index, uint8_t voice, int newStart, int through, int limit);
    void ClearFromPosition(int position, uint8_t voice, int through, int refillFrom,
                           const TupletList& tuplets, bool stopAtTuplets);

    void DeleteNotes(int from, int to, uint8_t voice);
    int FindLastEnd(int from, int to, uint8_t voice) const;
    int FindCutTuplet(int from, int to, uint8_t voice) const;
    void DeleteOtherItems(int from, int to);

    // The brackets of tuplets end at their last note.
    void StretchBrackets(int position, const TupletList& tuplets);
    void TrimBrackets(int position, const TupletList& tuplets);

    // Beams (bar_editor_beams.cpp).
    void SetRestBeams(const std::vector<NoteRest*>& rests, bool allowed, bool keepSubgroups);
    void UpdateRestBeams(NoteRest& noteRest);
    void UpdateHalfGroupBeams(NoteRest& noteRest);

    Bar& bar_;
    const BeamGroups& meter_;
    EditContext edit_;
};

// After a chord of a bar became a rest, or a rest a chord.
void UpdateBeamsAround(NoteRest& noteRest, const EditContext& edit);
