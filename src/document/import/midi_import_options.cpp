/*
 * Loads and stores the options for MIDI files under one node of the settings. A single list pairs
 * keys with fields and serves both directions, so that reading and writing can't drift apart; the
 * notation options go through their own functions.
 */
#include "document/import/midi_import_options.h"

#include "core/settings/tree_settings.h"

namespace {

constexpr const WChar* kNode = u"MIDIImport";

// Calls `each` with every key and its value, in the order of the settings file.
template <typename Self, typename Each>
void ForEachSetting(Self& self, Each each) {
    // The keys are what stored settings are found by, and several differ from the field names: a
    // renamed field must keep its key.
    each(u"UseThisSoundSet", self.useThisSoundSet);
    each(u"SoundSet", self.soundSet);
    each(u"OneStavePerTrack", self.oneStavePerTrack);
    each(u"KeepTrackNames", self.keepTrackNames);
    each(u"KeepTrackOrder", self.keepTrackOrder);
    each(u"ImportMarkersAsHitPoints", self.markersAsHitPoints);
    each(u"UseFrameRateFromSMPTEHeader", self.frameRateFromFile);
    each(u"ManualSMPTEFrameRate", self.frameRate);
    each(u"KeepPortNumbers", self.keepPortNumbers);
    each(u"ShowMetronomeMarks", self.showMetronomeMarks);
    each(u"KeepProgBanks", self.keepProgramsAndBanks);
    each(u"KeepControllers", self.keepControllers);
    each(u"KeepOtherMessages", self.keepOtherMessages);
    each(u"Template", self.scoreTemplate);
    each(u"ImportAsTab", self.importAsTab);
    each(u"PlayDeviceIndex", self.playDevice);
}

} // namespace

void MIDIImportOptions::Load(const TreeNode& section) {
    notation.Load(section);
    ReadSettings(section, kNode, [&](auto each) { ForEachSetting(*this, each); });
}

void MIDIImportOptions::Store(TreeNode& section) const {
    notation.Store(section);
    // Here the object is const, which is why the list takes its type as a template parameter.
    WriteSettings(section, kNode, [&](auto each) { ForEachSetting(*this, each); });
}
