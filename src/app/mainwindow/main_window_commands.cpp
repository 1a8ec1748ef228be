// The road of a command from a menu, a key or a view to whoever carries it out.

#include "app/application/installation.h"
#include "app/application/vellomar_application.h"
#include "app/arranging/arrange_commands.h"
#include "app/mainwindow/main_menu.h"
#include "app/mainwindow/main_toolbar.h"
#include "app/mainwindow/makers_pages.h"
#include "app/mainwindow/tool_window_list.h"
#include "app/mainwindow/vellomar_main_window.h"
#include "app/playback/vellomar_main_window_play.h"
#include "app/plugins/plugin_host.h"
#include "app/worksheets/worksheet_commands.h"
#include "commands/command.h"
#include "commands/command_table.h"
#include "commands/vellomar_command_set.h"
#include "core/files/file_name.h"
#include "core/logging/crash_handler.h"
#include "core/logging/diagnostics_options.h"
#include "core/logging/file_logger.h"
#include "core/resources/res_id.h"
#include "dialogs/about_dialog.h"
#include "dialogs/commands/dialog_commands.h"
#include "gui/application/module_version.h"
#include "gui/frame/mdi_client_window.h"
#include "midi/sampler/sampler_manager.h"
#include "platform/key_signs.h"
#include "platform/keys.h"
#include "score/music.h"
#include "score/selection/music_selection_list.h"
#include "texts/application.h"
#include "texts/tool_windows.h"
#include "view/commands/score_view_commands.h"
#include "view/score_view.h"
#include "view/tools/tool.h"

namespace {

// Letters and a rest; the letters again, for notes that join a chord.
bool IsTypedNote(int command) {
    // Both tests are ranges, so the commands between their ends must stay numbered in one run.
    return (command >= Command::NoteC && command <= Command::EnterRest) ||
           (command >= Command::AddCToChord && command <= Command::AddBToChord);
}

bool IsKeypadPage(int command) {
    return (command >= Command::KeypadPage1 && command <= Command::KeypadPage5) ||
           command == Command::FirstKeypadPage || command == Command::NextKeypadPage;
}

// from is a written sign in the first table and a virtual key in the second; key is a virtual key
// in both.
struct KeyMeaning {
    int from;
    int key;
};

// Signs that shortcuts go by, and the keys that have them on the keyboard that these were made for.
constexpr KeyMeaning kSignKeys[] = {
    {u'-', VK_OEM_MINUS},  {u'=', VK_OEM_PLUS},  {u'#', VK_OEM_PLUS}, {u'/', VK_OEM_2},
    {u'.', VK_OEM_PERIOD}, {u',', VK_OEM_COMMA}, {u';', VK_OEM_1},    {u'[', VK_OEM_4},
    {u']', VK_OEM_6},      {u'\\', VK_OEM_5},    {u'\'', VK_OEM_7},   {u'`', VK_OEM_3},
};

// The numeric keypad without Num Lock.
constexpr KeyMeaning kKeypadKeys[] = {
    {VK_INSERT, VK_NUMPAD0},    {VK_END, VK_NUMPAD0 + 1},  {VK_DOWN, VK_NUMPAD0 + 2},
    {VK_NEXT, VK_NUMPAD0 + 3},  {VK_LEFT, VK_NUMPAD0 + 4}, {VK_CLEAR, VK_NUMPAD0 + 5},
    {VK_RIGHT, VK_NUMPAD0 + 6}, {VK_HOME, VK_NUMPAD0 + 7}, {VK_UP, VK_NUMPAD0 + 8},
    {VK_PRIOR, VK_NUMPAD0 + 9}, {VK_DELETE, VK_DECIMAL},
};

// For a key that nothing is bound to: the one that has the sign that it writes, wherever the user's
// keyboard has it. The arrows are told from those of the keypad by their extended flag.
KeyCode FindStandIn(KeyCode key) {
    // Asks the current keyboard layout's sign for the key, so the place of the key on that
    // keyboard does not matter.
    const char16_t sign = GetWrittenSign(key.GetKey());
    for (const KeyMeaning& each : kSignKeys)
        if (each.from == sign) return KeyCode(static_cast<uint32_t>(each.key));
    // With Num Lock off, the 7 of the keypad arrives as VK_HOME without the extended flag and
    // becomes VK_NUMPAD0 + 7, with its modifiers kept. The separate Home key has the flag and
    // passes through unchanged.
    for (const KeyMeaning& each : kKeypadKeys)
        if (each.from == key.GetKey() && !key.IsExtended())
            return KeyCode((key.GetValue() & ~KeyCode::kKeyMask) | static_cast<uint32_t>(each.key));
    // Nothing matched: the same key goes back, and looking it up again finds nothing, as before.
    return key;
}

} // namespace

