/*
 * Reads, corrects, writes and looks up the choices that hold for all scores. ForEachPreference is
 * the one list of keys, values and switching commands; Load, Store, FindOption and GetOptions each
 * pass it a different callback, so they cannot disagree about what exists. Settings with a format
 * of their own go through ForEachGroup, and those that belong to other parts of the editor through
 * kHolders. All three share the same section of the settings tree.
 */
#include "app/mainwindow/preferences.h"

#include "commands/command.h"
#include "components/chord_library_settings.h"
#include "core/resources/res_id.h"
#include "core/settings/tree_settings.h"
#include "core/system/user_locale.h"
#include "core/tree/tree_node.h"
#include "dialogs/files/print_dialog.h"
#include "dialogs/instruments/instrument_dialog.h"
#include "score/instruments/stave_channel.h"
#include "score/options/distance_text.h"
#include "score/options/position_steps.h"
#include "score/options/score_options.h"
#include "score/text/print_footer_settings.h"
#include "texts/files.h"
#include "view/geometry/view_transform.h"

#include <algorithm>
#include <ctime>
#include <type_traits>

namespace {

// The command that switches an option, in all views or in those of scores or parts alone.
struct SwitchedBy {
    // A negative number means that no command switches the preference; this is what callbacks get
    // when a line of the list names none.
    int command = -1;
    enum class Views { All, OfScores, OfParts } views = Views::All;

