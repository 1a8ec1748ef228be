/*
 * Keeps a menu bar in step with the score in front. Another view, playback or recording leads to
 * UpdateCommandStates, a broad pass over the command table that asks little more than whether a
 * score is open. UpdateOpenMenu then narrows this by history, selection, parts and film before a
 * popup shows. A broad pass undoes the finer states until the next opening, so a new fine rule
 * belongs in the second step. Both steps end in EnableCommand and CheckCommand, which also tell
 * the window.
 */
#include "app/mainwindow/main_menu.h"

#include "app/files/recent_files.h"
#include "app/mainwindow/main_toolbar.h"
#include "app/mainwindow/makers_pages.h"
#include "app/mainwindow/menu_places.h"
#include "app/mainwindow/style_menus.h"
#include "app/mainwindow/vellomar_main_window.h"
#include "commands/command.h"
#include "commands/command_table.h"
#include "commands/vellomar_command_set.h"
#include "core/resources/res_id.h"
#include "core/resources/resource_number.h"
#include "gui/menus/menu_text.h"
#include "layout/layout_marks.h"
#include "platform/menus.h"
#include "score/music.h"
#include "score/music_parts.h"
#include "score/notes/note_properties.h"
#include "score/options/music_options.h"
#include "score/playback/playback_data.h"
#include "score/selection/common_properties.h"
#include "score/selection/music_selection_list.h"
#include "score/undo/edit_history.h"
#include "sounds/midi_device_type.h"
#include "texts/application.h"
#include "texts/commands.h"
#include "texts/editing.h"
#include "texts/main_window.h"
#include "texts/video.h"
#include "view/commands/layout_commands.h"
#include "view/commands/visibility_commands.h"
#include "view/score_view.h"
#include "view/tools/remembered_voice.h"

namespace {

constexpr int kToolWindows[] = {Command::Navigator, Command::Properties,     Command::Keypad,
                                Command::Mixer,     Command::Video,          Command::Playback,
                                Command::Parts,     Command::HideToolWindows};

// number counts submenus only, while Windows counts plain items and separators too, so it is
// turned into a position first.
GuiMenu& GetSubMenu(GuiMenu& menu, int number) {
    return *menu.GetSubMenuAt(menu.PositionOfSubMenu(number));
}

void EnableSubMenu(GuiMenu& menu, int number, bool isOn) {
    const int place = menu.PositionOfSubMenu(number);
    isOn ? menu.EnableItemAt(place) : menu.DisableItemAt(place);
}

} // namespace

// The submenus are wrapped before anything else, because the plug-ins menu and the removals below
// reach them through menus_. The wrappers sit behind pointers, so their addresses hold while the
// vector grows.
MainMenu::MainMenu(VellomarMainWindow& window)
    : GuiMenu(ResId(170_menu), &window), window_(window) {
    for (int i = 0; i < ItemCount(); ++i)
        menus_.push_back(std::make_unique<GuiMenu>(GetSubMenu(GetHandle(), i), &window));
    plugins_ = std::make_unique<PluginsMenu>(*menus_[MenuPlace::kPlugins]);
    MENUINFO info{};
    info.cbSize = sizeof info;
    // Only the background is set; the other fields of info are ignored. Windows keeps using the
    // brush handle afterwards, which is why the brush is a member and not a local.
    info.fMask = MIM_BACKGROUND;
    info.hbrBack = background_.GetHandle();
    SetMenuInfo(GetHandle(), &info);
    if (!HasSoundsOf(SoundLibrary::GPO))
        RemoveWithSeparator(MenuPlace::kPlay, Command::SampleLibrarySettings);
    for (const int command : MakersPages::GetMissing())
        for (const auto& menu : menus_)
            menu->DeleteItemAt(menu->PositionOfId(CommandTable::Get().GetId(command)));
}

// Takes out an item together with the line above it. A place below 1 is left alone: there is no
// such item, or it comes first and has nothing above it.
void MainMenu::RemoveWithSeparator(int menu, int command) {
    const int place = menus_[menu]->PositionOfId(CommandTable::Get().GetId(command));
    if (place < 1) return;
    // The lower item goes first. In the other order it would move up by one, and place would then
    // point past it.
    menus_[menu]->RemoveItemAt(place);
    menus_[menu]->RemoveItemAt(place - 1);
}

GuiMenu* MainMenu::GetMenuAt(int place) const {
    return place >= 0 && place < static_cast<int>(menus_.size()) ? menus_[place].get() : nullptr;
}

void MainMenu::CheckCommand(int command, bool isOn) {
    const int id = CommandTable::Get().GetId(command);
    // An item that this menu lacks is skipped before the window is told, so nobody hears of a
    // check mark that does not exist.
    if (!HasItem(id)) return;
    if (isOn)
        CheckItem(id);
    else
        UncheckItem(id);
    window_.MenuItemChecked(id, isOn);
}

