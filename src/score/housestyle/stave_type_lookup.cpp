#include "score/housestyle/stave_type_lookup.h"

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
        return type.GetTuning() && *type.GetTuning() == tuning && type.ShowRhythms == showRhythms &&
               type.AsNumbers == asNumbers;
    });
}

StaveType* ResolveStaveTypeName(const StyleTable<StaveType>& types, const String& oldName) {
    for (const Renaming& row : kRenamings) {
        if (!(oldName == row.older) && !(oldName == row.oldest)) continue;
        if (StaveType* const type = types.FindByName(row.name)) return type;
    }
    return FindFirst(types, [](const StaveType& type) { return type.Default; });
}

StaveType* FindStandardGuitarTab(const StyleTable<StaveType>& types) {
    const StaveType::Tuning guitar{80, 90, 100, 110, 118, 128};
    for (const auto& type : types)
        if (type->GetTuning() && *type->GetTuning() == guitar) return type.get();
    return nullptr;
}
