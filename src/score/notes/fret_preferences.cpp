/*
 * Loads and stores the fret preferences as one section of a preferences tree. Both directions use
 * the same four keys, so a key renamed in one has to be renamed in the other.
 */
#include "score/notes/fret_preferences.h"

#include "core/tree/tree_node.h"

#include <algorithm>

static constexpr const WChar* kSection = u"FretAllocator";
static constexpr int kHighestPossible = 255; // as in the dialog

void FretPreferences::Load(const TreeNode& preferences) {
    *this = {};
    const TreeNode* const stored = preferences.FindChild(kSection);
    if (!stored) return;
    const auto read = [&](const WChar* key, int& value) {
        // The default that was just restored serves as the fallback, so a missing key keeps it. A
        // stored 300 becomes 255.
        value = std::clamp(stored->GetInt(key, value), 0, kHighestPossible);
    };
    useOpenStrings = stored->GetBool(u"UseOpenStrings", useOpenStrings);
    read(u"MinPreferredFret", lowestFret);
    read(u"MaxPreferredFret", highestFret);
    read(u"MaxSpan", span);
}

void FretPreferences::Store(TreeNode& preferences) const {
    auto section = std::make_unique<TreeNode>(kSection);
    section->AddChild(u"UseOpenStrings", useOpenStrings);
    section->AddChild(u"MinPreferredFret", int32_t{lowestFret});
    section->AddChild(u"MaxPreferredFret", int32_t{highestFret});
    section->AddChild(u"MaxSpan", int32_t{span});
    preferences.SetChild(std::move(section));
}
