/*
 * Answers what scripts ask about the current selection: whether it is a passage, and its outer
 * staves and bars. The getters go through GetPassage, and those about staves also through
 * GetStaves, which narrows the passage to the part of the place. Without a passage all but
 * IsPassage answer false, which leaves the name to EditableNames.
 */
#include "interpreter/sk_rvalue.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/selection/music_selection_list.h"
#include "score/staves/stave.h"
#include "scripting/names/script_names.h"
#include "scripting/names/stave_number.h"
#include "scripting/script_place.h"

#include <algorithm>

namespace {

// Null unless a passage is selected. In a score without instruments that is the system stave alone.
const SelectionRange* GetPassage(const ScriptPlace& place) {
    const MusicSelectionList& selection = place.music.GetSelectionList();
    const bool isPassage = selection.IsRange() && place.music.GetNumStaves() > 0;
    // The pointer leads into the selection itself, so it must not be kept beyond a change of
    // selection.
    return isPassage ? &selection.GetRange() : nullptr;
}

StaveSet GetStaves(const ScriptPlace& place) {
    const SelectionRange* const passage = GetPassage(place);
    return passage ? passage->FilteredStaves(place.music, place.part) : StaveSet();
}

// Turns a stave index of the whole score into the number it has within the part, counted from 1.
// An index below 0 is taken as 0.
bool GetNumberOf(const ScriptPlace& place, int stave, skRValue& value) {
    value = GetStaveNumber(place, place.music.GetStaveAt(std::max(stave, 0)));
    return true;
}

} // namespace

const ScriptNames& SelectionNames() {
    static const ScriptNames names = {
        &EditableNames(),
        {
            {u"IsPassage",
             MakeGetter([](const ScriptPlace& place) { return !GetStaves(place).IsEmpty(); })},
            {u"TopStaff",
             [](const ScriptPlace& place, skRValue& value) {
                 const StaveSet staves = GetStaves(place);
                 return !staves.IsEmpty() && GetNumberOf(place, staves.First(), value);
             }},
            {u"BottomStaff",
             [](const ScriptPlace& place, skRValue& value) {
                 const StaveSet staves = GetStaves(place);
                 return !staves.IsEmpty() && GetNumberOf(place, staves.Last(), value);
             }},
            {u"FirstBarNumber",
             [](const ScriptPlace& place, skRValue& value) {
                 // Bars do not depend on the part: they are answered even where IsPassage is false
                 // because the part has none of the selected staves.
                 if (!GetPassage(place)) return false;
                 value = GetPassage(place)->GetStartBar();
                 return true;
             }},
            {u"LastBarNumber",
             [](const ScriptPlace& place, skRValue& value) {
                 if (!GetPassage(place)) return false;
                 value = GetPassage(place)->GetEndBar();
                 return true;
             }},
        },
        {},
        {},
    };
    return names;
}