// Searched from the top, and ahead of almost every other case in FindAction. An entry here is
// found whether or not a score is open, so a handler that needs a view has to test for one itself.
const VellomarMainWindow::CommandHandler VellomarMainWindow::kHandlers[] = {
    {Command::TileStacked, &VellomarMainWindow::TileStacked},
    {Command::TileSideBySide, &VellomarMainWindow::TileSideBySide},
    {Command::Cascade, &VellomarMainWindow::CascadeViews},
    {Command::ArrangeIcons, &VellomarMainWindow::ArrangeMinimizedViews},
    {Command::PageSize, &VellomarMainWindow::SetUpPage},
    {Command::HighlightWithTool, &VellomarMainWindow::UseHighlightTool},
    {Command::Quit, &VellomarMainWindow::QuitEditor},
    {Command::CloseView, &VellomarMainWindow::CloseCurrentView},
    {Command::CloseAll, &VellomarMainWindow::CloseAllScores},
    {Command::NewScore, &VellomarMainWindow::NewScore},
    {Command::Open, &VellomarMainWindow::ChooseScores},
    {Command::QuickStart, &VellomarMainWindow::ShowQuickStart},
    {Command::Save, &VellomarMainWindow::SaveCurrentScore},
    {Command::Preferences, &VellomarMainWindow::ShowPreferences},
    {Command::Print, &VellomarMainWindow::PrintCurrentScore},
    {Command::SaveAs, &VellomarMainWindow::SaveCurrentScoreAs},
    {Command::AppendScore, &VellomarMainWindow::AppendScoreFile},
    {Command::ImportHouseStyle, &VellomarMainWindow::ImportHouseStyleFile},
    {Command::ExportHouseStyle, &VellomarMainWindow::ExportHouseStyleFile},
    {Command::SaveAsManuscriptPaper, &VellomarMainWindow::SaveAsManuscriptPaper},
    {Command::ExportGraphics, &VellomarMainWindow::ExportGraphics},
    {Command::ExportAudio, &VellomarMainWindow::ExportAudio},
    {Command::ExportForOlderVersions, &VellomarMainWindow::ExportForOlderVersions},
    {Command::ExportMIDIFile, &VellomarMainWindow::ExportMIDIFile},
    {Command::ExportASCIITab, &VellomarMainWindow::ExportASCIITab},
    {Command::ExportWebPage, &VellomarMainWindow::ExportWebPage},
    {Command::PreviewAsWebPage, &VellomarMainWindow::PreviewWebPage},
    {Command::SaveAsWebPage, &VellomarMainWindow::OpenScoreWebPage},
    {Command::Scan, &VellomarMainWindow::Scan},
    {Command::WorksheetCreator, &VellomarMainWindow::CreateWorksheet},
    {Command::SaveWorksheet, &VellomarMainWindow::SaveWorksheet},
    {Command::AddToWorksheetCreator, &VellomarMainWindow::ShowWorksheetLibrary},
    {Command::Arrange, &VellomarMainWindow::ArrangeMusic},
    {Command::EditArrangeStyles, &VellomarMainWindow::ShowArrangeStyles},
    {Command::Tutorials, &VellomarMainWindow::ShowTutorials},
    {Command::MIDIDevices, &VellomarMainWindow::ShowMIDIDevices},
    {Command::SoundSets, &VellomarMainWindow::ShowSoundSets},
    {Command::SampleLibrarySettings, &VellomarMainWindow::ShowSampleLibrarySettings},
    {Command::AddVideo, &VellomarMainWindow::AddOrRemoveFilm},
    {Command::HalfSizeVideo, &VellomarMainWindow::ShowFilmAt<VideoClip::kHalf>},
    {Command::FullSizeVideo, &VellomarMainWindow::ShowFilmAt<VideoClip::kFull>},
    {Command::DoubleSizeVideo, &VellomarMainWindow::ShowFilmAt<VideoClip::kDouble>},
    {Command::FullScreenVideo, &VellomarMainWindow::ShowFilmOnFullScreen},
    {Command::FullScreen, &VellomarMainWindow::ToggleFullScreen},
    {Command::About, &VellomarMainWindow::ShowAboutBox},
    {Command::SaveAll, &VellomarMainWindow::SaveAllScores},
    {Command::Toolbar, &VellomarMainWindow::ToggleToolbar},
    {Command::Escape, &VellomarMainWindow::Escape},
    {Command::Help, &VellomarMainWindow::ShowHelp},
    {Command::NewWindow, &VellomarMainWindow::OpenAnotherView},
    {Command::HideToolWindows, &VellomarMainWindow::ToggleToolWindows},
    {Command::PrintAllParts, &VellomarMainWindow::PrintAllParts},
    {Command::SwitchScoreAndPart, &VellomarMainWindow::SwitchScoreAndPart},
    {Command::PreviousPart, &VellomarMainWindow::ShowPreviousPart},
    {Command::NextPart, &VellomarMainWindow::ShowNextPart},
};

