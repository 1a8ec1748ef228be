/*
 * Finds the stave type for an instrument's name in the house style, and copies it from the default
 * house style when it is missing there. Names that neither knows are tried as old ones, and the
 * default type is the last resort.
 */
#include "score/housestyle/stave_type_provider.h"

#include "score/edit_context.h"
#include "score/housestyle/default_house_style.h"
#include "score/housestyle/house_style.h"
#include "score/housestyle/stave_type.h"
#include "score/housestyle/stave_type_lookup.h"
#include "score/housestyle/style_edits.h"

StaveType* ProvideStaveType(HouseStyle& house, const String& name, const EditContext& edit) {
    if (name.IsEmpty()) return house.GetDefaultStaveType();
    if (StaveType* const type = house.StaveTypes().FindByName(name)) return type;
    HouseStyle defaults;
    FillDefaultHouseStyle(defaults);
    if (const StaveType* const type = defaults.StaveTypes().FindByName(name)) {
        // The score may have the type under another name; a second entry with its identifier would
        // be refused.
        if (StaveType* const renamed = house.StaveTypes().Find(type->GetId())) return renamed;
        return AddStyle(house.StaveTypes(), std::make_unique<StaveType>(*type), NewStyleId::Keep,
                        edit);
    }
    StaveType* const type = ResolveStaveTypeName(house.StaveTypes(), name);
    return type ? type : house.GetDefaultStaveType();
}
