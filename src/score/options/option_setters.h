#pragma once

#include "score/bars/changed_bars.h"
#include "score/housestyle/style_id.h"
#include "score/undo/set_property.h"

#include <memory>

// What the undoable setters of engraving rules and score options have in common.

// What the score has to do after a change, combined.
namespace OptionNotice {
enum : uint8_t {
    Options = 1, // tells dialogs and windows
    Redraw = 2,
    Relayout = 4,
    Names = 8,    // instrument names are measured again
    Spacing = 16, // signs between the notes need more room, or less
};
}

inline void Notify(int notices, const EditContext& edit) {
    ChangedBars& changes = edit.Changes();
    if (notices & OptionNotice::Options) changes.SetOptionsChanged(true);
    if (notices & (OptionNotice::Redraw | OptionNotice::Relayout)) changes.RedrawAllStaves();
    if (notices & OptionNotice::Names) changes.SetInstrumentsChanged(true);
    if (notices & OptionNotice::Spacing) changes.SetSpacingChanged(true);
}

// How a part's value is stored.
enum class StoreKind : uint8_t {
    Set,      // the part gets a value of its own
    InPlace,  // every part has one already; without it, the full score's changes
    PartOnly, // the same, and the full score's never changes
};

template <typename T>
bool SetOption(Editable& owner, T& option, const T& value, int32_t id, int notices,
               const EditContext& edit) {
    if (option == value) return false;
    RecordProperty(owner, id, option, BarEditContext(edit, 0), DrawAgain::Nothing);
    Notify(notices, edit);
    option = value;
    return true;
}

template <typename T>
bool SetPartOption(Editable& owner, PartMap<T>& option, const T& value, int32_t id, int notices,
                   StoreKind store, const EditContext& edit) {
    if (store == StoreKind::PartOnly && edit.part == kFullScore) return false;
    if (option.Get(edit.part) == value && !edit.force) return false;

    if (edit.IsRecording()) {
        edit.AddAction(std::make_unique<PartPropertyChangeAction>(
            owner, id, ToPropertyValue(option.Get(edit.part)), 0, edit.part,
            option.HasOverride(edit.part)));
    }
    Notify(notices, edit);
    if (store == StoreKind::Set)
        option.Set(edit, value);
    else
        option.EditInForce(edit.part) = value;
    return true;
}

template <typename T>
T FromPropertyValue(const PropertyValue& value) {
    if constexpr (std::is_same_v<T, bool>)
        return value.AsBool();
    else if constexpr (std::is_integral_v<T>)
        return static_cast<T>(value.AsInt64());
    else if constexpr (std::is_floating_point_v<T>)
        return static_cast<T>(value.AsReal());
    else if constexpr (std::is_same_v<T, String>)
        return value.AsText();
    else
        return value.AsRecord<T>();
}
