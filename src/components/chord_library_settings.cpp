#include "components/chord_library_settings.h"

#include "core/tree/tree_node.h"

static constexpr const WChar* kSection = u"ChordLibrary";

void ChordLibrarySettings::Load(const TreeNode& preferences) {
    const TreeNode* const stored = preferences.FindChild(kSection);
    if (!stored) return;
    showScore = stored->GetBool(u"ShowScore", true);
    showDefault = stored->GetBool(u"ShowDefault", true);
    showAuto = stored->GetBool(u"ShowAuto");
    showLib = stored->GetBool(u"ShowLib");
    libName = stored->GetString(u"LibName");
}

void ChordLibrarySettings::Store(TreeNode& preferences) const {
    auto section = std::make_unique<TreeNode>(kSection);
    section->AddChild(u"ShowScore", showScore);
    section->AddChild(u"ShowDefault", showDefault);
    section->AddChild(u"ShowAuto", showAuto);
    section->AddChild(u"ShowLib", showLib);
    section->AddChild(u"LibName", libName);
    preferences.SetChild(std::move(section));
}

ChordLibrarySettings& GetChordLibrarySettings() {
    static ChordLibrarySettings settings;
    return settings;
}
