/*
 * Ties the parts of the editor together and keeps currentView_ and currentScore_, on which most of
 * them depend. A score comes in through ShowScore, which gives it a first view with OpenView;
 * SetCurrentView then tells playback, step-time input and the observers. Closing runs through
 * QueryCloseView, which may refuse, to ViewDestroyed, which drops the score with its last view.
 * Caret and tool live in tools_, and changes of view end note input there. Construction and
 * destruction follow a fixed order, since the parts reach each other through this window.
 */
#include "app/mainwindow/vellomar_main_window.h"

#include "app/application/vellomar_application.h"
#include "app/files/music_font_check.h"
#include "app/files/score_films.h"
#include "app/mainwindow/main_menu.h"
#include "app/mainwindow/main_toolbar.h"
#include "app/mainwindow/status_help.h"
#include "app/mainwindow/tool_window_list.h"
#include "app/playback/vellomar_main_window_play.h"
#include "app/plugins/plugin_host.h"
#include "app/scripting/application_object.h"
#include "commands/command.h"
#include "commands/vellomar_command_set.h"
#include "components/vlm_chord_generator.h"
#include "core/containers/value_array.h"
#include "core/logging/diagnostics_options.h"
#include "core/logging/errors.h"
#include "core/resources/res_id.h"
#include "core/resources/resource_number.h"
#include "core/text/string_list.h"
#include "document/score.h"
#include "graphics/icon.h"
#include "gui/application/command_line.h"
#include "gui/cursor.h"
#include "gui/frame/mdi_client_window.h"
#include "gui/frame/status_bar.h"
#include "gui/message_box.h"
#include "gui/window_procedure.h"
#include "midi/sampler/sampler_manager.h"
#include "platform/dialogs.h"
#include "score/bars/changed_bars.h"
#include "score/housestyle/house_style.h"
#include "score/music.h"
#include "score/music_extras.h"
#include "score/undo/edit_history.h"
#include "scripting/script_score.h"
#include "texts/main_window.h"
#include "view/edit/caret_mover.h"
#include "view/edit/score_view_mouse_editor.h"
#include "view/score_view.h"
#include "view/tools/tool.h"

#include <iterator>

namespace {

// Indexes into the parts that PlacePanes sets.
constexpr int kHelpPane = 0;
constexpr int kTimePane = 4;

// The panes keep their widths at the right, and the first one takes what is left. At a width of
// 1000 the edges are 200, 500, 625, 750, 875 and 1000, so the time pane reaches from 750 to 875.
void PlacePanes(StatusBar& bar, int width) {
    const int rightEdges[] = {width - 800, width - 500, width - 375,
                              width - 250, width - 125, width};
    bar.SetParts(TVArray<int>(rightEdges, static_cast<int>(std::size(rightEdges))));
}

} // namespace

// tools_ and stepTimeInput_ borrow observers_ and preferences_. That works because those two are
// declared further up in the class and so exist first.
VellomarMainWindow::VellomarMainWindow()
    : MDIFrameWindow(GuiApplication::GetDisplayName()), chooser_(*this), tools_(*this, observers_),
      stepTimeInput_(*this, preferences_.keyboard) {
    observers_.Add(waitingCommand_);
    // Has to come first: the next line needs play_, and the tool windows reach the transport
    // through it.
    StartPlayback();
    play_->GetLiveInput().GetInput().AddListener(stepTimeInput_);
    VellomarApplication::StartupLog(u"Creating tool windows");
    toolWindows_ = std::make_unique<ToolWindowList>(*this);
    // After the tool windows and before the menu. From here on commandSet_ has to exist, because
    // the menu takes its shortcuts from it, and the toolbar looks at the preferences.
    LoadPreferences();
    VellomarApplication::StartupLog(u"Creating menu");
    menu_ = std::make_unique<MainMenu>(*this);
    menu_->ShowAcceleratorTexts(commandSet_->GetShortcutMap());
    SetFrameMenu(menu_.get(), MainMenu::kWindowMenu);
    menu_->UpdateCommandStates();
    observers_.Add(*menu_);
    menu_->UpdateRecentFiles(recentFiles_);
    VellomarApplication::StartupLog(u"Creating Toolbar");
    toolbar_ = std::make_unique<MainToolbar>(*this);
    if (!preferences_.toolbarVisible) toolbar_->Hide();
    observers_.Add(*toolbar_);
    SetToolbar(toolbar_.get());
    MakeStatusBar();
    scriptObject_ = std::make_unique<ApplicationObject>(*this);
    plugins_ = std::make_unique<PluginHost>(*this);
    ShowOptions();
}