// Carries out a command that is not left to a view. True means that an action was found and run,
// not that it succeeded; false covers unknown, refused and deferred commands as well as those that
// nobody here knows.
bool VellomarMainWindow::ExecuteCommand(int command, int) {
    if (!CommandTable::IsCommand(command)) return false;
    LogLine(u"command") << CommandTable::Get().GetCommandName(command);
    if (!VellomarApplication::Get().AcceptsCommands() || !IsCommandEnabled(command)) return false;
    // Defers is asked last, so a command that was refused on other grounds never reaches it.
    if (IsStoppedByPlayback(command) || waitingCommand_.Defers(command)) return false;
    // Held until the function returns, so the application counts as busy during the lookup and the
    // whole action.
    const VellomarApplication::BusyScope busy(VellomarApplication::BusyState::RunningCommand);
    const std::function<void()> action = FindAction(command);
    if (action) action();
    return action != nullptr;
}

// What the window or one of its parts does for a command. Empty: nobody here carries it out.
std::function<void()> VellomarMainWindow::FindAction(int command) {
    // Comes first, so that no later case can claim a command whose page is missing. The order of
    // the cases below decides when two of them would match.
    if (MakersPages::IsMissing(command)) return {};
    // The actions hold this and read currentView_ only when they run. They are meant to be called
    // at once, not stored, since the view tested here could have gone by then.
    for (const auto& [number, handler] : kHandlers)
        if (number == command) return [this, run = handler] { (this->*run)(); };
    if (PluginHost::CarriesOut(command)) return [=, this] { plugins_->DoCommand(command); };
    if (SwitchesOption(command)) return [=, this] { ToggleOption(command); };
    if (IsKeypadPage(command)) return [=, this] { TurnKeypadPage(command); };
    if (MakersPages::GetAddress(command).IsNotEmpty())
        return [=, this] { OpenMakersPage(command); };
    if (VellomarMainWindowPlay::IsPlayCommand(command))
        return [=, this] { play_->DoCommand(command); };
    // The list of tool windows may be null; the search then goes on with the later cases.
    if (VellomarToolWindow* const window = toolWindows_ ? toolWindows_->Find(command) : nullptr)
        return [=, this] { toolWindows_->Toggle(*window); };
    // The commands for recent files are numbered in one run, so the first opens file 0, the second
    // file 1, and so on.
    if (command >= Command::FirstRecentFile && command <= Command::LastRecentFile)
        return [=, this] { OpenRecentFile(command - Command::FirstRecentFile); };
    // This and the next case need a view, so the same command can have an action now and none once
    // the last score is closed.
    if (currentView_ && IsDialogCommand(command))
        return [=, this] { DoDialogCommand(*currentView_, command); };
    if (currentView_ && IsTypedNote(command)) return [=, this] { TypeNote(command); };
    return {};
}

// Needs a current view, which FindAction has made sure of.
void VellomarMainWindow::TypeNote(int command) {
    // A note needs somewhere to go: the caret of note input or something selected. Otherwise the
    // user gets a message and the score is left alone.
    const bool hasPlace = GetInputMode() == Caret::NoteInput ||
                          !currentView_->GetMusic().GetSelectionList().IsEmpty();
    // NoteC gives 0 and the command after it 1. The chord letters are measured from NoteC too, so
    // renumbering either range changes what LetterEntered receives.
    if (hasPlace)
        stepTimeInput_.LetterEntered(command - Command::NoteC);
    else
        notAgainMessages_.ShowNotAgainMessage(ResId(Texts::SelectNoteOrStartInput));
}

void VellomarMainWindow::CreateWorksheet() {
    RunWorksheetCreator(*this);
}

void VellomarMainWindow::SaveWorksheet() {
    SaveAsWorksheet(*this);
}

