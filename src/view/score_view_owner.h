#pragma once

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

// What a picture of paper or desk is laid out by.
struct ViewTexture {
    const GuiBitmap* bitmap = nullptr; // null: a plain colour
    bool isTiled = true;               // else stretched
};

// The main window, as the views know it. What has a body here may be left to it.
class ScoreViewOwner : public CaretOwner, public ToolOwner, public ScoreViewCallback {
public:
    // The life of a view.
    virtual void SetCurrentView(ScoreView& view) = 0;
    virtual void DeactivateView(ScoreView& view) = 0;
    virtual bool QueryCloseView(ScoreView& view, bool mayAsk) = 0; // true: it may close
    virtual void ViewClosing(ScoreView& view) = 0;
    virtual void ViewDestroyed(ScoreView& view) = 0; // deletes it
    virtual void ViewResized(ScoreView&) {}
    virtual void ViewPartChanged(ScoreView&) {}
    virtual void ViewPartRemoved(ScoreView&) {} // it shows the full score now
    virtual ScoreView* GetCurrentView() const = 0;

    // Commands, by their number in the table of commands.
    virtual bool ExecuteCommand(int command, int argument) = 0;
    virtual bool IsCommandEnabled(int /*command*/) const { return true; }
    virtual int GetKeypadCommand(int /*button*/) const { return -1; } // on the page that is shown
    // -1: the key has none.
    virtual int GetKeyPressCommand(KeyCode) const { return -1; }
    virtual int GetKeyReleaseCommand(KeyCode) const { return -1; }
    // The style in which a command creates texts or lines.
    virtual StyleId GetStyleOfCommand(int /*command*/) const { return StyleId(); }
    virtual VellomarCommandSet* GetCommandSet() const { return nullptr; }
    virtual void SetToolbarButtonState(int /*command*/, bool /*isPressed*/) {}
    virtual void EscapeToDefaultTool() {}
    // Fields beside the score give it what was typed in them.
    virtual void FinishTyping() {}

    // Windows that show something of the score.
    virtual void SelectionPropertiesChanged(const Music&) {}
    virtual void InstrumentsChanged() {}
    virtual void ScoreDataChanged() {}
    virtual void PlaybackDataChanged() {}
    virtual void PartsChanged() {}
    virtual void UndoRedoDone() {}
    virtual void SetStatusText4(const String&) {}
    virtual std::vector<const GuiWindow*> GetFloatingToolWindows() const { return {}; }

    // Messages. One of the resource texts, unless the user has had enough of it.
    virtual void ShowMessage(const String& text) = 0;
    // The user may have the answer remembered.
    virtual bool AskYesNoNotAgain(const String& question) { return AskToolQuestion(question); }
    // The user may want no more of the question, but its answer is not remembered: nothing then.
    virtual std::optional<ManagedWindow::Answer> AskUntilSilenced(const String& question) {
        return AskToolQuestion(question) ? ManagedWindow::kYes : ManagedWindow::kNo;
    }
    virtual void ShowBlankPaperMenu(ScoreView&, POINT /*onScreen*/) {}

    // What paper and desk look like.
    virtual ViewTexture GetPaperTexture(const PartSelection&) const { return {}; }
    virtual ViewTexture GetDeskTexture(const PartSelection&) const { return {}; }

    // Playback.
    virtual bool IsPlaybackActive() const { return false; } // and not paused
    virtual const ScoreView* GetPlayedView() const { return nullptr; }
    virtual void PlayNotes(const NoteRest&, const Music&, const Stave&, int /*bar*/,
                           bool /*later*/) {}
    // With the drums of a stave; -1: with those of the click.
    virtual void PlayDrum(int /*stave*/, uint8_t /*key*/) {}

protected:
    ~ScoreViewOwner() = default;
};