// The views go first: they look at the window when they close. Then the tool windows, which look at
// everything.
VellomarMainWindow::~VellomarMainWindow() {
    VellomarApplication::StartupLog(u"Stopping Vellomar");
    play_->Stop();
    // Undoes the AddListener of the constructor, so that no notes come in for the step-time input
    // while the views go.
    play_->GetLiveInput().GetInput().RemoveListener(stepTimeInput_);
    // This relies on Close getting as far as ViewDestroyed, which takes the view off its score,
    // and the score off the list with its last view. Otherwise the loop would not end.
    while (!scores_.IsEmpty())
        GetClient()->Close(*static_cast<ScoreView*>(scores_.At(0).GetView(0)));
    EscapeToDefaultTool(); // the button of a tool outlives it
    // Not left to the members' own order: toolWindows_ is declared before play_ and samplePlayer_,
    // so it would go after them, and the windows could still ask for either.
    toolWindows_.reset();
}

void VellomarMainWindow::Start() {
    tools_.SelectDefaultTool(EditContext());
    // Placed before it is shown, so that the user doesn't see it jump.
    PlaceWindow();
    Show();
    SetIcon(Icon(ResId(1_icon)));
    play_->AcquireDevices();
}

void VellomarMainWindow::AfterStartupChecks() {
    Redraw(GetClientRectangle(), true); // the plug-ins may take their time
    plugins_->Load();
    // Sets the same set once more by its own name; only now are the plug-ins loaded.
    SetCommandSet(commandSet_->GetName()); // with the keys of the plug-ins
    CheckMusicFonts(notAgainMessages_);
    CheckSamplePlayer();
    CheckDevices();
    autoSaver_.RecoverScores();
    // Scores can be open by now, for instance those just recovered. Then the user has work in
    // front of them and is left in peace.
    if (scores_.Count() == 0) RemindOfUpdates();
}

// Only for those who look for faults: it shows how long drawing takes.
void VellomarMainWindow::MakeStatusBar() {
    // Without the option, statusBar_ and statusHelp_ stay null for good, which is why OnSize and
    // ShowRedrawTime test for it.
    if (!GetDiagnosticsOption(DiagnosticsGroup::WindowsOptions, u"TimeRedraws", false)) return;
    statusBar_ = std::make_unique<StatusBar>(this);
    SetStatusBar(statusBar_.get());
    statusHelp_ = std::make_unique<StatusHelp>(*statusBar_, kHelpPane);
    observers_.Add(*statusHelp_);
}

void VellomarMainWindow::ShowRedrawTime(const String& text) {
    if (statusBar_) statusBar_->SetText(kTimePane, text);
}

// --- Views ---