void VellomarMainWindow::ShowWorksheetLibrary() {
    EditWorksheetLibrary(*this);
}

void VellomarMainWindow::ArrangeMusic() {
    if (currentView_) ArrangeCopiedMusic(*currentView_, notAgainMessages_);
}

void VellomarMainWindow::ShowArrangeStyles() {
    EditArrangeStyles(*this, notAgainMessages_);
}

// Pages count from 0: KeypadPage1 gives 0 and KeypadPage5 gives 4, as long as their numbers are
// consecutive.
void VellomarMainWindow::TurnKeypadPage(int command) {
    if (command == Command::NextKeypadPage)
        keypad_.ShowNextPage();
    else
        keypad_.SetPage(command == Command::FirstKeypadPage ? 0 : command - Command::KeypadPage1);
    // The page is read back from the keypad, since ShowNextPage does not say here where it
    // arrived. Observers hear of it even if the page is the same.
    observers_.KeypadPageChanged(keypad_.GetPage());
}

// Finds the action without running it, which makes this fit for greying menus and choosing toolbar
// buttons. View commands are asked separately because FindAction does not know them. The answer
// changes with the current view.
bool VellomarMainWindow::CarriesOut(int command) {
    return FindAction(command) || (currentView_ && IsViewCommand(command));
}

bool VellomarMainWindow::MenuCommand(GuiMenu*, int id) {
    // The open documents listed in the Window menu are no commands; false leaves them unhandled
    // here.
    if (MDIClientWindow::IsDocumentItem(id)) return false;
    const int command = CommandTable::Get().FindCommandById(id);
    // An id outside the command table is passed on as it is to the plug-ins. Text being typed is
    // committed first, so that the score is complete when they run.
    if (command < 0) {
        // Libraries have items of their own, and of many plug-ins not all get a number.
        if (currentView_) currentView_->CommitTextEdit();
        const VellomarApplication::BusyScope busy(VellomarApplication::BusyState::RunningCommand);
        return plugins_->RunMenuItem(id);
    }
    // Their keys do something else, or ask nothing.
    const bool isMoreThanItsKey = command == Command::Play || command == Command::RehearsalMark;
    // With a score open, the view gets the command first. The two exceptions go straight to
    // ExecuteCommand, and so the text edit has to be committed here.
    if (currentView_ && !isMoreThanItsKey) return DoViewCommand(*currentView_, command);
    if (currentView_) currentView_->CommitTextEdit();
    return ExecuteCommand(command, 0);
}

// Same road as for the menu, but with no exceptions for Play and RehearsalMark.
bool VellomarMainWindow::ToolbarCommand(GuiToolbar*, int command, bool) {
    return currentView_ ? DoViewCommand(*currentView_, command) : ExecuteCommand(command, 0);
}

void VellomarMainWindow::SetToolbarButtonState(int command, bool isPressed) {
    // The toolbar leaves out some buttons, hence the test; CheckCommand makes its own.
    if (toolbar_->HasItem(command)) toolbar_->SetItemChecked(command, isPressed);
    menu_->CheckCommand(command, isPressed);
}

bool VellomarMainWindow::InitMenuPopup(GuiMenu*, HMENU popup) {
    // Windows announces nested popups as well, so this runs again and again while the user walks
    // through the menus and must stay quick.
    menu_->UpdateOpenMenu(popup);
    ShowOptions();
    return false;
}

bool VellomarMainWindow::IsCommandEnabled(int command) const {
    return commandSet_->IsEnabled(command);
}

// Nobody changes what is being played.
bool VellomarMainWindow::IsStoppedByPlayback(int command) const {
    // Only playback of the score in front counts. If another score is playing, this one can still
    // be edited.
    return currentView_ && currentView_->IsPlayingThisScore() &&
           !CommandTable::Get().RunsDuringPlayback(command);
}

int VellomarMainWindow::GetKeyPressCommand(KeyCode key) const {
    const ShortcutTable& keys = commandSet_->GetShortcutMap();
    const int command = keys.FindCommand(key);
    return command >= 0 ? command : keys.FindCommand(FindStandIn(key));
}

