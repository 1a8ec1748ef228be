#include "app/mainwindow/preferences.h"

#include "commands/command.h"
#include "components/chord_library_settings.h"
#include "core/resources/res_id.h"
#include "core/tree/tree_node.h"
#include "dialogs/files/print_dialog.h"
#include "dialogs/instruments/instrument_dialog.h"
#include "document/import/midi_import_options.h"
#include "document/score_update_options.h"
#include "noteinput/played_chord.h"
#include "playback/libraries/gpo_playback_settings.h"
#include "playback/playback_preferences.h"
#include "score/clipboard/paster.h"
#include "score/notes/fret_chooser.h"
#include "score/options/distance_text.h"
#include "score/options/position_steps.h"
#include "score/options/renotation_options.h"
#include "score/options/score_options.h"
#include "score/painting/view_options.h"
#include "score/text/print_footer_settings.h"
#include "sounds/note_input_filter.h"
#include "sounds/string_channels.h"
#include "texts/files.h"
#include "view/commands/notation_commands.h"
#include "view/geometry/view_transform.h"
#include "view/scroll_behaviour.h"

#include <algorithm>
#include <climits>
#include <ctime>
#include <type_traits>

namespace {

struct Flag {
    const WChar* key;
    bool& (*value)(Preferences&);
};

#define OWN_FLAG(key, name)                                                                        \
    {                                                                                              \
        key, [](Preferences& preferences) -> bool& { return preferences.name; }                    \
    }
#define VIEW_FLAG(key, name)                                                                       \
    {                                                                                              \
        key, [](Preferences&) -> bool& { return GetViewOptions().name; }                           \
    }
constexpr Flag kFlags[] = {
    VIEW_FLAG(u"ShowGhostItems", ghostItems),
    VIEW_FLAG(u"SoundNoteDrags", soundsDraggedNotes),
    OWN_FLAG(u"WelcomeDialog", welcomeDialog),
    OWN_FLAG(u"EquipmentShownAtStart", equipmentShownAtStart),
    OWN_FLAG(u"OpenAtDefaultZoom", openAtDefaultZoom),
    OWN_FLAG(u"ToolbarVisible", toolbarVisible),
    VIEW_FLAG(u"ViewHiddenObjects", hiddenObjects),
    VIEW_FLAG(u"ViewBarInfo", barInformation),
    OWN_FLAG(u"OpenPartsInNewWindow", openPartsInNewWindow),
    VIEW_FLAG(u"ViewPartPositionsInScores", partPositionsInScores),
    VIEW_FLAG(u"ViewPartPositionsInParts", partPositionsInParts),
    VIEW_FLAG(u"ShowAttachment", attachmentsInScores),
    VIEW_FLAG(u"ShowAttachmentInParts", attachmentsInParts),
    VIEW_FLAG(u"ViewObjectRulers", objectRulers),
    VIEW_FLAG(u"ViewSelectionRulers", selectionRulers),
    VIEW_FLAG(u"ViewAutoHighlights", highlights),
    VIEW_FLAG(u"ViewNoteVelocities", noteVelocities),
    VIEW_FLAG(u"CreateWithMouse", createWithMouse),
    VIEW_FLAG(u"ApplySnapValueToMouseInput", snapsMouseInput),
    VIEW_FLAG(u"AutoVoicesInMouseInput", autoVoicesInMouseInput),
    OWN_FLAG(u"ShowScrollbars", showScrollbars),
    VIEW_FLAG(u"ViewPageMargins", pageMargins),
    {u"KeepFingering", [](Preferences&) -> bool& { return Paster::keepsFingering; }},
    OWN_FLAG(u"AutoSaveEnabled", autoSaveEnabled),
    VIEW_FLAG(u"MiddleButtonPaste", ignoresMiddleButton),
    VIEW_FLAG(u"DragDragsPaper", dragDragsPaper),
    OWN_FLAG(u"TranslucentWindows", translucentWindows),
    OWN_FLAG(u"TranslucentWindowsExcludeVideo", translucentWindowsExcludeVideo),
    OWN_FLAG(u"WarnAboutIncompatibleDevices", warnAboutIncompatibleDevices),
    OWN_FLAG(u"ResetSoundsWhenIncompatible", resetSoundsWhenIncompatible),
    OWN_FLAG(u"AskIfOpenTabAfterExport", askIfOpenTabAfterExport),
    OWN_FLAG(u"WebConnectionWarning", webConnectionWarning),
    OWN_FLAG(u"OpenTabAfterExport", openTabAfterExport),
    OWN_FLAG(u"WarnOnSavingOldFormat", warnOnSavingOldFormat),
    OWN_FLAG(u"StartupSound", startupSound),
    OWN_FLAG(u"DoUpdateCheck", doUpdateCheck),
    VIEW_FLAG(u"ApplySnapValueToTabInput", snapsTabInput),
    VIEW_FLAG(u"PasteAsGraphicMonochrome", copiesInBlack),
};
#undef OWN_FLAG
#undef VIEW_FLAG

void SetMaxUndoActions(Preferences& preferences, int value) {
    preferences.maxUndoActions =
        std::max(static_cast<uint32_t>(value), Preferences::kLeastUndoActions);
}

void SetSnapValue(Preferences&, int value) {
    if (value > 0) GetViewOptions().snapValue = value;
}

void SetNoteColours(Preferences&, int value) {
    const bool isKnown = value >= 0 && value <= static_cast<int>(NoteColours::Voices);
    GetViewOptions().noteColours =
        isKnown ? static_cast<NoteColours>(value) : NoteColours::OutOfRange;
}

void SetLastColour(Preferences&, int value) {
    constexpr GuiColor withoutOpacity = 0xFFFFFF;
    GetLastChosenColour() = static_cast<GuiColor>(value) & withoutOpacity;
}

// Values beyond a limit become that limit.
struct Number {
    const WChar* key;
    int (*get)(const Preferences&);
    void (*set)(Preferences&, int);
    int least = INT_MIN;
    int greatest = INT_MAX;
};

// Their values are said of `own`, the preferences.
#define GET(value) [](const Preferences& own [[maybe_unused]]) { return static_cast<int>(value); }
#define NUMBER(key, value, ...)                                                                    \
    {                                                                                              \
        key, GET(value),                                                                           \
            [](Preferences& own [[maybe_unused]], int number) {                                    \
                value = static_cast<std::remove_reference_t<decltype(value)>>(number);             \
            },                                                                                     \
            __VA_ARGS__                                                                            \
    }
constexpr Number kNumbers[] = {
    NUMBER(u"NextTip", own.nextTip),
    NUMBER(u"ScoreAntiAliasLevel", GetViewOptions().antiAliasLevel),
    {u"MaxUndoActions", GET(own.maxUndoActions), SetMaxUndoActions},
    NUMBER(u"DefaultZoomType", own.defaultZoomType, 0, ZoomSetting::TextWidth),
    NUMBER(u"AutoSaveInterval", own.autoSaveInterval, 1),
    NUMBER(u"BackupNum", own.backupNum, 0),
    NUMBER(u"TranslucentWindowsPercent", own.translucentWindowsPercent, 0, 100),
    {u"SnapValue", GET(GetViewOptions().snapValue), SetSnapValue},
    {u"NoteColoring", GET(GetViewOptions().noteColours), SetNoteColours},
    NUMBER(u"PasteAsGraphicDPI", GetViewOptions().copiedDotsPerInch),
    NUMBER(u"StepTimeChordTiming", PlayedChord::longestGap, 0),
    {u"LastChosenColor", GET(GetLastChosenColour()), SetLastColour},
};
#undef GET
#undef NUMBER

constexpr const WChar* kPrintFooter = u"PrintFooterSettings";
constexpr const WChar* kEnsemble = u"InstrumentDialogEnsemble";

constexpr const WChar* kUpdates = u"UpdateScoreOptions";

struct UnitKey {
    const WChar* key;
    DistanceUse use;
    DistanceUnit usual;
};
constexpr UnitKey kUnits[] = {
    {u"DocumentUnits", DistanceUse::Document, DistanceUnit::Millimetre},
    {u"StaffUnits", DistanceUse::Staff, DistanceUnit::Millimetre},
    {u"PropertiesUnits", DistanceUse::Properties, DistanceUnit::Space},
};

void LoadUnits(const TreeNode& section) {
    for (const UnitKey& each : kUnits) {
        const int unit = section.GetInt(each.key, static_cast<int>(each.usual));
        const bool isKnown = unit >= 0 && unit <= static_cast<int>(DistanceUnit::Space);
        SetDistanceUnit(each.use, isKnown ? static_cast<DistanceUnit>(unit) : each.usual);
    }
}

template <typename Value>
void Put(TreeNode& section, const String& key, const Value& value) {
    section.SetChild(std::make_unique<TreeNode>(key, value));
}

} // namespace

