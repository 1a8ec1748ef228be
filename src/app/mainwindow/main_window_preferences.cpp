// What the editor remembers between its runs.

#include "app/application/vellomar_application.h"
#include "app/mainwindow/main_menu.h"
#include "app/mainwindow/main_toolbar.h"
#include "app/mainwindow/tool_window_list.h"
#include "app/mainwindow/vellomar_main_window.h"
#include "app/playback/vellomar_main_window_play.h"
#include "app/preferences/preferences_sheet.h"
#include "commands/command.h"
#include "commands/vellomar_command_set.h"
#include "components/shortcut_sets.h"
#include "core/logging/crash_handler.h"
#include "core/settings/settings.h"
#include "core/tree/tree_node.h"
#include "graphics/font_lookup.h"
#include "graphics/smoothing.h"
#include "gui/cursor.h"
#include "gui/frame/window_placement.h"
#include "midi/sampler/sampler_manager.h"
#include "midi/system/system_equipment.h"
#include "platform/session.h"
#include "score/housestyle/default_house_style.h"
#include "score/housestyle/house_style.h"
#include "score/music.h"
#include "score/music_extras.h"
#include "sounds/midi_equipment.h"
#include "sounds/sound_settings.h"
#include "texts/application.h"
#include "view/score_view.h"

#include <algorithm>
#include <optional>

namespace {

// Names of sections in the user's settings. Whoever changes one no longer finds what was stored
// under the old name.
constexpr const WChar* kPreferences = u"Preferences";
constexpr const WChar* kPaths = u"Paths";
constexpr const WChar* kConfiguration = u"Configuration";
constexpr const WChar* kPlacement = u"Main_Window_Settings";
constexpr const WChar* kColourScheme = u"TheColourScheme";

SettingsStorePair& Settings() {
    return VellomarApplication::Get().GetSettings();
}

// What other versions keep there stays.
TreeNode CopyOfSection(const WChar* name) {
    // A section that was never stored comes back as an empty node of the same name, so reading
    // gives defaults and PutUser files it in the right place. Changes to the copy reach the
    // settings only through PutUser.
    const TreeNode* const stored = Settings().FindUser(name);
    return stored ? *stored : TreeNode(name);
}

// Of dialogs and lists: as that of the music.
void ApplyTextSmoothing(uint32_t antiAliasLevel) {
    // Only the bits within TextModeMask count. A combination without a case leaves the font
    // quality as it was.
    switch (antiAliasLevel & TextModeMask) {
    case 0:
        return SetFontQuality(FontQuality::Plain);
    case SmoothsTextLikeSystem:
        return SetFontQuality(FontQuality::Default);
    case SmoothsLargeText:
        return SetFontQuality(FontQuality::Smoothed);
    }
}

// The position in kNoteColourCommands is the value of the enum: the third command gives
// NoteColours 2. The order of that array must therefore follow the enum. Other commands give
// nullopt.
std::optional<NoteColours> FindNoteColours(int command) {
    const auto& commands = Preferences::kNoteColourCommands;
    const auto* const found = std::ranges::find(commands, command);
    if (found == std::end(commands)) return std::nullopt;
    return static_cast<NoteColours>(found - commands);
}

} // namespace

// preferences_ must be loaded before the rest, since translucency, text smoothing, backups and
// automatic saving all take their values from it.
void VellomarMainWindow::LoadPreferences() {
    VellomarApplication::StartupLog(u"Loading prefs");
    const TreeNode section = CopyOfSection(kPreferences);
    preferences_.Load(section);
    notAgainMessages_.Load(section);
    toolWindows_->Load(section);
    ApplyToolWindowTranslucency();
    ApplyTextSmoothing(GetViewOptions().antiAliasLevel);
    textures_.SetScheme(ColourScheme(CopyOfSection(kColourScheme)));
    backups_.SetLimit(preferences_.backupNum);
    autoSaver_.SetInterval(preferences_.autoSaveEnabled, preferences_.autoSaveInterval);
    const String scores = CopyOfSection(kPaths).GetString(u"Scores");
    // The stored word for the default folder is turned into an empty string, just as if no folder
    // had been stored.
    folders_.SetScoresFolder(scores == u"<default>" ? String() : scores);
    // The chooser and the crash folder take their paths from folders_, so they follow
    // SetScoresFolder.
    chooser_.SetFolder(folders_.GetScores());
    SetCrashFolder(folders_.GetBackups().GetPath());
    recentFiles_.Load();
    VellomarApplication::StartupLog(u"Loading command set");
    // If there is no menu yet, this only loads the set and leaves its shortcuts unshown.
    SetCommandSet(section.GetString(u"CommandSet"));
}

void VellomarMainWindow::LoadEquipment() {
    const TreeNode section = CopyOfSection(kConfiguration);
    SystemEquipment machine;
    GetSoundFontSetting().Read(&section);
    GetRenderingProperties().Read(&section);
    // This switch lies in another section than the rest of the equipment, and counts as on when it
    // was never stored.
    const bool isPlayerWanted = CopyOfSection(kPreferences).GetBool(u"UseSampler", true);
    samplePlayer_->Load(section.FindChild(u"Sampler"), isPlayerWanted); // it is one of the outputs
    GetEquipment().Read(&section, machine);
    samplePlayer_->SelectEdition();
}