// What nobody carries out stays grey, and what the user has switched off.
void MainMenu::EnableCommand(int command, bool isOn) {
    const int id = CommandTable::Get().GetId(command);
    if (!HasItem(id)) return;
    // isOn is only a wish: the command set, the lack of anyone to carry the command out, or
    // playback of this score can each overrule it. The window is told the outcome, not the wish.
    const bool isFree = isOn && window_.IsCommandEnabled(command) && window_.CarriesOut(command) &&
                        !window_.IsStoppedByPlayback(command);
    if (isFree)
        EnableItem(id);
    else
        DisableItem(id);
    window_.MenuItemEnabled(id, isFree);
}

// Without a score, only commands whose table entry does not need one stay enabled. Command numbers
// are used as indices here, from 0 up to kCount.
void MainMenu::UpdateCommandStates() {
    const bool hasScore = !window_.GetScores().IsEmpty();
    for (int command = 0; command < CommandTable::kCount; ++command)
        EnableCommand(command, hasScore || !CommandTable::Get().At(command).needsScore);
    EnableSubMenus(hasScore);
    // The space bar stops both.
    if (window_.IsPlaybackActive()) EnableCommand(Command::RecordInFlexiTime, false);
    // These two exceptions must follow the loop, which would otherwise enable the commands again.
    // Each blocks the other's start: Play while recording, recording while playback is active.
    if (isRecording_) EnableCommand(Command::Play, false);
}

void MainMenu::ShowRecording(bool isRecording) {
    // Set before UpdateCommandStates, which reads it to decide about Play.
    isRecording_ = isRecording;
    CheckCommand(Command::RecordInFlexiTime, isRecording);
    UpdateCommandStates();
}

// Submenus have no command number, so the loop over commands cannot reach them. Those of the File
// menu are left out on purpose of this list: their state hangs on the recent files and not on a
// score.
void MainMenu::EnableSubMenus(bool isOn) {
    const ScoreView* const view = window_.GetCurrentView();
    const bool isPlayed = view && view->IsPlayingThisScore();
    for (const int place :
         {MenuPlace::kEdit, MenuPlace::kNotes, MenuPlace::kCreate, MenuPlace::kLayout}) {
        GuiMenu& menu = *menus_[place];
        // While this score plays, the submenus of Create go grey as a whole; those of the other
        // three menus stay open, and their items are judged one by one.
        const bool isFree = isOn && !(isPlayed && place == MenuPlace::kCreate);
        // Runs until PositionOfSubMenu finds no further submenu and gives a negative position.
        for (int i = 0; menu.PositionOfSubMenu(i) >= 0; ++i)
            EnableSubMenu(menu, i, isFree);
    }
}

void MainMenu::UpdateOpenMenu(HMENU popup) {
    const ScoreView* const view = window_.GetCurrentView();
    UpdateEditMenu(view);
    UpdateChecks(view);
    UpdatePartItems(view);
    // The style menus are filled only when Create itself opens, so other popups do not pay for it.
    if (view && popup == menus_[MenuPlace::kCreate]->GetHandle()) UpdateStyleMenus(*view);
}

void MainMenu::UpdateStyleMenus(const ScoreView& view) {
    const HouseStyle& style = view.GetMusic().GetHouseStyle();
    const VellomarCommandSet& set = *window_.GetCommandSet();
    GuiMenu& create = *menus_[MenuPlace::kCreate];
    UpdateTextStyleMenu(GetSubMenu(create, MenuPlace::kTexts), style, set);
    UpdateStaveTypeMenu(
        GetSubMenu(GetSubMenu(create, MenuPlace::kOtherObjects), MenuPlace::kStaveTypes), style,
        set);
}

void MainMenu::UpdateEditMenu(const ScoreView* view) {
    // Gives the address of the name inside the step, or null when the stack is empty. The pointer
    // is used at once and must not be kept, since the history may change.
    const auto newest = [](const TransactionStack& steps) {
        return steps.Newest() ? &steps.Newest()->GetName() : nullptr;
    };
    const EditHistory* const history = view ? &view->GetMusic().GetHistory() : nullptr;
    SetStepText(Command::Undo, Texts::Undo, history ? newest(history->UndoSteps()) : nullptr);
    SetStepText(Command::Redo, Texts::Redo, history ? newest(history->RedoSteps()) : nullptr);
    EnableCommand(Command::UndoHistory, history && history->UndoSteps().Newest());
    EnableCommand(Command::RedoHistory, history && history->RedoSteps().Newest());
    const bool hasMusic =
        view && view->GetMusic().GetNumStaves() > 0 && view->GetMusic().GetNumBars() > 0;
    EnableCommand(Command::Find, hasMusic);
    // EnableSubMenus has opened this submenu for any score; here it closes again when the score
    // has no staves or no bars.
    EnableSubMenu(*menus_[MenuPlace::kEdit], MenuPlace::kFilters, hasMusic);
    const bool isHidden = view && IsSelectionHidden(*view);
    SetCommandText(Command::HideOrShow, ResId(isHidden ? Texts::Show : Texts::Hide).GetString());
    const bool hasFilm = window_.HasFilm();
    SetCommandText(Command::AddVideo,
                   ResId(hasFilm ? Texts::RemoveVideo : Texts::AddVideo).GetString());
    for (const int command : {Command::HalfSizeVideo, Command::FullSizeVideo,
                              Command::DoubleSizeVideo, Command::FullScreenVideo})
        EnableCommand(command, hasFilm);
}