Preferences::Preferences()
    : defaultManuscript(ResId(Texts::BlankPaper)), timeOfLastUpdateCheck(time(nullptr)) {}

void Preferences::Load(const TreeNode& section) {
    for (const Flag& flag : kFlags) {
        bool& value = flag.value(*this);
        value = section.GetBool(flag.key, value);
    }
    for (const Number& number : kNumbers) {
        const int value = section.GetInt(number.key, number.get(*this));
        number.set(*this, std::clamp(value, number.least, number.greatest));
    }
    defaultManuscript = section.GetString(u"DefaultManuscript", defaultManuscript);
    timeOfLastUpdateCheck = section.GetInt64(u"TimeOfLastUpdateCheck", timeOfLastUpdateCheck);
    defaultZoomFactor = section.GetFloat(u"DefaultZoomFactor", defaultZoomFactor);
    String& ensemble = InstrumentDialog::LastEnsemble();
    ensemble = section.GetString(kEnsemble, ensemble);
    LoadUnits(section);
    GetScoreScrollBehaviour().Load(section);
    LoadPositionSteps(section);
    GetPlaybackPreferences().Load(section);
    GetGPOPlaybackSettings().Load(section);
    GetNoteInputFilter().Load(section);
    GetStringChannels().Load(section);
    GetChordLibrarySettings().Load(section);
    GetRenotationOptions().Load(section);
    GetMIDIImportOptions().Load(section);
    if (const TreeNode* const footer = section.FindChild(kPrintFooter))
        GetPrintFooterSettings().Read(*footer);
    PrintDialog::LoadChoices(section);
    GetFretPreferences().Load(section);
    if (const TreeNode* const updates = section.FindChild(kUpdates))
        GetScoreUpdateOptions().Read(*updates);
    Apply();
}

