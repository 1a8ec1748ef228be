#include "score/engraving/shown_rhythm.h"

#include "score/bars/bar.h"
#include "score/notes/rhythm_item.h"

#include <algorithm>

bool IsOnlyElsewhere(const Item& item, const PartSelection& part) {
    return item.IsHiddenIn(part) && item.GetVisibility(part.part) != ItemVisibility::Hidden;
}

bool IsInVoice(const Item& item, const PartSelection& part) {
    if (!item.IsRhythmic()) return false;
    if (!item.IsHiddenIn(part)) return true;
    return static_cast<const RhythmItem&>(item).NoteCount() == 0 &&
           item.GetVisibility(part.part) == ItemVisibility::Hidden;
}

bool HasOnlyCues(const Bar& bar, const PartSelection& part) {
    if (part.part != kFullScore) return false;
    const auto isCue = [](const Item* item) {
        return item->IsRhythmic() && item->GetVisibility(kFullScore) == ItemVisibility::PartsOnly;
    };
    const auto isSeen = [&](const Item* item) {
        return item->IsRhythmic() && !item->IsHiddenIn(part);
    };
    return std::ranges::any_of(bar.Items(), isCue) && std::ranges::none_of(bar.Items(), isSeen);
}

bool ShowsCue(const Bar& bar, const PartSelection& part) {
    return part.part != kFullScore && std::ranges::any_of(bar.Items(), [&](const Item* item) {
               return item->IsRhythmic() && static_cast<const RhythmItem*>(item)->NoteCount() > 0 &&
                      item->GetVisibility(part.part) == ItemVisibility::PartsOnly;
           });
}