// Null, after a message, when it cannot be shown: a score without a view could not be closed.
OpenScore* VellomarMainWindow::ShowScore(std::unique_ptr<OpenScore> score, bool mayAsk) {
    // The list owns the score from here on; the reference is used because the pointer has been
    // moved away. What follows up to the first view prepares the music, so that the view finds it
    // complete.
    OpenScore& added = scores_.Add(std::move(score));
    added.SetMaxUndoActions(preferences_.maxUndoActions);
    added.GetMusic().GetExtras().frets = preferences_.frets;
    samplePlayer_->OnScoreOpened(added.GetMusic());
    play_->ChooseSoundsOf(added, mayAsk);
    added.GetMusic().GetExtras().chordShapes =
        std::make_shared<VlmChordGenerator>(added.GetMusic());
    added.GetMusic().GetHistory().SetForgettingQuestion([this](const String& name) {
        return AskYesNo(String(ResId(Texts::CannotBeUndoneLater), name));
    });
    try {
        OpenView(added, kFullScore);
    } catch (...) {
        // A failure before AddView leaves no view that could take the score with it later, so it
        // is removed here. Once it has a view it stays in the list, since closing that view will
        // remove it.
        if (added.GetViewCount() == 0) scores_.Remove(added);
        ShowCaughtException();
        return nullptr;
    }
    // Told only when the score has its view, so nobody hears of a score that could not be shown.
    autoSaver_.ScoreOpened();
    observers_.ScoreOpened(added);
    menu_->UpdateCommandStates();
    films_->ScoreOpened(added, mayAsk);
    return &added;
}

ScoreView& VellomarMainWindow::OpenView(OpenScore& score, int32_t part) {
    ScoreView::Settings settings;
    settings.part = PartSelection(part);
    // The first view fills the frame; later ones follow the state of those already there.
    settings.isMaximized = !currentView_ || IsDocumentMaximized();
    settings.hasScrollBars = preferences_.showScrollbars;
    settings.appearance = textures_.GetAppearance();
    auto* const view = new ScoreView(this, *this, score, settings); // the window owns itself
    if (preferences_.openAtDefaultZoom)
        view->ZoomTo({static_cast<ZoomSetting::Mode>(preferences_.defaultZoomType),
                      preferences_.defaultZoomFactor, preferences_.defaultZoomFactor});
    // Before SetCurrentView, which looks the score up by its view. Without this it would find
    // none, and currentScore_ would stay at the former score.
    score.AddView(*view);
    score.UpdateTitles();
    ShowPlaybackLine(score);
    SetCurrentView(*view);
    view->SetFocus();
    return *view;
}

void VellomarMainWindow::SetCurrentView(ScoreView& view) {
    // A view that stays in front but shows another part comes through ViewPartChanged instead.
    if (currentView_ == &view) return;
    // While currentView_ still names the view in which the notes were being entered.
    EndNoteInput();
    currentView_ = &view;
    OpenScore* const score = scores_.FindOf(view);
    if (score) score->NoteViewActivated(view);
    // Two views of one score share its house style, so the command set is told only when the score
    // itself changes.
    if (score && score != currentScore_) {
        currentScore_ = score;
        commandSet_->OnScoreChanged(view.GetMusic().GetHouseStyle());
    }
    // These come after both pointers are set, so that whoever is told can ask the window for the
    // current view and find the new one.
    stepTimeInput_.ActiveViewChanged(&view);
    SyncToolWithView();
    play_->ActiveViewChanged(&view);
    observers_.ActiveViewChanged(&view);
}

bool VellomarMainWindow::QueryCloseView(ScoreView& view, bool mayAsk) {
    OpenScore* const score = scores_.FindOf(view);
    if (!score) return true;
    // Text that is still being typed has to be in the score before MayClose looks for changes, or
    // it would be lost without a question.
    CommitTexts(*score);
    const bool isLastFullScore =
        view.GetPart().part == kFullScore && score->CountViewsOfPart(kFullScore) == 1;
    // With one full score and two parts open, closing a part ends here without a question. Closing
    // the full score goes on, because the parts go with it.
    if (score->GetViewCount() > 1 && !isLastFullScore) return true;
    if (mayAsk && !MayClose(*score)) return false;
    // The score closes with its last view of everything.
    while (score->GetViewCount() > 1) {
        // Picks any view but the one that is asked about, which its caller closes. With the full
        // score first and two parts after it, view 1 is closed twice and the count drops from 3 to
        // 1. Each of those closings passes the test above at once, so nothing is asked again.
        ScoreLayoutView* other = score->GetView(0);
        if (other == &view) other = score->GetView(1);
        GetClient()->Close(*static_cast<ScoreView*>(other));
    }
    return true;
}