    // Rules out the opposite kind instead of asking for the same one, so that All passes for both.
    // For a part, OfScores fails while OfParts and All pass.
    bool IsFor(bool isPart) const {
        return command >= 0 && views != (isPart ? Views::OfScores : Views::OfParts);
    }
};
constexpr auto kInScores = SwitchedBy::Views::OfScores;
constexpr auto kInParts = SwitchedBy::Views::OfParts;

// Calls `each` with the key of every preference in the settings file, its value, and the command
// that switches it, if there is one.
template <typename Self, typename Each>
void ForEachPreference(Self& self, Each each) {
    // Self is Preferences or const Preferences, so the same list serves for changing and for
    // reading. The strings are the names in the settings file: with a changed key, a value stored
    // under the old one is no longer found.
    auto& view = self.view;
    each(u"DefaultManuscript", self.defaultManuscript);
    each(u"MaxUndoActions", self.maxUndoActions);
    each(u"OpenAtDefaultZoom", self.openAtDefaultZoom);
    each(u"DefaultZoomType", self.defaultZoomType);
    each(u"DefaultZoomFactor", self.defaultZoomFactor);
    each(u"WarnAboutIncompatibleDevices", self.warnAboutIncompatibleDevices);
    each(u"ResetSoundsWhenIncompatible", self.resetSoundsWhenIncompatible);
    // This value lives in the dialog, not in self, so loading any Preferences object changes it
    // for the whole program.
    each(u"InstrumentDialogEnsemble", InstrumentDialog::LastEnsemble());
    each(u"LastChosenColor", self.lastChosenColour);

    each(u"AutoSaveEnabled", self.autoSaveEnabled);
    each(u"AutoSaveInterval", self.autoSaveInterval);
    each(u"BackupNum", self.backupNum);
    each(u"AskIfOpenTabAfterExport", self.askIfOpenTabAfterExport);
    each(u"WebConnectionWarning", self.webConnectionWarning);
    each(u"OpenTabAfterExport", self.openTabAfterExport);
    each(u"WarnOnSavingOldFormat", self.warnOnSavingOldFormat);

    each(u"StartupSound", self.startupSound);
    each(u"WelcomeDialog", self.welcomeDialog);
    each(u"EquipmentShownAtStart", self.equipmentShownAtStart);
    each(u"DoUpdateCheck", self.doUpdateCheck);
    each(u"TimeOfLastUpdateCheck", self.timeOfLastUpdateCheck);
    each(u"NextTip", self.nextTip);

    each(u"ToolbarVisible", self.toolbarVisible);
    // The braces build a SwitchedBy with views left at All. A command given here makes the option
    // reachable through FindOption and GetOptions.
    each(u"ShowScrollbars", self.showScrollbars, {Command::ScrollBars});
    each(u"OpenPartsInNewWindow", self.openPartsInNewWindow);
    each(u"TranslucentWindows", self.translucentWindows, {Command::TranslucentToolWindows});
    each(u"TranslucentWindowsPercent", self.translucentWindowsPercent);
    each(u"TranslucentWindowsExcludeVideo", self.translucentWindowsExcludeVideo);

    each(u"ViewHiddenObjects", view.hiddenObjects, {Command::HiddenObjects});
    each(u"ViewPageMargins", view.pageMargins, {Command::PageMargins});
    // One command stands on two lines here, with opposite kinds of view. FindOption with
    // DifferencesInParts therefore gives partPositionsInScores for the full score and
    // partPositionsInParts for a part.
    each(u"ViewPartPositionsInScores", view.partPositionsInScores,
         {Command::DifferencesInParts, kInScores});
    each(u"ViewPartPositionsInParts", view.partPositionsInParts,
         {Command::DifferencesInParts, kInParts});
    each(u"ShowAttachment", view.attachmentsInScores, {Command::AttachmentLines, kInScores});
    each(u"ShowAttachmentInParts", view.attachmentsInParts, {Command::AttachmentLines, kInParts});
    each(u"ViewObjectRulers", view.objectRulers, {Command::ObjectRulers});
    each(u"ViewSelectionRulers", view.selectionRulers, {Command::SelectionRulers});
    each(u"ViewAutoHighlights", view.highlights, {Command::Highlights});
    each(u"ViewNoteVelocities", view.noteVelocities, {Command::LivePlaybackVelocities});
    each(u"NoteColoring", view.noteColours);
    each(u"ViewBarInfo", view.barInformation, {Command::BarInformation});
    each(u"ShowGhostItems", view.ghostItems);
    each(u"ShowPlaybackLineWhenNotPlaying", view.playbackLineWhenStopped, {Command::PlaybackLine});
    each(u"ScoreAntiAliasLevel", view.antiAliasLevel);
    each(u"DragDragsPaper", view.dragDragsPaper);
    each(u"SoundNoteDrags", view.soundsDraggedNotes, {Command::SoundNotesWhileDragging});
    each(u"MiddleButtonPaste", view.ignoresMiddleButton);
    each(u"CreateWithMouse", view.createWithMouse);
    each(u"AutoVoicesInMouseInput", view.autoVoicesInMouseInput);
    each(u"ApplySnapValueToMouseInput", view.snapsMouseInput);
    each(u"ApplySnapValueToTabInput", view.snapsTabInput);
    each(u"SnapValue", view.snapValue);
    each(u"KeepFingering", view.keepsFingering);
    each(u"PasteAsGraphicDPI", view.copiedDotsPerInch);
    each(u"PasteAsGraphicMonochrome", view.copiesInBlack);

    each(u"StepTimeChordTiming", self.keyboard.longestGap);
    each(u"UseStaveDrumMap", self.keyboard.usesStaveDrumMap);
    each(u"RecordTransposingPitch", self.keyboard.playsWrittenPitch);

    auto& playback = self.playback;
    each(u"ClickInRecord", playback.clickInRecord);
    // A static member, shared by the whole program like the ensemble above.
    each(u"ClickInPlayback", ClickMIDIData::isOnInNewScores);
    each(u"ClickOffbeats", playback.click.hasOffbeats);
    each(u"ClickUseGroups", playback.click.usesGroups);
    each(u"ClickHighPitchName", playback.click.highSound);
    each(u"ClickLowPitchName", playback.click.lowSound);
    each(u"ListSoundsMode", playback.listSoundsMode);
    each(u"DisplayProgramNumbersFrom0", playback.programNumbersFrom0);
    each(u"MIDIExportResolution", playback.exportResolution);
    each(u"LinkedFaders", playback.linkedFaders);
    each(u"ImmediateProgramChanges", playback.immediateProgramChanges);
    each(u"MixerUsesShortNames", playback.mixerUsesShortNames);
    each(u"FollowScore", playback.followScore);
    each(u"PlaybackShowKeypad", playback.showKeypad);
    each(u"UseDifferentZoomForPlayback", playback.ownZoom);
    each(u"PlaybackZoomType", playback.zoomType);
    each(u"PlaybackZoomFactor", playback.zoomFactor);
    each(u"NumBeatsLookAhead", playback.beatsLookAhead);
    each(u"UseSampler", playback.usesSamplePlayer);
    each(u"UseVellomarSoundsPlaybackManagers", playback.usesLibraryPlayback);
    each(u"WarnOnMIDIFailure", playback.warnsOfFailure);
}

// Settings files can be written by hand.
void KeepWithinLimits(Preferences& own) {
    // Numbers out of range are moved to the nearest limit: 100 undo actions become 22500.
    own.maxUndoActions = std::max(own.maxUndoActions, Preferences::kLeastUndoActions);
    own.defaultZoomType = std::clamp<int>(own.defaultZoomType, 0, ZoomSetting::TextWidth);
    own.playback.zoomType = std::clamp<int>(own.playback.zoomType, 0, ZoomSetting::TextWidth);
    // An interval of 0 or less becomes one minute; switching automatic saving off is left to
    // autoSaveEnabled.
    own.autoSaveInterval = std::max(own.autoSaveInterval, 1);
    own.backupNum = std::max(own.backupNum, 0);
    own.translucentWindowsPercent = std::clamp(own.translucentWindowsPercent, 0, 100);
    own.keyboard.longestGap = std::max(own.keyboard.longestGap, 0);
    // A resolution of 50 becomes 72, and 3000 becomes 2400.
    own.view.copiedDotsPerInch = std::clamp(
        own.view.copiedDotsPerInch, Preferences::kLeastResolution, Preferences::kMostResolution);
    // For these two the nearest limit would be no sensible choice, so the usual value takes over.
    if (own.view.snapValue <= 0) own.view.snapValue = kUsualViewOptions.snapValue;
    if (own.view.noteColours > NoteColours::Voices)
        own.view.noteColours = kUsualViewOptions.noteColours;
    int32_t& resolution = own.playback.exportResolution;
    resolution = std::clamp(resolution, PlaybackPreferences::kCoarsestExport,
                            PlaybackPreferences::kFinestExport);
    int32_t& beats = own.playback.beatsLookAhead;
    beats = std::clamp(beats, 0, PlaybackPreferences::kMostBeatsLookAhead);
    constexpr GuiColor withoutOpacity = 0xFFFFFF;
    // Keeps the lower 24 bits, so 0xFF102030 becomes 0x102030.
    own.lastChosenColour &= withoutOpacity;
}

// Ties a key of the settings file to the use whose unit it stores, and to the unit that holds when
// the file gives no valid one.
struct UnitKey {
    const WChar* key;
    DistanceUse use;
    DistanceUnit usual;
};
// Units are stored as the numbers of their enumerators, so renumbering DistanceUnit would change
// the meaning of existing files.
constexpr UnitKey kUnits[] = {
    {u"DocumentUnits", DistanceUse::Document, DistanceUnit::Millimetre},
    {u"StaffUnits", DistanceUse::Staff, DistanceUnit::Millimetre},
    {u"PropertiesUnits", DistanceUse::Properties, DistanceUnit::Space},
};

void LoadUnits(const TreeNode& section) {
    for (const UnitKey& each : kUnits) {
        const int unit = section.GetInt(each.key, static_cast<int>(each.usual));
        // The check must come before the cast, and it takes Space as the highest unit. A stored -1
        // for DocumentUnits gives Millimetre; a missing PropertiesUnits gives Space.
        const bool isKnown = unit >= 0 && unit <= static_cast<int>(DistanceUnit::Space);
        SetDistanceUnit(each.use, isKnown ? static_cast<DistanceUnit>(unit) : each.usual);
    }
}

void StoreUnits(TreeNode& section) {
    for (const UnitKey& each : kUnits)
        WriteSetting(section, each.key, GetDistanceUnit(each.use));
}

// Calls `each` with the preferences that know themselves how they are stored.
template <typename Self, typename Each>
void ForEachGroup(Self& self, Each each) {
    // Each of these must offer Load and Store for a section, since the callbacks call nothing
    // else. Two of them come from functions and are not members of self.
    each(self.scrolling);
    each(self.playback.gpo);
    each(self.keyboard.filter);
    each(self.keyboard.strings);
    each(GetChordLibrarySettings());
    each(self.midi);
    each(self.frets);
    each(GetPrintFooterSettings());
    each(self.updates);
}

// Who holds preferences of its own.
struct Holder {
    void (*load)(const TreeNode& section);
    void (*store)(TreeNode& section);
};

constexpr Holder kHolders[] = {
    {LoadUnits, StoreUnits},
    {LoadPositionSteps, StorePositionSteps},
    {PrintDialog::LoadChoices, PrintDialog::StoreChoices},
};

} // namespace

