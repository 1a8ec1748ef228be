#pragma once

#include "score/housestyle/house_style.h"
#include "score/housestyle/style_id_changes.h"

#include <vector>

class EditContext;

// Takes over definitions of another house style: entries with the same identifier, number or name
// are the same definition. All of it can be undone.
//
// What the entries refer to (text styles, symbols) has to be the score's already: merge text styles
// first, then symbols, then the rest.
enum class MergeMode {
    AddNew,        // what the score has stays
    AddCompulsory, // adds only what no score may lack
    Replace,
};

// Text styles and lines are replaced only by those of the same kind. `Entry`: TextStyle, PenStyle,
// LineStyle, ClefStyle or StaveType. Answers which entries of the source are known here by other
// identifiers, since theirs are taken.
template <typename Entry>
StyleIdChanges MergeStyles(StyleTable<Entry>& table, const StyleTable<Entry>& source,
                           MergeMode mode, const EditContext& edit);
// For a source that isn't merged: what its users' own entries are called here. Those that are not
// here have no identifier.
template <typename Entry>
StyleIdChanges FindUsersStyles(const StyleTable<Entry>& table, const StyleTable<Entry>& source);

// The program's own symbols go by their positions. Those of users go by name and content: two house
// styles can have different ones at one position. Answers where each symbol of the source is now.
std::vector<int> MergeSymbols(HouseStyle& house, const SymbolList& source, bool replace,
                              const EditContext& edit);
void MergeNoteStyles(HouseStyle& house, const HouseStyle::NoteStyleList& source, bool replace,
                     const EditContext& edit);

// All of it, in that order. The other house style's definitions refer to the score's afterwards.
void MergeHouseStyle(HouseStyle& house, HouseStyle& source, MergeMode mode,
                     const EditContext& edit);