void VellomarMainWindow::SaveEquipment() {
    // Unlike the other sections, this one is built afresh instead of from a copy. Whatever is
    // stored but not written below has to be carried over by name, as the next two values are.
    const TreeNode stored = CopyOfSection(kConfiguration);
    TreeNode section(kConfiguration);
    // For machines that have several MIDI systems; here there is one.
    section.AddChild(u"PreferredMIDISys", stored.GetInt(u"PreferredMIDISys", 0));
    section.AddChild(u"IssueWrongSysTypeWarning",
                     stored.GetBool(u"IssueWrongSysTypeWarning", true));
    GetEquipment().Write(section);
    GetSoundFontSetting().Write(section);
    GetRenderingProperties().Write(section);
    samplePlayer_->Store(*section.AddChild(u"Sampler"));
    Settings().PutUser(section);
}

static void PutScoresFolder(const ScoreFolders& folders) {
    // Starts from the stored section, so that other paths in it survive. SavePreferences and
    // SetScoresFolder both use it.
    TreeNode paths = CopyOfSection(kPaths);
    paths.SetChild(std::make_unique<TreeNode>(u"Scores", folders.GetScoresFolderSetting()));
    Settings().PutUser(paths);
}

// Collects everything in the settings by PutUser and writes it in the last step, so a new section
// has to be put before that. The result is that of the writing. The toolbar, play_ and the command
// set must still exist, as their state is read here.
bool VellomarMainWindow::SavePreferences() {
    // The toolbar itself knows whether it is shown; preferences_ has to take that over before it
    // is stored.
    preferences_.toolbarVisible = toolbar_->IsVisible();
    TreeNode section = CopyOfSection(kPreferences);
    preferences_.Store(section);
    toolWindows_->Store(section);
    notAgainMessages_.Store(section);
    section.SetChild(std::make_unique<TreeNode>(u"CommandSet", commandSet_->GetName()));
    play_->Store(section);
    Settings().PutUser(section);
    SaveEquipment();

    PutScoresFolder(folders_);
    Settings().PutUser(textures_.GetScheme().ToTreeNode(kColourScheme));

    TreeNode window(kPlacement);
    WindowPlacement placement;
    placement.TakeFrom(*this);
    placement.Store(window);
    window.AddChild(u"FullScreenMode", IsFullScreen());
    Settings().PutUser(window);
    return recentFiles_.Save(); // and with it everything
}

// With room around it, unless its toolbar and some music need that, too.
static RECT FirstPlace(int toolbarWidth) {
    static constexpr int usualMargin = 100, leastMarginForTitle = 40, usefulHeight = 560;
    const RECT desktop = GetDesktopArea();
    // Half of the room left over, but within the limits. With a scale of 1, a desktop 1920 wide
    // and a toolbar of 900 leave 510 on each side, cut to 100; a desktop of 1024 leaves 62. At a
    // height of 600 the 560 wanted would leave 20, so the least margin of 40 wins and the window
    // gets 520.
    const auto margin = [](int available, int useful, int least) {
        const int needed = static_cast<int>(useful * GetDesktopStepsPerUnit());
        return std::clamp((available - needed) / 2, least, usualMargin);
    };
    const int beside = margin(desktop.right - desktop.left, toolbarWidth, 0);
    const int above = margin(desktop.bottom - desktop.top, usefulHeight, leastMarginForTitle);
    return {desktop.left + beside, desktop.top + above, desktop.right - beside,
            desktop.bottom - above};
}

void VellomarMainWindow::PlaceWindow() {
    WindowPlacement placement;
    const TreeNode* const stored = Settings().FindUser(kPlacement);
    if (stored) placement.Load(stored);
    if (!stored || !IsOnDesktop(placement.rcNormalPosition)) { // its screen may be gone
        // The right edge of this button stands for the width that the toolbar needs.
        RECT lastButton{};
        toolbar_->GetItemRect(Command::HideToolWindows, lastButton);
        placement.rcNormalPosition = FirstPlace(lastButton.right);
    }
    // Only a maximized window comes back as it was; one that was closed while minimized opens at
    // its normal size.
    if (placement.showCmd != SW_SHOWMAXIMIZED) placement.showCmd = SW_SHOWNORMAL;
    placement.ApplyTo(*this);
}

std::unique_ptr<VellomarCommandSet> VellomarMainWindow::LoadCommandSet(const String& name) const {
    const BusyCursor busy;
    HouseStyle base;
    FillDefaultHouseStyle(base);
    // Without a view there is no house style of a current score, and null is passed on.
    const HouseStyle* const current =
        currentView_ ? &currentView_->GetMusic().GetHouseStyle() : nullptr;
    return ShortcutSets().LoadNamed(name, base, current);
}

