#pragma once

#include "app/files/auto_saver.h"
#include "app/files/file_chooser.h"
#include "app/files/house_style_files.h"
#include "app/files/open_score_list.h"
#include "app/files/recent_files.h"
#include "app/files/score_appender.h"
#include "app/files/score_backups.h"
#include "app/files/score_folders.h"
#include "app/files/score_saver.h"
#include "app/files/web_pages.h"
#include "app/mainwindow/dialog_owner.h"
#include "app/mainwindow/main_window_observers.h"
#include "app/mainwindow/main_window_parts.h"
#include "app/mainwindow/paper_textures.h"
#include "app/mainwindow/preferences.h"
#include "app/mainwindow/tool_keeper.h"
#include "app/mainwindow/waiting_command.h"
#include "commands/keypad_pages.h"
#include "gui/dialogs/not_again_messages.h"
#include "gui/frame/mdi_frame_window.h"
#include "gui/menus/menu_owner.h"
#include "gui/toolbar/toolbar_owner.h"
#include "gui/video/video_clip.h"
#include "noteinput/step_time_input.h"
#include "view/score_view_owner.h"

#include <functional>
#include <memory>

class ApplicationObject;
class SamplerManager;
class MainMenu;
class MainToolbar;
class PluginHost;
class PrintSettings;
class ScoreFilms;
class StatusHelp;
class ToolWindowList;
class VellomarCommandSet;
class VellomarMainWindowPlay;
struct ImportRequest;

