#pragma once

#include "score/edit_context.h"
#include "score/notes/chord_editor.h"

#include <functional>
#include <map>
#include <memory>
#include <set>
#include <utility>
#include <vector>

class Bar;
class Editable;
class Item;
class ItemCreateSpec;
class KeySignature;
class Music;
class MusicSelectionList;
class NoteFollowers;
class NoteRest;
class Selection;
class StaveBase;
class StaveSet;
class StaveState;

// What the editing commands do to everything that is selected.
class SelectionEditor {
public:
    SelectionEditor(Music& music, const EditContext& edit);

    struct Interval {
        int steps = 0;
        int quarterTones = 0;
        ChordEditor::Spelling spelling = ChordEditor::Spelling::Chromatic;
        bool doubleAccidentals = false;
        bool keys = true; // those that lie in a passage, and selected ones
    };
    void Transpose(const Interval& interval);
    // By steps of the stave (lines, on tablature).
    void MoveNotesBySteps(int steps);
    // The next notehead, or, on tablature, the next fret.
    void StepNotes(bool up);
    void RespellNotes();
    // True when something was added.
    bool AddNotesAtInterval(int steps);

    // Notes go to the new voice; in voice 1 a rest stays where they were. Notes in tuplets
    // stay, unless the tuplet is selected.
    void ChangeVoice(uint8_t voice);

    void ResetPositions();
    void ResetDesign();
    void FlipParts();
    // In a row at their average height, clear of notes, or in a column at the leftmost of the
    // earliest. `liftOf`: how far an object is drawn above the height that it stores, to be clear
    // of others.
    void AlignVertically(const std::function<int(const Item&)>& liftOf = [](const Item&) {
        return 0;
    });
    void AlignHorizontally();

    // What is selected goes (selection_deletion.cpp). Chords that lose some notes, or all, stay: as
    // chords or rests. A passage leaves rests; with the system stave in it, whole bars go.
    struct Deletion {
        bool staves = false;         // a passage through all bars takes its staves along
        bool keepsEmptyBars = false; // they only stop keeping their stave visible
        bool selectsChordsAgain = false;
        bool hidesPartNames = false; // texts with the part's name are only hidden
        bool isCut = false;          // what stands in whole bars is pasted elsewhere
    };
    void Delete(const Deletion& options);
    void Delete() { Delete(Deletion()); }
    // Empty bars of the passage no longer keep their stave visible.
    void ClearVisibility();

    // A numbered property of every selected object, and of every selected note of a chord.
    void SetProperty(const ItemCreateSpec& value);
    // Some of its switches; the others stay as each object has them.
    void SetSwitches(const ItemCreateSpec& switches, bool on);

private:
    struct Target {
        StaveBase* stave;
        Bar* bar;
        std::shared_ptr<Item> item;
        std::shared_ptr<Selection> entry; // null in a passage
        BitMask192 mask;
    };
    // The edits may change the selection, so all targets are taken first.
    std::vector<Target> GetTargets() const;
    template <typename Edit>
    void EditChords(Edit edit);
    // Names of instruments, bars ...: what is selected and no item of a bar.
    template <typename Edit>
    void EditOthers(Edit edit);
    template <typename Choose>
    void SetProperties(int id, Choose choose);
    template <typename Choose>
    void SetPropertiesOfBars(int id, Choose choose);
    NoteFollowers GetFollowers() const;
    bool HasSeveralKindsOfStaves() const; // tablature or drums beside others
    // By how many steps keys have another name than the interval asks for: E for F flat.
    using RespelledKeys = std::map<const KeySignature*, int>;
    static int GetSteps(const Interval& interval, const RespelledKeys& respelled,
                        const StaveState& state);
    void TransposeKey(KeySignature& key, const Interval& interval, RespelledKeys& respelled);
    RespelledKeys TransposeKeys(const Interval& interval);
    void TransposeKeysBefore(const Interval& interval, RespelledKeys& respelled);
    void GivePassageItsKeys();
    bool ShowsAllStaves() const;
    // By how many steps each selected name of a chord differs from what sounds.
    using ChordNames = std::map<const Item*, int>;
    ChordNames GetChordNames() const;
    void TransposeChordSymbols(const Interval& interval, const ChordNames& names,
                               const RespelledKeys& respelled);
    void MoveToVoice(const Target& target, uint8_t voice);
    using VoicesOfBars = std::set<std::pair<Bar*, uint8_t>>;
    VoicesOfBars GetVoices(const std::vector<Target>& targets) const;
    // Those whose notes and rests are all selected, in several bars or of several notes.
    VoicesOfBars GetWholeVoices(const std::vector<Target>& targets) const;
    void EmptyVoices(const VoicesOfBars& voices, bool selectsBarRests);
    void DeleteObject(const Selection& entry);
    void DeleteItem(const Target& target, const Deletion& options);
    void DeleteNoteRest(const Target& target, const Deletion& options);
    // The rest that takes the place of one that is left alone in its bar; else null.
    Item* FillWithBarRest(Bar& bar, const NoteRest& noteRest);
    void DeletePassage(const Deletion& options);
    void ClearBarRange(const StaveSet& staves, int bar, int16_t from, int16_t to,
                       const Deletion& options);
    void ClearWholeBar(const StaveSet& staves, int bar, const Deletion& options);
    void ClearPassage(const StaveSet& staves, const Deletion& options);
    bool KeepsEmptyBar(Bar& bar, const Deletion& options);

    Music& music_;
    MusicSelectionList& selection_;
    EditContext edit_;
};