// Winding lasts as long as its key is held. The keys beside it may be let go before.
int VellomarMainWindow::GetKeyReleaseCommand(KeyCode key) const {
    // Without winding, a released key means nothing, and the search below is spared.
    if (play_->GetTransportState().wind == WindMode::Normal) return -1;
    constexpr uint32_t modifiers = KeyCode::kShift | KeyCode::kCtrl | KeyCode::kAlt;
    // Shift may be up already when the key is released, so the chord no longer looks like the one
    // pressed; every mixture of modifiers is tried. Steps of kShift reach all eight, from none to
    // all three, provided that the flags are adjacent bits with kShift the lowest.
    for (uint32_t held = 0; held <= modifiers; held += KeyCode::kShift) {
        const int command = GetKeyPressCommand(KeyCode((key.GetValue() & ~modifiers) | held));
        if (command == Command::Rewind) return Command::StopRewinding;
        if (command == Command::FastForward) return Command::StopFastForward;
    }
    return -1;
}

StyleId VellomarMainWindow::GetStyleOfCommand(int command) const {
    const CommandState* const entry = commandSet_->GetCommandState(command);
    // A command without an entry gives a default StyleId rather than an error.
    return entry ? entry->GetStyleId() : StyleId();
}

// First note input or another tool ends, then the selection.
void VellomarMainWindow::Escape() {
    // Stopping playback uses up the key press: tool and selection stay as they are until Escape is
    // pressed again.
    if (play_->IsPlaying()) return play_->Stop();
    const bool isAtWork = GetInputMode() != Caret::None || (GetTool() && !GetTool()->IsArrowTool());
    // Without a view this branch is taken as well, so the other one can use currentView_
    // unchecked.
    if (isAtWork || !currentView_) {
        EscapeToDefaultTool();
        // Goes through the command rather than the keypad itself, so that observers hear of the
        // page.
        TurnKeypadPage(Command::FirstKeypadPage);
    } else
        DoViewCommand(*currentView_, Command::SelectNone);
}

// --- Windows ---

void VellomarMainWindow::TileStacked() {
    GetClient()->TileHorizontally();
}

void VellomarMainWindow::TileSideBySide() {
    GetClient()->TileVertically();
}

void VellomarMainWindow::CascadeViews() {
    GetClient()->Cascade();
}

void VellomarMainWindow::ArrangeMinimizedViews() {
    GetClient()->ArrangeIcons();
}

void VellomarMainWindow::SetUpPage() {
    // PageSize has no dialog of its own here; it opens the one for DocumentSetup.
    if (currentView_) DoDialogCommand(*currentView_, Command::DocumentSetup);
}

void VellomarMainWindow::UseHighlightTool() {
    // Handed on as the view's own Highlight command.
    if (currentView_) DoViewCommand(*currentView_, Command::Highlight);
}

void VellomarMainWindow::OpenAnotherView() {
    // The new view begins with the part that the current one shows.
    if (currentScore_) OpenView(*currentScore_, currentView_->GetPart().part);
}

void VellomarMainWindow::ToggleFullScreen() {
    SetFullScreen(!IsFullScreen());
    // The state is read back after the change, so the check mark follows what the window really
    // did. UpdateChecks does not cover this item, unlike the toolbar's.
    menu_->CheckCommand(Command::FullScreen, IsFullScreen());
}

void VellomarMainWindow::ToggleToolbar() {
    if (toolbar_->IsVisible())
        toolbar_->Hide();
    else
        toolbar_->Show();
    const RECT client = GetClientRectangle();
    // Showing or hiding the toolbar does not resize the window, so Windows sends no size message
    // and the layout is asked for by hand. A client rectangle starts at 0, 0, so right and bottom
    // are its width and height.
    OnSize(client.right, client.bottom);
}

void VellomarMainWindow::ToggleToolWindows() {
    toolWindows_->ToggleAll();
}

void VellomarMainWindow::ShowHelp() {
    notAgainMessages_.ShowNotAgainMessage(ResId(Texts::HelpOpensInBrowser).GetString());
    const String page = Installation::GetHelpPage().GetPathString();
    // If the page cannot be opened, the message names its path, so the user can look for it.
    if (!FileName(page).OpenWith()) ShowMessage(String(ResId(Texts::CannotOpenHelp), page));
}

void VellomarMainWindow::ShowAboutBox() {
    // Off unless the option is set. The dump is written before the dialog opens, so it shows the
    // state at the time of the command.
    if (GetDiagnosticsOption(DiagnosticsGroup::WindowsOptions, u"DumpAboutBoxCalls", false))
        WriteDiagnosticDump();
    String line = ResId(Texts::Version).GetString() + GetModuleVersion(nullptr).GetShortText();
    const String player = samplePlayer_->GetVersionText();
    // The sampler is mentioned only if it reports a version; otherwise the line ends with the
    // editor's own.
    if (player.IsNotEmpty()) line += u" Sampler " + player;
    AboutDialog(this, line).DoModal();
}
