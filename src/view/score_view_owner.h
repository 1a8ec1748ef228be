#pragma once

#include "graphics/gui_color.h"
#include "gui/key_code.h"
#include "gui/managed_window.h"
#include "score/housestyle/style_id.h"
#include "view/caret_owner.h"
#include "view/score_view_callback.h"
#include "view/tool_owner.h"

#include <optional>
#include <vector>

class GuiBitmap;
class GuiWindow;
class Music;
class NoteRest;
class Stave;
class VellomarCommandSet;
struct PartSelection;
struct ScoreScrollBehaviour;

// What a picture of paper or desk is laid out by.
struct ViewTexture {
    const GuiBitmap* bitmap = nullptr; // null: a plain colour
    bool isTiled = true;               // else stretched
};

// The main window, as the views know it.
class ScoreViewOwner : public CaretOwner, public ToolOwner, public ScoreViewCallback {
public:
    // The life of a view.
    virtual void SetCurrentView(ScoreView& view) = 0;
    virtual void DeactivateView(ScoreView& view) = 0;
    virtual bool QueryCloseView(ScoreView& view, bool mayAsk) = 0; // true: it may close
    virtual void ViewClosing(ScoreView& view) = 0;
    virtual void ViewDestroyed(ScoreView& view) = 0; // deletes it
    virtual void ViewPartChanged(ScoreView& view) = 0;
    virtual ScoreView* GetCurrentView() const = 0;

    virtual ScoreScrollBehaviour& GetScrollBehaviour() = 0; // of all views
    virtual GuiColor& GetLastChosenColour() = 0;            // of objects

    // Commands, by their number in the table of commands.
    virtual bool ExecuteCommand(int command, int argument) = 0;
    virtual bool IsCommandEnabled(int command) const = 0;
    virtual int GetKeypadCommand(int button) const = 0; // on the page that is shown
    // -1: the key has none.
    virtual int GetKeyPressCommand(KeyCode key) const = 0;
    virtual int GetKeyReleaseCommand(KeyCode key) const = 0;
    // The style in which a command creates texts or lines.
    virtual StyleId GetStyleOfCommand(int command) const = 0;
    virtual VellomarCommandSet* GetCommandSet() const = 0;
    virtual void SetToolbarButtonState(int command, bool isPressed) = 0;
    virtual void EscapeToDefaultTool() = 0;
    // Fields beside the score give it what was typed in them.
    virtual void FinishTyping() = 0;

    // Windows that show something of the score.
    virtual void SelectionPropertiesChanged(const Music& music) = 0;
    virtual void InstrumentsChanged() = 0;
    virtual void UndoRedoDone() = 0;
    virtual void ShowRedrawTime(const String& text) = 0; // for those who look for what is slow
    virtual std::vector<const GuiWindow*> GetFloatingToolWindows() const = 0;

    // Messages. One of the resource texts, unless the user has had enough of it.
    virtual void ShowMessage(const String& text) = 0;
    // The user may have the answer remembered.
    virtual bool AskYesNoNotAgain(const String& question) = 0;
    // The user may want no more of the question, but its answer is not remembered: nothing then.
    virtual std::optional<ManagedWindow::Answer> AskUntilSilenced(const String& question) = 0;
    virtual void ShowBlankPaperMenu(ScoreView& view, POINT onScreen) = 0;

    // What paper and desk look like.
    virtual ViewTexture GetPaperTexture(const PartSelection& part) const = 0;
    virtual ViewTexture GetDeskTexture(const PartSelection& part) const = 0;

    // Playback.
    virtual bool IsPlaybackActive() const = 0; // and not paused
    virtual const ScoreView* GetPlayedView() const = 0;
    virtual void PlayNotes(const NoteRest& chord, const Music& music, const Stave& stave, int bar,
                           bool later) = 0;
    // With the drums of a stave; -1: with those of the click.
    virtual void PlayDrum(int stave, uint8_t key) = 0;

protected:
    ~ScoreViewOwner() = default;
};