// These are starting values only: Load replaces them when the file has the keys. So the short
// names chosen for Japanese give way to a stored choice.
Preferences::Preferences()
    : defaultManuscript(ResId(Texts::BlankPaper)), timeOfLastUpdateCheck(time(nullptr)) {
    // Japanese names of instruments are long for the strips of the mixer.
    playback.mixerUsesShortNames = UserLocale::GetLanguageCode() == u"ja";
}

void Preferences::Load(const TreeNode& section) {
    ForEachPreference(*this, [&](const WChar* key, auto& value, SwitchedBy = {}) {
        ReadSetting(section, key, value);
    });
    // Has to follow the reading, and comes before anything uses the values. The groups and holders
    // below are not covered by it.
    KeepWithinLimits(*this);
    ForEachGroup(*this, [&](auto& group) { group.Load(section); });
    for (const Holder& holder : kHolders)
        holder.load(section);
    // Comes last, so that the zoom passed on is the one just read.
    Apply();
}

void Preferences::Apply() const {
    // Without openAtDefaultZoom the factor passed on is 1, while defaultZoomFactor keeps its
    // value: with 1.5 stored and the option off, scores get 1, and switching it on brings 1.5
    // back. After changing either field, call this again.
    ScoreOptions::SetDefaultZoom(openAtDefaultZoom ? defaultZoomFactor : 1);
}

