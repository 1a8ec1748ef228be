/*
 * Searches a table of stave types by tuning, or by the name that an older score used. Old names go
 * through two constant tables: one of renamed types, and one of names that several types shared,
 * where the place in the list decides. The searches answer pointers to entries that the table
 * still owns; the translation of a name answers an identifier instead.
 */
#include "score/housestyle/stave_type_lookup.h"

#include "core/resources/res_id.h"
#include "core/resources/resource_number.h"

#include <algorithm>

namespace {

struct Renaming {
    const WChar* name;
    const WChar* older;
    const WChar* oldest;
};

constexpr Renaming kRenamings[] = {
#define ROW(name, older, oldest) {name, older, oldest},
#include "score/housestyle/renamed_stave_types.inc"
#undef ROW
};

// Types that had one name, and were told apart by their places.
struct SharedName {
    int text;
    int place;
    const StyleId* id;
};
constexpr SharedName kSharedNames[] = {
    {32000_text, 22, &StyleIds::StafftypePercussion1BassDrum},
    {32000_text, 26, &StyleIds::StafftypePercussion1SnareDrum},
    {32001_text, 103, &StyleIds::StafftypeTab6LuteBassDSpanish},
    {32001_text, 106, &StyleIds::StafftypeTab6LuteTrebleDSpanish},
    {32002_text, 101, &StyleIds::StafftypeTab6LuteBassDFrenchEnglish},
    {32002_text, 104, &StyleIds::StafftypeTab6LuteTrebleDFrenchEnglish},
    {32003_text, 102, &StyleIds::StafftypeTab6LuteBassDItalian},
    {32003_text, 105, &StyleIds::StafftypeTab6LuteTrebleDItalian},
};

template <typename Fits>
StaveType* FindFirst(const StyleTable<StaveType>& types, Fits fits) {
    const auto found =
        std::find_if(types.begin(), types.end(), [&](const auto& type) { return fits(*type); });
    return found == types.end() ? nullptr : found->get();
}

} // namespace

StaveType* FindTab(const StyleTable<StaveType>& types, const StaveType::Tuning& tuning,
                   bool showRhythms, bool asNumbers) {
    return FindFirst(types, [&](const StaveType& type) {
        // Staves that are not fretted have a null tuning, so this test must come before the
        // comparison.
        return type.GetTuning() && *type.GetTuning() == tuning && type.ShowRhythms == showRhythms &&
               type.AsNumbers == asNumbers;
    });
}

StaveType* ResolveStaveTypeName(const StyleTable<StaveType>& types, const String& oldName) {
    for (const Renaming& row : kRenamings) {
        if (!(oldName == row.older) && !(oldName == row.oldest)) continue;
        // When the table lacks the type of a matching row, later rows still get their turn before
        // the default type does.
        if (StaveType* const type = types.FindByName(row.name)) return type;
    }
    return FindFirst(types, [](const StaveType& type) { return type.Default; });
}

StyleId TranslateStaveTypeName(const StyleTable<StaveType>& known, const String& name, int place) {
    if (const StaveType* const type = known.FindByName(name)) return type->GetId();
    const StyleId* shared = nullptr; // the first of its name, unless one has the very place
    // For the name 32001_text at place 106, the row with 103 is taken first and the row with 106
    // then replaces it. At place 50 the one with 103 stays.
    for (const SharedName& row : kSharedNames) {
        if (name != ResId(row.text).GetString()) continue;
        if (!shared || row.place == place) shared = row.id;
    }
    if (shared) return *shared;
    for (const Renaming& row : kRenamings) {
        // An empty name would match any row that leaves an older name blank.
        if (name.IsEmpty() || (name != row.older && name != row.oldest)) continue;
        if (const StaveType* const type = known.FindByName(row.name)) return type->GetId();
    }
    return {};
}

StaveType* FindStandardGuitarTab(const StyleTable<StaveType>& types) {
    // In quarter tones, 10 is a fourth and the 8 from 110 to 118 a major third.
    const StaveType::Tuning guitar{80, 90, 100, 110, 118, 128};
    for (const auto& type : types)
        if (type->GetTuning() && *type->GetTuning() == guitar) return type.get();
    return nullptr;
}