void Preferences::Apply() const {
    ScoreOptions::SetDefaultZoom(openAtDefaultZoom ? defaultZoomFactor : 1);
}

void Preferences::Store(TreeNode& section) const {
    for (const Flag& flag : kFlags)
        Put(section, flag.key, flag.value(const_cast<Preferences&>(*this)));
    for (const Number& number : kNumbers)
        Put(section, number.key, number.get(*this));
    Put(section, u"DefaultManuscript", defaultManuscript);
    Put(section, u"TimeOfLastUpdateCheck", timeOfLastUpdateCheck);
    Put(section, u"DefaultZoomFactor", double{defaultZoomFactor});
    GetScoreScrollBehaviour().Store(section);
    StorePositionSteps(section);
    Put(section, kEnsemble, InstrumentDialog::LastEnsemble());
    for (const UnitKey& each : kUnits)
        Put(section, each.key, static_cast<int>(GetDistanceUnit(each.use)));
    GetPlaybackPreferences().Store(section);
    GetGPOPlaybackSettings().Store(section);
    GetNoteInputFilter().Store(section);
    GetStringChannels().Store(section);
    GetChordLibrarySettings().Store(section);
    GetRenotationOptions().Store(section);
    GetMIDIImportOptions().Store(section);
    auto footer = std::make_unique<TreeNode>(kPrintFooter);
    GetPrintFooterSettings().Write(*footer);
    section.SetChild(std::move(footer));
    PrintDialog::StoreChoices(section);
    GetFretPreferences().Store(section);
    auto updates = std::make_unique<TreeNode>(kUpdates);
    GetScoreUpdateOptions().Write(*updates);
    section.SetChild(std::move(updates));
}

bool* Preferences::FindOption(int command, bool isPart) {
    ViewOptions& view = GetViewOptions();
    switch (command) {
    case Command::SoundNotesWhileDragging:
        return &view.soundsDraggedNotes;
    case Command::HiddenObjects:
        return &view.hiddenObjects;
    case Command::PageMargins:
        return &view.pageMargins;
    case Command::BarInformation:
        return &view.barInformation;
    case Command::ScrollBars:
        return &showScrollbars;
    case Command::TranslucentToolWindows:
        return &translucentWindows;
    case Command::AttachmentLines:
        return isPart ? &view.attachmentsInParts : &view.attachmentsInScores;
    case Command::ObjectRulers:
        return &view.objectRulers;
    case Command::SelectionRulers:
        return &view.selectionRulers;
    case Command::Highlights:
        return &view.highlights;
    case Command::LivePlaybackVelocities:
        return &view.noteVelocities;
    case Command::PlaybackLine:
        return &GetPlaybackPreferences().lineWhenStopped;
    case Command::DifferencesInParts:
        return isPart ? &view.partPositionsInParts : &view.partPositionsInScores;
    default:
        return nullptr;
    }
}