void MainMenu::UpdateChecks(const ScoreView* view) {
    CheckCommand(Command::Toolbar, window_.GetToolbar()->IsVisible());
    for (const int command : kToolWindows)
        CheckCommand(command, window_.IsToolWindowShown(command));
    if (!view) return;
    const PartSelection part = view->GetPart();
    const MusicOptions& rules = view->GetMusic().GetEngravingRules();
    CheckCommand(Command::TransposingScore, rules.GetTransposingScore(part));
    CheckCommand(Command::LayoutMarks, ShowsLayoutMarks(rules, part));
    CheckCommand(Command::SplitMultirest, IsMultirestSplit(*view));
    // While the focus is on staves, both commands for empty staves are grey, though the broad pass
    // enabled them.
    const bool isFocused = rules.GetFocusOnStaves(part);
    CheckCommand(Command::FocusOnStaves, isFocused);
    for (const int command : {Command::HideEmptyStaves, Command::ShowEmptyStaves})
        EnableCommand(command, !isFocused);
    const bool isLive = view->GetMusic().GetPlaybackData().options.GetLiveMode();
    CheckCommand(Command::LivePlayback, isLive);
    EnableCommand(Command::LivePlaybackVelocities, isLive);

    // Passages are not asked: a menu must open at once, however much is selected.
    const MusicSelectionList& selection = view->GetMusic().GetSelectionList();
    // Voices are bits: 1 is the first, 2 the second, 4 the third, 8 the fourth. Zero, which a
    // passage leaves, checks none.
    int voices = 0;
    if (selection.IsEmpty())
        voices = GetRememberedVoice();
    else if (!selection.IsRange())
        voices = selection.GetCommonProperties(part).GetValue(UserProperty::Voice).AsInt();
    // Only a single voice gets a check mark. With 4, the third item is checked; with 5, the first
    // and third together, none is. The four voice commands must have consecutive numbers.
    for (int voice = 0; voice < 4; ++voice)
        CheckCommand(Command::Voice1 + voice, voices == 1 << voice);
}

void MainMenu::UpdatePartItems(const ScoreView* view) {
    const bool hasParts = window_.GetParts().HasParts();
    for (const int command : {Command::SwitchScoreAndPart, Command::PreviousPart, Command::NextPart,
                              Command::ResetPositionInAllParts, Command::ResetDesignInAllParts})
        EnableCommand(command, hasParts);
    // Starts as the offer to show a part. When a part is already in front, it becomes the way back
    // to the full score and carries that part's name.
    String text = ResId(Texts::ShowPart).GetString();
    if (hasParts && view->GetPart().part != kFullScore)
        text = String(ResId(Texts::ShowFullScore),
                      ToMenuText(view->GetMusic().GetParts().GetName(view->GetPart().part)));
    SetCommandText(Command::SwitchScoreAndPart, text);
}

// Without a step the item shows its bare text and goes grey, so the name of an earlier step never
// lingers.
void MainMenu::SetStepText(int command, int textId, const String* step) {
    String text = ResId(textId).GetString();
    if (step) text += u' ' + ToMenuText(*step);
    SetCommandText(command, text);
    EnableCommand(command, step != nullptr);
}

// With the key that runs it.
void MainMenu::SetCommandText(int command, const String& text) {
    const int id = CommandTable::Get().GetId(command);
    // The shortcut is written again after each new text, since the text that was set does not
    // contain it.
    if (!HasItem(id)) return;
    SetItemText(id, text);
    ShowAcceleratorText(id, window_.GetCommandSet()->GetShortcutMap());
}

void MainMenu::ShowCreateMenu(ScoreView& view) {
    menus_[MenuPlace::kCreate]->ShowPopup(view);
}

// The File submenu is enabled by the number of files alone, so it works before any score is open.
void MainMenu::UpdateRecentFiles(const RecentFiles& files) {
    GuiMenu& fileMenu = *menus_[MenuPlace::kFile];
    files.FillMenu(GetSubMenu(fileMenu, MenuPlace::kRecentFiles));
    EnableSubMenu(fileMenu, MenuPlace::kRecentFiles, files.Count() > 0);
}
