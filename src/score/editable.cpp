/*
 * Holds what an object does when its class has no answer of its own: undo values are reported as
 * unknown, positions come from the music options by type, and the type name is the one property on
 * show.
 */
#include "score/editable.h"

#include "core/logging/errors.h"
#include "score/items/item_create_spec.h"
#include "score/items/user_property.h"
#include "score/options/music_options.h"

namespace {

constexpr uint32_t kHighlightColour = 0x7C00E1;

} // namespace

// Reached when no class on the way down to the base knew the id. The value is logged and dropped,
// and the object stays as it is.
void Editable::ApplyPlainUndoValue(int32_t id, const PropertyValue&, const BarEditContext&) {
    LogAssertion(FormatText(u"%s: undo forgets the value %d", TypeName(), id));
}

void Editable::ApplyUndoValue(int32_t id, const PropertyValue&, const BarEditContext&) {
    LogAssertion(FormatText(u"%s: undo forgets the value %d of a part", TypeName(), id));
}

// A colour of the object's own is not known here, so both the part and the last flag go unused.
uint32_t Editable::DrawColour(const PartSelection&, bool highlighted, bool) const {
    return highlighted ? kHighlightColour : 0;
}

// The two offsets below ask through this method, so an override changes both at once.
const EditableTypeOptions& Editable::DefaultPosition(const MusicOptions& rules) const {
    return rules.GetDefaultPosition(TypeId());
}

int16_t Editable::DefaultDx(const PartSelection& part, const MusicOptions& rules) const {
    const EditableTypeOptions& options = DefaultPosition(rules);
    return part.part == kFullScore ? options.DefaultDx : options.DefaultDxInParts;
}

int16_t Editable::DefaultDy(const PartSelection& part, const MusicOptions& rules) const {
    const EditableTypeOptions& options = DefaultPosition(rules);
    return part.part == kFullScore ? options.DefaultDy : options.DefaultDyInParts;
}

ItemTypeSet Editable::GetUserPropertyIds() const {
    return {UserProperty::TypeName};
}

// An id that is not known gives an empty spec instead of an error, so overrides can pass on what
// they do not handle.
ItemCreateSpec Editable::GetUserProperty(int id, const PartSelection&) const {
    return id == UserProperty::TypeName ? ItemCreateSpec::FromText(id, TypeName())
                                        : ItemCreateSpec();
}

// Values are ignored without a report, which makes properties read-only until a class overrides
// this.
void Editable::SetUserProperty(const ItemCreateSpec&, const BarEditContext&) {}
