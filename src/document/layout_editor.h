#pragma once

#include "score/edit_context.h"

#include <cstdint>
#include <functional>

class BarSpacing;
class Music;
class Score;
class SelectionRange;
enum class BarBreak : int32_t;

// Edits of how a score, or one of its parts, is laid out: where systems and pages end, which bars
// share a multirest, and the room between staves. The part is that of the edit.
class LayoutEditor {
public:
    LayoutEditor(Score& score, const EditContext& edit);

    // Breaks. First and last are bars, and both count.
    void SetBreaks(int first, int last, BarBreak type);
    // Those that the layout has now, from the bar before on: nothing that is edited later moves the
    // bars to other systems.
    void LockBreaks(int first, int last);
    void MakeIntoSystem(int first, int last);
    void MakeIntoPage(int first, int last);
    // After a bar, or after the multirest that it is in: EndOfSystemOrPage or EndOfPage. Breaks
    // that the layout chose are suppressed first.
    void ToggleBreak(int bar, BarBreak type);
    // A gap in the middle of a line, as before a coda.
    void SplitSystem(int bar);

    // The bars get a multirest of their own, or lose it.
    void ToggleMultirest(int first, int last);
    void ToggleMultirestEnd(int bar);

    // The edit's part ends its systems and pages where the other one does now, with the same
    // choices for breaks and multirests and the objects of the whole system at the same places.
    void CopyFromPart(int32_t source);

    // Of each stave of a passage, in the systems that it touches; 0 is the score's ordinary
    // distance.
    enum class Side { Above, Below };
    void SetStaveGap(const SelectionRange& passage, Side side, int16_t gap);
    // Between systems. The title keeps its room, whoever changes the gap.
    void SetDefaultSystemGap(int16_t gap);
    void KeepRoomForTitle(const std::function<void()>& changeOptions);

private:
    BarSpacing& GetBar(int index) const;
    BarBreak GetLaidOutBreak(int bar, const PartSelection& part) const;

    Score& score_;
    Music& music_;
    EditContext edit_;
};
