/*
 * Moves the playback settings to and from a section of the settings file. ForEachSetting holds the
 * one list that pairs keys with values; Load and Store each hand it their own action, so a setting
 * added there is both read and written. GetPlaybackPreferences gives out the single shared object.
 */
#include "playback/playback_preferences.h"

#include "core/settings/tree_settings.h"
#include "core/system/user_locale.h"
#include "score/instruments/stave_channel.h"

#include <algorithm>

namespace {

// Ticks to a crotchet in MIDI files, which count up to 15 bits.
constexpr int32_t kCoarsestExport = 24;
constexpr int32_t kFinestExport = 32767;

// Calls `each` with every key and its value, in the order of the settings file.
template <typename Self, typename Each>
void ForEachSetting(Self& self, Each each) {
    // Self is const for Store and not for Load. The file holds these key strings, so a renamed key
    // no longer finds what was stored under the old one.
    each(u"ClickInRecord", self.clickInRecord);
    // This value lives outside the object, so loading changes it for other users of it too.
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
    each(u"PlaybackZoomType", self.zoomType);
    each(u"PlaybackZoomFactor", self.zoomFactor);
    each(u"UseStaveDrumMap", self.useStaveDrumMap);
    each(u"NumBeatsLookAhead", self.beatsLookAhead);
    each(u"UseSampler", self.usesSamplePlayer);
    each(u"UseVellomarSoundsPlaybackManagers", self.usesLibraryPlayback);
    each(u"WarnOnMIDIFailure", self.warnsOfFailure);
}

} // namespace

void PlaybackPreferences::Load(const TreeNode& section) {
    ForEachSetting(*this, [&](const WChar* key, auto& value) { ReadSetting(section, key, value); });
    // What the file says is forced into range here: a resolution of 0 becomes 24, and a look-ahead
    // of 5000 becomes 1000. Store writes the values as they are.
    exportResolution = std::clamp(exportResolution, kCoarsestExport, kFinestExport);
    beatsLookAhead = std::clamp(beatsLookAhead, 0, kMostBeatsLookAhead);
}

void PlaybackPreferences::Store(TreeNode& section) const {
    ForEachSetting(*this,
                   [&](const WChar* key, const auto& value) { WriteSetting(section, key, value); });
}

// The object is made at the first call, so the language is asked just once. Callers get a
// reference and change the shared settings themselves.
PlaybackPreferences& GetPlaybackPreferences() {
    // Japanese names of instruments are long for the strips of the mixer.
    static PlaybackPreferences preferences{.mixerUsesShortNames =
                                               UserLocale::GetLanguageCode() == u"ja"};
    return preferences;
}