// With its last view of everything, which takes those of the parts with it.
bool VellomarMainWindow::MayClose(OpenScore& score) {
    // A changed score gets the question about saving and not the one about part windows as well.
    // An unchanged one with a single view closes without any.
    if (score.GetScore().IsModified())
        return saver_.AskSaveChanges(score) != ScoreSaver::Outcome::StillUnsaved;
    return score.GetViewCount() == 1 ||
           notAgainMessages_.AskYesNoNotAgain(ResId(Texts::ClosesPartWindowsToo).GetString());
}

void VellomarMainWindow::ViewClosing(ScoreView& view) {
    play_->ViewClosing(view);
    // ViewDestroyed calls this again for a view that may have come through here already. By then
    // it is no longer the current one, and the rest is skipped.
    if (currentView_ != &view) return;
    EscapeToDefaultTool(); // the next click would use it in another score
    // currentScore_ stays as it is: the score may have other views, and ViewDestroyed clears it
    // when the score goes.
    currentView_ = nullptr;
    stepTimeInput_.ActiveViewChanged(nullptr);
    observers_.ActiveViewChanged(nullptr);
}

void VellomarMainWindow::ViewDestroyed(ScoreView& view) {
    ViewClosing(view);
    OpenScore* const score = scores_.FindOf(view);
    // Keeps the score alive after it has left the list: those told below still need it, and so
    // does the view.
    std::unique_ptr<OpenScore> closed;
    if (score) {
        score->RemoveView(view);
        if (score->GetViewCount() == 0) closed = scores_.Remove(*score);
    }
    if (closed) {
        ScriptScore::Forget(closed->GetScore());
        play_->ScoreClosing(*closed);
        autoSaver_.ScoreClosed(*closed);
        observers_.ScoreClosed(*closed);
        films_->ScoreClosed(*closed);
        tools_.ScoreClosing(closed->GetScore());
    }
    // When no score was closed, closed is null and differs from any current score, which then
    // stays.
    if (closed.get() == currentScore_) currentScore_ = nullptr;
    view.DetachFromScore();
    // Ends what OpenView created with new. The caller must not touch the view afterwards.
    delete &view;
    closed.reset(); // the view looked at it until now
    menu_->UpdateCommandStates();
    if (currentScore_) currentScore_->UpdateTitles();
}

void VellomarMainWindow::ViewPartChanged(ScoreView& view) {
    // A view in the background needs nothing now; SetCurrentView catches up when it comes to the
    // front.
    if (&view != currentView_ || !currentScore_) return;
    EndNoteInput();
    currentScore_->NoteViewActivated(view);
    currentScore_->UpdateTitles();
    SyncToolWithView();
    play_->ViewPartChanged(view);
    observers_.ViewPartChanged(view);
}

void VellomarMainWindow::ViewChanged(ScoreView& view, const EditContext* edit) {
    // Only the house style of the score in front matters to the command set, and edit is null when
    // the change came from no edit.
    if (edit && &view == currentView_ && edit->Changes().HouseStyleChanged())
        commandSet_->OnScoreChanged(view.GetMusic().GetHouseStyle());
    observers_.ViewChanged(view, edit);
    plugins_->ScoreShown();
}

void VellomarMainWindow::ShowBlankPaperMenu(ScoreView& view, POINT) {
    menu_->ShowCreateMenu(view);
}

void VellomarMainWindow::ShowMessage(const String& text) {
    ShowMessageBox(GetHandle(), text, MB_OK | MB_ICONINFORMATION);
}

bool VellomarMainWindow::AskYesNo(const String& question) const {
    return ShowMessageBox(GetHandle(), question, MB_YESNO | MB_ICONQUESTION) == IDYES;
}

// --- The caret and the tool ---