// The editor's window: it holds the open scores and their views, and everything that works on the
// one in front. Menus, keys and views reach its commands through ExecuteCommand.
class VellomarMainWindow : public MDIFrameWindow,
                           public MenuOwner,
                           public ToolbarOwner,
                           public ScoreViewOwner,
                           public DialogOwner {
public:
    VellomarMainWindow();
    ~VellomarMainWindow() override;
    void Start();              // shows it, ready for work
    void AfterStartupChecks(); // may have something to say to the user
    void Welcome();            // at a start that opened no score: asks what to begin with
    // Whoever plays or records tells all observers through it.
    MainWindowObservers& GetObservers() { return observers_; }

    // --- Scores (main_window_files.cpp) ---

    // True when the file is open afterwards. Tells the user what is wrong with it. Without
    // questions, an open score stays, and a file leaves open what it doesn't say.
    bool OpenFile(const DiskFile& file, bool mayAsk = true);
    void PrintFile(const DiskFile& file);
    // Without a score it is a blank one. Null when it cannot be shown.
    OpenScore* AddNewScore(std::unique_ptr<Score> score, const String& name = String());
    // What an earlier run of the editor left behind: untitled, and still to be saved.
    OpenScore* OpenUnsavedCopy(const DiskFile& file);
    void AddRecentFile(const DiskFile& file);

    // For the next start: the program may end before anybody can be asked.
    void KeepUnsavedScores() { autoSaver_.SaveChangedScoresAtOnce(); }
    void KeepScoresWithoutDisplay();
    // Asks about every score with changes. False when one of them is to stay open. There is no way
    // back when the user's session ends, perhaps before there is an answer: then scores that were
    // not saved are kept for the next start.
    bool MayQuit(bool isSessionEnding = false);
    void QuitEditor();

    const OpenScoreList& GetScores() const { return scores_; }
    const ScoreFolders& GetFolders() const { return folders_; }
    OpenScore* GetCurrentScore() const { return currentScore_; } // null: none is open
    bool AskYesNo(const String& question) const override;
    FileChooser& GetChooser() { return chooser_; }
    ScoreSaver& GetSaver() { return saver_; }
    WebPages& GetWebPages() { return webPages_; }
    void PrintCurrentScore();                           // asks how
    void PrintAtOnce();                                 // the same, as it was printed last
    void PrintParts(const std::vector<int32_t>& parts); // asks how

    // --- Commands (main_window_commands.cpp) ---

    bool ExecuteCommand(int command, int argument) override;
    bool MenuCommand(GuiMenu* menu, int id) override;
    bool InitMenuPopup(GuiMenu* menu, HMENU popup) override;
    bool ToolbarCommand(GuiToolbar* toolbar, int command, bool isDropDown) override;
    bool IsCommandEnabled(int command) const override;
    bool IsStoppedByPlayback(int command) const;
    bool CarriesOut(int command); // here or in the current view
    void SetToolbarButtonState(int command, bool isPressed) override;
    int GetKeyPressCommand(KeyCode key) const override;
    int GetKeyReleaseCommand(KeyCode key) const override;
    int GetKeypadCommand(int button) const override { return keypad_.GetCommand(button); }
    VellomarCommandSet* GetCommandSet() const override { return commandSet_.get(); }
    StyleId GetStyleOfCommand(int command) const override;
    void SetCommandSet(const String& name); // the default one when there is none of that name
    // The same, for those who work on a set of their own.
    std::unique_ptr<VellomarCommandSet> LoadCommandSet(const String& name) const;

    // --- Views ---

    ScoreView& OpenView(OpenScore& score, int32_t part);
    void SetCurrentView(ScoreView& view) override;
    void DeactivateView(ScoreView&) override {}
    bool QueryCloseView(ScoreView& view, bool mayAsk) override;
    void ViewClosing(ScoreView& view) override;
    void ViewDestroyed(ScoreView& view) override;
    void ViewPartChanged(ScoreView& view) override;
    void ViewChanged(ScoreView& view, const EditContext* edit) override;
    void InstrumentsChanged() override { EndNoteInput(); } // the staves have other numbers
    void UndoRedoDone() override;
    void ShowRedrawTime(const String& text) override;
    ScoreView* GetCurrentView() const override { return currentView_; }
    void TextEditStarted(ScoreView& view, ScoreViewText& text) override {
        observers_.TextEditStarted(view, text);
    }
    void TextEditEnded(ScoreView& view, ScoreViewText& text) override {
        observers_.TextEditEnded(view, text);
    }
    void TextFormatChanged(ScoreView& view, ScoreViewText& text) override {
        observers_.TextFormatChanged(view, text);
    }
    void ViewModeChanged(ScoreView& view, int mode) override {
        observers_.ViewModeChanged(view, mode);
    }
    void ShowMessage(const String& text) override;
    void ShowBlankPaperMenu(ScoreView& view, POINT onScreen) override;
    NotAgainMessages& GetNotAgainMessages() override { return notAgainMessages_; }
    GuiWindow& GetDialogParent() override { return *this; }

    MainWindowParts& GetParts() { return parts_; }
    const MainWindowParts& GetParts() const { return parts_; }

    // --- The caret and the tool ---

    Caret::Mode GetInputMode() const override { return tools_.GetCaret().mode; }
    void SetInputMode(Caret::Mode mode, const EditContext& edit) override;
    const Caret& GetCaret() const override { return tools_.GetCaret(); }
    void SetCaret(const Caret& caret, const EditContext& edit) override;
    Tool* GetTool() const override { return tools_.GetTool(); }
    void SetTool(std::unique_ptr<Tool> tool, const EditContext& edit) override;
    void SelectDefaultTool(const EditContext& edit) override { tools_.SelectDefaultTool(edit); }
    void EscapeToDefaultTool() override;
    void FinishTyping() override { observers_.FinishTyping(); }
    void ForwardToolInput(const ItemCreateSpec& value) override;
    void SyncToolWithView() override;
    bool RefreshToolProperties() override;
    void SelectionPropertiesChanged(const Music&) override { observers_.PropertiesChanged(); }
    bool IsNoteInputActive() const override { return GetInputMode() == Caret::NoteInput; }
    std::unique_ptr<Cursor> LoadToolCursor(int voice) override;
    void ShowToolMessage(const String& text) override {
        notAgainMessages_.ShowNotAgainMessage(text);
    }
    bool AskToolQuestion(const String& text) override { return AskYesNo(text); }
    bool AskYesNoNotAgain(const String& question) override {
        return notAgainMessages_.AskYesNoNotAgain(question);
    }
    std::optional<Answer> AskUntilSilenced(const String& question) override {
        return notAgainMessages_.AskUntilSilenced(question);
    }
    void ScrollViewTo(int kind, const EditContext& edit) override;
    void ViewToolFeedback(const EditContext& edit, int stave, const BarPlace& place) override;

    // --- Playback (main_window_playback.cpp) ---

    VellomarMainWindowPlay& GetPlay() const { return *play_; }
    StepTimeInput& GetStepTimeInput() { return stepTimeInput_; }
    SamplerManager& GetSamplePlayer() const { return *samplePlayer_; }
    void ExportGraphics();
    void ExportAudio();
    void AppendScoreFile();
    void ImportHouseStyleFile();
    void ExportHouseStyleFile();
    void SaveAsManuscriptPaper();
    void ExportForOlderVersions();
    void ExportMIDIFile();
    void ExportASCIITab();
    void ExportWebPage();
    void PreviewWebPage();
    void OpenScoreWebPage();
    void OpenMakersPage(int command);
    bool MayConnect();
    void RemindOfUpdates();
    static bool HasScanningProgram();
    bool LaunchScanningProgram();
    void Scan() { LaunchScanningProgram(); }
    void ShowTutorials();
    bool OpenHelpPage(const String& name);
    void ShowMIDIDevices();
    void ShowSoundSets();
    void ShowSampleLibrarySettings();
    bool IsPlaybackActive() const override;
    const ScoreView* GetPlayedView() const override;
    void PlayNotes(const NoteRest& chord, const Music& music, const Stave& stave, int bar,
                   bool later) override;
    void PlayDrum(int stave, uint8_t key) override;

    // --- Films (main_window_playback.cpp) ---

    VideoClip* GetFilm(const OpenScore& score) const; // null: it has none
    bool HasFilm() const;                             // the current score
    void ShowVideoWindow();

    // --- Plug-ins ---

    ApplicationObject& GetScriptObject() const { return *scriptObject_; }
    PluginHost& GetPluginHost() const { return *plugins_; }
    MainMenu& GetMainMenu() const { return *menu_; }
    // Plug-ins have menus with the same commands.
    void MenuItemChecked(int id, bool isOn);
    void MenuItemEnabled(int id, bool isOn);

    // --- Tool windows ---

    std::vector<const GuiWindow*> GetFloatingToolWindows() const override;
    // By the command that shows it.
    bool IsToolWindowShown(int command) const;
    void ShowToolWindow(int command, bool isShown);

    // --- Preferences (main_window_preferences.cpp) ---

    void ShowPreferences();
    void ToggleOption(int command);
    void RefreshViews(); // of all scores
    const ViewOptions& GetViewOptions() const override { return preferences_.view; }
    ScoreScrollBehaviour& GetScrollBehaviour() override { return preferences_.scrolling; }
    GuiColor& GetLastChosenColour() override { return preferences_.lastChosenColour; }
    const Preferences& GetPreferences() const { return preferences_; }
    Preferences& GetPreferences() { return preferences_; }
    void SetScoresFolder(const String& path);
    void ApplyToolWindowTranslucency();
    ViewTexture GetPaperTexture(const PartSelection& part) const override {
        return textures_.GetPaper(part);
    }
    ViewTexture GetDeskTexture(const PartSelection& part) const override {
        return textures_.GetDesk(part);
    }
    const ColourScheme& GetColourScheme() const { return textures_.GetScheme(); }
    void SetColourScheme(const ColourScheme& scheme);
    void SetAntiAliasLevel(uint32_t level);

    // --- The window ---

    void OnSize(int width, int height) override;
    void OnMove(int x, int y) override;
    void OnDisplayChange(int colourDepth, int width, int height) override;
    bool OnClose() override;
    void OnAppActivated() override; // main_window_playback.cpp
    void OnAppDeactivated() override;
    bool OnKeyDown(KeyCode key, int repeat) override;
    void OnFileDropped(const DiskFile& file) override { OpenFile(file); }
    void OnCommandLineReceived(const String& commandLine) override;

private:
    using Handler = void (VellomarMainWindow::*)();
    struct CommandHandler {
        int command;
        Handler handler;
    };
    static const CommandHandler kHandlers[];
    std::function<void()> FindAction(int command);
    void TurnKeypadPage(int command);
    void TypeNote(int command);

    std::unique_ptr<OpenScore> ReadFile(ImportRequest& request); // null: it can't be read
    bool OpenWithPlugin(const DiskFile& file);
    void NewScore() { MakeNewScore(); }
    bool MakeNewScore(); // false: the user gave it up
    void ChooseScores() { OpenScores(); }
    // These answer whether a score was opened.
    bool OpenScores();
    bool MayReadAgain(const OpenScore& score) const;
    void BringToFront(const OpenScore& score);
    bool OpenMIDIFiles();
    bool OpenRecentFile(int index);
    bool ChooseAndOpen(const FileDialogTypeList& types);
    void ShowQuickStart();
    void SaveCurrentScore();
    void SaveCurrentScoreAs();
    void SaveAllScores();
    void PrintAllParts();
    void Print(const OpenScore& score, const std::vector<int32_t>& parts,
               const PrintSettings& settings);
    void CloseCurrentView();
    void CloseAllScores();
    void OpenAnotherView();
    void SwitchScoreAndPart() { parts_.SwitchScoreAndPart(); }
    void ShowNextPart() { parts_.ShowNextPart(); }
    void ShowPreviousPart() { parts_.ShowPreviousPart(); }
    void TileStacked();
    void TileSideBySide();
    void CascadeViews();
    void ArrangeMinimizedViews();
    void SetUpPage();
    void UseHighlightTool();
    void ToggleFullScreen();
    void AddOrRemoveFilm();
    template <VideoClip::Zoom zoom>
    void ShowFilmAt();
    void ShowFilmOnFullScreen();
    void ToggleToolbar();
    void ToggleToolWindows();
    void CreateWorksheet();
    void SaveWorksheet();
    void ShowWorksheetLibrary();
    void ArrangeMusic();
    void ShowArrangeStyles();
    void ShowHelp();
    void ShowAboutBox();
    void Escape();

    bool MayClose(OpenScore& score);                 // asks
    static void CommitTexts(const OpenScore& score); // that are being typed
    OpenScore* OpenCopy(const DiskFile& file, bool mayAsk = true); // without a file of its own
    OpenScore* ShowScore(std::unique_ptr<OpenScore> score, bool mayAsk = true);
    void ShowPlaybackLine(OpenScore& score) const;
    void EndNoteInput();
    void MakeStatusBar();
    bool SwitchesOption(int command);
    void ShowOptions();
    void ApplyPreferences(uint32_t formerUndoActions);
    void StartPlayback();
    void CheckSamplePlayer();
    void CheckDevices();
    void LoadPreferences();
    bool SavePreferences();
    void LoadEquipment();
    void SaveEquipment();
    void PlaceWindow();

    MainWindowObservers observers_;
    WaitingCommand waitingCommand_{*this};
    OpenScoreList scores_;
    OpenScore* currentScore_ = nullptr;
    ScoreView* currentView_ = nullptr;
    MainWindowParts parts_{*this};
    RecentFiles recentFiles_;
    bool wasImportCancelled_ = false; // the last one, by its user
    bool isPluginOpening_ = false;    // a file that it converts
    NotAgainMessages notAgainMessages_{*this};
    Preferences preferences_;
    PaperTextures textures_;
    FileChooser chooser_;
    ScoreFolders folders_;
    ScoreBackups backups_{folders_};
    AutoSaver autoSaver_{*this, folders_, backups_};
    ScoreSaver saver_{*this, chooser_, folders_, backups_, autoSaver_};
    WebPages webPages_{*this, chooser_, saver_};
    ScoreAppender appender_{*this, chooser_};
    HouseStyleFiles houseStyles_{*this};
    ToolKeeper tools_;
    KeypadPages keypad_;
    StepTimeInput stepTimeInput_;
    std::unique_ptr<VellomarCommandSet> commandSet_;
    std::unique_ptr<MainMenu> menu_;
    std::unique_ptr<ToolWindowList> toolWindows_;
    std::unique_ptr<MainToolbar> toolbar_;
    std::unique_ptr<SamplerManager> samplePlayer_;
    std::unique_ptr<VellomarMainWindowPlay> play_;
    std::unique_ptr<ScoreFilms> films_;
    std::unique_ptr<StatusBar> statusBar_;   // null: the frame has none
    std::unique_ptr<StatusHelp> statusHelp_; // with the status bar
    std::unique_ptr<ApplicationObject> scriptObject_;
    std::unique_ptr<PluginHost> plugins_;
};
