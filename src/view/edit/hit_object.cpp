#include "view/edit/hit_object.h"

#include "score/bars/bar.h"
#include "score/items/item.h"
#include "score/painting/drawn_region.h"
#include "score/staves/stave_base.h"

// Drawing only looks at the score, and records what it drew; editing changes it.
HitObject::HitObject(const DrawnRegion& region)
    : object(const_cast<Editable*>(region.item)), stave(const_cast<StaveBase*>(region.stave)),
      bar(const_cast<Bar*>(region.bar)), part(region.kind) {}

int HitObject::TypeId() const {
    return object ? object->TypeId() : -1;
}

Item* HitObject::GetItem() const {
    return object && bar && IsItemType(object->TypeId()) ? static_cast<Item*>(object) : nullptr;
}
