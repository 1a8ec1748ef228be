#pragma once

#include "score/bars/changed_bars.h"
#include "score/edit_context.h"
#include "score/parts/part_map.h"
#include "score/undo/property_change_action.h"

#include <type_traits>

// What undoable setters have in common. They compare, record the old value, by which the bar is
// drawn again, and store the new one. What else has to be done again they note in the edit's
// ChangedBars themselves:
//
//     void SymbolItem::SetSize(uint8_t size, const BarEditContext& context) {
//         if (size == size_) return;
//         RecordProperty(*this, kSizeId, size_, context);
//         size_ = size;
//     }

// What recording a value has drawn again. Nothing: the value isn't drawn, or its setter has more
// than the bar done again.
enum class DrawAgain : bool { Nothing, Bar };

template <typename T>
PropertyValue ToPropertyValue(const T& value) {
    // A style that only undo records refer to is not in use.
    if constexpr (requires(T copy) { copy.SetCounted(false); }) {
        T uncounted(value);
        uncounted.SetCounted(false);
        return PropertyValue::Record(std::move(uncounted));
    } else if constexpr (std::is_enum_v<T>)
        return PropertyValue(static_cast<int32_t>(value));
    else if constexpr (std::is_integral_v<T> && sizeof(T) < 4 && !std::is_same_v<T, bool>)
        return PropertyValue(static_cast<int32_t>(value));
    // Pointers would become switches.
    else if constexpr (std::is_constructible_v<PropertyValue, const T&> &&
                       !std::is_convertible_v<const T&, const void*>)
        return PropertyValue(value);
    else
        return PropertyValue::Record(value);
}

template <typename T>
void RecordProperty(Editable& owner, int32_t id, const T& oldValue, const BarEditContext& context,
                    DrawAgain what = DrawAgain::Bar) {
    if (what == DrawAgain::Bar) context.Changes().AddRedrawStave(context.bar);
    if (!context.IsRecording()) return;
    context.AddAction(
        std::make_unique<PropertyChangeAction>(owner, id, ToPropertyValue(oldValue), context.bar));
}

// Whether setting the value would change what is in force for the context's part, or is forced.
template <typename T>
bool ChangesPartValue(const PartMap<T>& map, const T& value, const PartSelection& selection) {
    if (selection.clear) return selection.part != kFullScore && map.HasOverride(selection.part);
    return selection.force || !(map.Get(selection) == value);
}

// Records and stores the value for the context's part.
template <typename T>
void StorePartValue(Editable& owner, PartMap<T>& map, T value, int32_t id,
                    const BarEditContext& context, DrawAgain what = DrawAgain::Bar) {
    if (what == DrawAgain::Bar) context.Changes().AddRedrawStave(context.bar);
    if (context.IsRecording()) {
        context.AddAction(std::make_unique<PartPropertyChangeAction>(
            owner, id, ToPropertyValue(map.Get(context)), context.bar, context.part,
            map.HasOverride(context.part)));
    }
    map.Set(context, std::move(value));
}
