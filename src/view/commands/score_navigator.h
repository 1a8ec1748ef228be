#pragma once

#include "view/commands/selection_edges.h"
#include "view/edit/selection_mover.h"

class EditContext;
class Music;
class MusicSelectionList;
class ScoreView;
class ScoreViewOwner;
class SelectionRange;
class System;

// Takes the selection through the score, key by key: to other items, bars and staves, or by growing
// a passage. The view follows.
class ScoreNavigator {
public:
    explicit ScoreNavigator(ScoreView& view);

    enum class Way { Back, On };
    void StepBar(Way way);
    // Along the voice of what is selected; notes and rests alone, or every item.
    enum class Items { Rhythm, All };
    void MoveToItem(Way way, int count, Items items);
    void MoveToNoteOrItem(Way way, int count);

    void ExtendByNote(Way way, int count);
    void ExtendByBar(Way way);
    void ExtendByStave(bool upwards, int count);

    // Note by note in a chord, then to the next stave of the system. From the selected note, or
    // past the whole chord.
    void StepChordNote(bool upwards, int count, bool fromSelectedNote);
    void SelectFirstOrLastItem(bool first);

    // Notes and rests go on to their neighbours; other objects are nudged.
    void MoveByKey(SelectionMover::Direction direction, bool isLarge, int count,
                   bool alwaysNudges = false, bool keepsBelow = false);
    // Pitches, or whatever is selected, up and down.
    void MoveVertically(bool upwards, bool isLarge);

private:
    SelectedItem Find(SelectionEdge edge) const;
    SelectedItem Step(const SelectedItem& from, Way way, Items items) const;
    SelectedItem FirstRhythmItem(Stave& stave, int bar) const;
    SelectedItem FirstVisibleItem() const;
    SelectedItem BesideSelection(Way way) const;
    SelectedItem FindNoteAmongSigns() const;
    // Bars that the part shows as one multirest count as one.
    int NextBar(int bar) const;
    int PreviousBar(int bar) const;
    // Among those that show there. -1: there are none.
    int FindStave(int from, int steps, int bar) const;

    void Select(const SelectedItem& item, const BitMask192& parts);
    void SelectTop(const SelectedItem& item);
    void SelectPassage(SelectionRange range);
    SelectionRange GetPassage(const SelectedItem& start) const;
    void MoveEdge(int& bar, int& position, const SelectionRange& range, Way way) const;
    void IncludeNoteAtEnd(SelectionRange& range) const;
    void Play(const SelectedItem& item) const;

    ScoreView& view_;
    ScoreViewOwner& owner_;
    Music& music_;
    MusicSelectionList& selection_;
};
