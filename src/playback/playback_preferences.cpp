#include "playback/playback_preferences.h"

#include "core/tree_node.h"
#include "score/instruments/stave_channel.h"

#include <memory>

namespace {

// Calls `each` with every key and its value, in the order of the settings file.
template <typename Self, typename Each>
void ForEachSetting(Self& self, Each each) {
    each(u"ClickInRecord", self.clickInRecord);
    each(u"ClickInPlayback", ClickMIDIData::isOnInNewScores);
    each(u"ClickOffbeats", self.clickOffbeats);
    each(u"ClickUseGroups", self.clickUsesGroups);
    each(u"ClickHighPitchName", self.clickHighPitchName);
    each(u"ClickLowPitchName", self.clickLowPitchName);
    each(u"ListSoundsMode", self.listSoundsMode);
    each(u"DisplayProgramNumbersFrom0", self.programNumbersFrom0);
    each(u"MIDIExportResolution", self.exportResolution);
    each(u"LinkedFaders", self.linkedFaders);
    each(u"ImmediateProgramChanges", self.immediateProgramChanges);
    each(u"MixerUsesShortNames", self.mixerUsesShortNames);
    each(u"FollowScore", self.followScore);
    each(u"PlaybackShowKeypad", self.showKeypad);
    each(u"UseDifferentZoomForPlayback", self.ownZoom);
    each(u"ShowPlaybackLineWhenNotPlaying", self.lineWhenStopped);
    each(u"PlaybackZoomType", self.zoomType);
    each(u"PlaybackZoomFactor", self.zoomFactor);
    each(u"UseStaveDrumMap", self.useStaveDrumMap);
    each(u"NumBeatsLookAhead", self.beatsLookAhead);
    each(u"UseKontakt", self.usesSamplePlayer);
    each(u"UseVellomarSoundsPlaybackManagers", self.usesLibraryPlayback);
    each(u"WarnOnMIDIFailure", self.warnsOfFailure);
}

void Get(const TreeNode& section, const WChar* key, bool& value) {
    value = section.GetBool(key, value);
}
void Get(const TreeNode& section, const WChar* key, int32_t& value) {
    value = section.GetInt(key, value);
}
void Get(const TreeNode& section, const WChar* key, float& value) {
    value = section.GetFloat(key, value);
}
void Get(const TreeNode& section, const WChar* key, String& value) {
    value = section.GetString(key, value);
}

const auto& Stored(const auto& value) {
    return value;
}
double Stored(const float& value) {
    return value;
}

} // namespace

void PlaybackPreferences::Load(const TreeNode& section) {
    ForEachSetting(*this, [&](const WChar* key, auto& value) { Get(section, key, value); });
}

void PlaybackPreferences::Store(TreeNode& section) const {
    ForEachSetting(*this, [&](const WChar* key, const auto& value) {
        section.SetChild(std::make_unique<TreeNode>(key, Stored(value)));
    });
}

PlaybackPreferences& GetPlaybackPreferences() {
    static PlaybackPreferences preferences;
    return preferences;
}
