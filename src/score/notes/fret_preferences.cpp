#include "score/notes/fret_preferences.h"

#include "core/tree/tree_node.h"

static constexpr const WChar* kSection = u"FretAllocator";

void FretPreferences::Load(const TreeNode& preferences) {
    *this = {};
    const TreeNode* const stored = preferences.FindChild(kSection);
    if (!stored) return;
    // Frets and spans are stored as bytes.
    const auto read = [&](const WChar* key, int& value) {
        value = static_cast<int8_t>(stored->GetInt(key, value));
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