void VellomarMainWindow::SetCommandSet(const String& name) {
    commandSet_ = LoadCommandSet(name);
    // While the window is being built there is no menu. Then the set is kept, but neither the menu
    // nor the observers hear of it.
    if (!menu_) return;
    menu_->ShowAcceleratorTexts(commandSet_->GetShortcutMap());
    menu_->UpdateCommandStates();
    observers_.CommandSetChanged(*commandSet_);
}

// --- The dialog ---

void VellomarMainWindow::ShowPreferences() {
    // Kept from before the dialog, since preferences_ may hold the new number afterwards and
    // ApplyPreferences has to compare the two.
    const uint32_t undoActions = preferences_.maxUndoActions;
    if (ShowPreferencesSheet(*this)) ApplyPreferences(undoActions);
}

void VellomarMainWindow::ApplyPreferences(uint32_t formerUndoActions) {
    preferences_.Apply();
    autoSaver_.SetInterval(preferences_.autoSaveEnabled, preferences_.autoSaveInterval);
    for (const auto& score : scores_) {
        // Each score has its own copy of the fret settings, so all open ones are updated.
        score->GetMusic().GetExtras().frets = preferences_.frets;
        if (preferences_.maxUndoActions != formerUndoActions) // else nothing need be forgotten
            score->SetMaxUndoActions(preferences_.maxUndoActions);
    }
    ShowOptions();
    RefreshViews();
    observers_.PropertiesChanged(); // the unit of the properties window may be another
}

// folders_ must change first: the chooser, the crash folder and the stored path are all read back
// from it.
void VellomarMainWindow::SetScoresFolder(const String& path) {
    folders_.SetScoresFolder(path);
    chooser_.SetFolder(folders_.GetScores());
    SetCrashFolder(folders_.GetBackups().GetPath());
    // After a crash, the next start looks there for what was not saved.
    PutScoresFolder(folders_);
    // Written at once instead of at the end of the run, which a crash would prevent.
    if (!Settings().Save()) ShowMessage(ResId(Texts::CannotSavePreferences));
    autoSaver_.FolderChanged();
}

void VellomarMainWindow::SetAntiAliasLevel(uint32_t level) {
    preferences_.view.antiAliasLevel = level;
    // Dialogs and lists follow the font quality, the music follows its views: both need the new
    // level.
    ApplyTextSmoothing(level);
    RefreshViews();
}

// --- Options that commands switch ---

bool VellomarMainWindow::SwitchesOption(int command) {
    // Tells whether ToggleOption can handle the command. Only whether an option exists matters
    // here, so it asks for that of the full score.
    return preferences_.FindOption(command, false) || FindNoteColours(command);
}

void VellomarMainWindow::ToggleOption(int command) {
    // A command may stand for one option in the full score and another in a part, so the view in
    // front decides which is switched.
    const bool isPart = currentView_ && currentView_->GetPart().part != kFullScore;
    if (bool* const option = preferences_.FindOption(command, isPart))
        *option = !*option;
    else
        preferences_.view.noteColours = *FindNoteColours(command);
    ShowOptions();
    ApplyToolWindowTranslucency();
    RefreshViews();
}

// Goes through all views of all open scores, not just the one in front. The cast relies on each of
// them being a ScoreView.
void VellomarMainWindow::RefreshViews() {
    for (const auto& score : scores_) {
        ShowPlaybackLine(*score);
        for (int i = 0; i < score->GetViewCount(); ++i) {
            auto& view = *static_cast<ScoreView*>(score->GetView(i));
            view.SetScrollBarsEnabled(preferences_.showScrollbars);
            view.Refresh();
        }
    }
}

void VellomarMainWindow::ShowOptions() {
    // The ticks depend on whether a part is in front, for the same reason as in ToggleOption. The
    // menu must exist.
    const bool isPart = currentView_ && currentView_->GetPart().part != kFullScore;
    for (const auto& [command, isOn] : preferences_.GetOptions(isPart))
        menu_->CheckCommand(command, isOn);
    // These work as a group: the command whose position matches the current colours is ticked and
    // the others lose their tick.
    for (const int command : Preferences::kNoteColourCommands)
        menu_->CheckCommand(command, FindNoteColours(command) == preferences_.view.noteColours);
}

void VellomarMainWindow::ApplyToolWindowTranslucency() {
    constexpr int solid = 255;
    // The percentage says how much shines through: 30 gives 70 * 255 / 100 = 178. Multiplying
    // comes first, as 70 / 100 would be 0 in whole numbers.
    const int alpha = preferences_.translucentWindows
                          ? (100 - preferences_.translucentWindowsPercent) * solid / 100
                          : solid;
    // The second value is for the video window, which stays solid if the user excludes it.
    toolWindows_->SetAlpha(alpha, preferences_.translucentWindowsExcludeVideo ? solid : alpha);
}

void VellomarMainWindow::SetColourScheme(const ColourScheme& scheme) {
    // The scheme must be set before the loop, since the views get their appearance from textures_.
    textures_.SetScheme(scheme);
    for (const auto& score : scores_)
        for (int i = 0; i < score->GetViewCount(); ++i)
            score->GetView(i)->SetAppearance(textures_.GetAppearance());
}
