#pragma once

#include "score/housestyle/stave_type.h"
#include "score/housestyle/style_table.h"

// The first tablature of that tuning that shows rhythms and writes numbers as asked; null when
// there is none.
StaveType* FindTab(const StyleTable<StaveType>& types, const StaveType::Tuning& tuning,
                   bool showRhythms, bool asNumbers);

// What a name of older scores stands for: the default type when nobody knows it.
StaveType* ResolveStaveTypeName(const StyleTable<StaveType>& types, const String& oldName);

// In files from before types had identifiers: that of the type with this name at this place of the
// list, as `known` types are called now. Unset when nobody knows it.
StyleId TranslateStaveTypeName(const StyleTable<StaveType>& known, const String& name, int place);

// The first tablature for a guitar in its usual tuning; null when there is none.
StaveType* FindStandardGuitarTab(const StyleTable<StaveType>& types);