void VellomarMainWindow::SetInputMode(Caret::Mode mode, const EditContext& edit) {
    // Works on a copy, so that stave, bar and position stay, and goes through SetCaret so that the
    // menu follows.
    Caret caret = GetCaret();
    caret.mode = mode;
    SetCaret(caret, edit);
}

// The caret stands in the music that was shown last: letters would go on there, out of sight.
void VellomarMainWindow::EndNoteInput() {
    // Without an input mode there is nothing to end, and the user keeps the tool in hand.
    if (GetInputMode() != Caret::None) tools_.Escape(EditContext());
}

// Undo brings the caret back, perhaps to a stave that this view doesn't show, and without its tool
// when that has changed since.
void VellomarMainWindow::UndoRedoDone() {
    const bool isShown = currentView_ && CaretMover(*currentView_).IsOnShownStave();
    if (!isShown) return EndNoteInput();
    const Tool* const tool = GetTool();
    const bool isNoteTool = tool && tool->IsNoteInputTool();
    // Tool and caret have to agree. An arrow with a caret in note input, or a note tool without
    // one, gives way to the default tool. Tools of other kinds are left alone, whatever the caret
    // does.
    if ((!tool || isNoteTool || tool->IsArrowTool()) &&
        isNoteTool != (GetInputMode() == Caret::NoteInput))
        tools_.SelectDefaultTool(EditContext());
}

void VellomarMainWindow::SetCaret(const Caret& caret, const EditContext& edit) {
    // First, because GetCaret reads from tools_: whoever is told below must find the new caret
    // there.
    tools_.SetCaret(caret, edit);
    menu_->CheckCommand(Command::InputNotes, caret.mode == Caret::NoteInput);
    menu_->CheckCommand(Command::ReinputPitches, caret.mode == Caret::Repitch);
    if (currentView_) currentView_->RepaintFeedback();
    observers_.CaretChanged(caret);
}

void VellomarMainWindow::SetTool(std::unique_ptr<Tool> tool, const EditContext& edit) {
    tools_.SetTool(std::move(tool), edit);
}

void VellomarMainWindow::EscapeToDefaultTool() {
    tools_.Escape(EditContext()); // no step to undo
}

void VellomarMainWindow::ForwardToolInput(const ItemCreateSpec& value) {
    if (!GetTool()) return;
    GetTool()->ApplySpec(value);
    if (currentView_) currentView_->GetMouseEditor().ToolChanged();
    observers_.PropertiesChanged();
}

void VellomarMainWindow::SyncToolWithView() {
    if (GetTool() && currentView_) GetTool()->ResetForPart(currentView_->GetPart());
}

std::unique_ptr<Cursor> VellomarMainWindow::LoadToolCursor(int voice) {
    constexpr int cursors[] = {2104_cursor, 2105_cursor, 2106_cursor, 2107_cursor};
    // Voices 0 to 3 have a cursor each; any other number, such as -1 or 4, gets that of voice 0.
    return std::make_unique<Cursor>(ResId(cursors[voice >= 0 && voice < 4 ? voice : 0]));
}

void VellomarMainWindow::ScrollViewTo(int kind, const EditContext& edit) {
    if (!currentView_) return;
    CaretMover(*currentView_)
        .PlaceAt(kind == 0 ? CaretMover::Where::AtSelection : CaretMover::Where::AfterSelection,
                 edit);
}

void VellomarMainWindow::ViewToolFeedback(const EditContext& edit, int stave,
                                          const BarPlace& place) {
    // The input mode is kept from the present caret; only the place changes.
    Caret caret = GetCaret();
    caret.stave = stave;
    caret.bar = static_cast<int16_t>(place.bar);
    caret.position = place.position;
    SetCaret(caret, edit);
}

bool VellomarMainWindow::RefreshToolProperties() {
    // The observers are told even when there is no tool; the result says whether there is one.
    observers_.PropertiesChanged();
    return GetTool() != nullptr;
}

