/*
 * Moves the user's choice of chord shape sources between one shared object and a node of the
 * preferences tree, both directions walking the same list of keys.
 */
#include "components/chord_library_settings.h"

#include "core/settings/tree_settings.h"

namespace {

constexpr const WChar* kNode = u"ChordLibrary";

template <typename Self, typename Each>
void ForEachSetting(Self& self, Each each) {
    each(u"ShowScore", self.showScore);
    each(u"ShowDefault", self.showDefault);
    each(u"ShowAuto", self.showAuto);
    each(u"ShowLib", self.showLib);
    each(u"LibName", self.libName);
}

} // namespace

void ChordLibrarySettings::Load(const TreeNode& preferences) {
    // Returning before the reset is what keeps the current values when nothing was stored; once
    // the node exists, all settings go back to their defaults first.
    if (!preferences.FindChild(kNode)) return;
    *this = {};
    ReadSettings(preferences, kNode, [&](auto each) { ForEachSetting(*this, each); });
}

void ChordLibrarySettings::Store(TreeNode& preferences) const {
    WriteSettings(preferences, kNode, [&](auto each) { ForEachSetting(*this, each); });
}

ChordLibrarySettings& GetChordLibrarySettings() {
    static ChordLibrarySettings settings;
    return settings;
}