void Preferences::Store(TreeNode& section) const {
    ForEachPreference(*this, [&](const WChar* key, const auto& value, SwitchedBy = {}) {
        // The type decides, not the key: any double in the list is written as a whole number, so
        // 300.0 becomes 300 and a fraction would be cut off.
        if constexpr (std::is_same_v<decltype(value), const double&>)
            WriteSetting(section, key, static_cast<int>(value)); // a resolution
        else
            WriteSetting(section, key, value);
    });
    ForEachGroup(*this, [&](const auto& group) { group.Store(section); });
    for (const Holder& holder : kHolders)
        holder.store(section);
}

// Returns the address of the option itself, so the caller can switch it in place. It stays valid
// as long as this object does. A command of -1 finds nothing, because IsFor refuses negative ones.
// If two lines matched, the later one would win.
bool* Preferences::FindOption(int command, bool isPart) {
    bool* option = nullptr;
    ForEachPreference(*this, [&](const WChar*, auto& value, SwitchedBy by = {}) {
        // The test must be made at compile time: the callback is compiled for each type in the
        // list, and the address of a number or a string does not fit a bool pointer.
        if constexpr (std::is_same_v<decltype(value), bool&>)
            if (by.command == command && by.IsFor(isPart)) option = &value;
    });
    return option;
}

std::vector<Preferences::Option> Preferences::GetOptions(bool isPart) const {
    std::vector<Option> options;
    ForEachPreference(*this, [&](const WChar*, const auto& value, SwitchedBy by = {}) {
        // Here the object is const, so the type to compare with is const bool&. With plain bool&
        // nothing would match, and the list would come out empty without an error.
        if constexpr (std::is_same_v<decltype(value), const bool&>)
            if (by.IsFor(isPart)) options.push_back({by.command, value});
    });
    return options;
}