// --- Tool windows ---

void VellomarMainWindow::ShowToolWindow(int command, bool isShown) {
    // A command that belongs to no tool window does nothing.
    if (VellomarToolWindow* const window = toolWindows_->Find(command))
        toolWindows_->SetShown(*window, isShown);
}

std::vector<const GuiWindow*> VellomarMainWindow::GetFloatingToolWindows() const {
    // The list is null until the constructor has made it, and again while its windows are being
    // destroyed.
    return toolWindows_ ? toolWindows_->GetVisible() : std::vector<const GuiWindow*>();
}

bool VellomarMainWindow::IsToolWindowShown(int command) const {
    return toolWindows_ && toolWindows_->IsShown(command); // there are none at the end
}

// --- The window ---

void VellomarMainWindow::OnSize(int width, int height) {
    // Before the heights are read below, so that they are those after the new layout.
    LayoutBars(width, height);
    const int top = toolbar_ && toolbar_->IsVisible() ? toolbar_->GetHeight() : 0;
    const int bottom = statusBar_ ? statusBar_->GetHeight() : 0;
    if (statusBar_) PlacePanes(*statusBar_, width);
    // The views get what the bars leave: with a toolbar of 30 and a status bar of 20, a height of
    // 600 gives them 550, starting at 30.
    GetClient()->SetBounds(0, top, width, height - top - bottom);
    if (plugins_) plugins_->GetPluginList().Resized(width, height);
}

void VellomarMainWindow::OnMove(int x, int y) {
    MDIFrameWindow::OnMove(x, y);
    if (plugins_) plugins_->GetPluginList().Moved(x, y);
}

void VellomarMainWindow::OnDisplayChange(int colourDepth, int width, int height) {
    MDIFrameWindow::OnDisplayChange(colourDepth, width, height);
    if (plugins_) plugins_->GetPluginList().DisplayChange(colourDepth, width, height);
}

void VellomarMainWindow::MenuItemChecked(int id, bool isOn) {
    // plugins_ is made near the end of the constructor, after the menu, so items can change before
    // there is anybody to tell.
    if (plugins_) plugins_->GetPluginList().SetMenuItemChecked(id, isOn);
}

void VellomarMainWindow::MenuItemEnabled(int id, bool isOn) {
    if (plugins_) plugins_->GetPluginList().SetMenuItemEnabled(id, isOn);
}

bool VellomarMainWindow::OnClose() {
    QuitEditor();
    return false; // the window stays until the program has ended
}

// Without a view, keys come here.
bool VellomarMainWindow::OnKeyDown(KeyCode key, int) {
    const int command = GetKeyPressCommand(key);
    // True hands the key back as unused. Below, it counts as used whether or not the command could
    // be carried out.
    if (command < 0) return true;
    ExecuteCommand(command, 0);
    return false;
}

// The program's own, and those of further copies that were started. "/p" first means that the files
// are printed and not shown. It has to stand alone: paths can hold the same letters.
void VellomarMainWindow::OnCommandLineReceived(const String& commandLine) {
    StringList arguments;
    SplitCommandLine(commandLine, arguments);
    // Argument 0 is the program itself, so files start at 1, or at 2 behind "/p". The count is
    // tested first because a plain start has no argument 1.
    const bool isPrinting = arguments.Count() > 1 && arguments[1].EqualsNoCase(u"/p");
    // When not printing, a file that is open already comes to the front instead of being read a
    // second time.
    for (int i = isPrinting ? 2 : 1; i < arguments.Count(); ++i) {
        const DiskFile file(arguments[i]);
        if (isPrinting)
            PrintFile(file);
        else if (const OpenScore* const open = scores_.FindFile(file))
            BringToFront(*open);
        else
            OpenFile(file);
    }
    // Files from a further copy would otherwise open out of sight. Printing shows nothing, so it
    // leaves the window as it is.
    if (!isPrinting && IsMinimized()) Restore();
}
